#include "city/scene/GateUnit.h"

#include "city/scene/City.h"
#include "city/scene/VillagerUnit.h"
#include "city/state/CityContext.h"
#include "core/Log.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

namespace {

const char* nameOf(GatePower state) {
    return state == GatePower::Powered         ? "Powered"
           : state == GatePower::UnpoweredOpen ? "UnpoweredOpen"
                                               : "UnpoweredClosed";
}

} // namespace

void GateUnit::onCreate(const CityUnitData& createData) {
    BuildingUnit::onCreate(createData);
    for (const ActivityPtr& activity : createData.activities)
        if (const auto arrivals = std::dynamic_pointer_cast<VillagerGenActivity>(activity)) genActivity = arrivals;
    city->getContext()->addEventListener(CityEvent::VILLAGER_HIRED, this, &GateUnit::onVillagerDecided);
    city->getContext()->addEventListener(CityEvent::VILLAGER_REJECTED, this, &GateUnit::onVillagerDecided);
}

void GateUnit::initUnitModels() {
    BuildingUnit::initUnitModels();
    const auto* points = pointInfo.find(kPoint_Villager);
    if (!points) Log::Warn("Missing villager points for gate");
    // The new model has its own places: whoever still waits comes there anew.
    for (CityUnitRef& unit : villagerQueue)
        if (unit && unit->temporary) unit->destroy(true);
    villagerQueue.assign(points ? points->size() : 0, nullptr);
    _powerState = calculateGatePower(*city->getContext());
    checkUpdateVillagers(true);
}

void GateUnit::onUpdate(float dt) {
    BuildingUnit::onUpdate(dt);
    const PowerState state = calculateGatePower(*city->getContext());
    if (state != _powerState) {
        Log::Info(std::string("Changing gate power state to ") + nameOf(state));
        _powerState = state;
    }
    if (timeToNextSpawn <= 0) return;
    timeToNextSpawn = std::max(timeToNextSpawn - dt, 0.0f);
    if (timeToNextSpawn == 0) checkUpdateVillagers(false);
}

bool GateUnit::hasActivityTask() {
    if (_powerState == PowerState::UnpoweredOpen) return true;
    if (_powerState == PowerState::UnpoweredClosed)
        for (const auto& unit : city->villagers)
            if (unit && !unit->isOutOfCity() && !unit->isInsideGate() && unit->villager && !unit->villager->activity)
                return true;
    return BuildingUnit::hasActivityTask();
}

void GateUnit::destroy(bool instant) {
    city->getContext()->removeEventListener(CityEvent::VILLAGER_HIRED, this, &GateUnit::onVillagerDecided);
    city->getContext()->removeEventListener(CityEvent::VILLAGER_REJECTED, this, &GateUnit::onVillagerDecided);
    emptyQueue();
    BuildingUnit::destroy(instant);
}

void GateUnit::emptyQueue() {
    for (CityUnitRef& unit : villagerQueue)
        if (const CityUnitRef waiting = std::exchange(unit, nullptr)) waiting->destroy(true);
}

// ---- those who wait

void GateUnit::onActivityUpdated(const ActivityPtr& activity) {
    const auto arrivals = std::dynamic_pointer_cast<VillagerGenActivity>(activity);
    if (!arrivals) return;
    genActivity = arrivals;
    checkUpdateVillagers(false);
}

void GateUnit::onVillagerDecided(VillagerEvent& evt) {
    if (genActivity && genActivity->paused)
        removeVillagerUnit(evt.villager->id);
    else
        checkUpdateVillagers(false);
}

void GateUnit::checkUpdateVillagers(bool instant) {
    if (!genActivity || villagerQueue.empty() || (!instant && timeToNextSpawn > 0)) return;
    if (genActivity->paused)
        std::erase_if(manuallySpawnedVillagers, [&](const VillagerPtr& villager) {
            return !std::ranges::count(genActivity->genVillagers, villager);
        });
    else
        manuallySpawnedVillagers.clear();
    const std::vector<VillagerPtr> wanted = genActivity->paused ? manuallySpawnedVillagers : genActivity->genVillagers;

    std::vector<SGuid> leaving;
    for (const CityUnitRef& unit : villagerQueue)
        if (unit) leaving.push_back(unit->unitGUID);
    std::vector<VillagerPtr> coming;
    for (const VillagerPtr& villager : wanted)
        if (!std::erase(leaving, villager->id)) coming.push_back(villager);
    for (const SGuid& id : leaving) removeVillagerUnit(id);
    for (const VillagerPtr& villager : coming) addVillagerUnit(villager, instant);
}

