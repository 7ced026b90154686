// Small things that the modes with a world share.
#pragma once

#include "platform/engine/SceneObject.h"

#include <string_view>

namespace ZOL::SUtil {

// From 0 to 1, fast at first and slowing to a stop. Values beyond count as the ends.
constexpr float expLerp(float val) {
    const float left = 1 - engine::clamp01(val);
    return 1 - left * left;
}

// Of an object and all below it, as far as they lie on the default layer; with `forceSet` that of the first in any
// case.
void setLayerRecursive(engine::SceneObject* root, int newLayer, bool forceSet);

// What stands after the last "/".
constexpr std::string_view lastPathName(std::string_view path) { return path.substr(path.rfind('/') + 1); }

} // namespace ZOL::SUtil
