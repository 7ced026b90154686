#include "city/state/UserCityDef.h"

#include "city/defs/CityTables.h"
#include "core/Log.h"

#include <algorithm>

namespace ZOL {

std::string UserCityDef::Unit::ToString() const {
    return (unitType ? unitType->id : "") + " (" + std::to_string(x) + ',' + std::to_string(z) + ") " +
           unitGUID.ToString();
}

void UserCityDef::setFromJSONObject(const ASObject& cityDef, const CityTables& defs) {
    units.clear();
    for (const auto& [id, entry] : cityDef)
        _addUnit(SGuid::newSGuid(std::string(id), SGuid::kTypeUnit), *entry.as<ObjectRef>(), defs);
}

void UserCityDef::setFromArray(const ASArray& unitsArr, const CityTables& defs) {
    units.clear();
    for (const Value& entry : unitsArr) {
        const ObjectRef unit = entry.as<ObjectRef>();
        _addUnit(SGuid::newSGuid(unit->get("id").ToString(), SGuid::kTypeUnit), *unit, defs);
    }
}

void UserCityDef::_addUnit(const SGuid& unitGUID, const ASObject& unitObj, const CityTables& defs) {
    const auto unit = std::make_shared<Unit>();
    unit->unitGUID = unitGUID;
    const std::string type = unitObj.get("t").ToString();
    unit->unitType = defs.getUnitDef(type);
    if (!unit->unitType) Log::Error("Invalid unit type: " + type);
    unit->x = unitObj.getInteger("x", 0);
    unit->z = unitObj.getInteger("z", 0);
    unit->variation = unitObj.getInteger("v", 0);
    unit->region = unitObj.getInteger("r", 0);
    units.put(unitGUID, unit);
}

std::vector<CityUnitPtr> UserCityDef::findUnits(std::string_view unitType) const {
    return findUnits(std::vector{std::string(unitType)});
}

std::vector<CityUnitPtr> UserCityDef::findUnits(const std::vector<std::string>& unitTypes) const {
    std::vector<CityUnitPtr> found;
    for (const auto& [id, unit] : units)
        if (unit->unitType && std::ranges::find(unitTypes, unit->unitType->type) != unitTypes.end())
            found.push_back(unit);
    return found;
}

std::vector<std::int32_t> UserCityDef::findUnitLevels(std::string_view unitType) const {
    std::vector<std::int32_t> levels;
    for (const CityUnitPtr& unit : findUnits(unitType)) levels.push_back(unit->unitType->level);
    return levels;
}

std::int32_t UserCityDef::countUnits(std::string_view unitType) const {
    return static_cast<std::int32_t>(findUnits(unitType).size());
}

} // namespace ZOL
