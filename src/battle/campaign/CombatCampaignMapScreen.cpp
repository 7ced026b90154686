#include "battle/campaign/CombatCampaignMapScreen.h"

#include "battle/campaign/CombatHubScreen.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "net/UserManager.h"
#include "rules/BattleMissionData.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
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

int starsOf(const ZOLCore::BattleCampaignDef& def) {
    const auto record = UserManager::user->battleMissionData[def.id];
    const int stars = record ? record->stars : 0;
    return stars == 32 ? 3 : stars == 8 ? 2 : stars == 2 ? 1 : 0;
}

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
    for (const char* unused : {"skip_mission_btn", "difficulty_control", "chapter_control/subtxt", "vantoricon_sh",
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
    const auto& track = defs().battleTracksMap[_tIndx];
    const auto wanted = _trackMode == Mode::ELITE ? Def::Difficulty::HARD : Def::Difficulty::EASY;
    MapCommon::Clips icons;
    int current = -1;
    bool allComplete = true;
    for (const auto& [id, def] : defs().battleCampaignsMap) {
        if (!def || !def->hasMapIcon || def->missionTrack != track.id || def->difficulty != wanted) continue;
        if (def->mapMissionType == Type::COMBAT_GRIND || def->mapMissionType == Type::TUTORIAL ||
            def->mapMissionType == Type::QUEST_MISSION)
            continue;
        const IconState state = _getMissionState(*def);
        allComplete &= state == IconState::COMPLETE;
        if (state == IconState::OPEN && current < 0) current = int(icons.size());
        icons.push_back(makeIcon(*def, state, int(icons.size())));
    }
    const auto marker = current < 0 ? nullptr : std::make_shared<MovieClip>("UI/MissionsScreen.swf:MapPrimaryMarker");
    _mapCommon->setMissionIcons(icons, marker, current, allComplete, _trackMode == Mode::ELITE ? 3 : 1);
    _mapCommon->OrderIconsByHeight();
    const bool isBlocked = !allComplete && current < 0;
    UIUtil::setUIVisible(_movie, "notifications", isBlocked);
    if (isBlocked) UIUtil::setUIText(_movie, "notifications/txt", LocaleManager::text("combat_chapter_blocked"));
}

MapCommon::Clip CombatCampaignMapScreen::makeIcon(const Def& def, IconState state, int missionNum) {
    const bool isSide = def.mapMissionType == Type::COMBAT_SIDE;
    const auto icon = std::make_shared<MovieClip>(isSide ? "UI/MissionsScreen.swf:ButtonMapSecondary"
                                                         : "UI/MissionsScreen.swf:ButtonMapPrimary");
    icon->name = def.id;
    const auto content = icon->child<MovieClip>("content");
    if (!content) return icon;
    auto button = UIUtil::createButton(icon, [this, id = def.id] { begin(id); });
    button->setEnabled(state == IconState::OPEN || (state == IconState::COMPLETE && !isSide));
    UIUtil::keepButton(std::move(button));
    content->gotoAndStop(state == IconState::LOCKED ? "locked" : state == IconState::OPEN ? "active" : "complete");
    constexpr const char* kKinds[] = {"destroy", "destroy", "waves", "escort", "first_kill", "pvp"};
    const auto scenario = defs().getBattleScenario(def.scenario.view());
    if (const auto kind = content->child<MovieClip>("icon_state"))
        kind->gotoAndStop(kKinds[scenario ? int(scenario->missionType) : 0]);
    UIUtil::setUIText(content, "levelname_txt", LocaleManager::text(def.nameLocale.str()));
    UIUtil::setUIText(content, "levelnum_txt", std::to_string(missionNum + 1));
    UIUtil::setUIVisible(content, "txt_elite", false);
    for (int i = 0; i < 3; i++)
        if (const auto star = content->find<MovieClip>("stars/star_" + std::to_string(i)))
            star->gotoAndStop(i < starsOf(def) ? "star_full" : "star_empty");
    return icon;
}

void CombatCampaignMapScreen::begin(const std::string& missionId) {
    const auto params = ASObject::make({{"campaignMissionID", missionId}});
    ScreenManager::instance()->addScreenAtRoot(
        UIUtil::reflectScreenSlow("BattleScreen", "UI/BattleScreen.swf:BattleScreen", true, params.get()));
}

void CombatCampaignMapScreen::onNavFocusAdded() {
    BaseScreen::onNavFocusAdded();
    playCombatHubMusic();
    if (MainHudTopWrapper* top = MainHudTopWrapper::instance())
        top->set(this, MainHudTopWrapper::Loop::CombatArmy, true, true, false);
}

} // namespace ZOL
