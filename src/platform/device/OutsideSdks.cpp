#include "platform/device/OutsideSdks.h"

namespace device {

void SocialNetwork::start(std::function<void()> onDone, std::function<void(bool)>) {
    mainThread.call(std::move(onDone));
}

void SocialNetwork::getAppLink(std::function<void(std::string)> onLink) {
    mainThread.call([onLink = std::move(onLink)] { onLink({}); });
}

void SocialNetwork::fetchDeferredAppLink(std::function<void(std::string)> onLink) { getAppLink(std::move(onLink)); }

void SocialNetwork::logIn(const std::vector<std::string>&, std::function<void(LoginResult)> onResult) {
    mainThread.call([onResult = std::move(onResult)] { onResult({.cancelled = true, .error = "not available"}); });
}

void SocialNetwork::request(const std::string&, std::function<void(std::string, std::string)> onReply) {
    mainThread.call([onReply = std::move(onReply)] { onReply("not signed in", {}); });
}

} // namespace device
