// A changed game that asks for more than a player can have done, and what the others notice of it.
#include "battle/units/BattleMapDef.h"
#include "core/ClockShift.h"
#include "defs/BattleDefs.h"
#include "localserver/Channels.h"
#include "localserver/HttpServer.h"
#include "localserver/LiveMatches.h"
#include "localserver/Turns.h"
#include "rules/BattleResult.h"
#include "tests/LogLines.h"
#include "tests/WaitUntil.h"
#include "tests/localserver/PlayedHunt.h"
#include "tests/localserver/ServerFixture.h"

#include <gmock/gmock.h>

#include <atomic>
#include <cstring>
#include <list>
#include <optional>
#include <thread>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace QuenCore;
using namespace std::chrono_literals;

namespace {

class AttackTest : public GameServerTest {
protected:
    // So many equal calls in one request.
    std::string many(int count, const std::string& call) {
        std::string calls = "[" + call;
        for (int i = 1; i < count; i++) calls += "," + call;
        return body("calls=" + Strings::escapeData(calls + "]") + "&");
    }
    ObjectRef fight(std::int64_t seconds, const char* mission = "m1", int stars = 3) {
        const ObjectRef start = call("startBattle", ASObject::make({{"campaignID", mission}}));
        ZOLBattle::BattleResult result;
        result.won = stars > 0;
        result.rawStarsVal = result.won ? 32 : 0;
        result.numStars = stars;
        const ObjectRef report =
            ASObject::make({{"verifyData", "the state"},
                            {"verifyFrame", seconds * 60},
                            {"battleRes", result.encodeObj(Util::MD5Hash("the state"),
                                                           start->get("token").object()->get("id").ToString())}});
        return call("endCABattle",
                    ASObject::make({{"missionID", mission}, {"deck", ASArray::make({"guard"})}, {"verify", report}}));
    }
};

// Sends what it likes, as slowly as it likes.
class Knocker {
public:
    Knocker(int port, const std::string& text) : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        EXPECT_EQ(::connect(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        send(text);
    }
    Knocker(const Knocker&) = delete;
    ~Knocker() { ::close(socket_); }

    void send(std::string_view text) {
        while (!text.empty()) {
            const ssize_t sent = ::send(socket_, text.data(), text.size(), MSG_NOSIGNAL);
            if (sent <= 0) return;
            text.remove_prefix(static_cast<std::size_t>(sent));
        }
    }
    // Empty when the server has hung up.
    std::string answer() {
        char text[1000];
        return {text, static_cast<std::size_t>(std::max<ssize_t>(::recv(socket_, text, sizeof text, 0), 0))};
    }

private:
    const int socket_;
};

} // namespace

TEST_F(AttackTest, WhoSendsSlowlyTakesNoThread) {
    localserver::HttpServer server(*gateway, *content);
    const auto threads = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}); };
    const auto before = threads();
    std::list<Knocker> slow;
    for (int i = 0; i < 300; i++) slow.emplace_back(server.port(), "POST /gateway/batch HTT");
    Knocker honest(server.port(), "GET /content/" + content->tableName() + " HTTP/1.1\r\n\r\n");
    EXPECT_THAT(honest.answer(), testing::StartsWith("HTTP/1.1 200"));
    EXPECT_LT(threads(), before + 10);
    slow.front().send("P/1.1\r\ncontent-length: 3\r\n\r\nx=1");
    EXPECT_THAT(slow.front().answer(), testing::HasSubstr("kErrorEmptySession"));
}

TEST_F(AttackTest, WhoSendsMuchAtOnceMakesRoomForOthers) {
    localserver::HttpServer server(*gateway, *content);
    const auto announced = [](int size) {
        return "POST /gateway/batch HTTP/1.1\r\nContent-Length: " + std::to_string(size) + "\r\n\r\n";
    };
    constexpr int kMegabyte = 1 << 20;
    Knocker honest(server.port(), announced(2 * kMegabyte) + std::string(kMegabyte, 'x'));
    std::list<Knocker> greedy;
    for (int i = 0; i < 8; i++)
        greedy.emplace_back(server.port(), announced(16 * kMegabyte) + std::string(15 * kMegabyte, 'x'));
    honest.send(std::string(kMegabyte, 'x'));
    EXPECT_THAT(honest.answer(), testing::StartsWith("HTTP/1.1 200"));
    for (Knocker& each : greedy) each.send(std::string(kMegabyte, 'x'));
    EXPECT_GE(std::ranges::count_if(greedy, [](Knocker& each) { return each.answer().empty(); }), 4);

    std::list<Knocker> idle;
    for (int i = 0; i < 8; i++) idle.emplace_back(server.port(), announced(8 * kMegabyte));
    Knocker large(server.port(), announced(9 * kMegabyte) + std::string(9 * kMegabyte, 'x'));
    EXPECT_THAT(large.answer(), testing::StartsWith("HTTP/1.1 200")) << "who holds most isn't who holds it for long";
}

