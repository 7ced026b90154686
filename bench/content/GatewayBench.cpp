// Commands that have piled up while the server was silent. They travel together: nobody may feel it.
#include "bench/Bench.h"
#include "core/Json.h"
#include "net/Gateway.h"
#include "tests/client/FakeServer.h"

#include <algorithm>

using namespace bench;
using namespace ZOL;

BENCH(gateway) {
    constexpr int kCalls = 10'000;
    FakeServer server;
    Bytes reply = Util::StringToByteArray(R"({"results":[{"data":{"ret":"ok","res":"ok"},"serverTime":1}]})");
    server.answer = [&](const std::string&) { return reply; };
    auto* gateway = server.startGame().createSingleton<Gateway>();
    server.runFrame();

    int answered = 0;
    const double start = now();
    for (int i = 0; i < kCalls; i++)
        gateway->call("city/moveBuilding", {{"userID", "u1"}, {"unitGUID", "b1"}, {"x", i}, {"y", 3}},
                      [&](GatewayCall&, const Value&) { answered++; });
    figure("queue 10,000 commands", (now() - start) * 1e3, "ms", atMost(16));

    // The first went alone; the others follow in one batch.
    std::string results;
    for (int i = 1; i < kCalls; i++) results += R"({"data":{"ret":"ok","res":"ok"},"serverTime":1700000000000},)";
    results.pop_back();
    std::vector<double> frames;
    while (answered < kCalls && frames.size() < 100) {
        if (answered == 1) reply = Util::StringToByteArray("{\"results\":[" + results + "]}");
        const double begin = now();
        server.runFrame();
        frames.push_back(now() - begin);
    }
    figure("longest frame with 10,000 commands", std::ranges::max(frames) * 1e3, "ms", atMost(33));
    if (answered != kCalls) std::abort();
}
