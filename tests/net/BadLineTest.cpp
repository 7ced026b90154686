// A long session over a bad line. --gtest_random_seed=N gives another one.
#include "tests/net/BadLine.h"
#include "tests/client/ManagersFixture.h"

#include "client/Shell.h"
#include "core/KVR.h"
#include "core/Strings.h"
#include "localserver/Gateway.h"
#include "platform/engine/Preferences.h"
#include "player/UserManager.h"

#include <deque>
#include <fstream>

using namespace ZOL;

namespace {

constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";
constexpr int kCalls = 2000;
constexpr int kPatience = 3000; // frames without any event in which nobody should wait for one

class BadLineTest : public WithManagers {
protected:
    BadLineTest() {
        std::filesystem::create_directories(folder + "/content/resets");
        std::ofstream(folder + "/content/resets/default.jsn") << R"({"userDetails":{},"cookies":{}})";
        content = std::make_unique<localserver::ContentStore>(folder + "/content");
        startServer();
        KVR::envVars().clear();
        KVR::envVars().put("kUrlBase", "http://server/");
        KVR::envVars().put("kSessionSecret", kSecret);
        engine::Preferences::removeAll();
        Shell::onFatalError = [this](const FatalError& error) {
            gateway->discardAllCalls();
            end = error.showRestart ? End::Popup : End::Reset;
        };
        Shell::resetGame = [this] {
            gateway->discardAllCalls();
            end = End::Reset;
        };
    }
    ~BadLineTest() override {
        engine::Scene::clear(); // while its transfers still have their line
        Shell::onFatalError = nullptr;
        Shell::resetGame = nullptr;
    }

    void startServer() {
        server = std::make_unique<localserver::Gateway>(accounts, *content, kSecret);
        line.forgetLogins();
    }

    void startGame() {
        makeManagers();
        end = End::None;
        isSignedIn = false;
        waiting = {};
        gateway = globals->createSingleton<Gateway>();
        users = globals->createSingleton<UserManager>();
        runFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(2)); // each login needs a time of its own
        users->login()->done([this] {
            isSignedIn = true;
            if (account.empty()) account = UserManager::user->userID();
            EXPECT_EQ(UserManager::user->userID(), account);
        });
    }

    // The number that a call has left on the server. Late copies of older calls must not bring it back.
    int recorded() { return accounts.section(account, "userDetails")->getInteger("lastReviewRequest", 0); }

    // Does something that can't be done twice without being noticed.
    void makeCall(int number) {
        const bool isCookie = number % 20 == 0, inBackground = !isCookie && line.draw(8) == 0;
        std::deque<int>& queue = waiting[inBackground];
        queue.push_back(number);
        const auto answered = [=, this, &queue](GatewayCall& call, const Value&) {
            ASSERT_FALSE(queue.empty()) << number;
            EXPECT_EQ(queue.front(), number) << "out of order, lost or answered twice";
            queue.pop_front();
            EXPECT_TRUE(call.command != "user/setLastReviewRequest" || recorded() >= number) << number;
        };
        const auto failed = [=](GatewayCall&, const Value&) { ADD_FAILURE() << "refused: " << number; };
        const auto send = [&](const char* command, const char* name, const Value& value) {
            const CallArgs args{{"userID", account}, {name, value}};
            if (inBackground)
                gateway->callBackground(command, args, answered, failed);
            else
                gateway->call(command, args, answered, failed);
        };
        if (isCookie)
            send("user/setCookie", "cookie", "c" + std::to_string(number));
        else if (number % 2 == 0 || inBackground)         // which is done after all others
            send("battle/startBattle", "campaignID", ""); // each makes a token of its own
        else
            send("user/setLastReviewRequest", "lastReviewRequest", number);
    }

    void runFrame() override {
        line.passFrame();
        WithManagers::runFrame();
    }

    enum class End { None, Popup, Reset } end = End::None;

    localserver::Accounts accounts{""};
    std::unique_ptr<localserver::ContentStore> content;
    std::unique_ptr<localserver::Gateway> server;
    int newest = 0;        // recorded number
    std::string thrownOut; // requests whose session a late login has ended, as another device does
    BadLine line{std::uint64_t(GTEST_FLAG_GET(random_seed)),
                 [this](const std::string& command, const std::string& body) {
                     const std::string reply = server->answer(command, body);
                     if (reply.find("kErrorSessionExpire") != reply.npos) thrownOut += body;
                     if (!account.empty()) {
                         EXPECT_GE(recorded(), newest) << "an old request was applied after a newer one";
                         newest = recorded();
                     }
                     return reply;
                 }};
    Gateway* gateway = nullptr;
    UserManager* users = nullptr;
    std::string account;
    bool isSignedIn = false;
    std::array<std::deque<int>, 2> waiting; // calls, in the foreground and in the background
};

} // namespace

TEST_F(BadLineTest, NothingIsLostAppliedTwiceOrStuck) {
    int made = 0, starts = 1, popups = 0, quiet = 0;
    startGame();
    while (made < kCalls || gateway->pendingCount() > 0 || !isSignedIn) {
        const int before = gateway->pendingCount();
        runFrame();
        if (end != End::None) {
            if (end == End::Popup) {
                popups++;
                if (line.draw(1) == 0) server->setMaintenance("");
                for (int i = line.draw(100); i > 0; i--) runFrame(); // the player reads it
            }
            starts++;
            startGame();
        } else if (isSignedIn && made < kCalls && line.draw(3) == 0) {
            for (int i = line.draw(5); i > 0 && made < kCalls; i--) makeCall(++made);
            const int event = line.draw(400);
            if (event == 0) startServer(); // it forgets sessions and replies
            if (event == 1) server->setMaintenance("Back at noon");
            if (event == 2) { // the phone ends the game in the background
                gateway->keepUnanswered();
                starts++;
                startGame();
            }
        }
        quiet = gateway->pendingCount() == before ? quiet + 1 : 0;
        ASSERT_LT(quiet, kPatience) << "stuck after " << made << " calls";
    }
    EXPECT_TRUE(waiting[0].empty() && waiting[1].empty());
    EXPECT_GT(popups, 0);
    EXPECT_GT(starts, popups);
    const ObjectRef cookies = accounts.section(account, "cookies");
    for (int number = 20; number <= made; number += 20) {
        const std::string cookie = "c" + std::to_string(number);
        EXPECT_TRUE(cookies->hasOwnProperty(cookie) || thrownOut.find(cookie + "%") != thrownOut.npos) << cookie;
    }
}
