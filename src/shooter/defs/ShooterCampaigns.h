// How missions of the shooter's campaign stand for one another: a story that was won with all its stars is played on as
// one of its searches. Client and server go by the same rules.
#pragma once

#include "shooter/defs/ShooterDefs.h"

namespace ZOL::ShooterCampaigns {

// Whether it stands on its map's road, which elite missions have to themselves.
bool isOnRoad(const ShooterCampaignDef& mission, bool ofElite);

// The story that a search repeats; any other mission is its own.
const ShooterCampaignDef& parentOf(const ShooterCampaignDef& mission, const ShooterDefs& defs);
// What is played in its place: the search won least, of several the first. The mission itself when there is none.
const ShooterCampaignDef& dealGrindMissionFor3StarStory(const ShooterCampaignDef& mission, const ShooterDefs& defs,
                                                        const ShooterMissions& missions);
// A bit for each, won in the mission or in its story.
std::int32_t starsOf(const ShooterCampaignDef& mission, const ShooterDefs& defs, const ShooterMissions& missions);
bool isRaidMission(const ShooterCampaignDef& mission, const ShooterDefs& defs);
// It can be won without being played.
bool canRaid(const ShooterCampaignDef& mission, const ShooterDefs& defs, const ShooterMissions& missions);

// For developers: as if everything that it needs had been won, and it itself never. Gives the missions that were looked
// at, itself first; none when there is no such mission.
std::vector<std::string> unlock(const std::string& id, const ShooterDefs& defs, ShooterMissions& missions);

// The mission whose weapon is lent today; another one each day. Null without any.
struct Trial {
    const ShooterCampaignDef* mission = nullptr;
    std::int64_t end = 0; // s
};
Trial trialAt(std::int64_t now, const ShooterDefs& defs);

} // namespace ZOL::ShooterCampaigns
