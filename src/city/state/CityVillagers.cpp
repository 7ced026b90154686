// Death, revival, names, experience, newcomers.
#include "city/activities/GenerationActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"
#include "core/Utf.h"
#include "net/ServerClock.h"

#include <algorithm>

namespace ZOL {

VillagerPtr CityContext::getGateVillager(const SGuid& villagerID, const SGuid& activityID) const {
    const auto gate = std::dynamic_pointer_cast<VillagerGenActivity>(activities[activityID]);
    VillagerPtr found;
    if (gate && villagerID)
        for (const VillagerPtr& villager : gate->genVillagers)
            if (villager->id == villagerID) found = villager;
    return found;
}

VillagerPtr CityContext::findAnyVillager(const SGuid& villagerID, const SGuid& activityID) const {
    const VillagerPtr villager = getVillager(villagerID);
    return villager ? villager : getGateVillager(villagerID, activityID);
}

// ---- death and revival

bool CityContext::killVillager(const SGuid& villagerID, std::int64_t curTimeSecs, const SGuid& activityID) {
    Log::Info("killing villager " + villagerID.ToString());
    const VillagerPtr villager = findAnyVillager(villagerID, activityID);
    if (!villager || villager->activity) return false;
    if (curTimeSecs == 0) curTimeSecs = ServerClock::getOffsetNowFrame();
    if (villager->unit) {
        const std::int64_t xp = _unassignVillager(villager);
        Log::InfoFormat("Unassigning dead villager {0} with xp {1} at {2}", villagerID.ToString(), xp, curTimeSecs);
    }
    villager->deathTime = curTimeSecs;
    dispatchEvent(VillagerEvent(CityEvent::VILLAGER_DEAD, villager));
    return true;
}

bool CityContext::canReviveVillager(const SGuid& villagerID, bool publicTiming, const SGuid& activityID) const {
    const VillagerPtr villager = findAnyVillager(villagerID, activityID);
    if (!villager || !villager->isDead()) return false;
    const CityDefs& defs = cityDefs();
    const std::int64_t limit = publicTiming ? defs.villagerUserDeathTime : defs.villagerDeathTime;
    if (ServerClock::getOffsetNowFrame() <= villager->deathTime + limit) return true;
    Log::Info(std::string("Cannot revive villager: dead for too long") + (publicTiming ? " (Public timing)" : ""));
    return false;
}

PromisePtr CityContext::reviveVillager(const SGuid& villagerID, const SGuid& activityID) {
    const VillagerPtr villager = findAnyVillager(villagerID, activityID);
    const auto refuse = [=, this]() -> Value {
        return hasBlockMode() || !villager || !villager->def || !canReviveVillager(villagerID, false, activityID)
                   ? Value(false)
                   : Value();
    };
    return buy(villager ? villager->getReviveCost() : CostSet(), refuse, [=, this] {
        villager->health = villager->gateUnit ? villager->maxHealth
                                              : std::clamp(cityDefs().villagerRevivalHealth, 0, villager->maxHealth);
        villager->deathTime = 0;
        dispatchEvent(VillagerEvent(CityEvent::VILLAGER_REVIVED, villager));
        send({"city/reviveVillager", "Revive villager success: ", "Revive villager fail: "},
             {{"villager", Value::box(villagerID)},
              {"time", ServerClock::getOffsetNowFrame()},
              {"activity", activityID ? Value::box(activityID) : Value()}});
        return true;
    });
}

bool CityContext::clearDeadVillager(const SGuid& villagerID) {
    const VillagerPtr villager = getVillager(villagerID);
    if (!villager || !villager->isDead()) return false;
    villagers.delete_(villagerID);
    dispatchEvent(VillagerEvent(CityEvent::VILLAGER_REMOVED, villager));
    recalcVillagerMetaScore();
    send({"city/clearVillager", "Clear villager success: ", "Clear villager fail: "},
         {{"villager", Value::box(villagerID)}});
    return true;
}

bool CityContext::setVillagerName(const SGuid& villagerID, const std::string& newName) {
    const CityDefs& defs = cityDefs();
    const VillagerPtr villager = getVillager(villagerID);
    const auto length = static_cast<std::int32_t>(Utf::length(newName));
    if (hasBlockMode() || length < defs.villagerNameMinLength || length > defs.villagerNameMaxLength || !villager ||
        villager->isDead())
        return false;
    villager->setName(newName);
    send({"city/setVillagerName", "Villager successfully renamed: ", "Villager rename fail: "},
         {{"villager", Value::box(villagerID)}, {"name", newName}});
    return true;
}

// ---- experience

void CityContext::addVillagerXP(Villager& villager, std::int64_t amount) {
    villager.addExperience(findActivityForUnit<GenerationActivity>(villager.unit).get(),
                           ServerClock::getOffsetNowFrame(), amount);
}
std::int64_t CityContext::updateVillagerXP(Villager& villager) {
    return villager.updateExperience(findActivityForUnit<GenerationActivity>(villager.unit).get(),
                                     ServerClock::getOffsetNowFrame());
}
std::int64_t CityContext::getVillagerXP(const Villager& villager) const {
    return villager.getExperience(findActivityForUnit<GenerationActivity>(villager.unit).get(),
                                  ServerClock::getOffsetNowFrame());
}
bool CityContext::canVillagerLevelUp(const Villager& villager) const {
    return !villager.isDead() && villager.canLevelUp(findActivityForUnit<GenerationActivity>(villager.unit).get(),
                                                     ServerClock::getOffsetNowFrame());
}
bool CityContext::villagerLevelUp(Villager& villager) {
    return villager.levelUpVillager(findActivityForUnit<GenerationActivity>(villager.unit).get(),
                                    ServerClock::getOffsetNowFrame());
}

// ---- newcomers

std::int64_t CityContext::getVillagerGenTime() const {
    return CityRules::villagerGenTime(cityDefs(), villagers.size());
}

bool CityContext::awardVillagers(const ASObject* villagerData) {
    if (!villagerData) return false;
    for (const auto& [id, data] : *villagerData) {
        const ObjectRef villager = data.as<ObjectRef>();
        villager->put("id", id);
        if (!awardVillager(villager)) return false;
    }
    return true;
}

bool CityContext::awardVillager(const ObjectRef& villagerObj) {
    const auto gate = findActivityOfType<VillagerGenActivity>();
    if (!gate) return false;
    const VillagerPtr villager = gate->parseVillager(villagerObj);
    gate->genVillagers.push_back(villager);
    dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_UPDATED, gate));
    dispatchEvent(VillagerEvent(CityEvent::VILLAGER_REWARDED, villager));
    return true;
}

} // namespace ZOL
