/*
 * Ties the names of activity kinds to the classes behind them, and joins activities made on the
 * client to the city. The class map pairs each kind with a maker, while setFromJSONObject fills
 * the defs by id. joinCity looks its kind up in those defs, so they have to be loaded before it is
 * called.
 */
#include "city/activities/ActivityKinds.h"

#include "city/activities/ActionActivities.h"
#include "city/activities/DefendEventActivity.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/ReliefActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/activities/ZombieSpawnActivity.h"
#include "city/state/CityContext.h"
#include "core/Reflect.h"

namespace ZOL {

// The key is the class's own kKind, so a class and its entry in the map can't disagree on the
// name.
template<class T>
static std::pair<const std::string, ActivityDefs::ClassMap::Type> kind() {
    return {T::kKind, ActivityDefs::ClassMap::of<T>([] { return ActivityPtr(std::make_shared<T>()); })};
}

const ActivityDefs::ClassMap& ActivityDefs::activityClassMap() {
    // Built on the first call and shared by later ones.
    static const ClassMap classes{
        kind<GenerationActivity>(),   kind<BuildActivity>(),       kind<UpgradeActivity>(),
        kind<HealVillagerActivity>(), kind<VillagerGenActivity>(), kind<ClearRubbleActivity>(),
        kind<TrainingActivity>(),     kind<ClearDebrisActivity>(), kind<ScavengeActivity>(),
        kind<ZombieSpawnActivity>(),  kind<DefendEventActivity>(), kind<RecyclingActivity>(),
        kind<ResearchActivity>(),     kind<ReliefActivity>()};
    return classes;
}

void ActivityDefs::setFromJSONObject(const ASObject& jsonObj) {
    for (const auto& [id, entry] : jsonObj) {
        ActivityDef& def = activityDefs.add(std::string(id), {});
        Json::reflectJson(*entry.as<ObjectRef>(), def);
        // Set after the reflection, so the key of the entry decides the id even if the entry has
        // one of its own.
        def.id = id;
    }
}

bool joinCity(const ActivityPtr& activity, const char* kind, CityContext& context, std::vector<SGuid>* guids,
              const SGuid& unitGUID, const CityUnitDef* unitType) {
    activity->def = ActivityDefs::instance()->getActivityDef(kind);
    // Without a def the city and `guids` stay untouched, and the caller gets false.
    if (!activity->def) {
        Log::Error(std::string("Invalid activity def: ") + kind);
        return false;
    }
    activity->id = SGuid::newSGuid(SGuid::kTypeActivity);
    activity->context = &context;
    activity->unitGUID = unitGUID;
    activity->unitType = unitType;
    // Both hooks may use the fields set above, and the city should get the activity only when they
    // are through.
    activity->initLocal();
    activity->updateCachedValues();
    if (guids) guids->push_back(activity->id);
    context.registerActivity(activity);
    return true;
}

} // namespace ZOL
