#include "battle/campaign/CombatHubScreen.h"

#include "battle/campaign/CombatCampaignMapScreen.h"
#include "client/Devices.h"
#include "defs/BattleDefs.h"
#include "missions/SpendingEvent.h"
#include "net/UserManager.h"
#include "render/GameAudioManager.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PopupDefs.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CombatHubScreen);
DESCRIBE(CombatHubScreen::Params, FIELD(opens));

namespace {

constexpr const char* kCards = "UI/ComponentsCards_shared.swf";

} // namespace

void playCombatHubMusic() {
    GameAudioManager& audio = *GameAudioManager::instance();
    if (audio.CurrentMusicTrackID() != CombatHubScreen::kHubMusic)
        audio.playMusic(CombatHubScreen::kHubMusic, CombatHubScreen::kHubMusicVolume);
}

ScreenPtr CombatHubScreen::factory(const ASObject* params) {
    return UIUtil::reflectScreenSlow("CombatHubScreen", "UI/Global_Hub.swf:HubScreen_CA", true, params);
}

void CombatHubScreen::onAdded() {
    const std::string& opens = params<Params>().opens;
    if (opens == "campaign") createMapScreen();
    if (opens == "rivals") createPvpHub();
    if (opens == "debug") _onDebugButton();
}

void CombatHubScreen::onMovieLoaded() {
    keepMovie(kCards);
    _backgroundAsset = HubKavelBackground::factory(HubKavelBackground::kBackgroundAssetPath_CA);
    _updateSpendingEvent = announceSpendingEvent(find("btn_specialoffer"), HubLoop::CombatArmy);
    UIUtil::setUIVisible(_movie, "debug_button", false);
    if (const MovieClipPtr hero = find("char")) {
        hero->mouseEnabled = hero->mouseChildren = false;
        UIUtil::setUIText(hero, "txt", LocaleManager::text("name_foster_locke"));
    }
    addButtons();
}

void CombatHubScreen::onUpdate(float) {
    if (_updateSpendingEvent) _updateSpendingEvent();
}

void CombatHubScreen::addButtons() {
    struct Title {
        const char *path, *label;
    };
    for (const auto& [path, label] :
         {Title{"hdr_game/txt", "combat_hub_gameplay_title"}, Title{"hdr_story/txt", "combat_hub_compendium_title"},
          Title{"hdr_manage/txt", "combat_hub_manage_title"}})
        UIUtil::setUIText(_movie, std::string("buttons/") + path, LocaleManager::text(label));

    const MovieClipPtr parent = find("buttons");
    const auto add = [&](const char* name, const char* label, UIUtil::Click click, UIUtil::Click clickDisabled = {}) {
        _buttons.push_back(
            UIUtil::createButton(parent, name, LocaleManager::text(label), std::move(click), std::move(clickDisabled)));
        return _buttons.back().get();
    };
    for (const auto& [name, label] : {Title{"btn_endless", "combat_guildwar_btn"}, Title{"btn_pve", "combat_pve_btn"},
                                      Title{"btn_battlegrounds", "combat_hub_battlegrounds_title"},
                                      Title{"btn_quests", "combat_quests_btn"}, Title{"btn_story", "combat_story_btn"}})
        add(name, label, {}, [this] { onLockedFeatureButtonClicked(); })->setEnabled(false);
    add("btn_pvp", "combat_hub_pvp_title", [this] {
        createPvpHub();
    })->setEnabled(DataDefs::data()->battleDefs->pvpEnabled);
    add("btn_battlemap", "combat_map_button", [this] { createMapScreen(); });
    _deckButton = add("manage_btn", "combat_manage_deck", [this] { onManageDeckButton(); });
}

// ---- where it leads

ScreenPtr CombatHubScreen::createMapScreen() {
    using Map = CombatCampaignMapScreen;
    constexpr int kHard = 2;
    const bool isElite = UserManager::user->clientSession.getInt(Map::kPlayerPrefStringNameDifficulty, 0) == kHard;
    const ScreenPtr map = Map::factory("chapter_0", isElite ? Map::Mode::ELITE : Map::Mode::NORMAL);
    addChild(map);
    setShowScreen(false);
    return map;
}

ScreenPtr CombatHubScreen::createPvpHub() {
    const ScreenPtr rivals = makePvpHub();
    if (rivals) addChild(rivals);
    return rivals;
}

void CombatHubScreen::onManageDeckButton() {
    destroyChildren();
    const ScreenPtr decks =
        UIUtil::reflectScreenSlow("CardDeckScreen", "UI/Global_DeckManagement.swf:Global_DeckManagement", true);
    addChild(decks);
    setShowScreen(false);
}

void CombatHubScreen::_onDebugButton() {
    const ScreenPtr battles =
        UIUtil::reflectScreenSlow("MissionSelectScreen", "UI/MissionSelectScreen.swf:MissionSelectScreen", true);
    if (!battles) return;
    addChild(battles);
    setShowScreen(false);
}

// ---- life

void CombatHubScreen::setShowScreen(bool show) {
    showScreen(show);
    if (_backgroundAsset) _backgroundAsset->SetVisible(show);
}

void CombatHubScreen::onNavFocusAdded() {
    playCombatHubMusic();
    setShowScreen(true);
    MainHudTopWrapper::show(*this, HubLoop::CombatArmy, {.backButton = false, .pveEnergy = true, .pvpEnergy = true});
    using Cta = Button::CtaState;
    _deckButton->setCtaState(CardClipUtil::hasCtaStateCard() ? Cta::ANIMATED : Cta::INIT);
    PopupDefs::instance()->enqueueUnseenPopups();
}

void CombatHubScreen::onChildDestroyed(BaseScreen& screen) {
    if (screen.isNavFocus() && !destroyed()) ScreenManager::instance()->setNavScreen(this);
}

void CombatHubScreen::onBackPressed() {
    UIUtil::ConfirmationPanelFormated(this, "Exit", "confirm_exit_message", [] { ClientCore::bridge().goToHome(); });
}

void CombatHubScreen::onDestroy() {
    GameAudioManager::instance()->stopMusic();
    _backgroundAsset.reset();
}

} // namespace ZOL
