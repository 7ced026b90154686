#include "shooter/defs/ShooterCampaigns.h"

#include "core/Log.h"
#include "shooter/defs/UserMissionData.h"

#include <algorithm>

namespace ZOL::ShooterCampaigns {

using Type = ShooterCampaignDef::MapMissionType;

bool isOnRoad(const ShooterCampaignDef& mission, bool ofElite) {
    if (ofElite) return mission.type == Type::ELITE;
    return mission.type == Type::STORY || mission.type == Type::TUTORIAL || mission.type == Type::CONSUMABLE;
}

const ShooterCampaignDef& parentOf(const ShooterCampaignDef& mission, const ShooterDefs& defs) {
    if (mission.type != Type::GRIND) return mission;
    for (const std::string& id : mission.prerequisitesAll)
        if (const auto story = defs.campaignMissions[id]; story && story->type == Type::STORY) return *story;
    return mission;
}

const ShooterCampaignDef& dealGrindMissionFor3StarStory(const ShooterCampaignDef& mission, const ShooterDefs& defs,
                                                        const ShooterMissions& missions) {
    const auto record = missions[mission.id];
    if (mission.type != Type::STORY || !record || !record->is3StarComplete()) return mission;
    const ShooterCampaignDef* chosen = &mission;
    std::int32_t fewestWins = 0;
    for (const auto& [id, grind] : defs.campaignMissions) {
        if (grind->type != Type::GRIND || !grind->isUnlocked(missions) ||
            std::ranges::find(grind->prerequisitesAll, mission.id) == grind->prerequisitesAll.end())
            continue;
        const auto played = missions[id];
        if (!played) return *grind;
        if (chosen != &mission && played->winCount >= fewestWins) continue;
        chosen = grind.get();
        fewestWins = played->winCount;
    }
    return *chosen;
}

std::int32_t starsOf(const ShooterCampaignDef& mission, const ShooterDefs& defs, const ShooterMissions& missions) {
    const auto won = [&missions](const std::string& id) { return missions[id] ? missions[id]->stars : 0; };
    return won(mission.id) | won(parentOf(mission, defs).id);
}

bool isRaidMission(const ShooterCampaignDef& mission, const ShooterDefs& defs) {
    const Type type = parentOf(mission, defs).type;
    return type == Type::STORY || type == Type::ELITE;
}

bool canRaid(const ShooterCampaignDef& mission, const ShooterDefs& defs, const ShooterMissions& missions) {
    return isRaidMission(mission, defs) && mission.isUnlocked(missions) &&
           starsOf(mission, defs, missions) == UserMissionData::kStarsRequiredForRaid;
}

std::vector<std::string> unlock(const std::string& id, const ShooterDefs& defs, ShooterMissions& missions) {
    if (const auto own = missions[id]) own->winCount = 0;
    std::vector<const ShooterCampaignDef*> stack{defs.campaignMissions[id].get()};
    std::vector<std::string> visited;
    while (!stack.empty()) {
        const ShooterCampaignDef* mission = stack.back();
        stack.pop_back();
        if (!mission || std::ranges::find(visited, mission->id) != visited.end()) continue;
        for (const auto* needed : {&mission->prerequisitesAny, &mission->prerequisitesAll}) {
            for (const std::string& before : *needed) {
                const ShooterCampaignDef* def = defs.campaignMissions[before].get();
                if (!def) {
                    Log::Error("Campaign mission " + before + " does not exist in " + mission->id);
                    continue;
                }
                if (!missions[before]) {
                    missions.put(before, std::make_shared<UserMissionData>(before));
                    missions[before]->attemptCount = 1;
                }
                missions[before]->winCount++;
                stack.push_back(def);
            }
        }
        visited.push_back(mission->id);
    }
    return visited;
}

Trial trialAt(std::int64_t now, const ShooterDefs& defs) {
    constexpr std::int64_t kDay = 86'400;
    std::vector<const ShooterCampaignDef*> trials;
    for (const auto& [id, mission] : defs.campaignMissions)
        if (mission->type == Type::ROTATING_TRIAL && mission->trial) trials.push_back(mission.get());
    if (trials.empty()) return {};
    const std::int64_t day = (now - defs.dailyMissionUTCOffsetSeconds) / kDay;
    return {trials[static_cast<std::size_t>(day) % trials.size()],
            (day + 1) * kDay + defs.dailyMissionUTCOffsetSeconds};
}

} // namespace ZOL::ShooterCampaigns
