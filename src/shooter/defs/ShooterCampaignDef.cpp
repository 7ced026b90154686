#include "shooter/defs/ShooterCampaignDef.h"

#include "core/EnumTable.h"
#include "core/Reflect.h"
#include "defs/Reader.h"
#include "shooter/defs/UserMissionData.h"

#include <algorithm>

namespace ZOL {

DESCRIBE_ENUM(ShooterCampaignDef::MapMissionType, NAME(STORY), NAME(TUTORIAL), NAME(SIDE), NAME(GRIND),
              NAME(CONSUMABLE), NAME(ELITE), NAME(SPECIAL), NAME(ROTATING_TRIAL));

DESCRIBE(ShooterCampaignDef::Trial, FIELD(weaponId), FIELD(xp), FIELD(evo), FIELD(rarity), FIELD(cost), FIELD(prevcost),
         FIELD(saving), FIELD(localeKey));
DESCRIBE(ShooterCampaignDef, FIELD(missionId), FIELD(rangeType), FIELD(track), FIELD(index), FIELD(locObjective),
         FIELD(weaponTrialLocale), FIELD(prerequisitesAll), FIELD(prerequisitesAny), FIELD(powergateHard),
         FIELD(powergateSoft), FIELD(dailyMaxAttemps), FIELD(position), FIELD(arrayRewardID), FIELD(arrayFailRewardID),
         FIELD(raidRewardID), FIELD(startTutorials), FIELD(winTutorials), FIELD(loseTutorials), FIELD(preloadTutorials),
         FIELD(modTutorialBlock), FIELD(cost), FIELD(raidCost), FIELD(trial));

ShooterCampaignDef::ShooterCampaignDef(std::string campaignId, const ASObject& obj, std::int32_t place)
    : id(std::move(campaignId)), sortHint(place) {
    Json::reflectJson(obj, *this);
    // Newer data may have more kinds.
    type = EnumTable::parseOr(ZOLCore::Reader(obj).get("type").ToString(), MapMissionType::STORY);
}

bool ShooterCampaignDef::isUnlocked(const ShooterMissions& missions) const {
    const auto isWon = [&](const std::string& mission) {
        const auto record = missions[mission];
        return record && record->winCount > 0;
    };
    return std::ranges::all_of(prerequisitesAll, isWon) &&
           (prerequisitesAny.empty() || std::ranges::any_of(prerequisitesAny, isWon));
}

bool ShooterCampaignDef::isCompleted(const ShooterMissions& missions) const {
    const auto record = missions[id];
    return record && record->winCount > 0;
}

bool ShooterCampaignDef::isThreeStars(const ShooterMissions& missions) const {
    const auto record = missions[id];
    return record && record->stars >= UserMissionData::kStarsRequiredForRaid;
}

std::string ShooterCampaignDef::rewardID(const UserMissionData* record, bool won) const {
    const std::vector<std::string>& ids = won ? arrayRewardID : arrayFailRewardID;
    if (ids.empty()) return "";
    const auto wins = static_cast<std::size_t>(record ? record->winCount : 0);
    const auto defeats = static_cast<std::size_t>(record ? std::max(record->attemptCount - record->winCount, 0) : 0);
    return won ? ids[std::min(wins, ids.size() - 1)] : ids[defeats % ids.size()];
}

} // namespace ZOL
