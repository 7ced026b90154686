// How well a battle was won. The values are stored.
#pragma once

#include "core/EnumTable.h"

#include <cstdint>

namespace ZOL {

enum class BattleStars : std::uint8_t { None = 0, OneStar = 2, TwoStar = 8, ThreeStar = 32 };
const QuenCore::EnumTable& enumOf(BattleStars);

} // namespace ZOL
