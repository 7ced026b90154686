// A symbol of a movie from which the shooter's screen makes its signs.
#pragma once

#include "core/ASArray.h"
#include "core/Text.h"

#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class UIAssetDef {
public:
    // [path, label, childName], of which the last two may be missing.
    UIAssetDef(const ASArray* data, std::int32_t p_index);
    static std::vector<UIAssetDef> Deserialize(const Value& data);

    Text path;              // "UI/ShooterScreen.swf:Toast"
    Text id;                // the symbol
    std::int32_t index = 0; // its place in the list
    Text label, childName;
};

} // namespace ZOL
