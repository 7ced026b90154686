/*
 * Builds the map of the campaign: which chapter and mode it starts with, which missions it lists
 * and whether each is won, open or locked. That state is worked out from the player's
 * battleMissionData and the battle defs each time it is asked for, so nothing here keeps a copy of
 * it. The chapter and mode he picks are kept in the client session by onChapterChosen and
 * onModeChosen; onMovieLoaded reads them back and drops them when they lead to a road without an
 * open or won mission. For developers, a button marks the current mission as won, both on the
 * server and here.
 */
#include "battle/campaign/CombatCampaignMapScreen.h"

#include "battle/campaign/CombatHubScreen.h"
#include "client/DebugOptions.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/MissionRoad.h"
#include "defs/RewardContext.h"
#include "net/ServerClock.h"
#include "platform/engine/Preferences.h"
#include "player/BattleCards.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(CombatCampaignMapScreen);

using Type = ZOLCore::BattleCampaignDef::MissionType;

ScreenPtr CombatCampaignMapScreen::factory(std::string trackParam, Mode modeParam) {
    return UIUtil::createScreen<CombatCampaignMapScreen>(
        std::string(kswfPath) + "MissionScreen", true,
        CombatCampaignMapScreenCreationParams{.track = std::move(trackParam), .mode = modeParam});
}

// ---- what is open

bool CombatCampaignMapScreen::isCompleted(const Def* def) {
    return def && ZOL::isCompleted(*def, UserManager::user->battleMissionData);
}

bool CombatCampaignMapScreen::isUnlocked(const Def* def) {
    return def && isOpen(*def, UserManager::user->battleMissionData, DataDefs::battles());
}

// Won is asked before open, so a mission that is both counts as COMPLETE.
CombatCampaignMapScreen::IconState CombatCampaignMapScreen::_getMissionState(const Def& def) {
    return isCompleted(&def) ? IconState::COMPLETE : isUnlocked(&def) ? IconState::OPEN : IconState::LOCKED;
}

// Takes the first open road mission in the order of battleCampaignsMap, whatever its track or
// difficulty. Quest missions that aren't on the road don't count. When the road holds only won and
// locked missions the result is null too.
const CombatCampaignMapScreen::Def* CombatCampaignMapScreen::nextMission() {
    for (const auto& [id, def] : DataDefs::battles().battleCampaignsMap) {
        if (def && isOnRoad(*def) && _getMissionState(*def) == IconState::OPEN) return def.get();
    }
    return nullptr;
}

// ELITE stands for HARD and any other mode for EASY. A def of another difficulty matches neither,
// so roadMissions and questMissions leave it out.
CombatCampaignMapScreen::Def::Difficulty CombatCampaignMapScreen::Currentdifficulty(Mode mode) {
    return mode == Mode::ELITE ? Def::Difficulty::HARD : Def::Difficulty::EASY;
}

// ---- the screen

void CombatCampaignMapScreen::onMovieLoaded() {
    // Without a choice of his own, or when he can't do anything there, the player sees where it goes on, and the last
    // chapter when all is won.
    const auto& chapters = DataDefs::battles().battleTracksMap;
    // The fallback when no mission is open: with five chapters this is index 4.
    int chapter = int(chapters.size()) - 1;
    // The mode given to the factory counts only when no mission is open and the session holds no
    // mode; otherwise one of those two replaces it.
    Mode mode = params<CombatCampaignMapScreenCreationParams>().mode;
    if (const Def* next = nextMission()) {
        // The place of the track among the chapters is the index the map works with, so the track
        // of a road mission has to be in battleTracksMap.
        chapter = int(std::ranges::find(chapters, next->missionTrack, &ZOLCore::MissionMapInfo::id) - chapters.begin());
        mode = next->difficulty == Def::Difficulty::HARD ? Mode::ELITE : Mode::NORMAL;
    }
    const ClientSession& session = UserManager::user->clientSession;
    // What the session doesn't hold falls back to the values found above, so the test below then
    // checks those instead of a choice.
    const int chosen = session.getInt(kPlayerPrefIntTrackIndex, chapter);
    const Mode chosenMode = Mode(session.getInt(kPlayerPrefIntNameMode, int(mode)));
    // The range is tested first because a stored index may not fit the chapters, which are indexed
    // right after. One mission that isn't locked is enough. If chapter 2 was left in ELITE and all
    // its road missions there are locked, the choice is forgotten and the map starts at the next
    // open mission.
    const bool isOpen = chosen >= 0 && chosen < int(chapters.size()) &&
                        std::ranges::any_of(roadMissions(chapters[std::size_t(chosen)].id, chosenMode),
                                            [](const Mission& mission) { return mission.state != IconState::LOCKED; });
    if (!isOpen) forgetChoices();
    initMap({.modelPrefix = "MapCommon/CA_",
             .leader = "vantoricon_ca",
             .otherLeader = "vantoricon_sh",
             .leaderName = "name_foster_locke",
             .comingSoon = "mission_coming_soon_ca",
             .chapterBlocked = "combat_chapter_blocked_",
             .landmarks = DataDefs::battles().mapLandmarks},
            chapters, isOpen ? chosen : chapter, isOpen ? chosenMode : mode);
    _skipButton = UIUtil::createButton(_movie, "skip_mission_btn", LocaleManager::text("combat_skip_mission"),
                                       [this] { _onSkipButton(); });
    updateSkipButton();
    TutorialManager::instance()->startFirst(DataDefs::battles().tutorialList);
}

