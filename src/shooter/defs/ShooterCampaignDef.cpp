#include "shooter/defs/ShooterCampaignDef.h"

#include "core/EnumTable.h"
#include "core/Reflect.h"
#include "shooter/defs/UserMissionData.h"

#include <algorithm>

namespace ZOL {

DESCRIBE_ENUM(ShooterCampaignDef::MapMissionType, NAME(STORY), NAME(TUTORIAL), NAME(SIDE), NAME(GRIND),
              NAME(CONSUMABLE), NAME(ELITE), NAME(SPECIAL), NAME(ROTATING_TRIAL));

DESCRIBE(ShooterCampaignDef, FIELD(missionID), FIELD(type), FIELD(prerequisitesAll), FIELD(prerequisitesAny),
         FIELD(dailyMaxAttemps), FIELD(arrayRewardID), FIELD(arrayFailRewardID), FIELD(raidRewardID), FIELD(cost),
         FIELD(raidCost));

ShooterCampaignDef::ShooterCampaignDef(std::string campaignId, const ASObject& obj, std::int32_t place)
    : id(std::move(campaignId)), sortHint(place) {
    Json::reflectJson(obj, *this);
}

std::string ShooterCampaignDef::rewardID(const UserMissionData* record, bool won) const {
    const std::vector<std::string>& ids = won ? arrayRewardID : arrayFailRewardID;
    if (ids.empty()) return "";
    const auto wins = static_cast<std::size_t>(record ? record->winCount : 0);
    const auto defeats = static_cast<std::size_t>(record ? std::max(record->attemptCount - record->winCount, 0) : 0);
    return won ? ids[std::min(wins, ids.size() - 1)] : ids[defeats % ids.size()];
}

} // namespace ZOL
