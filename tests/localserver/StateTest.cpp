// What the server keeps on the disk, and requests that would harm it.
#include "core/ClockShift.h"
#include "core/Errors.h"
#include "localserver/HttpServer.h"
#include "localserver/Player.h"
#include "tests/TempFolder.h"
#include "tests/localserver/ServerFixture.h"

#include <httplib.h>

#include <csignal>
#include <optional>

#include <dlfcn.h>
#include <sys/statvfs.h>

using namespace QuenCore;
using namespace localserver;

// In the system's place: the disk has so many free bytes, if a test says so.
static std::optional<fsblkcnt_t> freeBytes;
extern "C" int statvfs(const char* path, struct statvfs* told) noexcept {
    const int result = reinterpret_cast<decltype(&statvfs)>(dlsym(RTLD_NEXT, "statvfs"))(path, told);
    if (freeBytes) told->f_bavail = *freeBytes / told->f_frsize;
    return result;
}

TEST(State, KeepsItsPlayers) {
    const TempFolder folder;
    std::ofstream(folder / "accounts.key") << std::string(72, 'k'); // as older states have it
    std::string id, secret;
    {
        Accounts accounts(folder / "");
        id = accounts.create(*ASObject::make());
        secret = accounts.secretOf(id);
        EXPECT_EQ(secret, Util::toHex(Util::hmacSha256(std::string(72, 'k'), id)));
    }
    EXPECT_FALSE(std::filesystem::exists(folder / "accounts.sqlite-wal")) << "all is in one file";
    std::filesystem::remove(folder / "accounts.key");
    EXPECT_EQ(Accounts(folder / "").secretOf(id), secret);

    {
        const Accounts used(folder / "");
        EXPECT_THROW(Accounts(folder / ""), Error) << "two servers would stop each other";
    }
    std::fstream file(folder / "accounts.sqlite", std::ios::in | std::ios::out | std::ios::binary);
    file.seekp(4096);
    file << std::string(4096, 'x');
    file.close();
    EXPECT_THROW(Accounts(folder / ""), Error);
}

TEST(State, NamesThatLookAlikeBelongToOne) {
    const struct {
        const char *taken, *asked;
        bool isFree;
    } cases[] = {{"Paula", "\u0420\u0430ul\u0430", false}, // other alphabets' letters
                 {"Paula", "\u0420\u0410UL\u0410", false},
                 {"Max", "\u041C\u0410\u0425", false}, // M and X only as capitals
                 {"Ivan", "I\u03BDan", false},         // v only as a small one
                 {"\u041F\u0430\u0443\u043B\u0430", "\u041F\u0410\u0423\u041B\u0410", false},
                 {"J\u00F6rg", "Jo\u0308rg", false},
                 {"Bill", "BiIl", false},
                 {"Paul", "pauI", false}, // a capital I in the other case's name
                 {"Iron", "lRON", false}, // a small L among capitals
                 {"Felix", "FELlX", false},
                 {"\u0418\u0433\u043E\u0440\u044C", "\u0418\u0413\u041E\u0420b", false},
                 {"Eric", "Eri\u03F2", false},  // a sigma that is drawn as a "c"
                 {"Karl", "\u0138arl", false},  // alike in the headlines' capitals
                 {"Aldo", "Al\u031Bdo", false}, // a horn that nobody sees
                 {"Paul", "Pau\u04CF", false},
                 {"Eric", "Eri\u0484c", false},
                 {"Joel", "Joe1", true},
                 {"Erna", "Ema", true},
                 {"Lan", "Ian", true},
                 {"KARI", "Karl", true},
                 {"Jorg", "J\u00F6rg", true},
                 {"Tho", "Tho\u031B", true}}; // Vietnamese
    const TempFolder folder;
    std::string one, other;
    {
        Accounts accounts(folder / "");
        one = accounts.create(*ASObject::make());
        other = accounts.create(*ASObject::make());
        for (const auto& [taken, asked, isFree] : cases) {
            EXPECT_TRUE(accounts.rename(other, "Somebody"));
            EXPECT_TRUE(accounts.rename(one, taken));
            EXPECT_EQ(accounts.rename(other, asked), isFree) << taken << ", " << asked;
            EXPECT_TRUE(accounts.rename(one, "Nobody"));
            EXPECT_TRUE(accounts.rename(other, asked)) << "he has given it up";
        }
        EXPECT_TRUE(accounts.rename(one, "Ilse"));
        EXPECT_TRUE(accounts.rename(other, "LLSE"));
        EXPECT_FALSE(accounts.rename(other, "llse")) << "by way of its capitals";
        // As it was before the server looked at that, or by other rules.
        accounts.database().run("UPDATE account SET name = 'Paula' WHERE id = ?", {one});
        accounts.database().run("UPDATE account SET name = 'Paul\u0430' WHERE id = ?", {other});
        accounts.database().run("ALTER TABLE accountRead RENAME TO accountShown");
    }
    Accounts accounts(folder / "");
    EXPECT_FALSE(accounts.rename(accounts.create(*ASObject::make()), "P\u0430ula"));
    EXPECT_TRUE(accounts.rename(one, "PAULA"));
    EXPECT_TRUE(accounts.rename(other, "P\u0430ul\u0430"));
    EXPECT_EQ(accounts.nameOf(one), "PAULA");
}

