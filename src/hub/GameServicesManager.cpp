#include "hub/GameServicesManager.h"

#include "client/Devices.h"
#include "client/MessageBridge.h"
#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Log.h"
#include "platform/engine/Preferences.h"
#include "player/UserManager.h"

namespace ZOL::GameServicesManager {

using namespace QuenCore;
namespace Preferences = engine::Preferences;

bool initialized = false, authenticated = false;
std::string playerId;
Listeners<> FriendsLoaded;

namespace {

// On this device: 1 once the game has offered to sign in, and the player's id.
constexpr const char* kGameServiceAutoLoggedInKey = "kGameServiceAutoLoggedInKey";
constexpr const char* kGameServiceLoggedInKey = "kGameServiceLoggedInKey";

DeferredPtr pendingDeferred;
int friends = 0;

DeferredPtr takePending() {
    DeferredPtr pending = std::exchange(pendingDeferred, nullptr);
    return pending && pending->isPending() ? pending : nullptr;
}

void setDisconnected() {
    Preferences::remove(kGameServiceLoggedInKey);
    playerId.clear();
    authenticated = false;
}

void onAuthentication(const Value& data) {
    Log::Info("onAuthentication - " + data.ToString());
    playerId = data.isObject() ? data.object()->get("id").ToString() : "";
    initialized = authenticated = true;
    Preferences::set(kGameServiceLoggedInKey, playerId);
    if (const DeferredPtr pending = takePending()) pending->resolve(playerId);
}

void onAuthenticationLogin(const Value&) {
    Log::Info("onAuthenticationNeed login");
    if (pendingDeferred) pendingDeferred->notify();
}

void onAuthenticationFail(const Value& data) {
    Log::Info("onAuthenticationFail - " + data.ToString());
    initialized = authenticated = false;
    if (const DeferredPtr pending = takePending()) pending->reject();
}

void onSignedOut(const Value& data) {
    Log::Info("onSignedOut - " + data.ToString());
    initialized = false;
    setDisconnected();
    if (UserManager* users = UserManager::instance()) users->disconnectGoogle();
}

void onFriendsResult(const Value& data) {
    friends = data.isArray() ? data.array()->length() : 0;
    FriendsLoaded();
}

} // namespace

void init() {
    MessageBridge::receivers("kGameServiceConnect").add(onAuthentication);
    MessageBridge::receivers("kGameServiceConnectLogin").add(onAuthenticationLogin);
    MessageBridge::receivers("kGameServiceConnectFail").add(onAuthenticationFail);
    MessageBridge::receivers("kGameServiceSignedOut").add(onSignedOut);
    MessageBridge::receivers("kGameServiceFriendsResult").add(onFriendsResult);
}

void authenticate(bool buttonPress, const DeferredPtr& d, bool authOnly) {
    const bool isAutoDue = Preferences::getInt(kGameServiceAutoLoggedInKey) == 0;
    const bool isKnown = Preferences::has(kGameServiceLoggedInKey) && !playerId.empty();
    const bool signsIn = !authOnly && (buttonPress || isKnown || isAutoDue);
    Log::WarnFormat("authenticate: True login: {0} auth", signsIn);
    pendingDeferred = d;
    initialized = true;
    ClientCore::bridge().gameServiceAuthenticate();
    if (!signsIn) return;
    ClientCore::bridge().gameServiceLogin();
    if (!buttonPress) Preferences::set(kGameServiceAutoLoggedInKey, 1);
}

void disconnect() {
    setDisconnected();
    ClientCore::bridge().gameServiceDisconnect();
}

void loadFriends() {
    if (!authenticated) return;
    Log::Info("[GameServicesManager] retrieve friends");
    ClientCore::bridge().retrieveFriends();
}

int friendCount() { return friends; }

void reportAchievementPercentage(const std::string& achievementId, float progress) {
    Log::InfoFormat("[GameServicesManager] report achievement progress {0} of: {1}", achievementId, progress);
    ClientCore::bridge().reportAchievement(achievementId, progress);
}

void reportAchievementsComplete(const std::vector<std::string>& achievementIds,
                                const std::vector<std::string>& stepList, const std::vector<int>& stepCounts) {
    std::string ids;
    for (const std::string& id : achievementIds) ids += (ids.empty() ? "" : ",") + id;
    Log::Info("[GameServicesManager] report achievement complete of: " + ids);
    ClientCore::bridge().reportAchievementsComplete(achievementIds, stepList, stepCounts);
}

void showAchievements() {
    Log::Info("[GameServicesManager] show achievements");
    ClientCore::bridge().showAchievements();
}

bool isServiceConnected() {
    Log::Info("[GameServicesManager] is game service connected");
    return ClientCore::bridge().gameServiceConnected();
}

} // namespace ZOL::GameServicesManager
