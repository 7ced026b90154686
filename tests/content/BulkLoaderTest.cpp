#include "content/LoadProxy.h"
#include "tests/client/ManagersFixture.h"

#include <httplib.h>

#include <atomic>

using namespace ZOL;

TEST_F(WithManagers, AskingTwiceForAFileLoadsItOnce) {
    std::atomic<int> requests = 0;
    httplib::Server server;
    server.Get("/.*", [&](const httplib::Request&, httplib::Response& reply) {
        requests++;
        reply.set_content("text", "text/plain");
    });
    server.set_keep_alive_max_count(1); // else stopping waits for the connections
    const std::string url = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1")) + "/a.txt";
    std::thread thread([&] { server.listen_after_bind(); });

    LoadProxy* proxy = globals->createSingleton<LoadProxy>();
    runFrame();
    int loaded = 0;
    const auto count = [&](const BulkLoaderPtr&, const ClientCore::LoadingItemPtr& item) {
        EXPECT_EQ(*item->text(), "text");
        loaded++;
    };
    for (int i = 0; i < 2; i++) proxy->load({url, {.id = "a"}})->done(count); // the second while the first runs
    EXPECT_TRUE(waitFor([&] { return loaded == 2; }));
    proxy->load({url, {.id = "a"}})->done(count); // there already
    EXPECT_EQ(loaded, 3);
    EXPECT_EQ(requests, 1);
    ClientCore::BulkLoader::removeAllLoaders();
    server.stop();
    thread.join();
}
