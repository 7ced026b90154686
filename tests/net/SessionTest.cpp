#include "tests/client/ManagersFixture.h"

#include "client/Shell.h"
#include "core/ASVector.h"
#include "core/Fix64.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "core/Logger.h"
#include "localserver/HttpServer.h"
#include "net/ServerClock.h"
#include "platform/engine/Preferences.h"
#include "player/AnalyticsManager.h"
#include "player/StatTracker.h"
#include "player/UserManager.h"

#include <fstream>

using namespace ZOL;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";

// The client talks to the local server over HTTP.
class SessionTest : public WithManagers {
protected:
    SessionTest() {
        std::filesystem::create_directories(folder + "/content/resets");
        std::ofstream(folder + "/content/resets/default.jsn")
            << R"({"userDetails":{"caSoftC":5,"caEEnergyMax":20},"battleStore":{},"battleCards":{},"cookies":{"user":"x","seen":1}})";
        for (const auto& file : std::filesystem::directory_iterator(ZOL_SOURCE_DIR "/assets/data"))
            if (file.is_regular_file())
                std::filesystem::create_symlink(absolute(file.path()),
                                                folder + "/content/" + file.path().filename().string());
        content = std::make_unique<localserver::ContentStore>(folder + "/content");
        backend = std::make_unique<localserver::Gateway>(accounts, *content, kSecret);
        server = std::make_unique<localserver::HttpServer>(*backend, *content);

        KVR::envVars().clear();
        KVR::envVars().put("kUrlBase", "http://127.0.0.1:" + std::to_string(server->port()) + "/");
        KVR::envVars().put("kSessionSecret", kSecret);
        engine::Preferences::removeAll();
        Shell::onFatalError = [this](const FatalError& error) {
            fatal.push_back(error.message);
            if (gateway) gateway->discardAllCalls();
        };
        Shell::resetGame = [this] { resets++; };
        startGame();
    }
    ~SessionTest() override {
        Shell::onFatalError = nullptr;
        Shell::resetGame = nullptr;
    }

    void startGame() {
        makeManagers();
        gateway = globals->createSingleton<Gateway>();
        users = globals->createSingleton<UserManager>();
        runFrame();
    }
    void signIn() {
        bool isIn = false;
        users->login()->done([&] { isIn = true; });
        ASSERT_TRUE(waitFor([&] { return isIn; }));
    }
    void waitForQuiet() {
        ASSERT_TRUE(waitFor([&] { return gateway->pendingCount() == 0; }));
    }

    localserver::Accounts accounts{""};
    std::unique_ptr<localserver::ContentStore> content;
    std::unique_ptr<localserver::Gateway> backend;
    std::unique_ptr<localserver::HttpServer> server;
    Gateway* gateway = nullptr;
    UserManager* users = nullptr;
    std::vector<std::string> fatal;
    int resets = 0;
};

} // namespace

TEST_F(SessionTest, TheAccountOutlivesARestart) {
    signIn();
    const std::string id = UserManager::user->userID();
    EXPECT_EQ(UserManager::user->currency.getStaticCurrencySet().caSoftC().val, 5);
    EXPECT_TRUE(UserManager::user->hasCookie("seen"));
    EXPECT_FALSE(UserManager::user->hasCookie("user"));
    EXPECT_TRUE(gateway->hasSession());
    EXPECT_TRUE(KVR::envVars().get("toc").isText());

    startGame();
    signIn();
    EXPECT_EQ(UserManager::user->userID(), id);
    EXPECT_EQ(users->getUserAccountList()->length(), 1);
    EXPECT_THAT(fatal, ElementsAre());

    // Without the device's secret the id opens nothing.
    engine::Preferences::remove("ENV_PROD_secret");
    engine::Preferences::remove("secret");
    startGame();
    users->login();
    ASSERT_TRUE(waitFor([&] { return !fatal.empty(); }));
}

TEST_F(SessionTest, CallsTravelTogetherAndAreAnsweredInOrder) {
    signIn();
    std::vector<std::string> answered;
    const auto note = [&](GatewayCall& call, const Value&) { answered.push_back(call.getArg(1).ToString()); };
    const std::string id = UserManager::user->userID();
    gateway->call("chat/anything", {{"userID", id}, {"n", 1}}, note);
    gateway->callBackground("stats/track", {{"userID", id}, {"n", 2}}, note);
    gateway->call("chat/anything", {{"userID", id}, {"n", 3}}, [&](GatewayCall& call, const Value& result) {
        note(call, result);
        gateway->call("chat/anything", {{"userID", id}, {"n", 4}}, note);
    });
    EXPECT_EQ(gateway->pendingCount(), 3);
    EXPECT_TRUE(gateway->hasPendingCalls("chat/anything"));
    EXPECT_EQ(gateway->numPendingSuccessCalls("chat/anything"), 2);
    waitForQuiet();
    EXPECT_THAT(answered, ElementsAre("1", "3", "2", "4"));
}

