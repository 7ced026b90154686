#pragma once

#include <cstdint>

namespace ZOLBattle {

// What others may ask a unit's AI (BattleUnit::Query).
enum class BattleUnitQuery : std::int32_t { None = 0, EscortComplete = 1 };

} // namespace ZOLBattle
