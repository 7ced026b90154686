/*
 * Prices items that are used up for experience and carries out the exchange, giving the reward
 * only after the cost has been paid; the price calculation changes nothing.
 */
#include "player/ItemExperience.h"

#include "defs/CommonDefs.h"
#include "defs/InventoryDefs.h"
#include "defs/RewardContext.h"
#include "player/UserManager.h"
#include "rules/Rewards.h"
#include "shooter/defs/ShooterDefs.h"

namespace ZOL::Items {

PromisePtr doXPFusion(const RewardContext& rewardContext, const ASObject& mapFusionItems) {
    const auto reward = rewardOfItems(mapFusionItems, *InventoryDefs::instance(), UserManager::user->teamXP(),
                                      CommonDefs::instance()->teamLevels);
    if (!reward) return Deferred::create()->reject();
    // The summary and the context are captured by value, so the callback doesn't depend on this
    // call's locals or arguments still being alive.
    return UserManager::user->doCostSetTransaction(reward->cost)->done([summary = reward->summary, rewardContext] {
        UserManager::instance()->applyRewardSummary(summary, &rewardContext);
    });
}

std::int64_t calculateXPFusionCost(const ASObject& mapFusionItems, std::int32_t targetLevel) {
    const auto shooter = ShooterDefs::instance();
    std::int64_t cost = 0;
    // Names without a definition add nothing. The price is taken for the level after targetLevel,
    // so 4 is priced as 5.
    for (const std::string_view name : mapFusionItems.keys())
        if (const auto item = InventoryDefs::instance()->getItemDef(name))
            cost +=
                shooter->xpFusion.calculateCost(targetLevel + 1, mapFusionItems.getLong(name, 0), item->reward.getXP());
    return cost;
}

} // namespace ZOL::Items
