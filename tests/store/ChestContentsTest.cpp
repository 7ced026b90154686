// What the windows say of the game's own crates, against what comes out of them.
#include "store/model/ChestContents.h"

#include "defs/CommonDefs.h"
#include "defs/StoreDefs.h"
#include "rules/RewardDraws.h"
#include "tests/defs/PlayerData.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace ZOL;

TEST(ChestContents, PromiseNoMoreThanComesOut) {
    gamedata::installPlayerData();
    const auto store = gamedata::read<StoreDefs>("store.jsn");
    Chance chance(11);
    int promising = 0;
    for (const auto& [id, content] : store->content) {
        const ChestContents promised(content->reward.tables.get());
        promising += promised.materials + promised.others > 0;
        std::int64_t leastMaterials = promised.materials + 1000, leastOthers = promised.others + 1000;
        for (int i = 0; i < 5000 && content->reward.tables->size() > 0; i++) {
            const RewardSet drawn = drawTables(content->reward, CommonDefs::instance()->rewardTables, chance,
                                               [](const auto&) { return true; });
            std::int64_t materials = 0, others = 0;
            const auto count = [&](const RewardSet::ContentItem& thing) {
                if (thing.type == RewardSet::RewardType::ITEM) (isMaterial(thing) ? materials : others) += thing.count;
                EXPECT_TRUE(
                    std::ranges::any_of(promised.things, [&](const auto& one) { return isSameThing(one, thing); }))
                    << id << " holds what its window doesn't show: " << thing.id.str();
                return true;
            };
            drawn.walkContent({}, count, true);
            leastMaterials = std::min(leastMaterials, materials);
            leastOthers = std::min(leastOthers, others);
        }
        EXPECT_GE(leastMaterials, promised.materials) << id;
        EXPECT_GE(leastOthers, promised.others) << id;
    }
    EXPECT_GE(promising, 2);
    gamedata::removePlayerData();
}
