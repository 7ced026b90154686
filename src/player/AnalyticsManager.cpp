#include "player/AnalyticsManager.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "core/NumberText.h"
#include "core/Strings.h"
#include "player/Social.h"
#include "player/UserManager.h"

namespace ZOL {

bool SDKSettings::checkIfSDKEnabled(const char* setting) {
    const Value& value = KVR::envVars().get(setting);
    if (value.isText()) return Strings::equalIgnoringCase(value.text(), "true");
    return !value.isNull() && !value.isObject() && !value.isArray() && Convert::toBool(value);
}

namespace AnalyticsManager {

namespace {

using device::EventParameters;

device::AttributionA attributionA;
device::AttributionB attributionB;
bool SDKsInitialized = false; // once in this process

std::string userId() { return UserManager::user ? UserManager::user->userID() : ""; }
std::string reportedUser() { return userId().empty() ? "[none]" : userId(); }

// A value of the build's configuration.
std::string configured(const char* key) {
    const Value& value = KVR::envVars().get(std::string("build_") + key);
    return value.isText() ? std::string(value.text()) : "";
}

// The other kits are told whatever happens to this one.
template<class Call>
void tellSocialNetwork(const std::string& event, const Call& call) {
    try {
        call(socialNetwork());
    } catch (const Error&) {
        Log::Info("failed to send fb event: " + event);
    }
}

void sendFacebookEvent(const std::string& eventName, const EventParameters& data) {
    tellSocialNetwork(eventName, [&](device::SocialNetwork& network) { network.logEvent(eventName, data); });
}

void SetupMarketingSDKs(bool install) {
    if (std::exchange(SDKsInitialized, true)) return;
    if (SDKSettings::checkIfSDKEnabled(SDKSettings::kAttributionAEnabled) && install)
        attributionA.sendEvent("GameLaunch",
                               {{"user", userId()}, {"gameEnv", KVR::envVars().get("kEnvironment").ToString()}});
    if (SDKSettings::checkIfSDKEnabled(SDKSettings::kAttributionBEnabled)) {
        attributionB.start(configured("attribution_advertiser"), configured("attribution_conversion_key"));
        attributionB.setPackageName(configured("package"));
        attributionB.setUserId(userId());
        attributionB.measureSession();
    }
}

} // namespace

void sendEvent(const std::string& eventName, const ObjectRef& paramData) {
    if (Gateway* gateway = Gateway::instance())
        gateway->callBackground("logger/logAnalytics", {{"userID", reportedUser()},
                                                        {"tableName", eventName},
                                                        {"eventParams", paramData ? paramData : ASObject::make()}});
}

void onUserIDLoad(bool install) { SetupMarketingSDKs(install); }

void RestartSession() {
    if (SDKsInitialized) attributionA.startSession(configured("attribution_account"), configured("attribution_secret"));
}

void sendTutorialComplete(const std::string& loop) {
    const std::string user = reportedUser();
    sendFacebookEvent("fb_mobile_tutorial_completion", {{"fb_content_id", loop}, {"fb_success", "1"}});
    attributionA.sendEvent("Tutorial Complete", {{"userId", user}, {"loop", loop}});
    attributionB.measureEvent({.name = "tutorial_complete", .contentId = loop, .attribute1 = user});
}

void sendLevelComplete(std::int32_t level) {
    const std::string user = reportedUser(), number = std::to_string(level);
    sendFacebookEvent("fb_mobile_level_achieved", {{"fb_level", number}});
    attributionA.sendEvent("Level Complete", {{"userId", user}, {"level", number}});
    attributionB.measureEvent(
        {.name = "Level Complete " + number, .contentId = "Level " + number, .attribute1 = user, .level = level});
}

void sendRevenue(const std::string& id, float amount, const std::string& currency) {
    const std::string user = reportedUser();
    tellSocialNetwork("revenue", [&](device::SocialNetwork& network) {
        network.logPurchase(amount, currency, {{"pack_id", id}});
    });
    attributionA.sendEvent(
        "Revenue",
        {{"userId", user}, {"contentId", id}, {"amount", NumberText::general(amount)}, {"currency", currency}});
    attributionB.measureEvent(
        {.name = "Revenue", .contentId = id, .attribute1 = user, .revenue = amount, .currencyCode = currency});
}

} // namespace AnalyticsManager
} // namespace ZOL