TEST_F(SessionTest, NamesAreSetOnBothSides) {
    signIn();
    std::string told;
    users->onNameChanged.add([&](const std::string& name) { told = name; });
    users->setName("Ada");
    EXPECT_TRUE(users->setCookie("fresh"));
    EXPECT_FALSE(users->setCookie("fresh"));
    waitForQuiet();
    EXPECT_EQ(told, "Ada");
    EXPECT_EQ(accounts.nameOf(UserManager::user->userID()), "Ada");
    startGame();
    signIn();
    EXPECT_EQ(UserManager::user->name, "Ada");
    EXPECT_TRUE(UserManager::user->hasCookie("fresh"));
}

TEST_F(SessionTest, ErrorsEndTheSession) {
    signIn();
    bool answered = false;
    const auto note = [&](GatewayCall&, const Value&) { answered = true; };
    gateway->call("nonsense/command", {}, note, note);
    ASSERT_TRUE(waitFor([&] { return !fatal.empty(); }));
    for (int i = 0; i < 5; i++) runFrame();
    EXPECT_EQ(fatal.size(), 1u);
    EXPECT_THAT(fatal[0], HasSubstr("Server call error: "));
    EXPECT_FALSE(answered);
    EXPECT_EQ(gateway->call("chat/anything", {}, note), nullptr);

    fatal.clear();
    startGame();
    backend->setMaintenance("back at noon");
    users->login();
    ASSERT_TRUE(waitFor([&] { return !fatal.empty(); }));
    EXPECT_THAT(fatal, ElementsAre("back at noon"));
}

TEST_F(SessionTest, AnUnknownSessionStartsTheGameOver) {
    signIn();
    gateway->setGameSessionID("made up");
    gateway->call("chat/anything", {{"userID", UserManager::user->userID()}});
    ASSERT_TRUE(waitFor([&] { return resets > 0; }));
    EXPECT_THAT(fatal, ElementsAre());
}

TEST_F(SessionTest, ALostServerEndsInOnePopup) {
    server->stop();
    users->login();
    ASSERT_TRUE(waitFor([&] { return !fatal.empty(); }));
    for (int i = 0; i < 5; i++) runFrame();
    EXPECT_EQ(fatal.size(), 1u);
    EXPECT_THAT(fatal[0], HasSubstr("Failed to connect to server"));
}

TEST_F(SessionTest, RequestsAreFormsWithASignedSession) {
    const std::string form = GatewayCall::buildPostString(
        {{"userID", "u 1"}, {"n", nullptr}, {"yes", true}, {"list", ASArray::make({1, "é"})}});
    EXPECT_THAT(form, testing::StartsWith("userID=u%201&n=&yes=True&list=%5B1%2C%22%5Cu00E9%22%5D&session=%7B"));

    const auto timeOf = [](const std::string& session) {
        return std::stoll(std::string(Json::decode(session).object()->get("time").text()));
    };
    std::int64_t last = 0; // no two are alike, not even within a millisecond
    for (int i = 0; i < 200; i++) {
        const std::int64_t time = timeOf(Gateway::buildSessionObj());
        ASSERT_GT(time, last);
        last = time;
    }
    gateway->setGameSessionID("another");
    const std::int64_t time = timeOf(Gateway::buildSessionObj()); // before the clock is read again
    EXPECT_LE(time, Date::currentTimeMillis());
}

TEST_F(SessionTest, ReportsTellTheLatestCallsWithoutSecrets) {
    signIn();
    for (int i = 0; i < 12; i++)
        gateway->call(
            "chat/anything",
            {{"userID", UserManager::user->userID()}, {"i", i}, {"ptoken", "x"}, {"long", std::string(300, 'a')}});
    waitForQuiet();
    const ArrayRef calls = gateway->dumpRecentCalls();
    ASSERT_EQ(calls->length(), 10);
    const ASObject& args = *calls->get(0).object()->get("args").object();
    EXPECT_EQ(args.get("i"), Value("2"));
    EXPECT_EQ(args.get("long").text().size(), 128u);
    EXPECT_FALSE(args.hasOwnProperty("userID"));
    EXPECT_FALSE(args.hasOwnProperty("ptoken"));
    EXPECT_THAT(VexoLog::Logger::getLogMessages(), testing::Not(HasSubstr(gateway->getGameSessionID())));
}

// What the server has got since `sent` was last taken, by its command; "data" as far as reports keep it.
std::vector<std::pair<std::string, std::string>> reports(const Gateway& gateway, std::size_t& known) {
    std::vector<std::pair<std::string, std::string>> found;
    const ArrayRef calls = gateway.dumpRecentCalls();
    for (std::size_t i = known; i < std::size_t(calls->length()); i++) {
        const ASObject& call = *calls->get(int(i)).object();
        const ASObject& args = *call.get("args").object();
        found.emplace_back(call.get("cmd").ToString(),
                           args.get(args.hasOwnProperty("data") ? "data" : "time").ToString());
    }
    known = std::size_t(calls->length());
    return found;
}

