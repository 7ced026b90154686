// Missions of the shooter, by the game's own data.
#include "core/ByteArray.h"
#include "core/Pack.h"
#include "localserver/ShooterReport.h"
#include "shooter/defs/UserMissionData.h"
#include "tests/localserver/ServerFixture.h"

using namespace QuenCore;
using namespace localserver;

namespace {

// A recording as clients make it: a frame with the gear and a hit, another with the result.
Bytes recording(const std::string& user, const std::string& campaign, bool won, const std::string& weapon) {
    ByteArray bytes;
    const auto texts = [&](std::initializer_list<std::string_view> list) {
        for (const std::string_view text : list) bytes.WriteString(text);
    };
    bytes.WriteUShort(8);
    texts({user, campaign});
    bytes.WriteInt(0); // time
    bytes.WriteUShort(3);
    bytes.WriteByte(2);
    texts({"walker"});
    bytes.WriteByte(3);
    bytes.WriteByte(0);
    bytes.WriteByte(0);
    bytes.WriteUShort(1);
    texts({weapon});
    bytes.WriteUShort(0);
    bytes.WriteByte(0);
    bytes.WriteUShort(1); // a hit, with a long number
    bytes.WriteInt(0);
    bytes.WriteInt(-1);
    bytes.WriteInt(7);
    bytes.WriteInt(0);
    bytes.WriteByte(128);
    bytes.WriteUShort(1); // a state
    bytes.WriteByte(0);
    bytes.WriteUShort(3);
    bytes.WriteInt(100);

    bytes.WriteInt(10000);
    bytes.WriteUShort(1);
    bytes.WriteByte(1);
    bytes.WriteBool(won);
    bytes.WriteByte(won ? 7 : 0);
    bytes.WriteUShort(1);
    bytes.WriteUShort(1);
    texts({"shotsFired"});
    bytes.WriteInt(12);
    bytes.WriteFloat(31);
    texts({won ? "" : "OutOfTime", ""});
    bytes.WriteUShort(0);
    bytes.WriteUShort(0);
    return bytes.toArray();
}

class ShooterTest : public GameServerTest {
protected:
    ObjectRef start(const char* campaign) {
        return call("startShoot", ASObject::make({{"campaignID", campaign}, {"clientTime", "1"}}), "shooter");
    }
    ObjectRef end(const char* campaign, bool won = true) {
        const Bytes bytes = recording(user, campaign, won, weapon);
        return call("endShoot",
                    ASObject::make({{"data", Util::Base64encodeToString(bytes, true, true)},
                                    {"length", std::to_string(bytes.size())}}),
                    "shooter");
    }
    const ASObject& record(const char* campaign) {
        records = accounts.section(user, "shootMission");
        return *records->get(campaign).object();
    }
    std::int64_t weaponXP() { return accounts.section(user, "shooter")->get(weapon).object()->getLong("xp", 0); }

    const std::string weapon = "w1";
    ObjectRef records;
};

} // namespace

TEST_F(ShooterTest, EachVictoryPaysTheNextReward) {
    accounts.store(user, "shooter", Json::decode(R"({"w1": {"weapon": "rifle", "xp": 5}})").as<ObjectRef>());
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

TEST_F(ShooterTest, RaidsUseUpTheDay) {
    const auto raid = [this](const char* times) {
        return call("performRaid",
                    ASObject::make({{"arrayCampaignID", ASArray::make({"shloot"})}, {"performCount", times}}),
                    "shooter");
    };
    const std::int64_t gems = owned("hardC");
    EXPECT_EQ(raid("3")->get("individualRewards").object()->get("shloot").array()->length(), 3);
    EXPECT_TRUE(raid("1")->hasOwnProperty("fail"));
    call("purchaseDailyMissionRefresh", ASObject::make({{"campaignID", "shloot"}, {"clientTimeSeconds", "1"}}),
         "shooter");
    EXPECT_EQ(owned("hardC"), gems - 10);
    EXPECT_EQ(raid("1")->get("res"), Value("ok"));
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
    const Bytes good = recording("u", "c", true, "w");
    const auto read = [](const Bytes& bytes, std::int64_t length) {
        return readShooterReport(Util::Base64encodeToString(bytes, true, true), length);
    };
    const auto size = std::int64_t(good.size());
    ASSERT_TRUE(read(good, size));
    EXPECT_EQ(read(good, size)->weapons, std::vector<std::string>{"w"});
    for (const std::int64_t length : {size - 1, size + 1, std::int64_t{-1}, std::int64_t{1} << 40})
        EXPECT_FALSE(read(good, length)) << length;
    for (std::size_t cut = 1; cut < good.size(); cut++) { // never more than what is there
        const auto report = read(Bytes(good.begin(), good.begin() + std::ptrdiff_t(cut)), std::int64_t(cut));
        EXPECT_FALSE(report && report->hasEnded);
    }
    EXPECT_FALSE(readShooterReport("no Base64!", 8));
}
