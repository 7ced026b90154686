#include "battle/campaign/CombatCampaignMapScreen.h"

#include "battle/campaign/CombatHubScreen.h"
#include "cards/model/BattleCards.h"
#include "client/DebugOptions.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/RewardContext.h"
#include "net/UserManager.h"
#include "platform/engine/Preferences.h"
#include "quests/TutorialManager.h"
#include "rules/BattleMissionData.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RewardCard.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(CombatCampaignMapScreen);

using Type = ZOLCore::BattleCampaignDef::MissionType;
using movie::MovieClip;

namespace {

const ZOLCore::BattleDefs& defs() { return *DataDefs::data()->battleDefs; }

constexpr int kLocatorsPerEliteMission = 3; // few of them share the long road

} // namespace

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
    return def && isOpen(*def, UserManager::user->battleMissionData, defs());
}

CombatCampaignMapScreen::IconState CombatCampaignMapScreen::_getMissionState(const Def& def) {
    return isCompleted(&def) ? IconState::COMPLETE : isUnlocked(&def) ? IconState::OPEN : IconState::LOCKED;
}

const CombatCampaignMapScreen::Def* CombatCampaignMapScreen::nextMission() {
    for (const auto& [id, def] : defs().battleCampaignsMap) {
        if (!def || !def->hasMapIcon || _getMissionState(*def) != IconState::OPEN) continue;
        if (def->mapMissionType == Type::STORY || def->mapMissionType == Type::COMBAT_BOSS ||
            def->mapMissionType == Type::COMBAT_SIDE)
            return def.get();
    }
    return nullptr;
}

CombatCampaignMapScreen::Def::Difficulty CombatCampaignMapScreen::Currentdifficulty(Mode mode) {
    return mode == Mode::ELITE ? Def::Difficulty::HARD : Def::Difficulty::EASY;
}

bool CombatCampaignMapScreen::compareModeToDifficulty(Def::Difficulty difficulty) const {
    return _trackMode < Mode::Count && difficulty == Currentdifficulty(_trackMode);
}

// ---- the screen

void CombatCampaignMapScreen::onMovieLoaded() {
    RewardCard::LoadResources(*_swfResourceLoader);
    _tMap = defs().battleTracksMap;
    if (_tMap.empty()) {
        Log::Warn("zero tracks for combat map!");
        _tMap.emplace_back();
    }
    // Without a choice of his own the player sees where it goes on, and the last chapter when all is won.
    int track = int(_tMap.size()) - 1;
    Mode mode = params<CombatCampaignMapScreenCreationParams>().mode;
    if (const Def* next = nextMission()) {
        track = int(std::ranges::find(_tMap, next->missionTrack, &ZOLCore::MissionMapInfo::id) - _tMap.begin());
        mode = next->difficulty == Def::Difficulty::HARD ? Mode::ELITE : Mode::NORMAL;
    }
    const ClientSession& session = UserManager::user->clientSession;
    _tIndx = std::size_t(std::clamp(session.getInt(kPlayerPrefIntTrackIndex, track), 0, int(_tMap.size()) - 1));
    _trackMode = Mode(session.getInt(kPlayerPrefIntNameMode, int(mode)));
    for (const char* unused : {"difficulty_control", "chapter_control/subtxt", "vantoricon_sh",
                               "side_panel/supply_missions", "side_panel/pvp_btn"})
        UIUtil::setUIVisible(_movie, unused, false);
    if (const MovieClipPtr leader = find("vantoricon_ca")) leader->mouseEnabled = false;
    UIUtil::setUIText(_movie, "vantoricon_ca/content/vantor_name", LocaleManager::text("name_foster_locke"));
    using Side = ButtonToggle::State;
    _difficultyButton = std::make_unique<ButtonToggle>(
        find("difficulty_btn"), _trackMode == Mode::ELITE ? Side::TOGGLE_RIGHT : Side::TOGGLE_LEFT,
        [this](Side side) { _onDifficultyChange(side); });
    _difficultyButton->left().setText(LocaleManager::text("map_normal"));
    _difficultyButton->right().setText(LocaleManager::text("map_elite"));
    _trackchangeButton_Next = UIUtil::createButton(find("chapter_control/next"), [this] { _onChangeChapter(1); });
    _trackchangeButton_Prev = UIUtil::createButton(find("chapter_control/prev"), [this] { _onChangeChapter(-1); });
    _skipButton = UIUtil::createButton(_movie, "skip_mission_btn", LocaleManager::text("combat_skip_mission"),
                                       [this] { _onSkipButton(); });
    updateSkipButton();
    startTutorial();
    _showTrack();
}

