#include "hub/HubScreen.h"

#include "content/ResourceManager.h"
#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "defs/ConditionScopes.h"
#include "hub/GameServicesManager.h"
#include "platform/engine/Preferences.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "ui/LocaleManager.h"
#include "ui/NotificationQueueScreen.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

SCREEN_TYPE(HubScreen);

DESCRIBE_ENUM(HubScreen::TabStates, NAME(State_Quest), NAME(State_Combat), NAME(State_Village), NAME(State_Shoot),
              NAME(State_Store), NAME(State_Unknown));
DESCRIBE_ENUM(HubScreen::TabSubState, NAME(Unknown), NAME(Shooter_Campaign), NAME(Shooter_Debug),
              NAME(Shooter_Inventory), NAME(Store_City), NAME(Store_Combat), NAME(Store_Shooter));
DESCRIBE(HubScreen::HubScreenCreateParams, FIELD(initState), FIELD(initSubState), FIELD(initData));

namespace {

struct Tab {
    const char* name; // for the log
    const char* key;  // in the tables of the common settings, and of the mode that the next start begins with
    const char* interstitial;
    const HubScreen::OpenMode* open;
};
constexpr Tab kTabs[] = {{"State_Quest", "quests", nullptr, &HubScreen::openQuests},
                         {"State_Combat", "ca", HubScreen::kCombatTabTutorial, &HubScreen::openCombat},
                         {"State_Village", "cs", HubScreen::kCityTabTutorial, &HubScreen::openVillage},
                         {"State_Shoot", "sh", HubScreen::kShootTabTutorial, &HubScreen::openShooter},
                         {"State_Store", "store", nullptr, &HubScreen::openStore},
                         {"State_Unknown", nullptr, nullptr, nullptr}};

constexpr const char* kTopHudFile = "UI/MainHud_top.swf";
// Kept as long as the hub: its tabs open these most.
constexpr const char* kPreloadedSwfs[] = {"UI/Global_Hub.swf", "UI/Global_Store.swf", "UI/QuestsScreen.swf"};

} // namespace

void HubScreen::attachMovie(const MovieClipPtr& clip) { ScreenManager::instance()->hubScreen->addChild(clip); }

void HubScreen::onMovieLoaded() {
    offerGameService();
    GameAudioManager::instance()->initVolumes();
    const auto& p = params<HubScreenCreateParams>();
    const TabStates first = p.initState == State_Unknown ? State_Combat : p.initState;
    HubButtonContainer::Callbacks callbacks;
    callbacks.preSelect = [this](int tab) { return _onTabClickLaunchTutorial(TabStates(tab)); };
    callbacks.select = [this](int tab) { _setTabState(TabStates(tab)); };
    callbacks.reselect = [](int) { HubChat::close(); };
    callbacks.locked = [this](int tab) { onLockedFeatureButtonClicked(whyLocked(kTabs[tab].key)); };
    _hubButtonContainer =
        std::make_unique<HubButtonContainer>(find("hud_bottom/hud_tabs"), first, std::move(callbacks));
    keepMovie(kTopHudFile);
    _topHud = std::make_unique<MainHudTopWrapper>(this, _movie);
    _chat = std::make_unique<HubChat>(find("hud_bottom"), [this] { _onChatClick(); });
    _setTabState(first, p.initSubState, p.initData);
    updateHubButtonLocks();
    updateCtaStateOnQuestHubButton();
    updateCtaStateOnStoreButton();
    keepMovies(kPreloadedSwfs);
}

// Once notifications have been spoken of. A player who doesn't want it isn't asked again.
void HubScreen::offerGameService() {
    namespace Preferences = engine::Preferences;
    constexpr const char* kRefused = "stopShowingGSLogin";
    if (Preferences::getInt("promptForNotifications") == 0 || Preferences::getInt(kRefused) != 0) return;
    const DeferredPtr answer = Deferred::create();
    answer->done([](const std::string& profileId) {
        UserManager::instance()->connectService(GameServicesManager::getGameServicesStr(), profileId, true);
    });
    answer->fail([] { Preferences::set(kRefused, 1); });
    GameServicesManager::authenticate(false, answer, false);
}

void HubScreen::onNavFocusAdded() { showScreen(true); }

void HubScreen::onChildDestroyed(BaseScreen& screen) {
    if (screen.isNavFocus() && !destroyed()) ScreenManager::instance()->setNavScreen(this);
}

void HubScreen::onUpdate(float dt) {
    _topHud->update(dt);
    _hubButtonContainer->update(dt);
    updateHubButtonLocks();
}

void HubScreen::onDestroy() { _topHud.reset(); }

// ---- tabs

void HubScreen::_setTabState(TabStates activeState, TabSubState activeSubState, const ObjectRef& initData) {
    if (activeState == State_Store && _hubButtonContainer->tabState() == State_Store) return;
    if (isHeavyResourceState(_curState)) _lastHeavyResourceState = _curState;
    const TabStates previous = std::exchange(_curState, activeState);
    const std::int64_t start = Date::currentTimeMillis();
    _hubButtonContainer->setTabVisually(activeState);
    if (isHeavyResourceState(activeState)) engine::Preferences::set("gameLaunch", std::string(kTabs[activeState].key));
    // Who has come here, by whatever way, isn't asked any more whether he wants to.
    if (const char* question = kTabs[activeState].interstitial) UserManager::instance()->setCookie(question);

    const bool staysInCity = activeState == State_Village && previous == State_Village && pressCityAgain(*this);
    if (activeState != State_Unknown && !staysInCity) {
        destroyChildren();
        unloadAssetsIfNeeded();
        _recreateNotificationScreen();
        addChild((*kTabs[activeState].open)({*this, previous, activeSubState, initData}));
    }
    Log::InfoFormat("Switching from {0} to {1} took: {2}", kTabs[previous].name, kTabs[activeState].name,
                    Date::currentTimeMillis() - start);
}

