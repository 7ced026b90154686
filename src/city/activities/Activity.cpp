/*
 * Holds what activities share: reading their state from JSON, letting workers go, and sending
 * calls and purchases in the activity's name. TimedActivity adds a clock kept in startTime and
 * storedTime, which pausing and resuming turn into each other. An override of setFromJSONObject
 * has to call the base first, as that sets the context, id and def.
 */
#include "city/activities/Activity.h"

#include "city/state/CityContext.h"
#include "core/Convert.h"
#include "core/Round.h"
#include "net/ServerClock.h"

#include <algorithm>

namespace ZOL {

void Activity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID, const ASObject& obj) {
    // With mapGUID the text is a server's id and is turned into the client's; otherwise it is used
    // as it stands.
    const auto idOf = [mapGUID](const Value& text, const char* type) {
        return SGuid::newSGuid(mapGUID ? SGuid::clientGuidFromServer(text.ToString()) : text.ToString(), type);
    };
    context = &city;
    id = idOf(obj.get("activityID"), SGuid::kTypeActivity);
    def = &activityDef;
    paused = obj.hasOwnProperty("p") && Convert::toBool(obj.get("p"));
    storedTime = obj.getLong("strT", 0);
    if (obj.hasOwnProperty("unt")) unitGUID = idOf(obj.get("unt"), SGuid::kTypeUnit);
    if (obj.hasOwnProperty("untT")) unitType = cityDefs().getUnitDef(obj.get("untT").ToString());
    // Reading again replaces the workers instead of doubling them. Ids that the city has no
    // villager for are skipped, so the villagers must be there before this runs.
    villagers.clear();
    if (const Value& workers = obj.get("vgs"); workers.isArray())
        for (const Value& worker : *workers.array())
            if (const VillagerPtr known = city.getVillager(SGuid::fromKey(worker.ToString())))
                villagers.push_back(known);
    // Comes last because it may depend on the building and the workers read above.
    updateCachedValues();
}

std::int64_t Activity::getTimeToFinish() const { return getFinishTimeSecs() - ServerClock::getOffsetNowFrame(); }

void Activity::releaseVillagers(std::string_view eventName) {
    // Goes over a copy, since a listener could change the list during the loop. A villager who
    // already has another activity keeps it.
    for (const VillagerPtr& villager : std::vector(villagers)) {
        if (villager->activity != id) continue;
        villager->activity = {};
        if (!eventName.empty()) context->dispatchEvent(VillagerActivityEvent(eventName, villager, shared_from_this()));
    }
}

void Activity::addExperience(std::int64_t xpGain) {
    for (const VillagerPtr& villager : villagers) context->addVillagerXP(*villager, xpGain);
}

std::int64_t Activity::calcDuration(std::int64_t baseDuration, std::int64_t storedTime, float durationModifier) {
    // A base of 101 with 40 stored leaves 61; a modifier of 0.5 makes that 30.5, cut to 30.
    return Round::towardZero<std::int64_t>(float(baseDuration - storedTime) * durationModifier);
}

void Activity::send(const CityCommand& command, CallArgs args, std::vector<SGuid> guids,
                    std::function<void(const ASObject&)> onReply) {
    args.insert(args.begin(), {"activityID", Value::box(id)});
    context->send(command, std::move(args), std::move(guids), onReply ? whileAlive(this, std::move(onReply)) : onReply);
}

PromisePtr Activity::buy(const CostSet& cost, std::function<Value()> refusal, std::function<bool()> apply) {
    const auto refuse = [self = shared_from_this(), refusal = std::move(refusal)]() -> Value {
        // The city must still hold this very object under its id; another one in its place counts
        // as lost too.
        if (self->context->activities[self->id] != self) return false;
        return refusal ? refusal() : Value();
    };
    return context->buy(cost, refuse, std::move(apply));
}

void Activity::tellUpdated() { context->dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_UPDATED, shared_from_this())); }

void TimedActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                      const ASObject& obj) {
    Activity::setFromJSONObject(city, activityDef, mapGUID, obj);
    startTime = obj.getLong("staT", 0);
}

bool TimedActivity::pauseActivity(std::int64_t curTimeSecs) {
    if (paused) return false;
    // Started at 1000 and paused at 1100, it stores 100. Resumed at 5000, it gets a startTime of
    // 4900, so the pause doesn't count. A startTime of 0 means not started, and both methods leave
    // it so.
    if (startTime != 0) storedTime = std::max<std::int64_t>(0, curTimeSecs - startTime);
    paused = true;
    return true;
}

bool TimedActivity::resumeActivity(std::int64_t curTimeSecs) {
    if (!paused) return false;
    if (startTime != 0) startTime = curTimeSecs - storedTime;
    storedTime = 0;
    paused = false;
    return true;
}

} // namespace ZOL
