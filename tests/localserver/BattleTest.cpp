// Campaign battles, by the game's own data.
#include "battle/sim/BattleRunParams.h"
#include "rules/BattleResult.h"
#include "tests/localserver/ServerFixture.h"

#include <gmock/gmock.h>

using namespace QuenCore;
using namespace localserver;

namespace {

class BattleTest : public GameServerTest {
protected:
    BattleTest() { gateway->believeAllBattles(); } // results without a battle

    std::string start(const std::string& mission) {
        const ObjectRef reply = call("startBattle", ASObject::make({{"campaignID", mission}}));
        return reply->get("token").object()->get("id").ToString();
    }
    ObjectRef end(const std::string& mission, const std::optional<std::string>& token, bool won = true,
                  bool isChanged = false) {
        ZOLBattle::BattleResult result;
        result.won = won;
        result.rawStarsVal = won ? 32 : 0;
        const ObjectRef encoded =
            token ? result.encodeObj(Util::MD5Hash("the state"), token) : result.encodeObj({}, {});
        if (isChanged) encoded->put("won", won ? 0 : 1);
        ZOLBattle::BattleRunParams params;
        const ZOLBattle::BattlePlayer::CardList deck{ZOLCore::UnitClassIdentifier("guard")};
        params._battlePlayers.emplace_back(0, user, true, ZOLBattle::BotType::None, Text(),
                                           std::make_shared<const ZOLBattle::BattlePlayer::CardList>(deck), 0);
        return call("endCABattle", ASObject::make({{"missionID", mission},
                                                   {"deck", ASArray::make({"scout"})}, // says the client
                                                   {"verify", ASObject::make({{"verifyData", "the state"},
                                                                              {"battleParams", params.serialize()},
                                                                              {"battleRes", encoded}})}}));
    }
    std::int64_t guardXP() { return accounts.section(user, "battleCards")->get("guard").object()->getLong("xp", 0); }
    ObjectRef mission(const std::string& id) {
        return accounts.section(user, "battleMission")->get(id).as<ObjectRef>();
    }
};

} // namespace

TEST_F(BattleTest, AVictoryIsPaidAndRecorded) {
    const auto& def = definitions.mission("m1");
    const ZOL::RewardSet& reward = *definitions.common.rewardDefs[def.arrayRewardID[0]];
    const std::int64_t energy = owned("caEEnergy"), money = owned("caSoftC");
    const std::string token = start("m1");
    EXPECT_EQ(owned("caEEnergy"), energy - def.cost.cur.caEEnergy().val);

    const ObjectRef reply = end("m1", token);
    EXPECT_EQ(reply->get("ret"), Value("ok"));
    EXPECT_TRUE(reply->get("reward").object()->get("baseRewardSet").isObject());
    EXPECT_EQ(reply->get("mission").object()->get("m1").object()->getInteger("stars", 0), 32);
    EXPECT_GE(owned("caSoftC"), money + reward.cur.caSoftC().val);
    EXPECT_GE(guardXP(), reward.cardXP);
    EXPECT_EQ(accounts.section(user, "battleCards")->get("scout").object()->getLong("xp", 0), 0) << "it didn't fight";
    EXPECT_EQ(mission("m1")->getInteger("wins", 0), 1);

    EXPECT_NE(end("m1", token)->get("ret"), Value("ok")); // a token counts once
    EXPECT_EQ(mission("m1")->getInteger("wins", 0), 1);
}

TEST_F(BattleTest, ACardThatHeHasIsPaidAsItsTags) {
    accounts.store(user, "battleMission", ASObject::make({{"m4", ASObject::make({{"stars", 32}, {"wins", 1}})}}));
    const ObjectRef cards = accounts.section(user, "battleCards");
    cards->put("drone", ASObject::make({{"xp", 0}, {"evo", 0}}));
    accounts.store(user, "battleCards", cards);
    const ObjectRef reply = end("m5", start("m5"));
    const ASObject& reward = *reply->get("reward").object()->get("baseRewardSet").object();
    EXPECT_FALSE(reward.hasOwnProperty("cards"));
    EXPECT_EQ(reward.get("items").object()->getInteger("tagdrone", 0), 5);
}

TEST_F(BattleTest, MissionsOpenOneAfterTheOther) {
    const ObjectRef second = ASObject::make({{"campaignID", "m2"}});
    EXPECT_TRUE(call("startBattle", second)->hasOwnProperty("fail"));
    end("m1", start("m1"));
    EXPECT_TRUE(call("startBattle", second)->get("token").isObject());
}

TEST_F(BattleTest, AReviewIsThankedForOnce) {
    const std::int64_t before = owned("hardC");
    for (int i = 0; i < 2; i++) call("didReviewApp", ASObject::make(), "user");
    EXPECT_EQ(owned("hardC"), before + definitions.common.rewardDefs["reward_review_app"]->cur.hardC().val);
}

