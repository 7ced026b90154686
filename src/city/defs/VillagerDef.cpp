/*
 * Answers how a villager grows, from tables filled through reflection: XP and stats by level,
 * limits, costs and bonuses by rank, slots and revival by rarity. Lookups by index go through
 * entryAt, so an index outside its table gives null, which the getters built on them turn into
 * null, 0 or -1. Ranks and rarities index their tables directly, while level n is described by
 * entry n - 1, since level 0 has no entry. Growth and training bonus are worked out apart, and
 * capping is a separate step left to the caller.
 */
#include "city/defs/VillagerDef.h"

#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(VillagerArchetype, FIELD(id, Key("#id")), FIELD(stat), FIELD(emoji), FIELD(response));
// reviveCost is left out here because deserialised() builds it from baseReviveCost;
// getReviveCostForRarity hands out the built one.
DESCRIBE(VillagerDef::Rarity, FIELD(slotTypes, Key("slots")), FIELD(baseReviveCost));
DESCRIBE(VillagerDef::Rank, FIELD(maxLevel), FIELD(manualReq), FIELD(trainingTime),
         FIELD(trainingCost, Key("requirements")), FIELD(trainingBonus));
DESCRIBE(VillagerDef::Level, FIELD(xp, Key("levelXP")), FIELD(stats, Key("statGrowth")));
DESCRIBE(VillagerDef, FIELD(id, Key("#id")), FIELD(rarities, Key("rarity")), FIELD(ranks, Key("rank")),
         FIELD(levels, Key("level")), FIELD(maxStats, Key("max")), FIELD(resourceConsumption, Key("consumption")),
         FIELD(resourceConsumptionPerLevel, Key("consumptionPerLevel")), FIELD(icon));
DESCRIBE(VillagerComponentDef, FIELD(id, Key("#id")), FIELD(texture), FIELD(modelPath), FIELD(meshPath));
DESCRIBE(VillagerPresetDef, FIELD(id, Key("#id")), FIELD(def), FIELD(icon), FIELD(rarity), FIELD(rank));

const VillagerDef::Rarity* VillagerDef::getRarityDef(std::int32_t rarity) const { return entryAt(rarities, rarity); }
const VillagerDef::Rank* VillagerDef::getRankDef(std::int32_t rank) const { return entryAt(ranks, rank); }
const VillagerDef::Level* VillagerDef::getLevelDef(std::int32_t level) const { return entryAt(levels, level); }

std::int64_t VillagerDef::getXPForLevel(std::int32_t level) const {
    if (level == 0) return 0;
    const Level* reached = getLevelDef(level - 1);
    return reached ? reached->xp : -1;
}

std::int32_t VillagerDef::getLevelForXP(std::int64_t xp) const {
    // The list has to rise in xp, for the first entry above decides. With totals 100, 250 and 450,
    // an xp of 249 gives level 1, 250 gives 2, and 450 or more gives 3, the end of the list.
    const auto above = std::ranges::find_if(levels, [xp](const Level& level) { return level.xp > xp; });
    return static_cast<std::int32_t>(above - levels.begin());
}

std::int32_t VillagerDef::getMaxLevelForTraining(std::int32_t rank) const {
    const Rank* def = getRankDef(rank);
    return def ? def->maxLevel : 0;
}
const CostSet* VillagerDef::getCostForTrainLevel(std::int32_t rank) const {
    const Rank* def = getRankDef(rank);
    return def ? &def->trainingCost : nullptr;
}
std::int32_t VillagerDef::getManualsRequiredForTrainLevel(std::int32_t rank) const {
    const Rank* def = getRankDef(rank);
    return def ? def->manualReq : 0;
}
std::int64_t VillagerDef::getTrainingTime(std::int32_t rank) const {
    const Rank* def = getRankDef(rank);
    return def ? def->trainingTime : 0;
}
const CostSet* VillagerDef::getReviveCostForRarity(std::int32_t rarity) const {
    const Rarity* def = getRarityDef(rarity);
    return def ? &def->reviveCost : nullptr;
}
const std::vector<std::vector<std::string>>* VillagerDef::getSlotTypes(std::int32_t rarity) const {
    const Rarity* def = getRarityDef(rarity);
    return def ? &def->slotTypes : nullptr;
}
std::int32_t VillagerDef::getMaxStat(std::string_view stat) const { return maxStats.tryGet(stat, -1); }

StatMap VillagerDef::calculateTotalGrowth(std::int32_t level, const VillagerArchetype& archetype) const {
    StatMap growth;
    for (std::int32_t i = 0; i < level; i++) {
        // Entry i holds what reaching level i + 1 adds, so level 2 sums entries 0 and 1. A level
        // beyond the table gets the sum of all entries.
        const Level* reached = getLevelDef(i);
        if (!reached) break;
        // Numbers pair with the archetype's stats by position, and the shorter list sets the end,
        // so neither is read past its last entry.
        const std::size_t count = std::min(reached->stats.size(), archetype.stat.size());
        for (std::size_t j = 0; j < count; j++)
            growth.put(archetype.stat[j], growth[archetype.stat[j]] + reached->stats[j]);
    }
    return growth;
}

StatMap VillagerDef::calculateTrainingBonus(std::int32_t rank, const VillagerArchetype* archetype) const {
    StatMap bonus;
    // Only this rank's own entry counts; nothing is added up from the ranks below it.
    const Rank* def = getRankDef(rank);
    if (!def || !archetype) return bonus;
    const std::size_t count = std::min(def->trainingBonus.size(), archetype->stat.size());
    for (std::size_t j = 0; j < count; j++) bonus.put(archetype->stat[j], def->trainingBonus[j]);
    return bonus;
}

void VillagerDef::capVillagerStats(StatMap& stats) const {
    // Works in place and only lowers: with a maximum of 100, 120 becomes 100 and 80 stays. A stat
    // without a maximum is left alone, and one missing from `stats` is not added.
    for (const auto& [stat, most] : maxStats)
        if (std::int32_t* value = stats.find(stat)) *value = std::min(*value, most);
}

} // namespace ZOL
