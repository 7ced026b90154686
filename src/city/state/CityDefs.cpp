#include "city/state/CityDefs.h"

#include "city/defs/CityRules.h"
#include "city/state/Villager.h"
#include "client/Shell.h"

namespace ZOL {

void CityDefs::setFromJSONObject(const ASObject& data) {
    try {
        CityTables::setFromJSONObject(data);
    } catch (const CityDataError& error) {
        Shell::onFatalError({.message = error.text()});
        return;
    }
    CityLook::setFromJSONObject(data);
}

std::int64_t CityDefs::getHealDuration(const Villager& villager) const {
    return (villager.maxHealth - villager.health) * villagerHealTimeSecs;
}

CostSet CityDefs::getHealCost(const Villager& villager) const {
    return CityRules::healCost(*this, villager.maxHealth - villager.health);
}

std::int64_t CityDefs::getTrainDuration(const Villager& villager, const CityUnitDef& unitType) {
    return villager.def ? CityRules::trainingTime(*villager.def, unitType, villager.rank) : 0;
}

} // namespace ZOL
