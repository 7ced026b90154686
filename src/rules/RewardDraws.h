// What comes out of a reward's tables. The server draws; clients only know what could come.
#pragma once

#include "core/Chance.h"
#include "defs/RewardTable.h"

namespace ZOL {

// The reward with what was drawn in place of its tables: as often from each as the reward says. One draw takes one row
// of each of the table's categories, so that it never gives less than the smallest amount there. `rerollChance` is that
// of the player's team level.
RewardSet drawTables(const RewardSet& reward, const RewardTables& tables, Chance& chance,
                     FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements,
                     float rerollChance = 0);

// How many draws bring a thing once, by its id, as players are told: "1 in 11".
ObjectRef drawsNeeded(const RewardSet& reward, const RewardTables& tables,
                      FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements, float rerollChance);

// Both together. The value of a card is its evolution, so the higher one stays.
RewardSet joinRewards(const RewardSet& a, const RewardSet& b);

} // namespace ZOL
