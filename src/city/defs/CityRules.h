// What client and server compute alike: prices, times, random numbers.
#pragma once

#include "city/defs/CityTables.h"
#include "defs/InventoryDefs.h"

#include <memory>
#include <vector>

namespace ZOL::CityRules {

// The next number of a sequence that both sides know: 0 to 2147483647.
std::int32_t nextLCG(std::int32_t state);
// Seconds until the next zombie comes. Draws one number.
std::int64_t drawZombieDelay(const CityTables& defs, std::int32_t& lcg);

// Of one more unit of this type and level, beside so many.
CostSet unitBuildCost(const CityUnitDef& unitDef, std::int32_t similarCount);
// The kinds of activity that a finished unit has for good, in the order in which they are made.
std::vector<const char*> standingActivities(const CityUnitDef& unitDef);
std::int64_t villagerGenTime(const CityTables& defs, std::int32_t population); // s between two arrivals

// What a villager can do, and what he bears.
struct VillagerStats {
    StatMap stats, equipStats; // in all, and what he wears alone
    std::int32_t maxHealth = 0;
};
// Without a definition or archetype he doesn't grow. Nothing is worn where an item is null.
VillagerStats evaluateStats(const CityTables& defs, const VillagerDef* def, const VillagerArchetype* archetype,
                            std::int32_t level, const StatMap& baseStats,
                            const std::vector<std::shared_ptr<const ItemDef>>& worn);

// What a city's buildings give it together.
class BuildingTotals {
public:
    explicit BuildingTotals(const CityTables& defs); // what it has without any
    void add(const CityUnitDef& type);

    std::int32_t people = 0, builders = 0;   // how many may live there, and who build
    ASMap<std::string, std::int64_t> stores; // room for each resource
    ASMap<std::string, std::int64_t> items;  // room for items, by storage
};

// What buildings are worth: each one of a kind costs more than the one before.
class BuildingWorth {
public:
    void add(const CityUnitDef& type);
    std::int64_t score(const CityTables& defs) const;

private:
    std::int64_t cost_ = 0;
    ASMap<std::string, std::int32_t> counts_;
};
std::int64_t villagerWorth(const CityTables& defs, const StatMap& stats, std::int32_t maxHealth, std::int32_t rarity,
                           std::int32_t rank, std::int32_t level);

// What soft currency a collected pool brings, when it brings some; the workers' levels count from 1 here.
std::int64_t productionCurrency(const CityTables& defs, std::int32_t buildingLevel, std::int32_t workerLevels);
// How likely it brings some, in percent.
std::int32_t productionCurrencyChance(const CityTables& defs, std::int32_t buildingLevel, std::int32_t workersLuck);
// How likely a rush fails, in percent. `penalty` is that of the last one.
std::int32_t rushFailProbability(const CityUnitDef& unit, std::int32_t workersLuck, std::int32_t penalty,
                                 std::int64_t lastRush, std::int64_t now);
// How much more likely the next rush fails, in percent; it fades by one a minute.
std::int32_t rushPenalty(const CityUnitDef& unit, std::int32_t before, std::int64_t lastRush, std::int64_t now);
std::int64_t levelUpReward(const CityTables& defs, std::int32_t oldLevel, std::int32_t newLevel);

// How long one villager is busy in this building, in seconds.
std::int64_t healingTime(const CityTables& defs, const CityUnitDef& unit, std::int32_t missingHealth);
std::int64_t trainingTime(const VillagerDef& def, const CityUnitDef& unit, std::int32_t rank);
std::int64_t recyclingTime(const RecyclingDef& recipe, const CityUnitDef& unit);
// The price of finishing at once: so much for each whole period left, and for one at least.
CostSet rushCost(const CostSet& perPeriod, std::int64_t secondsLeft, std::int64_t period);
CostSet trainingCost(const CityTables& defs, const VillagerDef& def, const VillagerArchetype* archetype,
                     std::int32_t rank);
CostSet healCost(const CityTables& defs, std::int32_t missingHealth);
CostSet reviveCost(const CityTables& defs, const VillagerDef* def, std::int32_t level, std::int32_t rarity);

// What a city lacks for a building or a research. `people`: the most who have ever lived there.
enum class Need { Nothing, People, Research };
template<class Wanted, class HasResearch>
Need unmetNeed(const Wanted& wanted, std::int32_t people, const HasResearch& hasResearch) {
    if (people < wanted.reqVillagers) return Need::People;
    return wanted.reqResearch.empty() || hasResearch(wanted.reqResearch) ? Need::Nothing : Need::Research;
}

// When others ask for help: the first window opens when the building that hears them stands, the others return. The
// time is 0 when there is none. `builtAt`: since when it stands.
EventCycle currentReliefWindow(const CityTables& defs, std::int64_t builtAt, std::int64_t now);
EventCycle nextReliefWindow(const CityTables& defs, std::int64_t builtAt, std::int64_t now);

// The pool of a building that makes something. A rate of 0 is for one that stands still.
struct Production {
    std::int32_t points = 0; // at `start`
    std::int64_t start = 0;  // 0: nobody has worked yet

    // Points a second, by the workers' stats.
    static std::int32_t rate(const CityUnitDef& unit, const std::vector<const StatMap*>& workers);
    std::int64_t at(std::int64_t time, std::int32_t rate) const;
    void bank(std::int64_t time, std::int32_t rate); // before whatever changes the rate
    // Of somebody who has worked there since then: only while the pool fills.
    std::int64_t workerExperience(const CityUnitDef& unit, std::int32_t rate, std::int64_t since,
                                  std::int64_t now) const;
};

} // namespace ZOL::CityRules
