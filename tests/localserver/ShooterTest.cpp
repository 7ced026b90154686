// Missions of the shooter, by the game's own data.
#include "core/ClockShift.h"
#include "core/Convert.h"
#include "localserver/ShooterReport.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "shooter/defs/UserMissionData.h"
#include "tests/localserver/PlayedHunt.h"
#include "tests/localserver/ServerFixture.h"

using namespace QuenCore;
using namespace localserver;
using ZOL::ShooterCampaignDef;

namespace {

class ShooterTest : public GameServerTest {
protected:
    ~ShooterTest() override { setClockShift(0); }

    ObjectRef start(const char* campaign) {
        return call("startShoot", ASObject::make({{"campaignID", campaign}, {"clientTime", "1"}}), "shooter");
    }
    ObjectRef end(const char* campaign, bool won = true) { return end({user, campaign, won}); }
    ObjectRef end(const PlayedHunt& played, const char* command = "endShoot") {
        return call(command, played.report(), "shooter");
    }
    const ASObject& record(const char* campaign) {
        records = accounts.section(user, "shootMission");
        return *records->get(campaign).object();
    }
    void own(const char* gear, const char* worn) {
        accounts.store(user, "shooter", Json::decode(gear).as<ObjectRef>());
        accounts.store(user, "shootEquips", Json::decode(worn).as<ObjectRef>());
    }
    Value of(const char* weapon, const char* key) {
        return accounts.section(user, "shooter")->get(weapon).object()->get(key);
    }
    std::int64_t weaponXP() { return Convert::toInt64(of("w1", "xp")); }

    ObjectRef records;
};

} // namespace

TEST_F(ShooterTest, EachVictoryPaysTheNextReward) {
    own(R"({"w1": {"weapon": "rifle", "xp": 5}})", R"({"assault": "w1"})");
    const std::int64_t energy = owned("sEEnergy"), money = owned("sSoftC");
    EXPECT_EQ(start("sh1")->get("res"), Value("ok"));
    EXPECT_EQ(owned("sEEnergy"), energy - 2);
    const ObjectRef reply = end("sh1");
    EXPECT_EQ(reply->get("res"), Value("ok"));
    EXPECT_TRUE(reply->get("reward").isObject());
    EXPECT_EQ(owned("sSoftC"), money + definitions.common.rewardDefs["sh_win1"]->cur.sSoftC().val);
    EXPECT_EQ(weaponXP(), 5 + definitions.common.rewardDefs["sh_win1"]->weaponXP);
    EXPECT_EQ(record("sh1").getInteger("stars", 0), 7);

    EXPECT_NE(end("sh1")->get("res"), Value("ok")); // it has ended
    start("sh1");
    end("sh1", false);
    EXPECT_EQ(record("sh1").getInteger("stars", 0), 7) << "a defeat takes none";
    start("sh1");
    end("sh1");
    EXPECT_EQ(record("sh1").getInteger("attempts", 0), 3);
    EXPECT_EQ(record("sh1").getInteger("wins", 0), 2);
    EXPECT_EQ(weaponXP(), 5 + 40 + 10 + 20);
}

TEST_F(ShooterTest, OnlyTheMissionUnderWayCounts) {
    EXPECT_TRUE(start("nothing")->hasOwnProperty("fail"));
    start("sh1");
    EXPECT_NE(end("sh2")->get("res"), Value("ok"));
    start("sh1");
    call("forfeitShoot", ASObject::make({{"data", ""}, {"length", "0"}}), "shooter");
    EXPECT_NE(end("sh1")->get("res"), Value("ok"));
    start("quickLaunch");
    EXPECT_EQ(end("quickLaunch")->get("res"), Value("ok"));
    EXPECT_EQ(accounts.section(user, "shootMission")->size(), 0);
}

