// The objectives that shooter missions and their waves may have.
#pragma once

#include <cstdint>

namespace QuenCore {
class EnumTable;
}

namespace ZOL {

enum class ShooterMissionType : std::int32_t {
    None,
    Kill,
    Score,
    Survive,
    Escort,
    DefendTimed,
    EscortElimination,
    DefendSurvivorFixElimination,
    Overwatch,
    KillUnique,
    RESERVED3,
    Elimination,
    PreventGoods,
    PreventFix,
    KillDefend,
    SubTypeKill,
    SubTypeTimer,
    DefendSurvivorFix,
    EliminationTimed,
    UniqueEscape,
};
const QuenCore::EnumTable& enumOf(ShooterMissionType);

} // namespace ZOL
