#include "store/screens/StoreScreen.h"

#include "client/Devices.h"
#include "core/EnumTable.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "hub/HubScreen.h"
#include "platform/movie/MovieLibrary.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(StoreScreen);
DESCRIBE(StoreScreen::StoreScreenCreationParams, FIELD(activeLoop), FIELD(fromBottomHud), FIELD(scrollToGroup));

using Loop = HubLoop;

namespace {

struct Tab {
    Loop loop;
    const char *label, *text, *name;
    HubScreen::TabStates hubTab;
};
constexpr Tab kTabs[] = {
    {Loop::CombatArmy, "ca", "ca_store_combat_", "tab_battle_on", HubScreen::State_Combat},
    {Loop::Shooter, "sh", "sh_store_shooting_", "tab_hunt_on", HubScreen::State_Shoot},
    {Loop::City, "cs", "cs_store_city_", "tab_build_on", HubScreen::State_Village},
};

const Tab* tabFor(Loop loop) {
    const auto* found = std::ranges::find(kTabs, loop, &Tab::loop);
    return found == std::end(kTabs) ? nullptr : found;
}

HubScreen* hub() { return ScreenManager::instance()->getFirstScreen<HubScreen>(); }

} // namespace

std::shared_ptr<StoreScreen> StoreScreen::factory(Loop activeLoop, const std::string& scrollToGroup,
                                                  bool fromBottomHud) {
    return UIUtil::createScreen<StoreScreen>("UI/Global_Store.swf:Global_Store", true,
                                             Params{{}, activeLoop, fromBottomHud, scrollToGroup});
}

void StoreScreen::onMovieLoaded() {
    constexpr const char* kMovies[] = {"UI/ComponentsCards_shared.swf", "UI/Components_CA_CardImages_shared.swf",
                                       "UI/ComponentsGlobal.swf", "UI/Components_Global_Store.swf"};
    keepMovies(kMovies);
    _music.emplace(kStoreMusicTrack, kStoreMusicVolume);
    if (!MainHudTopWrapper::instance()) {
        keepMovie("UI/MainHud_top.swf");
        _ownBar = std::make_unique<MainHudTopWrapper>(this, _movie);
    }
    rewardToolTip = std::make_unique<RewardToolTip>(*this);
    _scrollArea = std::make_unique<ScrollAreaMultiPool>(find("scrollarea"), ScrollArea::Direction::VERTICAL,
                                                        ScrollListLayout{.endPadding = 300, .itemsPerFile = 3});
    registerItems();
    for (std::size_t i = 0; i < _tabButtons.size(); i++) {
        const auto open = [this, i] { setActiveTab(kTabs[i].loop); }; // a locked one tells why
        _tabButtons[i] = UIUtil::createButton(_movie, "header_main/preset_buttons/preset_" + std::to_string(i),
                                              LocaleManager::text(kTabs[i].name), open, open);
    }
    updateStoreTabLocks();
    coverWindows(); // before a locked tab says why
    setActiveTab(params<Params>().activeLoop);
    scrollToGroup(params<Params>().scrollToGroup, true);

    if (const MovieClipPtr anchor = find("anchor_purchase")) {
        _receiptPopup = std::make_shared<movie::MovieClip>("UI/Global_Store.swf:Popup_Purchase");
        _receiptPopup->setVisible(false);
        anchor->addChild(_receiptPopup);
    }
    if (hub()) hub()->_setTabVisually(HubScreen::State_Store);
    _onChange = UserManager::user->store->onChanged.add([this] { _isStale = true; });
}

void StoreScreen::coverWindows() {
    const MovieClipPtr& windows = ScreenManager::instance()->modalScreens;
    for (int i = 0; i < windows->childCount(); i++) {
        const auto window = windows->childAt(i);
        if (!window->visible()) continue;
        window->setVisible(false);
        _covered.push_back(window);
    }
}

// ---- tabs

Button& StoreScreen::tabOf(Loop loop) { return *_tabButtons[std::size_t(tabFor(loop) - kTabs)]; }

void StoreScreen::updateStoreTabLocks() {
    for (const Tab& tab : kTabs) tabOf(tab.loop).setEnabled(StoreInfoUtil::IsUnlocked(tab.loop));
}

