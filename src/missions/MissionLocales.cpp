#include "missions/MissionLocales.h"

#include "core/Log.h"
#include "ui/LocaleManager.h"

namespace ZOL::MissionLocales {

std::string getCampaignTitleLocID(const ShooterCampaignDef* campaignDef) {
    if (!campaignDef) return kGenericMissionLocale;
    if (LocaleManager::instance()->hasStringID(campaignDef->id)) return campaignDef->id;
    Log::Error("Using fallback campaign title - please set locale for " + campaignDef->id);
    switch (campaignDef->type) {
    case ShooterCampaignDef::MapMissionType::GRIND: return kGenericLootMissionLocale;
    case ShooterCampaignDef::MapMissionType::ELITE: return kGenericEliteMissionLocale;
    default: return kGenericMissionLocale;
    }
}

std::string getNarrativeObjectiveLocID(const ShooterCampaignDef* campaignDef) {
    return campaignDef && !campaignDef->locObjective.isNull() ? campaignDef->locObjective.str()
                                                              : kGenericObjectiveLocale;
}

} // namespace ZOL::MissionLocales