TEST_F(BattleTest, OnlyGenuineResultsCount) {
    const std::string token = start("m1");
    const struct {
        const char* what;
        std::function<ObjectRef()> end;
    } cases[] = {{"a changed result", [&] { return end("m1", start("m1"), false, true); }},
                 {"another mission", [&] { return end("m2", start("m1")); }},
                 {"an older battle's token",
                  [&] {
                      start("m1");
                      return end("m1", token);
                  }},
                 {"no battle", [&] { return end("m1", ""); }}};
    for (const auto& [what, end] : cases) EXPECT_NE(end()->get("ret"), Value("ok")) << what;
    EXPECT_EQ(accounts.section(user, "battleMission")->size(), 0);
    EXPECT_TRUE(call("startBattle", ASObject::make({{"campaignID", "nowhere"}}))->hasOwnProperty("fail"));
    // A rival's battle doesn't open the way to a mission.
    const ObjectRef both = ASObject::make({{"campaignID", "m5"}, {"eventMatchInfo", ASObject::make({{"opID", "x"}})}});
    EXPECT_TRUE(isRefused("startBattle", both));
}

// He has had no line, and tells both ends of it now.
TEST_F(BattleTest, AVictoryCountsBeforeItsStartIsAnswered) {
    start("m1");
    EXPECT_EQ(end("m1", {})->get("ret"), Value("ok"));
    EXPECT_NE(end("m1", {})->get("ret"), Value("ok")) << "once";
}

// The client comes again with the same request.
TEST_F(BattleTest, AVictoryThatCantBeStoredAtOnceIsntLost) {
    const std::string token = start("m1");
    accounts.database().run("CREATE TRIGGER full BEFORE INSERT ON battle BEGIN SELECT RAISE(ROLLBACK, 'full'); END");
    EXPECT_THAT([&] { end("m1", token); }, testing::ThrowsMessage<std::exception>("full"));
    accounts.database().run("DROP TRIGGER full");
    EXPECT_EQ(end("m1", token)->get("ret"), Value("ok"));
}

TEST_F(BattleTest, NobodyIsPaidByAPrice) {
    accounts.store(user, "activities",
                   ASArray::make({ASObject::make({{"t", "scavenge"}, {"activityID", "trip"}, {"staT", 1}})}));
    const std::int64_t before = owned("hardC");
    EXPECT_TRUE(isRefused("fastCompleteCollectActivity",
                          ASObject::make({{"activityID", "trip"}, {"cost", ASObject::make({{"hardC", -1'000'000}})}}),
                          "activities"));
    EXPECT_EQ(owned("hardC"), before);
}

TEST_F(BattleTest, RaidsNeedThreeStarsAndPayEachTime) {
    const ObjectRef raid = ASObject::make({{"arrayCampaignID", ASArray::make({"m1"})}, {"performCount", 2}});
    EXPECT_TRUE(call("performRaid", raid)->hasOwnProperty("fail"));
    end("m1", start("m1"));

    const auto& def = definitions.mission("m1");
    const std::int64_t tickets = owned("caETicket"), money = owned("caSoftC");
    const ObjectRef reply = call("performRaid", raid);
    EXPECT_EQ(reply->get("res"), Value("ok"));
    EXPECT_EQ(reply->get("individualRewards").object()->get("m1").array()->length(), 2);
    EXPECT_EQ(owned("caETicket"), tickets - 2 * def.raidCost.cur.caETicket().val);
    EXPECT_GE(owned("caSoftC"), money + 2 * definitions.common.rewardDefs[def.raidRewardID]->cur.caSoftC().val);
    EXPECT_EQ(mission("m1")->getInteger("count", 0), 3);

    // As often as there are tickets, and attempts.
    raid->put("performCount", 1 + owned("caETicket"));
    EXPECT_TRUE(isRefused("performRaid", raid));
    give("caETicket", 100);
    accounts.store(user, "battleMission", ASObject::make({{"m8", ASObject::make({{"stars", 32}, {"wins", 1}})}}));
    raid->put("arrayCampaignID", ASArray::make({"m8"}));
    raid->put("performCount", definitions.mission("m8").dailyMaxAttempts + 1);
    EXPECT_TRUE(call("performRaid", raid)->hasOwnProperty("fail"));
    raid->put("performCount", definitions.mission("m8").dailyMaxAttempts);
    EXPECT_EQ(call("performRaid", raid)->get("res"), Value("ok"));
}

TEST_F(BattleTest, MoreAttemptsCostMoreEachTimeADay) {
    const ObjectRef purchase = ASObject::make({{"campaignID", "m1"}, {"clientTimeSeconds", 0}});
    EXPECT_TRUE(call("purchaseDailyMissionRefresh", purchase)->hasOwnProperty("fail"));
    end("m1", start("m1"), false);
    give("hardC", 0);
    EXPECT_TRUE(isRefused("purchaseDailyMissionRefresh", purchase)) << "without gems";
    give("hardC", 1000);
    for (const std::int64_t price : definitions.battle.dailyMissionRefreshHC) {
        const std::int64_t before = owned("hardC");
        EXPECT_EQ(call("purchaseDailyMissionRefresh", purchase)->get("res"), Value("ok"));
        EXPECT_EQ(owned("hardC"), before - price);
    }
    EXPECT_TRUE(call("purchaseDailyMissionRefresh", purchase)->hasOwnProperty("fail"));
}
