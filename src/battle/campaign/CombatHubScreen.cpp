/*
 * The front screen of the card battles, which wires each button to the screen it leads to. The
 * same methods serve a tap and the "opens" parameter, with which onAdded goes straight on. The
 * map, the decks and the developers' list open in place of this screen, while the rivals are added
 * on top of it as a child.
 */
#include "battle/campaign/CombatHubScreen.h"

#include "battle/campaign/CombatCampaignMapScreen.h"
#include "defs/BattleDefs.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(CombatHubScreen);
DESCRIBE(CombatHubScreen::Params, FIELD(opens));

void playCombatHubMusic() {
    GameAudioManager::instance()->continueMusic(CombatHubScreen::kHubMusic, CombatHubScreen::kHubMusicVolume);
}

ScreenPtr CombatHubScreen::factory(const ASObject* params) {
    return UIUtil::reflectScreenSlow("CombatHubScreen", "UI/Global_Hub.swf:HubScreen_CA", true, params);
}

// A value other than these three leaves the player on the front screen.
void CombatHubScreen::onAdded() {
    const std::string& opens = params<Params>().opens;
    if (opens == "campaign") createMapScreen();
    if (opens == "rivals") createPvpHub();
    if (opens == "debug") _onDebugButton();
}

void CombatHubScreen::onMovieLoaded() {
    initHub({.loop = HubLoop::CombatArmy,
             .hud = {.backButton = false, .pveEnergy = true, .pvpEnergy = true},
             .background = HubKavelBackground::kBackgroundAssetPath_CA,
             .leaderName = "name_foster_locke",
             .headers = {{"hdr_game/txt", "combat_hub_gameplay_title"},
                         {"hdr_story/txt", "combat_hub_compendium_title"},
                         {"hdr_manage/txt", "combat_hub_manage_title"}}});
    addShutButtons({{"btn_endless", "combat_guildwar_btn"},
                    {"btn_pve", "combat_pve_btn"},
                    {"btn_battlegrounds", "combat_hub_battlegrounds_title"},
                    {"btn_quests", "combat_quests_btn"},
                    {"btn_story", "combat_story_btn"}});
    // The button is there even when pvp is off, but it can't be pressed then.
    addButton({"btn_pvp", "combat_hub_pvp_title"}, [this] {
        createPvpHub();
    }).setEnabled(DataDefs::data()->battleDefs->pvpEnabled);
    addButton({"btn_battlemap", "combat_map_button"}, [this] { createMapScreen(); });
    // Kept for onNavFocusAdded, which uses it without a test, so the movie has to be loaded before
    // the screen gets the focus.
    _deckButton = &addButton({"manage_btn", "combat_manage_deck"}, [this] { onManageDeckButton(); });
}

void CombatHubScreen::onNavFocusAdded() {
    playCombatHubMusic();
    ModeHubScreen::onNavFocusAdded();
    using Cta = Button::CtaState;
    // Chosen again each time the focus returns, as the cards may have changed on another screen.
    _deckButton->setCtaState(CardClipUtil::hasCtaStateCard() ? Cta::ANIMATED : Cta::INIT);
}

// ---- where it leads

ScreenPtr CombatHubScreen::createMapScreen() {
    using Map = CombatCampaignMapScreen;
    // The place of HARD in the difficulties, as the map's onModeChosen stores it.
    constexpr int kHard = 2;
    // With nothing stored this reads 0 and passes NORMAL. That is only a suggestion: the map
    // prefers the mode of the next open mission.
    const bool isElite = UserManager::user->clientSession.getInt(Map::kPlayerPrefStringNameDifficulty, 0) == kHard;
    const ScreenPtr map = Map::factory("chapter_0", isElite ? Map::Mode::ELITE : Map::Mode::NORMAL);
    openInstead(map);
    return map;
}

ScreenPtr CombatHubScreen::createPvpHub() {
    // Null means there are no events now; then nothing is added and the caller gets null.
    const ScreenPtr rivals = makePvpHub();
    if (rivals) addChild(rivals);
    return rivals;
}

void CombatHubScreen::onManageDeckButton() {
    // Clears what was put on top of the hub, such as the rivals, before the decks take its place.
    destroyChildren();
    openInstead(
        UIUtil::reflectScreenSlow("CardDeckScreen", "UI/Global_DeckManagement.swf:Global_DeckManagement", true));
}

void CombatHubScreen::_onDebugButton() {
    openInstead(
        UIUtil::reflectScreenSlow("MissionSelectScreen", "UI/MissionSelectScreen.swf:MissionSelectScreen", true));
}

} // namespace ZOL
