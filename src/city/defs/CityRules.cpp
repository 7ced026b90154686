/*
 * Computes the city's prices, durations, chances and worths from the definition tables and the
 * values passed in. No clock is read; times come in as seconds, so equal arguments give equal
 * results. State lives only with the caller: the random number's state, the sums in BuildingTotals
 * and BuildingWorth, which are filled by one add() for each building before they are read, and the
 * pool in Production. Production::rate gives the rate that the pool's other methods take. Where a
 * division or rounding happens is part of the result, so moving one changes what both sides must
 * agree on.
 */
#include "city/defs/CityRules.h"

#include "core/Round.h"

#include <algorithm>
#include <limits>

namespace ZOL::CityRules {

std::int32_t nextLCG(std::int32_t state) {
    // Unsigned, because the product overflows and only unsigned overflow is defined. The mask
    // clears the top bit, so the result is never negative: 0 gives 12345.
    return static_cast<std::int32_t>((static_cast<std::uint32_t>(state) * 1103515245u + 12345u) & 0x7FFFFFFFu);
}

std::int64_t drawZombieDelay(const CityTables& defs, std::int32_t& lcg) {
    // The new state goes back to the caller even if the span is 0, so each call moves the sequence
    // on by exactly one number.
    lcg = nextLCG(lcg);
    const std::int64_t span = defs.zombieSpawnCycleMax - defs.zombieSpawnCycleMin;
    // The maximum itself isn't reached: with 60 to 90 the span is 30, and the number 12345 gives
    // 60 + 15 = 75. A span of 0 would divide by zero, so 1 takes its place and the minimum
    // results.
    return defs.zombieSpawnCycleMin + lcg % (span ? span : 1);
}

CostSet unitBuildCost(const CityUnitDef& unitDef, std::int32_t similarCount) {
    // The surcharge grows as 0, 1, 3, 6 times the additional cost for 0, 1, 2, 3 similar units. It
    // is taken from minLevel, which must not be null, whatever level is built.
    CostSet cost = CostSet::multiply(unitDef.minLevel->additionalCostPerUnit,
                                     static_cast<float>(similarCount * (similarCount + 1)) * 0.5f);
    // A unit of a higher level costs its own level and all those before it. The chain has to end
    // in null.
    for (const CityUnitDef* level = &unitDef; level; level = level->prevLevel) cost.appendCostSet(level->cost);
    return cost;
}

BuildingTotals::BuildingTotals(const CityTables& defs) : people(defs.baseMaxVillagers) {
    // Only resources with a definition get a store, and add() relies on that: room for any other
    // resource is dropped there.
    for (const auto& [resource, def] : defs.resourceDefs) stores.put(resource, def.basemax);
}

void BuildingTotals::add(const CityUnitDef& type) {
    people += type.populationImpact;
    builders += type.hasSubType(CityUnitDef::kType_Builder);
    for (const auto& [resource, room] : type.resMax)
        if (std::int64_t* store = stores.find(resource)) *store += room;
    // Here a storage that isn't known yet is added, as its missing entry reads as 0.
    for (const auto& [storage, room] : type.invCapacity) items.put(storage, items[storage] + room);
}

void BuildingWorth::add(const CityUnitDef& type) {
    if (!type.applyMetaScore) return;
    // The count before this one sets the surcharge, so three alike carry 0, 1 and 3 times the
    // additional cost. Types left out above don't raise it.
    const std::int32_t before = counts_[type.type];
    counts_.put(type.type, before + 1);
    cost_ += unitBuildCost(type, before).cur.cSoftC().val;
}

std::int64_t BuildingWorth::score(const CityTables& defs) const {
    // Divided once, over the whole sum: two buildings of 150 at 100 a point score 3, not 1 + 1. A
    // setting below 1 is taken as 1.
    return cost_ / std::max(1, defs.buildingCostPerMetaScore);
}

std::int64_t villagerWorth(const CityTables& defs, const StatMap& stats, std::int32_t maxHealth, std::int32_t rarity,
                           std::int32_t rank, std::int32_t level) {
    // Only health beyond the base value counts. Rarity, rank and level start at 0, hence the + 1,
    // which gives even the lowest a worth.
    std::int64_t worth = (maxHealth - defs.villagerMaxHealth) * defs.villagerHealthMetaScore +
                         defs.villagerRarityMetaScore * (rarity + 1) + defs.villagerRankMetaScore * (rank + 1) +
                         defs.villagerLevelMetaScore * (level + 1);
    for (const auto& [stat, value] : stats) worth += value * defs.villagerStatMetaScore;
    return worth;
}

std::vector<const char*> standingActivities(const CityUnitDef& unitDef) {
    static constexpr std::pair<const char*, const char*> kByRole[] = {
        {CityUnitDef::kType_VillagerGen, "villager_gen"}, {CityUnitDef::kType_Training, "training"},
        {CityUnitDef::kType_Healing, "healing"},          {CityUnitDef::kType_Recycling, "recycling"},
        {CityUnitDef::kType_Generator, "generation"},     {CityUnitDef::kType_Relief, "relief"}};
    std::vector<const char*> kinds;
    for (const auto& [role, kind] : kByRole)
        if (unitDef.hasSubType(role)) kinds.push_back(kind);
    return kinds;
}

std::int64_t villagerGenTime(const CityTables& defs, std::int32_t population) {
    std::int64_t time = 0;
    for (const VillagerGenTime& entry : defs.villagerGenTimes) {
        // Taken before the test, so a population beyond the last entry keeps that entry's time.
        // The entries must ascend by citizens: with 60 s below 10 and 300 s below 50, a population
        // of 10 gives 300. An empty list gives 0.
        time = entry.time;
        if (entry.citizens > population) break;
    }
    return time;
}

VillagerStats evaluateStats(const CityTables& defs, const VillagerDef* def, const VillagerArchetype* archetype,
                            std::int32_t level, const StatMap& baseStats,
                            const std::vector<std::shared_ptr<const ItemDef>>& worn) {
    VillagerStats result{baseStats, {}, defs.villagerMaxHealth};
    if (def && archetype)
        for (const auto& [stat, growth] : def->calculateTotalGrowth(level, *archetype))
            result.stats.put(stat, result.stats[stat] + growth);
    // After growth and before equipment: any later, and it would cut what is worn as well. It also
    // limits the base stats of somebody who has a definition but no archetype.
    if (def) def->capVillagerStats(result.stats);
    // What is worn comes on top of the limits.
    for (const auto& item : worn) {
        if (!item) continue;
        for (const auto& [stat, bonus] : item->villagerStats) {
            result.stats.put(stat, result.stats[stat] + bonus);
            result.equipStats.put(stat, bonus);
        }
        result.maxHealth += item->villagerHealth;
    }
    return result;
}

// Each worker level is worth more in a higher building. With a base of 10, 5 per building level, 2
// per worker level and 1 per both, building level 3 and worker levels 4 give 10 + 15 + 4 * (2 + 3)
// = 45.
std::int64_t productionCurrency(const CityTables& defs, std::int32_t buildingLevel, std::int32_t workerLevels) {
    return defs.productionCurrencyAmountBase + buildingLevel * defs.productionCurrencyAmountPerBuildingLevel +
           workerLevels * (defs.productionCurrencyAmountPerLevel +
                           buildingLevel * defs.productionCurrencyAmountPerLevelPerBuildingLevel);
}

std::int32_t productionCurrencyChance(const CityTables& defs, std::int32_t buildingLevel, std::int32_t workersLuck) {
    return defs.productionCurrencyChanceBase + defs.productionCurrencyChancePerBuildingLevel * buildingLevel +
           defs.productionCurrencyChancePerLuck * workersLuck;
}

std::int32_t rushFailProbability(const CityUnitDef& unit, std::int32_t workersLuck, std::int32_t penalty,
                                 std::int64_t lastRush, std::int64_t now) {
    std::int32_t probability =
        unit.baseFailProbability - Round::towardZero<std::int32_t>(float(workersLuck) * unit.luckScale);
    const std::int32_t minutes = static_cast<std::int32_t>(now - lastRush) / 60;
    if (minutes >= 0) {
        const auto faded = Round::towardZero<std::int64_t>(float(minutes) * unit.rushProbDecayRate);
        // The old penalty can fade to nothing but never turns into a bonus. From a base of 40,
        // luck 7 at 0.5 takes 3; a penalty of 20 that fades by 2 a minute adds 10 after 5 minutes,
        // which makes 47.
        probability += static_cast<std::int32_t>(std::max<std::int64_t>(0, penalty - faded));
    }
    return std::max(probability, unit.rushFailProbMin);
}

std::int32_t rushPenalty(const CityUnitDef& unit, std::int32_t before, std::int64_t lastRush, std::int64_t now) {
    const std::int32_t minutes = static_cast<std::int32_t>(now - lastRush) / 60;
    // Faded first, then raised, then capped: 20 after 5 minutes is 15, plus 10 is 25, and a
    // maximum of 22 leaves 22. The inner 0 keeps a long pause from eating up the new increase.
    return std::min(std::max(before - minutes, 0) + unit.previousRushFailIncrease, unit.prevRushFailMax);
}

std::int64_t levelUpReward(const CityTables& defs, std::int32_t oldLevel, std::int32_t newLevel) {
    std::int64_t reward = 0;
    // Each level reached is paid on its own, so two steps bring as much as one jump. From 0 to 2
    // with a base of 10 and 5 per level: 20 + 25 = 45.
    for (std::int32_t reached = oldLevel + 1; reached <= newLevel; reached++)
        reward += defs.villagerLevelUpCurrencyBase + defs.villagerLevelUpCurrencyPerLevel * (reached + 1);
    return reward;
}

std::int64_t healingTime(const CityTables& defs, const CityUnitDef& unit, std::int32_t missingHealth) {
    // The modifier is a percentage and is applied before the division, which drops fractions: 10
    // health at 30 s and 75 percent take 225 s.
    return std::int64_t(missingHealth * defs.villagerHealTimeSecs) * unit.trainDurModifier / 100;
}

std::int64_t trainingTime(const VillagerDef& def, const CityUnitDef& unit, std::int32_t rank) {
    return def.getTrainingTime(rank) * unit.trainDurModifier / 100;
}

std::int64_t recyclingTime(const RecyclingDef& recipe, const CityUnitDef& unit) {
    return recipe.duration * unit.trainDurModifier / 100;
}

CostSet rushCost(const CostSet& perPeriod, std::int64_t secondsLeft, std::int64_t period) {
    // 150 s at a period of 60 make 2 periods; 30 s make 0, which the next line raises to 1.
    const std::int64_t periods = period == 0 ? 1 : secondsLeft / period;
    return CostSet::multiply(perPeriod, std::max<std::int64_t>(1, periods));
}

CostSet healCost(const CityTables& defs, std::int32_t missingHealth) {
    return CostSet::multiply(defs.villagerHealCost, std::int64_t(missingHealth));
}

CostSet reviveCost(const CityTables& defs, const VillagerDef* def, std::int32_t level, std::int32_t rarity) {
    CostSet cost =
        CostSet::createFromCurrency(ZOLCore::CurrencySet::multiply(defs.villagerReviveCost, std::int64_t(level)));
    if (const CostSet* ofRarity = def ? def->getReviveCostForRarity(rarity) : nullptr) cost.appendCostSet(*ofRarity);
    return cost;
}

CostSet trainingCost(const CityTables& defs, const VillagerDef& def, const VillagerArchetype* archetype,
                     std::int32_t rank) {
    CostSet cost;
    if (const CostSet* ofRank = def.getCostForTrainLevel(rank)) cost.appendCostSet(*ofRank);
    const std::int32_t manuals = def.getManualsRequiredForTrainLevel(rank);
    // The archetype's first stat picks the manual. Without an archetype, a stat or a manual for
    // it, only the rank's own cost remains.
    if (manuals > 0 && archetype && !archetype->stat.empty())
        if (const std::string* manual = defs.trainingManual.find(archetype->stat.front()))
            cost.items->put(*manual, manuals);
    return cost;
}

namespace {

std::int64_t sincePeriodBegan(const CityTables& defs, std::int64_t time) {
    return (time - defs.reliefCycleStartTime) % (defs.reliefCycleDuration ? defs.reliefCycleDuration : 1);
}

} // namespace

EventCycle currentReliefWindow(const CityTables& defs, std::int64_t builtAt, std::int64_t now) {
    if (now <= builtAt + defs.reliefInitialDuration) return {builtAt, defs.reliefInitialDuration};
    // A window's time is an offset within the period, so now is split into the period's begin and
    // the place in it. With periods of 86400 from 0, now 90500 is place 4100; a window at 3600 for
    // 1800 s contains it and is returned as starting at 90000.
    const std::int64_t place = sincePeriodBegan(defs, now), begin = now - place;
    for (const EventCycle& window : defs.reliefEventCycleTimes)
        if (window.time <= place && place <= window.time + window.duration &&
            begin + window.time > builtAt + defs.reliefInitialDelay)
            return {begin + window.time, window.duration};
    return {};
}

EventCycle nextReliefWindow(const CityTables& defs, std::int64_t builtAt, std::int64_t now) {
    constexpr int kMostPeriods = 100;
    // The limit ends the search when no window can ever match, for instance with an empty list.
    for (int period = 0; period < kMostPeriods; period++) {
        const std::int64_t place = sincePeriodBegan(defs, now), begin = now - place;
        // Takes the first match, not the nearest, so the windows must be listed by ascending time.
        // One that starts right now still counts as next.
        for (const EventCycle& window : defs.reliefEventCycleTimes)
            if (window.time >= place && begin + window.time > builtAt + defs.reliefInitialDelay)
                return {begin + window.time, window.duration};
        // On to the start of the following period, where the place is 0 and its early windows are
        // no longer passed over.
        now = begin + defs.reliefCycleDuration;
    }
    return {};
}

std::int32_t Production::rate(const CityUnitDef& unit, const std::vector<const StatMap*>& workers) {
    std::int32_t sum = 0;
    for (const StatMap* stats : workers)
        for (const std::string& stat : unit.primaryStats) sum += (*stats)[stat];
    // Divided after summing over all workers: two with 7 each at a factor of 50 make 7, where
    // rounding each alone would give 6.
    return sum * unit.productionSkillFactor / 100;
}

std::int64_t Production::at(std::int64_t time, std::int32_t rate) const {
    // A time at or before start returns the stored points, so an earlier time never takes any
    // away.
    return rate == 0 || start == 0 || time <= start ? points : points + rate * (time - start);
}

void Production::bank(std::int64_t time, std::int32_t rate) {
    constexpr std::int64_t kMost = std::numeric_limits<std::int32_t>::max();
    // Has to come before start is moved, because at() counts from the old one. 100 points at 1000
    // with a rate of 2 become 220 at 1060; a new rate then applies from 1060 on only. The cap
    // keeps the sum within the 32 bits of points.
    points = static_cast<std::int32_t>(std::min(at(time, rate), kMost));
    start = time;
}

std::int64_t Production::workerExperience(const CityUnitDef& unit, std::int32_t rate, std::int64_t since,
                                          std::int64_t now) const {
    if (rate == 0 || start == 0) return 0;
    // The moment when the pool is full, if that is before now. With room for 300 points at a rate
    // of 3 it fills in 100 s, so somebody there since second 40 is paid for 60 s, however late it
    // is collected.
    const std::int64_t end = std::min(now, start + std::max(0, unit.productionPool - points) / rate);
    return since < end ? unit.xpGainRate * (end - since) : 0;
}

} // namespace ZOL::CityRules
