// Resources over time.
#include "city/activities/GenerationActivity.h"
#include "city/state/CityContext.h"
#include "core/Round.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

// ---- rates

std::int32_t CityContext::calcBuildingConsumption(std::string_view resourceType, bool onlyActive) const {
    std::int32_t sum = 0;
    cityDef.eachUnit([&](const UserCityDef::Unit& unit) {
        if (unit.powered || !onlyActive) sum += unit.unitType->resConsumption[resourceType];
    });
    return sum;
}

std::int32_t CityContext::calcVillagerConsumption(std::string_view resourceType, bool onlyActive) const {
    std::int32_t sum = 0;
    for (const auto& [id, villager] : villagers) {
        if (!villager->def || (onlyActive && villager->isDead())) continue;
        sum += villager->def->resourceConsumption[resourceType] +
               villager->level * villager->def->resourceConsumptionPerLevel[resourceType];
    }
    return sum;
}

std::int64_t CityContext::consumption(const ResourceDef& def, bool onlyActive) const {
    std::int64_t rate = def.consumptionOffset;
    if (def.consumptionType == ResourceDef::kBuildingConsumption) rate += calcBuildingConsumption(def.id, onlyActive);
    if (def.consumptionType == ResourceDef::kVillagerConsumption) rate += calcVillagerConsumption(def.id, onlyActive);
    return std::max<std::int64_t>(0, rate);
}

std::int64_t CityContext::getResourceConsumptionRate(std::string_view resourceName, bool onlyActive) const {
    const ResourceDef* def = cityDefs().resourceDefs.find(resourceName);
    return def ? consumption(*def, onlyActive) : 0;
}

static std::int32_t unitScale() {
    const std::int32_t scale = cityDefs().resourceUnitScale;
    return scale ? scale : 1;
}

std::int64_t CityContext::getResourceConsumptionPerMin(std::string_view resourceName, bool onlyActive) const {
    return getResourceConsumptionRate(resourceName, onlyActive) * 60 / unitScale();
}

std::int64_t CityContext::getResourceProductionRate(std::string_view resourceName) const {
    float perMinute = 0;
    for (const auto& activity : activitiesOfType<GenerationActivity>()) {
        const std::int64_t amount = activity->calcResourcesGenerated(false, false)[resourceName];
        if (amount == 0 || activity->unitType->productionPool == 0) continue;
        perMinute += static_cast<float>(activity->calculateRate() * 60) * static_cast<float>(amount) /
                     static_cast<float>(activity->unitType->productionPool * unitScale());
    }
    return cityDefs().resourceDefs.find(resourceName) ? Round::towardZero<std::int64_t>(perMinute) : 0;
}

ResourceMap CityContext::getResourceConsumption(std::int64_t cycles, bool onlyActive) const {
    ResourceMap consumed;
    for (const auto& [id, def] : cityDefs().resourceDefs) consumed.put(id, consumption(def, onlyActive) * cycles);
    return consumed;
}

ResourceMap CityContext::getResourceDeltas() const {
    ResourceMap deltas = getResourceConsumption(-1, false);
    for (const auto& activity : activitiesOfType<GenerationActivity>()) {
        const std::int32_t rate = activity->calculateRate();
        if (rate == 0 || activity->unitType->productionPool == 0) continue;
        const float perSecond = 1 / (static_cast<float>(activity->unitType->productionPool) / static_cast<float>(rate));
        for (const auto& [id, amount] : activity->calcResourcesGenerated(false, false))
            deltas.put(id, deltas[id] + Round::towardZero<std::int64_t>(perSecond * cityDefs().nextActionResDeltaMult *
                                                                        static_cast<float>(amount)));
    }
    return deltas;
}

ResourceMap CityContext::getResourcesCollectable() const {
    ResourceMap ready;
    for (const auto& activity : activitiesOfType<GenerationActivity>())
        if (activity->canCompleteAction(ServerClock::getOffsetNowFrame(), false) && activity->hasRoom())
            ready.put(activity->unitType->type, ready[activity->unitType->type] + 1);
    return ready;
}