// Once they are read they are far larger: only some are at work. A player's report isn't one of them.
TEST_F(AttackTest, LongRequestsWaitForEachOtherAndNobodyForThem) {
    std::atomic<bool> isHeld = true;
    std::atomic<int> atWork = 0;
    const auto hold = [&] {
        atWork++;
        isHeld.wait(true);
    };
    localserver::HttpServer server(*gateway, *content, 0, {.hold = hold});
    const auto sent = [](std::size_t size) {
        return "POST /gateway/batch HTTP/1.1\r\nContent-Length: " + std::to_string(size) + "\r\n\r\n" +
               std::string(size, 'x');
    };
    const auto areAtWork = [&](int count) { // so many, and no more
        waitUntil([&] { return atWork >= count; });
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        return atWork == count;
    };
    std::list<Knocker> greedy;
    for (int i = 0; i < 20; i++) greedy.emplace_back(server.port(), sent(1 << 20));
    EXPECT_TRUE(areAtWork(16)) << atWork;
    Knocker player(server.port(), sent(200'000));
    EXPECT_TRUE(areAtWork(17)) << atWork;
    isHeld = false;
    isHeld.notify_all();
    for (Knocker& each : greedy) EXPECT_THAT(each.answer(), testing::StartsWith("HTTP/1.1 200"));
}

namespace {

class DownloadTest : public AttackTest {
protected:
    static constexpr std::size_t kMusic = 12 << 20; // more than lies on the way

    DownloadTest() {
        std::ofstream(folder / "music.ogg") << std::string(kMusic, 'x');
        store.emplace(folder);
        server.emplace(*gateway, *store);
        const Value table = Json::decode(store->get(store->tableName(), false)->body);
        request =
            "GET /content/" + table.object()->get("music.ogg").ToString() + " HTTP/1.1\r\nConnection: close\r\n\r\n";
    }

    std::optional<localserver::ContentStore> store;
    std::optional<localserver::HttpServer> server;
    std::string request;
};

} // namespace

TEST_F(DownloadTest, WhoIsSlowMakesNoRoomForOthers) {
    Knocker phone(server->port(), request);
    std::size_t taken = phone.answer().size();
    std::this_thread::sleep_for(std::chrono::milliseconds(50)); // so that he is the one who takes longest
    std::list<Knocker> greedy;
    for (int i = 0; i < 8; i++)
        greedy.emplace_back(server->port(), "POST /gateway/batch HTTP/1.1\r\nContent-Length: 9000000\r\n\r\n");
    EXPECT_EQ(greedy.front().answer(), "") << "there was no room for all";
    for (std::string more = phone.answer(); !more.empty(); more = phone.answer()) taken += more.size();
    EXPECT_GT(taken, kMusic);
}

TEST_F(DownloadTest, MusicIsNeverPacked) {
    request.insert(request.find(" HTTP"), ".gzip");
    EXPECT_THAT(Knocker(server->port(), request).answer(), testing::StartsWith("HTTP/1.1 404"))
        << "all of it would lie in the memory, for each who asks";
}

TEST_F(DownloadTest, WhatItsMakerHasTakenAwayIsMissing) {
    std::filesystem::remove(folder / "music.ogg");
    EXPECT_THAT(Knocker(server->port(), request).answer(), testing::StartsWith("HTTP/1.1 404"));
}

// Each keeps a file open beside its connection, and a process may have only some 1000.
TEST_F(DownloadTest, ManyLeaveFilesForOthers) {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max; // the other ends are here, too
    setrlimit(RLIMIT_NOFILE, &files);
    const auto open = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    const auto before = open();
    std::list<Knocker> idle;
    for (int i = 0; i < 500; i++) idle.emplace_back(server->port(), request);
    for (Knocker& each : idle) each.answer(); // its beginning
    EXPECT_TRUE(waitUntil([&] { return open() < before + std::ssize(idle) + 900; })) << "all of them would have 1000";
}

TEST_F(AttackTest, ChatIsForgotten) {
    localserver::Channels channels(accounts.database());
    for (int i = 0; i < 250; i++) channels.post("local_en", {.user = user, .text = std::to_string(i)});
    EXPECT_EQ(accounts.database().run("SELECT count(*) FROM message")[0][0], "100");
    EXPECT_EQ(channels.messages("local_en", 0)->get(99).object()->get("msg"), Value("249"));
    const Value latest = channels.messages("local_en", 0)->get(99);
    EXPECT_TRUE(channels.change("local_en", latest.object()->getLong("time", 0), ASObject::make()));
    EXPECT_EQ(channels.messages("local_en", 0)->get(0).object()->get("msg"), Value("150")) << "nothing was added";
    const ObjectRef channel = ASObject::make({{"channel", user + "_nobody"}});
    EXPECT_EQ(call("joinChatChannel", channel, "chat")->get("res"), Value("fail")) << "or there would be more of them";
}

TEST_F(AttackTest, OthersAreServedInBetween) {
    const std::string flood = many(3000, R"({"endpoint":"user","method":"setName","params":{"name":["Ada"]}})");
    const std::string attacker = session;
    signIn();
    std::atomic<bool> isOver = false;
    std::thread attack([&] {
        gateway->answer("batch", flood);
        isOver = true;
    });
    const ObjectRef ada = ASObject::make({{"name", "Ada"}});
    while (call("getUserIDByName", ada, "user")->get("res") != Value("ok")) {
    } // until it has begun
    call("setCookie", ASObject::make({{"cookie", "mine"}}), "user");
    EXPECT_FALSE(isOver);
    attack.join();
    EXPECT_NE(session, attacker);
}

// The next server wouldn't know how far it had come.
TEST_F(AttackTest, WhatHasBegunEndsBeforeTheServer) {
    gateway->openToDevelopers();
    const ObjectRef params = ASObject::make({{"scenario", "duel"}, {"ver", ZOLCore::BattleDefs::kClientBattleVersion}});
    const ObjectRef search =
        ASObject::make({{"endpoint", "battle"},
                        {"method", "hackFindMatch"},
                        {"params", ASObject::make({{"battleParams", ASArray::make({Json::encode(params)})}})}});
    // The first search waits for another player until the server ends. Then more is left than one turn is long, but far
    // less than fills the seconds that it has.
    const std::string changes =
        many(50, R"({"endpoint":"user","method":"setName","params":{"name":["Ada"]}},)" + Json::encode(search));
    signIn();
    std::thread player([&] { EXPECT_NO_THROW(gateway->answer("batch", changes)); });
    while (call("getUserIDByName", ASObject::make({{"name", "Ada"}}), "user")->get("res") != Value("ok")) {
    } // until it has begun
    gateway->letWait(false);
    player.join();
    EXPECT_THAT(gateway->answer("batch", changes), testing::HasSubstr("results")) << "it was sent away";
}

TEST_F(AttackTest, StrangersTellMuchOneAfterTheOther) {
    const std::string report = R"({"endpoint":"stats","method":"count","params":{}})", players = many(1000, report);
    session = "";
    const std::string strangers = many(1000, report);
    std::atomic<bool> isOver = false;
    std::thread other([&] {
        while (!isOver) gateway->answer("batch", strangers);
    });
    bool isToComeAgain = false;
    for (int i = 0; i < 5000 && !isToComeAgain; i++) isToComeAgain = gateway->answer("batch", strangers).empty();
    EXPECT_TRUE(isToComeAgain);
    EXPECT_THAT(gateway->answer("batch", players), testing::HasSubstr("results"));
    isOver = true;
    other.join();
}

TEST_F(AttackTest, ReportsKeepNobodyFromLoggingIn) {
    session = "";
    std::vector<std::thread> threads;
    for (int i = 0; i < 600; i++)
        threads.emplace_back([this, reports = many(300, R"({"endpoint":"stats","method":"count","params":{}})")] {
            gateway->answer("batch", reports); // or the server ends before
        });
    std::this_thread::sleep_for(std::chrono::milliseconds(100)); // until most of them have come
    for (int i = 0; i < 5; i++)
        EXPECT_THAT(gateway->answer("batch", loginBody("", "", 0, {"", "", kSecret}, Date::currentTimeMillis() + i)),
                    testing::HasSubstr("loginSecret"));
    gateway->letWait(false);
    for (std::thread& thread : threads) thread.join();
}

TEST_F(AttackTest, ACrowdOfStrangersEndsNobodysLongRequest) {
    const std::string player = session;
    session = "";
    std::atomic<bool> isOver = false;
    std::vector<std::thread> threads;
    for (int i = 0; i < 600; i++)
        threads.emplace_back([&, report = many(1, R"({"endpoint":"stats","method":"count","params":{}})")] {
            while (!isOver) gateway->answer("batch", report);
        });
    std::this_thread::sleep_for(std::chrono::milliseconds(100)); // until most of them have come
    session = player;
    const std::string changes = many(1000, R"({"endpoint":"user","method":"setName","params":{"name":["Ada"]}})");
    EXPECT_THAT(gateway->answer("batch", changes), testing::HasSubstr("results"));
    isOver = true;
    for (std::thread& thread : threads) thread.join();
}

namespace {

// Time passes only while somebody says that he works: how long a turn takes doesn't depend on the machine.
class TurnsTest : public testing::Test {
protected:
    void work(std::chrono::milliseconds time) { time_ += time; } // in his turn

    localserver::Turns turns{[this] { return time_; }};

private:
    std::chrono::steady_clock::time_point time_;
};

} // namespace

TEST_F(TurnsTest, WhoHasAskedForLeastIsNext) {
    std::vector<std::string> order;
    const auto ask = [&](const std::string& sender) {
        localserver::Turns::Turn turn(turns, sender);
        const std::lock_guard lock(turn);
        order.push_back(sender);
    };
    localserver::Turns::Turn first(turns, "greedy");
    first.lock();
    std::vector<std::thread> others;
    for (const char* sender : {"greedy", "greedy", "modest"}) {
        others.emplace_back(ask, sender);
        while (turns.waiting() < others.size()) std::this_thread::yield();
    }
    work(1ms);
    first.unlock();
    for (std::thread& other : others) other.join();
    EXPECT_THAT(order, testing::ElementsAre("modest", "greedy", "greedy"));
}

TEST_F(TurnsTest, WhoeverCountsAsOneWithOthersHasHisShareOfTheirs) {
    std::vector<std::string> order;
    const auto ask = [&](const std::string& member) {
        localserver::Turns::Turn turn(turns, "crowd", member);
        const std::lock_guard lock(turn);
        order.push_back(member);
    };
    localserver::Turns::Turn first(turns, "crowd", "greedy");
    first.lock();
    std::vector<std::thread> others;
    for (const char* member : {"greedy", "modest"}) {
        others.emplace_back(ask, member);
        while (turns.waiting() < others.size()) std::this_thread::yield();
    }
    work(1ms);
    first.unlock();
    for (std::thread& other : others) other.join();
    EXPECT_THAT(order, testing::ElementsAre("modest", "greedy"));
}

TEST_F(TurnsTest, WhoWasServedDoesntWaitForAllWhoJoinThoseWithWhomHeCountsAsOne) {
    constexpr int kMost = 50;
    std::atomic<int> released = 0, served = 0, atWork = 0;
    int before = 0; // others who were served while the player waited
    const auto ask = [&](const std::string& member, int number) {
        localserver::Turns::Turn turn(turns, "crowd", member);
        const std::lock_guard lock(turn);
        atWork = number;
        while (released < number) std::this_thread::yield(); // the next one is there before he goes
        work(1ms);
        if (member == "player")
            served++;
        else if (served == 1)
            before++;
    };
    ask("player", 0);
    localserver::Turns::Turn first(turns, "crowd", "first");
    first.lock();
    std::vector<std::thread> others;
    others.emplace_back(ask, "player", 0);
    while (turns.waiting() < 1) std::this_thread::yield();
    int came = 0;
    while (served == 1 && ++came < kMost) {
        others.emplace_back(ask, "new" + std::to_string(came), came);
        while (served == 1 && (atWork < came - 1 || turns.waiting() < 2)) std::this_thread::yield();
        if (came == 1) first.unlock();
        released = came - 1;
    }
    released = kMost;
    for (std::thread& other : others) other.join();
    EXPECT_LT(before, kMost / 2);
}

TEST_F(TurnsTest, ManyWhoCountAsOneArentHeldUpByOneOther) {
    constexpr int kMany = 10;
    int others = 0, before = 0; // turns of the other one; those before the last of the many
    const auto ask = [&](const std::string& sender, const std::string& member) {
        localserver::Turns::Turn turn(turns, sender, member);
        const std::lock_guard lock(turn);
        work(20ms);
        if (sender == "busy")
            others++;
        else
            before = others;
    };
    localserver::Turns::Turn first(turns, "first");
    first.lock();
    std::vector<std::thread> threads;
    for (int i = 0; i < kMany; i++) {
        threads.emplace_back(ask, "busy", "busy");
        threads.emplace_back(ask, "crowd", std::to_string(i));
    }
    while (turns.waiting() < threads.size()) std::this_thread::yield();
    first.unlock();
    for (std::thread& thread : threads) thread.join();
    EXPECT_LT(before, kMany / 2);
}

TEST_F(TurnsTest, TheRestOfSomethingLongWaitsForWhatIsNewButNotForTheGreedy) {
    std::vector<std::string> order;
    const auto ask = [&](const std::string& sender, bool goesOn) {
        localserver::Turns::Turn turn(turns, sender);
        if (goesOn) turn.goOn();
        const std::lock_guard lock(turn);
        order.push_back(sender);
    };
    localserver::Turns::Turn first(turns, "greedy");
    first.lock();
    std::vector<std::thread> others;
    for (const auto& [sender, goesOn] : {std::pair("greedy", false), {"patient", true}, {"new", false}}) {
        others.emplace_back(ask, sender, goesOn);
        while (turns.waiting() < others.size()) std::this_thread::yield();
    }
    work(2 * localserver::Turns::kLength);
    first.unlock();
    for (std::thread& other : others) other.join();
    EXPECT_THAT(order, testing::ElementsAre("new", "patient", "greedy"));
}

TEST_F(AttackTest, WhoGetsMuchLosesHisOwnOldReplies) {
    const auto rename = [&](const char* name) {
        const std::string request = this->request("setName", ASObject::make({{"name", name}}), "user");
        gateway->answer("batch", request);
        return request;
    };
    const std::string modest = rename("Ada");
    signIn();
    const std::string greedy = rename("Bea");
    rename("Cleo");
    localserver::Channels channels(accounts.database());
    for (int i = 0; i < 100; i++) channels.post("local_en", {.user = user, .text = std::string(1000, 'x')});
    const std::string chat =
        R"({"endpoint":"chat","method":"getChatMessages","params":{"channel":["local_en"],"lastTime":["0"]}})";
    std::size_t size = 0;
    for (int i = 0; i < 10; i++) size += gateway->answer("batch", many(40, chat)).size();
    EXPECT_GT(size, 36u << 20);

    EXPECT_EQ(data(send("batch", modest)).get("name"), Value("Ada"));
    EXPECT_TRUE(send("batch", greedy)->hasOwnProperty("session_error"));
    EXPECT_EQ(accounts.nameOf(user), "Cleo") << "it isn't applied twice";
}

// Each of many new accounts has less than the player, who waits for his latest answer.
TEST_F(AttackTest, ACrowdOfNewcomersTakesNobodysLatestReply) {
    localserver::Channels channels(accounts.database());
    for (int i = 0; i < 100; i++) channels.post("local_en", {.user = user, .text = std::string(1000, 'x')});
    const std::string chat =
        R"({"endpoint":"chat","method":"getChatMessages","params":{"channel":["local_en"],"lastTime":["0"]}})";
    const auto crowd = [&](int count) {
        const std::string player = user, own = session;
        for (int i = 0; i < count; i++) {
            signIn();
            gateway->answer("batch", many(10, chat));
        }
        user = player, session = own;
    };
    crowd(25);
    const std::string request = many(10, chat + R"(,{"endpoint":"user","method":"setName","params":{"name":["Ada"]}})");
    const std::string reply = gateway->answer("batch", request);
    EXPECT_GT(reply.size(), 1u << 20);
    crowd(10);
    EXPECT_FALSE(send("batch", request)->hasOwnProperty("session_error"));
    crowd(25);
    EXPECT_FALSE(send("batch", request)->hasOwnProperty("session_error"))
        << "his is the oldest, but theirs count as one";
}

TEST_F(AttackTest, NobodyPlaysMoreThanTheClock) {
    gateway->believeAllBattles();
    give("caEnergy", 100);
    constexpr std::int64_t kFourMinutes = 240;
    for (int i = 0; i < 2; i++) EXPECT_EQ(fight(kFourMinutes)->get("ret"), Value("ok"));
    EXPECT_NE(fight(kFourMinutes)->get("ret"), Value("ok"));
    EXPECT_EQ(accounts.section(user, "battleMission")->get("m1").object()->getInteger("wins", 0), 2);
}

// Such battles cost no energy.
TEST_F(AttackTest, AnAttackOnTheCityPaysItsFirstVictory) {
    gateway->believeAllBattles();
    const auto coinsOf = [&](const char* reward) { return definitions.common.rewardDefs[reward]->cur.caSoftC().val; };
    const auto fightAll = [&](const std::vector<int>& stars) {
        const std::int64_t before = owned("caSoftC");
        for (const int each : stars) EXPECT_EQ(fight(10, "city_raid", each)->get("ret"), Value("ok"));
        return owned("caSoftC") - before;
    };
    // One record serves all attacks.
    const auto attack = [&] { return accounts.value(user, "activities").array()->get(0).as<ObjectRef>(); };
    const auto go = [&](const char* step) {
        const auto arguments = ASObject::make(
            {{"activityID", "a"}, {"time", 0}, {"outcome", attack()->get("otc")}, {"res", ASObject::make()}});
        EXPECT_EQ(call(step, arguments, "activities")->get("ret"), Value("ok")) << step;
    };
    accounts.store(user, "activities",
                   ASArray::make({ASObject::make({{"t", "defend_evt"}, {"activityID", "a"}, {"ste", 0}})}));
    EXPECT_EQ(fightAll({3}), 0) << "nobody attacks";

    const struct {
        std::vector<int> stars; // of battles after which the game has ended before its city knew
        std::int64_t pays;
        int best;
    } attacks[] = {{{3, 3}, coinsOf("defended"), 3},
                   {{0}, coinsOf("lost"), 0},
                   {{0, 0, 0, 2, 3}, coinsOf("lost") + coinsOf("defended"), 3},
                   {{1, 0}, coinsOf("defended"), 1},
                   {{2}, coinsOf("defended"), 2}};
    int time = 0;
    for (const auto& [stars, pays, best] : attacks) {
        const ObjectRef next = attack();
        next->put("ste", 1), next->put("eID", "raid"), next->put("trgT", ++time);
        accounts.store(user, "activities", ASArray::make({next}));
        go("beginPlayDefendEvent");
        EXPECT_NEAR(fightAll(stars), pays, 5) << "attack " << time; // a higher team level brings a little more
        EXPECT_EQ(attack()->get("otc"), Value(best)) << "attack " << time;
        for (const char* step : {"beginOutcomeDefendEvent", "finishDefendEvent"}) go(step);
    }
    EXPECT_EQ(accounts.section(user, "deeds")->getLong("ca_win", 0), 4) << "quests pay for victories, too";
}

namespace {

// A newcomer whose game says whatever brings most: each thing began long ago and ends in the far future.
class GreedTest : public AttackTest {
protected:
    // Whether the server has taken it. `newId`: what the game calls whatever comes of it.
    bool city(const char* command, const char* arguments) {
        return city(command, arguments, "new" + std::to_string(++made));
    }
    bool city(const char* command, const char* arguments, const std::string& newId) {
        const ObjectRef all = Json::decode(arguments).as<ObjectRef>();
        const char* endpoint = std::string_view(command).starts_with("city/") ? "city" : "activities";
        const char* method = std::strchr(command, '/') + 1;
        const ArrayRef id = ASArray::make({newId});
        const ObjectRef ids = ASObject::make({{"kTypeActivity", id}, {"kTypeUnit", id}});
        const ObjectRef reply =
            send("batch", "guids=" + Strings::escapeData(Json::encode(ids)) + "&" + request(method, all, endpoint));
        const ASObject& result = *reply->get("results").array()->get(0).object();
        return !result.hasOwnProperty("error") && !result.get("data").object()->hasOwnProperty("fail");
    }
    std::string latest() const { return "new" + std::to_string(made); }
    // Begins something and ends it.
    void hurry(const char* begin, const char* arguments, const char* end, const std::string& activity = "") {
        city(begin, arguments);
        const std::string id = activity.empty() ? latest() : activity;
        city(end, (R"({"activityID": ")" + id + R"(", "time": "9999999999", "cost": "", "res": {}})").c_str());
    }
    // He lacks time, not means.
    void grow() {
        signIn();
        give("cSoftC", 10'000);
        accounts.store(user, "research", ASObject::make({{"farm_1", 1}}));
        city("city/addBuilding2", R"({"unitType": "lookout_0", "x": 9, "z": 9, "v": 0, "time": "0", "res": {}})");
        const ObjectRef city = accounts.section(user, "cityData");
        city->put("vmx", 20);
        accounts.store(user, "cityData", city);
        const ArrayRef activities = accounts.sections(user)->get("activities").as<ArrayRef>();
        activities->push(
            Json::decode(R"({"t": "recycling", "activityID": "w1", "unt": "hall", "untT": "workshop_0"})"));
        activities->push(Json::decode(R"({"t": "healing", "activityID": "h1", "unt": "hall", "untT": "clinic_0"})"));
        accounts.store(user, "activities", activities);
    }
    std::int64_t levelOf(const char* unit) {
        const Value layout = accounts.sections(user)->get("village");
        if (!layout.isText()) return 0;
        const ObjectRef units =
            Json::decode(textOf(Util::Base64decodeToBytes(layout.text(), true, true))).as<ObjectRef>();
        return ZOL::CityTables::getUnitTypeLevel(units->get(unit).object()->get("t").ToString());
    }
    std::int64_t activitiesOf(const char* kind) {
        const Value activities = accounts.sections(user)->get("activities");
        return std::ranges::count_if(
            *activities.array(), [kind](const Value& activity) { return activity.object()->get("t") == Value(kind); });
    }
    // Those of the city of whom this is true. What they lack is 0.
    std::int64_t countPeople(const char* key, const Value& value) {
        const Value people = accounts.sections(user)->get("villagers");
        return std::ranges::count_if(*people.array(), [&](const Value& one) {
            const Value& own = one.object()->get(key);
            return (own.isNull() ? Value(0) : own) == value;
        });
    }
    // Changes the first of the section's records that has this value.
    void change(const char* section, const char* key, const char* value, const char* changed, const Value& to) {
        const Value records = accounts.sections(user)->get(section);
        for (const Value& record : *records.array())
            if (record.object()->get(key) == Value(value)) record.object()->put(changed, to);
        accounts.store(user, section, records);
    }
    std::int64_t itemsOf(const char* name) {
        const Value items = accounts.section(user, "inventory")->get("items").object()->get(name);
        return items.isObject() ? items.object()->getLong("c", 0) : 0;
    }

    int made = 0;
};

} // namespace

// Ten minutes are lent to everybody, as calls are on their way for a while, but each once.
TEST_F(GreedTest, WhatHasntHappenedPaysNothing) {
    const auto coins = [&] { return owned("cSoftC"); };
    std::int64_t rushes = 0;
    const struct {
        const char* what;
        int times;
        std::function<void()> attack;
        std::function<std::int64_t()> gain;
        std::int64_t most;
    } cases[] = {
        {"the dead of a lesson that is over", 300,
         [&] {
             city("activities/beginZombieGenTut", R"({"activityID": "a5", "num": 100})");
             city("activities/killZombieSpawn", R"({"activityID": "a5", "time": "9999999999"})");
         },
         coins, 150},
        {"newcomers of a lesson that is over", 20,
         [&] {
             city("activities/beginVillagerGenTut", R"({"activityID": "a4"})");
             const Value gate = accounts.sections(user)->get("activities").array()->get(3).object()->get("genV");
             for (const Value& one : *gate.array()) {
                 const std::string id = one.object()->get("id").ToString();
                 city("activities/hireVillager",
                      (R"({"activityID": "a4", "hire": "True", "time": "0", "villagerID": ")" + id + "\"}").c_str());
             }
         },
         [&] { return accounts.sections(user)->get("villagers").array()->length(); }, 3},
        {"experience that nobody has", 20,
         [&] { city("city/levelUpVillager", R"({"villager": "v6", "xp": 1000000000, "time": "0"})"); }, coins, 0},
        {"experience of work to come", 20,
         [&] {
             city("city/assignVillager", R"({"villager": "v1", "unitGUID": "farm", "assignTime": "0"})");
             for (const char* xp : {"120", "360", "900", "2000"})
                 city("city/levelUpVillager",
                      (R"({"villager": "v1", "time": "0", "xp": )" + std::string(xp) + '}').c_str());
         },
         [&] { return accounts.sections(user)->get("villagers").array()->get(0).object()->getLong("lev", 0); }, 0},
        {"experience of those who sit beyond a farm's places", 1,
         [&] {
             for (const char* one : {"v1", "v2", "v3"})
                 city("city/assignVillager",
                      (R"({"unitGUID": "farm", "assignTime": "0", "villager": ")" + std::string(one) + "\"}").c_str());
             change("villagers", "id", "v3", "xpT", 1);
             city("city/unassignVillager", R"({"villager": "v1", "assignTime": "0"})");
             city("city/unassignVillager", R"({"villager": "v3", "assignTime": "0"})");
         },
         [&] { return accounts.sections(user)->get("villagers").array()->get(2).object()->getLong("xp", 0); }, 0},
        {"rushes without a rest", 300,
         [&] {
             city("activities/rushGeneration",
                  R"({"activityID": "a1", "rfail": 50, "rhurt": 0, "res": {}, "time": "9999999999"})");
         },
         coins, 1200},
        {"the best house at once", 5,
         [&] {
             hurry("city/upgradeBuilding", R"({"unitGUID": "house", "time": "0"})",
                   "activities/resolveActionActivity2");
         },
         [&] { return levelOf("house"); }, 1},
        {"research at once", 10,
         [&] {
             hurry("activities/beginResearch", R"({"research": "farm_2", "unit": "hall", "time": "0"})",
                   "activities/resolveActionActivity2");
         },
         [&] { return accounts.section(user, "research")->size(); }, 0},
        {"one of them at many places", 50,
         [&] {
             hurry("activities/beginScavenging", R"({"villager": "v1", "scavengeLocation": "hospital", "time": "0"})",
                   "activities/resolveCollectActivity");
         },
         coins, 0},
        {"a coat of no cloth", 5,
         [&] {
             hurry("activities/beginRecycling",
                   R"({"activityID": "w1", "villagerID": "v1", "type": "paddedcoat", "time": "0"})",
                   "activities/collectRecycling", "w1");
         },
         [&] { return itemsOf("paddedcoat"); }, 0},
        {"work for more builders than there are", 1,
         [&] {
             for (const char* unit : {"house", "farm"})
                 city("city/upgradeBuilding", (R"({"time": "0", "unitGUID": ")" + std::string(unit) + "\"}").c_str());
         },
         [&] { return activitiesOf("upgrade_building"); }, 1},
        {"two things found out in one room", 1,
         [&] {
             for (const char* what : {"farm_2", "pump_1"})
                 city("activities/beginResearch",
                      (R"({"time": "0", "unit": "hall", "research": ")" + std::string(what) + "\"}").c_str());
         },
         [&] { return activitiesOf("research"); }, 1},
        {"people without a bed", 1,
         [&] {
             const ArrayRef guests = ASArray::make();
             for (int i = 0; i < 30; i++) guests->push(ASObject::make({{"id", "g" + std::to_string(i)}}));
             change("activities", "activityID", "a4", "genV", guests);
             for (const Value& guest : *guests)
                 city("activities/hireVillager",
                      (R"({"activityID": "a4", "hire": "True", "time": "0", "villagerID": ")" +
                       guest.object()->get("id").ToString() + "\"}")
                          .c_str());
         },
         [&] { return accounts.sections(user)->get("villagers").array()->length(); }, 10},
        {"a house in a farm's place, or where nobody finds it", 1,
         [&] {
             hurry("city/initUnits", "{}", "activities/resolveActionActivity2", latest()); // the builder is free
             for (const char* place : {"farm", ""})
                 city("city/addBuilding2", R"({"unitType": "house_0", "x": 9, "z": 9, "v": 0, "time": "0", "res": {}})",
                      place);
         },
         [&] { return activitiesOf("add_building"); }, -1},
        {"rests that the power ends", 300,
         [&] {
             rushes += city("activities/rushGeneration",
                            R"({"activityID": "a1", "rfail": 50, "rhurt": 0, "res": {}, "time": "9999999999"})");
             city("city/setUnitPower", R"({"units": ["farm"], "times": [9999999999]})");
         },
         [&] { return rushes; }, 150},
        {"work from before they came", 1,
         [&] {
             change("activities", "activityID", "a1", "prd", 0);
             change("activities", "activityID", "a1", "p", true);
             change("activities", "activityID", "a1", "resT", 1);
             city("city/assignVillager", R"({"villager": "v1", "unitGUID": "farm", "assignTime": "9999999999"})");
             for (const char* command : {"activities/resumeGeneration", "activities/resolveGeneration"})
                 city(command, R"({"activityID": "a1", "time": "9999999999", "res": {}})");
         },
         [&] { return accounts.section(user, "deeds")->getLong("harvest", 0); }, 0},
        {"more food than the stores hold", 1,
         [&] {
             city("city/setResRefPoint", R"({"type": "resource01", "amount": "1000000000", "maxval": "1000000000",
                                             "crossTime": "0", "time": "0"})");
         },
         [&] {
             const Value stored = accounts.section(user, "cityData")->get("res");
             return stored.isObject() ? stored.object()->getLong("resource01", 0) : 0;
         },
         1'000'000},
        {"a dead one who says that he is well", 1,
         [&] {
             change("villagers", "id", "v1", "dthT", 1);
             city("city/setVillagerHealth", R"({"healthData": {"v1": 1000}, "time": "0"})");
             hurry("activities/beginHealing", R"({"activityID": "h1", "villagerID": "v1", "time": "0"})",
                   "activities/collectHealing", "h1");
         },
         [&] { return countPeople("dthT", 0); }, -1},
        {"a dead one who sits where somebody else is healed", 1,
         [&] {
             change("villagers", "id", "v1", "dthT", 1);
             change("activities", "activityID", "h1", "vgs", ASArray::make({"v1"}));
             hurry("activities/beginHealing", R"({"activityID": "h1", "villagerID": "v2", "time": "0"})",
                   "activities/collectHealing", "h1");
         },
         [&] { return countPeople("dthT", 0); }, -1},
        {"a dead one at work", 1,
         [&] {
             change("villagers", "id", "v1", "dthT", 1);
             city("city/assignVillager", R"({"villager": "v1", "unitGUID": "farm", "assignTime": "0"})");
         },
         [&] { return countPeople("unt", "farm"); }, 0},
        {"work while he is out", 1,
         [&] {
             city("activities/beginScavenging", R"({"villager": "v1", "scavengeLocation": "hospital", "time": "0"})");
             city("city/assignVillager", R"({"villager": "v1", "unitGUID": "farm", "assignTime": "0"})");
             city("city/assignVillager", R"({"villager": "v2", "unitGUID": "pump", "assignTime": "0"})");
             city("city/swapVillagers", R"({"villager1": "v1", "villager2": "v2", "assignTime": "0"})");
         },
         [&] { return countPeople("unt", "farm") + countPeople("unt", "pump"); }, 1},
        {"trips of those who wait at the gate", 1,
         [&] {
             city("activities/beginScavenging", R"({"villager": "v6", "scavengeLocation": "hospital", "time": "0"})");
         },
         [&] { return activitiesOf("scavenge"); }, 0},
        {"thanks from those who have got all", 5,
         [&] {
             change("activities", "activityID", "w1", "t", "relief");
             change("activities", "activityID", "w1", "revt",
                    Json::decode(R"({"slots": [{"reqCount": 1, "progress": 1, "currency": {"cSoftC": 100}}]})"));
             city("activities/fillReliefEvent",
                  R"({"activityID": "w1", "slot": "0", "count": "0", "time": "0", "res": {}})");
         },
         coins, 0},
        {"a hunt of no length", 100,
         [&] {
             give("sEEnergy", 20);
             call("startShoot", ASObject::make({{"campaignID", "sh1"}}), "shooter");
             call("endShoot", PlayedHunt{user, "sh1"}.report(), "shooter");
         },
         [&] {
             const Value record = accounts.section(user, "shootMission")->get("sh1");
             return record.isObject() ? record.object()->getLong("wins", 0) : 0;
         },
         25},
        {"medals for more than have fallen", 1,
         [&] {
             call("startShoot", ASObject::make({{"campaignID", "sh1"}}), "shooter");
             call("endShoot", PlayedHunt{.user = user, .campaign = "sh1", .medals = {24, "streak"}}.report(),
                  "shooter");
         },
         [&] { return owned("sSoftC"); }, 150},
        {"energy that is lent", 20,
         [&] {
             if (owned("sEEnergyTime") == 0) give("sEEnergy", 0), give("sEEnergyTime", Date::currentTimeSecs());
             const bool isTaken = !isRefused("startShoot", ASObject::make({{"campaignID", "sh1"}}), "shooter");
             if (isTaken) give("hardC", owned("hardC") + 1); // counts them
         },
         [&] { return owned("hardC"); }, 1},
        {"energy for duels with that of a mission", 1,
         [&] {
             const std::int64_t now = Date::currentTimeSecs();
             give("caEEnergy", 2), give("caEEnergyTime", now);
             give("caPEnergy", 4), give("caPEnergyTime", now - 700); // of 1200
             call("startBattle", ASObject::make({{"campaignID", "m1"}}));
         },
         [&] { return owned("caPEnergy"); }, -1},
    };
    for (const auto& [what, times, attack, gain, most] : cases) {
        grow();
        const std::int64_t before = gain();
        for (int i = 0; i < times; i++) attack();
        EXPECT_LE(gain() - before, most) << what;
    }
}

