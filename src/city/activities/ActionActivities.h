// What the player starts and what ends by itself: buildings under construction, debris and rubble that are cleared,
// research.
#pragma once

#include "city/activities/Activity.h"
#include "core/Promise.h"

namespace ZOL {

class ActionActivity : public TimedActivity {
public:
    void update(std::int64_t curTimeSecs) override;
    std::int64_t getFinishTimeSecs() const override { return startTime + getDurationSecs(); }

    // What is finished takes effect. `guids` gets the ids of what this makes.
    virtual void onComplete(std::vector<SGuid>& guids, std::int64_t curTimeSecs) = 0;
    virtual std::int64_t getDurationSecs() const;
    virtual CostSet getRushCost() const { return {}; }

    // Now, when the time is up or for a price. Rejected when neither is so.
    DeferredPtr complete(std::int64_t curTimeSecs, const CostSet* completeCost);

protected:
    bool isKnown() const override { return unitType != nullptr; }

private:
    bool finish(std::int64_t curTimeSecs, const CostSet* completeCost); // false the second time
    bool isFinished = false;
};

class BuildActivity : public ActionActivity {
public:
    static constexpr const char* kKind = "add_building";
    void onComplete(std::vector<SGuid>& guids, std::int64_t curTimeSecs) override;
};

class UpgradeActivity : public ActionActivity {
public:
    static constexpr const char* kKind = "upgrade_building";
    void onComplete(std::vector<SGuid>& guids, std::int64_t curTimeSecs) override;
};

class ClearDebrisActivity : public ActionActivity {
public:
    static constexpr const char* kKind = "clear_debris";
    void onComplete(std::vector<SGuid>& guids, std::int64_t curTimeSecs) override;
};

class ClearRubbleActivity : public ActionActivity {
public:
    static constexpr const char* kKind = "clear_rubble";
    void onComplete(std::vector<SGuid>& guids, std::int64_t curTimeSecs) override;
    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;

    std::int32_t nextCityStage = 0;
};

class ResearchActivity : public ActionActivity {
public:
    static constexpr const char* kKind = "research";
    void onComplete(std::vector<SGuid>& guids, std::int64_t curTimeSecs) override;
    std::int64_t getDurationSecs() const override { return researchDef ? researchDef->time : 0; }
    CostSet getRushCost() const override;
    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;

    const ResearchDef* researchDef = nullptr;

private:
    bool isKnown() const override { return researchDef != nullptr; }
};

} // namespace ZOL
