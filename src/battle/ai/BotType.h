// How the computer plays a side.
#pragma once

#include <array>
#include <cstdint>

namespace ZOLBattle {

enum class BotType : std::int32_t { None = 0, BTree = 1, Generic = 2, Random = 3 };
inline constexpr std::array<const char*, 4> kBotTypeNames = {"None", "BTree", "Generic", "Random"};

} // namespace ZOLBattle
