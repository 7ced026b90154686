// What comes out of a reward's tables. The server draws; clients only know what could come.
#pragma once

#include "core/Chance.h"
#include "defs/RewardTable.h"

namespace ZOL {

// The reward with what was drawn in place of its tables: as often from each as the reward says. One draw takes one row
// of each of the table's categories, so that it never gives less than the smallest amount there.
RewardSet drawTables(const RewardSet& reward, const RewardTables& tables, Chance& chance,
                     FunctionRef<bool(const std::vector<ConditionChecksTest>&)> meetsRequirements);

// Both together. The value of a card is its evolution, so the higher one stays.
RewardSet joinRewards(const RewardSet& a, const RewardSet& b);

} // namespace ZOL