// They would take hundreds of times as much memory as their recording.
TEST(Recording, NobodyWearsOrDoesThousandsOfThingsAtOnce) {
    using namespace ZOL;
    const auto isRead = [](std::vector<ShootAction> actions) {
        ShootSeq hunt;
        hunt.frames.push_back({.actions = std::move(actions)});
        hunt.encode();
        const Bytes bytes = hunt.buffer().toArray();
        return readShooterReport(Util::Base64encodeToString(bytes, true, true), std::ssize(bytes)).has_value();
    };
    const ShootAction_Init usual{.equippedWeapons = {"w1"}}, greedy{.equippedArmor = std::vector<std::string>(200)};
    const ShootAction_EndResult end{.statDelta = {{}}}, longEnd{.statDelta = std::vector<WeaponStatistics>(200)};
    EXPECT_TRUE(isRead({usual, end}));
    EXPECT_FALSE(isRead({greedy, usual, end}));
    EXPECT_FALSE(isRead({usual, longEnd, end}));
    EXPECT_TRUE(isRead(std::vector<ShootAction>(500, ShootAction_Medal{"head"})));
    EXPECT_FALSE(isRead(std::vector<ShootAction>(2000, ShootAction_Medal{"head"})));
}

TEST_F(ShooterTest, WhoMayNotPlayIsRefused) {
    own(R"({"w1": {"weapon": "rifle"}})", R"({"assault": "w1"})");
    EXPECT_TRUE(start("sh2")->hasOwnProperty("fail")); // it opens with sh1
    const auto win = [&](const char* missions) {
        accounts.store(user, "shootMission", Json::decode(missions).as<ObjectRef>());
    };
    win(R"({"sh1": {"wins": 1}})");
    EXPECT_EQ(start("sh2")->get("res"), Value("ok"));
    win(R"({"sh6": {"wins": 1}})");
    EXPECT_TRUE(start("sh7")->hasOwnProperty("fail")); // which wants more than a new rifle
    own(R"({"w1": {"weapon": "rifle", "evolution": 2, "xp": 100000}})", R"({"assault": "w1"})");
    EXPECT_EQ(start("sh7")->get("res"), Value("ok"));
}

TEST_F(ShooterTest, OnlyWhatWasWornGains) {
    own(R"({"w1": {"weapon": "rifle"}, "w2": {"weapon": "hunter"}})", R"({"assault": "w1", "sniper": "w2"})");
    const std::int64_t money = owned("sSoftC");
    start("sh1");
    EXPECT_NE(end({user, "sh1", true, {"w1"}, 11})->get("res"), Value("ok")); // it takes twelve
    start("sh1");
    end({user, "sh1", true, {"w1", "w2"}, 12, {"head", "head", "nothing"}});
    EXPECT_GT(weaponXP(), 0);
    EXPECT_TRUE(of("w2", "xp").isNull());
    EXPECT_EQ(of("w1", "stat").object()->getInteger("kills", 0), 12);
    const auto* medal = definitions.shooter.killFeedMedalDefs.front()->getRewardSet(0);
    EXPECT_EQ(owned("sSoftC"),
              money + definitions.common.rewardDefs["sh_win1"]->cur.sSoftC().val + 2 * medal->cur.sSoftC().val);
    start("sh1");
    end({user, "sh1", false}, "forfeitShoot");
    EXPECT_EQ(of("w1", "stat").object()->getInteger("shots", 0), 24);
    EXPECT_EQ(record("sh1").getInteger("attempts", 0), 1);
}

TEST_F(ShooterTest, RaidsUseUpTheDay) {
    moveClockTo(12 * 3600);
    accounts.store(user, "shootMission",
                   ASObject::make({{"sh1", ASObject::make({{"stars", 7}, {"wins", 1}, {"attempts", 1}})}}));
    const auto raid = [this](const char* times, const char* mission = "shloot") {
        return call("performRaid",
                    ASObject::make({{"arrayCampaignID", ASArray::make({mission})}, {"performCount", times}}),
                    "shooter");
    };
    give("sETicket", 10);
    const std::int64_t gems = owned("hardC");
    EXPECT_EQ(raid("3")->get("individualRewards").object()->get("shloot").array()->length(), 3);
    EXPECT_TRUE(raid("1")->hasOwnProperty("fail"));
    EXPECT_TRUE(raid("1", "sh1")->hasOwnProperty("fail")) << "it is the same hunt";
    const auto buyMore = [this] {
        call("purchaseDailyMissionRefresh",
             ASObject::make({{"campaignID", "shloot"}, {"clientTimeSeconds", Date::currentTimeSecs()}}), "shooter");
    };
    buyMore();
    EXPECT_EQ(owned("hardC"), gems - 10);
    EXPECT_EQ(raid("1")->get("res"), Value("ok"));
    EXPECT_EQ(owned("sETicket"), 6);
    EXPECT_EQ(raid("2")->get("res"), Value("ok"));
    buyMore();
    EXPECT_EQ(owned("hardC"), gems - 10 - 20);
}