// It knows nothing of the looks that are kept now.
TEST(State, AFormerVersionMayRunInBetween) {
    const TempFolder folder;
    std::string one, other;
    {
        Accounts accounts(folder / "");
        one = accounts.create(*ASObject::make()), other = accounts.create(*ASObject::make());
        EXPECT_TRUE(accounts.rename(one, "Paul"));
        accounts.database().run("CREATE TABLE accountDrawn (id TEXT PRIMARY KEY)");
        accounts.database().run("UPDATE account SET name = 'Karl' WHERE id = ?", {one});
    }
    Accounts accounts(folder / "");
    EXPECT_FALSE(accounts.rename(other, "K\u0430rl"));
    EXPECT_TRUE(accounts.rename(other, "Paul"));
}

namespace {

class FullDiskTest : public GameServerTest {
protected:
    ~FullDiskTest() override {
        freeBytes.reset();
        gateway.reset();
    }
    bool plays() { return !isRefused("setCookie", ASObject::make({{"cookie", "one"}}), "user"); }

    const TempFolder state;
    Accounts stored{state / ""};
};

} // namespace

TEST_F(FullDiskTest, ItsRestIsForThoseWhoPlay) {
    gateway = std::make_unique<Gateway>(stored, *content, kSecret);
    const auto becomeNew = [this] {
        user = session = "";
        signIn();
    };
    becomeNew();
    const Sender first{user, session, {}};
    for (int i = 0; i < 3; i++) becomeNew(); // now somebody makes them by the hundred
    EXPECT_TRUE(plays());
    freeBytes = 100 << 20;
    EXPECT_FALSE(plays());
    const std::string time = std::to_string(Date::currentTimeMillis());
    const ObjectRef reply = login(user, Util::MD5Hash(user + loginSecret + time), std::stoll(time));
    ASSERT_EQ(data(reply).get("fail"), Value("the server's disk is full")) << "the client has words for that";
    EXPECT_FALSE(isRefused("endCABattle", ASObject::make({{"missionID", "m1"}, {"verify", "{}"}}))) << "it may be won";
    stored.logBattle(user, "m1", Util::newGuid());
    EXPECT_FALSE(plays()) << "he has lost";
    stored.logBattle(user, "m1", Util::MD5Hash("a victory"));
    EXPECT_TRUE(plays());
    user = first.user, session = first.session;
    EXPECT_TRUE(plays()) << "who plays alone";
}

TEST_F(ServerTest, StrangersPushOutNoPlayersReport) {
    const TempFolder state;
    Accounts stored(state / "");
    Gateway server(stored, *content, kSecret);
    const auto report = [&] { server.answer("logger/logError", body("message=lost&")); };
    const auto count = [&](const char* kind) {
        std::error_code none;
        return std::distance(std::filesystem::directory_iterator(state / kind, none), {});
    };
    report();
    EXPECT_EQ(count("strangers"), 1);
    const std::string login = loginBody("", "", 0, {"", "", kSecret}, 1);
    const ObjectRef reply = Json::decode(server.answer("batch", login)).as<ObjectRef>();
    user = data(reply).get("userID").ToString();
    session = data(reply).get("sessionID").ToString();
    report();
    EXPECT_EQ(count("strangers"), 1);
    EXPECT_EQ(count("reports"), 1);
}

TEST_F(ServerTest, AClockThatWasAheadLocksNobodyOut) {
    signIn();
    const std::int64_t now = Date::currentTimeMillis(), minute = 60'000;
    const auto isLetInAt = [this](std::int64_t time) {
        const ObjectRef reply = login(user, Util::MD5Hash(user + loginSecret + std::to_string(time)), time);
        if (!data(reply).hasOwnProperty("sessionID")) return false;
        session = data(reply).get("sessionID").ToString();
        batch(R"([{"endpoint":"chat","method":"anything","params":{}}])"); // he plays
        return true;
    };
    EXPECT_TRUE(isLetInAt(now + 5 * minute));
    EXPECT_TRUE(isLetInAt(now)) << "it is right again";
    for (const std::int64_t used : {now, now + 5 * minute, now + 60 * minute}) EXPECT_FALSE(isLetInAt(used));
}

