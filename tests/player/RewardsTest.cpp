// Rewards and trade, with the game's own data: what the player sees now is what the server gives him at the next login.
#include "core/Date.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/RewardContext.h"
#include "localserver/Commands.h"
#include "localserver/Player.h"
#include "player/BattlePVPEvent.h"
#include "rules/BattleMissionData.h"
#include "tests/player/PlayerFixture.h"

using namespace ZOL;
using testing::ElementsAre;

namespace {

class RewardsTest : public PlayerTest {};

} // namespace

TEST_F(RewardsTest, TradeChangesBothSidesAlike) {
    const std::int64_t money = owned(Type::caSoftC), had = cans();
    EXPECT_TRUE(users->purchaseItem("unitplate", 1, "ca")->isResolved());
    EXPECT_EQ(UserManager::user->inventory->getItemCount("unitplate"), 3);
    EXPECT_EQ(owned(Type::caSoftC), money - 60);
    EXPECT_TRUE(users->purchaseItem("tagguard", 1, "ca")->isRejected()); // has no price
    EXPECT_TRUE(users->purchaseItem("ration", 1, "sh")->isRejected());   // only the store has some
    expectTheSameAfterTheNextLogin();

    EXPECT_TRUE(users->sellItems({{"can", 1}}, "ca"));
    EXPECT_EQ(owned(Type::caSoftC), money - 60 + 40);
    EXPECT_FALSE(users->sellItems({{"can", 1}, {"tagguard", 1}}, "ca"));
    EXPECT_FALSE(users->sellItems({{"can", 1000}}, "ca"));
    EXPECT_EQ(cans(), had - 1);
    expectTheSameAfterTheNextLogin();

    EXPECT_TRUE(users->consumeItemsBatch(ASObject::make({{"can", 1}}), false, "ca"));
    EXPECT_FALSE(users->consumeItemsBatch(ASObject::make(), false, "ca"));
    EXPECT_EQ(cans(), had - 2);
    EXPECT_TRUE(users->purchaseSoftCurrencyWithHard(100, Type::caSoftC)->isResolved());
    EXPECT_TRUE(users->purchaseSoftCurrencyWithHard(100, Type::teamXP)->isRejected());
    EXPECT_EQ(owned(Type::hardC), 44);
    expectTheSameAfterTheNextLogin();
}

TEST_F(RewardsTest, RaidsPayBothSidesAlike) {
    const std::string account = UserManager::user->userID();
    accounts.store(account, "battleMission",
                   Json::decode(R"({"m1": {"stars": 32, "wins": 1}, "m2": {"stars": 8}})").object());
    signIn();
    User& user = *UserManager::user;
    EXPECT_TRUE(user.performRaid({"m1", "m2"}, 1, {})->isRejected()); // two stars aren't enough
    CurrencySet tickets;
    tickets.setCurrency(Type::caETicket, 5000);
    const ZOLCore::CurrencyData before = user.currency;
    user.addCurrencyTransaction(tickets);
    EXPECT_TRUE(user.performRaid({"m1"}, 1000, {})->isRejected()); // more than the server takes at once
    user.currency = before;
    int rewards = 0;
    const std::int64_t xp = user.battleCards->getUserCardData("guard")->xp();
    const PromisePtr raid = user.performRaid({"m1"}, 2, [&](bool success, const User::RaidRewards& each, const auto&) {
        EXPECT_TRUE(success);
        rewards = int(each["m1"].size());
    });
    EXPECT_TRUE(raid->isResolved());
    ASSERT_TRUE(waitFor([&] { return rewards > 0; }));
    EXPECT_EQ(rewards, 2);
    EXPECT_GT(user.battleCards->getUserCardData("guard")->xp(), xp);
    expectTheSameAfterTheNextLogin();
}

TEST_F(RewardsTest, TheHallsNewLevelIsToldWhicheverCardBringsIt) {
    User& user = *UserManager::user;
    std::vector<int> told;
    BattleCards::showVehicleLevel = [&](std::int32_t from, std::int32_t to) { told = {from, to}; };
    user.battleUserStore->battleVehicleXP = DataDefs::units().getUnitLevelDef("hall", 1)->xp - 1;
    RewardContext context;
    context.cards = user.battleCards->getDeckCards(0);
    RewardSet pay;
    pay.cardXP = DataDefs::units().getUnitLevelDef("guard", 1)->xp; // so the first card does
    users->applyRewardSet(pay, &context);
    BattleCards::showVehicleLevel = nullptr;
    EXPECT_THAT(told, ElementsAre(0, 1));
}

TEST_F(RewardsTest, BoughtAttemptsStay) {
    const auto mission = DataDefs::data()->battleDefs->battleCampaignsMap["m8"];
    const std::string account = UserManager::user->userID();
    const ObjectRef record =
        ASObject::make({{"wins", 5}, {"count", mission->dailyMaxAttempts}, {"time", Date::currentTimeSecs()}});
    accounts.store(account, "battleMission", ASObject::make({{"m8", record}}));
    signIn();
    const auto left = [&] { return UserManager::user->getCombatDailyAttempts(*mission).curAttemptsLeft; };
    EXPECT_EQ(left(), 0);
    EXPECT_TRUE(UserManager::user->resetCombatPVEAttempts("m8")->isResolved());
    EXPECT_EQ(left(), mission->dailyMaxAttempts);
    expectTheSameAfterTheNextLogin();
    EXPECT_EQ(left(), mission->dailyMaxAttempts);
}

