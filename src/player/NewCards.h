#pragma once

#include "defs/RewardSet.h"
#include "player/BattleCards.h"
#include "player/UserManager.h"

#include <string>
#include <vector>

namespace ZOL {

// The cards of a reward that the player hasn't had before, by their types. To be asked before he gets it.
inline std::vector<std::string> newCardsIn(const RewardSet& reward) {
    std::vector<std::string> types;
    for (const auto& [type, evolution] : *reward.cards)
        if (!UserManager::user->battleCards->getUserCardData(type)) types.emplace_back(type);
    return types;
}

} // namespace ZOL
