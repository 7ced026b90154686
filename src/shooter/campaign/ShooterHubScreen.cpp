#include "shooter/campaign/ShooterHubScreen.h"

#include "client/DebugOptions.h"
#include "client/Devices.h"
#include "core/Log.h"
#include "missions/SpendingEvent.h"
#include "net/UserManager.h"
#include "quests/TutorialManager.h"
#include "render/GameAudioManager.h"
#include "shooter/campaign/ShooterCampaignMapScreen.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PopupDefs.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ShooterHubScreen);
DESCRIBE(ShooterHubScreen::Params, FIELD(opens), FIELD(data));

ScreenPtr ShooterHubScreen::factory(std::string opens, ObjectRef data) {
    Params params;
    params.opens = std::move(opens);
    params.data = std::move(data);
    return UIUtil::createScreen<ShooterHubScreen>("UI/Global_Hub.swf:HubScreen_SH", true, std::move(params));
}

void ShooterHubScreen::onAdded() {
    const Params& start = params<Params>();
    if (start.opens == "map") createMapScreen();
    if (start.opens == "gear") createManagementScreen(HeaderTab::LongRange, start.data.get());
    if (start.opens == "debug") showDebugMissionSelection();
}

void ShooterHubScreen::onMovieLoaded() {
    keepMovie("UI/ComponentsCards_shared.swf");
    UIUtil::setUIVisible(_movie, "debug_button", false);
    _updateSpendingEvent = announceSpendingEvent(find("btn_specialoffer"), HubLoop::Shooter);
    _backgroundAsset = HubKavelBackground::factory(HubKavelBackground::kBackgroundAssetPath_SH);
    if (const auto hero = _movie->child<movie::MovieClip>("char")) {
        hero->mouseEnabled = hero->mouseChildren = false;
        UIUtil::setUIText(hero, "txt", LocaleManager::text("name_azara"));
    }
    addButtons();
}

void ShooterHubScreen::addButtons() {
    struct Title {
        const char *path, *label;
    };
    for (const auto& [path, label] :
         {Title{"hdr_game/txt", "s_hub_gameplay_title"}, Title{"hdr_story/txt", "s_hub_compendium_title"},
          Title{"hdr_manage/txt", "s_hub_manage_title"}})
        UIUtil::setUIText(_movie, std::string("buttons/") + path, LocaleManager::text(label));

    const MovieClipPtr parent = find("buttons");
    const auto add = [&](const char* name, const char* label, UIUtil::Click click, UIUtil::Click clickDisabled = {}) {
        _buttons.push_back(
            UIUtil::createButton(parent, name, LocaleManager::text(label), std::move(click), std::move(clickDisabled)));
        return _buttons.back().get();
    };
    for (const auto& [name, label] :
         {Title{"btn_endless", "s_hub_guildwar"}, Title{"btn_pve", "s_hub_pve_title"},
          Title{"btn_battlegrounds", "s_hub_battlegrounds_title"}, Title{"btn_quests", "s_hub_quests_title"},
          Title{"btn_pvp", "s_hub_pvp_title"}, Title{"btn_story", "s_hub_story"}})
        add(name, label, {}, [this] { onLockedFeatureButtonClicked(); })->setEnabled(false);
    add("btn_battlemap", "s_hub_play", [this] { createMapScreen(); });
    _inventoryBtn =
        add("weapons_btn", "s_hub_inventory", [this] { createManagementScreen(HeaderTab::LongRange, nullptr); });
}

// ---- where it leads

void ShooterHubScreen::createManagementScreen(HeaderTab tab, const ASObject* initData) {
    if (initData && initData->hasOwnProperty("HeaderTab")) {
        const Value& wanted = initData->get("HeaderTab");
        const auto parsed = wanted.isText() ? enumOf(tab).findAny(wanted.ToString(), false) : std::nullopt;
        if (parsed)
            tab = HeaderTab(*parsed);
        else
            Log::Warn("parse enum threw on attempt to createManagementScreen: " + wanted.ToString());
    }
    const auto gear = ShooterManagementScreen::factory(tab);
    addChild(gear);
    const Value bookmark = initData ? initData->get("initData") : Value();
    gear->dealScreenCreationBookmark(bookmark.isObject() ? bookmark.object() : nullptr);
}

void ShooterHubScreen::createMapScreen() {
    using Map = ShooterCampaignMapScreen;
    const ClientSession& session = UserManager::user->clientSession;
    addChild(Map::factory(session.getString(Map::sPlayerPrefStringNameTrack, Map::getDefaultTrack())));
    setShowScreen(false);
}

void ShooterHubScreen::showDebugMissionSelection() {
    const ScreenPtr missions =
        UIUtil::reflectScreenSlow("ShooterHubScreenDevelopment", "UI/ShooterHubScreenDevelopment.swf:shooterHub", true);
    if (!missions) return;
    addChild(missions);
    setShowScreen(false);
}

// ---- life

void ShooterHubScreen::setShowScreen(bool show) {
    showScreen(show);
    if (_backgroundAsset) _backgroundAsset->SetVisible(show);
}

void ShooterHubScreen::onNavFocusAdded() {
    setShowScreen(true);
    MainHudTopWrapper::show(*this, HubLoop::Shooter, {.backButton = false, .pveEnergy = true});
    const auto defs = ShooterDefs::instance();
    GameAudioManager& audio = *GameAudioManager::instance();
    if (audio.CurrentMusicTrackID() != defs->hubMusic.str())
        audio.playMusic(defs->hubMusic.str(), defs->hubMusicVolume);
    _tutorialCheckDirty = true;
    _inventoryBtn->setCtaState(GearRules::hasCtaCard() ? Button::CtaState::ON : Button::CtaState::INIT);
    PopupDefs::instance()->enqueueUnseenPopups();
}

void ShooterHubScreen::onChildDestroyed(BaseScreen& screen) {
    if (screen.isNavFocus() && !destroyed()) ScreenManager::instance()->setNavScreen(this);
}

void ShooterHubScreen::onUpdate(float) {
    if (_updateSpendingEvent) _updateSpendingEvent();
    if (std::exchange(_tutorialCheckDirty, false)) triggerShooterTutorial();
}

void ShooterHubScreen::triggerShooterTutorial() {
    TutorialManager& tutorials = *TutorialManager::instance();
    if (!DebugOptions::getDebugOption(DebugOptions::kTutorialEnabled, false) ||
        (tutorials.isTutorialActive() && !tutorials.isTutorialActive("shooting_interstitial")))
        return;
    tutorials.startFirst(ShooterDefs::instance()->tutorialList);
}

void ShooterHubScreen::onBackPressed() {
    UIUtil::ConfirmationPanelFormated(this, "Exit", "confirm_exit_message", [] { ClientCore::bridge().goToHome(); });
}

void ShooterHubScreen::onDestroy() {
    GameAudioManager::instance()->stopMusic();
    _updateSpendingEvent = {};
    _backgroundAsset.reset();
}

} // namespace ZOL
