// How far the player has come in the event for those who spend.
#include "store/model/TieredSpendData.h"

#include "core/Date.h"
#include "core/Json.h"
#include "net/Gateway.h"
#include "tests/client/ManagersFixture.h"

using namespace ZOL;

namespace {

class TieredSpendDataTest : public WithManagers {
protected:
    TieredSpendDataTest() {
        const auto defs = std::make_shared<LeaderboardDefs>();
        defs->setFromJSONObject(*Json::decode(R"({"leaderboards": {"week": {"id": "week", "group": "tiered_spender",
            "time": {"availableDays": 1234567, "startDay": 1, "duration": {"d": 7}},
            "milestone": [{"id": "a", "req": 100}, {"id": "b", "req": 500}, {"id": "c", "req": 1000}]}}})")
                                     .object());
        LeaderboardDefs::setInstance(defs);
        globals->createSingleton<Gateway>();
        leaderboards = globals->createSingleton<LeaderboardManager>();
        runFrame();
        leaderboards->init(nullptr);
    }
    ~TieredSpendDataTest() override { LeaderboardDefs::reset(); }

    TieredSpendData after(std::int64_t score, std::int64_t time = Date::currentTimeMillis()) {
        leaderboards->updateUserEntry(ASObject::make({{"group", "week_1"}, {"score", score}, {"t", time}}));
        return *TieredSpendData::factory();
    }

    LeaderboardManager* leaderboards = nullptr;
};

} // namespace

TEST_F(TieredSpendDataTest, CountsFromStepToStep) {
    EXPECT_FALSE(TieredSpendData::factory()) << "he takes no part";
    const struct {
        std::int64_t spent;
        std::size_t tier;
        float percent;
        std::int64_t toNext;
    } cases[] = {{0, 0, 0, 100}, {100, 1, 0, 400}, {750, 2, 0.5f, 250}, {1000, 3, 1, 0}, {5000, 3, 1, 0}};
    for (const auto& c : cases) {
        const TieredSpendData event = after(c.spent);
        EXPECT_EQ(event.CurrentTier(), c.tier) << c.spent;
        EXPECT_FLOAT_EQ(event.CurrentTierPercent(), c.percent) << c.spent;
        EXPECT_EQ(event.SpendToNextTier(), c.toNext) << c.spent;
    }
    EXPECT_EQ(after(1000).CurrentTierMilestone().id, "c");
    const std::int64_t aWeek = 7 * 86'400'000;
    EXPECT_EQ(after(750, Date::currentTimeMillis() - aWeek).CurrentSpend(), 0) << "that was the last event";
}
