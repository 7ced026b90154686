// The city's people, zombies, and those who have tasks for the player.
#include "city/activities/ZombieSpawnActivity.h"
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/scene/CityFigures.h"
#include "city/state/CityContext.h"
#include "city/state/CityLinks.h"
#include "core/Round.h"
#include "platform/engine/Layers.h"

namespace ZOL {

using namespace QuenCore;

namespace {

struct Place {
    int x = 0, z = 0;
};
Place placeOf(const CityNode* tile) {
    if (!tile) return {};
    return {Round::halvesToEven<int>(tile->worldPos.x - 0.5f), Round::halvesToEven<int>(tile->worldPos.z - 0.5f)};
}

std::string textOf(const ASObject& object, const char* key) {
    const Value& value = object.get(key);
    return value.isText() ? value.ToString() : std::string();
}

} // namespace

CityUnit* City::addVillager(const VillagerPtr& villager, bool attach, int region) {
    if (const auto waiting = tempGuidToUnit.find(villager->id); waiting != tempGuidToUnit.end()) {
        const CityUnitRef unit = waiting->second; // he was at the gate
        attachUnit(*unit, false);
        if (auto* figure = dynamic_cast<VillagerUnit*>(unit.get())) figure->villager = villager;
        return unit;
    }
    Place place = placeOf(grid.getRandomPath());
    if (const CityUnit* building = getUnit(villager->unit)) place = {building->x, building->z};
    CityUnit* unit = createUnit(cityDefs().getUnitDef("villager", 0), place.x, place.z, region, {}, villager->id,
                                {.villager = villager}, false, attach);
    if (auto* box = unit ? unit->unitObj->getBelow<engine::BoxCollider>() : nullptr)
        box->object()->layer = engine::kLayerVillagerUnit;
    return unit;
}

CityUnit* City::addZombie(const ActivityPtr& activity, int zombieIndex, bool tutorial, bool initial) {
    const Place place = placeOf(initial ? grid.getRandomZombieMove() : grid.getRandomZombieSpawn());
    // Tutorials know theirs by name.
    const SGuid id = tutorial ? SGuid::newSGuid("ftuz" + std::to_string(zombieIndex), SGuid::kTypeUnit)
                              : SGuid::newSGuid(SGuid::kTypeUnit);
    CityUnit* unit = createUnit(cityDefs().getUnitDef("zombie", 0), place.x, place.z, kRegion_City, {}, id,
                                {.activity = activity}, false, false);
    if (!tutorial && !initial)
        _context->dispatchEvent(ZombieUnitEvent(CityEvent::UNIT_ZOMBIE_SPAWNED, dynamic_cast<ZombieUnit*>(unit)));
    return unit;
}

void City::_initVillagers() {
    for (const auto& [id, villager] : _context->villagers) {
        auto* unit = getUnitOfType<VillagerUnit>(id);
        if (!unit) continue;
        unit->checkSpawnWorking();
        unit->initWorkerProperties();
    }
}

// ---- who stand at buildings

void City::standAt(CityUnit& figure, BuildingUnit& building, const std::string& point) {
    const BuildingPoint* place = point.empty() ? nullptr : building.getPoint(point, 0);
    if (place) {
        figure.setPosition(place->object()->position());
        figure.setRotation(place->object()->rotation());
    } else {
        figure.setPosition(building.worldPosition);
    }
}

void City::_initNpcs() {
    const auto add = [&](const std::string& type) {
        return createUnit(cityDefs().getUnitDef(type, 0), 0, 0, kRegion_City, {}, SGuid::newSGuid(SGuid::kTypeUnit), {},
                          false, false);
    };
    if (cityDefs().npcUnits) {
        for (const Value& entry : *cityDefs().npcUnits) {
            if (!entry.isObject()) continue;
            const ASObject& npc = *entry.object();
            CityUnit* figure = add(textOf(npc, "t"));
            auto* building = dynamic_cast<BuildingUnit*>(getUnitByType(textOf(npc, "bld"), true));
            if (figure && building) standAt(*figure, *building, textOf(npc, "pt"));
        }
    }
    for (const auto& [id, def] : cityDefs().npcDefs) {
        auto* npc = dynamic_cast<NpcUnit*>(add(def.id));
        if (!npc) continue;
        npc->npcDef = &def;
        initNpc(*npc, def);
        npcUnits.emplace_back(npc);
    }
}

bool City::initNpc(NpcUnit& npcUnit, const NpcDef& spawnDef) {
    if (!spawnDef.questID.empty() && !CityLinks::hasCompletedQuest(spawnDef.questID)) {
        npcUnit.onDisable();
        return false;
    }
    bool isThere = true;
    if (!spawnDef.buildingType.empty()) {
        auto* building = dynamic_cast<BuildingUnit*>(getUnitByType(spawnDef.buildingType, false));
        if (!building) building = dynamic_cast<BuildingUnit*>(getUnitByType(spawnDef.buildingType, true));
        if (building) {
            standAt(npcUnit, *building, spawnDef.buildingPoint);
            npcUnit.building = building;
        } else {
            npcUnit.onDisable();
            isThere = false;
        }
    }
    if (!spawnDef.prop.empty()) npcUnit.setProp(spawnDef.prop);
    return isThere;
}

void City::activateNpcs(const CityUnit& unit) {
    if (!unit.isBuilding()) return;
    for (const auto& npc : std::vector(npcUnits)) {
        if (!npc || npc->enabled || !npc->npcDef || npc->npcDef->buildingType != unit.unitDef->type) continue;
        if (initNpc(*npc, *npc->npcDef)) npc->onEnable();
    }
}

void City::_dbgDismissAll() {
    std::vector<SGuid> all;
    for (const auto& unit : villagers)
        if (unit && unit->villager) all.push_back(unit->villager->id);
    for (const SGuid& id : all) _context->dismissVillager(id);
}

} // namespace ZOL