// He has lost the line and put the phone away. Once he was heard again, nothing more can have been then.
TEST_F(GreedTest, ATripWithoutALineTakesItsTimeOnce) {
    grow();
    const std::string then = std::to_string(Date::currentTimeSecs());
    setClockShift(2 * 3'600'000);
    const std::string now = std::to_string(Date::currentTimeSecs());
    const auto travel = [&] {
        city("activities/beginScavenging",
             (R"({"villager": "v1", "scavengeLocation": "suburb", "time": ")" + then + "\"}").c_str());
        return city("activities/resolveCollectActivity",
                    (R"({"activityID": ")" + latest() + R"(", "res": {}, "time": ")" + now + "\"}").c_str());
    };
    EXPECT_TRUE(travel());
    EXPECT_FALSE(travel());
    setClockShift(0);
}

// A game that says so of each trip would pay for a moment of it.
TEST_F(GreedTest, WhoHadNoLinePaysForTheRestOfThen) {
    grow();
    give("hardC", 100);
    give("teamXP", 7);
    const std::string time = std::to_string(Date::currentTimeSecs()) + "\"]}}";
    setClockShift(23 * 3'600'000);
    batch(R"([{"endpoint": "activities", "method": "beginScavenging", "params":
                {"villager": ["v1"], "scavengeLocation": ["hospital"], "time": [")" +
              time + R"(, {"endpoint": "activities", "method": "fastCompleteCollectActivity", "params":
                {"activityID": ["trip"], "cost": ["{\"hardC\": 1, \"teamXP\": 7}"], "time": [")" +
              time + "]",
          "guids=" + Strings::escapeData(R"({"kTypeActivity": ["trip"]})") + "&");
    EXPECT_LE(owned("hardC"), 70) << "eight hours";
    EXPECT_EQ(owned("teamXP"), 7) << "would be earned again";
    setClockShift(0);
}

// What pays in one place is often free in another.
TEST_F(GreedTest, EachCommandTakesOneKindOfActivity) {
    const std::map<std::string, std::vector<const char*>> commands = {
        {"villager_gen", {"resolveVillagerGen", "hireVillager", "beginVillagerGenTut", "endVillagerGenTut"}},
        {"zombie_spawn", {"resolveZombieSpawn", "killZombieSpawn", "beginZombieGenTut", "endZombieGenTut"}},
        {"defend_evt", {"resolveDefendEvent", "beginPlayDefendEvent", "beginOutcomeDefendEvent", "finishDefendEvent"}},
        {"relief", {"resolveReliefActivity", "fillReliefEvent"}},
        {"generation", {"rushGeneration", "resumeGeneration"}},
        {"healing", {"beginHealing"}},
        {"training", {"beginTraining"}},
        {"recycling", {"beginRecycling"}},
        {"scavenge", {"fastCompleteCollectActivity"}},
        {"add_building", {}},
        {"research", {}},
    };
    const ArrayRef activities = ASArray::make();
    for (const auto& [kind, own] : commands)
        activities->push(ASObject::make({{"t", kind}, {"activityID", "the " + kind}, {"unt", "farm"}, {"staT", 1}}));
    accounts.store(user, "activities", activities);
    for (const auto& [kind, own] : commands)
        for (const char* command : own)
            for (const auto& [other, others] : commands) {
                const ObjectRef arguments =
                    ASObject::make({{"activityID", "the " + other}, {"villagerID", "v1"}, {"time", 0}});
                const std::string reply = Json::encode(Value(send("batch", request(command, arguments, "activities"))));
                const bool isRefused = reply.find("this activity isn't one of " + kind) != reply.npos;
                EXPECT_EQ(isRefused, other != kind) << command << " of " << other;
            }
}

TEST_F(AttackTest, WhatIsntThereBuysNothing) {
    accounts.store(user, "activities",
                   ASArray::make({ASObject::make({{"t", "scavenge"}, {"activityID", "trip"}, {"staT", 1}})}));
    accounts.store(user, "battleMission",
                   ASObject::make({{"city_raid", ASObject::make({{"wins", 1}, {"stars", 63}})}}));
    give("hardC", 2);
    give("sSoftC", 1000);
    give("caEnergy", 0);
    const struct {
        const char *what, *endpoint, *method, *arguments;
    } cases[] = {
        {"a trip hurried home", "activities", "fastCompleteCollectActivity",
         R"({"activityID": "trip", "cost": {"hardC": 1000000}})"},
        {"a weapon at once, which has no such price", "shooter", "purchaseWeapon",
         R"({"weaponID": "rifle", "instant": "1"})"},
        {"armor at once", "shooter", "purchaseArmor", R"({"armorDefID": "vest", "purchaseType": "1"})"},
        {"raids that cost nothing, but would count", "battle", "performRaid",
         R"({"arrayCampaignID": ["city_raid"], "performCount": "999"})"},
        {"energy for a hunt's pay", "inventory", "purchaseItem", R"({"item": "ration", "count": "1"})"},
    };
    for (const auto& [what, endpoint, method, arguments] : cases) {
        const ObjectRef reply = send("batch", request(method, Json::decode(arguments).as<ObjectRef>(), endpoint));
        const ASObject& result = *reply->get("results").array()->get(0).object();
        const bool isRefused = result.hasOwnProperty("error") ||
                               (result.get("data").isObject() && result.get("data").object()->hasOwnProperty("fail"));
        EXPECT_TRUE(isRefused) << what << ": " << Json::encode(Value(reply));
    }
    EXPECT_EQ(owned("hardC"), 2);
}

// Shortly before midnight the game's clock may be a day further than the server's.
TEST_F(AttackTest, NoDayBeginsTwice) {
    constexpr std::int64_t kDay = 86'400, kBefore = 300;
    setClockShift((kDay - kBefore - Date::currentTimeSecs() % kDay) * 1000);
    give("hardC", 1000);
    accounts.store(user, "shootMission", ASObject::make({{"shloot", ASObject::make({{"attempts", 1}})}}));
    int bought = 0;
    for (int i = 0; i < 10; i++) {
        const std::int64_t told = Date::currentTimeSecs() + i % 2 * 2 * kBefore;
        const ObjectRef refresh = ASObject::make({{"campaignID", "shloot"}, {"clientTimeSeconds", told}});
        bought += call("purchaseDailyMissionRefresh", refresh, "shooter")->get("res") == Value("ok");
    }
    setClockShift(0);
    EXPECT_LE(bought, 4) << "today's first, and all of tomorrow's";
}

TEST_F(AttackTest, TextsForOthersAreShortAndPlain) {
    const std::string large(100'000, 'x');
    const auto post = [&](const std::string& id) {
        const std::string calls = R"([{"endpoint":"chat","method":"postChatMessage","params":{"channel":["local_en"],)"
                                  R"("message":["hello"],"locale":[")" +
                                  large + R"("]}}])";
        return send("batch", body("calls=" + Strings::escapeData(calls) +
                                  "&guids=" + Strings::escapeData(R"({"kTypeChat":[")" + id + R"("]})") + "&"));
    };
    EXPECT_TRUE(post(large)->get("results").array()->get(0).object()->hasOwnProperty("error"));
    EXPECT_LT(Json::encode(post(large)).size(), 1000u);
    EXPECT_EQ(data(post("one")).get("res"), Value("success"));
    EXPECT_LT(Json::encode(localserver::Channels(accounts.database()).messages("local_en", 0)).size(), 1000u);

    EXPECT_EQ(call("setName", ASObject::make({{"name", "[0f0]{n}Ada"}}), "user")->get("name"), Value("0f0nAda"));
    EXPECT_EQ(call("setName", ASObject::make({{"name", " A\u200Bda  B "}}), "user")->get("name"), Value("Ada B"));
    EXPECT_EQ(call("setName", ASObject::make({{"name", " \u2060\u3164\uFFFC\uE075\U0001D159"}}), "user")->get("res"),
              Value("fail"));
    EXPECT_EQ(call("setName", ASObject::make({{"name", std::string(15, 'W')}}), "user")->get("res"), Value("fail"));
}

