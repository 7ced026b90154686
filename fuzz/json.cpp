// Whatever the text: it is read or refused, and what was read is written, copied, merged, modified and freed without
// loss or crash.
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

    if (!tree.isObject()) return 0;
    const Value changed = tree.copyDeep();
    try {
        Json::modJsonObject(changed, tree.object());
        ASObject::mergeStatsRelative(changed.object(), tree.copyDeep().object().get());
        changed.object()->mergeWith(tree.object());
    } catch (const Error&) {
        // a path or a number that can't be read, kinds that don't go together
    }
    return 0;
}