TEST_F(SessionTest, PerformanceIsReported) {
    using testing::Pair;
    namespace Stats = StatTracker;
    StatTracker::loaderState = [](const char* name) {
        const bool isData = std::string_view(name) == "data";
        return std::optional(
            Stats::LoaderState{.isFinished = isData, .isRunning = true, .itemsLoaded = 1, .totalItems = 4});
    };
    Stats::init();
    Stats::endLoadPoint(); // none has begun
    Stats::endCriticalPoint(false);
    Stats::startLoadPoint("initialLoad", true); // without a session the progress is nobody's
    EXPECT_EQ(gateway->pendingCount(), 0);
    signIn();
    std::size_t known = gateway->dumpRecentCalls()->length();

    Stats::startCriticalPoint("battle");
    Stats::pauseCriticalPoint(true);
    Stats::recordPrintFrameStats(0.5f, false);
    Stats::pauseCriticalPoint(false);
    for (int i = 0; i < 5; i++) Stats::recordPrintFrameStats(0.25f, false);
    Stats::recordPrintFrameStats(0.25f, false);
    Stats::endCriticalPoint(false);
    Stats::startCriticalPoint("empty");
    Stats::endCriticalPoint(false);
    Stats::endDataLoad(7, 100);
    for (int i = 0; i < 65; i++) Stats::recordPrintFrameStats(1, true);
    Stats::endAssetLoad(9, 200);
    Stats::endLoadPoint();
    Stats::recordLoadCheck("initialLoad");
    AnalyticsManager::sendEvent("ui_tracking");
    waitForQuiet();
    EXPECT_THAT(
        reports(*gateway, known),
        ElementsAre(Pair("stats/recordCriticalSection",
                         HasSubstr(R"({"metrics":{"gcAllocations":{"min":0,"max":0,"sum":0,"count":6})")),
                    Pair("stats/recordLoadProgress",
                         HasSubstr(R"("dataProgress":100.0,"assetProgress":25.0,"dataLoadTime":2.0)")),
                    Pair("stats/recordLoadProgress", testing::_),
                    Pair("stats/recordLoadPoint", HasSubstr(R"("dataLoadTime":2.0,"dataCount":7,"dataBytes":100)")),
                    Pair("stats/recordLoadCheck", HasSubstr(R"({"loadCompleted":true,"id":"initialLoad")")),
                    Pair("logger/logAnalytics", testing::_)));
    Stats::loaderState = nullptr;
}

TEST_F(SessionTest, TheServersClockCounts) {
    signIn();
    const std::int64_t offset = ServerClock::getOffsetTimeMS(0);
    ServerClock::setServerTime(0, 10);
    EXPECT_EQ(ServerClock::getOffsetTimeMS(0), offset);
    ServerClock::setServerTime(Date::currentTimeMillis() - 1500, 10);
    EXPECT_EQ(ServerClock::getOffsetTimeSec(100), 99);
}

TEST(Gateway, ArgumentsTravelAsTexts) {
    SGuid::resetGuidList();
    const std::pair<Value, const char*> cases[] = {
        {Value(), ""},
        {true, "True"},
        {ASObject::make({{"a", 1}}), R"({"a":1})"},
        {Value::box(ASVector<std::int64_t>{1, 2}), "[1,2]"},
        {Value::box(ASMap<std::string, std::int32_t>{{"a", 1}}), R"({"a":1})"},
        {Value::box(SGuid::newSGuid("c1", SGuid::kTypeUnit)), "c1"},
        {Value::box(SGuid()), ""},
        {Value::box(Fix64(3)), "3"},
    };
    for (const auto& [value, text] : cases) EXPECT_EQ(Gateway::_objToString(value), text);
}

TEST(SGuid, KnowsBothNames) {
    SGuid::resetGuidList();
    const SGuid id = SGuid::newSGuid("c1", SGuid::kTypeUnit), other = SGuid::newSGuid("c2", SGuid::kTypeItem);
    EXPECT_EQ(id.serverGuid(), "c1");
    SGuid::registerServerGUID("c1", "s1");
    EXPECT_EQ(id.ToString(), "s1");
    EXPECT_EQ(Json::encode(Value::box(ASMap<SGuid, int>{{id, 3}})), R"({"s1":3})");
    EXPECT_EQ(SGuid::clientGuidFromServer("s1"), "c1");
    SGuid::registerServerGUID("c2", "s1");
    EXPECT_EQ(id.serverGuid(), "c1");
    EXPECT_EQ(other.serverGuid(), "s1");
    EXPECT_EQ(id, SGuid::newSGuid("c1", SGuid::kTypeMisc));
    SGuid::resetGuidList();
}