ResourceMap CityContext::getResourceStocks() const {
    constexpr std::int64_t kNearlyFull = 90; // percent
    ResourceMap stocks;
    for (const auto& [id, amount] : cityData.resources) {
        const bool isShort = amount < cityData.minResources[id],
                   isFull = amount * 100 >= cityData.maxResources[id] * kNearlyFull;
        stocks.put(id, isShort ? -1 : isFull ? 1 : 0);
    }
    return stocks;
}

// ---- changes

void CityContext::addCityResource(const std::string& resourceName, std::int64_t amount, std::int64_t time,
                                  bool updateRefPoint, bool updateServer, ASObject* resourceResponse) {
    const std::int64_t before = cityData.resources[resourceName], max = cityData.maxResources[resourceName];
    const std::int64_t after = std::max<std::int64_t>(0, std::min(before + amount, max));
    if (after == before) return;
    cityData.resources.put(resourceName, after);
    if (updateRefPoint) updateResourceRefPoint(resourceName, time, updateServer);
    if (resourceResponse)
        resourceResponse->put(resourceName, ASObject::make({{"oldval", before},
                                                            {"newval", after},
                                                            {"xtime", cityData.resourceRefCrossoverTime[resourceName]},
                                                            {"maxval", max},
                                                            {"minval", cityData.minResources[resourceName]}}));
}

void CityContext::addCityResources(const ResourceMap& resourceDelta, std::int32_t factor, std::int64_t time,
                                   bool updateRefPoint, bool updateServer, ASObject* resourceResponse) {
    for (const auto& [id, amount] : resourceDelta)
        addCityResource(id, amount * factor, time, updateRefPoint, updateServer, resourceResponse);
}

void CityContext::setCityResource(const std::string& resourceName, std::int64_t amount, bool updateServer) {
    const std::int64_t after = std::min(amount, cityData.maxResources[resourceName]);
    if (after == cityData.resources[resourceName]) return;
    cityData.resources.put(resourceName, after);
    updateResourceRefPoint(resourceName, ServerClock::getOffsetNowFrame(), updateServer);
}

void CityContext::addInitialResources(const CityUnitPtr& unit, bool updateServer, ASObject* resourceResponse) {
    const bool isFirst = cityDef.countUnits(unit->unitType->type) == 1;
    const ResourceMap& given = isFirst ? unit->unitType->resPlaceInitial : unit->unitType->resPlaceAdditional;
    for (const auto& [id, def] : cityDefs().resourceDefs) {
        const std::int64_t amount = given[id];
        if (amount <= 0) continue;
        dispatchEvent(CityResourceCollectedEvent(CityEvent::UNIT_RESOURCE_COLLECTED, nullptr, unit, {}, id, amount, 0));
        addCityResource(id, amount, ServerClock::getOffsetNowFrame(), true, updateServer, resourceResponse);
    }
}

// ---- reference points

void CityContext::updateResourceRefPoint(const std::string& resourceType, std::int64_t time, bool updateServer) {
    const std::int64_t amount = cityData.resources[resourceType], min = cityData.minResources[resourceType];
    std::int64_t cross = cityData.resourceRefCrossoverTime[resourceType];
    if (amount >= min && cross != 0) {
        dispatchEvent(ResourceThresholdEvent(CityEvent::RESOURCE_ROSE_ABOVE_THRESHOLD, resourceType, amount));
        cross = 0;
    } else if (amount < min && cross == 0) {
        dispatchEvent(ResourceThresholdEvent(CityEvent::RESOURCE_DROPPED_BELOW_THRESHOLD, resourceType, amount));
        cross = time;
    }
    if (cityData.resourceRefAmount[resourceType] == amount && cityData.resourceRefTime[resourceType] == time &&
        cityData.resourceRefCrossoverTime[resourceType] == cross)
        return;
    cityData.resourceRefAmount.put(resourceType, amount);
    cityData.resourceRefTime.put(resourceType, time);
    cityData.resourceRefCrossoverTime.put(resourceType, cross);
    if (!updateServer) return;
    gatewayCall("city/setResRefPoint", {{"type", resourceType},
                                        {"amount", amount},
                                        {"minval", min},
                                        {"maxval", cityData.maxResources[resourceType]},
                                        {"time", time},
                                        {"crossTime", cross}});
}

