// A long session over a bad line: requests and replies are refused, cut off, late, repeated and damaged. What happens
// is drawn from a seed (--gtest_random_seed=N gives another line), and frames are the only clock.
#include "tests/client/ManagersFixture.h"

#include "client/Shell.h"
#include "core/Chance.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "core/Strings.h"
#include "localserver/Gateway.h"
#include "net/UserManager.h"
#include "platform/device/Transfer.h"
#include "platform/engine/Preferences.h"

#include <deque>
#include <fstream>

using namespace ZOL;
using device::Transfer;

namespace {

constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";
constexpr int kCalls = 2000;
constexpr int kPatience = 3000; // frames without any event in which nobody should wait for one

// Between the client and the server. It also watches the server: no request may be applied twice.
class BadLine {
public:
    explicit BadLine(std::uint64_t seed, std::function<std::string(const std::string&, const std::string&)> server)
        : chance_(seed), server_(std::move(server)) {
        Transfer::carrier = [this](const std::shared_ptr<Transfer>& transfer) { carry(transfer); };
    }
    ~BadLine() { Transfer::carrier = {}; }

    void passFrame() {
        frame_++;
        while (!due_.empty() && due_.begin()->first <= frame_) due_.extract(due_.begin()).mapped()();
    }
    // A server that has started anew answers a late copy of a login once more. Nobody waits for that any longer.
    void forgetLogins() {
        std::erase_if(replies_,
                      [](const auto& reply) { return reply.second.find("\"sessionID\"") != std::string::npos; });
    }
    int draw(int max) { return chance_.integer(0, max); }

private:
    void at(int frame, std::function<void()> call) { due_.emplace(frame, std::move(call)); }

    void carry(const std::shared_ptr<Transfer>& transfer) {
        const int there = frame_ + 1 + draw(3), back = there + 1 + draw(3);
        const auto fail = [transfer](const char* error) { transfer->finish({error}); };
        const auto answer = [transfer](const std::string& text) {
            transfer->finish({{}, std::int64_t(text.size()), Bytes(text.begin(), text.end()), {}});
        };
        const auto arrive = [this, transfer] { return reachServer(transfer->request); };

        if (outage_ == 0 && draw(60) == 0) outage_ = 1 + draw(12);
        if (outage_ > 0) {
            outage_--;
            at(there, [=] { fail("connection refused"); });
            return;
        }
        switch (draw(20)) {
        case 0: // the server never hears of it
            at(there, [=] { fail("The requested URL returned error: 503"); });
            return;
        case 1: // done, but the client doesn't know
            at(there, arrive);
            at(back, [=] { fail("connection reset"); });
            return;
        case 2: // given up, and then it arrives all the same
            at(there, [=] { fail("timed out"); });
            at(there + draw(400), arrive);
            return;
        case 3: // again, at any time
            at(there + draw(400), arrive);
            break;
        case 4:
            if (draw(4) != 0) break;
            at(there, [=, this] {
                const std::string text = arrive();
                const std::string damaged[] = {"", "<html>Please sign in to this network</html>",
                                               text.substr(0, text.size() / 2)};
                answer(damaged[draw(3)]);
            });
            return;
        }
        at(there, [=, this] {
            const std::string text = arrive();
            at(back, [=] { answer(text); });
        });
    }

    std::string reachServer(const device::TransferRequest& request) {
        const std::string command = request.url.substr(request.url.find("gateway/") + 8);
        const std::string body(QuenCore::textOf(*request.body));
        const std::string reply = server_(command, body);
        const ObjectRef decoded = Json::decode(reply).as<ObjectRef>();
        if (!decoded->get("results").isArray()) return reply; // refused
        std::string contents;
        for (const Value& result : *decoded->get("results").array())
            contents += Json::encode(result.object()->get("data"));
        if (contents.find("\"fail\"") != contents.npos) return reply;
        const auto [former, isFirst] = replies_.emplace(body, contents);
        EXPECT_TRUE(isFirst || former->second == contents) << "applied twice: " << contents;
        return reply;
    }

    QuenCore::Chance chance_;
    const std::function<std::string(const std::string&, const std::string&)> server_;
    int frame_ = 0, outage_ = 0; // requests still to be refused
    std::multimap<int, std::function<void()>> due_;
    std::map<std::string, std::string> replies_;
};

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
        Shell::resetGame = [this] { end = End::Reset; };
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
        const bool inBackground = line.draw(8) == 0;
        std::deque<int>& queue = waiting[inBackground];
        queue.push_back(number);
        const auto answered = [=, this, &queue](GatewayCall& call, const Value&) {
            ASSERT_FALSE(queue.empty()) << number;
            EXPECT_EQ(queue.front(), number) << "out of order, lost or answered twice";
            queue.pop_front();
            EXPECT_TRUE(call.command != "user/setLastReviewRequest" || recorded() >= number) << number;
            if (call.command == "user/setCookie") kept.push_back(call.getArg(1).ToString());
        };
        const auto failed = [=](GatewayCall&, const Value&) { ADD_FAILURE() << "refused: " << number; };
        const auto send = [&](const char* command, const char* name, const Value& value) {
            const CallArgs args{{"userID", account}, {name, value}};
            if (inBackground)
                gateway->callBackground(command, args, answered, failed);
            else
                gateway->call(command, args, answered, failed);
        };
        if (number % 20 == 0)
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
    int newest = 0; // recorded number
    BadLine line{std::uint64_t(testing::UnitTest::GetInstance()->random_seed()),
                 [this](const std::string& command, const std::string& body) {
                     const std::string reply = server->answer(command, body);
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
    std::vector<std::string> kept;          // cookies that the server has confirmed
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
                for (int i = line.draw(100); i > 0; i--) runFrame(); // the player reads it
            }
            starts++;
            startGame();
        } else if (isSignedIn && made < kCalls && line.draw(3) == 0) {
            for (int i = line.draw(5); i > 0 && made < kCalls; i--) makeCall(++made);
            if (line.draw(400) == 0) startServer(); // it forgets sessions and replies
        }
        quiet = gateway->pendingCount() == before ? quiet + 1 : 0;
        ASSERT_LT(quiet, kPatience) << "stuck after " << made << " calls";
    }
    EXPECT_TRUE(waiting[0].empty() && waiting[1].empty());
    EXPECT_GT(popups, 0);
    EXPECT_GT(starts, popups);
    const ObjectRef cookies = accounts.section(account, "cookies");
    for (const std::string& cookie : kept) EXPECT_TRUE(cookies->hasOwnProperty(cookie)) << cookie;
    EXPECT_GT(kept.size(), 50u);
}
