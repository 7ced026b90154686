// What suffers while a resource is short: buildings lose power, people lose heart and health.
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"
#include "core/Json.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

// ---- power

std::vector<CityUnitPtr> CityContext::getConsumptionBuildings(std::string_view resourceName, bool powered) const {
    std::vector<CityUnitPtr> found;
    for (const auto& [id, unit] : cityDef.units)
        if (unit->unitType && unit->powered == powered && unit->unitType->resConsumption[resourceName] != 0)
            found.push_back(unit);
    return found;
}

// Generators without power are left out, so a switched-off one does not count when distances are
// measured.
std::vector<CityUnitPtr> CityContext::getConsumptionGenerationBuildings(std::string_view resourceName) const {
    std::vector<CityUnitPtr> found;
    for (const auto& [id, unit] : cityDef.units)
        if (unit->unitType && unit->powered && unit->unitType->resGen[resourceName] != 0) found.push_back(unit);
    return found;
}

CityUnitPtr CityContext::getDistWeightedConsumptionBuilding(std::string_view resourceName, bool powered,
                                                            std::int32_t furthestWeight) const {
    // Each consumer is rated by the squared distance to its nearest generator, times
    // furthestWeight. For distances 4 and 25, weight 1 compares 4 with 25 and picks the far
    // building, while weight -1 compares -4 with -25 and picks the near one.
    const std::vector<CityUnitPtr> generators = getConsumptionGenerationBuildings(resourceName);
    CityUnitPtr chosen;
    std::int64_t best = 0;
    for (const CityUnitPtr& consumer : getConsumptionBuildings(resourceName, powered)) {
        // Stays at the maximum when there is no generator, so all consumers then tie.
        std::int64_t distance = std::numeric_limits<std::int64_t>::max();
        for (const CityUnitPtr& generator : generators) {
            const std::int32_t dx = consumer->x - generator->x, dz = consumer->z - generator->z;
            distance = std::min<std::int64_t>(distance, dx * dx + dz * dz);
        }
        const std::int64_t score = distance * furthestWeight;
        // The first candidate is taken whatever its score, which matters because scores are
        // negative for weight -1. On a tie the earlier one stays.
        if (chosen && score <= best) continue;
        chosen = consumer;
        best = score;
    }
    return chosen;
}

// Cuts power from the outside in and restores it from the inside out, one building at a time.
void CityContext::_updatePower(std::int64_t curTime) {
    for (const auto& [id, def] : cityDefs().resourceDefs) {
        if (def.penalty != ResourceDef::kPenalty_Power || !isResourceEnabled(id)) continue;
        const std::int64_t amount = cityData.resources[id];
        // The amount is read once but the threshold is read again on each pass, after
        // _changeUnitPower has recalculated the requirements. Each pass also removes one building
        // from the candidates, so the loop ends when the threshold allows it or no building is
        // left. At an amount of 0 it goes on until every candidate is off.
        while (amount < cityData.nextMinResourcesDown[id] || amount == 0) {
            const CityUnitPtr unit = getDistWeightedConsumptionBuilding(id, true, 1);
            if (!unit) break;
            _changeUnitPower(*unit, curTime, false);
            dispatchEvent(ResourcePenaltyEvent(CityEvent::RESOURCE_PENALTY, id, unit->unitGUID));
        }
        while (amount > cityData.nextMinResourcesUp[id]) {
            const CityUnitPtr unit = getDistWeightedConsumptionBuilding(id, false, -1);
            if (!unit) break;
            _changeUnitPower(*unit, curTime, true);
        }
    }
}

// Sets the flag first, then pauses or resumes those activities of the unit that need power. The
// change is queued for the server only if at least one activity really changed.
void CityContext::_changeUnitPower(UserCityDef::Unit& unit, std::int64_t curTime, bool powered) {
    Log::InfoFormat("Changing building {0} power status to {1}", unit.unitGUID.ToString(), powered);
    unit.powered = powered;
    bool changed = false;
    for (const ActivityPtr& activity : getActivitiesForUnit(unit.unitGUID)) {
        if (!activity->def->requirePower) continue;
        if (!(powered ? activity->resumeActivity(curTime) : activity->pauseActivity(curTime))) continue;
        changed = true;
        dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_UPDATED, activity));
    }
    if (changed) {
        _powerDataUnit.push_back(unit.unitGUID);
        // The sign carries the new state: 500 means switched on at 500, -500 switched off at 500.
        // Both lists must grow together, since an entry is matched to its unit by position.
        _powerDataTime.push_back(powered ? curTime : -curTime);
    }
    // Needed even if no activity changed, because _updatePower relies on fresh thresholds for its
    // next pass.
    recalcMinimumResourceReqs();
}

void CityContext::_sendUnitPower(bool forceUpdate) {
    // While a batch is under way, further changes pile up for the next one unless the caller
    // forces a send.
    if (_powerDataUnit.empty() || (_powerDataInProgress > 0 && !forceUpdate)) return;
    const ArrayRef units = ASArray::make(), times = ASArray::make();
    // Emptied as it is read, so a change queued after this point belongs to the next batch and is
    // not sent twice.
    for (const SGuid& unit : std::exchange(_powerDataUnit, {})) units->push(unit.ToString());
    for (const std::int64_t time : std::exchange(_powerDataTime, {})) times->push(time);
    sendBatch({"city/setUnitPower", "Update unit power success: ", "Update unit power fail: "},
              {{"units", units}, {"times", times}}, &CityContext::_powerDataInProgress);
}

// ---- morale

