// A mission of the shooter's campaign map: what it costs and pays, and how often it may be played.
#pragma once

#include "core/Reflected.h"
#include "defs/CostSet.h"

#include <string>
#include <vector>

namespace ZOL {

class UserMissionData;

class ShooterCampaignDef {
public:
    enum class MapMissionType : std::int32_t {
        STORY,
        TUTORIAL,
        SIDE,
        GRIND,
        CONSUMABLE,
        ELITE,
        SPECIAL,
        ROTATING_TRIAL,
    };

    ShooterCampaignDef(std::string id, const ASObject& obj, std::int32_t sortHint);

    // Each victory pays the next set, the last one for good; defeats take turns. Empty: none. `record` may be null.
    std::string rewardID(const UserMissionData* record, bool won) const;

    std::string id;
    std::int32_t sortHint = 0; // its place in the data
    Text missionID;
    MapMissionType type = MapMissionType::STORY;
    std::vector<std::string> prerequisitesAll, prerequisitesAny; // missions to win: all, and one of
    std::int32_t dailyMaxAttemps = 0;                            // below 1: no limit
    std::vector<std::string> arrayRewardID, arrayFailRewardID;
    Text raidRewardID;
    CostSet cost, raidCost;

    REFLECTED(ShooterCampaignDef);
};
const QuenCore::EnumTable& enumOf(ShooterCampaignDef::MapMissionType);

} // namespace ZOL
