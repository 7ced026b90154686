// What villagers wear, and their trips outside.
#include "city/activities/ActivityKinds.h"
#include "city/activities/ScavengeActivity.h"
#include "city/state/CityContext.h"
#include "city/state/CityLinks.h"
#include "client/Shell.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"

#include <algorithm>

namespace ZOL {

// ---- equipment

bool CityContext::canEquipVillagerItem(const SGuid& villagerID, std::int32_t slotIdx, const Villager::ItemRef& itemDef,
                                       Villager::ItemRef& needReplace) const {
    // Cleared before the checks, so a refused call leaves the caller with null instead of an old
    // item.
    needReplace = nullptr;
    const VillagerPtr villager = getVillager(villagerID);
    if (hasBlockMode() || !villager || !villager->def || !itemDef) return false;
    const auto* slotTypes = villager->def->getSlotTypes(villager->rarity);
    const auto place = static_cast<std::size_t>(slotIdx);
    // The null test on slotTypes has to come first, because the later tests read through it. A
    // slotIdx of -1 turns into a huge value in place, and the explicit slotIdx < 0 test refuses it
    // as well. With 3 slot types only 0, 1 and 2 pass.
    if (!slotTypes || slotIdx < 0 || place >= slotTypes->size() || !itemDef->isValidForSlot((*slotTypes)[place]) ||
        !inventory().canRemoveItem(itemDef, 1))
        return false;
    // Null here means that the slot is empty.
    needReplace = villager->getSlotItem(slotIdx);
    return true;
}

// Repeats the checks of canEquipVillagerItem, then changes the villager locally and tells the
// server. A false return means that the villager was not touched.
bool CityContext::equipVillagerItem(const SGuid& villagerID, std::int32_t slotIdx, const Villager::ItemRef& itemDef,
                                    const Villager::ItemRef& replace) {
    Villager::ItemRef worn;
    // The caller names the item it expects to find in the slot, and the swap is refused if
    // something else is worn by now. removeItem stands last in the chain, so the inventory is only
    // changed once the other tests have passed.
    if (!canEquipVillagerItem(villagerID, slotIdx, itemDef, worn) || worn != replace ||
        !inventory().removeItem(itemDef, 1))
        return false;
    const VillagerPtr villager = getVillager(villagerID);
    // Kept from before evaluateStats, since the health gain below is measured against the old
    // maximum.
    const std::int32_t maxHealth = villager->maxHealth;
    const std::size_t slotCount = villager->def->getSlotTypes(villager->rarity)->size();
    // The list of worn items may be shorter than the number of slots the villager has; it is only
    // ever lengthened here, so that the index below is in range.
    if (villager->slots.size() < slotCount) villager->slots.resize(slotCount);
    // Goes out while the old item is still in the slot, so listeners can still read the state
    // before the swap.
    dispatchEvent(VillagerEquipEvent(CityEvent::VILLAGER_PRE_EQUIP_ITEM, villager, itemDef, worn));
    villager->slots[static_cast<std::size_t>(slotIdx)] = itemDef;
    villager->evaluateStats();
    // A higher maximum also heals by the difference, while a lower one only caps. With health 60
    // of 100, a new maximum of 130 gives 60 + 30 = 90; a new maximum of 50 gains 0 and cuts health
    // to 50.
    const std::int32_t gained = std::max(0, villager->maxHealth - maxHealth);
    villager->health = std::clamp(villager->health + gained, 0, std::max(0, villager->maxHealth));
    if (villager->unit) recalcCachedValues(villager->unit);
    dispatchEvent(VillagerEquipEvent(CityEvent::VILLAGER_EQUIP_ITEM, villager, itemDef, worn));
    // Must follow evaluateStats, because the score is computed from stats and maxHealth.
    recalcVillagerMetaScore();
    send({"city/equipVillagerItem", "Equip villager item success: ", "Equip villager item fail: ", true},
         {{"villagerID", Value::box(villagerID)},
          {"slot", slotIdx},
          {"item", itemDef->itemNameFull()},
          {"replace", worn ? Value(worn->itemNameFull()) : Value()},
          {"time", ServerClock::getOffsetNowFrame()}});
    return true;
}

// ---- trips

CityActionResult CityContext::canBeginScavenging(const SGuid& villagerID, bool fullCheck, ASObject* context) const {
    // The villager is looked up before the block mode test, but a full check reports BlockMode
    // first even if the villager does not exist. Without fullCheck, block mode and short resources
    // are both ignored.
    const VillagerPtr villager = getVillager(villagerID);
    if (hasBlockMode() && fullCheck) return CityActionResult::BlockMode;
    if (!villager) return CityActionResult::InvalidUnit;
    if (villagerIsBusy(villager.get(), true)) return CityActionResult::VillagerBusy;
    if (villager->isDead()) return CityActionResult::VillagerDead;
    if (fullCheck)
        for (const std::string& resource : cityDefs().scavengeReqResources) {
            const std::int64_t amount = cityData.resources[resource], min = cityData.minResources[resource],
                               cross = cityData.resourceRefCrossoverTime[resource];
            // A crossover time other than 0 marks a resource as short, so it should be set exactly
            // when amount is below min. A mismatch is only logged and the crossover time decides:
            // amount 40, min 50 and cross 0 is logged but does not stop the trip.
            if ((amount < min) != (cross != 0))
                Log::ErrorFormat("Resource {0} is limit doesn't match the crossover time ({1}, {2}, {3})", resource,
                                 amount, min, cross);
            if (cross == 0) continue;
            // Names only the first short resource, as the loop returns right after it.
            if (context) context->put("res", Shell::text(resource));
            return CityActionResult::ResourceLow;
        }
    bool hasBuilding = false;
    cityDef.eachUnit([&](const UserCityDef::Unit& unit) {
        hasBuilding |= unit.unitType->hasSubType(CityUnitDef::kType_Scavenging);
    });
    // InvalidUnit is also the answer when the city has no building of the scavenging subtype, not
    // just for an unknown villager.
    return hasBuilding ? CityActionResult::Ok : CityActionResult::InvalidUnit;
}

bool CityContext::canScavengeLocation(const ScavengeLocationDef& location) const {
    return CityLinks::isUnlocked(location.unlockQuest, location.lockQuest);
}

bool CityContext::beginScavenging(const SGuid& villagerID, const ScavengeLocationDef& scavengeLocation) {
    if (canBeginScavenging(villagerID, true, nullptr) != CityActionResult::Ok || !canScavengeLocation(scavengeLocation))
        return false;
    const VillagerPtr villager = getVillager(villagerID);
    // A villager who is placed in a unit has to leave it first; if that is refused, no trip is
    // created.
    if (villager->unit && !unassignVillager(villagerID, false)) return false;
    // Read once, so that the local activity and the server request carry the same start time.
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    std::vector<SGuid> guids;
    const auto activity = createLocalActivity<ScavengeActivity>(*this, &guids, {}, nullptr);
    if (!activity) return false;
    activity->startTime = now;
    activity->villagers.push_back(villager);
    activity->location = &scavengeLocation;
    // This link is how changeVillagerHealth finds out that the villager is away. It is set before
    // the events below, so listeners see a complete trip.
    villager->activity = activity->id;
    dispatchEvent(VillagerActivityEvent(CityEvent::SCAVENGE_STARTED, villager, activity));
    dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_UPDATED, activity));
    playSound("kCSStartScavenging");
    send({"activities/beginScavenging", "Scavenge success: ", "Scavenge fail: ", true},
         {{"villager", Value::box(villagerID)},
          {"scavengeLocation", scavengeLocation.id},
          {"xp", getVillagerXP(*villager)},
          {"time", now}},
         guids, [activity](const ASObject& reply) {
             // The trip's events come with the reply, well after this method has returned true.
             // The lambda holds its own activity pointer, and a reply without an array passes null
             // to the parser.
             const Value& events = reply.get("events");
             activity->events = ScavengeEvent::parseEvents(events.isArray() ? events.array() : nullptr);
         });
    return true;
}

} // namespace ZOL
