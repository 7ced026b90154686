#include "platform/device/Downloader.h"

#include "core/Pack.h"
#include "platform/engine/Files.h"
#include "tests/LoopbackServer.h"
#include "tests/TempFolder.h"
#include "tests/WaitUntil.h"

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>

using namespace device;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Collects what the services post, as the engine's queue would.
class Messages {
public:
    MainThread mainThread() {
        return {.postMessage =
                    [this](std::string object, std::string method, std::string text) {
                        EXPECT_EQ(object, Downloader::kReceiver);
                        std::lock_guard guard(lock);
                        all.push_back(method + " " + text);
                    },
                .call = {}};
    }

    // The first `count` messages, as soon as they are there.
    std::vector<std::string> wait(size_t count) {
        const auto there = [this] {
            std::lock_guard guard(lock);
            return all;
        };
        EXPECT_TRUE(waitUntil([&] { return there().size() >= count; }));
        return there();
    }

private:
    std::mutex lock;
    std::vector<std::string> all;
};

struct DownloaderTest : testing::Test {
    std::atomic<bool> isOver = false; // ends the handlers that keep silent
    LoopbackServer web;
    Messages messages;
    Downloader downloader{messages.mainThread()};
    const TempFolder folder;

    static std::string idIn(int id) { return "{\"id\":" + std::to_string(id); }

    std::string fileText(const std::string& name) const { return engine::Files::readText(folder / name); }
    std::vector<std::string> files() const { return engine::Files::list(folder / ""); }
};

} // namespace

TEST_F(DownloaderTest, AnswersWithMessages) {
    web.server.Get("/a", [](auto&, auto& response) { response.set_content("content", "text/plain"); });
    const int first = downloader.createInternalLoader({.url = web.url("/a")});
    EXPECT_THAT(messages.wait(2),
                ElementsAre("didReceiveResponse " + idIn(first) + "}", "didComplete " + idIn(first) + ",\"size\":7}"));
    ASSERT_TRUE(downloader.getInternalLoaderBytes(first));
    EXPECT_EQ(QuenCore::textOf(*downloader.getInternalLoaderBytes(first)), "content");

    const int failing = downloader.createInternalLoader({.url = web.url("/missing")});
    EXPECT_GT(failing, first);
    EXPECT_THAT(messages.wait(3)[2], HasSubstr("didReceiveError " + idIn(failing) + ",\"error\":\""));
    EXPECT_EQ(downloader.getInternalLoaderBytes(failing), nullptr);
    EXPECT_EQ(downloader.getInternalLoaderBytes(999), nullptr);
    downloader.createInternalLoader({.url = "file:///etc/hostname"});
    EXPECT_THAT(messages.wait(4)[3], HasSubstr("didReceiveError")) << "a server names the URLs";
    downloader.destroyInternalLoader(first);
    downloader.destroyInternalLoader(first);
    EXPECT_EQ(downloader.getInternalLoaderBytes(first), nullptr);
}

TEST_F(DownloaderTest, WritesWholeFilesOnly) {
    const QuenCore::Bytes packed = QuenCore::Util::deflateGZIP(QuenCore::bytesOf(std::string(100000, 'a')));
    web.server.Get("/a.jsn.gzip", [&](auto&, auto& response) {
        response.set_content((const char*)packed.data(), packed.size(), "text/plain");
    });
    web.server.Get("/plain.gzip", [](auto&, auto& response) { response.set_content("p", "text/plain"); });
    web.server.Get("/cut.gzip", [&](auto&, auto& response) {
        response.set_content((const char*)packed.data(), packed.size() / 2, "text/plain");
    });
    const auto fetch = [&](const std::string& path, const std::string& file, size_t count) {
        downloader.createInternalLoader({.url = web.url(path), .cachePath = folder / file, .serializeOnly = true});
        return messages.wait(count).back();
    };
    EXPECT_THAT(fetch("/a.jsn.gzip", "a.jsn", 2), HasSubstr("\"size\":100000}"));
    EXPECT_EQ(fileText("a.jsn"), std::string(100000, 'a'));
    EXPECT_THAT(fetch("/plain.gzip", "plain", 4), HasSubstr("\"size\":1}"));
    EXPECT_EQ(fileText("plain"), "p");
    EXPECT_THAT(fetch("/cut.gzip", "cut", 6), HasSubstr("ends too early"));
    EXPECT_THAT(fetch("/missing", "missing", 7), HasSubstr("didReceiveError"));
    EXPECT_THAT(fetch("/plain.gzip", "plain/below a file", 8), HasSubstr("can't write"));
    EXPECT_THAT(files(), testing::UnorderedElementsAre("a.jsn", "plain"));
}

TEST_F(DownloaderTest, RunsAsManyAtATimeAsAllowed) {
    std::mutex lock; // for the next three
    int running = 0, most = 0;
    std::vector<std::string> order;
    std::condition_variable another;
    web.server.Get("/(.*)", [&](const httplib::Request& request, auto&) {
        std::unique_lock guard(lock);
        most = std::max(most, ++running);
        order.push_back(request.matches[1]);
        another.notify_all();
        another.wait_for(guard, 1min, [&] { return most >= 2; }); // however late the second one comes
        guard.unlock();
        std::this_thread::sleep_for(20ms); // a third one would come meanwhile
        guard.lock();
        running--;
    });
    downloader.setLoaderThreadCounts(2, 1);
    for (const char* name : {"1", "2", "3", "4", "5", "6"})
        downloader.createInternalLoader({.url = web.url(std::string("/") + name)});
    messages.wait(12);
    {
        const std::lock_guard guard(lock);
        EXPECT_EQ(most, 2);
        order.clear();
    }

    for (const char* name : {"1", "2", "3", "4"}) {
        downloader.createInternalLoader({.url = web.url(std::string("/") + name), .background = true});
    }
    messages.wait(20);
    EXPECT_THAT(order, ElementsAre("1", "2", "3", "4"));
    downloader.setLoaderThreadCounts(4, 1);
}

TEST_F(DownloaderTest, IsSilentAboutWhatWasDestroyed) {
    web.server.Get("/slow", [&](auto&, auto&) {
        while (!isOver) std::this_thread::sleep_for(1ms);
    });
    web.server.Get("/a", [](auto&, auto&) {});
    const int destroyed = downloader.createInternalLoader({.url = web.url("/slow"), .cachePath = folder / "slow"});
    downloader.destroyInternalLoader(destroyed);
    isOver = true;
    const int next = downloader.createInternalLoader({.url = web.url("/a")});
    EXPECT_THAT(messages.wait(2), testing::Each(HasSubstr(idIn(next))));
    EXPECT_THAT(files(), IsEmpty());
}
