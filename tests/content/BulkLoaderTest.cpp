#include "content/LoadProxy.h"
#include "tests/LoopbackServer.h"
#include "tests/client/ManagersFixture.h"

#include <atomic>

using namespace ZOL;

TEST_F(WithManagers, AskingTwiceForAFileLoadsItOnce) {
    std::atomic<int> requests = 0;
    LoopbackServer web;
    web.server.Get("/.*", [&](const httplib::Request&, httplib::Response& reply) {
        requests++;
        reply.set_content("text", "text/plain");
    });
    const std::string url = web.url("/a.txt");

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
}

TEST_F(WithManagers, SingleItemsWaitAndAreTaken) {
    using ClientCore::BulkLoader;
    LoopbackServer web;
    web.server.Get("/.*", [](const httplib::Request& request, httplib::Response& reply) {
        reply.set_content(request.path, "text/plain");
    });
    const auto loader = BulkLoader::create("single");
    for (const char* name : {"a", "b"}) loader->add({web.url(std::string("/") + name), {.id = name}});
    EXPECT_TRUE(loader->pause("b"));
    EXPECT_FALSE(loader->pause("c"));
    loader->start();
    ASSERT_TRUE(waitFor([&] { return loader->get("a")->isLoaded(); }));
    EXPECT_EQ(loader->getProgressRatioForItems({"a", "b"}), 0.5f);
    EXPECT_FALSE(loader->getText("b"));
    EXPECT_TRUE(loader->resume("b"));
    ASSERT_TRUE(waitFor([&] { return loader->isFinished(); }));
    EXPECT_EQ(loader->getText("b", true), "/b");
    EXPECT_FALSE(loader->get("b"));
    EXPECT_EQ(loader->getProgressRatioForItems({"a", "b"}), 1);
    BulkLoader::removeAllLoaders();
}