// Asked again on each update, so a changed preference shows without leaving the screen.
void CombatCampaignMapScreen::onUpdate(float dt) {
    updateSkipButton();
    CampaignMapScreen::onUpdate(dt);
}

void CombatCampaignMapScreen::onNavFocusAdded() {
    playCombatHubMusic();
    MainHudTopWrapper::show(*this, HubLoop::CombatArmy, {.pveEnergy = true});
}

void CombatCampaignMapScreen::onChapterChosen(int index) {
    UserManager::user->clientSession.setInt(kPlayerPrefIntTrackIndex, index);
}

// Stored twice: the mode for this screen, and the difficulty for CombatHubScreen::createMapScreen,
// which reads that key to pick the mode it passes on.
void CombatCampaignMapScreen::onModeChosen(Mode mode) {
    UserManager::user->clientSession.setInt(kPlayerPrefIntNameMode, int(mode));
    UserManager::user->clientSession.setInt(kPlayerPrefStringNameDifficulty, int(Currentdifficulty(mode)));
}

// ---- its missions

CampaignMapScreen::Missions CombatCampaignMapScreen::roadMissions(const Text& chapter, Mode mode) {
    Missions missions;
    for (const auto& [id, def] : DataDefs::battles().battleCampaignsMap) {
        if (def && isOnRoad(*def) && def->missionTrack == chapter && def->difficulty == Currentdifficulty(mode))
            missions.push_back(missionOf(*def));
    }
    return missions;
}

CampaignMapScreen::Missions CombatCampaignMapScreen::questMissions(const Text& chapter, Mode mode) {
    Missions missions;
    for (const auto& [id, def] : DataDefs::battles().battleCampaignsMap) {
        // The same chapter and difficulty as for the road, but only quest missions that have an
        // icon.
        if (!def || !def->hasMapIcon || def->missionTrack != chapter || def->difficulty != Currentdifficulty(mode) ||
            def->mapMissionType != Type::QUEST_MISSION)
            continue;
        // Without a quest to ask about, nobody could tell whether the mission belongs on the map,
        // so it is logged and left out.
        if (def->questPrereq.isNull())
            Log::Error("Quest Campaign Def " + def->id + " does not have a campaign prereq. Skipping...");
        else if (isQuestOpen(def->questPrereq.str()))
            missions.push_back(missionOf(*def));
    }
    return missions;
}

// ---- for developers: the mission that comes next counts as won

void CombatCampaignMapScreen::updateSkipButton() {
    _skipButton->setVisible(DebugOptions::isForDevelopers() && engine::Preferences::getInt("forceShowSkipButton") >= 1);
}

void CombatCampaignMapScreen::_onSkipButton() {
    const auto mission = DataDefs::battles().battleCampaignsMap[currentMission()];
    if (!mission) return;
    _debugUnlockCombatArmyMission(*mission);
    updateSkipButton();
    TutorialManager::instance()->destroyActiveTutorial();
    ScreenManager::instance()->setNavScreen(this);
}

void CombatCampaignMapScreen::_debugUnlockCombatArmyMission(const Def& mission) {
    User& user = *UserManager::user;
    // A copy, since the reply comes later: the rewards are then applied with the deck that was
    // sent, even if the player has changed his deck meanwhile.
    const BattleCards::Deck cards = user.battleCards->getDeckCards(user.battleCards->getCurrentDeckID());
    const ArrayRef deck = ASArray::make();
    for (const auto& card : cards) deck->push(card->id.encodeObj());
    const auto onReply = [cards](GatewayCall&, const Value& reply) {
        const ASObject* answer = reply.isObject() ? reply.object() : nullptr;
        // A reply that isn't an object ends here as well, and the whole reply is logged. An "ok"
        // without a list of rewards is no error; there is just nothing to apply.
        if (!answer || answer->get("res") != Value("ok")) return Log::Error("Skip Error: " + Json::encode(reply));
        if (!answer->get("rewards").isArray()) return;
        RewardContext context;
        context.cards = cards;
        for (const Value& reward : *answer->get("rewards").array())
            if (reward.isObject())
                UserManager::instance()->applyRewardSummary(RewardSummary(reward.object()), &context);
    };
    Gateway::instance()->callAsUser("debug/debugCombatSetProgress", {{"campaignID", mission.id}, {"deck", deck}},
                                    onReply);
    // Done without waiting for the reply, which only brings the rewards. It has to come before
    // _updateMissions, so that the missions are read with the new progress.
    skipMission(mission.id, ServerClock::getOffsetNowSecs(), user.battleMissionData, DataDefs::battles());
    _updateMissions();
}

} // namespace ZOL
