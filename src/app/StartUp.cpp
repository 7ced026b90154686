#include "app/StartUp.h"

#include "app/HubScreen.h"
#include "app/LoadingScreen.h"
#include "app/NotificationManager.h"
#include "app/joints/Joints.h"
#include "client/Shell.h"
#include "core/Chance.h"
#include "defs/CommonDefs.h"
#include "net/LeaderboardManager.h"
#include "net/UserManager.h"
#include "platform/engine/Preferences.h"
#include "social/FriendsManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL::StartUp {

void connectLayers() {
    Joints::fillWorld(); // first: models lack the components that nobody knows when they are loaded
    Joints::fillContent();
    Joints::fillPlayer();
    Joints::fillScreens();
    Joints::fillSounds();
    Joints::fillTutorials();
    Joints::fillCards();
    Joints::fillCity();
    Joints::fillShooter();
    Joints::fillStore();
    Joints::fillQuests();
    Joints::fillSocial();
}

namespace {

constexpr const char* kGameLaunch = "gameLaunch"; // the mode that the player was in last

void openHub(const std::string& loop) {
    struct Mode {
        const char *name, *cookie;
        HubScreen::TabStates tab;
    };
    constexpr Mode kModes[] = {{"ca", "combat_interstitial", HubScreen::State_Combat},
                               {"cs", "city_interstitial", HubScreen::State_Village},
                               {"sh", "shooting_interstitial", HubScreen::State_Shoot}};
    const Mode* mode = std::ranges::find(kModes, loop, &Mode::name);
    if (mode == std::end(kModes)) mode = kModes;
    engine::Preferences::set(kGameLaunch, std::string(mode->name));
    UserManager::instance()->setCookie(mode->cookie);

    ScreenManager& screens = *ScreenManager::instance();
    if (LoadingScreen* loading = screens.getFirstScreen<LoadingScreen>()) loading->destroyScreen();
    const auto params = std::make_shared<HubScreen::HubScreenCreateParams>();
    params->initState = mode->tab;
    screens.addScreenAtRoot(UIUtil::createScreen<HubScreen>("UI/MainHud.swf:MainScreen", true, params));
}

} // namespace

void openFirstScreen() {
    UserManager& users = *UserManager::instance();
    users.postInit();
    const Value& places = UserManager::user->serverObj->get("leaderboards");
    LeaderboardManager::instance()->init(places.isArray() ? places.as<ArrayRef>() : nullptr);
    if (const Value& friends = UserManager::user->serverObj->get("friends"); friends.isArray())
        FriendsManager::instance()->setFriendInfo(*friends.array());
    NotificationManager& notifications = *NotificationManager::instance();
    if (CommonDefs::instance()->registerForNotificationsOnLoad || engine::Preferences::getInt("promptForNotifications"))
        notifications.registerRemoteNotifications();
    notifications.scheduleAllLocalNotifications(true);
    UserManager::setLanguage(UserManager::getLanguage());

    const std::string last = engine::Preferences::getText(kGameLaunch);
    if (!last.empty()) {
        openHub(last);
        return;
    }
    // The server chooses what a new player begins with.
    const std::string& link = UserManager::facebookAppLinkUrl;
    Gateway::instance()->call(
        "user/getInitialLoop",
        {{"userID", UserManager::user->userID()}, {"facebookCallbackUrl", link.empty() ? Value() : Value(link)}},
        [](GatewayCall&, const Value& reply) {
            const Value loop = reply.isObject() ? reply.object()->get("loop") : Value();
            openHub(loop.isText() ? loop.ToString() : Chance::shared().real() < 0.5f ? "ca" : "sh");
        },
        [](GatewayCall&, const Value&) { Shell::onFatalError({}); });
}

void onAllAssetsLoaded() {
    UserManager::instance()->setCookie("dldone");
    NotificationManager::instance()->cancelNotification(NotificationManager::GENERAL_DOWNLOAD_RESUME);
}

} // namespace ZOL::StartUp
