#include "app/StartUp.h"

#include "app/LoadingScreen.h"
#include "app/joints/Joints.h"
#include "battle/view/NavPath.h"
#include "client/DebugOptions.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "content/ResourceManager.h"
#include "core/Chance.h"
#include "defs/CommonDefs.h"
#include "defs/TutorialInterests.h"
#include "hub/HubScreen.h"
#include "hub/NotificationManager.h"
#include "platform/engine/Preferences.h"
#include "platform/skeletal/SkeletonAnimation.h"
#include "player/LeaderboardManager.h"
#include "player/UserManager.h"
#include "render/Components.h"
#include "shooter/play/ShooterScreen.h"
#include "social/ChatManager.h"
#include "social/ClanManager.h"
#include "social/FriendsManager.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL::StartUp {

// The types of components that models name. They come first: what nobody knows yet is left out of a loaded model.
void registerComponents() {
    skeletal::registerComponents();
    registerRenderComponents();
    engine::ComponentType::add<NavPath>();
}

void connectLayers() {
    registerComponents();
    Joints::fillWorld();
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
constexpr const char* kIntro = "global_intro";

void closeLoadingScreen() {
    if (LoadingScreen* loading = ScreenManager::instance()->getFirstScreen<LoadingScreen>()) loading->destroyScreen();
}

// The one that has started the game over comes first.
void goOnWithTutorials(const std::string& next = "") {
    TutorialManager& tutorials = *TutorialManager::instance();
    tutorials.startOnBootTutorial();
    if (!next.empty()) tutorials.queueActiveTutorial(next);
    TutorialManager::sendInterest(TutorialInterests::kLoginFinished, nullptr);
}

void openHub(const std::string& loop) {
    struct Mode {
        const char *name, *intro;
        HubScreen::TabStates tab;
    };
    constexpr Mode kModes[] = {{"ca", HubScreen::kCombatTabTutorial, HubScreen::State_Combat},
                               {"cs", HubScreen::kCityTabTutorial, HubScreen::State_Village},
                               {"sh", HubScreen::kShootTabTutorial, HubScreen::State_Shoot}};
    const Mode* mode = std::ranges::find(kModes, loop, &Mode::name);
    if (mode == std::end(kModes)) mode = kModes;

    closeLoadingScreen();
    engine::Preferences::set(kGameLaunch, std::string(mode->name));
    UserManager::instance()->setCookie(mode->intro);
    goOnWithTutorials(mode->intro);

    ScreenManager& screens = *ScreenManager::instance();
    const bool isElsewhere = std::exchange(UserManager::instance()->launchParams.overrideScreenLaunch, false);
    if (isElsewhere || screens.getFirstScreen<HubScreen>()) return;
    screens.addScreenAtRoot(UIUtil::createScreen<HubScreen>("UI/MainHud.swf:MainScreen", true,
                                                            HubScreen::HubScreenCreateParams{.initState = mode->tab}));
}

// The one that the player was in last. For a new one the server chooses.
void openFirstMode() {
    const std::string last = engine::Preferences::getText(kGameLaunch);
    if (!last.empty()) {
        openHub(last);
        return;
    }
    const std::string& link = UserManager::facebookAppLinkUrl;
    Gateway::instance()->callAsUser(
        "user/getInitialLoop", {{"facebookCallbackUrl", link.empty() ? Value() : Value(link)}},
        [](GatewayCall&, const Value& reply) {
            const Value loop = reply.isObject() ? reply.object()->get("loop") : Value();
            openHub(loop.isText() ? loop.ToString() : Chance::shared().real() < 0.5f ? "ca" : "sh");
            LeaderboardManager::instance()->getLeaderboardEntries();
        },
        [](GatewayCall&, const Value&) { Shell::onFatalError({}); });
}

// A mission that a tutorial has asked for before the game started over.
void openMission(const std::string& mission) {
    closeLoadingScreen();
    ShooterScreen::Params params;
    params.campaignDef = std::make_shared<const ShooterCampaignDef>("quickLaunch", Text(mission), Text());
    ScreenManager::instance()->addScreenAtRoot(
        UIUtil::createScreen<ShooterScreen>("UI/ShooterScreen.swf:ShooterScreen", true, params));
    goOnWithTutorials();
}

void startAccount() {
    UserManager::instance()->postInit();
    const Value& places = UserManager::user->serverObj->get("leaderboards");
    LeaderboardManager::instance()->init(places.isArray() ? places.as<ArrayRef>() : nullptr);
    if (const Value& friends = UserManager::user->serverObj->get("friends"); friends.isArray())
        FriendsManager::instance()->setFriendInfo(*friends.array());
    ZolCore::Clan::ClanManager::instance()->initLogin(*UserManager::user->serverObj);
    ChatManager::instance()->init(UserManager::user->serverObj->get("channels"));
    NotificationManager::instance()->scheduleAllLocalNotifications(true);
    UserManager::setLanguage(UserManager::getLanguage());
}

} // namespace

void onDataDecoded() {
    if (CommonDefs::instance()->registerForNotificationsOnLoad || engine::Preferences::getInt("promptForNotifications"))
        NotificationManager::instance()->registerRemoteNotifications();
}

void openFirstScreen() {
    ResourceManager::instance()->handleTextureDefLoad();
    startAccount();
    DebugOptions::setDebugOption(DebugOptions::kTutorialEnabled, true);
    UserManager::LaunchParams& launch = UserManager::instance()->launchParams;
    if (std::exchange(launch.overrideScreenLaunch, false)) {
        closeLoadingScreen(); // whoever has asked for it opens his own
        goOnWithTutorials();
        return;
    }
    if (const std::string mission = std::exchange(launch.launchMissionID, ""); !mission.empty()) {
        openMission(mission);
        return;
    }
    // The introduction comes first. Its end is told at once when there is none to run.
    TutorialManager& tutorials = *TutorialManager::instance();
    const auto key = std::make_shared<Listeners<const std::string&>::Key>();
    *key = tutorials.onTutorialFinish.add([key](const std::string& id) {
        if (id != kIntro) return;
        TutorialManager::instance()->onTutorialFinish.remove(*key);
        openFirstMode();
    });
    tutorials.startTutorial(kIntro, true);
}

void onAllAssetsLoaded() {
    UserManager::instance()->setCookie("dldone");
    NotificationManager::instance()->cancelNotification(NotificationManager::GENERAL_DOWNLOAD_RESUME);
    // Behind the introduction this is the second load, for which it has opened the screen again.
    if (LoadProxy::instance()->isContentPackDownloaded("FTUE")) closeLoadingScreen();
}

} // namespace ZOL::StartUp
