#include "tests/LoopbackServer.h"
#include "tests/client/ManagersFixture.h"

#include "client/CometInternal.h"
#include "client/QuilletLoader.h"
#include "client/VexoLoader.h"
#include "core/Json.h"
#include "tests/LogLines.h"
#include "tests/WaitUntil.h"

#include <atomic>

using namespace ClientCore;
using QuenCore::Util::MD5Hash;

namespace {

class LoaderTest : public WithManagers {
protected:
    LoaderTest() {
        web.server.Get("/file.jsn", [this](const httplib::Request&, httplib::Response& reply) {
            requests++;
            if (failures-- > 0)
                reply.status = 500;
            else
                reply.set_content(content, "text/plain");
        });
        web.server.Post("/echo", [](const httplib::Request& request, httplib::Response& reply) {
            reply.set_content(request.body + request.get_header_value("Cookie"), "text/plain");
        });
        FileCache::initCacheDir();
    }

    std::string url(const std::string& path = "/file.jsn") { return web.url(path); }

    // "loaded <text>" or "error", told as often as the loader tells it.
    template<class Kind>
    std::shared_ptr<Kind> watched(std::shared_ptr<Kind> loader) {
        loader->Loaded.add([this](Loader& loader) { told.push_back("loaded " + loader.asText().value_or("nothing")); });
        loader->Error.add([this](Loader&) { told.push_back("error"); });
        return loader;
    }
    void waitForEnd() {
        ASSERT_TRUE(waitFor([this] { return !told.empty(); }));
    }

    std::atomic<int> requests = 0, failures = 0;
    std::string content = R"({"a":1})";
    std::vector<std::string> told;
    LoopbackServer web; // last: it ends before what it uses
};

template<class Kind>
class EachLoader : public LoaderTest {};
using Kinds = testing::Types<VexoLoader, QuilletLoader>;
TYPED_TEST_SUITE(EachLoader, Kinds);

} // namespace

TYPED_TEST(EachLoader, FillsTheCacheAndIsAnsweredByIt) {
    for (int round = 0; round < 2; round++) {
        this->told.clear();
        const auto loader = this->watched(std::make_shared<TypeParam>());
        loader->startLoad(this->url(), {}, {}, true, MD5Hash(this->content));
        this->waitForEnd();
        EXPECT_THAT(this->told, testing::ElementsAre("loaded " + this->content));
        loader->dispose();
    }
    EXPECT_EQ(this->requests, 1);
}

TYPED_TEST(EachLoader, TriesFiveTimesInAll) {
    this->failures = 4;
    const auto loader = this->watched(std::make_shared<TypeParam>());
    loader->startLoad(this->url(), {}, {}, false);
    this->waitForEnd();
    EXPECT_THAT(this->told, testing::ElementsAre("loaded " + this->content));
    EXPECT_EQ(this->requests, 5);

    this->told.clear();
    this->failures = 100;
    loader->startLoad(this->url(), {}, {}, false);
    this->waitForEnd();
    EXPECT_THAT(this->told, testing::ElementsAre("error"));
    EXPECT_EQ(this->requests, 10);

    this->told.clear();
    loader->startLoad(this->url(), {}, {}, false);
    loader->disableRetries();
    this->waitForEnd();
    EXPECT_EQ(this->requests, 11);
}

TEST_F(LoaderTest, AServerHasSomeSecondsToComeBack) {
    failures = 4;
    const auto loader = watched(std::make_shared<QuilletLoader>());
    loader->startLoad(url(), {}, {}, false);
    waitForEnd();
    EXPECT_THAT(told, testing::ElementsAre("loaded " + content));
    EXPECT_GE(loadManager->now(), 0.5 + 1 + 2 + 4);
}

// It takes the call and says nothing: not each of many tries may take as long as a slow answer.
TEST_F(LoaderTest, AServerThatNeverAnswersIsNoticed) {
    constexpr float kSilence = 30; // s
    std::shared_ptr<device::Transfer> sent;
    int tries = 0;
    device::Transfer::carrier = [&](const std::shared_ptr<device::Transfer>& transfer) {
        sent = transfer;
        tries++;
    };
    const auto loader = watched(std::make_shared<QuilletLoader>());
    loader->timeOut = kSilence;
    loader->startLoad(url(), {}, {}, false);
    while (told.empty() && loadManager->now() < 1000) {
        if (sent) {
            loadManager->tick(kSilence);
            std::exchange(sent, nullptr)->finish({"timed out"});
        }
        runFrame();
    }
    device::Transfer::carrier = {};
    EXPECT_THAT(told, testing::ElementsAre("error"));
    EXPECT_EQ(tries, 2) << "one of them began after half a minute: until then a tunnel may have been the cause";
    EXPECT_LT(loadManager->now(), 2 * kSilence + 5);
}

TEST_F(LoaderTest, ALongDownloadOutlivesATunnel) {
    constexpr int kRefusals = 3;
    int tries = 0;
    device::Transfer::carrier = [&](const std::shared_ptr<device::Transfer>& transfer) {
        if (tries == 0) loadManager->tick(200);
        if (tries++ < kRefusals)
            transfer->finish({"no network"});
        else
            transfer->finish({"", 4, QuenCore::Bytes{'f', 'i', 'l', 'e'}});
    };
    const auto loader = watched(std::make_shared<QuilletLoader>());
    loader->startLoad(url(), {}, {}, false);
    while (told.empty() && loadManager->now() < 1000) runFrame();
    device::Transfer::carrier = {};
    EXPECT_THAT(told, testing::ElementsAre("loaded file"));
}

