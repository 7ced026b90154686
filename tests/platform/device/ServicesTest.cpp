#include "platform/device/LocalStore.h"
#include "platform/device/OutsideSdks.h"
#include "platform/device/PlatformBridge.h"

#include <gmock/gmock.h>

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
