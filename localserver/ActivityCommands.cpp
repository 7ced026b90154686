// Whatever takes time in the city.
#include "core/ASArray.h"
#include "localserver/City.h"
#include "localserver/Commands.h"
#include "localserver/Trips.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;
using ZOL::CityUnitDef;
using ZOL::CostSet;
using CurrencyType = ZOLCore::CurrencySet::CurrencyType;

namespace {

ASObject& activityOf(City& city, Call& call, std::string_view kind) {
    ASObject& activity = city.activity(call.name("activityID"));
    if (activity.get(ActivityKey::kAttr_Type).ToString() != kind)
        throw Refused{"this activity isn't one of " + std::string(kind)};
    return activity;
}

void payCurrencies(City& city, const Value& cost) {
    if (!cost.isObject()) return;
    const auto price = ZOLCore::CurrencySet::createFromObject(cost.object());
    if (std::ranges::any_of(price.curs, [](const auto& currency) { return currency.val < 0; }))
        throw BadRequest{"no price is below 0"};
    city.player.payInFull(CostSet::createFromCurrency(price));
}

void earn(City& city, std::int64_t softCurrency) {
    ZOL::RewardSet reward;
    reward.cur.setCurrency(CurrencyType::cSoftC, softCurrency);
    city.player.receive(reward);
}

// ---- building and research

// Something that the player has begun is finished, or he has paid for the rest.
Value resolveAction(Call& call) {
    City city(call);
    const std::string id = call.name("activityID");
    const ASObject& activity = city.activity(id);
    const std::string kind = activity.get(ActivityKey::kAttr_Type).ToString(),
                      unit = activity.get(ActivityKey::kAttr_UnitGUID).ToString();
    const std::int64_t now = city.timeOf();
    if (!call.text("cost").empty()) payCurrencies(city, call.json("cost"));
    if (kind == "add_building")
        city.finishUnit(unit, now);
    else if (kind == "upgrade_building")
        city.upgradeUnit(unit);
    else if (kind == "clear_debris")
        city.removeUnit(unit, now);
    else if (kind == "clear_rubble")
        city.data->put(CityKey::kCityAttr_CityStage, activity.getInteger(ActivityKey::kAttr_Level, 0));
    else if (kind == "research")
        city.research->put(activity.get(ActivityKey::kAttr_Research).ToString(), 1);
    else
        throw Refused{"this activity has no end"};
    city.removeActivity(id);
    city.save();
    return ok();
}

Value beginResearch(Call& call) {
    City city(call);
    const std::string id = call.name("research"), unit = call.name("unit");
    const ZOL::ResearchDef* def = city.defs.researchDefs.find(id);
    if (!def || city.research->hasOwnProperty(id)) throw Refused{"there is nothing to be found out about " + id};
    city.need(*def);
    const CityUnitDef& type = city.typeOf(city.unit(unit));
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

void emptyPool(City& city, ASObject& activity, std::int64_t now) {
    city.bankExperience(activity, now);
    activity.put(ActivityKey::kAttr_Production, 0);
    activity.put(ActivityKey::kAttr_StartTime, now);
}

// The first time may give more.
void rememberProduction(City& city, const CityUnitDef& type, std::int64_t now) {
    const std::string& cookie = type.resFirstGenCookie;
    if (!cookie.empty() && !city.hasCookie(cookie)) city.addCookie(cookie, now);
}

std::int32_t levelsOfWorkers(City& city, const ASObject& activity) {
    std::int32_t levels = 0;
    for (const Value& villager : *city.villagers)
        if (villager.object()->get(VillagerKey::kAttr_Unit) == activity.get(ActivityKey::kAttr_UnitGUID))
            levels += villager.object()->getInteger(VillagerKey::kAttr_CurLevel, 0) + 1;
    return levels;
}

Value resolveGeneration(Call& call) {
    City city(call);
    ASObject& activity = activityOf(city, call, "generation");
    const CityUnitDef& type = city.typeOf(city.unit(activity.get(ActivityKey::kAttr_UnitGUID).ToString()));
    const std::int64_t now = city.timeOf();
    if (city.producedAt(activity, now) < type.productionPool) throw Refused{"the pool isn't full yet"};
    if (city.nextPairedRand() % 100 < call.number("rch"))
        earn(city, ZOL::CityRules::productionCurrency(city.defs, type.level, levelsOfWorkers(city, activity)));
    rememberProduction(city, type, now);
    emptyPool(city, activity, now);
    city.takeResources(call.json("res"), now);
    call.countDeed("harvest");
    city.save();
    return ok();
}

Value rushGeneration(Call& call) {
    City city(call);
    ASObject& activity = activityOf(city, call, "generation");
    const CityUnitDef& type = city.typeOf(city.unit(activity.get(ActivityKey::kAttr_UnitGUID).ToString()));
    const std::int64_t now = city.timeOf();
    const std::int64_t failure = call.number("rfail");
    const std::int32_t roll = city.nextPairedRand() % 100;
    city.nextPairedRand(); // for the number of those who are hurt
    const bool isFirst = !city.hasCookie("frsh"), success = isFirst || roll >= failure;
    if (isFirst) city.addCookie("frsh", now);
    if (success) rememberProduction(city, type, now);
    activity.put(ActivityKey::kAttr_RushPenalty,
                 ZOL::CityRules::rushPenalty(type, activity.getInteger(ActivityKey::kAttr_RushPenalty, 0),
                                             activity.getLong(ActivityKey::kAttr_RushTime, 0), now));
    activity.put(ActivityKey::kAttr_RushTime, now);

    std::vector<ASObject*> workers;
    for (const Value& villager : *city.villagers)
        if (villager.object()->get(VillagerKey::kAttr_Unit) == activity.get(ActivityKey::kAttr_UnitGUID))
            workers.push_back(villager.object());
    std::ranges::sort(
        workers, {}, [](const ASObject* villager) { return villager->get(VillagerKey::kRange_VillagerID).ToString(); });
    if (success) {
        earn(city, type.currencyBonusMultiplier * failure);
        for (ASObject* worker : workers) city.addExperience(*worker, failure * type.rushXP / 100);
    }
    emptyPool(city, activity, now);
    if (!success)
        for (std::size_t i = 0; i < workers.size() && std::int64_t(i) < call.number("rhurt"); i++)
            city.setHealth(*workers[i], city.healthOf(*workers[i]) + type.rushFailDamage, now);
    const std::int32_t rest = success ? city.defs.rushSuccessTime : city.defs.rushFailTime;
    if (rest > 0) {
        activity.put(ActivityKey::kAttr_Paused, true);
        activity.put(ActivityKey::kAttr_ResumeTime, now + rest);
    }
    city.takeResources(call.json("res"), now);
    city.save();
    return ok();
}

Value resumeGeneration(Call& call) {
    City city(call);
    city.resume(activityOf(city, call, "generation"), city.timeOf("rtime"));
    city.save();
    return ok();
}

// ---- one villager at a time: healing, training, recycling

Value beginTask(Call& call, const char* kind, const std::function<CostSet(City&, ASObject&, ASObject&)>& begin) {
    City city(call);
    ASObject &activity = activityOf(city, call, kind), &villager = city.villager(call.name("villagerID"));
    const std::int64_t now = city.timeOf();
    // Whoever died there left the clock running.
    const bool isTaken = activity.get(ActivityKey::kAttr_Villagers).isArray() &&
                         activity.get(ActivityKey::kAttr_Villagers).array()->length() > 0;
    if (isTaken && activity.getLong(ActivityKey::kAttr_StartTime, 0) != 0) throw Refused{"somebody else is there"};
    city.player.pay(begin(city, activity, villager));
    city.assign(villager, activity.get(ActivityKey::kAttr_UnitGUID).ToString(), now);
    activity.put(ActivityKey::kAttr_StartTime, now);
    activity.put(ActivityKey::kAttr_StoredTime, 0);
    city.save();
    ObjectRef reply = ok().as<ObjectRef>();
    if (activity.hasOwnProperty(ActivityKey::kAttr_RecyclingRewards))
        reply->put("cyr", activity.get(ActivityKey::kAttr_RecyclingRewards));
    return reply;
}

Value endTask(Call& call, const char* kind, const std::function<void(City&, ASObject&, ASObject&)>& end) {
    City city(call);
    ASObject &activity = activityOf(city, call, kind), &villager = city.villager(call.name("villagerID"));
    if (activity.getLong(ActivityKey::kAttr_StartTime, 0) == 0) throw Refused{"nobody is there"};
    if (call.has("cost")) payCurrencies(city, call.json("cost"));
    end(city, activity, villager);
    activity.put(ActivityKey::kAttr_StartTime, 0);
    activity.put(ActivityKey::kAttr_StoredTime, 0);
    city.assign(villager, "", city.timeOf());
    city.save();
    return ok();
}

Value beginHealing(Call& call) {
    return beginTask(call, "healing", [](City& city, ASObject&, ASObject& villager) {
        const std::int32_t missing = city.statsOf(villager).maxHealth - city.healthOf(villager);
        return ZOL::CityRules::healCost(city.defs, missing);
    });
}

Value endHealing(Call& call) {
    return endTask(call, "healing", [](City& city, ASObject&, ASObject& villager) {
        villager.put(VillagerKey::kAttr_DeathTime, 0);
        city.health->put(villager.get(VillagerKey::kRange_VillagerID).ToString(), city.statsOf(villager).maxHealth);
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

Value endTraining(Call& call) {
    return endTask(call, "training", [](City& city, ASObject&, ASObject& villager) {
        const std::int32_t rank = villager.getInteger(VillagerKey::kAttr_Rank, 0);
        const ZOL::VillagerArchetype* archetype =
            city.defs.getArchetype(villager.get(VillagerKey::kAttr_Archetype).ToString());
        if (const ZOL::VillagerDef* def = city.defOf(villager))
            for (const auto& [stat, bonus] : def->calculateTrainingBonus(rank, archetype))
                villager.put(stat, villager.getInteger(stat, 0) + bonus);
        villager.put(VillagerKey::kAttr_Rank, rank + 1);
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

Value endRecycling(Call& call) {
    return endTask(call, "recycling", [](City& city, ASObject& activity, ASObject&) {
        if (const Value& reward = activity.get(ActivityKey::kAttr_RecyclingRewards); reward.isObject())
            city.player.receive(ZOL::RewardSummary(reward.object()).allRewards());
        activity.delete_(ActivityKey::kAttr_RecyclingType);
        activity.delete_(ActivityKey::kAttr_RecyclingRewards);
    });
}

// ---- trips

Value beginScavenging(Call& call) {
    City city(call);
    ASObject& villager = city.villager(call.name("villager"));
    const std::string place = call.name("scavengeLocation");
    const ZOL::ScavengeLocationDef* location = city.defs.scavengeLocations.find(place);
    if (!location) throw Refused{"there is no place " + place};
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

Value collectTrip(Call& call) {
    City city(call);
    const ObjectRef activity = activityOf(city, call, "scavenge").shallowClone();
    const std::int64_t now = city.timeOf();
    city.removeActivity(call.name("activityID"));
    const TripSum sum = sumOfTrip(activity->get(ActivityKey::kAttr_Events));
    city.player.receive(sum.rewards);
    city.takeResources(call.json("res"), now);
    city.data->put(CityKey::kCityAttr_PersistentMetaScore,
                   city.data->getInteger(CityKey::kCityAttr_PersistentMetaScore, 0) + sum.metaScore);
    if (const Value& travellers = activity->get(ActivityKey::kAttr_Villagers); travellers.isArray())
        for (const Value& id : *travellers.array()) {
            ASObject& villager = city.villager(id.ToString());
            villager.delete_(VillagerKey::kAttr_Activity);
            city.addExperience(villager, sum.xp);
            city.setHealth(villager, city.healthOf(villager) + sum.health, now);
        }
    call.countDeed("scavenge");
    city.save();
    return ok();
}

Value fastCompleteTrip(Call& call) {
    City city(call);
    ASObject& activity = activityOf(city, call, "scavenge");
    const ZOL::ScavengeLocationDef* location =
        city.defs.scavengeLocations.find(activity.get(ActivityKey::kAttr_ScavengeLocation).ToString());
    payCurrencies(city, call.json("cost"));
    activity.put(ActivityKey::kAttr_StartTime, location ? -location->time : 0);
    city.save();
    return ok();
}

} // namespace

const std::vector<Command> activityCommands = {
    {"activities/resolveactionactivity2", true, resolveAction},
    {"activities/beginresearch", true, beginResearch},
    {"debug/citycompleteresearch", true, completeResearch},
    {"activities/resolvegeneration", true, resolveGeneration},
    {"activities/rushgeneration", true, rushGeneration},
    {"activities/resumegeneration", true, resumeGeneration},
    {"activities/beginhealing", true, beginHealing},
    {"activities/collecthealing", true, endHealing},
    {"activities/rushhealing", true, endHealing},
    {"activities/begintraining", true, beginTraining},
    {"activities/collecttraining", true, endTraining},
    {"activities/rushtraining", true, endTraining},
    {"activities/beginrecycling", true, beginRecycling},
    {"activities/collectrecycling", true, endRecycling},
    {"activities/rushrecycling", true, endRecycling},
    {"activities/beginscavenging", true, beginScavenging},
    {"activities/resolvecollectactivity", true, collectTrip},
    {"activities/fastcompletecollectactivity", true, fastCompleteTrip},
};

} // namespace localserver
