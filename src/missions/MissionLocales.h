// The names of the shooter's missions, as keys of texts.
#pragma once

#include "shooter/defs/ShooterCampaignDef.h"

namespace ZOL::MissionLocales {

inline constexpr const char *kGenericMissionLocale = "sh_mission_generic",
                            *kGenericEliteMissionLocale = "sh_elite_mission_generic",
                            *kGenericLootMissionLocale = "sh_loot_mission_generic",
                            *kGenericObjectiveLocale = "sh_obj_generic";

std::string getCampaignTitleLocID(const ShooterCampaignDef* campaignDef);
// What is to be done there.
std::string getNarrativeObjectiveLocID(const ShooterCampaignDef* campaignDef);

} // namespace ZOL::MissionLocales
