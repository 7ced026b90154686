// The kinds of activity by the names that data and server use, and what activities.jsn says of each.
#pragma once

#include "city/activities/Activity.h"
#include "client/VexoSingleton.h"
#include "core/TypeTable.h"

namespace ZOL {

class ActivityDefs : public ClientCore::VexoSingleton<ActivityDefs> {
public:
    using ClassMap = TypeTable<ActivityPtr>;
    static const ClassMap& activityClassMap();

    void setFromJSONObject(const ASObject& jsonObj);
    const ActivityDef* getActivityDef(std::string_view defID) const { return activityDefs.find(defID); } // or null

    ASMap<std::string, ActivityDef> activityDefs;
};

// Makes one on the client, joins it to the city and adds its new id to `guids`, if given, so that the server's name for
// it is learnt from the reply. Null, with an error in the log, when the data don't have its kind.
template<class T>
std::shared_ptr<T> createLocalActivity(CityContext& context, std::vector<SGuid>* guids, const SGuid& unitGUID,
                                       const CityUnitDef* unitType) {
    const auto activity = std::make_shared<T>();
    return joinCity(activity, T::kKind, context, guids, unitGUID, unitType) ? activity : nullptr;
}
bool joinCity(const ActivityPtr& activity, const char* kind, CityContext& context, std::vector<SGuid>* guids,
              const SGuid& unitGUID, const CityUnitDef* unitType);

} // namespace ZOL
