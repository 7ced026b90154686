/*
 * Lets a maker step through regions and their missions, start one of them, or unlock a mission of
 * the map. A new region refills missionDefList and a step moves _selectedMission; both end in
 * _updateMissionButton, which redraws the page from those two. Starting and leaving go through the
 * ShooterHubScreenDevelopment around the page, which hands itself over in init before it adds the
 * page as a child.
 */
#include "devtools/screens/ShooterMissionsScreen.h"

#include "client/DebugOptions.h"
#include "core/Log.h"
#include "devtools/screens/OptionListScreen.h"
#include "platform/engine/Preferences.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "shooter/play/ShooterScreen.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(ShooterMissionsScreen);
SCREEN_TYPE(ShooterHubScreenDevelopment);

void ShooterMissionsScreen::onMovieLoaded() {
    keepMovie("UI/DebugScreen.swf");
    const auto add = [this](const char* name, UIUtil::Click click) {
        UIUtil::keepButton(UIUtil::createButton(_movie, name, std::move(click)));
    };
    add("back_button", [this] { _onBackButton(); });
    add("prevMissionBtn", [this] { stepMission(-1); });
    add("nextMissionBtn", [this] { stepMission(1); });
    add("prevRegionBtn", [this] { _updateSelectedRegion(_curRegion - 1); });
    add("nextRegionBtn", [this] { _updateSelectedRegion(_curRegion + 1); });
    _startMissionBtn =
        UIUtil::createButton(_movie, "startMissionBtn", "Start Mission", [this] { _onClickStartMission(); });

    std::vector<std::string> campaigns;
    for (const auto& [id, mission] : ShooterDefs::instance()->campaignMissions) campaigns.emplace_back(id);
    // The picker offers the ids of the campaign's missions. After an unlock the whole page closes,
    // as it does with the back button.
    _campaigns = makeOptionPicker(*this, find("campaign_select"), "Open a mission of the map", "Unlock",
                                  std::move(campaigns), [this](const std::string& id) {
                                      onUnlockCampaign(id);
                                      _onBackButton();
                                  });
    // Has to come last: it ends in _updateMissionButton, which uses _startMissionBtn without a
    // null check.
    restoreSelection();
}

// The mission that was started last.
void ShooterMissionsScreen::restoreSelection() {
    const std::string last = engine::Preferences::getText(DebugOptions::kSHLastMissionSelect);
    // Null if nothing was stored or no definition came back. Then the current region is shown,
    // which is 0 on a fresh screen.
    const auto mission = last.empty() ? nullptr : ShooterMissionDefs::instance().getMissionDef(last);
    _updateSelectedRegion(mission ? mission->region : _curRegion);
    const auto place = std::ranges::find(missionDefList, mission);
    // The list can hold null entries, so a null mission might be "found" among them. The first
    // test keeps that from counting as a hit; without a hit, the region's first mission stays
    // selected.
    if (!mission || place == missionDefList.end()) return;
    _selectedMission = int(place - missionDefList.begin());
    _updateMissionButton();
}

// Sets no bounds to the number. A region without missions gives an empty list and a text that says
// so, and the arrows still lead on from there.
void ShooterMissionsScreen::_updateSelectedRegion(int region) {
    _curRegion = region;
    const bool hasMissions = ShooterMissionDefs::instance().regionHasMissions(region);
    missionDefList.clear();
    if (hasMissions) missionDefList = ShooterMissionDefs::instance().getRegionMissions(region);
    UIUtil::setUIText(_movie, "regionTxt",
                      "REGION " + std::to_string(region) + (hasMissions ? "" : "\nEMPTY, PICK ANOTHER"));
    _selectedMission = 0;
    _updateMissionButton();
}

void ShooterMissionsScreen::stepMission(int by) {
    const int count = int(missionDefList.size());
    // Adding count keeps the left side from going negative: with 3 missions, a step of -1 from 0
    // gives (0 - 1 + 3) % 3 = 2. An empty list gets -1, since a modulo by 0 is undefined.
    _selectedMission = count == 0 ? -1 : (_selectedMission + by + count) % count;
    _updateMissionButton();
}

void ShooterMissionsScreen::_updateMissionButton() {
    // An index outside the list and a null entry end the same way: no mission, the button off and
    // the lock shown.
    const bool isThere = _selectedMission >= 0 && _selectedMission < int(missionDefList.size());
    const auto mission = isThere ? missionDefList[std::size_t(_selectedMission)] : nullptr;
    _startMissionBtn->setEnabled(mission != nullptr);
    UIUtil::setUIVisible(_movie, "missionLockedTxt", !mission);
    UIUtil::setUIVisible(_movie, "lockSquare", !mission);
    if (!mission) {
        Log::Error("no mission " + std::to_string(_selectedMission) + " in region " + std::to_string(_curRegion));
        UIUtil::setUIText(_movie, "missionLockedTxt", "No missions found");
        UIUtil::setUIText(_movie, "missionHdr", "");
        return;
    }
    // A mission without a record shows 0 attempts and 0 wins.
    const auto record = UserManager::shUser()->missionsData[mission->id];
    UIUtil::setUIText(_movie, "missionHdr",
                      mission->id + " ATTEMPTS: " + std::to_string(record ? record->attemptCount : 0) +
                          " WINS: " + std::to_string(record ? record->winCount : 0));
}

// Reads the entry without a check of its own. It relies on _updateMissionButton, which enables the
// button only for an index in the list with a mission behind it.
void ShooterMissionsScreen::_onClickStartMission() {
    const std::string id = missionDefList[std::size_t(_selectedMission)]->id;
    engine::Preferences::set(DebugOptions::kSHLastMissionSelect, id);
    _hubScreen->debugStartShooter(Text(id));
}

// To the front screen, which lies below the page around this one.
void ShooterMissionsScreen::_onBackButton() {
    if (_hubScreen) _hubScreen->destroyScreen();
}

// Tells the server first and then does the same to the local user's missionsData. Nothing here
// reads an answer, so the local unlock doesn't depend on one.
void ShooterMissionsScreen::onUnlockCampaign(const std::string& campaignKey) {
    Gateway::instance()->callAsUser("debug/debugUnlockMission", {{"missionID", campaignKey}});
    std::string visited;
    for (const std::string& id :
         ShooterCampaigns::unlock(campaignKey, *ShooterDefs::instance(), UserManager::shUser()->missionsData))
        visited += id + ",";
    // The ids that unlock returned, each followed by a comma: two ids a and b are logged as
    // "a,b,".
    Log::Warn(visited);
}

// ---- the page around it

void ShooterHubScreenDevelopment::onMovieLoaded() {
    for (const char* name : {"missionsBtn", "equipBtn", "weaponsBtn"}) UIUtil::setUIVisible(_movie, name, false);
}

void ShooterHubScreenDevelopment::onAdded() {
    const auto missions =
        UIUtil::createScreen<ShooterMissionsScreen>("UI/ShooterMissionsScreen.swf:missionsScreen", true);
    // Must be done before anyone can press start, because _onClickStartMission uses the pointer
    // unchecked.
    missions->init(*this);
    addChild(missions);
}

void ShooterHubScreenDevelopment::debugStartShooter(const Text& missionId) {
    // The campaign entry is made for this one start, with the debug id, so the mission needs no
    // place on the map.
    ShooterScreen::factory(*this,
                           std::make_shared<const ShooterCampaignDef>(ShooterCampaignDef::kDebugID, missionId, Text()),
                           nullptr, true, false, false);
}

} // namespace ZOL
