// How villagers grow: by experience, training, rarity and archetype.
#pragma once

#include "core/ASMap.h"
#include "core/Reflected.h"
#include "defs/CostSet.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;
using ZOLCore::CurrencySet;

using StatMap = ASMap<std::string, std::int32_t>; // by a stat's name

// Of a list by rarity, rank, level or gender; null where it has none.
template<class T>
const T* entryAt(const std::vector<T>& list, std::int32_t index) {
    return index >= 0 && static_cast<std::size_t>(index) < list.size() ? &list[static_cast<std::size_t>(index)]
                                                                       : nullptr;
}

class VillagerArchetype {
public:
    std::string id;
    std::vector<std::string> stat;            // the first is its main one
    ASMap<std::string, float> emoji;          // how likely each is
    ASMap<std::string, std::string> response; // the emoji with which another is answered

    REFLECTED(VillagerArchetype);
};

class VillagerDef {
public:
    class Rarity {
    public:
        std::vector<std::vector<std::string>> slotTypes; // for each slot the item types that it takes
        CurrencySet baseReviveCost;
        CostSet reviveCost;

        void deserialised() { reviveCost = CostSet::createFromCurrency(baseReviveCost); }

        REFLECTED(Rarity);
    };
    class Rank {
    public:
        std::int32_t maxLevel = 0;  // that a villager of this rank can reach
        std::int32_t manualReq = 0; // the rest is for leaving this rank by training
        std::int64_t trainingTime = 0;
        CostSet trainingCost;
        std::vector<std::int32_t> trainingBonus; // by the archetype's stats

        REFLECTED(Rank);
    };
    class Level {
    public:
        std::int64_t xp = 0;             // in total
        std::vector<std::int32_t> stats; // by the archetype's stats

        REFLECTED(Level);
    };

    // Null for an index that isn't there.
    const Rarity* getRarityDef(std::int32_t rarity) const;
    const Rank* getRankDef(std::int32_t rank) const;
    const Level* getLevelDef(std::int32_t level) const;

    std::int64_t getXPForLevel(std::int32_t level) const; // -1 when there is no such level
    std::int32_t getLevelForXP(std::int64_t xp) const;
    std::int32_t getMaxLevel() const { return static_cast<std::int32_t>(levels.size()); }
    std::int64_t getMaxXP() const { return levels.empty() ? 0 : levels.back().xp; }
    std::int32_t getMaxTrainingLevel() const { return static_cast<std::int32_t>(ranks.size()) - 1; }
    std::int32_t getMaxLevelForTraining(std::int32_t rank) const;
    const CostSet* getCostForTrainLevel(std::int32_t rank) const;
    std::int32_t getManualsRequiredForTrainLevel(std::int32_t rank) const;
    std::int64_t getTrainingTime(std::int32_t rank) const;
    const CostSet* getReviveCostForRarity(std::int32_t rarity) const;
    const std::vector<std::vector<std::string>>* getSlotTypes(std::int32_t rarity) const;
    std::int32_t getMaxStat(std::string_view stat) const; // -1: no limit

    StatMap calculateTotalGrowth(std::int32_t level, const VillagerArchetype& archetype) const;
    StatMap calculateTrainingBonus(std::int32_t rank, const VillagerArchetype* archetype) const;
    void capVillagerStats(StatMap& stats) const;

    std::string id;
    std::vector<Rarity> rarities;
    std::vector<Rank> ranks;
    std::vector<Level> levels; // the first is reached from level 0
    StatMap maxStats;
    ASMap<std::string, std::int32_t> resourceConsumption, resourceConsumptionPerLevel; // a second
    std::string icon;

    REFLECTED(VillagerDef);
};

// A part of a villager's looks.
class VillagerComponentDef {
public:
    std::string id, texture, modelPath, meshPath;

    REFLECTED(VillagerComponentDef);
};

// A villager that rewards can give.
class VillagerPresetDef {
public:
    std::string id, def, icon;
    std::int32_t rarity = 0, rank = 0;

    REFLECTED(VillagerPresetDef);
};

} // namespace ZOL
