#include "city/activities/PersistentActivity.h"

#include "city/state/CityContext.h"

namespace ZOL {

void PersistentActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                           const ASObject& obj) {
    Activity::setFromJSONObject(city, activityDef, mapGUID, obj);
    startTime = obj.getLong("staT", 0);
}

void PersistentActivity::update(std::int64_t curTimeSecs) {
    const std::int64_t due = getFinishTimeSecs();
    if (due <= 0 || curTimeSecs < due) return;
    Log::Info("Resolving persistent activity: " + def->id + " - id: " + id.ToString() +
              " - rt: " + std::to_string(due) + " - ct: " + std::to_string(curTimeSecs));
    doResolve(curTimeSecs);
    tellUpdated();
}

} // namespace ZOL