TEST_F(RewardsTest, EachNewListOfRivalsIsDearer) {
    PVPEventInfo event;
    event.id = "ca_pvp_vp";
    BattleUserStore& store = *UserManager::user->battleUserStore;
    EXPECT_LE(store.getSecsTillPVPRefresh(&event) * 1000, DataDefs::data()->battleDefs->pvpFreeRefreshTimeMS);
    std::int64_t last = -1;
    for (const std::int64_t price : DataDefs::data()->battleDefs->pvpRefreshHC) {
        EXPECT_EQ(store.getPVPRefreshCost(&event, false).cur.hardC().val, price);
        EXPECT_GT(price, last);
        last = price;
        store.consumePVPRefresh(&event);
    }
}

TEST_F(RewardsTest, RaidsOfTheShooterPayBothSidesAlike) {
    accounts.store(UserManager::user->userID(), "shootMission",
                   Json::decode(R"({"sh1": {"stars": 7, "wins": 1}})").object());
    signIn();
    const auto found = ShooterDefs::instance()->campaignMissions["shloot"];
    ASSERT_TRUE(found);
    const ShooterCampaignDef& mission = *found; // three times a day
    const std::string account = UserManager::user->userID();
    const ObjectRef details = accounts.section(account, "userDetails");
    details->put("sETicket", 10);
    accounts.store(account, "userDetails", details);
    accounts.store(account, "shootMission", Json::decode(R"({"sh1": {"stars": 7, "wins": 1}})").object());
    signIn();
    ShooterUser& user = *UserManager::shUser();
    EXPECT_TRUE(user.performRaid({mission.id, "nowhere"}, 1, {})->isRejected());
    EXPECT_TRUE(user.performRaid({mission.id}, mission.dailyMaxAttemps + 1, {})->isRejected());
    int rewards = 0;
    const auto onEnd = [&](bool, const User::RaidRewards& each, const auto&) {
        rewards = int(each[mission.id].size());
    };
    EXPECT_TRUE(user.performRaid({mission.id}, 1, onEnd)->isResolved());
    EXPECT_EQ(user.getDailyAttempts(mission).curAttemptsLeft, mission.dailyMaxAttemps - 1);
    ASSERT_TRUE(waitFor([&] { return rewards > 0; }));
    EXPECT_TRUE(user.performRaid({mission.id}, mission.dailyMaxAttemps - 1, {})->isResolved());
    EXPECT_EQ(user.getDailyAttempts(mission).curAttemptsLeft, 0);
    expectTheSameAfterTheNextLogin();
}

TEST_F(RewardsTest, NewCardsFindTheirDecksAndOldOnesTheirWorth) {
    User& user = *UserManager::user;
    user.battleCards->battleDeckStore->put("deck3", ASArray::make({"guard"})); // the others have no room
    RewardSummary summary;
    summary.baseRewardSet.cards->put("warden", 1);
    users->applyRewardSummary(summary, nullptr);
    EXPECT_TRUE(user.newCards.contains("warden"));
    EXPECT_EQ(user.battleCards->getUserCardData("warden")->evo(), 1);
    EXPECT_EQ(user.battleCards->getCurrentDeckID(), 0);
    EXPECT_TRUE(BattleCards::hasCardInDeck("warden", user.battleCards->getDeckCards(3)));
    EXPECT_FALSE(BattleCards::hasCardInDeck("warden", user.battleCards->getDeckCards(2)));

    const std::int64_t tags = user.inventory->getItemCount("tagwarden");
    users->applyRewardSummary(summary, nullptr); // he has it: it comes as what it has cost
    EXPECT_GT(user.inventory->getItemCount("tagwarden"), tags);
}

TEST_F(RewardsTest, NewGearHasOneNameOnBothSidesAndOldGearKeepsItsProgress) {
    const std::string account = UserManager::user->userID();
    accounts.store(account, "shooter", Json::decode(R"({"w1": {"weapon": "rifle", "xp": 5}})").object());
    accounts.store(account, "shootEquips", ASObject::make());
    signIn();
    RewardSummary summary;
    for (const char* weapon : {"rifle", "pistol"})
        summary.baseRewardSet.weapons->put(weapon, ASObject::make({{"count", 2}, {"xp", 3}}));
    summary.baseRewardSet.armor->put("vest", 1);
    users->applyRewardSummary(summary, nullptr);
    const ShooterUser& gear = *UserManager::user->shUser;
    EXPECT_EQ(gear.weapons.size(), 2u);
    EXPECT_EQ(gear.weapons["w1"]->xp, 5);
    EXPECT_EQ(gear.weapons["pistol"]->xp, 3);

    localserver::Server server{accounts, content, localserver::Leaderboards(accounts.database()),
                               localserver::BattleMaps(accounts.database(), content)};
    localserver::Player player(server, account);
    player.receive(summary.allRewards());
    player.save();
    expectTheSameAfterTheNextLogin();
}

TEST_F(RewardsTest, TeamLevelsAreShownOneByOne) {
    std::vector<std::string> shown;
    UserManager::showTeamLevelUp = [&](const TeamLevel& level, const std::string& popup) {
        shown.push_back(popup + ' ' + std::to_string(level.level));
    };
    RewardSet reward;
    reward.cur.setCurrency(Type::teamXP, CommonDefs::instance()->teamLevels[1].xp);
    reward.expandTeam = false;
    users->applyRewardSet(reward, nullptr);
    EXPECT_THAT(shown, ElementsAre("teamLevelUp0 1", "teamLevelUp1 2"));
    reward.tables->put("any", 1);
    users->applyRewardSet(reward, nullptr);
    EXPECT_EQ(shown.size(), 2u);
    UserManager::showTeamLevelUp = nullptr;
}
