#include "ui/OfferWords.h"

#include "core/Convert.h"
#include "defs/CommonDefs.h"
#include "defs/StoreDefs.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"
#include "rules/RewardDraws.h"
#include "ui/LocaleManager.h"

namespace ZOL {

std::string offerWords(const StoreItem& item, std::int64_t secondsLeft) {
    ObjectRef numbers = ASObject::make();
    if (const auto sold = StoreDefs::instance()->content[item.content.view()]) {
        const TeamLevel* level = UserManager::user->getTeamLevel();
        const auto meets = [](const auto& tests) { return ConditionChecks::meetsRequirements(tests); };
        numbers =
            drawsNeeded(sold->reward, CommonDefs::instance()->rewardTables, meets, level ? level->rerollChance : 0);
        std::int64_t draws = 0;
        for (const auto& [table, times] : *sold->reward.tables) draws += Convert::toInt64(times);
        numbers->put("draws", draws);
    }
    numbers->put("time_left", secondsLeft);
    return LocaleManager::text(item.descLocID.view(), numbers.get());
}

} // namespace ZOL
