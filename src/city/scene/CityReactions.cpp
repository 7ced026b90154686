// What the scene shows of that which happens in the city.
#include "city/activities/DefendEventActivity.h"
#include "city/activities/ReliefActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/state/CityContext.h"
#include "core/Log.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

BuildingUnit* City::buildingOf(const CityUnitPtr& entry) const {
    return entry ? getUnitOfType<BuildingUnit>(entry->unitGUID) : nullptr;
}

// ---- the city itself

void City::_onCatchupComplete(CityEvent&) {
    for (const auto& building : buildings)
        if (building) building->finishPowerupFlash();
}

// Its ground is another one now.
void City::_onRubbleCleared(CityEvent&) {
    const auto cleared = std::min(std::size_t(std::max(_context->cityData.cityStage, 0)), cityDefs().cityRubble.size());
    for (std::size_t i = 0; i < cleared; ++i)
        if (CityUnit* rubble = getUnit(cityDefs().cityRubble[i].id)) rubble->destroy(false);
    const auto ground = loadCustomGridData(_getGridName());
    if (!ground) return; // the old one stays
    grid.setGrid(ground);
    pathFinder.init(grid);
    eachUnit([this](CityUnit& unit) {
        const auto* building = dynamic_cast<const BuildingUnit*>(&unit);
        if (!building) return;
        markBuilding(*building, true);
        if (building->unitDef->hasSubType(CityUnitDef::kType_Exit)) grid.markExitTile(building->localPosition);
    });
    _regionPlane->init(grid);
}

void City::_onBlockModeStarted(CityBlockEvent& evt) {
    if (!_moveMode || !_selectedUnit) return;
    // Who pays for a new building leaves the game for a moment: it waits in his hand.
    if (evt.mode == CityBlockMode::ResumeSession && _selectedUnit->preview) return;
    if (_selectedUnit->temporary)
        cancelMoveUnit(true);
    else
        endMoveUnit(false, true);
}

// ---- activities

void City::_onActivityUpdated(ActivityEvent& evt) {
    if (CityUnit* unit = getUnit(evt.activity->unitGUID)) unit->onActivityUpdated(evt.activity);
}
void City::_onActivityComplete(ActivityEvent& evt) {
    if (CityUnit* unit = getUnit(evt.activity->unitGUID)) unit->onActivityComplete(evt.activity);
}
void City::_onActivityTaskStarted(ActivityEvent& evt) {
    if (CityUnit* unit = getUnit(evt.activity->unitGUID)) unit->onActivityTaskStarted(evt.activity);
}

void City::_onActivityRushStarted(ActivityEvent& evt) {
    if (auto* building = getUnitOfType<BuildingUnit>(evt.activity->unitGUID)) building->beginRushEffect();
}
void City::_onActivityRushCompleteSuccess(ActivityEvent& evt) {
    playCitySound("kCSRushSuccess");
    if (auto* building = getUnitOfType<BuildingUnit>(evt.activity->unitGUID)) building->endRushEffect(true);
}
void City::_onActivityRushCompleteFail(ActivityEvent& evt) {
    playCitySound("kCSRushFail");
    if (auto* building = getUnitOfType<BuildingUnit>(evt.activity->unitGUID)) building->endRushEffect(false);
}

void City::_onActivityZombieSpawned(ZombieActivityEvent& evt) {
    addZombie(evt.activity, evt.zombieIndex, evt.tutorial, false);
}
void City::_onActivityZombieTut(ActivityEvent&) { clearZombieUnits(); }

// ---- attacks and relief

bool City::isVillagerCandidateForDefend(const VillagerUnit& villagerUnit) const {
    const Villager* villager = villagerUnit.villager.get();
    if (!villager || villager->isDead() || villager->activity) return false;
    if (!villager->unit) return true;
    return std::ranges::none_of(_context->getActivitiesForUnit(villager->unit), [](const ActivityPtr& activity) {
        return activity->def && (activity->def->id == "training" || activity->def->id == "healing");
    });
}

