#include "city/activities/ScavengeActivity.h"

#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"
#include "core/Convert.h"
#include "core/ExactReader.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

// ---- collecting

bool CollectActivity::collectActivity(std::int64_t curTimeSecs) {
    if (!canCollect(curTimeSecs)) return false;
    const ActivityPtr self = shared_from_this(); // the city lets go of it below
    Log::Info("Collecting collect activity: " + def->id + " - " + std::to_string(curTimeSecs));
    const ObjectRef response = ASObject::make();
    if (!onCollect(response.get())) return false;
    startTime = curTimeSecs;
    storedTime = 0;
    context->dispatchEvent(ActivityEvent(CityEvent::ACTIVITY_COLLECTED, self));
    tellUpdated();
    context->removeActivity(id);
    send({"activities/resolveCollectActivity", "Activity collect success: ", "Activity collect failure: "},
         {{"fastComplete", false}, {"res", response}, {"time", curTimeSecs}});
    return true;
}

PromisePtr CollectActivity::fastComplete(const CostSet& cost) {
    const auto refusal = [this] { return canCollect(ServerClock::getOffsetNowFrame()) ? Value(false) : Value(); };
    return buy(cost, refusal, [this, paid = cost.cur] {
        startTime = -getDurationSecs();
        storedTime = 0;
        tellUpdated();
        send({"activities/fastCompleteCollectActivity",
              "Activity fast complete success: ", "Activity fast complete failure: "},
             {{"cost", paid.toASObject()}, {"time", ServerClock::getOffsetNowFrame()}});
        return true;
    });
}

// ---- what happened

std::vector<ScavengeEvent> ScavengeEvent::parseEvents(const ASArray* eventsArr) {
    std::vector<ScavengeEvent> events;
    if (!eventsArr) return events;
    for (const Value& element : *eventsArr) {
        const ObjectRef json = element.as<ObjectRef>();
        ScavengeEvent& event = events.emplace_back();
        event.defID = json->get("t").ToString();
        event.def = cityDefs().scavengeEvents.find(event.defID);
        event.success = json->hasOwnProperty("s") && Convert::toBool(json->get("s"));
        event.healthDelta = json->getInteger("h", 0);
        event.xpGain = json->getLong("xp", 0);
        event.metaScore = json->getLong("m", 0);
        if (const Value& rewards = json->get("r"); rewards.isObject()) event.rewards.emplace(rewards.object());
        using Resources = ASMap<std::string, std::int64_t>;
        event.resourceRewards = Json::readExactly<Resources>(json->get("rs")).value_or(Resources());
    }
    return events;
}

void ScavengeActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                         const ASObject& obj) {
    CollectActivity::setFromJSONObject(city, activityDef, mapGUID, obj);
    const std::string place = obj.get("svgL").ToString();
    location = cityDefs().scavengeLocations.find(place);
    if (!location) Log::Error("The data have no place " + place);
    events = ScavengeEvent::parseEvents(obj.get("evt").isArray() ? obj.get("evt").array() : nullptr);
}

bool ScavengeActivity::canCollect(std::int64_t curTimeSecs) {
    return location && events && !context->hasBlockMode() && CollectActivity::canCollect(curTimeSecs);
}

void ScavengeActivity::update(std::int64_t curTimeSecs) {
    if (returnedFromScavenging || !canCollect(curTimeSecs)) return;
    returnedFromScavenging = true;
    if (!villagers.empty())
        context->dispatchEvent(
            VillagerActivityEvent(CityEvent::SCAVENGE_READY_TO_COLLECT, villagers.front(), shared_from_this()));
}

CostSet ScavengeActivity::getFastCompleteCost() const {
    const CityDefs& defs = cityDefs();
    return CityRules::rushCost(defs.scavengeFastCompleteCost, getFinishTimeSecs() - ServerClock::getOffsetNowFrame(),
                               defs.scavengeFastCompletePeriod);
}

std::optional<RewardSummary> ScavengeActivity::getAllRewards() const {
    std::optional<RewardSummary> all;
    for (const ScavengeEvent& event : events.value_or(std::vector<ScavengeEvent>()))
        if (event.rewards) all = all ? RewardSummary::add(*all, *event.rewards) : *event.rewards;
    return all;
}

ASMap<std::string, std::int64_t> ScavengeActivity::getAllResourceRewards() const {
    ASMap<std::string, std::int64_t> all;
    const auto add = [&all](const std::string& resource, std::int64_t amount) {
        all.put(resource, all[resource] + amount);
    };
    for (const ScavengeEvent& event : events.value_or(std::vector<ScavengeEvent>()))
        for (const auto& [resource, amount] : event.resourceRewards) add(resource, amount);
    if (const auto rewards = getAllRewards()) {
        const RewardSet set = rewards->allRewards();
        for (const auto& [resource, amount] : *set.resources) add(std::string(resource), Convert::toInt64(amount));
    }
    return all;
}

ASMap<std::string, std::int64_t> ScavengeActivity::getStoredResources() const {
    const CityData& city = context->cityData;
    ASMap<std::string, std::int64_t> stored;
    for (const auto& [resource, amount] : getAllResourceRewards())
        stored.put(resource,
                   std::clamp<std::int64_t>(city.maxResources[resource] - city.resources[resource], 0, amount));
    return stored;
}

std::int64_t ScavengeActivity::getTotalXPGain() const {
    std::int64_t total = 0;
    if (events)
        for (const ScavengeEvent& event : *events) total += event.xpGain;
    return total;
}
std::int32_t ScavengeActivity::getTotalHealthDelta() const {
    std::int32_t total = 0;
    if (events)
        for (const ScavengeEvent& event : *events) total += event.healthDelta;
    return total;
}
std::int64_t ScavengeActivity::getTotalMetaScore() const {
    std::int64_t total = 0;
    if (events)
        for (const ScavengeEvent& event : *events) total += event.metaScore;
    return total;
}

bool ScavengeActivity::onCollect(ASObject* resourceResponse) {
    Log::Info("Collecting scavenging for " + id.ToString());
    releaseVillagers(CityEvent::SCAVENGE_COLLECTED);
    if (const auto rewards = getAllRewards()) UserManager::instance()->applyRewardSummary(*rewards, nullptr);
    const auto resources = getAllResourceRewards();
    context->addCityResources(resources, 1, ServerClock::getOffsetNowFrame(), true, false, resourceResponse);
    const VillagerPtr scavenger = villagers.empty() ? nullptr : villagers.front();
    for (const auto& [resource, amount] : resources)
        context->dispatchEvent(CityResourceCollectedEvent(CityEvent::UNIT_RESOURCE_COLLECTED, scavenger, nullptr, {},
                                                          resource, amount, 0));
    const std::int64_t xp = getTotalXPGain();
    const std::int32_t health = getTotalHealthDelta();
    for (const VillagerPtr& villager : villagers) {
        if (xp != 0) context->addBaseVillagerXP(*villager, xp);
        villager->addHealth(health); // also who was hurt to death by raiders while he was out
    }
    context->addPersistentMetaScore(getTotalMetaScore());
    return true;
}

} // namespace ZOL
