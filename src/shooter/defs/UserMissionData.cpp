/*
 * Keeps the tally of one mission and carries it to and from a plain object under the same six
 * keys.
 */
#include "shooter/defs/UserMissionData.h"

namespace ZOL {

UserMissionData::UserMissionData(std::string id, const ASObject& data)
    : DayCount{data.getLong("time", 0), data.getInteger("count", 0), data.getInteger("refresh", 0)},
      campaignId(std::move(id)), attemptCount(data.getInteger("attempts", 0)), winCount(data.getInteger("wins", 0)),
      stars(data.getInteger("stars", 0) & 0xFF) {}

ObjectRef UserMissionData::toObject() const {
    return ASObject::make({{"attempts", attemptCount},
                           {"wins", winCount},
                           {"stars", stars},
                           {"time", dailyTime},
                           {"count", dailyCount},
                           {"refresh", dailyRefresh}});
}

void UserMissionData::countMission(bool won, std::uint8_t earnedStars, bool isDaily, std::int64_t now,
                                   std::int64_t dayStart) {
    if (attemptCount == 0) startDay(now, dayStart); // it may have been raided before, on another day
    // Stars gather as bits: 5 from before and 2 now make 7, enough for a raid. Earning one again
    // changes nothing.
    stars |= earnedStars;
    attemptCount++;
    if (!won) return;
    winCount++;
    if (!isDaily) return;
    // Comes before the increment, so that this victory is added to whatever count startDay leaves.
    startDay(now, dayStart);
    dailyCount++;
}

} // namespace ZOL
