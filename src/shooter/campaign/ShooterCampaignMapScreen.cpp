#include "shooter/campaign/ShooterCampaignMapScreen.h"

#include "cards/model/ShooterUser.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "net/UserManager.h"
#include "quests/TutorialManager.h"
#include "shooter/campaign/ShooterHubScreen.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RewardCard.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ShooterCampaignMapScreen);
DESCRIBE(ShooterCampaignMapScreen::Params, FIELD(track));

using Type = ShooterCampaignDef::MapMissionType;
using movie::MovieClip;

namespace {

constexpr int kTrialNumber = 99;
constexpr int kLocatorsPerEliteMission = 3; // few of them share the long road

} // namespace

ScreenPtr ShooterCampaignMapScreen::factory(std::string track) {
    Params params;
    params.track = std::move(track);
    return UIUtil::createScreen<ShooterCampaignMapScreen>(std::string(kswfPath) + "MissionScreen", true,
                                                          std::move(params));
}

std::string ShooterCampaignMapScreen::getDefaultTrack() {
    const auto& tracks = ShooterDefs::instance()->pveMissionTracks;
    return tracks.empty() ? "chapter_1" : tracks.front();
}

std::string ShooterCampaignMapScreen::dealSelectStoryOrGrindCampaign(const std::string& campaignID) {
    const auto defs = ShooterDefs::instance();
    const auto def = defs->campaignMissions[campaignID];
    if (!def) return campaignID;
    return ShooterCampaigns::dealGrindMissionFor3StarStory(*def, *defs, UserManager::shUser()->missionsData).id;
}

ShooterCampaignMapScreen::IconState ShooterCampaignMapScreen::_getMissionState(const Def& def) {
    const ShooterMissions& missions = UserManager::shUser()->missionsData;
    const bool isUnlocked = def.isUnlocked(missions);
    if (def.type == Type::GRIND && isUnlocked) return IconState::OPEN;
    return def.isCompleted(missions) ? IconState::COMPLETE : isUnlocked ? IconState::OPEN : IconState::LOCKED;
}

// ---- the screen

void ShooterCampaignMapScreen::onMovieLoaded() {
    RewardCard::LoadResources(*_swfResourceLoader);
    _defs = ShooterDefs::instance();
    _tMap = _defs->battleTracksMap;
    if (_tMap.empty()) {
        Log::Warn("zero tracks for combat map!");
        _tMap.emplace_back();
    }
    const auto first =
        std::ranges::find(_tMap, std::string_view(params<Params>().track),
                          [](const ZOLCore::MissionMapInfo& map) { return map.id.view(); });
    _tIndx = first == _tMap.end() ? 0 : std::size_t(first - _tMap.begin());
    _trackMode = Mode(UserManager::user->clientSession.getInt(sPlayerPrefStringMode, int(Mode::NORMAL)));

    for (const char* unused :
         {"chapter_control/subtxt", "side_panel", "skip_mission_btn", "difficulty_control", "vantoricon_ca"})
        UIUtil::setUIVisible(_movie, unused, false);
    if (const MovieClipPtr leader = find("vantoricon_sh")) leader->mouseEnabled = leader->mouseChildren = false;
    UIUtil::setUIText(_movie, "vantoricon_sh/content/vantor_name", LocaleManager::text("name_azara"));
    using Side = ButtonToggle::State;
    _difficultyButton = std::make_unique<ButtonToggle>(
        find("difficulty_btn"), _trackMode == Mode::ELITE ? Side::TOGGLE_RIGHT : Side::TOGGLE_LEFT,
        [this](Side side) { _onDifficultyChange(side); });
    _difficultyButton->left().setText(LocaleManager::text("map_normal"));
    _difficultyButton->right().setText(LocaleManager::text("map_elite"));
    _trackchangeButton_Next = UIUtil::createButton(find("chapter_control/next"), [this] { _onChangeTrack(1); });
    _trackchangeButton_Prev = UIUtil::createButton(find("chapter_control/prev"), [this] { _onChangeTrack(-1); });
    _showTrack();
}

void ShooterCampaignMapScreen::onNavFocusAdded() {
    _tutorialCheckDirty = true;
    showScreen(true);
    MainHudTopWrapper::show(*this, HubLoop::Shooter, {.pveEnergy = true});
}

void ShooterCampaignMapScreen::onUpdate(float) {
    for (const auto& icon : _listMapIcon)
        if (icon.get() != _trialIcon) icon->_setAttempts();
    _updateTrialIcon();
    if (std::exchange(_tutorialCheckDirty, false)) ShooterHubScreen::triggerShooterTutorial();
}

void ShooterCampaignMapScreen::onBackPressed() {
    if (!TutorialManager::instance()->isTutorialActive()) destroyScreen();
}

void ShooterCampaignMapScreen::onDestroy() {
    RewardCard::UnloadResources(*_swfResourceLoader);
    _mapCommon.reset();
}

// ---- the track

void ShooterCampaignMapScreen::_showTrack() {
    const std::string model = "MapCommon/SH_" + track().id.str();
    if (_mapCommon)
        _mapCommon->UpdateTrack(model);
    else
        _mapCommon = std::make_unique<MapCommon>(_movie, model);
    UIUtil::setUIText(_movie, "chapter_control/txt", LocaleManager::text(track().nameLocale.str()));
    _trackchangeButton_Next->setVisible(_tIndx + 1 < _tMap.size());
    _trackchangeButton_Prev->setVisible(_tIndx > 0);
    _updateMissions();
}

