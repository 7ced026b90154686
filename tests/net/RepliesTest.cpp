// What the client makes of a server's replies, good and bad: the server says what each test tells it to.
#include "client/Shell.h"
#include "core/ClockShift.h"
#include "core/Date.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/BattleCards.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "tests/LoopbackServer.h"
#include "tests/WaitUntil.h"
#include "tests/client/ManagersFixture.h"

#include <deque>
#include <mutex>

using namespace ZOL;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class RepliesTest : public WithManagers {
protected:
    RepliesTest() {
        web.server.Post("/gateway/(.+)", [this](const httplib::Request& request, httplib::Response& response) {
            const std::lock_guard lock(mutex);
            if (request.matches[1] == "logger/logError") {
                reports.push_back(request.get_param_value("message"));
                return;
            }
            std::string calls;
            if (request.has_param("calls")) calls = request.get_param_value("calls");
            requests.push_back(calls);
            response.set_content(replies.empty() ? kTaken : replies.front(), "application/json");
            for (const auto& [reply, status] :
                 {std::pair(kTooLong, 413), {kTooSlow, 408}, {kAbsent, 404}, {kBusy, 503}, {kFails, 500}})
                if (!replies.empty() && replies.front() == reply) response.status = status;
            if (!replies.empty()) replies.pop_front();
        });

        KVR::envVars().clear();
        KVR::envVars().put("kUrlBase", web.url("/"));
        Shell::onFatalError = [this](const FatalError& error) {
            told.push_back((error.showRestart ? "popup: " : "report: ") + error.message);
            gateway->discardAllCalls();
        };
        Shell::resetGame = [this] { told.push_back("reset"); };
        startGame();
    }
    ~RepliesTest() override {
        Shell::onFatalError = nullptr;
        Shell::resetGame = nullptr;
    }

    void startGame() {
        makeManagers();
        gateway = globals->createSingleton<Gateway>();
        runFrame();
        told.clear();
    }
    // The phone does so while a request is on its way.
    void endGame() {
        const auto hasArrived = [this] {
            const std::lock_guard lock(mutex);
            return !requests.empty();
        };
        ASSERT_TRUE(waitUntil(hasArrived));
        gateway->keepUnanswered();
        requests.clear();
    }
    void answer(std::string reply) {
        const std::lock_guard lock(mutex);
        replies.push_back(std::move(reply));
    }
    // Notes the call's name with what it gets.
    GatewayCallPtr call(const std::string& command) {
        return gateway->call(command, {}, [this](GatewayCall& call, const Value& data) {
            told.push_back(call.command + " " + data.ToString());
        });
    }
    void waitForEnd() {
        ASSERT_TRUE(waitFor([this] { return gateway->pendingCount() == 0; }));
        for (int i = 0; i < 3; i++) runFrame();
    }

    static constexpr const char *kTooLong = "too long", *kTooSlow = "too slow", *kAbsent = "absent", *kBusy = "busy",
                                *kFails = "fails", *kTaken = R"({"results":[{"data":1}]})",
                                *kForeign = R"({"message":"Forbidden"})";
    std::mutex mutex; // for the next three
    std::deque<std::string> replies;
    std::vector<std::string> requests, reports;
    Gateway* gateway = nullptr;
    std::vector<std::string> told;
    LoopbackServer web; // last: it ends before what it uses
};

} // namespace

TEST_F(RepliesTest, EachErrorHasItsEnd) {
    const struct {
        const char *reply, *end;
    } cases[] = {
        {R"({"error":"kErrorTOCUpdate","session_error":1})", "popup: client_data_changed"},
        {R"({"error":"kErrorSessionExpire","session_error":1})", "popup: session_invalid"},
        {R"({"error":"kErrorSessionInvalid","session_error":1})", "reset"},
        {R"({"error":"Back at noon","maintain":1})", "popup: Back at noon"},
        {R"({"error":"malformed batch","results":[]})", "report: Server call error: malformed batch"},
        {R"({"results":[{"error":"no such thing"}]})", "report: Server call error: no such thing"},
        {R"({"results":[]})", "popup: Connection Error. Please check your internet connection"},
        {R"({"results":[{"data":1},{"data":2}]})", "popup: Connection Error. Please check your internet connection"},
        {"[1]", "chat/anything 1"}, // not the server's: it is asked again
        {"", "chat/anything 1"},
        {"<html>Please sign in to this network</html>", "chat/anything 1"},
        {kForeign, "chat/anything 1"},
        {R"({"results":[{"data")", "chat/anything 1"},
    };
    for (const auto& [reply, end] : cases) {
        startGame();
        answer(reply);
        call("chat/anything");
        waitForEnd();
        EXPECT_THAT(told, ElementsAre(end)) << reply;
    }

    startGame();
    answer(R"({"sessionID":"secret1","results":})");
    call("chat/anything");
    waitForEnd();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_THAT(told[0], HasSubstr("report: Failed to decode Json result from server"));
    EXPECT_THAT(told[0], testing::Not(HasSubstr("secret1")));
}

