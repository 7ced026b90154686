// Whatever takes time in the city: a building under construction, a trip, a wound that heals, zombies that gather. The
// city keeps them by id and updates them every second; the server has the same.
//
// A new kind: derive from one of the bases here or beside, read its keys after the base has read its own, and give it a
// line in ActivityKinds.cpp.
#pragma once

#include "city/defs/ActivityRecords.h"
#include "city/state/Villager.h"
#include "core/Promise.h"
#include "net/GatewayCall.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class CityContext;
struct CityCommand;
class Activity;
using ActivityPtr = std::shared_ptr<Activity>;

class Activity : public std::enable_shared_from_this<Activity> {
public:
    Activity() = default;
    Activity(const Activity&) = delete;
    virtual ~Activity() = default;

    virtual void register_() {}  // joins the city: listens to its events
    virtual void deregister() {} // leaves it
    virtual void update(std::int64_t curTimeSecs) = 0;
    // True when the state has changed.
    virtual bool pauseActivity(std::int64_t curTimeSecs) = 0;
    virtual bool resumeActivity(std::int64_t curTimeSecs) = 0;
    virtual std::int64_t getFinishTimeSecs() const = 0;
    virtual void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                   const ASObject& obj);
    // False when it names what the data don't have: the city goes on without it.
    virtual bool isKnown() const { return true; }
    virtual void initLocal() {}          // made here, before the server knows of it
    virtual void updateCachedValues() {} // building or workers have changed

    virtual std::int64_t getTimeToFinish() const; // s; up to 0: it isn't running
    // Their links to this activity end. With a name, an event tells of each.
    void releaseVillagers(std::string_view eventName);
    void addExperience(std::int64_t xpGain);
    static std::int64_t calcDuration(std::int64_t baseDuration, std::int64_t storedTime, float durationModifier);

    CityContext* context = nullptr;
    SGuid id;
    const ActivityDef* def = nullptr;
    SGuid unitGUID;                        // its building, or none
    const CityUnitDef* unitType = nullptr; // null for none, and for one that the data don't have
    std::vector<VillagerPtr> villagers;    // who work in it
    bool paused = false;
    std::int64_t storedTime = 0; // seconds that had passed when it was paused
    bool completing = false;

protected:
    // The activity's id follows the player's.
    void send(const CityCommand& command, CallArgs args, std::vector<SGuid> guids = {},
              std::function<void(const ASObject& reply)> onReply = {});
    // CityContext::buy for something that this activity does. The player may be away for a while, so it stays alive,
    // and he has his money back when the city has lost it by then.
    PromisePtr buy(const CostSet& cost, std::function<Value()> refusal, std::function<bool()> apply);
    void tellUpdated(); // "a_updated"
};

// A clock that can be stopped, shared by those that run for a time and are then through.
class TimedActivity : public Activity {
public:
    bool pauseActivity(std::int64_t curTimeSecs) override;
    bool resumeActivity(std::int64_t curTimeSecs) override;
    void setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                           const ASObject& obj) override;

    std::int64_t startTime = 0;
};

} // namespace ZOL