// The first one that still has something to tell.
void CombatCampaignMapScreen::startTutorial() {
    if (DebugOptions::getDebugOption(DebugOptions::kTutorialEnabled, false))
        TutorialManager::instance()->startFirst(defs().tutorialList);
}

void CombatCampaignMapScreen::onUpdate(float) {
    updateSkipButton();
    for (const auto& icon : _listMapIcon) icon->update();
}

void CombatCampaignMapScreen::onNavFocusAdded() {
    playCombatHubMusic();
    MainHudTopWrapper::show(*this, HubLoop::CombatArmy, {.pveEnergy = true});
}

void CombatCampaignMapScreen::onDestroy() {
    RewardCard::UnloadResources(*_swfResourceLoader);
    _mapCommon.reset();
}

// ---- the track

void CombatCampaignMapScreen::_showTrack() {
    _updateMap();
    _updateChapterText();
    _updateMissions();
}

void CombatCampaignMapScreen::_updateMap() {
    const std::string model = "MapCommon/CA_" + track().id.str();
    if (_mapCommon)
        _mapCommon->UpdateTrack(model);
    else
        _mapCommon = std::make_unique<MapCommon>(_movie, model);
}

void CombatCampaignMapScreen::_updateChapterText() {
    UIUtil::setUIText(_movie, "chapter_control/txt", LocaleManager::text(track().nameLocale.str()));
    _trackchangeButton_Next->setVisible(_tIndx + 1 < _tMap.size());
    _trackchangeButton_Prev->setVisible(_tIndx > 0);
}

void CombatCampaignMapScreen::_onChangeChapter(int step) {
    _tIndx = std::size_t(std::clamp(int(_tIndx) + step, 0, int(_tMap.size()) - 1));
    UserManager::user->clientSession.setInt(kPlayerPrefIntTrackIndex, int(_tIndx));
    _showTrack();
}

void CombatCampaignMapScreen::_onDifficultyChange(ButtonToggle::State state) {
    const bool isElite = state == ButtonToggle::State::TOGGLE_RIGHT;
    const Mode mode = isElite ? Mode::ELITE : Mode::NORMAL;
    if (std::exchange(_trackMode, mode) == mode) return;
    UserManager::user->clientSession.setInt(kPlayerPrefIntNameMode, int(mode));
    UserManager::user->clientSession.setInt(kPlayerPrefStringNameDifficulty, int(Currentdifficulty(mode)));
    _updateMissions();
}

