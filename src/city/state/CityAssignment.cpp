// Who works where.
#include "city/activities/VillagerTasks.h"
#include "city/state/CityContext.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"

#include <algorithm>

namespace ZOL {

namespace {

void replaceWorker(Activity& activity, const VillagerPtr& leaving, const VillagerPtr& coming) {
    std::erase(activity.villagers, leaving);
    // Whoever comes next doesn't go on with what somebody has begun who died there.
    if (auto* task = dynamic_cast<AssignActionActivity*>(&activity); task && task->villagers.empty())
        task->startTime = 0;
    if (coming && std::ranges::find(activity.villagers, coming) == activity.villagers.end())
        activity.villagers.push_back(coming);
    activity.updateCachedValues();
}

// The server's clock decides since when he works there.
CityContext::OnReply takeAssignTime(std::vector<VillagerPtr> villagers) {
    return [villagers = std::move(villagers)](const ASObject& reply) {
        for (const VillagerPtr& villager : villagers)
            villager->assignTime = std::max<std::int64_t>(villager->assignTime, reply.getLong("assignTime", 0));
    };
}

} // namespace

bool CityContext::canUnassignVillager(const Villager* villager, bool silent) const {
    const auto refuse = [silent](const std::string& why) {
        if (!silent) Log::Info(why);
        return false;
    };
    if (hasBlockMode()) return false;
    if (!villager || !villager->unit) return refuse("Villager isn't assigned to a unit");
    if (villager->activity) return refuse("Villager is assigned to an activity");
    const CityUnitPtr unit = cityDef.getUnit(villager->unit);
    if (!unit) return refuse("Invalid assigned unit: " + villager->unit.ToString());
    if (unit->unitType && unit->unitType->bindVillagers) return refuse("Villager can't be unassigned");
    const auto isBusy = [](const auto& activity) { return activity && activity->isActive(); };
    if (isBusy(findActivityForUnit<TrainingActivity>(villager->unit))) return refuse("Villager is busy training");
    if (isBusy(findActivityForUnit<HealVillagerActivity>(villager->unit))) return refuse("Villager is busy healing");
    if (isBusy(findActivityForUnit<RecyclingActivity>(villager->unit))) return refuse("Villager is busy recycling");
    return true;
}

bool CityContext::villagerIsBusy(const Villager* villager, bool silent) const {
    if (!villager) return false;
    if (villager->activity) return true;
    return villager->unit && !canUnassignVillager(villager, silent);
}

bool CityContext::canAssignVillager(const SGuid& villagerID, const SGuid& unitGUID, bool ignoreDead) const {
    const VillagerPtr villager = getVillager(villagerID);
    if (hasBlockMode() || !villager || villager->activity || villager->unit == unitGUID) return false;
    if (villager->isDead() && !ignoreDead) return false;
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    return unit && unit->unitType && (!villager->unit || canUnassignVillager(villager.get(), true));
}

bool CityContext::assignVillager(const SGuid& villagerID, const SGuid& unitGUID, bool ignoreDead, bool external) {
    if (!canAssignVillager(villagerID, unitGUID, ignoreDead)) return false;
    const VillagerPtr villager = getVillager(villagerID);
    const std::int64_t xp = updateVillagerXP(*villager);
    if (villager->unit && !unassignVillager(villagerID, false)) return false;
    const CityUnitPtr unit = cityDef.getUnit(unitGUID);
    dispatchEvent(VillagerAssignEvent(CityEvent::VILLAGER_PRE_ASSIGN, villager, unit));
    for (const ActivityPtr& activity : getActivitiesForUnit(unitGUID)) replaceWorker(*activity, nullptr, villager);
    villager->unit = unitGUID;
    villager->unitType = unit->unitType;
    villager->evaluateStats();
    if (external)
        send({"city/assignVillager", "Villager assign success: ", "Villager assign fail: "},
             {{"villager", Value::box(villagerID)},
              {"unitGUID", Value::box(unitGUID)},
              {"xp", xp},
              {"assignTime", ServerClock::getOffsetNowFrame()}},
             {}, takeAssignTime({villager}));
    dispatchEvent(VillagerAssignEvent(CityEvent::VILLAGER_ASSIGN, villager, unit));
    return true;
}

bool CityContext::unassignVillager(const SGuid& villagerID, bool external) {
    const VillagerPtr villager = getVillager(villagerID);
    if (!villager || !canUnassignVillager(villager.get(), false)) return false;
    const std::int64_t xp = _unassignVillager(villager);
    if (external)
        send({"city/unassignVillager", "Villager unassign success: ", "Villager unassign fail: "},
             {{"villager", Value::box(villagerID)}, {"xp", xp}, {"assignTime", ServerClock::getOffsetNowFrame()}}, {},
             takeAssignTime({villager}));
    return true;
}

std::int64_t CityContext::_unassignVillager(const VillagerPtr& villager) {
    const CityUnitPtr unit = cityDef.getUnit(villager->unit);
    const std::int64_t xp = updateVillagerXP(*villager);
    dispatchEvent(VillagerAssignEvent(CityEvent::VILLAGER_PRE_UNASSIGN, villager, unit));
    for (const ActivityPtr& activity : getActivitiesForUnit(villager->unit))
        if (std::ranges::find(activity->villagers, villager) != activity->villagers.end())
            replaceWorker(*activity, villager, nullptr);
    villager->unit = {};
    villager->unitType = nullptr;
    villager->evaluateStats();
    dispatchEvent(VillagerAssignEvent(CityEvent::VILLAGER_UNASSIGN, villager, unit));
    return xp;
}

bool CityContext::swapVillagers(const VillagerPtr& villager1, const VillagerPtr& villager2) {
    const auto canSwap = [this](const VillagerPtr& villager) {
        return villager && !villager->isDead() && !villager->activity && !villagerIsBusy(villager.get(), true);
    };
    if (hasBlockMode() || !canSwap(villager1) || !canSwap(villager2) || villager1 == villager2) return false;
    Log::InfoFormat("SwapVillagers {0} ({1}) and {2} ({3})", villager1->id.ToString(), villager1->name,
                    villager2->id.ToString(), villager2->name);
    if (getVillager(villager1->id) != villager1)
        Log::Error("Villager1 " + villager1->id.ToString() + " not part of villagers list");
    if (getVillager(villager2->id) != villager2)
        Log::Error("Villager2 " + villager2->id.ToString() + " not part of villagers list");
    const SGuid place1 = villager1->unit, place2 = villager2->unit;
    if (place1 == place2) return false;
    const CityUnitPtr unit1 = cityDef.getUnit(place1), unit2 = cityDef.getUnit(place2);
    for (const CityUnitPtr& unit : {unit1, unit2})
        if (unit && unit->unitType && unit->unitType->bindVillagers) {
            Log::Info("Villager can't be unassigned for swap");
            return false;
        }

    const std::int64_t xp1 = updateVillagerXP(*villager1), xp2 = updateVillagerXP(*villager2);
    dispatchEvent(VillagerSwapEvent(CityEvent::VILLAGER_PRE_SWAP, villager1, villager2, unit1, unit2));
    if (place1)
        for (const ActivityPtr& activity : getActivitiesForUnit(place1)) replaceWorker(*activity, villager1, villager2);
    if (place2)
        for (const ActivityPtr& activity : getActivitiesForUnit(place2)) replaceWorker(*activity, villager2, villager1);
    std::swap(villager1->unit, villager2->unit);
    std::swap(villager1->unitType, villager2->unitType);
    villager1->evaluateStats();
    villager2->evaluateStats();
    dispatchEvent(VillagerSwapEvent(CityEvent::VILLAGER_SWAP, villager1, villager2, unit1, unit2));
    send({"city/swapVillagers", "Villager swap success: ", "Villager swap fail: "},
         {{"villager1", Value::box(villager1->id)},
          {"villager2", Value::box(villager2->id)},
          {"xp1", xp1},
          {"xp2", xp2},
          {"assignTime", ServerClock::getOffsetNowFrame()}},
         {}, takeAssignTime({villager1, villager2}));
    return true;
}

bool CityContext::dismissVillager(const SGuid& villagerID) {
    const VillagerPtr villager = getVillager(villagerID);
    if (hasBlockMode() || !villager || villager->unit || villager->activity) return false;
    villagers.delete_(villagerID);
    dispatchEvent(VillagerEvent(CityEvent::VILLAGER_DISMISSED, villager));
    recalcVillagerMetaScore();
    send({"city/dismissVillager", "Dismiss villager success: ", "Dismiss villager fail: "},
         {{"villager", Value::box(villagerID)}});
    return true;
}

std::int32_t CityContext::countLiving() const {
    std::int32_t count = 0;
    for (const auto& [id, villager] : villagers) count += !villager->isDead();
    return count;
}

std::int32_t CityContext::countUnassignedWorkers() const {
    std::int32_t count = 0;
    for (const auto& [id, villager] : villagers)
        count += !villager->unitType && !villager->activity && !villager->isDead();
    return count;
}

ASMap<std::string, std::int32_t> CityContext::countWorkersFor() const {
    ASMap<std::string, std::int32_t> waiting;
    const auto count = [&](const AssignActionActivity& task, const auto& costOf, const auto& canStart) {
        if (!task.unitType || !task.villagers.empty()) return; // it has no time
        std::int32_t found = 0;
        for (const auto& [id, villager] : villagers)
            found += !villager->unit && canStart(villager.get()) && canAffordCostSet(costOf(*villager));
        waiting.put(task.unitType->type, waiting[task.unitType->type] + found);
    };
    for (const auto& clinic : activitiesOfType<HealVillagerActivity>())
        count(*clinic, HealVillagerActivity::getHealingCost,
              [&](const Villager* villager) { return clinic->canStartHealing(villager); });
    for (const auto& school : activitiesOfType<TrainingActivity>())
        count(*school, TrainingActivity::getTrainingCost,
              [&](const Villager* villager) { return school->canStartTraining(villager, true); });
    return waiting;
}

std::int32_t CityContext::countWorkersToEquip() const {
    const auto canWear = [](const Villager& villager, const ItemDef& item) {
        const auto* slotTypes = villager.def ? villager.def->getSlotTypes(villager.rarity) : nullptr;
        for (std::size_t slot = 0; slotTypes && slot < slotTypes->size(); slot++)
            if (!villager.getSlotItem(std::int32_t(slot)) && item.isValidForSlot((*slotTypes)[slot])) return true;
        return false;
    };
    std::int32_t count = 0;
    for (const auto& [id, villager] : villagers)
        count += !villager->isDead() && !villager->activity &&
                 std::ranges::any_of(inventory().items, [&](const auto& entry) {
                     return entry.value.count > 0 && canWear(*villager, *entry.value.itemDef);
                 });
    return count;
}

std::int32_t CityContext::countWorkersToRead() const {
    std::int32_t count = 0;
    for (const auto& [id, villager] : villagers)
        count +=
            !villager->isDead() && !villager->activity && getVillagerXP(*villager) < villager->getExperienceLimit();
    return count;
}

} // namespace ZOL