// The game has ended before it heard the answer.
TEST_F(RepliesTest, WhatIsNeverTakenKeepsNobodyOut) {
    gateway->setGameSessionID("a");
    call("city/first");
    call("city/second");
    endGame();
    ClientCore::Loader::maxRetriesConfig = 1;
    for (const char* reply : {kTooSlow, kTooLong, R"({"error":"Back at noon","maintain":1})", kTaken}) {
        startGame();
        answer(reply);
        call("user/login");
        waitForEnd();
    }
    ClientCore::Loader::maxRetriesConfig = 5;
    EXPECT_THAT(requests, ElementsAre(HasSubstr("first"), HasSubstr("first"), HasSubstr("second"), HasSubstr("second"),
                                      HasSubstr("login")));
}

// Who answers isn't the game's server, and the player has done something.
TEST_F(RepliesTest, StrangersCostNobodyWhatHeHasDone) {
    ClientCore::Loader::maxRetriesConfig = 1;
    for (const char* reply : {kAbsent, kForeign, "{}", "[]", "", "<html>Please sign in to this network</html>"}) {
        startGame();
        gateway->setGameSessionID("a");
        answer(reply);
        call("city/build");
        for (int starts = 0; starts < 2; starts++) {
            waitForEnd();
            EXPECT_THAT(told, ElementsAre(testing::StartsWith("popup: "))) << reply;
            startGame();
            if (starts == 0) answer(reply);
            call("user/login");
        }
        waitForEnd();
        EXPECT_THAT(told, ElementsAre("user/login 1")) << reply;
        EXPECT_THAT(std::exchange(requests, {}),
                    ElementsAre(HasSubstr("build"), HasSubstr("build"), HasSubstr("build"), HasSubstr("login")))
            << reply;
    }
    ClientCore::Loader::maxRetriesConfig = 5;
}

// "first" and "second" are kept; each start gets these replies. When the server has failed on days enough, whatever it
// fails on is passed over, and lost as soon as it takes something else.
TEST_F(RepliesTest, WhatTheServerFailsOnForDaysKeepsNobodyOutForEver) {
    struct Start {
        int day;
        std::vector<const char*> replies;
        const char* sent;
    };
    constexpr const char* kNoJson = "<html>";
    const std::vector<Start> inVain = {
        {0, {kBusy}, "first "},
        {1, {kBusy}, "first "},
        {2, {kBusy}, "first "},
        {3, {kBusy}, "first "},
        {4, {kBusy}, "first "},
        {5, {kFails}, "first "},
        {5, {kFails}, "first "},
        {5, {""}, "first "},
        {5, {kNoJson}, "first "},
        {6, {kAbsent}, "first "},
        {2, {kFails}, "first "}, // the phone's clock has been set back
        {3, {kForeign}, "first "},
        {4, {kBusy}, "first "},
        {4, {kFails, kBusy}, "first second "},
        {4, {kNoJson, kFails, kFails}, "first second login "},
        {4, {kForeign, kAbsent, kAbsent}, "first second login "},
    };
    const std::vector<Start> ends[] = {
        {{5, {kTaken, kTaken, kTaken}, "first second login "}, {5, {kTaken}, "login "}},
        {{5, {kFails, kTaken, kTaken}, "first second login "}, {5, {kTaken}, "login "}},
        {{5, {kFails, kFails, kTaken}, "first second login "}, {5, {kTaken}, "login "}},
    };
    ClientCore::Loader::maxRetriesConfig = 1;
    const std::int64_t noon = 43'200'000 - Date::currentTimeMillis() % 86'400'000; // no day ends by itself
    for (const std::vector<Start>& end : ends) {
        startGame();
        gateway->setGameSessionID("a");
        call("city/first");
        call("city/second");
        endGame();
        std::vector<Start> starts = inVain;
        starts.insert(starts.end(), end.begin(), end.end());
        for (const Start& start : starts) {
            setClockShift(noon + start.day * 86'400'000LL);
            startGame();
            replies.assign(start.replies.begin(), start.replies.end());
            gateway->call("user/login", {}, [this](GatewayCall&, const Value&) { gateway->setGameSessionID("b"); });
            waitForEnd();
            std::string sent;
            for (const std::string& request : std::exchange(requests, {}))
                for (const char* name : {"first", "second", "login"})
                    if (request.find(name) != request.npos) sent.append(name) += ' ';
            EXPECT_EQ(sent, start.sent) << start.day;
        }
    }
    ClientCore::Loader::maxRetriesConfig = 5;
    setClockShift(0);
    EXPECT_TRUE(waitFor([this] {
        const std::lock_guard lock(mutex);
        return std::ranges::find_if(reports, [](const std::string& report) {
                   return report.find("failed for days: calls=") != report.npos;
               }) != reports.end();
    }));
}

