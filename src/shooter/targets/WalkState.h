// How somebody goes. It gives his speed and his gait.
#pragma once

#include "core/EnumTable.h"

namespace ZOL {

enum class WalkState : std::int32_t {
    None,
    Walk,
    Run,
    FastRun,
    LimpLeft,
    LimpRight,
    Strafe,
    PatrolFollowingWalk,
    Count
};
const QuenCore::EnumTable& enumOf(WalkState);

} // namespace ZOL
