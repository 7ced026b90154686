// Whatever the text: it is read or refused, and what was read is written, copied and freed without loss.
#include "core/Json.h"
#include "core/Errors.h"

#include <cstdlib>

using namespace QuenCore;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    Value tree;
    try {
        tree = Json::decode({reinterpret_cast<const char*>(data), size});
    } catch (const FormatError&) {
        return 0;
    }
    const std::string text = Json::encode(tree);
    if (text == "null") return 0; // an empty text
    if (Json::encode(Json::decode(text)) != text || Json::encode(tree.copyDeep()) != text) std::abort();
    tree.ToString();
    return 0;
}