TEST_F(RepliesTest, NobodyPaysForAFightThatEndedWithTheGame) {
    for (const bool waits : {false, true}) { // the deck goes first
        for (const bool isOver : {false, true}) {
            startGame();
            gateway->setGameSessionID("a");
            if (waits) call("battle/saveDeck");
            call("battle/startBattle");
            if (isOver) call("battle/endCABattle");
            endGame();
            startGame();
            call("user/login");
            waitForEnd();
            EXPECT_THAT(requests, Contains(HasSubstr("startBattle")).Times(isOver ? 1 : 0)) << waits;
            EXPECT_THAT(requests, Contains(HasSubstr("saveDeck")).Times(waits ? 1 : 0));
            requests.clear();
        }
    }
}

// The record has changed already, and would no longer be the server's.
TEST_F(RepliesTest, RefusedItemsAndRaidsEndTheGame) {
    const auto battle = std::make_shared<ZOLCore::BattleDefs>();
    const auto mission = std::make_shared<ZOLCore::BattleCampaignDef>();
    mission->id = "m";
    mission->dailyMaxAttempts = 2;
    battle->battleCampaignsMap.put("m", mission);
    battle->dailyMissionRefreshHC = {5};
    DataDefs::reset();
    DataDefs::data()->battleDefs = battle;
    const auto common = std::make_shared<CommonDefs>();
    common->curRangesCombat = Json::decode(R"([{"amt": 100, "gems": 1}])").as<ArrayRef>();
    CommonDefs::setInstance(common);

    const auto use = [] { UserManager::instance()->consumeItemsBatch(ASObject::make({{"can", 1}}), true, "ca"); };
    const auto raid = [this] {
        UserManager::user->performRaid({"m"}, 2, [this](bool success, const User::RaidRewards&, const auto&) {
            told.push_back(success ? "raided" : "nothing gained");
        });
    };
    const auto refresh = [] {
        UserManager::user->battleMissionData["m"]->incrementDailyAttemptCountBy(ServerClock::getOffsetNowSecs(), 2,
                                                                                DataDefs::battles());
        UserManager::user->resetCombatPVEAttempts("m");
    };
    const auto buy = [] {
        UserManager::instance()->purchaseSoftCurrencyWithHard(100, CurrencySet::CurrencyType::caSoftC);
    };
    const struct {
        std::function<void()> act;
        const char *reply, *end;
    } cases[] = {
        {use, R"({"fail": "no can"})", "report: no can"},
        {use, R"({"ret": "late"})", "report: late"},
        {use, R"({"ret": "ok"})", nullptr},
        {raid, R"({"fail": "no ticket"})", "report: Failed to perform raid - no ticket"},
        {raid, R"({"res": "late"})", "report: Failed to perform raid - late"},
        {raid, R"({"res": "ok"})", "nothing gained"},
        {raid, R"({"res": "ok", "individualRewards": {"m": [{}, {}]}})", "raided"},
        {refresh, R"({"fail": "too late"})", "report: Failed to reset daily missions too late"},
        {refresh, "null", "report: Failed to reset daily missions"},
        {refresh, "{}", nullptr},
        {buy, R"({"ret": "no"})", "report: "},
        {buy, R"({"ret": "ok"})", nullptr},
    };
    for (const auto& [act, reply, end] : cases) {
        startGame();
        globals->createSingleton<UserManager>();
        runFrame();
        User& user = *UserManager::user;
        user.battleCards = std::make_shared<BattleCards>();
        user.currency.cur.setCurrency(CurrencySet::CurrencyType::hardC, 1000);
        const auto record = user.battleMissionData.put("m", std::make_shared<BattleMissionData>("m"));
        record->stars = BattleMissionData::kStarsRequiredForRaid;
        answer(R"({"results":[{"data":)" + std::string(reply) + "}]}");
        act();
        ASSERT_GT(gateway->pendingCount(), 0) << reply;
        waitForEnd();
        if (end)
            EXPECT_THAT(told, ElementsAre(testing::StartsWith(end))) << reply;
        else
            EXPECT_THAT(told, IsEmpty()) << reply;
    }
    DataDefs::reset();
    CommonDefs::setInstance(nullptr);
}