bool HubScreen::_trySetTabState(TabStates tab) {
    if (_hubButtonContainer->tabState() == tab) return false;
    _setTabState(tab);
    return true;
}

void HubScreen::requestTabChangeAllowInterstitial(TabStates tab) {
    if (_hubButtonContainer->tabState() != tab && !_onTabClickLaunchTutorial(tab)) _setTabState(tab);
}

bool HubScreen::_onTabClickLaunchTutorial(TabStates selection) {
    for (const auto& canSelect : std::list(onCanPreSelectTabs))
        if (canSelect && !canSelect(selection)) return true;
    const char* tutorial = kTabs[selection].interstitial;
    return tutorial && !UserManager::user->hasCookie(tutorial) && startInterstitial(tutorial);
}

void HubScreen::unloadAssetsIfNeeded() {
    const auto defs = CommonDefs::instance();
    if (!defs) return;
    const bool isOtherMode = isHeavyResourceState(_curState) && _lastHeavyResourceState != State_Unknown &&
                             _lastHeavyResourceState != _curState;
    if (defs->flushResourcesOnMainTabChange ? isOtherMode : defs->flushResourcesOnAnyTabChange)
        UiEvents::releaseAssets();
    ResourceManager::instance()->dumpResources();
}

// Most wait for the team's level.
std::string HubScreen::whyLocked(std::string_view unlockID) {
    if (const auto* unlock = CommonDefs::instance()->hubUnlocks.find(unlockID))
        for (const ConditionChecksTest& test : unlock->tests)
            if (test.scope == ConditionChecks::kScopeTeamLevel)
                return LocaleManager::text("locked_feature_level", {{"level", test.val}});
    return LocaleManager::text("locked_feature_desc");
}

void HubScreen::updateHubButtonLocks() {
    const auto defs = CommonDefs::instance();
    if (!defs) return;
    for (const TabStates tab : {State_Village, State_Combat, State_Shoot, State_Quest, State_Store}) {
        if (const auto* unlock = defs->hubUnlocks.find(kTabs[tab].key)) {
            const bool isOpen = tab == _curState || ConditionChecks::meetsRequirementsOr(unlock->tests);
            _hubButtonContainer->setButtonEnabled(tab, isOpen);
        }
        if (isHeavyResourceState(tab)) DoHubButtonCtaCheck(tab, kTabs[tab].key);
    }
}

void HubScreen::DoHubButtonCtaCheck(TabStates state, std::string_view id) {
    const auto* conditions = CommonDefs::instance()->CtaConditions.find(id);
    if (!conditions) return;
    const bool isOpen = _hubButtonContainer->isButtonEnabled(state);
    _hubButtonContainer->setButtonCTA(state, isOpen && !ConditionChecks::meetsRequirementsOr(conditions->tests));
}

void HubScreen::updateCtaStateOnQuestHubButton() {
    using Cta = Button::CtaState;
    _hubButtonContainer->button(State_Quest)->setCtaState(hasCollectableQuest() ? Cta::ANIMATED : Cta::INIT);
}

void HubScreen::updateCtaStateOnStoreButton() {
    if (_hubButtonContainer->isButtonEnabled(State_Store))
        _hubButtonContainer->setButtonCTA(State_Store, hasUnviewedSales());
}

// ---- chat and notices

void HubScreen::_recreateNotificationScreen() {
    if (NotificationQueueScreen* former = NotificationQueueScreen::getScreen()) former->destroyScreen();
    addChild(NotificationQueueScreen::factory());
}

void HubScreen::_onChatClick() {
    _hubButtonContainer->settle(); // it would take the chat away again
    for (const auto& canOpen : std::list(onCanPreSelectChat))
        if (canOpen && !canOpen()) return;
    _OpenChatScreen();
}

void HubScreen::_OpenChatScreen() {
    if (!HubChat::close()) _OpenChatScreen(HubChat::usualTab());
}

void HubScreen::_OpenChatScreen(HubChat::SocialTab tab, BaseScreen* parent) {
    const bool isOpen = HubChat::switchTo(tab);
    if (!parent) parent = ScreenManager::instance()->navScreen();
    if (!isOpen && !HubChat::open(tab, parent ? *parent : *this, *this)) return;
    _chat->calm();
    _chat->hide();
    if (!isOpen) _recreateNotificationScreen();
}

// ---- the bar

void HubScreen::setVisible(bool show) { UIUtil::setUIVisible(_movie, "hud_bottom", show); }

bool HubScreen::getVisible() const {
    const auto bar = UIUtil::findUIElem(_movie, "hud_bottom");
    return bar && bar->visible();
}

void HubScreen::setHudVisible(bool show) {
    if (HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>()) hub->setVisible(show);
}

bool HubScreen::getHudVisible() {
    const HubScreen* hub = ScreenManager::instance()->getFirstScreen<HubScreen>();
    return hub && hub->getVisible();
}

} // namespace ZOL
