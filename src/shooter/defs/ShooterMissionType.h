// The objectives that shooter missions and their waves may have.
#pragma once

#include <cstdint>
#include <vector>

namespace QuenCore {
class EnumTable;
class Value;
} // namespace QuenCore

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
// Newer data may name others: these count as None.
std::vector<ShooterMissionType> missionTypesOf(const QuenCore::Value& names);

} // namespace ZOL