bool CityContext::needToUpdateCrossover(const std::string& resourceName) const {
    return (cityData.resources[resourceName] < cityData.minResources[resourceName]) ==
           (cityData.resourceRefCrossoverTime[resourceName] == 0);
}

void CityContext::_updateResourceCrossover(std::int64_t curTime, bool updateServer) {
    for (const auto& [id, def] : cityDefs().resourceDefs)
        if (needToUpdateCrossover(id)) updateResourceRefPoint(id, curTime, updateServer);
}

void CityContext::recalcMinimumResourceReqs() {
    constexpr std::int64_t kNever = std::numeric_limits<std::int64_t>::max();
    const std::int32_t seconds = cityDefs().minResourceReqConst;
    for (const auto& [id, def] : cityDefs().resourceDefs) {
        cityData.minResources.put(id, consumption(def, false) * seconds);
        std::int64_t down = 0, up = kNever;
        if (def.consumptionType == ResourceDef::kBuildingConsumption) {
            down = consumption(def, true) * seconds;
            if (const CityUnitPtr next = getDistWeightedConsumptionBuilding(id, false, -1))
                up = down + next->unitType->resConsumption[id] * seconds;
        }
        cityData.nextMinResourcesDown.put(id, down);
        cityData.nextMinResourcesUp.put(id, up);
    }
}

// ---- resources that come later in the game

bool CityContext::isResourceEnabled(std::string_view resourceType) const {
    const std::string* cookie = cityDefs().resEnabledCookie.find(resourceType);
    return !cookie || UserManager::user->hasCookie(*cookie);
}

void CityContext::setResourceEnabled(const std::string& resourceType) {
    if (isResourceEnabled(resourceType)) return;
    Log::InfoFormat("Setting resource {0} enabled", resourceType);
    UserManager::user->addCookie(cityDefs().resEnabledCookie[resourceType]);
    send({"city/setResourceEnabled", "Resource enabled success: ", "Resource enabled fail", true},
         {{"type", resourceType}, {"time", ServerClock::getOffsetNowFrame()}});
    dispatchEvent(CityResourceEvent(CityEvent::CITY_RESOURCE_ENABLED, resourceType));
}

void CityContext::setAllResourcesEnabled() {
    for (const auto& [resource, cookie] : cityDefs().resEnabledCookie) setResourceEnabled(resource);
}

// ---- time passes

void CityContext::simulateSecond(std::int64_t time, bool online) {
    const CityDefs& defs = cityDefs();
    for (const auto& [id, def] : defs.resourceDefs)
        if (isResourceEnabled(id) && cityData.resourceRefTime[id] <= time)
            addCityResource(id, -consumption(def, true), time, false, false, nullptr);
    _updateResourceCrossover(time, online);
    _updateMorale(time, online);
    if (online || defs.offlineApplyHealth) _updateHealth(time);
    if (online || defs.offlineApplyPower) _updatePower(time);
}

void CityContext::updateResources(std::int64_t resolveTimeSecs, bool online) {
    if (resolveTimeSecs <= _lastUpdateTime) return;
    const CityDefs& defs = cityDefs();
    if (online && resolveTimeSecs - _lastUpdateTime >= defs.resumeTimeForCatchup) {
        Log::WarnFormat("updateResources from {0} to {1} forcing to offline calculation due to time", _lastUpdateTime,
                        resolveTimeSecs);
        online = false;
    }
    recalcMinimumResourceReqs();
    recalcAverageHealth();
    if (!online || !hasBlockMode()) {
        const std::int64_t end =
            online ? resolveTimeSecs
                   : std::min(resolveTimeSecs, cityData.lastResolveTime + defs.getOfflineTimeMax(villagers.size()));
        const std::int64_t step = online ? 1 : std::max<std::int64_t>(1, defs.offlineTimeStep);
        // What was settled with the server is over, even if nobody has caught up yet.
        for (std::int64_t time = std::max(_lastUpdateTime, cityData.lastResolveTime); time < end; time += step)
            simulateSecond(time, online);
    }
    _lastUpdateTime = resolveTimeSecs;
    if (!online && !defs.offlineApplyPower) _updatePower(resolveTimeSecs);
    _sendVillagersHealth(false);
    _sendUnitPower(false);
    if (online && resolveTimeSecs - cityData.lastResolveTime >= defs.serverResolvePeriod) {
        cityData.lastResolveTime = resolveTimeSecs;
        _resourceSnapshot(resolveTimeSecs, false);
    }
}

