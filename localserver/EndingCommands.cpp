// Whatever takes time in the city ends here. The table says of each kind how long it takes, what it costs to have it at
// once, and what comes out of it: commands only name what ends.
#include "core/ASArray.h"
#include "localserver/City.h"
#include "localserver/Commands.h"
#include "localserver/Trips.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;
using ZOL::CityTables;
using ZOL::CostSet;
using ZOLCore::CurrencySet;
namespace CityRules = ZOL::CityRules;

namespace {

struct Work {
    Call& call;
    City& city;
    ASObject& activity;

    std::string text(const char* key) const { return activity.get(key).ToString(); }
    std::string unit() const { return text(ActivityKey::kAttr_UnitGUID); }
    const ZOL::CityUnitDef& unitType() const {
        const ZOL::CityUnitDef* type = city.defs.getUnitDef(text(ActivityKey::kAttr_UnitType));
        if (!type) throw Refused{"there is no kind of building " + text(ActivityKey::kAttr_UnitType)};
        return *type;
    }
    std::int64_t start() const { return activity.getLong(ActivityKey::kAttr_StartTime, 0); }
    // Who is busy there, or out on the trip.
    ASObject& villager() const {
        const Value& busy = activity.get(ActivityKey::kAttr_Villagers);
        if (start() == 0 || !busy.isArray() || busy.array()->length() == 0) throw Refused{"nobody is there"};
        return city.villager(busy.array()->get(0).ToString());
    }
};

// ---- how long

std::int64_t buildTime(const Work& work) { return work.unitType().buildTime; }

std::int64_t researchTime(const Work& work) {
    const ZOL::ResearchDef* research = work.city.defs.researchDefs.find(work.text(ActivityKey::kAttr_Research));
    if (!research) throw Refused{"there is nothing to be found out"};
    return research->time;
}

std::int64_t healingTime(const Work& work) {
    const ASObject& patient = work.villager();
    const std::int32_t missing = work.city.statsOf(patient).maxHealth - work.city.healthOf(patient);
    return CityRules::healingTime(work.city.defs, work.unitType(), missing);
}

std::int64_t trainingTime(const Work& work) {
    const ASObject& pupil = work.villager();
    const ZOL::VillagerDef* def = work.city.defOf(pupil);
    return def ? CityRules::trainingTime(*def, work.unitType(), pupil.getInteger(VillagerKey::kAttr_Rank, 0)) : 0;
}

std::int64_t recyclingTime(const Work& work) {
    work.villager();
    const ZOL::RecyclingDef* recipe = work.city.defs.recyclingDefs.find(work.text(ActivityKey::kAttr_RecyclingType));
    return recipe ? CityRules::recyclingTime(*recipe, work.unitType()) : 0;
}

std::int64_t tripTime(const Work& work) {
    const auto* place = work.city.defs.scavengeLocations.find(work.text(ActivityKey::kAttr_ScavengeLocation));
    return place ? place->time : 0;
}

std::int64_t ripeningTime(const Work& work) {
    const std::int64_t missing =
        work.unitType().productionPool - work.activity.getInteger(ActivityKey::kAttr_Production, 0);
    if (missing <= 0) return 0;
    const std::int32_t rate = work.city.rateOf(work.activity);
    if (rate <= 0 || work.start() == 0) throw Refused{"the pool isn't full, and nobody works there"};
    return (missing + rate - 1) / rate;
}

// ---- what comes out of it

void remove(const Work& work) { work.city.removeActivity(work.text(ActivityKey::kRange_ActivityID)); }

void build(const Work& work) {
    work.city.finishUnit(work.unit(), work.city.now());
    remove(work);
}

void upgrade(const Work& work) {
    work.city.upgradeUnit(work.unit());
    remove(work);
}

void clearDebris(const Work& work) { work.city.removeUnit(work.unit(), work.city.now()); }

void clearRubble(const Work& work) {
    work.city.data->put(CityKey::kCityAttr_CityStage, work.activity.getInteger(ActivityKey::kAttr_Level, 0));
    remove(work);
}

void findOut(const Work& work) {
    work.city.research->put(work.text(ActivityKey::kAttr_Research), 1);
    remove(work);
}

// The building is free again, and so is he.
void release(const Work& work, ASObject& villager) {
    work.activity.put(ActivityKey::kAttr_StartTime, 0);
    work.activity.put(ActivityKey::kAttr_StoredTime, 0);
    work.city.assign(villager, "", work.city.now());
}

void heal(const Work& work) {
    ASObject& patient = work.villager();
    patient.put(VillagerKey::kAttr_DeathTime, 0);
    work.city.health->put(patient.get(VillagerKey::kRange_VillagerID).ToString(), work.city.statsOf(patient).maxHealth);
    release(work, patient);
}

void train(const Work& work) {
    ASObject& pupil = work.villager();
    const std::int32_t rank = pupil.getInteger(VillagerKey::kAttr_Rank, 0);
    const ZOL::VillagerArchetype* archetype =
        work.city.defs.getArchetype(pupil.get(VillagerKey::kAttr_Archetype).ToString());
    if (const ZOL::VillagerDef* def = work.city.defOf(pupil))
        for (const auto& [stat, bonus] : def->calculateTrainingBonus(rank, archetype))
            pupil.put(stat, pupil.getInteger(stat, 0) + bonus);
    pupil.put(VillagerKey::kAttr_Rank, rank + 1);
    release(work, pupil);
}

void recycle(const Work& work) {
    if (const Value& reward = work.activity.get(ActivityKey::kAttr_RecyclingRewards); reward.isObject())
        work.city.player.receive(ZOL::RewardSummary(reward.object()).allRewards());
    work.activity.delete_(ActivityKey::kAttr_RecyclingType);
    work.activity.delete_(ActivityKey::kAttr_RecyclingRewards);
    release(work, work.villager());
}

void comeHome(const Work& work) {
    City& city = work.city;
    const TripSum sum = sumOfTrip(work.activity.get(ActivityKey::kAttr_Events));
    city.player.receive(sum.rewards);
    city.data->put(CityKey::kCityAttr_PersistentMetaScore,
                   city.data->getInteger(CityKey::kCityAttr_PersistentMetaScore, 0) + sum.metaScore);
    ASObject& traveller = work.villager();
    traveller.delete_(VillagerKey::kAttr_Activity);
    city.addExperience(traveller, sum.xp);
    city.setHealth(traveller, city.healthOf(traveller) + sum.health, city.now());
    work.call.countDeed("scavenge");
    remove(work);
}

void harvest(const Work& work) {
    City& city = work.city;
    const ZOL::CityUnitDef& type = work.unitType();
    std::int32_t luck = 0, levels = 0;
    for (const ASObject* worker : city.workersOf(work.activity)) {
        luck += city.statsOf(*worker).stats[city.defs.luckStat];
        levels += worker->getInteger(VillagerKey::kAttr_CurLevel, 0) + 1;
    }
    if (city.nextPairedRand() % 100 < CityRules::productionCurrencyChance(city.defs, type.level, luck))
        city.earn(CityRules::productionCurrency(city.defs, type.level, levels));
    city.collect(work.activity, type);
    work.call.countDeed("harvest");
}

// ---- the kinds

struct Kind {
    const char* name;
    std::int64_t (*duration)(const Work&); // s
    void (*end)(const Work&);
    CostSet CityTables::*price = nullptr; // of each period that is left; none: it can't be hurried
    std::int64_t CityTables::*period = nullptr;
};

constexpr Kind kKinds[] = {
    {"add_building", buildTime, build},
    {"upgrade_building", buildTime, upgrade},
    {"clear_debris", buildTime, clearDebris},
    {"clear_rubble", buildTime, clearRubble},
    {"research", researchTime, findOut, &CityTables::researchRushCost, &CityTables::researchRushPeriod},
    {"healing", healingTime, heal, &CityTables::healingRushCost, &CityTables::healingRushPeriod},
    {"training", trainingTime, train, &CityTables::trainingRushCost, &CityTables::trainingRushPeriod},
    {"recycling", recyclingTime, recycle, &CityTables::recyclingRushCost, &CityTables::recyclingRushPeriod},
    {"scavenge", tripTime, comeHome, &CityTables::scavengeFastCompleteCost, &CityTables::scavengeFastCompletePeriod},
    {"generation", ripeningTime, harvest},
};

const Kind& kindOf(const Work& work) {
    const std::string name = work.text(ActivityKey::kAttr_Type);
    const auto* kind = std::ranges::find(kKinds, name, &Kind::name);
    if (kind == std::end(kKinds)) throw Refused{"this activity has no end"};
    return *kind;
}

std::int64_t endOf(const Work& work, const Kind& kind) {
    const std::int64_t duration = kind.duration(work);
    return City::isPaused(work.activity)
               ? work.city.now() + duration - work.activity.getLong(ActivityKey::kAttr_StoredTime, 0)
               : work.start() + duration;
}

// When the player pays for the rest. He has been told a price, which may have become less since; it is never less than
// what the rest costs by the latest clock. That goes by the city's own time: where it lies far back, so does the end.
bool hurry(const Work& work, const Kind& kind) {
    const Value told = work.call.has("cost") ? work.call.json("cost") : Value();
    if (!told.isObject() || !kind.price) return false;
    const std::int64_t latest = work.city.now() + kOnItsWay;
    const CostSet& each = work.city.defs.*kind.price;
    CurrencySet price = CityRules::rushCost(each, endOf(work, kind) - latest, work.city.defs.*kind.period).cur;
    for (const CurrencySet::Currency& paid : CurrencySet::createFromObject(told.object()).curs) {
        if (paid.val < 0) throw BadRequest{"no price is below 0"};
        if (each.cur.getCurrency(paid.type).val == 0) continue; // who pays with experience is paid for its levels again
        price.setCurrency(paid.type, std::max(paid.val, price.getCurrency(paid.type).val));
    }
    work.city.player.pay(CostSet::createFromCurrency(price));
    return true;
}

Value end(Call& call) {
    City city(call);
    const Work work{call, city, city.anyActivity()};
    const Kind& kind = kindOf(work);
    city.timeOf();
    if (!hurry(work, kind)) city.await(endOf(work, kind));
    kind.end(work);
    if (call.has("res")) city.takeResources(call.json("res"), city.now());
    city.save();
    return ok();
}

// He is back at once, and tells later.
Value hurryHome(Call& call) {
    City city(call);
    const Work work{call, city, city.activityOf("scavenge")};
    const Kind& kind = kindOf(work);
    city.timeOf();
    if (!hurry(work, kind)) throw Refused{"this can't be hurried"};
    work.activity.put(ActivityKey::kAttr_StartTime, -kind.duration(work));
    city.save();
    return ok();
}

} // namespace

const std::vector<Command> endingCommands = {
    {"activities/resolveactionactivity2", true, end},
    {"activities/resolvegeneration", true, end},
    {"activities/resolvecollectactivity", true, end},
    {"activities/collecthealing", true, end},
    {"activities/rushhealing", true, end},
    {"activities/collecttraining", true, end},
    {"activities/rushtraining", true, end},
    {"activities/collectrecycling", true, end},
    {"activities/rushrecycling", true, end},
    {"activities/fastcompletecollectactivity", true, hurryHome},
};

} // namespace localserver