// Each of them opens the next, and none has a search of its own.
TEST_F(ShooterTest, EliteHuntsAreThemselvesRaided) {
    const auto raid = [this](const char* mission) {
        const ObjectRef asked = ASObject::make({{"arrayCampaignID", ASArray::make({mission})}, {"performCount", "1"}});
        return call("performRaid", asked, "shooter");
    };
    accounts.store(
        user, "shootMission",
        Json::decode(R"({"sh7": {"stars": 7, "wins": 1}, "elite1": {"stars": 3, "wins": 1}})").as<ObjectRef>());
    give("sETicket", 10);
    EXPECT_TRUE(raid("elite1")->hasOwnProperty("fail")) << "without all stars";
    accounts.store(
        user, "shootMission",
        Json::decode(R"({"sh7": {"stars": 7, "wins": 1}, "elite1": {"stars": 7, "wins": 1}})").as<ObjectRef>());
    const std::int64_t money = owned("sSoftC");
    EXPECT_EQ(raid("elite1")->get("res"), Value("ok"));
    EXPECT_GT(owned("sSoftC"), money);
    EXPECT_TRUE(raid("elite2")->hasOwnProperty("fail")) << "never won";
}

// Its briefing, its results and its offer may stand open over midnight.
TEST_F(ShooterTest, ATrialIsThereForTwoDays) {
    constexpr std::int64_t kDay = 86'400;
    moveClockTo(kDay - 3600);
    for (const std::int64_t daysAgo : {-1, 0, 1, 2}) {
        const ShooterCampaignDef& trial =
            *ZOL::ShooterCampaigns::trialAt(Date::currentTimeSecs() - daysAgo * kDay, definitions.shooter).mission;
        const bool isThere = daysAgo == 0 || daysAgo == 1;
        give("sEEnergy", 20);
        give("hardC", trial.trial->cost);
        EXPECT_EQ(start(trial.id.c_str())->get("res") == Value("ok"), isThere) << daysAgo;
        call("purchaseTrialWeapon", ASObject::make({{"campaignDefID", trial.id}}), "shooter");
        EXPECT_EQ(owned("hardC") == 0, isThere) << daysAgo;
    }
}

// Those of the old day's last seconds are heard of in the new one, which has its own.
TEST_F(ShooterTest, AttemptsBelongToTheDayOnWhichTheyWereMade) {
    accounts.store(user, "shootMission", ASObject::make({{"sh1", ASObject::make({{"stars", 7}, {"wins", 1}})}}));
    accounts.store(user, "battleMission", ASObject::make({{"m8", ASObject::make({{"stars", 32}, {"wins", 1}})}}));
    const ObjectRef details = accounts.section(user, "userDetails");
    for (const char* tickets : {"sETicket", "caETicket"}) details->put(tickets, 100);
    accounts.store(user, "userDetails", details);
    moveClockTo(3);
    for (const auto& [mission, mode, most] :
         {std::tuple("shloot", "shooter", definitions.shooterMission("shloot").dailyMaxAttemps),
          {"m8", "battle", definitions.mission("m8").dailyMaxAttempts}}) {
        const ObjectRef raid =
            ASObject::make({{"arrayCampaignID", ASArray::make({mission})}, {"performCount", std::to_string(most)}});
        EXPECT_EQ(call("performRaid", raid, mode)->get("res"), Value("ok")) << mission;
        EXPECT_EQ(call("performRaid", raid, mode)->get("res"), Value("ok")) << mission;
        EXPECT_TRUE(call("performRaid", raid, mode)->hasOwnProperty("fail")) << mission;
    }
}

