#include "city/state/CityStart.h"

#include "city/activities/ActivityKinds.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/state/CityContext.h"
#include "content/LoadProxy.h"
#include "core/Util.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

namespace {

using QuenCore::Util::compareVals;

CityContext* city() { return UserManager::user ? UserManager::user->cityContext.get() : nullptr; }

void _onCityMetaChanged(User& user, CityMetaEvent& evt) { user.setCityMetaScore(evt.score); }

void openCity(User& user) {
    user.cityContext = std::make_shared<CityContext>();
    user.cityContext->initUserData(&user);
    user.cityContext->setFromJSONObject(*user.serverObj);
    user.cityContext->addEventListener(CityEvent::META_SCORE_CHANGED, &user, _onCityMetaChanged);
}

// It is worked out once for each `stateData`, which keeps it under `key`. Sums are long numbers, which the words for
// "equal" never match with a count: see Util::compareVals.
template<class Find>
ConditionChecks::NamedCheck check(const char* key, const Find& find) {
    return [=](ASObject& stateData, std::string_view target, std::int32_t count, std::string_view op) {
        if (!city()) return false;
        if (!stateData.hasOwnProperty(key)) stateData.put(key, Value::of(find(*city())));
        const Value& found = stateData.get(key);
        using Found = decltype(find(*city()));
        if constexpr (std::is_arithmetic_v<Found>) {
            return compareVals(op, found.as<Found>(), count);
        } else {
            const auto& parts = found.as<Found>();
            if (!target.empty()) return compareVals(op, parts[target], count);
            std::int64_t all = 0;
            for (const auto& [id, part] : parts) all += part;
            return compareVals(op, all, count);
        }
    };
}

// What tutorials and hints ask of the city.
void addChecks() {
    ConditionChecks::addChecks(
        {{"resDelta", check("resDelta", [](CityContext& city) { return city.getResourceDeltas(); })},
         {"resCollect", check("resCollect", [](CityContext& city) { return city.getResourcesCollectable(); })},
         {"resStock", check("resStock", [](CityContext& city) { return city.getResourceStocks(); })},
         {"defendEvent", check("defendEvent", [](CityContext& city) { return city.getDefendEventCount(); })},
         {"workerSpace",
          check("workerSpace", [](CityContext& city) { return city.getMaxVillagers() - city.villagers.size(); })},
         {"gateWorkers", check("gateWorkers",
                               [](CityContext& city) {
                                   const auto gate = city.findActivityOfType<VillagerGenActivity>();
                                   return gate ? static_cast<std::int32_t>(gate->genVillagers.size()) : 0;
                               })},
         {"gateOpen", check("gateOpen",
                            [](CityContext& city) {
                                return std::int32_t(calculateGatePower(city) != GatePower::UnpoweredClosed);
                            })},
         {"buildingSpace", check("buildingSpace", [](CityContext& city) { return city.getBuildingSpace(); })},
         {"workersUnassigned", check("unassigned", [](CityContext& city) { return city.countUnassignedWorkers(); })},
         {"workersFor", check("workersFor", [](CityContext& city) { return city.countWorkersFor(); })},
         {"workersToEquip", check("workersToEquip", [](CityContext& city) { return city.countWorkersToEquip(); })},
         {"workersToRead", check("workersToRead", [](CityContext& city) { return city.countWorkersToRead(); })},
         {"workersDead",
          check("workersDead", [](CityContext& city) { return city.villagers.size() - city.countLiving(); })},
         {"workersAway", check("workersAway",
                               [](CityContext& city) { // who is back counts no more
                                   const auto trips = city.activitiesOfType<ScavengeActivity>();
                                   return static_cast<std::int32_t>(std::ranges::count(
                                       trips, false, [](const auto& trip) { return trip->returnedFromScavenging; }));
                               })},
         {"resMinPercent", check("resMinPercent", [](CityContext& city) { return city.getResMinPercent(); })},
         {"buildingUpgrade", check("buildingUpgrade", [](CityContext& city) { return city.getUpgradableUnits(); })},
         {"researchOpen", check("researchOpen", [](CityContext& city) { return city.countOpenResearch(); })},
         {"coins",
          check("coins", [](CityContext& city) { return city.user->currency.getStaticCurrencySet().cSoftC().val; })},
         {"canBuild",
          [](ASObject&, std::string_view target, std::int32_t count, std::string_view op) {
              const CityUnitDef* unitDef = cityDefs().getUnitDef(target, 0);
              return city() && unitDef && compareVals(op, std::int32_t(city()->canBuildUnit(*unitDef)), count);
          }},
         {"cityQuestsPending",
          check("cityQuestsPending", [](CityContext& city) { return city.getUnfinishedCityQuests(); })}});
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