// What the raid does to him. As long as it lasts, it goes on like this.
bool City::playRaid(VillagerUnit& unit) {
    const auto attack = _context->findActivityOfType<DefendEventActivity>();
    const DefendEventOutcomeDef* outcome = attack ? attack->getOutcomeDef() : nullptr;
    if (!outcome || !isVillagerCandidateForDefend(unit)) return false;
    constexpr const char* kKeys[] = {"villagerKilled", "villagerHurt", "villagerUnhurt"};
    const std::string* scene = outcome->sequences.find(kKeys[int(attack->getVillagerOutcome(*unit.villager))]);
    return scene && !scene->empty() && sequenceOwner->playSequence(*scene, &unit);
}

void City::_onDefendOutcomeBegin(DefendActivityEvent&) {
    for (const auto& unit : std::vector(villagers)) {
        if (!unit || !isVillagerCandidateForDefend(*unit)) continue;
        if (CitySequenceInstance* playing = unit->sequence()) {
            Log::Info("Stopping sequence " + playing->ToString() + " due to defend event");
            playing->owner->stopSequence(playing, true);
        }
        playRaid(*unit);
    }
    startLooting();
}

// Until the raid is over.
void City::startLooting() {
    const auto attack = _context->findActivityOfType<DefendEventActivity>();
    const DefendEventOutcomeDef* outcome = attack ? attack->getOutcomeDef() : nullptr;
    const std::string* looting = outcome ? outcome->sequences.find("store") : nullptr;
    for (const auto& building : buildings)
        if (looting && building && !building->unitDef->resGen.empty())
            building->playSequence(looting->c_str(), nullptr);
}

void City::_onDefendOutcomeEnd(DefendActivityEvent& evt) {
    for (const auto& unit : std::vector(villagers))
        if (unit && unit->sequence() && isVillagerCandidateForDefend(*unit))
            unit->sequence()->owner->stopSequence(unit->sequence(), true);
    const auto attack = std::dynamic_pointer_cast<DefendEventActivity>(evt.activity);
    const DefendEventOutcomeDef* outcome = attack ? attack->getLastOutcomeDef() : nullptr;
    const std::string* looting = outcome ? outcome->sequences.find("store") : nullptr;
    for (const auto& building : buildings) {
        if (!looting || !building) continue;
        for (const auto& scene : building->sequenceOwner()->getPlayingInstances())
            if (scene->def->category == *looting) scene->currentDurationLeft = 0; // they run off
    }
}

void City::_onReliefStart(ReliefActivityEvent& evt) {
    _triggerReliefSequence(*evt.activity, evt.reliefEvent.get(), "start");
}
void City::_onReliefEnd(ReliefActivityEvent& evt) {
    _triggerReliefSequence(*evt.activity, evt.reliefEvent.get(), "end");
}

void City::_triggerReliefSequence(const Activity& activity, const ReliefEvent* rel, const char* seqtype) {
    auto* building = getUnitOfType<BuildingUnit>(activity.unitGUID);
    if (!building || !rel) return;
    for (const auto& [id, def] : cityDefs().reliefDefs) {
        if (def.name != rel->name) continue;
        const std::string* scene = def.sequences.find(seqtype);
        if (!scene) return;
        Log::Info("Playing sequence " + *scene + " for relief event " + seqtype);
        building->sequenceOwner()->playSequence(*scene, nullptr);
        return;
    }
}

// ---- people

void City::_onVillagerGone(VillagerEvent& evt) {
    auto* unit = getUnitOfType<VillagerUnit>(evt.villager->id);
    if (!unit) return;
    if (auto* building = getUnitOfType<BuildingUnit>(evt.villager->unit)) std::erase(building->villagers, unit);
    unit->destroy(true);
}

void City::_onVillagerLevelUp(VillagerEvent& evt) {
    if (auto* unit = getUnitOfType<VillagerUnit>(evt.villager->id)) unit->onLevelUp();
}
void City::_onVillagerRevived(VillagerEvent& evt) {
    if (auto* unit = getUnitOfType<VillagerUnit>(evt.villager->id)) unit->onRevive();
}
void City::_onVillagerHired(VillagerEvent& evt) {
    if (auto* unit = getUnitOfType<VillagerUnit>(evt.villager->id)) unit->regenerateMesh();
}

