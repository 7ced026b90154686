/*
 * Ends action activities, either when their time is up or for a price, and lets each kind apply
 * its own effect. Both ways meet in finish, which runs onComplete, takes the activity out of the
 * city, tells the listeners and reports to the server. The isFinished flag lets this happen once,
 * whichever way comes first.
 */
#include "city/activities/ActionActivities.h"

#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"
#include "net/ServerClock.h"

namespace ZOL {

// ---- the base

std::int64_t ActionActivity::getDurationSecs() const { return unitType ? unitType->buildTime : 0; }

void ActionActivity::update(std::int64_t curTimeSecs) {
    // Before the time is up complete just rejects, which is normal here, so the result is dropped.
    if (!paused) complete(curTimeSecs, nullptr);
}

DeferredPtr ActionActivity::complete(std::int64_t curTimeSecs, const CostSet* completeCost) {
    const DeferredPtr done = Deferred::create();
    if (!completeCost) {
        // A start at 1000 with a duration of 60 is due from 1060 on. Without its def an activity
        // has a duration of 0 and would be due at once, hence isKnown comes first.
        if (!isKnown() || curTimeSecs < getFinishTimeSecs()) return done->reject();
        Log::Info("Completing action activity: " + def->id + " - id: " + id.ToString() +
                  " - ft: " + std::to_string(getFinishTimeSecs()) + " - ct: " + std::to_string(curTimeSecs));
        return finish(curTimeSecs, nullptr) ? done->resolve() : done->reject();
    }
    // The time can run out while the purchase is under way, so the refusal looks at isFinished
    // again. The price is copied because completeCost belongs to the caller and may be gone by the
    // time it is applied.
    buy(
        *completeCost, [this] { return isFinished || !isKnown() ? Value(false) : Value(); },
        [this, curTimeSecs, cost = *completeCost] { return finish(curTimeSecs, &cost); })
        ->then([done] { done->resolve(); }, [done] { done->reject(); });
    return done;
}

bool ActionActivity::finish(std::int64_t curTimeSecs, const CostSet* completeCost) {
    // The flag is set before anything else runs, so a second call, even one from a listener to the
    // event below, changes nothing.
    if (std::exchange(isFinished, true)) return false;
    const ActivityPtr self = shared_from_this(); // the city lets go of it now
    std::vector<SGuid> guids;
    onComplete(guids, curTimeSecs);
    context->removeActivity(id);
    context->dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_FINISHED, self));
    // onComplete fills guids, so this call has to come after it.
    send({"activities/resolveActionActivity2", "Activity complete success: ", "Activity complete fail: ", true},
         {{"cost", completeCost ? Value(completeCost->cur.toASObject()) : Value()}, {"time", curTimeSecs}}, guids);
    return true;
}

// ---- the kinds

void BuildActivity::onComplete(std::vector<SGuid>& guids, std::int64_t curTimeSecs) {
    context->cityUnitBuildComplete(&guids, unitGUID, curTimeSecs, nullptr);
}
void UpgradeActivity::onComplete(std::vector<SGuid>&, std::int64_t curTimeSecs) {
    context->cityUnitUpgradeComplete(unitGUID, curTimeSecs);
}
void ClearDebrisActivity::onComplete(std::vector<SGuid>&, std::int64_t) { context->cityDebrisClearComplete(unitGUID); }

void ClearRubbleActivity::onComplete(std::vector<SGuid>&, std::int64_t) {
    context->cityRubbleClearComplete(nextCityStage);
}
void ClearRubbleActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                            const ASObject& obj) {
    ActionActivity::setFromJSONObject(city, activityDef, mapGUID, obj);
    nextCityStage = obj.getInteger("lev", 0);
}

void ResearchActivity::onComplete(std::vector<SGuid>&, std::int64_t) { context->researchComplete(*researchDef); }
void ResearchActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                         const ASObject& obj) {
    ActionActivity::setFromJSONObject(city, activityDef, mapGUID, obj);
    const std::string research = obj.get("rsch").ToString();
    researchDef = cityDefs().researchDefs.find(research);
    // researchDef stays null then: isKnown is false, the duration 0 and the rush cost empty.
    if (!researchDef) Log::Error("The data have no research " + research);
}
CostSet ResearchActivity::getRushCost() const {
    if (!researchDef) return {};
    const CityDefs& defs = cityDefs();
    // While paused, storedTime holds the seconds done; otherwise they count from startTime. With
    // 200 of 600 s done, the price is for the remaining 400.
    const std::int64_t elapsed = paused ? storedTime : ServerClock::getOffsetNowFrame() - startTime;
    return CityRules::rushCost(defs.researchRushCost, researchDef->time - elapsed, defs.researchRushPeriod);
}

} // namespace ZOL
