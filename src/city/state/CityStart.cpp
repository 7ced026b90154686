#include "city/state/CityStart.h"

#include "city/activities/ActivityKinds.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/state/CityContext.h"
#include "content/LoadProxy.h"
#include "core/Util.h"
#include "net/ConditionChecks.h"
#include "net/UserManager.h"

namespace ZOL {

namespace {

using QuenCore::Util::compareVals;

CityContext* city() { return UserManager::user ? UserManager::user->cityContext.get() : nullptr; }

void onMetaScoreChanged(User& user, CityMetaEvent& evt) { user.setCityMetaScore(evt.score); }

void openCity(User& user) {
    user.cityContext = std::make_shared<CityContext>();
    user.cityContext->initUserData(&user);
    user.cityContext->setFromJSONObject(*user.serverObj);
    user.cityContext->addEventListener(CityEvent::META_SCORE_CHANGED, &user, onMetaScoreChanged);
}

// What tutorials and hints ask of the city. It is worked out once for each `stateData`, which keeps it under `key`.
template<class Find>
void addCheck(const char* name, const char* key, const Find& find) {
    ConditionChecks::addCheck(
        name, [=](ASObject& stateData, std::string_view target, std::int32_t count, std::string_view op) {
            if (!city()) return false;
            if (!stateData.hasOwnProperty(key)) stateData.put(key, Value::of(find(*city())));
            const Value& found = stateData.get(key);
            if (found.isNumber()) return compareVals(op, found, count);
            if (!target.empty()) {
                const Value member = found.boxed()->member(target);
                return compareVals(op, member.isNull() ? Value(0) : member, count);
            }
            std::int64_t sum = 0;
            if constexpr (requires { find(*city()).keys(); })
                for (const auto& [id, amount] : found.as<decltype(find(*city()))>()) sum += amount;
            return compareVals(op, sum, count);
        });
}

void addChecks() {
    addCheck("resDelta", "resDelta", [](CityContext& city) { return city.getResourceDeltas(); });
    addCheck("resCollect", "resCollect", [](CityContext& city) { return city.getResourcesCollectable(); });
    addCheck("defendEvent", "defendEvent", [](CityContext& city) { return city.getDefendEventCount(); });
    addCheck("workerSpace", "workerSpace",
             [](CityContext& city) { return city.getMaxVillagers() - city.villagers.size(); });
    addCheck("gateWorkers", "gateWorkers", [](CityContext& city) {
        const auto gate = city.findActivityOfType<VillagerGenActivity>();
        return gate ? static_cast<std::int32_t>(gate->genVillagers.size()) : 0;
    });
    addCheck("buildingSpace", "buildingSpace", [](CityContext& city) { return city.getBuildingSpace(); });
    addCheck("workersUnassigned", "unassigned", [](CityContext& city) { return city.countUnassignedWorkers(); });
    addCheck("resMinPercent", "resMinPercent", [](CityContext& city) { return city.getResMinPercent(); });
    addCheck("buildingUpgrade", "buildingUpgrade", [](CityContext& city) { return city.getUpgradableUnits(); });
    addCheck("cityQuestsPending", "cityQuestsPending",
             [](CityContext& city) { return city.getUnfinishedCityQuests(); });
}

} // namespace

void connectCity() {
    LoadProxy::reader("activities").add([](const ObjectRef& data) {
        ActivityDefs::instance()->setFromJSONObject(*data);
    });
    LoadProxy::reader("city").add([](const ObjectRef& data) { CityDefs::instance()->setFromJSONObject(*data); });
    User::onPostInit.add(openCity);
    UserManager::awardVillagers.add([](const ASObject& villagerData) {
        if (CityContext* context = city()) context->awardVillagers(&villagerData);
    });
    ConditionChecks::villagers = [] { return city() ? Value(city()->villagers.size()) : Value(); };
    addChecks();
}

} // namespace ZOL
