// Where missions stand on a campaign's map: its model has places along a road, and each takes the next one.
#pragma once

#include "defs/BattleCampaignDef.h"

namespace ZOLCore {

constexpr int kPlacesPerEliteMission = 3; // few of them share the long road

// Not beside it, and not hidden.
inline bool isOnRoad(const BattleCampaignDef& mission) {
    using Type = BattleCampaignDef::MissionType;
    const Type type = mission.mapMissionType;
    return mission.hasMapIcon && (type == Type::STORY || type == Type::COMBAT_BOSS || type == Type::COMBAT_SIDE);
}

} // namespace ZOLCore
