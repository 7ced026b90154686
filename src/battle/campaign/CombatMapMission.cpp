// The missions on the campaign's map, and what is played there.
#include "battle/campaign/CAPreMissionModalScreen.h"
#include "battle/campaign/CombatCampaignMapScreen.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "ui/LocaleManager.h"

#include <algorithm>
#include <limits>

namespace ZOL {

using Map = CombatCampaignMapScreen;
using Type = ZOLCore::BattleCampaignDef::MissionType;

namespace {

// Once a mission is won, these are played in its place.
bool isGrindOf(const ZOLCore::BattleCampaignDef& grind, const std::string& story) {
    // Both the type and the prerequisite are needed: side missions may also require this story,
    // but they don't replace it.
    return grind.mapMissionType == Type::COMBAT_GRIND && grind.id != story &&
           std::ranges::find(grind.prerequisitesAll, story) != grind.prerequisitesAll.end();
}

// The best of the mission and of those that are played in its place.
int _findBestStarValue(const ZOLCore::BattleCampaignDef& def) {
    const BattleMissions& records = UserManager::user->battleMissionData;
    // Stars won in a grind mission count for its story too, so playing on can still raise what the
    // story's icon shows.
    std::uint8_t best = records[def.id] ? records[def.id]->stars : 0;
    for (const auto& [id, other] : DataDefs::battles().battleCampaignsMap)
        if (other && records[id] && isGrindOf(*other, def.id)) best = std::max(best, records[id]->stars);
    return countStars(best);
}

} // namespace

// Turns a def into the plain data from which the map draws an icon. Both functions in it hold the
// def by reference, so the def has to outlive the mission.
CampaignMapScreen::Mission Map::missionOf(const Def& def) {
    constexpr const char* kMissionTypes[] = {"destroy", "destroy", "waves", "escort", "first_kill", "pvp"};
    // There may be no scenario under that name; the sign is then the first of the list above.
    // Otherwise missionType picks it, so the list has to keep the order of that enum.
    const auto scenario = DataDefs::battles().getBattleScenario(def.scenario.view());
    const Type type = def.mapMissionType;
    // Fixed when the mission is built, and the tap uses this same value. After a change of
    // progress the missions have to be built again, or a tap would still act on the old state. The
    // attempts, however, are asked for anew at each call.
    const IconState state = _getMissionState(def);
    return {.id = def.id,
            .name = LocaleManager::text(def.nameLocale.str()),
            .state = state,
            .isSmall = type == Type::COMBAT_SIDE || type == Type::QUEST_MISSION,
            .isBoss = type == Type::COMBAT_BOSS,
            .sign = kMissionTypes[scenario ? int(scenario->missionType) : 0],
            .stars = _findBestStarValue(def),
            .attempts = [&def] { return UserManager::user->getCombatDailyAttempts(def); },
            .onTap = [this, &def, state] { openMission(def, state); }};
}

// ---- on

void Map::forgetChoices() {
    // All three go together: the hub reads the difficulty and the map the other two, so one left
    // behind would make them disagree.
    for (const char* choice : {kPlayerPrefIntTrackIndex, kPlayerPrefIntNameMode, kPlayerPrefStringNameDifficulty})
        UserManager::user->clientSession.forgetInt(choice);
}

void Map::openMission(const Def& def, IconState state) {
    // Side missions are done once they are won, the other types can be repeated.
    const bool isPlayedAgain = state == IconState::COMPLETE && def.mapMissionType != Type::COMBAT_SIDE;
    if (state != IconState::OPEN && !isPlayedAgain) return;
    if (state == IconState::OPEN) // once it is won, the map leads on
        forgetChoices();
    // The id goes through the choice of story or grind first, so the briefing shows what will
    // really be played. No briefing comes for a mission that can't be played.
    if (const ScreenPtr briefing = CAPreMissionModalScreen::factory(dealSelectStoryOrGrindCampaign(def.id)))
        addChild(briefing);
}

std::string Map::dealSelectStoryOrGrindCampaign(const std::string& campaignID) {
    const auto def = DataDefs::battles().battleCampaignsMap[campaignID];
    // The type is tested because only stories have grind missions that take over; a won boss, for
    // instance, is simply played again.
    const bool isWonStory = def && def->mapMissionType == Type::STORY && isCompleted(def.get());
    return isWonStory ? _dealGrindMissionForStory(*def) : campaignID;
}

// First those that were never played, then the one won least.
std::string Map::_dealGrindMissionForStory(const Def& def) {
    std::string chosen = def.id;
    // Starts at the largest int, so that the first grind mission with a record is taken whatever
    // its count, short of that maximum.
    int fewestWins = std::numeric_limits<int>::max();
    for (const auto& [id, grind] : DataDefs::battles().battleCampaignsMap) {
        if (!grind || !isGrindOf(*grind, def.id)) continue;
        const auto record = UserManager::user->battleMissionData[id];
        // Ends the search even if a mission with a record was already chosen: after one with 1
        // win, one never played still goes first.
        if (!record) return std::string(id);
        // Strictly fewer wins are needed to replace the choice, so equal counts keep the order of
        // the defs. Wins of 2, 0 and 0 give the second.
        if (record->winCount >= fewestWins) continue;
        fewestWins = record->winCount;
        chosen = id;
    }
    return chosen;
}

} // namespace ZOL