void ShooterCampaignMapScreen::_onChangeTrack(int step) {
    _tIndx = std::size_t(std::clamp(int(_tIndx) + step, 0, int(_tMap.size()) - 1));
    UserManager::user->clientSession.setString(sPlayerPrefStringNameTrack, track().id.str());
    _showTrack();
}

void ShooterCampaignMapScreen::_onDifficultyChange(ButtonToggle::State state) {
    const Mode mode = state == ButtonToggle::State::TOGGLE_RIGHT ? Mode::ELITE : Mode::NORMAL;
    if (std::exchange(_trackMode, mode) == mode) return;
    UserManager::user->clientSession.setInt(sPlayerPrefStringMode, int(mode));
    _updateMissions();
}

MapCommon::Clip ShooterCampaignMapScreen::addIcon(const Def& def, IconState state, int missionNum) {
    _listMapIcon.push_back(std::make_unique<MapIcon>(*this, def, state, missionNum));
    return _listMapIcon.back()->movieClip;
}

void ShooterCampaignMapScreen::_updateMissions() {
    _mapCommon->clearIcons();
    _listMapIcon.clear();
    _trialIcon = nullptr;
    _trialTimeEndSeconds = 0;
    if (!track().isActive) return showNotice("mission_coming_soon_sh");

    const bool isElite = _trackMode == Mode::ELITE;
    MapCommon::Clips missions;
    MapCommon::Clip marker;
    int current = -1;
    bool allComplete = true;
    for (const auto& [id, def] : _defs->campaignMissions) {
        const bool isShown = isElite ? def->type == Type::ELITE
                                     : def->type == Type::STORY || def->type == Type::TUTORIAL ||
                                           def->type == Type::CONSUMABLE;
        if (!isShown || def->track != track().id) continue;
        const IconState state = _getMissionState(*def);
        allComplete &= state == IconState::COMPLETE;
        if (state == IconState::OPEN && current < 0) {
            current = int(missions.size());
            marker = MapIcon::factory_Marker(*def);
        }
        missions.push_back(addIcon(*def, state, int(missions.size())));
    }
    MapCommon::Clips landmarks;
    if (const auto* names = _defs->mapLandmarks.find(track().id.view()))
        for (const std::string& name : *names) landmarks.push_back(std::make_shared<MovieClip>(kswfPath + name));
    _mapCommon->setMissionIcons(missions, marker, current, allComplete, isElite ? kLocatorsPerEliteMission : 1);
    _mapCommon->SetMapLandMarks(landmarks);
    _mapCommon->OrderIconsByHeight();
    const bool isBlocked = !allComplete && current < 0;
    showNotice(isBlocked ? "sh_chapter_blocked_" + track().id.str() + (isElite ? "_elite" : "") : "");
    askForTrial();
}

void ShooterCampaignMapScreen::showNotice(const std::string& key) {
    const bool isShown = !key.empty() && LocaleManager::instance()->hasStringID(key);
    UIUtil::setUIVisible(_movie, "notifications", isShown);
    if (isShown) UIUtil::setUIText(_movie, "notifications/txt", LocaleManager::text(key));
}

// ---- the weapon of the day, to be tried in a mission of its own

void ShooterCampaignMapScreen::askForTrial() {
    UserManager::shUser()->getRotatingTrialCampaign(whileAlive(this, [this](const ShooterUser::TrialData& trial) {
        _onGetRotatingTrialCampaign(trial.timeEndSeconds, trial.campaignID);
    }));
}

void ShooterCampaignMapScreen::_onGetRotatingTrialCampaign(std::int64_t end, const std::string& campaignID) {
    if (!_mapCommon) return;
    _trialTimeEndSeconds = end;
    const auto def = _defs->campaignMissions[campaignID];
    if (!def || !def->trial || _trialIcon) return;
    const MapCommon::Clip clip = addIcon(*def, _getMissionState(*def), kTrialNumber);
    _trialIcon = _listMapIcon.back().get();
    _mapCommon->SetQuestIconns({clip});
    _mapCommon->OrderIconsByHeight();
}

void ShooterCampaignMapScreen::_updateTrialIcon() {
    if (_trialTimeEndSeconds == 0) return;
    const std::int64_t left = _trialTimeEndSeconds - Gateway::getOffsetNowSecs();
    if (left > 0) {
        if (!_trialIcon) return;
        _trialIcon->setOverrideText(UIUtil::formatTimeSingleDigitGroup(double(left)));
        _trialIcon->setVisible(
            UserManager::shUser()->isValidTrialWeaponDefID(_trialIcon->campaignDef.trial->weaponId));
        return;
    }
    if (_trialIcon) {
        _trialIcon->setVisible(false);
        std::erase_if(_listMapIcon, [this](const auto& icon) { return icon.get() == _trialIcon; });
        _trialIcon = nullptr;
    }
    _trialTimeEndSeconds = 0;
    askForTrial();
}

} // namespace ZOL
