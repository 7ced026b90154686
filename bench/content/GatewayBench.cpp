// Commands that have piled up while the server was silent. They travel together: nobody may feel it.
#include "bench/Bench.h"
#include "core/Util.h"
#include "net/Gateway.h"
#include "tests/client/FakeServer.h"

#include <algorithm>

using namespace bench;
using namespace ZOL;

BENCH(gateway) {
    constexpr int kCalls = 10'000;
    const std::string result = R"({"data":{"ret":"ok","res":"ok"},"serverTime":1700000000000})";
    std::string results = result;
    for (int i = 2; i < kCalls; i++) results += ',' + result;
    int requests = 0;
    FakeServer server;
    server.answer = [&](const std::string&) { // the first command goes alone, the others follow in one batch
        return Util::StringToByteArray("{\"results\":[" + (requests++ == 0 ? result : results) + "]}");
    };

    double queuing = 1e9, longest = 1e9; // the best of some rounds: other work on the machine counts little
    for (int round = 0; round < 10; round++) {
        requests = 0;
        auto* gateway = server.startGame().createSingleton<Gateway>();
        server.runFrame();
        int answered = 0;
        const double start = now();
        for (int i = 0; i < kCalls; i++)
            gateway->call("city/moveBuilding", {{"userID", "u1"}, {"unitGUID", "b1"}, {"x", i}, {"y", 3}},
                          [&](GatewayCall&, const Value&) { answered++; });
        queuing = std::min(queuing, now() - start);

        double slowest = 0;
        for (int frame = 0; frame < 10; frame++) {
            const double begin = now();
            server.runFrame();
            slowest = std::max(slowest, now() - begin);
        }
        if (answered != kCalls) std::abort();
        longest = std::min(longest, slowest);
    }
    figure("queue 10,000 commands", queuing * 1e3, "ms", atMost(16));
    figure("longest frame with 10,000 commands", longest * 1e3, "ms", atMost(33));
}
