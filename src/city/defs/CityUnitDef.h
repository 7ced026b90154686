// One kind of city unit (a building, debris, a villager's figure) at one level. Layouts name both in one text, the full
// unit type: "farm_2" is the third level of the farm.
#pragma once

#include "core/ASMap.h"
#include "core/ColorRGBA.h"
#include "core/Reflected.h"
#include "core/Vec3.h"
#include "defs/CostSet.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;
using ZOLCore::CurrencySet;

class CityUnitDef {
public:
    // What a unit may be for: its subTypes.
    static constexpr const char *kType_Research = "research", *kType_Builder = "builder",
                                *kType_Scavenging = "scavenging", *kType_Inventory = "inventory",
                                *kType_VillagerGen = "villagerGen", *kType_Rubble = "rubble", *kType_Exit = "exit",
                                *kType_Training = "training", *kType_Storage = "storage", *kType_Housing = "housing",
                                *kType_Debris = "debris", *kType_Generator = "generator", *kType_Healing = "healing",
                                *kType_CityHall = "townhall", *kType_Shooter = "shooter", *kType_Combat = "combat",
                                *kType_Recycling = "recycling", *kType_Relief = "relief";
    static constexpr const char *kNotif_Quests = "quests", *kNotif_Scavenging = "scavenging", *kNotif_Gate = "gate";
    enum ShowLockType : std::int32_t {
        kShowLockType_None = 0,
        kShowLockType_WhenTemporary = 1,
        kShowLockType_Always = 2
    };

    void setFromJSONObject(std::string_view unitType, std::int32_t unitLevel, const ASObject& json);

    bool hasSubType(std::string_view subType) const;
    bool hasSubTypes(const std::vector<std::string>& checkTypes) const; // all of them
    bool onlyAssignWhenActive() const;
    ColorRGBA getTintColor() const { return tintColor; }
    bool canProduceRecipe(std::string_view) const { return false; }
    const std::string& ToString() const { return id; }

    // ---- the levels of its type; null at the ends
    const CityUnitDef *prevLevel = nullptr, *nextLevel = nullptr;
    const CityUnitDef *minLevel = nullptr, *maxLevel = nullptr;
    std::string id, type;
    std::int32_t level = 0;

    // ---- what it is
    std::string uiGroup, animUnitGroup;
    std::string classType; // the class of the figure in the scene; empty when the data name none that exists
    std::string name, desc, workerIcon;
    std::vector<std::string> subTypes;
    bool applyMetaScore = false;
    std::int32_t showLockType = kShowLockType_None;

    // ---- prices and requirements
    CostSet cost; // of reaching this level
    CurrencySet refund;
    CostSet additionalCostPerUnit; // only the first level's counts
    ASMap<std::string, std::int64_t> invCapacity;
    std::int32_t reqVillagers = 0;
    std::string reqResearch;
    std::int64_t buildTime = 0;        // seconds; up to 0: done at once
    std::int32_t maxBuildingCount = 0; // below 1: no limit

    // ---- rushed production
    std::int32_t baseFailProbability = 0, previousRushFailIncrease = 0;
    float rushProbDecayRate = 0;
    std::int32_t prevRushFailMax = 0, rushFailProbMin = 0;
    float luckScale = 0;
    std::int32_t currencyBonusMultiplier = 0, rushFailDamage = 0, maxRushHurtCount = 0, rushXP = 0;

    // ---- people
    std::int32_t populationImpact = 0; // how many more may live in the city
    std::int32_t trainDurModifier = 0; // percent
    std::int32_t minVillagers = 0, maxVillagers = 0;
    bool hideVillagers = false, bindVillagers = false, assignHighlight = false;
    std::int32_t xpGainRate = 0;
    std::vector<std::string> primaryStats, secondaryStats;

    // ---- in the scene
    bool buildable = false, removable = false;
    std::int32_t sort = 0;
    bool rooted = false, nonInteractable = false, planeCollision = false;
    float collisionRadius = 0;
    std::int32_t gridWidth = 0, gridLength = 0;
    std::string customGrid;
    float gridOffsetX = 0, gridOffsetZ = 0;
    std::vector<std::string> models, tempModels;
    std::string createEffect, destroyEffect;
    float createBuildingDelay = 0, unitScale = 0;
    std::string notifType, notifObject;
    bool unlockNofif = false;
    ColorRGBA tintColor = ColorRGBA::white;
    std::string footprint;
    bool noFootprint = false, focusOnSelect = false;
    float focusZoom = 0, focusZoomMin = 0, focusZoomMax = 0;
    bool hasZoomMin = false, hasZoomMax = false;
    std::string icon;
    bool deselectOnPan = false;
    ASMap<std::string, std::string> anims, effects;
    ASMap<std::string, std::vector<std::string>> materials;
    float focusOffsetX = 0, focusOffsetZ = 0;
    Vec3 visExtents;

    // ---- resources, by their ids
    std::int32_t productionPool = 0, productionSkillFactor = 0;
    std::string resFirstGenCookie, freeFirstBuildCookie;
    ASMap<std::string, std::int64_t> resPlaceInitial, resPlaceAdditional, resFirstGen, resFirstRush, resGen, resMax;
    std::string resourceFocus;
    ASMap<std::string, std::int32_t> resConsumption; // a second

    // ---- sounds and help
    std::string selectedSFX, startActivitySFX, collectSFX, ambientSFX, activitySFX, destroySFX, modularTutorial;

    REFLECTED(CityUnitDef);
};

} // namespace ZOL
