// What a villager gains, wears and suffers.
#include "city/activities/GenerationActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"
#include "city/state/Villager.h"
#include "core/Log.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"

#include <algorithm>

namespace ZOL {

// ---- in a building

bool Villager::isCorrectlyAssigned(const CityUnitDef* building) const {
    if (!building || building->primaryStats.empty()) return false;
    const std::string *best = nullptr, *second = nullptr;
    for (const auto& [stat, value] : stats)
        if (!best || value > stats[*best]) best = &stat;
    for (const auto& [stat, value] : stats)
        if (&stat != best && (!second || value > stats[*second])) second = &stat;
    const std::string& wanted = building->primaryStats.front();
    if (!best) return false;
    // Luck helps everywhere: then the next best decides.
    return wanted == *best || (*best == cityDefs().luckStat && second && wanted == *second);
}

void Villager::playAssignedSound(const CityUnitDef* building) const {
    const std::int32_t sound = gender + (isCorrectlyAssigned(building) ? 2 : 0);
    if (sound >= 0 && sound < std::ssize(kAssignedSounds)) CityContext::playSound(kAssignedSounds[sound]);
}

Villager::ItemRef Villager::getSlotItem(std::int32_t slotIdx) const {
    const auto place = static_cast<std::size_t>(slotIdx);
    return slotIdx >= 0 && place < slots.size() ? slots[place] : nullptr;
}

Villager::ItemRef Villager::getItemOfType(std::string_view itemType) const {
    for (const ItemRef& item : slots)
        if (item && std::string_view(item->type) == itemType) return item;
    return nullptr;
}

bool Villager::canEquipGear(std::int32_t slotIdx) const {
    if (context->hasBlockMode() || gateUnit) return false;
    if (std::dynamic_pointer_cast<ScavengeActivity>(context->activities[activity])) return false;
    const auto* slotTypes = def ? def->getSlotTypes(rarity) : nullptr;
    const auto place = static_cast<std::size_t>(slotIdx);
    if (!slotTypes || slotIdx < 0 || place >= slotTypes->size()) return false;
    const ItemRef worn = getSlotItem(slotIdx);
    for (const auto& [name, item] : context->inventory().items)
        if (item.count > 0 && item.itemDef != worn && item.itemDef->isValidForSlot((*slotTypes)[place])) return true;
    return false;
}

// ---- life

void Villager::setHealth(std::int32_t newHealth, std::int64_t curTimeSecs) {
    if (health == newHealth && (health > 0 || isDead())) return;
    health = newHealth;
    if (health == 0) context->killVillager(id, curTimeSecs, {});
}

void Villager::addHealth(std::int32_t healthDelta, std::int64_t) {
    setHealth(std::clamp(health + healthDelta, 0, std::max(0, maxHealth)), 0);
}

// ---- experience

std::int64_t Villager::getExperienceLimit() const {
    return def ? def->getXPForLevel(def->getMaxLevelForTraining(rank)) : _xpAmount;
}

std::int64_t Villager::getExperience(const GenerationActivity* genActivity, std::int64_t curTime) const {
    std::int64_t xp = _xpAmount;
    if (genActivity && _xpTime != 0) xp += genActivity->getWorkerExperience(_xpTime, curTime);
    return std::min(xp, getExperienceLimit());
}

std::int64_t Villager::updateExperience(const GenerationActivity* genActivity, std::int64_t curTime) {
    const std::int64_t before = _xpAmount;
    _xpAmount = getExperience(genActivity, curTime);
    _xpTime = curTime;
    Log::Info("updateVillagerXP " + id.ToString() + " from " + std::to_string(before) + " to " +
              std::to_string(_xpAmount) + " at " + std::to_string(curTime));
    return _xpAmount;
}

void Villager::addExperience(const GenerationActivity* genActivity, std::int64_t curTime, std::int64_t xpGain) {
    updateExperience(genActivity, curTime);
    addBaseExperience(xpGain);
}

void Villager::addBaseExperience(std::int64_t xpGain) {
    _xpAmount = std::min(_xpAmount + xpGain, getExperienceLimit());
}

bool Villager::canLevelUp(const GenerationActivity* genActivity, std::int64_t curTime) const {
    return !context->hasBlockMode() && def && level < def->getLevelForXP(getExperience(genActivity, curTime));
}

bool Villager::levelUpVillager(const GenerationActivity* genActivity, std::int64_t curTime) {
    if (!def) return false;
    const std::int64_t xp = getExperience(genActivity, curTime);
    const std::int32_t oldLevel = level, newLevel = def->getLevelForXP(xp);
    if (oldLevel >= newLevel) return false;

    const VillagerPtr self = shared_from_this();
    context->dispatchEvent(VillagerEvent(CityEvent::VILLAGER_PRE_LEVEL_UP, self));
    level = newLevel;
    evaluateStats();
    context->send({"city/levelUpVillager", "Leveled up successfully : ", "Failed to Level Up: "},
                  {{"villager", Value::box(id)}, {"xp", xp}, {"time", curTime}});
    context->dispatchEvent(VillagerEvent(CityEvent::VILLAGER_LEVEL_UP, self));
    context->recalcVillagerMetaScore();

    context->earnSoftCurrency(CityRules::levelUpReward(cityDefs(), oldLevel, newLevel), self, nullptr);
    return true;
}

} // namespace ZOL
