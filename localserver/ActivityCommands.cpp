// What takes time in the city, and how it begins; see EndingCommands.cpp for its end.
#include "core/ASArray.h"
#include "localserver/City.h"
#include "localserver/Commands.h"
#include "localserver/Trips.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;
using ZOL::CityUnitDef;
using ZOL::CostSet;

namespace {

// ---- research

Value beginResearch(Call& call) {
    City city(call);
    const std::string id = call.name("research"), unit = call.name("unit");
    const ZOL::ResearchDef* def = city.defs.researchDefs.find(id);
    if (!def || city.research->hasOwnProperty(id)) throw Refused{"there is nothing to be found out about " + id};
    city.need(*def);
    const CityUnitDef& type = city.typeOf(city.unit(unit));
    if (!type.hasSubType(CityUnitDef::kType_Research)) throw Refused{"nothing is found out in " + unit};
    city.player.pay(def->cost);
    if (def->time <= 0) {
        city.research->put(id, 1);
    } else {
        ASObject& activity = city.addActivity("research", unit, type.id);
        activity.put(ActivityKey::kAttr_Research, id);
        activity.put(ActivityKey::kAttr_StartTime, city.timeOf());
    }
    city.save();
    return ok();
}

Value completeResearch(Call& call) {
    City city(call);
    for (const auto& [id, def] : city.defs.researchDefs) city.research->put(id, 1);
    city.save();
    return ok();
}

// ---- production

// After a rush or an attack the whole city rests. Then a rush takes its time, too, wherever the power has come back
// meanwhile and ended the rest.
std::int64_t endOfNextRush(const City& city) {
    std::int64_t end = 0;
    for (const Value& entry : *city.activities) {
        const ASObject& activity = *entry.object();
        end = std::max(
            {end, activity.getLong(ActivityKey::kAttr_ResumeTime, 0),
             activity.getLong(ActivityKey::kAttr_RushTime, 0) + city.defs.rushSuccessTime + city.defs.rushEventTime});
    }
    return end;
}

// How likely it failed, in percent. That fades by the minute, and the client's minutes may be others.
std::int32_t failureOf(Call& call, const City& city, const ASObject& activity, const CityUnitDef& type,
                       const std::vector<ASObject*>& workers) {
    constexpr std::int64_t kMinutes = kOnItsWay / 60;
    std::int32_t luck = 0;
    for (const ASObject* worker : workers) luck += city.statsOf(*worker).stats[city.defs.luckStat];
    const std::int64_t own =
        ZOL::CityRules::rushFailProbability(type, luck, activity.getInteger(ActivityKey::kAttr_RushPenalty, 0),
                                            activity.getLong(ActivityKey::kAttr_RushTime, 0), city.now());
    return static_cast<std::int32_t>(std::clamp(call.number("rfail"), own - kMinutes, own + kMinutes));
}

Value rushGeneration(Call& call) {
    City city(call);
    ASObject& activity = city.activityOf("generation");
    const CityUnitDef& type = city.typeOf(city.unit(activity.get(ActivityKey::kAttr_UnitGUID).ToString()));
    city.timeOf();
    city.await(endOfNextRush(city));
    const std::int64_t now = city.now();
    std::vector<ASObject*> workers = city.workersOf(activity);
    const std::int32_t failure = failureOf(call, city, activity, type, workers);
    const std::int32_t roll = city.nextPairedRand() % 100;
    city.nextPairedRand(); // for the number of those who are hurt
    const bool success = city.isFirst("frsh") || roll >= failure;
    activity.put(ActivityKey::kAttr_RushPenalty,
                 ZOL::CityRules::rushPenalty(type, activity.getInteger(ActivityKey::kAttr_RushPenalty, 0),
                                             activity.getLong(ActivityKey::kAttr_RushTime, 0), now));
    activity.put(ActivityKey::kAttr_RushTime, now);

    std::ranges::sort(
        workers, {}, [](const ASObject* villager) { return villager->get(VillagerKey::kRange_VillagerID).ToString(); });
    if (success) {
        if (!workers.empty()) city.earn(type.currencyBonusMultiplier * failure);
        for (ASObject* worker : workers) city.addExperience(*worker, failure * type.rushXP / 100);
        city.collect(activity, type);
    } else {
        city.emptyPool(activity);
        for (std::size_t i = 0; i < workers.size() && std::int64_t(i) < call.number("rhurt"); i++)
            city.setHealth(*workers[i], city.healthOf(*workers[i]) + type.rushFailDamage, now);
    }
    const std::int32_t rest = success ? city.defs.rushSuccessTime : city.defs.rushFailTime;
    if (rest > 0) {
        activity.put(ActivityKey::kAttr_Paused, true);
        activity.put(ActivityKey::kAttr_ResumeTime, now + rest);
    }
    city.takeResources(call.json("res"), now);
    city.save();
    return ok();
}

// It works since the end of its rest, whenever the player comes back; but not for those who have come since.
Value resumeGeneration(Call& call) {
    City city(call);
    ASObject& activity = city.activityOf("generation");
    const std::int64_t end = activity.getLong(ActivityKey::kAttr_ResumeTime, 0);
    city.timeOf();
    city.await(end);
    city.resume(activity, end == 0 ? city.now() : std::max(end, activity.getLong(ActivityKey::kAttr_StartTime, 0)));
    city.save();
    return ok();
}

// ---- one villager at a time: healing, training, recycling

Value beginTask(Call& call, const char* kind, const std::function<CostSet(City&, ASObject&, ASObject&)>& begin) {
    City city(call);
    ASObject &activity = city.activityOf(kind), &villager = city.atHome(call.name("villagerID"));
    const std::int64_t now = city.timeOf();
    // Whoever died there left the clock running.
    const bool isTaken = activity.get(ActivityKey::kAttr_Villagers).isArray() &&
                         activity.get(ActivityKey::kAttr_Villagers).array()->length() > 0;
    if (isTaken && activity.getLong(ActivityKey::kAttr_StartTime, 0) != 0) throw Refused{"somebody else is there"};
    city.player.pay(begin(city, activity, villager));
    city.assign(villager, activity.get(ActivityKey::kAttr_UnitGUID).ToString(), now);
    // It is for him alone, whoever else sits there.
    activity.put(ActivityKey::kAttr_Villagers, ASArray::make({villager.get(VillagerKey::kRange_VillagerID)}));
    activity.put(ActivityKey::kAttr_StartTime, now);
    activity.put(ActivityKey::kAttr_StoredTime, 0);
    city.save();
    ObjectRef reply = ok().as<ObjectRef>();
    if (activity.hasOwnProperty(ActivityKey::kAttr_RecyclingRewards))
        reply->put("cyr", activity.get(ActivityKey::kAttr_RecyclingRewards));
    return reply;
}

Value beginHealing(Call& call) {
    return beginTask(call, "healing", [](City& city, ASObject&, ASObject& villager) {
        const std::int32_t missing = city.statsOf(villager).maxHealth - city.healthOf(villager);
        return ZOL::CityRules::healCost(city.defs, missing);
    });
}

Value beginTraining(Call& call) {
    return beginTask(call, "training", [](City& city, ASObject&, ASObject& villager) {
        const ZOL::VillagerDef* def = city.defOf(villager);
        const std::int32_t rank = villager.getInteger(VillagerKey::kAttr_Rank, 0);
        if (!def || rank >= def->getMaxTrainingLevel()) throw Refused{"he can't learn more"};
        return ZOL::CityRules::trainingCost(
            city.defs, *def, city.defs.getArchetype(villager.get(VillagerKey::kAttr_Archetype).ToString()), rank);
    });
}

Value beginRecycling(Call& call) {
    return beginTask(call, "recycling", [&call](City& city, ASObject& activity, ASObject& villager) {
        const std::string type = call.name("type");
        const ZOL::RecyclingDef* recipe = city.defs.recyclingDefs.find(type);
        if (!recipe) throw Refused{"there is no recipe " + type};
        activity.put(ActivityKey::kAttr_RecyclingType, type);
        if (auto reward = city.player.expand(recipe->rewards)) {
            const std::int32_t luck = city.statsOf(villager).stats[city.defs.luckStat]; // percent
            if (call.server.chance.integer(0, 100) < luck)
                reward->bonusRewardSet = ZOL::RewardSet::add(reward->bonusRewardSet, reward->baseRewardSet);
            activity.put(ActivityKey::kAttr_RecyclingRewards, reward->serialise());
        }
        return recipe->cost;
    });
}

// ---- trips

Value beginScavenging(Call& call) {
    City city(call);
    ASObject& villager = city.atHome(call.name("villager"));
    const std::string place = call.name("scavengeLocation");
    const ZOL::ScavengeLocationDef* location = city.defs.scavengeLocations.find(place);
    if (!location) throw Refused{"there is no place " + place};
    bool hasLookout = false;
    city.eachKnownUnit([&](const CityUnitDef& type) { hasLookout |= type.hasSubType(CityUnitDef::kType_Scavenging); });
    if (!hasLookout) throw Refused{"nobody knows the ways out of this city"};
    const std::int64_t now = city.timeOf();
    city.assign(villager, "", now);
    const ArrayRef events =
        inventTrip(city.defs, *location, city.statsOf(villager).stats, city.healthOf(villager), call.server.chance);
    ASObject& activity = city.addActivity("scavenge", "", "");
    activity.put(ActivityKey::kAttr_StartTime, now);
    activity.put(ActivityKey::kAttr_ScavengeLocation, place);
    activity.put(ActivityKey::kAttr_Events, events);
    activity.put(ActivityKey::kAttr_Villagers, ASArray::make({villager.get(VillagerKey::kRange_VillagerID)}));
    villager.put(VillagerKey::kAttr_Activity, activity.get(ActivityKey::kRange_ActivityID));
    city.save();
    return ASObject::make({{"ret", "ok"}, {"res", "ok"}, {"events", events}});
}

} // namespace

const std::vector<Command> activityCommands = {
    {"activities/beginresearch", true, beginResearch},   {"debug/citycompleteresearch", true, completeResearch},
    {"activities/rushgeneration", true, rushGeneration}, {"activities/resumegeneration", true, resumeGeneration},
    {"activities/beginhealing", true, beginHealing},     {"activities/begintraining", true, beginTraining},
    {"activities/beginrecycling", true, beginRecycling}, {"activities/beginscavenging", true, beginScavenging},
};

} // namespace localserver