// Keys of objects stay in memory.
TEST_F(AttackTest, NobodyLeavesKeysBeforeHeIsKnown) {
    const auto object = [](const std::string& key) { return Strings::escapeData("{\"" + key + "\": [\"1\"]}"); };
    gateway->answer("batch", "session=" + object("nobodysField"));
    session = "";
    const std::string calls = R"([{"endpoint": "stats", "method": "count", "params": {"nobodysArgument": ["1"]}}])";
    send("batch", body("calls=" + Strings::escapeData(calls) + "&guids=" + object("nobodysType") + "&"));
    const std::string login =
        R"([{"endpoint": "user", "method": "login", "params": {"userID": [""], "loginHash": [""],)"
        R"("loginValue": ["0"], "profileSettings": ["{\"nobodysDevice\": 1}"]}}])";
    EXPECT_TRUE(data(send("batch", body("calls=" + Strings::escapeData(login) + "&"))).hasOwnProperty("userID"));
    for (const char* key : {"nobodysField", "nobodysArgument", "nobodysType", "nobodysDevice"})
        EXPECT_FALSE(PooledKey::find(key)) << key;
}

TEST_F(AttackTest, KeysOfPlayersHaveAnEnd) {
    const auto stays = [this](const std::string& name) {
        std::string deck = "{";
        for (int i = 0; i < 600; i++) deck += '"' + name + std::to_string(i) + "\":0,";
        deck.back() = '}';
        call("saveDeck", ASObject::make({{"deck", deck}, {"deckID", "0"}}));
        return PooledKey::find(name + "599") != nullptr;
    };
    call("saveDeck", ASObject::make({{"deck", "{\"" + std::string(1000, 'x') + "\":0}"}, {"deckID", "0"}}));
    EXPECT_FALSE(PooledKey::find(std::string(1000, 'x')));
    EXPECT_TRUE(stays("first"));
    EXPECT_FALSE(stays("second"));

    const auto named = [](const char* argument, const char* name) {
        return ASObject::make({{argument, name}, {"amount", "1"}, {"crossTime", "0"}, {"maxval", "1"}, {"time", "0"}});
    };
    EXPECT_TRUE(isRefused("setCookie", named("cookie", "thirdCookie"), "user"));
    EXPECT_TRUE(isRefused("setResRefPoint", named("type", "thirdResource"), "city"));
    for (const char* key : {"thirdCookie", "thirdResource"}) EXPECT_FALSE(PooledKey::find(key)) << key;
    EXPECT_FALSE(isRefused("setCookie", named("cookie", "first1"), "user")) << "everybody knows it";

    const std::int64_t time = Date::currentTimeMillis();
    const std::string value = std::to_string(time);
    session = data(login(user, Util::MD5Hash(user + loginSecret + value), time)).get("sessionID").ToString();
    EXPECT_FALSE(session.empty());
    EXPECT_FALSE(PooledKey::find(value));

    const std::string calls = R"([{"endpoint": "user", "method": "getInitialLoop", "params": {}}])";
    const ObjectRef reply = batch(calls, "guids=" + Strings::escapeData(R"({"t": ["newThing"]})") + "&");
    EXPECT_EQ(Json::encode(reply->get("guids")), R"({"newThing":"newThing"})");
}

