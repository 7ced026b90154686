#include "platform/device/WebRequest.h"

#include "tests/LoopbackServer.h"
#include "tests/WaitUntil.h"

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <set>
#include <thread>

using namespace device;
using namespace std::chrono_literals;
using testing::HasSubstr;

namespace {

// The main thread only waits, as one does that needs a sound at once.
template<class Request>
void waitFor(const Request& request) {
    ASSERT_TRUE(waitUntil([&] { return request.isDone(); }));
}

struct WebRequestTest : testing::Test {
    std::atomic<bool> isOver = false; // ends the handlers that keep silent
    LoopbackServer web;
};

QuenCore::Bytes bytesFrom(std::string_view text) {
    const auto view = QuenCore::bytesOf(text);
    return {view.begin(), view.end()};
}

} // namespace

TEST_F(WebRequestTest, Gets) {
    web.server.Get("/a", [](auto&, auto& response) {
        response.set_header("Set-Cookie", "a=1; path=/");
        response.set_content(std::string("h\xFFi\0", 4), "text/plain");
    });
    const WebRequest request(web.url("/a"));
    waitFor(request);
    EXPECT_EQ(request.error(), "");
    EXPECT_EQ(request.size(), 4);
    EXPECT_EQ(request.bytes(), bytesFrom({"h\xFFi\0", 4}));
    EXPECT_EQ(request.text(), std::string("h\uFFFDi\0", 6));
    EXPECT_EQ(request.progress(), 1);
    ASSERT_TRUE(request.header("SET-COOKIE"));
    EXPECT_EQ(*request.header("SET-COOKIE"), "a=1; path=/");
    EXPECT_EQ(request.header("Cookie"), nullptr);
}

TEST_F(WebRequestTest, PostsItsBodyAtOnce) {
    web.server.Post("/echo", [](const httplib::Request& request, auto& response, const httplib::ContentReader& reader) {
        std::string body;
        reader([&](const char* data, size_t size) {
            body.append(data, size);
            return true;
        });
        response.set_content(body + "|" + request.get_header_value("Cookie") + "|" +
                                 request.get_header_value("Content-Type") + "|" + request.get_header_value("Expect") +
                                 "|" + request.get_header_value("Injected"),
                             "text/plain");
    });
    const std::string large = "a=" + std::string(3'000'000, 'x');
    const WebRequest request(web.url("/echo"), bytesFrom(large), {{"Cookie", "b=2\r\nInjected: yes"}});
    const WebRequest empty(web.url("/echo"), QuenCore::Bytes());
    waitFor(request);
    waitFor(empty);
    EXPECT_TRUE(request.text() == large + "|b=2Injected: yes|application/x-www-form-urlencoded||");
    EXPECT_EQ(empty.text(), "||application/x-www-form-urlencoded||");
}

TEST_F(WebRequestTest, FollowsRedirectsToTheWebOnly) {
    web.server.Get("/moved", [](auto&, auto& response) {
        response.set_header("Old", "1");
        response.set_redirect("/here");
    });
    web.server.Get("/here", [](auto&, auto&) {}); // an empty answer
    web.server.Get("/trap", [](auto&, auto& response) { response.set_redirect("file:///etc/hostname"); });
    const WebRequest moved(web.url("/moved")), trap(web.url("/trap")), missing(web.url("/missing"));
    waitFor(moved);
    waitFor(trap);
    waitFor(missing);
    EXPECT_EQ(moved.error(), "");
    EXPECT_EQ(moved.size(), 0);
    EXPECT_EQ(moved.header("Old"), nullptr);
    EXPECT_NE(trap.error(), "");
    EXPECT_TRUE(trap.bytes().empty());
    EXPECT_THAT(missing.error(), HasSubstr("404"));
    const WebRequest refused("http://127.0.0.1:1/"), nonsense("no url");
    waitFor(refused);
    waitFor(nonsense);
    EXPECT_NE(refused.error(), "");
    EXPECT_NE(nonsense.error(), "");
}

TEST_F(WebRequestTest, ReadsLocalFiles) {
    const std::string path = testing::TempDir() + "with blank %41.txt";
    std::ofstream(path) << "local";
    const WebRequest request("file://" + path), missing("file://" + path + "x");
    waitFor(request);
    waitFor(missing);
    EXPECT_EQ(request.text(), "local");
    EXPECT_THAT(missing.error(), HasSubstr("can't open file"));
    std::filesystem::remove(path);
}

TEST_F(WebRequestTest, CountsTheTimeWithoutProgress) {
    web.server.Get("/silent", [&](auto&, auto&) {
        while (!isOver) std::this_thread::sleep_for(10ms);
    });
    web.server.Get("/slow", [&](auto&, auto& response) {
        response.set_chunked_content_provider("text/plain", [&](size_t, httplib::DataSink& sink) {
            std::this_thread::sleep_for(100ms);
            sink.write("x", 1);
            if (isOver) sink.done();
            return true;
        });
    });
    const auto slow = Transfer::start({.url = web.url("/slow"), .timeout = 2}); // first, so it takes longer than that
    const auto silent = Transfer::start({.url = web.url("/silent"), .timeout = 2});
    waitFor(*silent);
    EXPECT_FALSE(slow->isDone());
    isOver = true;
    waitFor(*slow);
    EXPECT_EQ(silent->result().error, "timed out");
    EXPECT_EQ(slow->result().error, "");
    EXPECT_GT(slow->result().size, 1);
}

TEST_F(WebRequestTest, LeavesConnectionsThatANewNetworkHasCutOff) {
    std::mutex lock;
    std::set<int> known; // by the client's port
    std::atomic<bool> isNewNetwork = false;
    web.server.set_keep_alive_max_count(100);
    web.server.Get("/", [&](const httplib::Request& request, auto&) {
        const int port = request.remote_port;
        if (isNewNetwork) {
            const bool isCutOff = known.contains(port);
            while (isCutOff && !isOver) std::this_thread::sleep_for(10ms);
            return;
        }
        const auto isAlone = [&] {
            const std::lock_guard guard(lock);
            known.insert(port);
            return known.size() < 2;
        };
        while (isAlone()) std::this_thread::sleep_for(10ms);
    });
    const WebRequest one(web.url("/")), other(web.url("/"));
    waitFor(one);
    waitFor(other);
    isNewNetwork = true;
    const auto silent = Transfer::start({.url = web.url("/"), .timeout = 2});
    waitFor(*silent);
    const auto next = Transfer::start({.url = web.url("/"), .headers = {{"Connection", "close"}}, .timeout = 2});
    waitFor(*next);
    isOver = true;
    EXPECT_EQ(silent->result().error, "timed out");
    EXPECT_EQ(next->result().error, "");
}

TEST_F(WebRequestTest, EndsWithItsOwner) {
    web.server.Get("/silent", [&](auto&, auto&) {
        while (!isOver) std::this_thread::sleep_for(10ms);
    });
    const auto begin = std::chrono::steady_clock::now();
    for (int i = 0; i < 3; i++) WebRequest request(web.url("/silent"));
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 30s) << "half of what one has until it gives up";
    isOver = true;
}