TEST_F(GameServerTest, EnergyComesBackAfterAClockThatWasAhead) {
    const std::int64_t time = Date::currentTimeMillis(), used = time / 1000 + 10 * 86'400;
    give("caEEnergy", 3);
    give("caEEnergyTime", used);
    login(user, Util::MD5Hash(user + loginSecret + std::to_string(time)), time);
    EXPECT_EQ(owned("caEEnergy"), 3);
    EXPECT_LT(owned("caEEnergyTime"), used - 86'400);
}

TEST_F(ServerTest, AClockThatGoesBackEndsNoSession) {
    signIn();
    const auto ask = [this] {
        const ObjectRef reply = batch(R"([{"endpoint":"chat","method":"anything","params":{}}])");
        EXPECT_FALSE(reply->hasOwnProperty("error"));
        return reply->get("results").array()->get(0).object()->getLong("serverTime", 0);
    };
    setClockShift(86'400'000);
    const std::int64_t tomorrow = ask();
    setClockShift(0);
    EXPECT_GE(ask(), tomorrow) << "the server's own time never runs back";
}

// It comes with the calls that had waited for it.
TEST_F(ServerTest, ALoginEndsTheSessionThatItCameWith) {
    signIn();
    const std::int64_t time = Date::currentTimeMillis();
    const ObjectRef reply =
        batch(R"([{"endpoint":"user","method":"login","params":{"userID":[")" + user + R"("],"loginHash":[")" +
              Util::MD5Hash(user + loginSecret + std::to_string(time)) + R"("],"loginValue":[")" +
              std::to_string(time) + R"("]}},{"endpoint":"user","method":"setCookie","params":{"cookie":["late"]}}])");
    EXPECT_TRUE(data(reply).hasOwnProperty("sessionID"));
    EXPECT_TRUE(reply->get("results").array()->get(1).object()->hasOwnProperty("error"));
}

TEST_F(ServerTest, RefusesWhatNoClientSends) {
    signIn();
    const std::string deep = std::string(100, '[') + std::string(100, ']');
    const ObjectRef reply =
        batch(R"([{"endpoint":"battle","method":"saveDeck","params":{"deckID":["1"],"deck":[")" + deep + R"("]}}])");
    EXPECT_TRUE(reply->get("results").array()->get(0).object()->hasOwnProperty("error"));
    EXPECT_LT(send(std::string(9000, 'x'), body(""))->get("error").ToString().size(), 2000) << "it isn't told all back";
    session += std::string(9000, 'x');
    EXPECT_EQ(send("chat/anything", body(""))->get("error").ToString(), "kErrorEmptySession");

    HttpServer server(*gateway, *content);
    httplib::Client client("127.0.0.1", server.port());
    EXPECT_EQ(client.Post("/gateway/batch", {{"Content-Encoding", "gzip"}}, "packed", "text/plain")->status, 415);
    EXPECT_EQ(client.Post("/gateway/batch", std::string(100'000, 'x'), "application/x-www-form-urlencoded")->status,
              200)
        << "as long as a battle's end";
    EXPECT_EQ(client.Get("/content/" + content->tableName(), {{"Range", "bytes=0-,0-"}})->status, 415);
    std::signal(SIGPIPE, SIG_IGN); // the server hangs up
    std::size_t sent = 0;
    const auto endless = [&](std::size_t, httplib::DataSink& sink) {
        const std::string part(1 << 20, 'x');
        sent += part.size();
        return sent < (std::size_t{200} << 20) && sink.write(part.data(), part.size());
    };
    const auto refused = client.Post("/gateway/batch", endless, "text/plain");
    EXPECT_TRUE(!refused || refused->status == 413);
    EXPECT_LT(sent, std::size_t{100} << 20);
}

TEST_F(GameServerTest, DataMayAskForWhatIsDone) {
    accounts.store(user, "questsComplete", Json::decode(R"({"open1": {"complete": 2}})"));
    accounts.store(user, "battleMission", Json::decode(R"({"m1": {"wins": 1, "stars": 32}})"));
    accounts.store(user, "shootMission", Json::decode(R"({"sh1": {"wins": 1}})"));
    Server server{accounts, *content, Leaderboards(accounts.database()), {accounts.database(), *content}};
    const Value asked = Json::decode(R"([{"type": "def", "scope": "quests", "cond": "ge", "val": {"open1": 2}},
                         {"type": "def", "scope": "combatMission", "cond": "ge", "val": {"m1.wins": 1}},
                         {"type": "def", "scope": "combatMission", "cond": "ge", "val": {"m1.stars": "ThreeStar"}},
                         {"type": "def", "scope": "shooterMission", "cond": "ge", "val": {"sh1.wins": 1}}])");
    EXPECT_TRUE(Player(server, user).meetsRequirements(ZOL::ConditionChecksTest::readTests(*asked.array())));
}

TEST(Rewards, TwoOfOneCardAreItsHigherEvolution) {
    ZOL::RewardSummary reward;
    reward.baseRewardSet.cards->put("guard", 1);
    reward.baseRewardSet.items->put("bolt", 2);
    const ZOL::RewardSummary sum = addReward(addReward({}, reward), reward);
    EXPECT_EQ(sum.baseRewardSet.cards->getInteger("guard", 0), 1);
    EXPECT_EQ(sum.baseRewardSet.items->getInteger("bolt", 0), 4);
}
