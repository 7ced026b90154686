// Building, upgrading, moving, clearing, tearing down.
#include "city/activities/ActionActivities.h"
#include "city/activities/ActivityKinds.h"
#include "city/activities/PersistentActivity.h"
#include "city/state/CityNeeds.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

// ---- questions

bool CityContext::unitIsConstructing(const SGuid& unitGUID) const {
    return findActivityForUnit<BuildActivity>(unitGUID) || findActivityForUnit<UpgradeActivity>(unitGUID);
}

CityRules::BuildingTotals CityContext::buildingTotals() const {
    CityRules::BuildingTotals totals(cityDefs());
    cityDef.eachUnit([&](const UserCityDef::Unit& unit) { totals.add(*unit.unitType); });
    return totals;
}

std::int32_t CityContext::getOccupiedBuilders() const {
    return static_cast<std::int32_t>(activitiesOfType<BuildActivity>().size() +
                                     activitiesOfType<UpgradeActivity>().size());
}

bool CityContext::atMaxBuildings(const CityUnitDef& unitDef) const {
    return unitDef.maxBuildingCount >= 1 && cityDef.countUnits(unitDef.type) >= unitDef.maxBuildingCount;
}

CostSet CityContext::getUnitBuildCost(const CityUnitDef& unitDef) const {
    return _getUnitBuildCost(unitDef, cityDef.countUnits(unitDef.type));
}

CostSet CityContext::_getUnitBuildCost(const CityUnitDef& unitDef, std::int32_t similarCount) const {
    const std::string& cookie = unitDef.freeFirstBuildCookie;
    if (!cookie.empty() && !UserManager::user->hasCookie(cookie)) {
        Log::InfoFormat("Free unit build (cookie {0})", cookie);
        return {};
    }
    return CityRules::unitBuildCost(unitDef, similarCount);
}

ASMap<std::string, std::int32_t> CityContext::getBuildingSpace() const {
    ASMap<std::string, std::int32_t> space;
    cityDef.eachUnit([&](const UserCityDef::Unit& unit) {
        const CityUnitDef& type = *unit.unitType;
        const bool isStanding = !findActivityForUnit<BuildActivity>(unit.unitGUID);
        if (type.maxVillagers >= 1 && isStanding) space.put(type.type, space[type.type] + type.maxVillagers);
    });
    for (const auto& [id, villager] : villagers)
        if (villager->unitType) space.put(villager->unitType->type, space[villager->unitType->type] - 1);
    return space;
}

ASMap<std::string, std::int32_t> CityContext::getUpgradableUnits() const {
    ASMap<std::string, std::int32_t> upgradable;
    cityDef.eachUnit([&](const UserCityDef::Unit& unit) {
        const std::string& type = unit.unitType->type;
        if (canUpgradeCityUnit(unit.unitGUID) == CityActionResult::Ok &&
            canAffordCostSet(unit.unitType->nextLevel->cost))
            upgradable.put(type, upgradable[type] + 1);
    });
    return upgradable;
}

bool CityContext::canBuildUnit(const CityUnitDef& unitDef) const {
    return unitDef.buildable && !atMaxBuildings(unitDef) && cityData.maxVillagerCount >= unitDef.reqVillagers &&
           (!cityDefs().buildersEnabled || getFreeBuilders() > 0) && canAffordCostSet(getUnitBuildCost(unitDef));
}

// ---- building

void CityContext::createBuildUnitActivities(std::vector<SGuid>* guids, const SGuid& unitGUID,
                                            const CityUnitDef& unitDef, std::int64_t curTimeSecs,
                                            ASObject* resourceResponse) {
    if (unitDef.buildTime <= 0)
        cityUnitBuildComplete(guids, unitGUID, curTimeSecs, resourceResponse);
    else if (const auto activity = createLocalActivity<BuildActivity>(*this, guids, unitGUID, &unitDef))
        activity->startTime = curTimeSecs;
    recalcBuildingMetaScore(); // it counts from the first day
}

