#include "rules/MatchInfo.h"

#include "core/Json.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "rules/EventStats.h"

#include <gtest/gtest.h>

using namespace ZOL;

namespace {

ObjectRef object(const char* json) { return Json::decode(json).object(); }

} // namespace

TEST(MatchInfo, ReadsWhatServersSend) {
    MatchInfo match;
    match.decode(*object(R"({"bID": "b", "user": "ann", "live": 1, "active": {"cframe": 7, "userActions": []},
                             "atkInfo": "{\"userID\": \"ann\", \"deck\": [{\"t\": \"guard\", \"l\": 3}]}"})"));
    EXPECT_EQ(match._atkID, "ann");
    EXPECT_EQ(match._atkUserInfo._userID, "ann"); // as text too
    ASSERT_EQ(match._atkUserInfo._cardDeck.size(), 1u);
    EXPECT_EQ(match._atkUserInfo._cardDeck[0].level, 3);
    match.decode(*object(R"({"bID": "b"})"));
    EXPECT_EQ(match._activeInfo->_curFrame, 7) << "without news the live state stays";
    EXPECT_TRUE(match._atkUserInfo._userID.isNull());

    EventMatchInfo event, copy;
    event._slotIdx = 2;
    event._completed = true;
    event._opUserInfo._aiShift = "rush";
    copy.decode(*event.encode(true));
    EXPECT_EQ(Json::encode(copy.encode(true)), Json::encode(event.encode(true)));
}

TEST(MatchInfo, TheDigestShowsChangesThatMatter) {
    MatchUserInfo player;
    player._userID = "ann";
    player._cardDeck.emplace_back("guard");
    const auto digest = [&player] { return player.encode(true)->get("v").ToString(); };
    const std::string before = digest();
    player._name = "Ann";
    player._clanID = "c";
    EXPECT_EQ(digest(), before);
    EXPECT_FALSE(player.encode(false)->hasOwnProperty("v"));
    player._cardDeck[0].level = 9;
    EXPECT_NE(digest(), before);
}

TEST(MatchInfo, SlotsHaveTheirPriceAndReward) {
    BattleDefs battle;
    battle.pvpSlotCostCaPEnergy = {1, 2};
    battle.pvpVPMultCost = 10;
    battle.pvpSlotMatchRewardBase = "slot";
    battle.pvpMatchRewardSlots = 2;
    battle.pvpStarVPMult = {1, 1.5f};
    CommonDefs common;
    for (const auto& [id, points] : {std::pair("slot1", 5), {"slot2", 8}}) {
        const auto reward = std::make_shared<RewardSet>();
        reward->caVP = points;
        common.rewardDefs.put(id, reward);
    }
    const struct {
        std::int32_t slot;
        std::int64_t energy, points;
    } cases[] = {{-1, 1, 8}, {0, 1, 8}, {1, 2, 12}, {9, 2, 12}};
    for (const auto& [slot, energy, points] : cases) {
        EventMatchInfo match;
        match._slotIdx = slot;
        EXPECT_EQ(match.buildPVPCost(battle, false).cur.caPEnergy().val, energy) << slot;
        EXPECT_EQ(match.buildPVPCost(battle, true).cur.caPEnergy().val, energy + 10) << slot;
        EXPECT_EQ(EventMatchInfoExt::buildRewardSet(match, battle, common, 3)->caVP, points) << slot;
    }
    common.rewardDefs.clear();
    EXPECT_FALSE(EventMatchInfoExt::buildRewardSet({}, battle, common, 3));
}

TEST(EventStats, RefreshesCostMoreUntilTheNextPeriod) {
    const std::int64_t prices[] = {0, 5, 10};
    EventStats stats;
    stats.startEvent(1, 9);
    EXPECT_TRUE(stats.startPeriod(1000, 0, 100));
    for (const std::int64_t price : {0, 5, 10, 10}) {
        EXPECT_EQ(stats.refreshPrice(prices), price);
        stats.pvpRefreshCount++;
    }
    EXPECT_FALSE(stats.startPeriod(1099, 0, 100));
    EXPECT_TRUE(stats.startPeriod(1099, 1, 100)); // the offset moves the boundary
    EXPECT_EQ(stats.refreshPrice(prices), 0);
    stats.countBattle(true, 5);
    stats.countBattle(true, 6);
    EXPECT_EQ(stats.pvpWinStreak, 2);
    stats.countBattle(false, 7);
    EXPECT_NEAR(stats.pvpWLRatio, 1 / 3.0, 1e-6);
    stats.startEvent(1, 9);
    EXPECT_EQ(stats.pvpTotalWins, 2);
    stats.startEvent(2, 9); // the next time
    EXPECT_EQ(stats.pvpTotalWins, 0);
}
