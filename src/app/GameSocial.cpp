// The social network's part in the game's start.
#include "app/Game.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "platform/engine/Clock.h"
#include "player/Social.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

namespace {

bool isGranted(const ASArray& permissions, const std::string& wanted) {
    return std::ranges::any_of(permissions, [&wanted](const Value& permission) {
        return permission.isObject() && permission.object()->get("permission") == Value(wanted);
    });
}

// A player who is signed in may have taken something back meanwhile.
void checkPermissions() {
    socialNetwork().request("me/permissions", [](const std::string& error, const std::string& reply) {
        if (!error.empty()) {
            Log::Info("error loading FB permissions - " + error);
            return;
        }
        const Value decoded = Json::decode(reply);
        const Value granted = decoded.isObject() ? decoded.object()->get("data") : Value();
        const auto isThere = [&](const std::string& wanted) {
            return granted.isArray() && isGranted(*granted.array(), wanted);
        };
        if (std::ranges::all_of(kFacebookPermissions, isThere)) return;
        Log::Info("=== reauth requested ===");
        socialNetwork().logIn(kFacebookPermissions, [](const device::SocialNetwork::LoginResult&) {});
    });
}

void onSocialNetworkReady() {
    KVR::envVars().put("facebookInit", true);
    const auto keepLink = [](const std::string& url) {
        if (!url.empty()) UserManager::facebookAppLinkUrl = url;
    };
    socialNetwork().getAppLink(keepLink);
    socialNetwork().fetchDeferredAppLink(keepLink);
    if (socialNetwork().isLoggedIn()) checkPermissions();
}

} // namespace

void Game::startSocialNetwork() {
    // Time stands still while the network's own windows cover the game.
    socialNetwork().start(onSocialNetworkReady,
                          [](bool isGameShown) { engine::Clock::setTimeScale(isGameShown ? 1 : 0); });
}

} // namespace ZOL
