// What one player notices of others who ask for more than anybody plays: how long his calls take beside them.
#include "bench/Bench.h"
#include "core/Date.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "core/Strings.h"
#include "localserver/Gateway.h"
#include "shooter/defs/ShootReplay.h"
#include "tests/localserver/Requests.h"

#include <atomic>
#include <chrono>
#include <thread>

using namespace bench;
using namespace localserver;
using namespace QuenCore;

namespace {

constexpr const char* kSecret = "2f8a7a0e-6a3d-4b7f-9c21-5d0e8a4b6f37";

// Repeats one call as a JSON list and escapes it as a form field: a count of 3 gives [c,c,c]. The
// first call is always there, so a count below 1 still gives one.
std::string calls(int count, const std::string& call) {
    std::string all = "[" + call;
    for (int i = 1; i < count; i++) all += "," + call;
    return "calls=" + Strings::escapeData(all + "]") + "&";
}

// A gateway with threads that keep it busy while the bench's own thread measures. The threads use
// the members through this, so they have to end before the members go, which the destructor sees
// to.
class Crowd {
public:
    ~Crowd() {
        // Has to come first: a thread whose answer returns then leaves both loops, in ask and in
        // add, and does not start again.
        isOver_ = true;
        gateway_.letWait(false);
        // Each join waits for the request its thread is in. A thread destroyed without it would
        // end the program.
        for (std::thread& each : threads_) each.join();
    }

    // Opens a session with an empty user and session, and returns the sender that later requests
    // need, with the ids from the first result of the reply.
    Sender signIn() {
        const ObjectRef reply =
            Json::decode(gateway_.answer("batch", loginBody("", "", 0, {"", "", kSecret}, ++time_))).as<ObjectRef>();
        const ASObject& data = *reply->get("results").array()->get(0).object()->get("data").object();
        return {data.get("userID").ToString(), data.get("sessionID").ToString(), kSecret};
    }
    void ask(const Sender& sender, const std::string& fields) {
        // The request is built once and repeated as it is, with the same time. The counter is
        // atomic, so threads that build requests at once still get different times.
        const std::string request = requestBody(fields, sender, ++time_);
        while (!isOver_ && gateway_.answer("batch", request).empty()) {
        } // a crowd: it should come again
    }
    // So many threads that ask for this without a pause.
    void add(int count, const Sender& sender, const std::string& fields) {
        // The threads hold copies of the sender and the fields, because callers pass temporaries
        // that are gone before the threads end.
        for (int i = 0; i < count; i++)
            threads_.emplace_back([this, sender, fields] {
                while (!isOver_) ask(sender, fields);
            });
    }
    // The longest of ten, in ms.
    double worst(const std::function<void()>& ask) {
        std::this_thread::sleep_for(std::chrono::seconds(1)); // until all of them are there
        // The longest counts, not the mean, because one slow call is what a player notices. A
        // call's repeats after empty answers are part of its time.
        double longest = 0;
        for (int i = 0; i < 10; i++) {
            const auto start = std::chrono::steady_clock::now();
            ask();
            const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
            longest = std::max(longest, took.count());
        }
        return longest;
    }

private:
    std::atomic<std::int64_t> time_ = Date::currentTimeMillis();
    Accounts accounts_{""};
    ContentStore content_{ZOL_SOURCE_DIR "/assets/data"};
    // Built from the two members above, so they must stay declared before it: members are made in
    // this order and destroyed in reverse.
    Gateway gateway_{accounts_, content_, kSecret};
    std::atomic<bool> isOver_ = false;
    std::vector<std::thread> threads_;
};

// A hunt, and a recording of it that says what it likes: a million medals.
std::string madeUpHunt(const std::string& user, std::size_t medalsAtOnce = 60'000) {
    // With the default, 16 frames of 60,000 medals make 960,000. With 1 at once there are 16 in
    // all.
    ZOL::ShootSeq hunt;
    hunt.userID = user;
    // The batch below starts this same campaign before it ends it with the recording.
    hunt.campaignID = "quickLaunch";
    hunt.frames.resize(16);
    for (ZOL::ShootFrame& frame : hunt.frames) frame.actions.assign(medalsAtOnce, ZOL::ShootAction_Medal{"x"});
    // The win comes after all medals, as the last action of the last frame.
    hunt.frames.back().actions.emplace_back(ZOL::ShootAction_EndResult{.didWin = true});
    // Must run after the last change to the hunt and before its buffer is read.
    hunt.encode();
    // The count of these bytes goes out as the length, while the data itself travels as Base64,
    // which is longer.
    const Bytes bytes = hunt.buffer().toArray();
    return "calls=" +
           Strings::escapeData(
               R"([{"endpoint":"shooter","method":"startShoot","params":{"campaignID":["quickLaunch"]}},)"
               R"({"endpoint":"shooter","method":"endShoot","params":{"length":[")" +
               std::to_string(bytes.size()) + R"("],"data":[")" + Util::Base64encodeToString(bytes, true, true) +
               "\"]}}]") +
           "&";
}