void CityContext::recalcAverageHealth() {
    std::int64_t health = 0, max = 0;
    for (const auto& [id, villager] : villagers) {
        health += villager->health;
        max += villager->maxHealth;
    }
    // Weighted by maximum health, not a mean of percentages: 50 of 100 and 300 of 300 give 350 *
    // 100 / 400 = 87. With no health to count it is 100, which also avoids dividing by zero.
    _averageHealth = max <= 0 ? 100 : static_cast<std::int32_t>(health * 100 / max);
}

// A penalty that is due `elapsed` seconds after the shortage began.
static bool isPenaltyDue(const ResourceDef& def, std::int64_t elapsed) {
    // The delay itself does not count as due. With delay 60 and period 30 the penalty falls at 90,
    // 120 and so on, but not at 60. With period 0 it is due on every check after the delay.
    return elapsed > def.penaltyDelay &&
           (def.penaltyPeriod == 0 || (elapsed - def.penaltyDelay) % def.penaltyPeriod == 0);
}

// Penalties for short resources come first; only when they add up to nothing does morale drift
// towards average health.
void CityContext::_updateMorale(std::int64_t curTime, bool updateServer) {
    // Runs at most once for a given time, as morale already brought up to curTime is left alone.
    if (cityData.resourceRefTime["morale"] >= curTime) return;
    const CityDefs& defs = cityDefs();
    const std::int64_t morale = cityData.resources["morale"];
    std::int64_t change = 0;
    if (villagers.size() >= defs.moraleMinPopulation)
        for (const auto& [id, def] : defs.resourceDefs) {
            const std::int64_t cross = cityData.resourceRefCrossoverTime[id];
            if (def.penalty != ResourceDef::kPenalty_Morale || !isResourceEnabled(id) || cross == 0 ||
                cityData.resources[id] >= cityData.minResources[id] || !isPenaltyDue(def, curTime - cross))
                continue;
            dispatchEvent(ResourcePenaltyEvent(CityEvent::RESOURCE_PENALTY, id, {}));
            change -= def.penaltyAmount;
        }
    if (change == 0) // it follows the people's health
        change = std::clamp<std::int64_t>(_averageHealth * defs.resourceUnitScale - morale, -defs.moraleChangeRateDown,
                                          defs.moraleChangeRateUp);
    // Keeps morale from falling below its minimum: at morale 120 and minimum 100, a change of -50
    // becomes -20.
    change = std::max(change, defs.moraleMinAmount - morale);
    // The comparison needs the previous rate, so _moraleChangeRate may only be overwritten after
    // this call.
    addCityResource("morale", change, curTime, change != _moraleChangeRate, updateServer, nullptr);
    _moraleChangeRate = change;
}

// ---- health

void CityContext::_updateHealth(std::int64_t curTime) {
    // Also protects the remainder by villagers.size() below.
    if (villagers.empty()) return;
    for (const auto& [resource, def] : cityDefs().resourceDefs) {
        const std::int64_t cross = cityData.resourceRefCrossoverTime[resource];
        if (def.penalty != ResourceDef::kPenalty_Health || !isResourceEnabled(resource) || cross == 0 ||
            cityData.resources[resource] >= cityData.minResources[resource] || !isPenaltyDue(def, curTime - cross))
            continue;
        // Each time it is the next one's turn.
        const std::int64_t turn =
            cross + (curTime - cross - def.penaltyDelay) / std::max<std::int64_t>(1, def.penaltyPeriod);
        const SGuid id = villagers.keys()[static_cast<std::size_t>(turn % villagers.size())];
        // Hunger alone takes no more from a villager at or below this health. The turn is lost,
        // not passed to the next villager.
        if (getVillager(id)->health <= cityDefs().villagerMinStarvationHealth) continue;
        changeVillagerHealth(id, -static_cast<std::int32_t>(def.penaltyAmount), curTime, true);
        dispatchEvent(ResourcePenaltyEvent(CityEvent::RESOURCE_PENALTY, resource, id));
    }
}

// Refuses the dead, those being healed and those on a trip. True means that the change was
// accepted, even if clamping left health as it was.
bool CityContext::changeVillagerHealth(const SGuid& villagerID, std::int32_t changeHp, std::int64_t, bool external) {
    const VillagerPtr villager = getVillager(villagerID);
    if (!villager || villager->isDead() ||
        (villager->unit && findActivityForUnit<HealVillagerActivity>(villager->unit)) ||
        std::dynamic_pointer_cast<ScavengeActivity>(activities[villager->activity]))
        return false;
    const std::int32_t health = std::clamp(villager->health + changeHp, 0, std::max(0, villager->maxHealth));
    if (health != villager->health) {
        villager->health = health;
        // Records the resulting health rather than the change, so the batch needs only the latest
        // value per villager.
        if (external) _villagersHealthData.put(villagerID, health);
    }
    return true;
}

void CityContext::_sendVillagersHealth(bool forceUpdate) {
    if (_villagersHealthData.empty() || (_villagersHealthInProgress > 0 && !forceUpdate)) return;
    // Taking the map out leaves an empty one behind, which collects changes made while this batch
    // is under way.
    const std::string health = Json::encode(Value::box(std::exchange(_villagersHealthData, {})));
    sendBatch({"city/setVillagerHealth", "Update villagers health success: ", "Update villagers health fail: "},
              {{"healthData", health}, {"time", ServerClock::getOffsetNowFrame()}},
              &CityContext::_villagersHealthInProgress);
}

// ---- numbers that the server draws too

std::int32_t CityContext::nextLCG(std::int32_t state) { return CityRules::nextLCG(state); }
// Stores each draw as the state for the next one. To stay in step with the server, draws must
// match in number and order; one extra call shifts all that follow.
std::int32_t CityContext::nextPairedRand() { return cityData.pairedRand = nextLCG(cityData.pairedRand); }

} // namespace ZOL