// He had no line until an hour after midnight.
TEST_F(ShooterTest, LateAttemptsAreYesterdaysToo) {
    accounts.store(user, "shootMission", ASObject::make({{"sh1", ASObject::make({{"stars", 7}, {"wins", 1}})}}));
    give("sETicket", 10);
    moveClockTo(86'400 - 60);
    const ObjectRef all = ASObject::make({{"arrayCampaignID", ASArray::make({"shloot"})}, {"performCount", "3"}});
    const std::string late = request("performRaid", all, "shooter");
    moveClockTo(3600);
    EXPECT_EQ(data(send("batch", late)).get("res"), Value("ok"));
    EXPECT_EQ(call("performRaid", all, "shooter")->get("res"), Value("ok"));
    EXPECT_TRUE(call("performRaid", all, "shooter")->hasOwnProperty("fail"));
}

// A changed game may tell any time.
TEST_F(ShooterTest, OnlyTwoDaysHaveAttempts) {
    accounts.store(user, "shootMission", ASObject::make({{"sh1", ASObject::make({{"stars", 7}, {"wins", 1}})}}));
    give("sETicket", 100);
    const ObjectRef all = ASObject::make({{"arrayCampaignID", ASArray::make({"shloot"})}, {"performCount", "3"}});
    std::vector<std::string> raids;
    for (const std::int64_t daysAgo : {9, 8, 7, 6}) {
        setClockShift(-daysAgo * 86'400'000);
        raids.push_back(request("performRaid", all, "shooter"));
    }
    moveClockTo(12 * 3600);
    std::vector<bool> counts;
    for (const std::string& raid : raids) counts.push_back(data(send("batch", raid)).get("res") == Value("ok"));
    EXPECT_EQ(counts, (std::vector{true, true, false, false}));
}

TEST_F(ShooterTest, ProgressAndPaySurviveARestart) {
    const auto serve = [this](Accounts& stored) { gateway = std::make_unique<Gateway>(stored, *content, kSecret); };
    const std::int64_t money = owned("sSoftC"); // as every new player has
    const std::string state = folder / "state";
    std::filesystem::create_directories(state);
    {
        Accounts stored(state);
        serve(stored);
        signIn();
        start("sh1");
        EXPECT_EQ(end("sh1")->get("res"), Value("ok"));
        gateway.reset();
    }
    Accounts stored(state);
    serve(stored);
    const std::int64_t time = Date::currentTimeMillis();
    const ObjectRef reply = login(user, Util::MD5Hash(user + loginSecret + std::to_string(time)), time);
    ASSERT_TRUE(data(reply).get("shootMission").isObject());
    EXPECT_EQ(data(reply).get("shootMission").object()->get("sh1").object()->getInteger("wins", 0), 1);
    EXPECT_EQ(data(reply).get("userDetails").object()->getLong("sSoftC", 0),
              money + definitions.common.rewardDefs["sh_win1"]->cur.sSoftC().val);
    gateway.reset();
}

TEST_F(ShooterTest, NobodyBuysMoreThanABalanceHolds) {
    const std::int64_t before = owned("sSoftC");
    const auto buy = [this](const char* amount) {
        const ObjectRef one = ASObject::make({{"softType", "sSoftC"}, {"softAmount", amount}});
        return call("purchaseSoftWithHard", one, "user");
    };
    buy("9223372036854775807");
    EXPECT_EQ(owned("sSoftC"), before);
    buy("10");
    EXPECT_EQ(owned("sSoftC"), before + 10);
}

TEST(UserMissionData, YesterdaysRaidsDontCountToday) {
    constexpr std::int64_t kDay = 86'400;
    ZOL::UserMissionData record("m", *ASObject::make({{"time", 5 * kDay}, {"count", 3}, {"refresh", 1}}));
    record.countMission(true, 7, true, 6 * kDay, 0);
    EXPECT_EQ(record.dailyCount, 1);
    EXPECT_EQ(record.dailyRefresh, 0);
}

TEST(ShooterReport, RefusesWhatIsNoRecording) {
    const Bytes good = PlayedHunt{"u", "c"}.record();
    const auto read = [](const Bytes& bytes, std::int64_t length) {
        return readShooterReport(Util::Base64encodeToString(bytes, true, true), length);
    };
    const auto size = std::int64_t(good.size());
    ASSERT_TRUE(read(good, size));
    EXPECT_EQ(read(good, size)->weapons, std::vector<std::string>{"w1"});
    for (const std::int64_t length : {size - 1, size + 1, std::int64_t{-1}, std::int64_t{1} << 40})
        EXPECT_FALSE(read(good, length)) << length;
    for (std::size_t cut = 1; cut < good.size(); cut++) { // never more than what is there
        const auto report = read(Bytes(good.begin(), good.begin() + std::ptrdiff_t(cut)), std::int64_t(cut));
        EXPECT_FALSE(report && report->hasEnded);
    }
    EXPECT_FALSE(readShooterReport("no Base64!", 8));
}