bool GateUnit::addVillagerUnit(const VillagerPtr& addVillager, bool instant) {
    if (timeToNextSpawn > 0 && !instant) return false;
    const auto slot = std::ranges::find_if(villagerQueue, [](const CityUnitRef& unit) { return !unit; });
    if (slot == villagerQueue.end()) return false;
    BuildingPoint* point = getPoint(kPoint_Villager, int(slot - villagerQueue.begin()));
    addVillager->gateUnit = unitGUID;
    addVillager->evaluateStats();
    auto* unit = dynamic_cast<VillagerUnit*>(city->addVillager(addVillager, false, 0));
    if (!unit || !point) return false;
    *slot = unit;

    const engine::Matrix toGate = transform->toLocal() * point->object()->toWorld();
    const Vector3 destination = localPosition + toGate.position();
    const CityNode* outside = instant ? nullptr : unit->spawnOutOfCIty();
    if (outside) {
        unit->setRotation(Quaternion::look(destination - outside->worldPos));
        unit->enterCity(destination, point, {});
    } else {
        if (unit->isOutOfCity()) unit->enterCity();
        unit->setPosition(destination);
        unit->setRotation(transform->rotation().inverse() * point->object()->rotation());
    }
    if (!instant) timeToNextSpawn = cityDefs().villagerVisualSpawnPeriod;
    return true;
}

bool GateUnit::removeVillagerUnit(const SGuid& removeID) {
    for (CityUnitRef& slot : villagerQueue) {
        if (!slot || slot->unitGUID != removeID) continue;
        const CityUnitRef unit = std::exchange(slot, nullptr);
        if (std::ranges::count(city->tempUnits, unit)) unit->destroy(true); // whoever was hired stays
        return true;
    }
    return false;
}

void GateUnit::spawnVillagerUnit(const SGuid& villagerID, bool instant) {
    if (!genActivity || !genActivity->paused) {
        Log::Warn("Ignoring spawnVillagerUnit since VillagerGenActivity is not paused");
        return;
    }
    for (const VillagerPtr& villager : genActivity->genVillagers) {
        if (villager->id != villagerID || city->getUnit(villagerID)) continue;
        if (!std::ranges::count(manuallySpawnedVillagers, villager)) manuallySpawnedVillagers.push_back(villager);
        addVillagerUnit(villager, instant);
        return;
    }
}

void GateUnit::clearVillagerUnits() {
    if (!genActivity || !genActivity->paused) {
        Log::Warn("Ignoring clearVillagerUnits since VillagerGenActivity is not paused");
        return;
    }
    manuallySpawnedVillagers.clear();
    emptyQueue();
}

BuildingPoint* GateUnit::getPointForVillager(const VillagerUnit& villager) {
    const auto place = std::ranges::find(villagers, &villager, &engine::Ref<VillagerUnit>::get);
    return place == villagers.end() ? nullptr : getPoint(kPoint_Villager, int(place - villagers.begin()));
}

void GateUnit::playGateSequence(VillagerUnit& villager) {
    const BuildingPoint* point = getPointForVillager(villager);
    if (point && !villager.isAtLocation(point->object()->position(), point->object()->rotation()))
        villager.queueSeek(point->object()->position(), point->object()->rotation(), DynamicUnit::kAnim_Walk, {},
                           DynamicUnit::PathType::Direct);
    else
        playSequence("WaitingVillager", &villager);
}

bool GateUnit::isGateVisuallyOpen() const {
    const std::string* open = unitDef->anims.find("active");
    return _animInstance && open && _animInstance->primaryAnimName() == *open &&
           _animInstance->primaryAnimTime() > _animInstance->primaryAnimLength() / 2;
}

} // namespace ZOL
