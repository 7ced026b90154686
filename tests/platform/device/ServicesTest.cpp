#include "core/Log.h"
#include "platform/device/LocalStore.h"
#include "platform/device/OutsideSdks.h"
#include "platform/device/PlatformBridge.h"
#include "tests/TempFolder.h"

#include <SDL.h>
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <cstdlib>
#include <fstream>

using namespace device;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct ServicesTest : testing::Test {
    std::vector<std::string> messages;
    std::vector<std::function<void()>> nextFrame;
    MainThread mainThread{.postMessage = [this](std::string object, std::string method,
                                                std::string text) { messages.push_back(object + "." + method + text); },
                          .call = [this](std::function<void()> function) { nextFrame.push_back(std::move(function)); }};
};

} // namespace

TEST_F(ServicesTest, WhoeverWaitsGetsOneAnswer) {
    PlatformBridge bridge(mainThread);
    bridge.gameServiceAuthenticate();
    bridge.gameServiceLogin();
    bridge.gameServiceDisconnect();
    LocalStore store(mainThread);
    store.queryProductDetails({"a"});
    store.purchaseItem("a");
    store.processPendingPurchases();
    const char* refused = R"(MessageBridge.onReceive{"event":"kGameServiceConnectFail","data":"not available"})";
    EXPECT_THAT(messages, ElementsAre(refused, refused, "InAppPurchaseManager.onProductInfoReceived[]",
                                      "InAppPurchaseManager.onFailedTransaction{}"));
}

TEST_F(ServicesTest, WhoLeavesTheGameEndsIt) {
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    PlatformBridge(mainThread).goToHome();
    EXPECT_TRUE(SDL_HasEvent(SDL_QUIT));
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

// It may stay for hours, when the game's terminal is closed and others have read all that the game has written.
TEST_F(ServicesTest, ABrowserHoldsNothingOfTheGames) {
    const TempFolder folder;
    const std::string browser = folder / "xdg-open", told = folder / "told";
    ASSERT_EQ(mkfifo(told.c_str(), 0600), 0);
    std::ofstream(browser) << R"sh(#!/bin/sh
files=$(readlink /proc/$$/fd/*)
session=$(cut -d' ' -f6 /proc/$$/stat)
echo "$1 $(readlink /proc/$$/fd/1) $(readlink /proc/$$/fd/2) $(echo "$files" | grep -c kept) $((session == $$))" >)sh"
                           << told << "\n";
    std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
    const std::ofstream kept(folder / "kept");
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder / ":" + path).c_str(), 1);
    PlatformBridge(mainThread).openUrl("https://example.org/?a=1&b=$HOME");
    setenv("PATH", path.c_str(), 1);
    std::string answer;
    std::getline(std::ifstream(told), answer);
    EXPECT_EQ(answer, "https://example.org/?a=1&b=$HOME /dev/null /dev/null 0 1");
}

TEST_F(ServicesTest, TheLogTellsThatNothingOpensAPage) {
    const TempFolder folder;
    for (const char* program : {"sh", "setsid"})
        std::filesystem::create_symlink(std::string("/usr/bin/") + program, folder / program);
    std::vector<std::string> warnings;
    QuenCore::Log::setLogger({}, [&](std::string_view text) { warnings.emplace_back(text); }, {});
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder / "").c_str(), 1);
    PlatformBridge(mainThread).openUrl("https://example.org/");
    setenv("PATH", path.c_str(), 1);
    QuenCore::Log::setLogger({}, {}, {});
    EXPECT_THAT(warnings, ElementsAre("could not start xdg-open"));
}

TEST_F(ServicesTest, TheSocialNetworkAnswersInTheNextFrame) {
    SocialNetwork network(mainThread);
    std::vector<std::string> answers;
    network.start([&] { answers.push_back("started"); }, [&](bool) { answers.push_back("covered"); });
    network.getAppLink([&](std::string url) { answers.push_back("link " + url); });
    network.logIn({"email"}, [&](auto result) { answers.push_back(result.cancelled ? "cancelled" : "in"); });
    network.request("/me", [&](std::string error, std::string) { answers.push_back(error); });
    EXPECT_THAT(answers, IsEmpty());
    for (const auto& function : nextFrame) function();
    EXPECT_THAT(answers, ElementsAre("started", "link ", "cancelled", "not signed in"));
}
