#include "rules/BattleMissionData.h"

#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "tests/LogLines.h"

#include <gtest/gtest.h>

using namespace ZOL;
using ZOLCore::BattleCampaignDef;

namespace {

constexpr std::int64_t kDay = 86'400, kNow = 100 * kDay + 500;

class MissionsTest : public testing::Test {
protected:
    MissionsTest() {
        defs.dailyMissionUTCOffsetSeconds = 400;
        defs.dailyMissionRefreshHC = {20, 50};
        define("story", BattleCampaignDef::MissionType::STORY, {});
        define("grind", BattleCampaignDef::MissionType::COMBAT_GRIND, {"story"});
        define("lost parent", BattleCampaignDef::MissionType::COMBAT_GRIND, {"nowhere"});
    }

    void define(const std::string& id, BattleCampaignDef::MissionType type, std::vector<std::string> needs) {
        const auto def = std::make_shared<BattleCampaignDef>();
        def->id = id;
        def->mapMissionType = type;
        def->prerequisitesAll = std::move(needs);
        def->arrayRewardID = {"a", "b", "c"};
        defs.battleCampaignsMap.put(id, def);
    }
    void count(const std::string& id, bool won, std::uint8_t stars) {
        countBattle(id, won, stars, kNow, records, defs);
    }

    ZOLCore::BattleDefs defs;
    BattleMissions records;
    LogLines log;
};

} // namespace

TEST_F(MissionsTest, ADayStartsAtItsOffset) {
    BattleMissionData record("m");
    record.incrementDailyAttemptCountBy(kNow, 5, defs);
    record.incrementDailyRefresh(kNow, defs);
    EXPECT_EQ(record.getDailyAttemptAvailiable(kNow, 3, defs), 1); // two days' attempts, five used
    EXPECT_EQ(record.getDailyAttemptAvailiable(kNow, 0, defs), 1); // no limit
    EXPECT_EQ(*dailyRefreshPrice(record, defs), 50);
    record.incrementDailyRefresh(kNow, defs);
    EXPECT_FALSE(dailyRefreshPrice(record, defs));

    record.updateDailyAttempt(kNow + kDay - 101, defs); // a second before the next day
    EXPECT_EQ(record.dailyCount, 5);
    EXPECT_EQ(record.dailyTime, kNow);
    record.updateDailyAttempt(kNow + kDay - 100, defs);
    EXPECT_EQ(record.dailyCount, 0);
    EXPECT_EQ(record.dailyRefresh, 0);
}

TEST_F(MissionsTest, OnlyVictoriesCountForTheDayAndNoneLowersTheStars) {
    count("story", false, 0);
    const auto story = records["story"];
    EXPECT_EQ(story->attemptCount, 1);
    EXPECT_EQ(story->winCount, 0);
    EXPECT_EQ(story->dailyCount, 0);
    EXPECT_EQ(campaignRewardID(*defs.battleCampaignsMap["story"], records, true), "a");
    EXPECT_EQ(campaignRewardID(*defs.battleCampaignsMap["story"], records, false), "");
    count("story", true, 32);
    count("story", true, 8);
    EXPECT_EQ(story->stars, 32);
    EXPECT_EQ(story->dailyCount, 2);
    EXPECT_EQ(campaignRewardID(*defs.battleCampaignsMap["story"], records, true), "c");

    const BattleMissionData read("story", *story->toObject());
    EXPECT_EQ(read.winCount, 2);
    EXPECT_EQ(read.stars, 32);
    EXPECT_EQ(read.dailyCount, 2);
}

TEST_F(MissionsTest, AGrindMissionCountsOnItsStory) {
    const BattleCampaignDef& grind = *defs.battleCampaignsMap["grind"];
    count("grind", true, 32); // the story hasn't been played: its own record
    EXPECT_EQ(log.takeErrors().size(), 1u);
    EXPECT_EQ(records["grind"]->dailyCount, 1);
    EXPECT_FALSE(canRaid(grind, records, defs));
    log.takeErrors();

    count("story", true, 32);
    count("grind", true, 2);
    EXPECT_EQ(records["grind"]->dailyCount, 1);
    EXPECT_EQ(records["story"]->dailyCount, 2);
    EXPECT_TRUE(canRaid(grind, records, defs));
    EXPECT_TRUE(log.takeErrors().empty());

    count("lost parent", true, 2);
    EXPECT_EQ(records["lost parent"]->dailyCount, 1);
    EXPECT_EQ(log.takeErrors().size(), 1u);
    count("no such mission", true, 2);
    EXPECT_EQ(log.takeErrors().size(), 1u);
}

TEST_F(MissionsTest, ASkippedMissionIsWonWithAllBeforeIt) {
    define("end", BattleCampaignDef::MissionType::STORY, {"middle", "nowhere"});
    define("middle", BattleCampaignDef::MissionType::STORY, {"story", "end"}); // in a circle
    count("story", true, 32);
    skipMission("end", kNow, records, defs);
    EXPECT_EQ(records["end"]->winCount, 1);
    EXPECT_EQ(countStars(records["middle"]->stars), 1);
    EXPECT_EQ(countStars(starsWon(*defs.battleCampaignsMap["story"], records, defs)), 3); // as it was
    EXPECT_FALSE(records["nowhere"]);
    EXPECT_FALSE(canRaid(*defs.battleCampaignsMap["end"], records, defs));
}