void CityContext::catchup(std::int64_t resolveTimeSecs) {
    Log::Info("Starting catch up to " + std::to_string(resolveTimeSecs));
    for (const ActivityPtr& activity : activitiesOfType<Activity>()) {
        if (!activity->def->requirePower) continue;
        const auto generation = std::dynamic_pointer_cast<GenerationActivity>(activity);
        if (generation) generation->checkResumeGeneration(resolveTimeSecs);
        const bool rests = generation && generation->isResting();
        if (const CityUnitPtr unit = cityDef.getUnit(activity->unitGUID)) unit->powered = !activity->paused || rests;
    }
    recalcMinimumResourceReqs();
    recalcResourceMaxes();
    recalcAverageHealth();
    dispatchEvent(CityEvent(CityEvent::CITY_CATCHUP_STARTED));

    for (const auto& [id, def] : cityDefs().resourceDefs) {
        const std::int64_t time = cityData.resourceRefTime[id], min = cityData.minResources[id];
        if (time == 0) continue;
        std::int64_t amount = std::clamp<std::int64_t>(cityData.resourceRefAmount[id], 0, cityData.maxResources[id]);
        if (amount > min && time < cityData.lastResolveTime) {
            const std::int64_t before = amount;
            amount = std::max(min, amount - consumption(def, true) * (cityData.lastResolveTime - time));
            Log::InfoFormat("Last refpoint for {0} is ({1},{2}), min crossover {3}, new value is {4}", id, before, time,
                            min, amount);
        }
        cityData.resources.put(id, amount);
    }
    if (cityData.lastResolveTime == 0) {
        Log::Warn("Did not get valid lastResolveTime from server");
        cityData.lastResolveTime = resolveTimeSecs;
    }
    _printResources();
    Log::InfoFormat("Updating resources from {0} to {1} ({2} seconds)", cityData.lastResolveTime, resolveTimeSecs,
                    resolveTimeSecs - cityData.lastResolveTime);
    _lastUpdateTime = cityData.lastResolveTime;
    updateResources(resolveTimeSecs, false);
    _printResources();
    dispatchEvent(CityEvent(CityEvent::CITY_CATCHUP_COMPLETE, resolveTimeSecs));
    _resourceSnapshot(resolveTimeSecs, true);
    Log::Info("Finished catch up to " + std::to_string(resolveTimeSecs));
}

void CityContext::_printResources() const {
    for (const auto& [id, amount] : cityData.resources)
        Log::Info(' ' + id + " = " + std::to_string(amount) + " / " + std::to_string(cityData.maxResources[id]));
}

void CityContext::_resourceSnapshot(std::int64_t resolveTimeSecs, bool dueToCatchup) {
    const ObjectRef all = ASObject::make();
    for (const auto& [id, def] : cityDefs().resourceDefs) {
        cityData.resourceRefTime.put(id, resolveTimeSecs);
        cityData.resourceRefAmount.put(id, cityData.resources[id]);
        all->put(id, ASObject::make({{"newval", cityData.resources[id]},
                                     {"xtime", cityData.resourceRefCrossoverTime[id]},
                                     {"maxval", cityData.maxResources[id]},
                                     {"minval", cityData.minResources[id]}}));
    }
    send({dueToCatchup ? "city/catchup" : "city/resourceSnapshot", "Catchup success: ", "Catchup fail: "},
         {{"res", all}, {"time", resolveTimeSecs}});
    cityData.lastResolveTime = resolveTimeSecs;
}

void CityContext::resumeSession(std::int64_t resolveTimeSecs) {
    Log::InfoFormat("Resuming city context from {0} to {1}", _lastUpdateTime, resolveTimeSecs);
    if (resolveTimeSecs - _lastUpdateTime >= cityDefs().resumeTimeForCatchup) catchup(resolveTimeSecs);
}

} // namespace ZOL
