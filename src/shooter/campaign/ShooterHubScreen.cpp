#include "shooter/campaign/ShooterHubScreen.h"

#include "core/Log.h"
#include "hub/HubScreen.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "shooter/campaign/ShooterCampaignMapScreen.h"
#include "tutorials/model/TutorialManager.h"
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
    initHub({.loop = HubLoop::Shooter,
             .hud = {.backButton = false, .pveEnergy = true},
             .background = HubKavelBackground::kBackgroundAssetPath_SH,
             .leaderName = "name_azara",
             .headers = {{"hdr_game/txt", "s_hub_gameplay_title"},
                         {"hdr_story/txt", "s_hub_compendium_title"},
                         {"hdr_manage/txt", "s_hub_manage_title"}}});
    addShutButtons({{"btn_endless", "s_hub_guildwar"},
                    {"btn_pve", "s_hub_pve_title"},
                    {"btn_battlegrounds", "s_hub_battlegrounds_title"},
                    {"btn_quests", "s_hub_quests_title"},
                    {"btn_pvp", "s_hub_pvp_title"},
                    {"btn_story", "s_hub_story"}});
    addButton({"btn_battlemap", "s_hub_play"}, [this] { createMapScreen(); });
    _inventoryBtn = &addButton({"weapons_btn", "s_hub_inventory"},
                               [this] { createManagementScreen(HeaderTab::LongRange, nullptr); });
}

void ShooterHubScreen::onNavFocusAdded() {
    const auto defs = ShooterDefs::instance();
    GameAudioManager::instance()->continueMusic(defs->hubMusic.str(), defs->hubMusicVolume);
    ModeHubScreen::onNavFocusAdded();
    _tutorialCheckDirty = true;
    _inventoryBtn->setCtaState(GearRules::hasCtaCard() ? Button::CtaState::ON : Button::CtaState::INIT);
}

void ShooterHubScreen::onUpdate(float dt) {
    ModeHubScreen::onUpdate(dt);
    if (std::exchange(_tutorialCheckDirty, false)) triggerShooterTutorial();
}

void ShooterHubScreen::triggerShooterTutorial() {
    TutorialManager& tutorials = *TutorialManager::instance();
    if (!tutorials.isTutorialActive() || tutorials.isTutorialActive(HubScreen::kShootTabTutorial))
        tutorials.startFirst(ShooterDefs::instance()->tutorialList);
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
    openInstead(Map::factory(session.getString(Map::sPlayerPrefStringNameTrack, Map::getDefaultTrack())));
}

void ShooterHubScreen::showDebugMissionSelection() {
    openInstead(UIUtil::reflectScreenSlow("ShooterHubScreenDevelopment",
                                          "UI/ShooterHubScreenDevelopment.swf:shooterHub", true));
}

} // namespace ZOL
