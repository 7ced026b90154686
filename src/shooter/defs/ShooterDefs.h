// The shooter's definitions. So far its campaign; client and server read the same.
#pragma once

#include "core/ASMap.h"
#include "shooter/defs/ShooterCampaignDef.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class ShooterDefs {
public:
    void setFromJSONObject(const ASObject& data);

    ASMap<std::string, std::shared_ptr<const ShooterCampaignDef>> campaignMissions;
    std::int64_t dailyMissionUTCOffsetSeconds = 0;   // when the shooter's day begins
    std::vector<std::int64_t> dailyMissionRefreshHC; // the price of each further refresh of a day
};

} // namespace ZOL