void CombatCampaignMapScreen::_updateMissions() {
    _mapCommon->clearIcons();
    _listMapIcon.clear();
    if (!track().isActive) return showNotice("mission_coming_soon_ca");
    MapCommon::Clips missions, quests;
    MapCommon::Clip marker;
    int current = -1;
    bool allComplete = true;
    const auto addIcon = [this](MapCommon::Clips& clips, const Def& def, IconState state) {
        _listMapIcon.push_back(std::make_unique<MapIcon>(*this, def, state, int(clips.size())));
        clips.push_back(_listMapIcon.back()->movieClip);
    };
    for (const auto& [id, def] : defs().battleCampaignsMap) {
        if (!def || !def->hasMapIcon || def->missionTrack != track().id) continue;
        const Type type = def->mapMissionType;
        if (!compareModeToDifficulty(def->difficulty) || type == Type::COMBAT_GRIND || type == Type::TUTORIAL) continue;
        const IconState state = _getMissionState(*def);
        if (type == Type::QUEST_MISSION) {
            if (def->questPrereq.isNull())
                Log::Error("Quest Campaign Def " + def->id + " does not have a campaign prereq. Skipping...");
            else if (isQuestOpen(def->questPrereq.str()))
                addIcon(quests, *def, state);
            continue;
        }
        allComplete &= state == IconState::COMPLETE;
        if (state == IconState::OPEN && current < 0) {
            current = int(missions.size());
            marker = MapIcon::factory_Marker(*def);
        }
        addIcon(missions, *def, state);
    }
    MapCommon::Clips landmarks;
    if (const auto* names = defs().mapLandmarks.find(track().id.view()))
        for (const std::string& name : *names) landmarks.push_back(std::make_shared<MovieClip>(kswfPath + name));
    const bool isElite = _trackMode == Mode::ELITE;
    _mapCommon->setMissionIcons(missions, marker, current, allComplete, isElite ? kLocatorsPerEliteMission : 1);
    _mapCommon->SetQuestIconns(quests);
    _mapCommon->SetMapLandMarks(landmarks);
    _mapCommon->OrderIconsByHeight();
    const bool isBlocked = !allComplete && current < 0;
    showNotice(isBlocked ? "combat_chapter_blocked_" + track().id.str() + (isElite ? "_elite" : "") : "");
}

void CombatCampaignMapScreen::showNotice(const std::string& key) {
    UIUtil::setUIVisible(_movie, "notifications", !key.empty());
    if (!key.empty()) UIUtil::setUIText(_movie, "notifications/txt", LocaleManager::text(key));
}

// ---- for developers: the mission that comes next counts as won

void CombatCampaignMapScreen::updateSkipButton() {
    _skipButton->setVisible(DebugOptions::isForDevelopers() && engine::Preferences::getInt("forceShowSkipButton") >= 1);
}

const CombatCampaignMapScreen::Def* CombatCampaignMapScreen::_getCurrentMapMission() const {
    const auto isNext = [](const auto& icon) {
        return icon->iconState == IconState::OPEN && icon->campaignDef.mapMissionType != Type::QUEST_MISSION;
    };
    const auto next = std::ranges::find_if(_listMapIcon, isNext);
    return next == _listMapIcon.end() ? nullptr : &(*next)->campaignDef;
}

void CombatCampaignMapScreen::_onSkipButton() {
    const Def* mission = _getCurrentMapMission();
    if (!mission) return;
    _debugUnlockCombatArmyMission(*mission);
    updateSkipButton();
    TutorialManager::instance()->destroyActiveTutorial();
    ScreenManager::instance()->setNavScreen(this);
}

void CombatCampaignMapScreen::_debugUnlockCombatArmyMission(const Def& mission) {
    User& user = *UserManager::user;
    const BattleCards::Deck cards = user.battleCards->getDeckCards(user.battleCards->getCurrentDeckID());
    const ArrayRef deck = ASArray::make();
    for (const auto& card : cards) deck->push(card->id.encodeObj());
    const auto onReply = [cards](GatewayCall&, const Value& reply) {
        const ASObject* answer = reply.isObject() ? reply.object() : nullptr;
        if (!answer || answer->get("res") != Value("ok")) return Log::Error("Skip Error: " + Json::encode(reply));
        if (!answer->get("rewards").isArray()) return;
        RewardContext context;
        context.cards = cards;
        for (const Value& reward : *answer->get("rewards").array())
            if (reward.isObject())
                UserManager::instance()->applyRewardSummary(RewardSummary(reward.object()), &context);
    };
    Gateway::instance()->call("debug/debugCombatSetProgress",
                              {{"userID", user.userID()}, {"campaignID", mission.id}, {"deck", deck}}, onReply);
    skipMission(mission.id, Gateway::getOffsetNowSecs(), user.battleMissionData, defs());
    _updateMissions();
}

} // namespace ZOL