TYPED_TEST(EachLoader, RefusesAnotherContentThanExpected) {
    for (const bool cached : {true, false}) {
        this->told.clear();
        const auto loader = this->watched(std::make_shared<TypeParam>());
        loader->startLoad(this->url(), {}, {}, cached, MD5Hash("another"));
        this->waitForEnd();
        EXPECT_THAT(this->told, testing::ElementsAre("error"));
        EXPECT_FALSE(FileCache::hasCachedFile(this->url()));
    }
}

TYPED_TEST(EachLoader, PostsWithHeadersAndWithoutTheCache) {
    const auto loader = this->watched(std::make_shared<TypeParam>());
    loader->startLoad(this->url("/echo"), QuenCore::Bytes{'h', 'i'}, Loader::buildCookieHeader("=a"));
    this->waitForEnd();
    EXPECT_THAT(this->told, testing::ElementsAre("loaded hi=a"));
    EXPECT_FALSE(FileCache::hasCachedFile(this->url("/echo")));
}

TEST_F(LoaderTest, ALoaderMayBeDisposedByAnother) {
    const auto second = watched(std::make_shared<VexoLoader>());
    const auto first = std::make_shared<VexoLoader>();
    first->Loaded.add([&](Loader&) {
        second->dispose();
        told.clear(); // its answer may have been first
    });
    first->startLoad(url());
    second->startLoad(url());
    // Without frames: both answers are due in the next.
    ASSERT_TRUE(waitUntil([&] { return first->progress() >= 1 && second->progress() >= 1; }));
    ASSERT_TRUE(waitFor([&] { return first->isComplete(); }));
    for (int i = 0; i < 20; i++) runFrame();
    EXPECT_TRUE(told.empty());
}

TEST_F(LoaderTest, MalformedMessagesAreDropped) {
    for (const char* text : {"", "[]", "no JSON", "{}", R"({"id":"x"})", R"({"id":99})"})
        EXPECT_TRUE(loadManager->onMessage("didComplete", text)) << text;
    EXPECT_FALSE(loadManager->onMessage("unknown", "{}"));
}

TEST_F(LoaderTest, TheCacheNamesItsFilesByTheUrl) {
    const struct {
        const char* url;
        std::optional<std::string> key;
    } cases[] = {{"http://a/b/ab12.jsn", "ab12.jsn"},
                 {"http://a/b/ab12.jsn.gzip", "ab12.jsn"},
                 {"http://a/b?x", {}},
                 {"http://a/", {}},
                 {"name", {}},
                 {"http://a/..", {}}};
    for (const auto& [url, key] : cases) EXPECT_EQ(FileCache::_getCacheFileKey(url), key) << url;
}

TEST_F(LoaderTest, ManyFilesAreCheckedInTheBackground) {
    std::vector<FileEntry> files;
    for (int i = 0; i < 100; i++) {
        const std::string url = "http://a/" + std::to_string(i) + ".bin", text = "content " + std::to_string(i);
        if (i % 10 != 3) FileCache::addCachedFile(url, QuenCore::Bytes(text.begin(), text.end()));
        files.push_back({url, {.verify = i % 10 == 7 ? MD5Hash("damaged") : MD5Hash(text)}});
    }
    std::set<std::string> missing;
    FileCache::hasCachedFiles(files)->done([&](const std::vector<FileEntry>& bad) {
        for (const FileEntry& file : bad) missing.insert(file.url);
    });
    EXPECT_THROW(FileCache::hasCachedFiles(files), QuenCore::InvalidOperationError);
    ASSERT_TRUE(waitFor([&] { return !missing.empty(); }));
    EXPECT_EQ(missing.size(), 20u);
    EXPECT_TRUE(missing.contains("http://a/13.bin"));
    EXPECT_TRUE(missing.contains("http://a/17.bin"));
}

TEST_F(WithManagers, AStreamHearsOfItsOwnConnectionOnly) {
    struct Opened : CometInternal {
        explicit Opened(int id) { enter(id); }
    };
    std::string heard;
    LogLines log;
    {
        Opened one(1), two(2);
        one.onReadEvent.add(
            [&](QuenCore::ByteView bytes) { heard += "one reads " + std::string(QuenCore::textOf(bytes)) + "; "; });
        two.onDisconnectEvent.add([&](std::string_view why) {
            heard += "two ends: " + std::string(why);
            two.destroy();
        });
        loadManager->onMessage("slEvent", R"({"loader": 1, "event": "sl-data", "data": "news"})");
        CometInternal::onSLEvent(2, "sl-data", "nobody listens");
        CometInternal::onSLEvent(2, "sl-disconnect", "closed");
        CometInternal::onSLEvent(2, "sl-data", "too late");
    }
    EXPECT_EQ(heard, "one reads news; two ends: closed");
    EXPECT_THAT(log.errors, testing::ElementsAre("bad loader: 2"));
}