void CityContext::cityUnitBuildComplete(std::vector<SGuid>* guids, const SGuid& unitGUID, std::int64_t curTimeSecs,
                                        ASObject* resourceResponse) {
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    if (!unit || !unit->unitType) return Log::Error("There is no building " + unitGUID.ToString() + " to be finished");
    unit->powered = true; // its work begins with power
    createActivitiesForUnit(guids, unitGUID, *unit->unitType, curTimeSecs);
    recalcInvCapacity();
    recalcResourceMaxes();
    addInitialResources(unit, false, resourceResponse);
    recalcBuildingMetaScore();
}

std::vector<ActivityPtr> CityContext::createActivitiesForUnit(std::vector<SGuid>* guids, const SGuid& unitGUID,
                                                              const CityUnitDef& unitDef, std::int64_t curTimeSecs) {
    std::vector<ActivityPtr> created;
    for (const char* kind : CityRules::standingActivities(unitDef)) {
        const ActivityPtr activity = ActivityDefs::activityClassMap().make(kind);
        if (!joinCity(activity, kind, *this, guids, unitGUID, &unitDef)) continue;
        if (const auto persistent = std::dynamic_pointer_cast<PersistentActivity>(activity))
            persistent->startTime = curTimeSecs;
        created.push_back(activity);
    }
    return created;
}

PromisePtr CityContext::cityCreateTemporaryUnit(const SGuid& unitGUID, const CityUnitDef& unitDef) {
    const std::vector<TempCityUnitDef>& forced = cityDefs().forcedUnits;
    const auto place = std::ranges::find(forced, unitGUID.ToString(), &TempCityUnitDef::id);
    const auto refuse = [=, this, &unitDef, &forced]() -> Value {
        const char* why = cityData.maxVillagerCount < unitDef.reqVillagers ? "Not enough villagers"
                          : place == forced.end() ? "Trying to create a temporary unit without a definition"
                          : cityDef.getUnit(unitGUID)
                              ? "Trying to create a temporary unit that has already been created"
                              : nullptr;
        if (!why) return {};
        Log::Error(why);
        return refusal(CityActionResult::InvalidUnit);
    };
    return buy(unitDef.cost, refuse, [=, this, &unitDef] {
        Log::Info("Building temporary unit " + unitGUID.ToString() + " of type " + unitDef.id);
        const auto unit = std::make_shared<UserCityDef::Unit>();
        *unit = {unitGUID, &unitDef, place->x, place->z, 0, place->r, true};
        cityDef.units.put(unitGUID, unit);
        const std::int64_t now = ServerClock::getOffsetNowFrame();
        std::vector<SGuid> guids;
        const ObjectRef response = ASObject::make();
        cityUnitBuildComplete(&guids, unitGUID, now, response.get());
        send({"city/buildTempUnit", "Build temporary unit success: ", "Failed to build temporary unit: "},
             {{"id", Value::box(unitGUID)}, {"res", response}, {"time", now}}, guids);
        return true;
    });
}

bool CityContext::moveCityUnit(const SGuid& unitGUID, std::int32_t newX, std::int32_t newZ) {
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    if (!unit) return false;
    unit->x = newX;
    unit->z = newZ;
    send({"city/moveBuilding", "Unit move success: ", "Unit move fail: "},
         {{"unit", Value::box(unitGUID)}, {"x", newX}, {"z", newZ}});
    return true;
}

// ---- upgrading

CityActionResult CityContext::canUpgradeCityUnit(const SGuid& unitGUID) const {
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    const CityUnitDef* next = unit && unit->unitType ? unit->unitType->nextLevel : nullptr;
    if (!next) return CityActionResult::InvalidUnit;
    if (unitIsConstructing(unitGUID)) return CityActionResult::UnitBusy; // also when that takes the last builder
    if (cityDefs().buildersEnabled && getFreeBuilders() <= 0) return CityActionResult::NoFreeBuilders;
    return unmetNeed(*this, *next);
}

