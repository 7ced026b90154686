#include "app/StartUp.h"

#include "app/AccountChoiceScreen.h"
#include "app/Game.h"
#include "app/HubScreen.h"
#include "app/LoadingScreen.h"
#include "app/NotificationManager.h"
#include "app/SettingsScreen.h"
#include "battle/sim/BattleUtils.h"
#include "client/DeviceSettings.h"
#include "client/FileCache.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "content/QUENTextureManager.h"
#include "content/ResourceManager.h"
#include "core/Chance.h"
#include "core/Strings.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "defs/InventoryDefs.h"
#include "defs/RewardSet.h"
#include "defs/UnitDefs.h"
#include "net/UserManager.h"
#include "platform/engine/Files.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/physics/Physics.h"
#include "platform/movie/MovieLibrary.h"
#include "quests/TutorialManager.h"
#include "render/GameAudioManager.h"
#include "shooter/defs/ShooterArmorDefs.h"
#include "shooter/defs/ShooterDefs.h"
#include "shooter/defs/ShooterMissionDefs.h"
#include "social/FriendsManager.h"
#include "social/Profanity.h"
#include "ui/IconAnimator.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PopupManager.h"
#include "ui/PopupNotificationScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <algorithm>

namespace ZOL::StartUp {

namespace {

void connectTutorials() {
    const auto start = [](const std::string& id) { return TutorialManager::instance()->startTutorial(id, true); };
    HubScreen::startInterstitial = start;
    PopupNotificationScreen::startTutorial = start;
    UiEvents::isBackKeyBlocked = [] {
        const TutorialManager* tutorials = TutorialManager::instance();
        return tutorials && !tutorials->focusedDisplayObj.expired();
    };
    PopupManager::mayShow = [] {
        return ScreenManager::instance()->getFirstScreen<HubScreen>() && !TutorialManager::instance()->holdsPopups();
    };
}

void connectMovies() {
    movie::MovieLibrary& movies = movie::MovieLibrary::shared();
    // Movies write their keys in any case.
    movies.localise = [](const std::string& key) { return LocaleManager::text(Strings::toLower(Strings::trim(key))); };
    Shell::get().text = [](const std::string& key) { return LocaleManager::text(key); };
    movies.readPackaged = [](const std::string& uri) -> std::optional<std::string> {
        const std::string path = engine::Files::dataFolder() + "/resources/" + uri;
        if (!engine::Files::exists(path)) return std::nullopt;
        return std::string(textOf(engine::Files::read(path)));
    };
}

void connectShooterData() {
    const auto defs = std::make_shared<std::shared_ptr<ShooterDefs>>(); // its weapons have a file of their own
    LoadProxy::readers.decode["shooter"] = [defs](const ObjectRef& data) {
        *defs = std::make_shared<ShooterDefs>();
        (*defs)->setFromJSONObject(*data);
    };
    LoadProxy::readers.decode["weapons"] = [defs](const ObjectRef& data) {
        (*defs)->initWeapons(*data);
        ShooterDefs::setInstance(*defs);
        ShooterMissionDefs::instance().init((*defs)->missions);
    };
    LoadProxy::readers.decode["armor"] = [](const ObjectRef& data) {
        const auto armor = std::make_shared<ShooterArmorDefs>();
        armor->initArmor(*data);
        ShooterArmorDefs::setInstance(armor);
    };
    ShooterMissionDefs::readDownloaded = [](const std::string& path) -> std::optional<std::string> {
        const std::string url = LoadProxy::instance()->makeUrl("kUrlCDN", path);
        if (!ClientCore::FileCache::hasCachedFile(url)) return std::nullopt;
        const auto bytes = ClientCore::FileCache::getCachedFile(url);
        return bytes ? std::optional(std::string(textOf(*bytes))) : std::nullopt;
    };
    ShooterObjectiveDef::isSightBlocked = [](Vec3 from, Vec3 to) {
        const engine::Vector3 start{from.x, from.y, from.z}, way = engine::Vector3{to.x, to.y, to.z} - start;
        return way.length() > 0 && engine::Physics::hitsAnything({start, way}, way.length());
    };
}

// Who reads which part of the game data.
void connectGameData() {
    LoadProxy::readers.prepare = [](ZOLCore::DataSet& data) {
        ZOLBattle::BattleUtils::registerBattleTriggers(*data.battleDefs);
        ZOLBattle::BattleUtils::registerUnitModules(*data.unitDefs);
    };
    LoadProxy::readers.categorise = [](const ObjectRef& devices) {
        DeviceSettings::parseDeviceCategorisationInfo(*devices);
        DeviceSettings::determineCategories();
    };
    LoadProxy::readers.buildProfileSettings = DeviceSettings::buildProfileSettings;
    // The common settings come first and have what the platform changes in the textures.
    const auto textureSettings = std::make_shared<ObjectRef>();
    LoadProxy::readers.decode["common"] = [textureSettings](const ObjectRef& data) {
        NotificationManager::instance()->initLocaleNotifications(*data);
        const Value platforms = data->get("textureSettings");
        *textureSettings = platforms.isObject()
                               ? Value(platforms.object()->get(DeviceSettings::getPlatformString())).object()
                               : nullptr;
    };
    LoadProxy::readers.decode["textures"] = [textureSettings](const ObjectRef& textures) {
        QUENTextureManager::instance()->initializeTextureDefs(*textures, textureSettings->get());
    };
    LoadProxy::readers.finish["city"] = [](const ObjectRef&) { ResourceManager::instance()->handleTextureDefLoad(); };
    LoadProxy::readers.decode["inventory"] = [](const ObjectRef& data) {
        const auto defs = std::make_shared<InventoryDefs>();
        defs->setFromJSONObject(*data);
        InventoryDefs::setInstance(defs);
    };
    connectShooterData();
    LoadProxy::readers.decode["sounds"] = [](const ObjectRef& project) {
        GameAudioManager::instance()->initDefs(project);
    };
    LoadProxy::readers.decode["locales"] = [](const ObjectRef& texts) { LocaleManager::instance()->init(texts); };
    CommonDefs::listeners.profanities = [](const std::vector<std::string>& words) {
        Profanity::instance()->init(words);
    };
}

void connectSounds() {
    UiEvents::playSound = [](const std::string& name) {
        if (GameAudioManager* audio = GameAudioManager::instance()) audio->playSoundEvent(name);
    };
    UiEvents::startSound = [](const std::string& name) -> std::function<void()> {
        GameAudioManager* audio = GameAudioManager::instance();
        const SoundPlaybackNodePtr node = audio ? audio->playSoundEvent(name) : nullptr;
        if (!node) return {};
        return [node] { node->stop(); };
    };
}

void connectPlayer() {
    UserManager::hooks.onLogin.add([](const ASObject& reply, bool) {
        if (const Value& popups = reply.get("popups"); popups.isArray()) PopupDefs::instance()->init(*popups.array());
    });
    UserManager::hooks.chooseAccount = [](const ObjectRef& current, const ObjectRef& linked, const auto& onChoice) {
        ScreenManager::instance()->addScreenAtRoot(AccountChoiceScreen::factory(current, linked, onChoice));
    };
    UserData::onCurrencyChanged.add([] {
        if (NotificationManager* notifications = NotificationManager::instance())
            for (const int energy :
                 {NotificationManager::COMBAT_ENERGY_FULL, NotificationManager::SHOOTING_ENERGY_FULL})
                notifications->scheduleLocalNotification(energy, true);
    });
    // What else a reward may hold belongs to layers that aren't there yet.
    Game::applyRewardSet = [](const RewardSet& rewards) { UserManager::instance()->applyRewardSet(rewards, nullptr); };
}

void connectScreens() {
    MainHudTopWrapper::links.makeSettings = [] { return SettingsScreen::factory(); };
    MainHudTopWrapper::links.moveIcons = [](float dt) { IconAnimator::instance()->update2DIconMovement(dt); };
    ScreenManager::hubMode = []() -> std::optional<std::string> {
        const HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>();
        if (!hub) return {};
        switch (hub->currentTab()) {
        case HubScreen::State_Combat: return "ca";
        case HubScreen::State_Village: return "cs";
        case HubScreen::State_Shoot: return "sh";
        default: return "";
        }
    };
    HubChat::links.usualTab = [] {
        return UserManager::user->clanID.empty() ? HubChat::SocialTab::Local : HubChat::SocialTab::Guild;
    };
}

} // namespace

void connectLayers() {
    connectMovies();
    connectGameData();
    connectSounds();
    connectPlayer();
    connectScreens();
    connectTutorials();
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
        [](GatewayCall&, const Value&) { Shell::get().onFatalError({}); });
}

void onAllAssetsLoaded() {
    UserManager::instance()->setCookie("dldone");
    NotificationManager::instance()->cancelNotification(NotificationManager::GENERAL_DOWNLOAD_RESUME);
}

} // namespace ZOL::StartUp
