// How far the player got in a mission of the shooter's campaign. Client and server count alike.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"
#include "rules/DayCount.h"

#include <string>

namespace ZOL {

class UserMissionData : public DayCount {
public:
    static constexpr std::int32_t kStarsRequiredForRaid = 7; // all three: a bit each

    explicit UserMissionData(std::string id) : campaignId(std::move(id)) {}
    UserMissionData(std::string id, const ASObject& data);
    ObjectRef toObject() const;

    bool is3StarComplete() const { return attemptCount >= 1 && winCount >= 1 && stars == kStarsRequiredForRaid; }
    // Counts a mission that has ended. Only victories use up the attempts of a day, where there is a limit.
    void countMission(bool won, std::uint8_t earnedStars, bool isDaily, std::int64_t now, std::int64_t dayStart);

    std::string campaignId;
    std::int32_t attemptCount = 0, winCount = 0;
    std::int32_t stars = 0;
};

} // namespace ZOL