void StoreScreen::setActiveTab(Loop loop) {
    if (loop == Loop::Meta) {
        if (_activeTab != Loop::Invalid) return;
        loop = Loop::CombatArmy;
    }
    if (tabFor(loop) && !tabOf(loop).enabled()) return tellLocked(loop);
    for (const Tab& tab : kTabs) tabOf(tab.loop).setSelected(tab.loop == loop);
    const bool isOther = loop != std::exchange(_activeTab, loop);
    updateDots();
    if (!isOther) return;
    if (MainHudTopWrapper* bar = MainHudTopWrapper::instance(); bar && isNavFocus()) bar->setLoop(loop);
    if (const MovieClipPtr roof = find("header_main/gfx"); roof && tabFor(loop)) roof->gotoAndStop(tabFor(loop)->label);
    _generateStoreSections();
    SetStoreTopHeader();
}

void StoreScreen::updateDots() {
    StoreInfoUtil::SetViewedStoreSales(_activeTab);
    if (hub()) hub()->updateCtaStateOnStoreButton();
    for (const Tab& tab : kTabs)
        tabOf(tab.loop).setCtaState(StoreInfoUtil::CheckIfUnviewedStoreSales(tab.loop) ? Button::CtaState::ON
                                                                                       : Button::CtaState::OFF);
}

void StoreScreen::tellLocked(Loop loop) {
    const auto leave = whileAlive(this, [this, loop](unsigned) {
        HubScreen* parent = dynamic_cast<HubScreen*>(getParent());
        if (parent) return parent->_setTabState(tabFor(loop)->hubTab);
        onBackPressed();
    });
    // Who has another tab open stays there.
    PopupScreen::showMessage(LocaleManager::text("store_tab_locked_header"),
                             HubScreen::whyLocked(StoreInfoUtil::unlockID(loop)),
                             _activeTab == Loop::Invalid ? PopupScreen::Response(leave) : PopupScreen::Response(),
                             PopupScreen::kShowOKButton | PopupScreen::kShowCancelButton);
}

std::string StoreScreen::_loopSpecificHeader(std::string_view postFix) const {
    const Tab* tab = tabFor(_activeTab);
    if (!tab) Log::Error("undefiend tab: " + enumOf(_activeTab).nameOf(_activeTab));
    return LocaleManager::text(tab ? tab->text + std::string(postFix) : "undefined_store_header");
}

void StoreScreen::SetStoreTopHeader() {
    UIUtil::setUIText(_movie, "header_main/deck_header_text/battle_deck_text", _loopSpecificHeader("store_header"));
}

std::string StoreScreen::analyticsLoopStr() const {
    const Tab* tab = tabFor(_activeTab);
    return tab ? tab->label : "general";
}

// ---- life

void StoreScreen::onUpdate(float dt) {
    if (_ownBar) _ownBar->update(dt);
    rewardToolTip->update(dt);
    for (auto& [key, countdown] : _countdowns) _isStale |= !updateCountdown(countdown);
    if (std::exchange(_isStale, false)) {
        _refreshStoreSections();
        updateDots();
    }
    const CurrencySet money = UserManager::user->currency.getStaticCurrencySet();
    if (!CurrencySet::equals(std::exchange(_money, money), money)) _scrollArea->refreshAllItems();
    _scrollArea->onUpdate(dt);
    if ((_untilTabLocks -= dt) <= 0) {
        _untilTabLocks = 1;
        updateStoreTabLocks();
    }
}

void StoreScreen::onLateUpdate(float) { rewardToolTip->lateUpdate(); }

void StoreScreen::onNavFocusAdded() {
    MainHudTopWrapper::show(
        *this, _activeTab,
        {.backButton = !params<Params>().fromBottomHud, .avatar = false, .mode = MainHudTopWrapper::Mode::SUB_MED});
    _music->goOn();
    showScreen(true);
}

void StoreScreen::onBackPressed() {
    if (params<Params>().fromBottomHud) {
        UIUtil::ConfirmationPanelFormated(this, "Exit", "confirm_exit_message",
                                          [] { ClientCore::bridge().goToHome(); });
        return;
    }
    const auto alive = shared_from_this();
    destroyScreen();
    onClosed();
}

void StoreScreen::onDestroy() {
    if (hub()) hub()->_setTabVisually(hub()->currentTab());
    UserManager::user->store->onChanged.remove(_onChange);
    for (const auto& covered : _covered)
        if (const auto window = covered.lock()) window->setVisible(true);
    rewardToolTip.reset();
    for (const std::string& file : _swfsToLoad) movie::MovieLibrary::shared().unload(file);
    _music.reset();
}

} // namespace ZOL
