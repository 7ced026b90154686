#include "battle/campaign/CombatCampaignMapScreen.h"

#include "battle/campaign/CAPreMissionModalScreen.h"
#include "battle/campaign/CombatHubScreen.h"
#include "cards/model/BattleCards.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "net/UserManager.h"
#include "platform/engine/Preferences.h"
#include "quests/TutorialManager.h"
#include "rules/BattleMissionData.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <limits>

namespace ZOL {

SCREEN_TYPE(CombatCampaignMapScreen);

using Type = ZOLCore::BattleCampaignDef::MissionType;
using movie::MovieClip;

namespace {

const ZOLCore::BattleDefs& defs() { return *DataDefs::data()->battleDefs; }

bool isForMissionOf(const ZOLCore::BattleCampaignDef& grind, const std::string& story) {
    return grind.mapMissionType == Type::COMBAT_GRIND &&
           std::ranges::find(grind.prerequisitesAll, story) != grind.prerequisitesAll.end();
}

// The best of the mission and of those that stand in for it once it is won.
int starsOf(const ZOLCore::BattleCampaignDef& def) {
    const BattleMissions& records = UserManager::user->battleMissionData;
    std::uint8_t best = records[def.id] ? records[def.id]->stars : 0;
    for (const auto& [id, other] : defs().battleCampaignsMap)
        if (other && records[id] && isForMissionOf(*other, def.id)) best = std::max(best, records[id]->stars);
    return countStars(best);
}

bool isSmall(Type type) {
    return type == Type::COMBAT_GRIND || type == Type::COMBAT_SIDE || type == Type::QUEST_MISSION;
}

MapCommon::Clip symbol(const std::string& name) { return std::make_shared<MovieClip>("UI/MissionsScreen.swf:" + name); }

} // namespace

ScreenPtr CombatCampaignMapScreen::factory(std::string track, Mode mode) {
    const auto params = std::make_shared<CombatCampaignMapScreenCreationParams>();
    params->track = std::move(track);
    params->mode = mode;
    return UIUtil::createScreen<CombatCampaignMapScreen>("UI/MissionsScreen.swf:MissionScreen", true, params);
}

// ---- what is open

bool CombatCampaignMapScreen::isCompleted(const Def* def) {
    return def && ZOL::isCompleted(*def, UserManager::user->battleMissionData);
}

bool CombatCampaignMapScreen::isCompleted(std::string_view missionId) {
    return isCompleted(defs().battleCampaignsMap[missionId].get());
}

bool CombatCampaignMapScreen::isUnlocked(const Def* def) {
    return def && isOpen(*def, UserManager::user->battleMissionData, defs());
}

CombatCampaignMapScreen::IconState CombatCampaignMapScreen::_getMissionState(const Def& def) {
    return isCompleted(&def) ? IconState::COMPLETE : isUnlocked(&def) ? IconState::OPEN : IconState::LOCKED;
}

// ---- the screen

void CombatCampaignMapScreen::onMovieLoaded() {
    ClientSession& session = UserManager::user->clientSession;
    const int last = std::max(0, int(defs().battleTracksMap.size()) - 1);
    _tIndx = std::size_t(std::clamp(session.getInt(kPlayerPrefIntTrackIndex, 0), 0, last));
    const Mode first = params<CombatCampaignMapScreenCreationParams>().mode;
    _trackMode = Mode(session.getInt(kPlayerPrefIntNameMode, int(first)));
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
    _skipButton = UIUtil::createButton(
        find("skip_mission_btn"), [this] { _onSkipButton(); }, {}, LocaleManager::text("combat_skip_mission"));
    updateSkipButton();
    _updateMap();
}

void CombatCampaignMapScreen::_updateMap() {
    const auto& tracks = defs().battleTracksMap;
    if (tracks.empty()) return;
    const std::string model = "MapCommon/CA_" + tracks[_tIndx].id.str();
    if (_mapCommon)
        _mapCommon->UpdateTrack(model);
    else
        _mapCommon = std::make_unique<MapCommon>(_movie, model);
    UIUtil::setUIText(_movie, "chapter_control/txt", LocaleManager::text(tracks[_tIndx].nameLocale.str()));
    _trackchangeButton_Next->setVisible(_tIndx + 1 < tracks.size());
    _trackchangeButton_Prev->setVisible(_tIndx > 0);
    _updateMissions();
}

void CombatCampaignMapScreen::_onChangeChapter(int step) {
    const int last = std::max(0, int(defs().battleTracksMap.size()) - 1);
    _tIndx = std::size_t(std::clamp(int(_tIndx) + step, 0, last));
    UserManager::user->clientSession.setInt(kPlayerPrefIntTrackIndex, int(_tIndx));
    _updateMap();
}

void CombatCampaignMapScreen::_onDifficultyChange(ButtonToggle::State state) {
    const bool isElite = state == ButtonToggle::State::TOGGLE_RIGHT;
    const Mode mode = isElite ? Mode::ELITE : Mode::NORMAL;
    if (std::exchange(_trackMode, mode) == mode) return;
    UserManager::user->clientSession.setInt(kPlayerPrefIntNameMode, int(mode));
    UserManager::user->clientSession.setInt(kPlayerPrefStringNameDifficulty, isElite ? 2 : 0);
    _updateMissions();
}

void CombatCampaignMapScreen::_updateMissions() {
    if (!_mapCommon) return;
    _mapCommon->clearIcons();
    _listMapIcon.clear();
    const auto& track = defs().battleTracksMap[_tIndx];
    if (!track.isActive) return showNotice("mission_coming_soon_ca");
    const bool isElite = _trackMode == Mode::ELITE;
    MapCommon::Clips missions, quests;
    MapCommon::Clip marker;
    int current = -1;
    bool allComplete = true;
    for (const auto& [id, def] : defs().battleCampaignsMap) {
        if (!def || !def->hasMapIcon || def->missionTrack != track.id) continue;
        if (def->difficulty != (isElite ? Def::Difficulty::HARD : Def::Difficulty::EASY)) continue;
        const Type type = def->mapMissionType;
        const IconState state = _getMissionState(*def);
        if (type == Type::QUEST_MISSION) {
            if (isQuestOpen(def->questPrereq.str())) quests.push_back(makeIcon(*def, state, int(quests.size())));
        } else if (type != Type::COMBAT_GRIND && type != Type::TUTORIAL) {
            allComplete &= state == IconState::COMPLETE;
            if (state == IconState::OPEN && current < 0) {
                current = int(missions.size());
                marker = symbol(isSmall(type) ? "MapSecondaryMarker" : "MapPrimaryMarker");
            }
            missions.push_back(makeIcon(*def, state, int(missions.size())));
        }
    }
    MapCommon::Clips landmarks;
    if (const auto* names = defs().mapLandmarks.find(track.id.view()))
        for (const std::string& name : *names) landmarks.push_back(symbol(name));
    _mapCommon->setMissionIcons(missions, marker, current, allComplete, isElite ? 3 : 1);
    _mapCommon->SetQuestIconns(quests);
    _mapCommon->SetMapLandMarks(landmarks);
    _mapCommon->OrderIconsByHeight();
    const bool isBlocked = !allComplete && current < 0;
    showNotice(isBlocked ? "combat_chapter_blocked_" + track.id.str() + (isElite ? "_elite" : "") : "");
}

void CombatCampaignMapScreen::showNotice(const std::string& key) {
    UIUtil::setUIVisible(_movie, "notifications", !key.empty());
    if (!key.empty()) UIUtil::setUIText(_movie, "notifications/txt", LocaleManager::text(key));
}

MapCommon::Clip CombatCampaignMapScreen::makeIcon(const Def& def, IconState state, int missionNum) {
    const auto icon = symbol(isSmall(def.mapMissionType) ? "ButtonMapSecondary" : "ButtonMapPrimary");
    icon->name = def.id;
    const auto content = icon->child<MovieClip>("content");
    if (!content) return icon;
    auto button = UIUtil::createButton(icon, [this, id = def.id] { openBriefing(id); });
    button->setEnabled(state == IconState::OPEN ||
                       (state == IconState::COMPLETE && def.mapMissionType != Type::COMBAT_SIDE));
    UIUtil::keepButton(std::move(button));
    content->gotoAndStop(state == IconState::LOCKED ? "locked" : state == IconState::OPEN ? "active" : "complete");
    constexpr const char* kKinds[] = {"destroy", "destroy", "waves", "escort", "first_kill", "pvp"};
    const auto scenario = defs().getBattleScenario(def.scenario.view());
    if (const auto kind = content->child<MovieClip>("icon_state"))
        kind->gotoAndStop(kKinds[scenario ? int(scenario->missionType) : 0]);
    UIUtil::setUIText(content, "levelname_txt", LocaleManager::text(def.nameLocale.str()));
    UIUtil::setUIText(content, "levelnum_txt", std::to_string(missionNum + 1));
    const int stars = starsOf(def);
    for (int i = 0; i < 3; i++)
        if (const auto star = content->find<MovieClip>("stars/star_" + std::to_string(i)))
            star->gotoAndStop(i < stars ? "star_full" : "star_empty");
    _listMapIcon.push_back({content, &def, state});
    showAttempts(_listMapIcon.back());
    return icon;
}

// What is left for today; it changes at midnight.
void CombatCampaignMapScreen::showAttempts(const MapIcon& icon) {
    const User::DailyAttemptsInfo attempts = UserManager::user->getCombatDailyAttempts(*icon.def);
    const bool shows = attempts.isDaily && icon.state != IconState::LOCKED;
    UIUtil::setUIVisible(icon.content, "txt_elite", shows);
    if (!shows) return;
    const auto counts = ASObject::make({{"attempt", attempts.curAttemptsLeft}, {"total", attempts.maxAttempts}});
    UIUtil::setUIText(icon.content, "txt_elite", LocaleManager::text("s_campaign_attempts", counts.get()));
}

void CombatCampaignMapScreen::onUpdate(float) {
    for (const MapIcon& icon : _listMapIcon) showAttempts(icon);
}

// ---- on

// Once a mission is won, others stand in for it: first those that were never played, then the one won least.
std::string CombatCampaignMapScreen::dealSelectStoryOrGrindCampaign(const std::string& campaignID) {
    const auto def = defs().battleCampaignsMap[campaignID];
    if (!def || def->mapMissionType != Type::STORY || !isCompleted(def.get())) return campaignID;
    std::string chosen = campaignID;
    int fewestWins = std::numeric_limits<int>::max();
    for (const auto& [id, grind] : defs().battleCampaignsMap) {
        if (!grind || !isForMissionOf(*grind, campaignID)) continue;
        const auto record = UserManager::user->battleMissionData[id];
        if (!record) return std::string(id);
        if (record->winCount >= fewestWins) continue;
        fewestWins = record->winCount;
        chosen = id;
    }
    return chosen;
}

void CombatCampaignMapScreen::openBriefing(const std::string& missionId) {
    const ScreenPtr briefing = CAPreMissionModalScreen::factory(dealSelectStoryOrGrindCampaign(missionId));
    if (briefing) addChild(briefing);
}

// ---- for developers

void CombatCampaignMapScreen::updateSkipButton() {
    _skipButton->setVisible(engine::Preferences::getInt("forceShowSkipButton") >= 1);
}

// The mission that comes next counts as won.
void CombatCampaignMapScreen::_onSkipButton() {
    const auto next = std::ranges::find(_listMapIcon, IconState::OPEN, &MapIcon::state);
    if (next == _listMapIcon.end()) return;
    User& user = *UserManager::user;
    const ArrayRef deck = ASArray::make();
    for (const auto& id : user.battleCards->getDeckCardIDs()) deck->push(id.encodeObj());
    Gateway::instance()->call("debug/debugCombatSetProgress",
                              {{"userID", user.userID()}, {"campaignID", next->def->id}, {"deck", deck}});
    skipMission(next->def->id, Gateway::getOffsetNowSecs(), user.battleMissionData, defs());
    TutorialManager::instance()->destroyActiveTutorial();
    _updateMissions();
}

void CombatCampaignMapScreen::onNavFocusAdded() {
    BaseScreen::onNavFocusAdded();
    playCombatHubMusic();
    if (MainHudTopWrapper* top = MainHudTopWrapper::instance())
        top->set(this, MainHudTopWrapper::Loop::CombatArmy, true, true, false);
}

} // namespace ZOL
