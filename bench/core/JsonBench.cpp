// Reading and writing JSON, against RapidJSON's document on the same text. Ours tells the number kinds apart, shares
// keys, merges doubled ones and counts its holders; theirs frees a document at once.
#include "bench/Bench.h"
#include "bench/core/GameData.h"
#include "core/Json.h"

#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#include <string>

using namespace bench;
using namespace QuenCore;

namespace {

std::string writeTheirs(const rapidjson::Document& document) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer writer(buffer);
    document.Accept(writer);
    return {buffer.GetString(), buffer.GetSize()};
}

} // namespace

BENCH(json) {
    const std::string text = gameData();
    const auto readOurs = [&] { return Json::decode(text); };
    const auto readTheirs = [&] {
        rapidjson::Document document;
        document.Parse<rapidjson::kParseFullPrecisionFlag>(text.c_str());
        return document;
    };
    const auto read = seconds(readOurs, readTheirs);
    figure("JSON: read 2 MB", read[0] * 1e3, "ms", atMost(read[1] * 1e3), read[1] * 1e3);

    const auto release = seconds(Prepared{readOurs, [](Value& tree) { tree = {}; }});
    figure("JSON: free the tree of 2 MB", release[0] * 1e3, "ms", atMost(1.5));

    const Value ours = readOurs();
    const rapidjson::Document theirs = readTheirs();
    const auto written = seconds([&] { return Json::encode(ours); }, [&] { return writeTheirs(theirs); });
    figure("JSON: write 2 MB", written[0] * 1e3, "ms", atMost(written[1] * 1e3), written[1] * 1e3);
}