void City::_onVillagerAssigned(VillagerAssignEvent& evt) {
    const engine::Ref<VillagerUnit> unit = getUnitOfType<VillagerUnit>(evt.villager->id);
    if (BuildingUnit* building = buildingOf(evt.unit)) {
        if (unit && !std::ranges::count(building->villagers, unit)) building->villagers.push_back(unit);
        if (unit && building->unitDef->hideVillagers) {
            unit->onDisable();
            if (_selectedUnit == unit.get()) deselectUnit();
        }
        building->villagersChanged();
    }
    if (unit) unit->villagersChanged();
}

void City::_onVillagerUnassigned(VillagerAssignEvent& evt) {
    auto* unit = getUnitOfType<VillagerUnit>(evt.villager->id);
    if (!unit) {
        Log::Error("Villager is missing unit for unassign: " + evt.villager->id.ToString());
        return;
    }
    if (BuildingUnit* building = buildingOf(evt.unit)) {
        std::erase(building->villagers, unit);
        building->villagersChanged();
        if (building->unitDef->hideVillagers) {
            const CityNode* tile = unit->region == building->region
                                       ? nullptr
                                       : grid.getClosestValidTile(unit->localPosition, CityGridFlags::BlockPathing);
            if (tile) unit->setPosition(tile->worldPos);
            if (unit->region == _regionIdx) unit->onEnable();
        }
        unit->villagersChanged();
    }
    unit->toggleColliders(true);
}

void City::_checkHideShowVillager(VillagerUnit& unit, const BuildingUnit* from, const BuildingUnit* to) {
    const bool wasHidden = from && from->unitDef->hideVillagers, isHidden = to && to->unitDef->hideVillagers;
    if (!wasHidden && isHidden) unit.onDisable();
    if (wasHidden && !isHidden && unit.region == _regionIdx) unit.onEnable();
}

void City::_onVillagerSwapped(VillagerSwapEvent& evt) {
    auto* first = getUnitOfType<VillagerUnit>(evt.villager1->id);
    auto* second = getUnitOfType<VillagerUnit>(evt.villager2->id);
    if (!first || !second) {
        Log::Error("Villager is missing unit for swap: " + (first ? evt.villager2 : evt.villager1)->id.ToString());
        return;
    }
    BuildingUnit *before = buildingOf(evt.unit1), *after = buildingOf(evt.unit2);
    _checkHideShowVillager(*first, before, after);
    _checkHideShowVillager(*second, after, before);
    const auto replace = [](BuildingUnit* building, VillagerUnit* leaves, VillagerUnit* comes) {
        if (!building) return;
        std::ranges::replace(building->villagers, engine::Ref<VillagerUnit>(leaves), engine::Ref<VillagerUnit>(comes));
        building->villagersChanged();
    };
    replace(before, first, second);
    replace(after, second, first);
    first->villagersChanged();
    second->villagersChanged();
}

void City::_onScavengeStarted(VillagerActivityEvent& evt) {
    auto* unit = getUnitOfType<VillagerUnit>(evt.villager->id);
    if (!unit || !getGateUnit() || !unit->sequence()) return;
    Log::Info("Stopping sequence " + unit->sequence()->ToString() + " due to scavenging start");
    unit->sequence()->owner->stopSequence(unit->sequence(), false);
}

void City::_onScavengeCollected(VillagerActivityEvent& evt) {
    if (auto* unit = getUnitOfType<VillagerUnit>(evt.villager->id))
        unit->onScavengeCollected(std::dynamic_pointer_cast<ScavengeActivity>(evt.activity));
}

// ---- buildings

void City::_onUnitUpgraded(CityUnitEvent& evt) {
    BuildingUnit* building = buildingOf(evt.unit);
    if (!building || !evt.unit->unitType) return;
    markBuilding(*building, false);
    building->unitDef = evt.unit->unitType;
    building->initUnitModels();
    markBuilding(*building, true);
    building->playSequence("BuildingDoneUpgrade", nullptr);
}

void City::_onUnitUpgradeStarted(CityUnitEvent& evt) {
    BuildingUnit* building = buildingOf(evt.unit);
    if (!building) return;
    Log::Info("Starting upgrade for building " + building->ToString());
    building->playSequence("BuildingUpgrade", nullptr);
}

void City::_onUnitRemoved(CityUnitEvent& evt) {
    CityUnit* unit = evt.unit ? getUnit(evt.unit->unitGUID) : nullptr;
    if (!unit) return;
    unit->playDestroySFX();
    unit->destroy(false);
}

} // namespace ZOL
