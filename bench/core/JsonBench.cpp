// Reading and writing JSON, against RapidJSON's document on the same text. Ours tells the number kinds apart, shares
// keys, merges doubled ones and counts its holders; theirs frees a document at once.
#include "bench/Bench.h"
#include "core/Json.h"

#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#include <string>

using namespace bench;
using namespace QuenCore;

namespace {

// 2 MB that look like the unit tables: records in lists, a few dozen keys, short ids, whole and broken numbers.
std::string gameData() {
    std::string text = "{\"units\":[";
    std::uint32_t state = 1;
    const auto random = [&state](std::uint32_t below) {
        state = state * 1664525 + 1013904223;
        return (state >> 8) % below;
    };
    const auto whole = [&](std::uint32_t below) { return std::to_string(random(below)); };
    const auto real = [&] { return whole(100) + '.' + std::to_string(1 + random(999)); };
    for (int unit = 0; text.size() < 2'000'000; unit++) {
        if (unit > 0) text += ',';
        text += "{\"id\":\"unit_" + std::to_string(unit) + "\",\"type\":\"" + (random(2) ? "survivor" : "zombie") +
                "\",\"name\":\"units.names.unit_" + std::to_string(unit) + "\",\"prefab\":\"Units/Survivors/Melee/" +
                whole(900) + "\",\"cost\":" + whole(12) + ",\"unlocked\":" + (random(2) ? "true" : "false") +
                ",\"upgrade\":null,\"created\":" + std::to_string(1500000000000 + random(1000000)) + ",\"levels\":[";
        for (int level = 0; level < 5; level++) {
            if (level > 0) text += ',';
            text += "{\"hp\":" + whole(5000) + ",\"damage\":" + real() + ",\"speed\":" + real() +
                    ",\"range\":" + real() + ",\"tags\":[\"ground\",\"" + (random(2) ? "melee" : "ranged") +
                    "\"],\"buff\":{\"stat\":\"attackSpeed\",\"value\":-0." + whole(100) + "}}";
        }
        text += "],\"position\":[" + real() + ",0," + real() + "]}";
    }
    return text + "]}";
}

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
