// Stand-ins for the software kits of other companies: a social network, two that attribute installs, one that monitors
// performance. Nothing leaves the device; whoever waits is told "no" in the next frame.
#pragma once

#include "platform/device/MainThread.h"

#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace device {

using EventParameters = std::vector<std::pair<std::string, std::string>>;

class SocialNetwork {
public:
    struct Token {
        std::string userId, text;
    };
    struct LoginResult {
        bool cancelled = true;
        std::string error;
    };

    explicit SocialNetwork(MainThread mainThread) : mainThread(std::move(mainThread)) {}

    // `onCover` would tell when the network's own windows cover the game.
    void start(std::function<void()> onDone, std::function<void(bool isGameShown)> onCover);
    // The link that opened the game, now or at the first start after an install; empty when none did.
    void getAppLink(std::function<void(std::string url)> onLink);
    void fetchDeferredAppLink(std::function<void(std::string url)> onLink);

    bool isLoggedIn() const { return false; }
    std::optional<Token> currentAccessToken() const { return std::nullopt; }
    void logIn(const std::vector<std::string>& permissions, std::function<void(LoginResult)> onResult);
    void logOut() {}
    void request(const std::string& path, std::function<void(std::string error, std::string reply)> onReply);

    void logEvent(const std::string& /*name*/, const EventParameters& /*parameters*/ = {}) {}
    void logPurchase(float /*amount*/, const std::string& /*currency*/, const EventParameters& /*parameters*/) {}

private:
    const MainThread mainThread;
};

// Attribution of installs to campaigns: one kit takes named events, the other a few fixed fields.
class AttributionA {
public:
    void startSession(const std::string& /*accountKey*/, const std::string& /*secret*/) {}
    void sendEvent(const std::string& /*name*/, const EventParameters& /*parameters*/) {}
};

class AttributionB {
public:
    struct Event {
        std::string name, contentId, attribute1;
        int level = 0;
        std::optional<double> revenue;
        std::string currencyCode;
    };

    void start(const std::string& /*advertiserId*/, const std::string& /*conversionKey*/) {}
    void setPackageName(const std::string& /*name*/) {}
    void setUserId(const std::string& /*id*/) {}
    void measureSession() {}
    void measureEvent(const Event& /*event*/) {}
};

class Monitoring {
public:
    // An id for `end`, which takes any text: also one it never gave, or twice.
    std::string begin(const std::string& /*name*/) { return std::to_string(++count); }
    void end(const std::string& /*idOrName*/) {}
    void record(const std::string& /*event*/, const EventParameters& /*values*/) {}
    void setUserAttribute(const std::string& /*name*/, const std::string& /*value*/) {}

private:
    int count = 0;
};

} // namespace device
