// Lives as long as the city and comes due again and again: arrivals, zombies, attacks.
#pragma once

#include "city/activities/Activity.h"

namespace ZOL {

class PersistentActivity : public Activity {
public:
    void update(std::int64_t curTimeSecs) override;
    bool pauseActivity(std::int64_t) override { return false; }
    bool resumeActivity(std::int64_t) override { return false; }
    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;

    // When it is due. Must move the finish time on, or it is called every second.
    virtual void doResolve(std::int64_t curTimeSecs) = 0;

    std::int64_t startTime = 0; // each kind's own
};

} // namespace ZOL