TEST_F(AttackTest, ListsThatOthersFillHaveAnEnd) {
    localserver::Channels channels(accounts.database());
    for (int i = 0; i < 150; i++) {
        const std::string other = "other" + std::to_string(i), talk = other + "_" + user;
        channels.post(talk, {.user = other, .text = "hello"});
        channels.openPrivate(talk, other, user);
    }
    EXPECT_THAT(channels.privateOnes(user),
                testing::AllOf(testing::SizeIs(100), testing::Contains("other149_" + user)));

    for (int i = 0; i < 150; i++) channels.post(user + "_other" + std::to_string(i), {.user = user, .text = "hello"});
    EXPECT_TRUE(channels.isEmpty(user + "_other0")) << "talks with many";
    EXPECT_FALSE(channels.isEmpty(user + "_other149"));

    channels.post("clan", {.user = user, .text = "a member's words"});
    for (int i = 0; i < 150; i++) channels.tell("clan", "clan_join_request", ASObject::make({{"userID", i}}));
    EXPECT_EQ(channels.messages("clan", 0)->get(0).object()->get("user"), Value(user));
}

TEST_F(AttackTest, NoArgumentKeepsOthersWaiting) {
    const std::string units = "[" + std::string(100'000, ' ') + "]";
    EXPECT_TRUE(isRefused("setUnitPower", ASObject::make({{"units", units}, {"times", "[]"}}), "city"));
    const ArrayRef names = ASArray::make(), times = ASArray::make();
    for (int i = 0; i < 2000; i++) names->push("farm"), times->push(i % 2 == 0 ? -1 : 1);
    EXPECT_TRUE(isRefused("setUnitPower", ASObject::make({{"units", names}, {"times", times}}), "city"));
    const ObjectRef places =
        ASObject::make({{"users", ASArray::make({"a", "b", "c", "d"})}, {"leaderboard", "ca_pvp_vp"}});
    EXPECT_TRUE(isRefused("getLeaderboardRanges", places, "leaderboard"));

    std::string call = R"({"endpoint":"user","method":"getInitialLoop","params":{"x":[])";
    for (int i = 0; i < 100; i++) call += ",\"" + std::to_string(i) + "\":[]";
    EXPECT_EQ(send("batch", many(1, call + "}}"))->get("error"), Value("malformed batch"));
    EXPECT_EQ(send("batch", body("calls=[{}]&"))->get("error"), Value("malformed batch"));
    std::string ids = "1";
    for (int i = 0; i < 10'000; i++) ids += ",1";
    EXPECT_EQ(send("batch", body("calls=[]&guids={'t':[" + ids + "]}&"))->get("error"), Value("malformed batch"));
    std::string lists = "[]";
    for (int i = 0; i < 500'000; i++) lists += ",[]";
    EXPECT_EQ(send("batch", body("calls=[[" + lists + "]]&"))->get("error"), Value("malformed batch"));
    std::int64_t newKeys = 0;
    EXPECT_FALSE(localserver::parseJson("[" + lists.substr(0, 89'999) + "]", newKeys)) << "as a battle's report";

    session = "";
    const auto qualityFor = [this](const std::string& blanks) {
        const std::string login = R"([{"endpoint":"user","method":"login","params":{"userID":[""],)"
                                  R"("profileSettings":["{\"mem\":4000)" +
                                  blanks + R"(}"]}}])";
        return data(send("batch", body("calls=" + Strings::escapeData(login) + "&"))).get("quality");
    };
    EXPECT_EQ(qualityFor(""), Value("med"));
    EXPECT_EQ(qualityFor(std::string(100'000, ' ')), Value());
}

TEST_F(AttackTest, NoRecordGrowsWithoutEnd) {
    const auto own = [&] { return accounts.section(user, "cookies"); };
    const std::string most(localserver::Accounts::kLongestSection - 100, 'x');
    accounts.store(user, "cookies", ASObject::make({{"former", most}}));
    EXPECT_TRUE(isRefused("setCookie", ASObject::make({{"cookie", std::string(120, 'c')}}), "user"));
    EXPECT_EQ(own()->size(), 1);
    EXPECT_FALSE(isRefused("setCookie", ASObject::make({{"cookie", "short"}}), "user"));
    EXPECT_EQ(own()->size(), 2);
}

// Whose calls are all wrong fills no disk with what the server says about them.
TEST_F(AttackTest, MistakesAreLoggedNowAndThen) {
    for (const char* health : {"none", R"({\"v1\": 9999999999})"}) {
        LogLines log;
        gateway->answer("batch",
                        many(100, R"({"endpoint":"city","method":"setVillagerHealth","params":{"healthData":[")" +
                                      std::string(health) + R"("]}})"));
        const std::size_t lines = log.warnings.size() + log.errors.size();
        EXPECT_GT(lines, 0u) << health;
        EXPECT_LT(lines, 50u) << health;
    }
}

TEST_F(AttackTest, OnlyTheLastSearchForABattleWaits) {
    gateway->openToDevelopers();
    const ObjectRef params = ASObject::make({{"scenario", "duel"}, {"ver", ZOLCore::BattleDefs::kClientBattleVersion}});
    const ObjectRef look = ASObject::make({{"battleParams", params}});
    const std::string one = request("hackFindMatch", look), other = request("hackFindMatch", look);
    std::atomic<int> answered = 0;
    const auto search = [&](const std::string& request) {
        gateway->answer("batch", request);
        answered++;
    };
    std::thread first(search, one), second(search, other);
    while (answered == 0) std::this_thread::yield(); // one of them ends the other's wait
    EXPECT_EQ(answered, 1);
    gateway->letWait(false);
    first.join();
    second.join();
}

TEST_F(AttackTest, OneSessionTakesFewThreads) {
    gateway->openToDevelopers();
    const ObjectRef params = ASObject::make({{"scenario", "duel"}, {"ver", ZOLCore::BattleDefs::kClientBattleVersion}});
    const std::string search = request("hackFindMatch", ASObject::make({{"battleParams", params}}));
    std::atomic<int> sentAway = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 30; i++) threads.emplace_back([&] { sentAway += gateway->answer("batch", search).empty(); });
    while (sentAway < 10) std::this_thread::yield(); // while the first one waits for another player
    gateway->letWait(false);
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(sentAway, 10);
}

// The other player's game would put them all on the field.
TEST_F(AttackTest, ALiveBattleTakesNoCardTwiceNoneUnpaidAndNoneBehindTheOthersLine) {
    const localserver::Definitions& known = definitions;
    ZOLBattle::MatchUserInfo player;
    player._isAttacker = true;
    player._cardDeck = {ZOLCore::UnitClassIdentifier("guard")};
    localserver::LiveSpending spent;
    ZOLBattle::BattleMapDef map;
    map.setGridSize(1, 20);
    std::fill(map._deployAreasOp.begin() + 12, map._deployAreasOp.end(), 1);
    const auto played = [&](int first, int count, std::int64_t frame, int row = 5) {
        const ArrayRef actions = ASArray::make();
        for (int i = 0; i < count; i++)
            actions->push(ASObject::make({{"type", 1},
                                          {"pID", 0},
                                          {"atk", 1},
                                          {"scIID", first + i},
                                          {"scCID", player._cardDeck[0].encodeObj()},
                                          {"pscIID", -1},
                                          {"pX", 0},
                                          {"pZ", Fix64(row).RawValue()}}));
        const ArrayRef frames = ASArray::make({ASObject::make({{"frame", 1}, {"actions", actions}})});
        return playedCards(frames, player, *known.battle.battleModesMap["duel"], map, frame, spent, known)->length();
    };
    EXPECT_EQ(played(1, 1, 0), 1);
    EXPECT_EQ(played(1, 1, 0), 0) << "the same card";
    EXPECT_THROW(played(2, 1, 0, 15), Error);
    const std::int32_t soon = played(2, 100, 0);
    EXPECT_GT(soon, 0);
    EXPECT_LT(soon, 20);
    EXPECT_GT(played(200, 100, 60 * 60), 0) << "a minute later there is more energy";
}