TEST_F(RepliesTest, CallsBeforeAnErrorStillGetTheirAnswers) {
    answer(R"({"results":[{"data":"first"}]})");
    answer(R"({"results":[{"data":"a","serverTime":5},{"error":"bad"},{"data":"c"}]})");
    for (const char* name : {"x/first", "x/a", "x/b", "x/c"}) call(name); // the first goes alone
    waitForEnd();
    EXPECT_THAT(told, ElementsAre("x/first first", "x/a a", "report: Server call error: bad"));
}

TEST_F(RepliesTest, NamesAndMessagesComeBeforeTheAnswers) {
    SGuid::resetGuidList();
    const SGuid id = SGuid::newSGuid("c1", SGuid::kTypeUnit);
    const auto note = [this](const char* what) {
        return
            [this, what](const ASObject* data) { told.push_back(what + (data ? Json::encode(data->get("n")) : "")); };
    };
    gateway->addMessageDelegate("lbrewards", note("message "));
    gateway->addExtraCallDelegate("questData", note("quests "));
    answer(R"({"results":[{"data":1}],"guids":{"c1":"s1"},"messages":[{"t":"lbrewards","d":{"n":1}},{"t":"other"},
               {"t":"lbrewards","d":{"n":2}}],"extraCallData":{"other":{},"questData":{"n":3}}})");
    const auto sent = gateway->call("city/build", {},
                                    [&](GatewayCall&, const Value&) { told.push_back(id.serverGuid()); }, {}, {id, id});
    waitForEnd();
    EXPECT_THAT(told, ElementsAre("message 1", "message 2", "quests 3", "s1"));
    EXPECT_TRUE(sent->successful);
    SGuid::resetGuidList();
}

TEST_F(RepliesTest, NeighboursMayBecomeOneCall) {
    answer(R"({"results":[{"data":1}]})");
    answer(R"({"results":[{"data":2},{"data":3}]})");
    call("x/first");
    const auto takeOver = [](GatewayCall& call, GatewayCall& next) {
        if (next.command != call.command) return false;
        call.setArg(0, next.getArg(0));
        return true;
    };
    for (int i = 1; i <= 3; i++) gateway->call("x/move", {{"to", i}}, {}, {}, {}, takeOver);
    call("x/other");
    waitForEnd();
    EXPECT_THAT(told, ElementsAre("x/first 1", "x/other 3"));
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[1], R"([{"endpoint":"x","method":"move","params":{"to":["3"]}},)"
                           R"({"endpoint":"x","method":"other","params":{}}])");
}

TEST_F(RepliesTest, NothingIsHeardOfDiscardedCalls) {
    answer(R"({"results":[{"data":1}]})");
    call("x/first");
    call("x/second");
    gateway->discardAllCalls();
    EXPECT_EQ(gateway->pendingCount(), 0);
    EXPECT_EQ(call("x/third"), nullptr);
    for (int i = 0; i < 30; i++) {
        runFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_THAT(told, IsEmpty());
}