PromisePtr CityContext::upgradeCityUnit(const SGuid& unitGUID) {
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    const CityUnitDef* next = unit && unit->unitType ? unit->unitType->nextLevel : nullptr;
    return buy(
        next ? next->cost : CostSet(), [=, this] { return refusal(canUpgradeCityUnit(unitGUID)); },
        [=, this] {
            const std::int64_t now = ServerClock::getOffsetNowFrame();
            std::vector<SGuid> guids;
            if (next->buildTime <= 0) {
                cityUnitUpgradeComplete(unitGUID, now);
            } else if (const auto activity = createLocalActivity<UpgradeActivity>(*this, &guids, unitGUID, next)) {
                activity->startTime = now;
                dispatchEvent(CityUnitEvent(CityEvent::UNIT_UPGRADE_STARTED, unit));
            }
            playSound("kCityUpgradeBuilding");
            send({"city/upgradeBuilding", "Upgrade unit success: ", "Failed to upgrade unit: "},
                 {{"unitGUID", Value::box(unitGUID)}, {"time", now}}, guids);
            return true;
        });
}

void CityContext::cityUnitUpgradeComplete(const SGuid& unitGUID, std::int64_t) {
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    if (!unit || !unit->unitType || !unit->unitType->nextLevel)
        return Log::Error("There is no building " + unitGUID.ToString() + " to be upgraded");
    unit->unitType = unit->unitType->nextLevel;
    for (const ActivityPtr& activity : getActivitiesForUnit(unitGUID)) {
        activity->unitType = unit->unitType;
        activity->updateCachedValues();
        for (const VillagerPtr& villager : activity->villagers) villager->unitType = unit->unitType;
        dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_UPDATED, activity));
    }
    recalcInvCapacity();
    recalcResourceMaxes();
    recalcBuildingMetaScore();
    dispatchEvent(CityUnitEvent(CityEvent::UNIT_UPGRADED, unit));
}

// ---- clearing

CityActionResult CityContext::canClearDebris(const SGuid& unitGUID) const {
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    if (!unit || !unit->unitType || !unit->unitType->hasSubType(CityUnitDef::kType_Debris))
        return CityActionResult::InvalidUnit;
    if (unit->unitType->reqVillagers > 0 && cityData.maxVillagerCount < unit->unitType->reqVillagers)
        return CityActionResult::PopulationLow;
    if (findActivityForUnit<ClearDebrisActivity>(unitGUID)) return CityActionResult::DuplicateAction;
    return CityActionResult::Ok;
}

PromisePtr CityContext::clearDebris(const SGuid& unitGUID) {
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    const CityUnitDef* type = unit ? unit->unitType : nullptr;
    return buy(
        type ? type->cost : CostSet(), [=, this] { return refusal(canClearDebris(unitGUID)); },
        [=, this] {
            const std::int64_t now = ServerClock::getOffsetNowFrame();
            std::vector<SGuid> guids;
            if (type->buildTime <= 0)
                cityDebrisClearComplete(unitGUID);
            else if (const auto activity = createLocalActivity<ClearDebrisActivity>(*this, &guids, unitGUID, type))
                activity->startTime = now;
            send({"city/clearDebris", "Clear debris success: ", "Clear debris fail: "},
                 {{"unitGUID", Value::box(unitGUID)}, {"time", now}}, guids);
            return true;
        });
}

void CityContext::cityDebrisClearComplete(const SGuid& unitGUID) { removeCityUnit(unitGUID); }

CityActionResult CityContext::canClearRubble(const SGuid& unitGUID) const {
    const CityDefs& defs = cityDefs();
    const TempCityUnitDef* rubble = defs.getCityRubble(cityData.cityStage);
    const CityUnitDef* type = rubble ? defs.getUnitDef(rubble->t) : nullptr;
    if (!type || rubble->id != unitGUID.clientGuid()) return CityActionResult::InvalidUnit;
    if (findActivityOfType<ClearRubbleActivity>()) return CityActionResult::DuplicateAction;
    if (cityData.maxVillagerCount < type->reqVillagers) return CityActionResult::PopulationLow;
    return CityActionResult::Ok;
}

