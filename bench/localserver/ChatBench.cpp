// What a hundred games cost that all have the chat open: each asks for new messages every few seconds.
#include "bench/Bench.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Json.h"
#include "core/Strings.h"
#include "localserver/Channels.h"
#include "localserver/Gateway.h"
#include "tests/localserver/Requests.h"

using namespace bench;
using namespace localserver;
using namespace QuenCore;

namespace {

// The gateway is built with this value and each request is made with it, so the two must stay the
// same.
constexpr const char* kSecret = "2f8a7a0e-6a3d-4b7f-9c21-5d0e8a4b6f37";
constexpr const char* kChannel = "local_en";

} // namespace

BENCH(chat) {
    Accounts accounts("");
    ContentStore content(ZOL_SOURCE_DIR "/assets/data");
    Gateway gateway(accounts, content, kSecret);
    // Goes up by one before each request, so no two carry the same time.
    std::int64_t time = Date::currentTimeMillis();

    std::vector<Sender> clients;
    for (int i = 0; i < 100; i++) {
        // Signs in without a user or a session. The reply names both under the data of its first
        // result, and later requests are made with them.
        const ObjectRef reply =
            Json::decode(gateway.answer("batch", loginBody("", "", 0, {"", "", kSecret}, ++time))).as<ObjectRef>();
        const ASObject& data = *reply->get("results").array()->get(0).object()->get("data").object();
        clients.push_back({data.get("userID").ToString(), data.get("sessionID").ToString(), kSecret});
    }
    Channels channels(accounts.database());
    std::int64_t newest = 0;
    for (int i = 0; i < 1000; i++)
        newest = channels.post(kChannel, {.id = Util::newGuid(), .user = "ada", .name = "Ada", .text = "Good evening"});

    // Lives outside the lambda so that the polls go round the clients: the first and the 101st
    // poll come from client 0.
    std::size_t next = 0;
    const auto poll = [&] {
        const Sender& client = clients[next++ % clients.size()];
        // Asks from one below what the last post returned, so that the newest message still counts
        // as new: after 5000 it sends 4999.
        const std::string calls = R"([{"endpoint":"chat","method":"getChatMessages","params":{"userID":[")" +
                                  client.user + R"("],"channel":[")" + kChannel + R"("],"lastTime":[")" +
                                  std::to_string(newest - 1) + R"("]}}])";
        return gateway.answer("batch", requestBody("calls=" + Strings::escapeData(calls) + "&", client, ++time));
    };
    // One run is a single request, so this is the time for one game and not for all hundred.
    const auto [asked] = seconds(poll);
    figure("a hundred games ask for one new message, each", asked * 1e3, "ms", atMost(1));
}
