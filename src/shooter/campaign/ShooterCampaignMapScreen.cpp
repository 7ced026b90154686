#include "shooter/campaign/ShooterCampaignMapScreen.h"

#include "core/WhileAlive.h"
#include "net/ServerClock.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/campaign/ShooterHubScreen.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ShooterCampaignMapScreen);
DESCRIBE(ShooterCampaignMapScreen::Params, FIELD(track));

namespace {

constexpr int kTrialNumber = 99;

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

// ---- the screen

void ShooterCampaignMapScreen::onMovieLoaded() {
    _defs = ShooterDefs::instance();
    const auto& chapters = _defs->battleTracksMap;
    const auto first = std::ranges::find(chapters, std::string_view(params<Params>().track),
                                         [](const ZOLCore::MissionMapInfo& map) { return map.id.view(); });
    const int chapter = first == chapters.end() ? 0 : int(first - chapters.begin());
    // The side that he has looked at last, if he can do anything there.
    const Mode chosen = Mode(UserManager::user->clientSession.getInt(sPlayerPrefStringMode, int(Mode::NORMAL)));
    const bool isOpen = std::ranges::any_of(roadMissions(chapters[std::size_t(chapter)].id, chosen),
                                            [](const Mission& mission) { return mission.state != IconState::LOCKED; });
    if (!isOpen) onModeChosen(Mode::NORMAL);
    UIUtil::setUIVisible(_movie, "skip_mission_btn", false);
    initMap({.modelPrefix = "MapCommon/SH_",
             .leader = "vantoricon_sh",
             .otherLeader = "vantoricon_ca",
             .leaderName = "name_azara",
             .comingSoon = "mission_coming_soon_sh",
             .chapterBlocked = "sh_chapter_blocked_",
             .landmarks = _defs->mapLandmarks},
            chapters, chapter, isOpen ? chosen : Mode::NORMAL);
}

void ShooterCampaignMapScreen::onNavFocusAdded() {
    _tutorialCheckDirty = true;
    showScreen(true);
    MainHudTopWrapper::show(*this, HubLoop::Shooter, {.pveEnergy = true});
}

void ShooterCampaignMapScreen::onUpdate(float dt) {
    CampaignMapScreen::onUpdate(dt);
    _updateTrialIcon();
    if (std::exchange(_tutorialCheckDirty, false)) ShooterHubScreen::triggerShooterTutorial();
}

void ShooterCampaignMapScreen::onBackPressed() {
    if (!TutorialManager::instance()->isTutorialActive()) destroyScreen();
}

void ShooterCampaignMapScreen::onChapterChosen(int index) {
    UserManager::user->clientSession.setString(sPlayerPrefStringNameTrack,
                                               _defs->battleTracksMap[std::size_t(index)].id.str());
}

void ShooterCampaignMapScreen::onModeChosen(Mode mode) {
    UserManager::user->clientSession.setInt(sPlayerPrefStringMode, int(mode));
}

CampaignMapScreen::Missions ShooterCampaignMapScreen::roadMissions(const Text& chapter, Mode mode) {
    Missions missions;
    for (const auto& [id, def] : _defs->campaignMissions) {
        if (ShooterCampaigns::isOnRoad(*def, mode == Mode::ELITE) && def->track == chapter)
            missions.push_back(missionOf(*def));
    }
    return missions;
}

// ---- the weapon of the day, to be tried in a mission of its own

void ShooterCampaignMapScreen::onIconsCleared() {
    _trialIcon = nullptr;
    _trialTimeEndSeconds = 0;
}

void ShooterCampaignMapScreen::onMissionsShown() { askForTrial(); }

void ShooterCampaignMapScreen::askForTrial() {
    UserManager::shUser()->getRotatingTrialCampaign(whileAlive(this, [this](const ShooterUser::TrialData& trial) {
        _onGetRotatingTrialCampaign(trial.timeEndSeconds, trial.campaignID);
    }));
}

void ShooterCampaignMapScreen::_onGetRotatingTrialCampaign(std::int64_t end, const std::string& campaignID) {
    _trialTimeEndSeconds = end;
    const auto def = _defs->campaignMissions[campaignID];
    if (!def || !def->trial || _trialIcon) return;
    Mission mission = missionOf(*def);
    mission.attempts = {}; // the time that is left stands in their place
    _trialWeaponDefID = def->trial->weaponId;
    _trialIcon = addQuestIcon(std::move(mission), kTrialNumber);
}

void ShooterCampaignMapScreen::_updateTrialIcon() {
    if (_trialTimeEndSeconds == 0) return;
    const std::int64_t left = _trialTimeEndSeconds - ServerClock::getOffsetNowSecs();
    if (left > 0) {
        if (!_trialIcon) return;
        _trialIcon->setOverrideText(UIUtil::formatTimeSingleDigitGroup(double(left)));
        _trialIcon->movieClip->setVisible(UserManager::shUser()->isValidTrialWeaponDefID(_trialWeaponDefID));
        return;
    }
    if (_trialIcon) removeIcon(*std::exchange(_trialIcon, nullptr));
    _trialTimeEndSeconds = 0;
    askForTrial();
}

} // namespace ZOL
