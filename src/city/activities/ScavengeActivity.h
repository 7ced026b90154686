// A villager who is out looking for things. The server decides what happens to him; when he is back, the player
// collects.
#pragma once

#include "city/activities/Activity.h"
#include "core/Promise.h"
#include "defs/RewardSet.h"

#include <optional>

namespace ZOL {

// Runs for a time, then waits to be collected.
class CollectActivity : public TimedActivity {
public:
    void update(std::int64_t) override {}
    std::int64_t getFinishTimeSecs() const override { return startTime + getDurationSecs(); }

    virtual bool onCollect(ASObject* resourceResponse) = 0;
    virtual std::int64_t getDurationSecs() const = 0;
    virtual bool canCollect(std::int64_t curTimeSecs) { return curTimeSecs >= getFinishTimeSecs(); }

    bool collectActivity(std::int64_t curTimeSecs);
    PromisePtr fastComplete(const CostSet& cost); // it can be collected at once then
};

// Something that happened on the way.
struct ScavengeEvent {
    std::string defID;
    const ScavengeEventDef* def = nullptr; // null for a kind that the data don't have
    bool success = false;
    std::int32_t healthDelta = 0;
    std::int64_t xpGain = 0, metaScore = 0;
    std::optional<RewardSummary> rewards;
    ASMap<std::string, std::int64_t> resourceRewards;

    static std::vector<ScavengeEvent> parseEvents(const ASArray* eventsArr);
};

class ScavengeActivity : public CollectActivity {
public:
    static constexpr const char* kKind = "scavenge";

    bool isKnown() const override { return location != nullptr; }
    void update(std::int64_t curTimeSecs) override; // tells once that he is back
    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;
    bool onCollect(ASObject* resourceResponse) override;
    std::int64_t getDurationSecs() const override { return location ? location->time : 0; }
    bool canCollect(std::int64_t curTimeSecs) override;

    CostSet getFastCompleteCost() const;
    // Sums over all that happened.
    std::optional<RewardSummary> getAllRewards() const;
    ASMap<std::string, std::int64_t> getAllResourceRewards() const; // those among the rewards too
    ASMap<std::string, std::int64_t> getStoredResources() const;    // of these, what there is room for
    std::int64_t getTotalXPGain() const;
    std::int32_t getTotalHealthDelta() const;
    std::int64_t getTotalMetaScore() const;

    const ScavengeLocationDef* location = nullptr;    // null for a place that the data don't have: he never returns
    std::optional<std::vector<ScavengeEvent>> events; // nothing until the server has sent them
    bool returnedFromScavenging = false;
};

} // namespace ZOL
