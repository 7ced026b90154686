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

TEST_F(WithManagers, AFailedFileHoldsNobodyUpForLong) {
    LoopbackServer web;
    web.server.Get("/good",
                   [](const httplib::Request&, httplib::Response& reply) { reply.set_content("text", "text/plain"); });
    ClientCore::Loader::maxRetriesConfig = 1;
    LoadProxy* proxy = globals->createSingleton<LoadProxy>();
    runFrame();
    std::string ended;
    for (const char* name : {"/bad", "/good", "/bad"}) {
        ended.clear();
        proxy->loadFiles({{web.url(name), {.id = name}}}, "mixed")
            ->done([&](const BulkLoaderPtr&) { ended = "loaded"; })
            ->fail([&](const BulkLoaderPtr&) { ended = "failed"; });
        EXPECT_TRUE(waitFor([&] { return !ended.empty(); })) << name;
        EXPECT_EQ(ended, std::string_view(name) == "/good" ? "loaded" : "failed");
    }
    ClientCore::Loader::maxRetriesConfig = 5;
    ClientCore::BulkLoader::removeAllLoaders();
}
