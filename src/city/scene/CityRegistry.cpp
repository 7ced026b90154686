// Which units there are, and how they come and go.
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/scene/CityFigures.h"
#include "city/scene/GateUnit.h"
#include "city/state/CityContext.h"
#include "core/Log.h"
#include "core/TypeTable.h"
#include "render/camera/GameCamera.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

namespace {

using MakeUnit = CityUnitRef (*)();
template<class T>
CityUnitRef make() {
    return engine::create<T>();
}

// By the class that a definition names.
constexpr std::pair<std::string_view, MakeUnit> kClasses[] = {
    {"CityUnit", make<CityUnit>},       {"SequenceUnit", make<SequenceUnit>}, {"BuildingUnit", make<BuildingUnit>},
    {"GateUnit", make<GateUnit>},       {"VillagerUnit", make<VillagerUnit>}, {"ZombieUnit", make<ZombieUnit>},
    {"CityNpcUnit", make<CityNpcUnit>}, {"SniperUnit", make<SniperUnit>},     {"TempUnit", make<TempUnit>}};

} // namespace

CityUnit* City::createUnit(const CityUnitDef* unitDef, int gridX, int gridZ, int region, const Vector3& rotation,
                           const SGuid& unitGUID, const CityUnitData& createData, bool preview, bool attach) {
    if (!unitDef) {
        Log::Error("Trying to create unit with null unitDef");
        return nullptr;
    }
    const auto kind =
        std::ranges::find(kClasses, std::string_view(unitDef->classType), [](const auto& c) { return c.first; });
    const CityUnitRef unit = kind == std::end(kClasses) ? make<CityUnit>() : kind->second();
    unit->unitGUID = unitGUID;
    unit->city = this;
    unit->unitDef = unitDef;
    unit->temporary = !attach;
    unit->preview = preview;
    unit->onCreate(createData);
    unit->region = region;
    unit->unitObj->setParent(unitsRoot, engine::Keep::LocalPose);
    unit->setScale(Vector3::one * camera().getPanTargetScale());
    unit->setPosition(gridX, gridZ);
    unit->setRotation(Quaternion::euler(rotation));
    if (!unitGUID) {
        _unlisted.push_back(unit); // whoever has asked for it doesn't own it
    } else if (attach) {
        guidToUnit[unitGUID] = unit;
        units.push_back(unit);
        listByKind(*unit);
    } else {
        tempGuidToUnit[unitGUID] = unit;
        tempUnits.push_back(unit);
    }
    unit->onPostCreate(createData);
    if (region != _regionIdx) unit->onRegionChanged(_regionIdx);
    return unit;
}

void City::listByKind(CityUnit& unit) {
    if (auto* building = dynamic_cast<BuildingUnit*>(&unit)) buildings.emplace_back(building);
    if (auto* villager = dynamic_cast<VillagerUnit*>(&unit)) villagers.emplace_back(villager);
    if (auto* npc = dynamic_cast<NpcUnit*>(&unit)) npcUnits.emplace_back(npc);
}

void City::attachUnit(CityUnit& unit, bool applyDef) {
    if (guidToUnit.contains(unit.unitGUID)) return;
    const CityUnitRef held = &unit;
    guidToUnit[unit.unitGUID] = held;
    units.push_back(held);
    tempGuidToUnit.erase(unit.unitGUID);
    std::erase(tempUnits, held);
    unit.onAttached();
    listByKind(unit);
    auto* building = dynamic_cast<BuildingUnit*>(&unit);
    if (!building) return;
    building->createFootprint();
    if (!applyDef) return;
    const auto entry = std::make_shared<UserCityDef::Unit>();
    entry->unitGUID = unit.unitGUID;
    entry->unitType = unit.unitDef;
    entry->x = unit.x;
    entry->z = unit.z;
    entry->variation = unit.variation;
    unit.cityDef = entry;
    _context->cityDef.units.put(unit.unitGUID, entry);
}

void City::onUnitRemoved(CityUnit* unit) {
    const CityUnitRef held = unit;
    if (const auto* building = dynamic_cast<const BuildingUnit*>(unit); building && !grid.nodes.empty())
        markBuilding(*building, false);
    if (_selectedUnit == held) deselectUnit();
    guidToUnit.erase(unit->unitGUID);
    tempGuidToUnit.erase(unit->unitGUID);
    for (auto* list : {&units, &tempUnits, &_unlisted}) std::erase(*list, held);
    std::erase_if(buildings, [&](const auto& other) { return other.isSame(held); });
    std::erase_if(villagers, [&](const auto& other) { return other.isSame(held); });
    std::erase_if(npcUnits, [&](const auto& other) { return other.isSame(held); });
    unit->temporary = true;
    destroyingUnits.push_back(held);
}

void City::onUnitDestroyed(CityUnit* unit) { std::erase(destroyingUnits, CityUnitRef(unit)); }

// ---- looking for one

CityUnit* City::getUnit(const SGuid& unitGUID) const {
    if (!unitGUID) return nullptr;
    for (const auto* map : {&guidToUnit, &tempGuidToUnit})
        if (const auto found = map->find(unitGUID); found != map->end()) return found->second;
    return nullptr;
}

CityUnit* City::getUnit(const std::string& serverGuid) const {
    return getUnit(SGuid::newSGuid(SGuid::clientGuidFromServer(serverGuid), SGuid::kTypeUnit));
}

CityUnit* City::getUnitByType(std::string_view type, bool temporary) const {
    const auto& list = temporary ? tempUnits : units;
    const auto found = std::ranges::find_if(list, [&](const CityUnitRef& unit) { return unit->unitDef->type == type; });
    return found == list.end() ? nullptr : found->get();
}

std::vector<CityUnit*> City::getUnitsByType(std::string_view type, bool temporary) const {
    std::vector<CityUnit*> found;
    for (const CityUnitRef& unit : temporary ? tempUnits : units)
        if (unit->unitDef->type == type) found.push_back(unit);
    return found;
}

CityUnit* City::getUnitBySubType(std::string_view subType, bool temporary) const {
    const auto& list = temporary ? tempUnits : units;
    const auto found =
        std::ranges::find_if(list, [&](const CityUnitRef& unit) { return unit->unitDef->hasSubType(subType); });
    return found == list.end() ? nullptr : found->get();
}

BuildingUnit* City::getScavengingBuilding() const {
    return dynamic_cast<BuildingUnit*>(getUnitBySubType(CityUnitDef::kType_Scavenging, false));
}

GateUnit* City::getGateUnit() const { return getUnitByClass<GateUnit>(false); }

void City::clearZombieUnits() {
    for (const CityUnitRef& unit : std::vector(tempUnits))
        if (unit && unit->unitDef->type == "zombie") unit->destroy(true);
}

} // namespace ZOL