// The first and the last are finished fields, one with 200 calls and one with a single call. The
// city call is bare, so that each use can repeat it as often as it needs.
const std::string kReports = calls(200, R"({"endpoint":"stats","method":"count","params":{}})"),
                  kCity = R"({"endpoint":"city","method":"initUnits","params":{}})",
                  kShort = calls(1, R"({"endpoint":"user","method":"getInitialLoop","params":{}})");

} // namespace

// Each block has a crowd of its own, whose threads have ended before the next block starts.
BENCH(crowd) {
    {
        Crowd crowd;
        const Sender player = crowd.signIn();
        // The strangers send no user and no session, and all of them share this one sender.
        crowd.add(700, {"", "", kSecret}, kReports);
        for (int i = 0; i < 8; i++) crowd.add(1, crowd.signIn(), calls(1000, kCity));
        figure("a login and its first call, beside 700 strangers and 8 busy players",
               crowd.worst([&] { crowd.ask(crowd.signIn(), kShort); }), "ms", atMost(100));
        figure("10 changes of a player's city", crowd.worst([&] { crowd.ask(player, calls(10, kCity)); }), "ms",
               atMost(1000));
    }
    {
        Crowd crowd;
        const Sender player = crowd.signIn();
        std::vector<Sender> others;
        // All sign in before the first thread starts, so that the logins do not have to compete
        // with the crowd.
        for (int i = 0; i < 400; i++) others.push_back(crowd.signIn());
        for (const Sender& each : others) crowd.add(1, each, calls(10, kCity));
        figure("a call beside 400 busy accounts that somebody has made",
               crowd.worst([&] { crowd.ask(player, kShort); }), "ms", atMost(100));
    }
    {
        Crowd crowd;
        for (int i = 0; i < 4; i++) {
            const Sender sender = crowd.signIn();
            // The recording carries the id of the account that sends it.
            crowd.add(1, sender, madeUpHunt(sender.user));
        }
        const Sender player = crowd.signIn();
        figure("a call beside four made-up hunts", crowd.worst([&] { crowd.ask(player, kShort); }), "ms", atMost(50));
    }
    {
        Crowd crowd;
        for (int i = 0; i < 3; i++) crowd.signIn(); // so that the next ones count as one
        const Sender other = crowd.signIn(), player = crowd.signIn();
        // Fifteen threads share one account and one recording.
        crowd.add(15, other, madeUpHunt(other.user));
        // The player's own hunt has only 16 medals, so the time is mostly that of waiting beside
        // the large ones. Building it is timed too.
        figure("a hunt beside 15 made-up ones of a player who counts as the same",
               crowd.worst([&] { crowd.ask(player, madeUpHunt(player.user, 1)); }), "ms", atMost(50));
    }
}