PromisePtr CityContext::clearRubble(const SGuid& unitGUID) {
    const CityDefs& defs = cityDefs();
    const TempCityUnitDef* rubble = defs.getCityRubble(cityData.cityStage);
    const CityUnitDef* type = rubble ? defs.getUnitDef(rubble->t) : nullptr;
    return buy(
        type ? type->cost : CostSet(), [=, this] { return refusal(canClearRubble(unitGUID)); },
        [=, this] {
            const std::int64_t now = ServerClock::getOffsetNowFrame();
            const std::int32_t stage = cityData.cityStage;
            std::vector<SGuid> guids;
            if (type->buildTime <= 0) {
                cityRubbleClearComplete(stage + 1);
            } else if (const auto activity = createLocalActivity<ClearRubbleActivity>(*this, &guids, {}, type)) {
                activity->nextCityStage = stage + 1;
                activity->startTime = now;
            }
            send({"city/clearRubble", "Clear rubble success: ", "Clear rubble fail: "},
                 {{"stage", stage}, {"time", now}}, guids);
            return true;
        });
}

void CityContext::cityRubbleClearComplete(std::int32_t nextCityStage) {
    cityData.cityStage = nextCityStage;
    dispatchEvent(CityEvent(CityEvent::CITY_RUBBLE_CLEARED));
}

// ---- tearing down

bool CityContext::removeCityUnit(const SGuid& unitGUID) {
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    if (!unit) return false;
    cityDef.units.delete_(unitGUID);
    dispatchEvent(CityUnitEvent(CityEvent::UNIT_REMOVED, unit));
    recalcResourceMaxes();
    return true;
}

CityActionResult CityContext::canDemolishCityUnit(const SGuid& unitGUID) const {
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    if (!unit || !unit->unitType || !unit->unitType->removable) return CityActionResult::InvalidUnit;
    const std::vector<TempCityUnitDef>& forced = cityDefs().forcedUnits;
    if (std::ranges::find(forced, unitGUID.ToString(), &TempCityUnitDef::id) != forced.end())
        return CityActionResult::InvalidUnit;
    for (const auto& [id, villager] : villagers)
        if (villager->unit == unitGUID && !canUnassignVillager(villager.get(), true))
            return CityActionResult::VillagerBusy;
    for (const auto& [storage, amount] : unit->unitType->invCapacity)
        if (inventory().getItemCapacity(storage) - amount < inventory().getCapacityUsed(storage))
            return CityActionResult::InventoryFull;
    const std::int32_t places = unit->unitType->populationImpact;
    if (places != 0 && getMaxVillagers() > 0 && getMaxVillagers() - places < villagers.size())
        return CityActionResult::PopulationFull;
    return CityActionResult::Ok;
}

CityActionResult CityContext::demolishCityUnit(const SGuid& unitGUID) {
    if (const CityActionResult result = canDemolishCityUnit(unitGUID); result != CityActionResult::Ok) return result;
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    for (const SGuid& id : villagers.keys())
        if (getVillager(id)->unit == unitGUID) unassignVillager(id, true);
    doCurrencyTransaction(unit->unitType->refund, false);
    // Nothing goes on in a building that is gone.
    for (const ActivityPtr& activity : getActivitiesForUnit(unitGUID)) removeActivity(activity->id);
    removeCityUnit(unitGUID);
    dispatchEvent(CityUnitEvent(CityEvent::UNIT_DEMOLISHED, unit));
    recalcBuildingMetaScore();
    recalcInvCapacity();
    send({"city/demolishBuilding", "Unit demolish success: ", "Unit demolish fail: "},
         {{"unitGUID", Value::box(unitGUID)}, {"time", ServerClock::getOffsetNowFrame()}});
    return CityActionResult::Ok;
}

} // namespace ZOL
