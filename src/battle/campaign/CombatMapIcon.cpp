// The missions on the campaign's map.
#include "battle/campaign/CAPreMissionModalScreen.h"
#include "battle/campaign/CombatCampaignMapScreen.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "net/UserManager.h"
#include "rules/BattleMissionData.h"
#include "ui/LocaleManager.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <limits>

namespace ZOL {

using Map = CombatCampaignMapScreen;
using Type = ZOLCore::BattleCampaignDef::MissionType;
using movie::MovieClip;

namespace {

const ZOLCore::BattleDefs& defs() { return *DataDefs::data()->battleDefs; }

// Once a mission is won, these are played in its place.
bool isGrindOf(const ZOLCore::BattleCampaignDef& grind, const std::string& story) {
    // A grind mission names its story among its prerequisites. The test of the id keeps a mission
    // that lists itself from being its own replacement.
    return grind.mapMissionType == Type::COMBAT_GRIND && grind.id != story &&
           std::ranges::find(grind.prerequisitesAll, story) != grind.prerequisitesAll.end();
}

MapCommon::Clip makeClip(Type type, const char* primary, const char* secondary) {
    // Grind, side and quest missions get the small clip and all others the large one. A
    // QUEST_MISSION thus has "ButtonMapSecondary" as its button and "MapSecondaryMarker" as its
    // marker, a STORY the two primary ones.
    const bool isSmall = type == Type::COMBAT_GRIND || type == Type::COMBAT_SIDE || type == Type::QUEST_MISSION;
    return std::make_shared<MovieClip>(std::string(Map::kswfPath) + (isSmall ? secondary : primary));
}

} // namespace

MapCommon::Clip Map::MapIcon::factory_Marker(const Def& campaignDef) {
    return makeClip(campaignDef.mapMissionType, "MapPrimaryMarker", "MapSecondaryMarker");
}

// The content is looked up inside movieClip, so movieClip has to be declared before _iconClip in
// the class: members are set up in the order of their declaration, not of this list.
Map::MapIcon::MapIcon(CombatCampaignMapScreen& mapScreen, const Def& campaignDef, IconState iconState, int missionNum)
    : movieClip(makeClip(campaignDef.mapMissionType, "ButtonMapPrimary", "ButtonMapSecondary")),
      campaignDef(campaignDef), iconState(iconState), _mapScreen(mapScreen),
      _iconClip(movieClip->child<MovieClip>("content")) {
    movieClip->name = campaignDef.id;
    // All that follows draws into the content. Without it the icon keeps its bare clip and gets no
    // button, so it can't be tapped.
    if (!_iconClip) {
        Log::Warn("Combat battle map button- failed to find button content");
        return;
    }
    _button = UIUtil::createButton(movieClip, [this] { _onButtonClick(); });
    _button->setEnabled(iconState != IconState::LOCKED);
    _iconClip->gotoAndStop(iconState == IconState::LOCKED ? "locked"
                           : iconState == IconState::OPEN ? "active"
                                                          : "complete");
    UIUtil::setUIVisible(_iconClip, "boss", campaignDef.mapMissionType == Type::COMBAT_BOSS);
    _setStars();
    update();
    _setIconType();
    _setMissionNameandNumber(missionNum);
}

void Map::MapIcon::_setIconType() {
    // Indexed by the scenario's missionType without a range test, so the order must follow that
    // enum, and a new type needs an entry here. Type 2 shows "waves"; a mission without a scenario
    // is shown like type 0, as "destroy".
    constexpr const char* kMissionTypes[] = {"destroy", "destroy", "waves", "escort", "first_kill", "pvp"};
    const auto scenario = defs().getBattleScenario(campaignDef.scenario.view());
    if (const auto sign = _iconClip->child<MovieClip>("icon_state"))
        sign->gotoAndStop(kMissionTypes[scenario ? int(scenario->missionType) : 0]);
}

void Map::MapIcon::_setMissionNameandNumber(int missionNum) {
    UIUtil::setUIText(_iconClip, "levelname_txt", LocaleManager::text(campaignDef.nameLocale.str()));
    // Missions are numbered from 0 in the code and from 1 on the map: 0 is shown as "1".
    UIUtil::setUIText(_iconClip, "levelnum_txt", std::to_string(missionNum + 1));
}

// The best of the mission and of those that are played in its place.
int Map::MapIcon::_findBestStarValue() const {
    const BattleMissions& records = UserManager::user->battleMissionData;
    // A mission without a record, one never played, starts at 0.
    std::uint8_t best = records[campaignDef.id] ? records[campaignDef.id]->stars : 0;
    for (const auto& [id, other] : defs().battleCampaignsMap)
        if (other && records[id] && isGrindOf(*other, campaignDef.id)) best = std::max(best, records[id]->stars);
    // The stored values are compared as they are, and only the best is turned into a number of
    // stars.
    return countStars(best);
}

void Map::MapIcon::_setStars() {
    const int stars = _findBestStarValue();
    // With 2 stars, star_0 and star_1 are full and star_2 is empty. A star the clip doesn't have
    // is passed over.
    for (int i = 0; i < 3; i++)
        if (const auto star = _iconClip->find<MovieClip>("stars/star_" + std::to_string(i)))
            star->gotoAndStop(i < stars ? "star_full" : "star_empty");
}

void Map::MapIcon::update() {
    const User::DailyAttemptsInfo attempts = UserManager::user->getCombatDailyAttempts(campaignDef);
    // Only missions with a daily limit show their attempts, and only once they can be played. The
    // text is hidden otherwise, so a later call can also take it away again.
    const bool shows = attempts.isDaily && iconState != IconState::LOCKED;
    UIUtil::setUIVisible(_iconClip, "txt_elite", shows);
    if (!shows) return;
    UIUtil::setUIText(_iconClip, "txt_elite",
                      LocaleManager::text("s_campaign_attempts",
                                          {{"attempt", attempts.curAttemptsLeft}, {"total", attempts.maxAttempts}}));
}

// ---- on

void Map::MapIcon::_onButtonClick() {
    // A won mission can be played again unless it is a side mission. A locked one fails both tests
    // and the tap does nothing.
    const bool isPlayedAgain = iconState == IconState::COMPLETE && campaignDef.mapMissionType != Type::COMBAT_SIDE;
    if (iconState != IconState::OPEN && !isPlayedAgain) return;
    // With the stored chapter and mode gone, the map starts at the next open mission when it is
    // made again. Replaying a won mission keeps them, so the player comes back to the chapter he
    // was in.
    if (iconState == IconState::OPEN) // once it is won, the map leads on
        for (const char* choice : {kPlayerPrefIntTrackIndex, kPlayerPrefIntNameMode, kPlayerPrefStringNameDifficulty})
            UserManager::user->clientSession.forgetInt(choice);
    // The briefing may be for another mission than the one tapped, as a won story hands over to a
    // grind mission. Null means it can't be played, and the map stays as it is.
    if (const ScreenPtr briefing = CAPreMissionModalScreen::factory(dealSelectStoryOrGrindCampaign(campaignDef.id)))
        _mapScreen.addChild(briefing);
}

std::string Map::dealSelectStoryOrGrindCampaign(const std::string& campaignID) {
    const auto def = defs().battleCampaignsMap[campaignID];
    // Only a won story is exchanged. An unknown id, or a mission of another type, comes back
    // unchanged.
    const bool isWonStory = def && def->mapMissionType == Type::STORY && isCompleted(def.get());
    return isWonStory ? _dealGrindMissionForStory(*def) : campaignID;
}

// First those that were never played, then the one won least.
std::string Map::_dealGrindMissionForStory(const Def& def) {
    // The story itself is played again if it has no grind missions.
    std::string chosen = def.id;
    int fewestWins = std::numeric_limits<int>::max();
    for (const auto& [id, grind] : defs().battleCampaignsMap) {
        if (!grind || !isGrindOf(*grind, def.id)) continue;
        const auto record = UserManager::user->battleMissionData[id];
        // Nothing can have fewer wins than a mission without a record, so the search ends at the
        // first of these.
        if (!record) return std::string(id);
        // Of equals the earlier one stays: with 3, 1 and 1 wins the second is chosen.
        if (record->winCount >= fewestWins) continue;
        fewestWins = record->winCount;
        chosen = id;
    }
    return chosen;
}

} // namespace ZOL
