// The simulation's clock. The frame time is the single-precision 1/60, slightly more than a sixtieth, so whole seconds
// floor to one frame less than 60 each: 1 s is 59 frames, 180 s are 10799. Each record uses its own formula on purpose.
#pragma once

#include "core/Fix64.h"
#include "core/Namespaces.h"

namespace ZOLCore {

struct BattleTiming {
    static constexpr std::int32_t kFPS = 60;
    static constexpr Fix64 kFrameTime = Fix64::FromRaw(71582792);
    static constexpr float kFrameSeconds = static_cast<float>(kFrameTime); // for views
    static constexpr Fix64 kRFrameTime = Fix64::FromRaw(257698024320);     // one divided by kFrameTime

    static std::int64_t timeToFrames(Fix64 time) { return static_cast<std::int64_t>(time / kFrameTime); }
};

} // namespace ZOLCore
