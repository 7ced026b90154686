// How weapons and armor get better: both by the same rules, each by rows of its own. A piece gains levels by
// experience, evolves, is promoted to the next rarity, and has components with levels of their own. Its numbers are
// those of its evolution, changed by the other three.
//
// Levels, rarities, evolutions and components count from 0; what a component asks of its piece counts from 1.
#pragma once

#include "core/ASMap.h"
#include "core/FunctionRef.h"
#include "defs/CostSet.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

// ---- the rows

class GearPrice {
public:
    const CostSet* getCostSet(CostSet::PurchaseType purchaseType) const; // null: there is none

    std::optional<CostSet> cost, costInstant;

    REFLECTED(GearPrice);
};

// The price is that of getting here; of the first evolution, that of the piece.
class GearBaseStatsDef : public GearPrice {
public:
    Text id;
    std::int32_t maxLevel = 0; // how many levels it has; −1: all
    ObjectRef jsonObj;         // the numbers

    REFLECTED(GearBaseStatsDef);
};

class GearRarityDef {
public:
    ObjectRef stats; // see StatChanges

    REFLECTED(GearRarityDef);
};

class GearLevelDef {
public:
    std::int32_t xp = 0; // at which the next level begins, counted from the first
    ObjectRef stats;

    REFLECTED(GearLevelDef);
};

class GearComponentDef : public GearPrice {
public:
    Text id;
    std::int32_t level = 0;
    std::int32_t unlockLevel = 0, unlockRarity = 0; // of the piece, from 1
    Text icon;
    std::int32_t rarity = 0; // that it is shown with
    Text nameLocale, statLocale, upgradeStatLocale, statValueLocale, statIcon;
    ObjectRef stats; // of armor also "weapon": what it does for every weapon while it is worn

    REFLECTED(GearComponentDef);
};
using WeaponComponent = GearComponentDef;
using ShooterArmorComponentDef = GearComponentDef;

// ---- a piece

// By which rows it goes.
struct GearRows {
    std::string_view baseStatsID, rarityID, levelsID;
    std::span<const std::string> components;
};

struct GearComponentData {
    std::string id;
    std::int32_t lvl = 0;
};
using GearComponents = ASMap<std::string, GearComponentData>;

// How far the player has come with it, as the server's records tell.
struct GearProgress {
    // Components that the record doesn't name are at level 0.
    static GearProgress read(const ASObject& record, std::span<const std::string> components);
    void write(ASObject& record) const;
    // A new record. In a higher rarity its components have kept up.
    static ObjectRef makeRecord(const char* kind, std::string_view defID, std::int64_t xp, std::int32_t evolution,
                                std::int32_t rarity, std::span<const std::string> components);

    std::int32_t xp = 0, evoLvl = 0, rarity = 0;
    GearComponents comp;
};

// ---- the rules

class GearDefs {
public:
    using HasItems = FunctionRef<bool(const ASObject& items)>; // whether the player has all of them

    // `kind` is how the log calls a piece. Where the last level has no end, its row's experience counts for nothing.
    GearDefs(const char* kind, bool lastLevelEnds) : kind_(kind), lastLevelEnds_(lastLevelEnds) {}

    // Null where there is no such row.
    const GearBaseStatsDef* getBaseStatsDef(std::string_view id, std::int32_t evolution) const;
    const GearRarityDef* getRarityDef(std::string_view id, std::int32_t rarity) const;
    const GearComponentDef* getComponentDef(std::string_view id, std::int32_t level) const;
    template<class Row>
    using Rows = std::vector<std::shared_ptr<const Row>>;
    const Rows<GearLevelDef>* getLevelDefs(std::string_view id) const;
    const GearLevelDef* getCurLevelDef(std::string_view id, std::int32_t level) const; // the first or last one beyond

    // ---- levels
    std::int32_t getMaxEvolution(std::string_view baseStatsID) const;
    std::int32_t getMaxLevel(const GearRows& piece, std::int32_t evolution) const; // that this evolution has
    std::int32_t findLevel(const GearRows& piece, std::int32_t evolution, std::int32_t xp) const; // may be one too high
    std::int32_t findClampedLevel(const GearRows& piece, std::int32_t evolution,
                                  std::int32_t xp) const; // −1: it has none

    // ---- the next step. None of these looks at currencies.
    // Null when the component is at its end, or the piece isn't ready for more.
    const GearComponentDef* nextComponent(const GearRows& piece, const GearProgress& progress,
                                          std::string_view component) const;
    bool canPromote(const GearRows& piece, const GearProgress& progress) const;
    // A component that holds the next promotion up can be bought.
    bool hasComponentReady(const GearRows& piece, const GearProgress& progress, HasItems hasItems) const;
    // Which signs its card shows.
    bool canShowComponentUpgradeIcon(const GearRows& piece, const GearProgress& progress, std::string_view component,
                                     CostSet::PurchaseType purchaseType, HasItems hasItems) const;
    bool canShowUpgradeIcon(const GearRows& piece, const GearProgress& progress, HasItems hasItems) const;
    bool canShowEvolveIcon(const GearRows& piece, const GearProgress& progress, HasItems hasItems) const;
    bool canGainXP(const GearRows& piece, const GearProgress& progress) const; // it isn't at its last level

    // Into the next evolution goes no experience beyond its first new level.
    void evolve(const GearRows& piece, GearProgress& progress) const;

    // ---- the numbers. `components` may be null, `worn` holds what armor does for a weapon. Null, with the reason in
    // the log, when they can't be built.
    ObjectRef buildStats(const GearRows& piece, std::int32_t level, std::int32_t rarity, std::int32_t evolution,
                         const GearComponents* components, std::span<const ASObject* const> worn = {}) const;

    // While the data are read: the rows of one section. A missing one leaves an error in the log.
    struct Section {
        const char *key, *missing;
    };
    void read(const ASObject& data, Section baseStats, Section rarities, Section levels, Section components);
    // The items that its evolutions cost, and what they have cost up to this one.
    std::vector<std::string> partsOf(const GearRows& piece) const;
    CostSet costUpTo(const GearRows& piece, std::int64_t evolution) const;

private:
    const char* const kind_;
    const bool lastLevelEnds_;
    ASMap<std::string, Rows<GearBaseStatsDef>> baseStats_;
    ASMap<std::string, Rows<GearRarityDef>> rarities_;
    ASMap<std::string, Rows<GearLevelDef>> levels_;
    ASMap<std::string, Rows<GearComponentDef>> components_;
};

} // namespace ZOL
