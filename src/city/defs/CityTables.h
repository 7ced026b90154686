// What client, server and tools must count alike: the rules and tables of city.jsn.
#pragma once

#include "city/defs/ActivityRecords.h"
#include "city/defs/CityRecords.h"
#include "city/defs/CityUnitDef.h"
#include "city/defs/VillagerDef.h"
#include "core/ASArray.h"
#include "core/Errors.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

QUEN_ERROR(CityDataError, Error); // unit kinds that can't be used at all

class CityTables {
public:
    CityTables() = default;
    CityTables(const CityTables&) = delete; // the records point to each other
    CityTables& operator=(const CityTables&) = delete;

    void setFromJSONObject(const ASObject& data);
    // A level holds only what differs from the level below.
    void parseUnitDefs(const ASObject& data);

    // Null for what isn't there.
    const CityUnitDef* getUnitDef(std::string_view unitTypeFull) const;
    const CityUnitDef* getUnitDef(std::string_view unitType, std::int32_t level) const;
    const std::vector<CityUnitDef>* getUnitClassGroup(std::string_view type) const { return unitDefs.find(type); }
    static std::int32_t getUnitTypeLevel(std::string_view unitTypeFull); // -1 when it names none
    static std::string_view getUnitBaseType(std::string_view unitTypeFull);
    const TempCityUnitDef* getCityRubble(std::int32_t cityStage) const;
    const VillagerDef* getVillagerDef(std::string_view id) const { return villagerDefs.find(id); }
    const VillagerArchetype* getArchetype(std::string_view id) const { return archetypes.find(id); }
    const VillagerPresetDef* getVillagerPresetDef(std::string_view id) const { return villagerPresets.find(id); }
    const StatDef* getStatDef(std::string_view id) const { return statDefs.find(id); }
    const CityNotificationDef* getNotificationDef(std::string_view id) const { return notificationDefs.find(id); }

    // The seconds of an absence that count: longer for more people.
    std::int64_t getOfflineTimeMax(std::int32_t population) const;
    // A share of 1, summed over the segments {"value": its upper bound, "perc": of the whole segment} that it covers.
    static float _convertValue(std::int64_t value, const ASArray& curveDefs);

    // ---- tables
    ASMap<std::string, std::vector<CityUnitDef>> unitDefs; // by type, then level
    ArrayRef initUnits;                                    // entries of the layout, with their ids
    std::vector<TempCityUnitDef> forcedUnits, cityRubble;
    std::vector<std::string> gridStages, npcTypes, xpItems;
    ASMap<std::string, ResourceDef> resourceDefs;
    ASMap<std::string, VillagerDef> villagerDefs;
    ASMap<std::string, VillagerArchetype> archetypes;
    ASMap<std::string, VillagerComponentDef> components; // "top_coat_rust": the slot comes first
    ASMap<std::string, VillagerPresetDef> villagerPresets;
    ASMap<std::string, StatDef> statDefs;
    ASMap<std::string, ResearchDef> researchDefs;
    ASMap<std::string, RecyclingDef> recyclingDefs;
    ASMap<std::string, ScavengeTypeDef> scavengeTypes;
    ASMap<std::string, ScavengeEventDef> scavengeEvents;
    ASMap<std::string, ScavengeLocationDef> scavengeLocations;
    ASMap<std::string, DefendEventDef> defendEventDefs;
    ASMap<std::string, ReliefEventDef> reliefDefs;
    ASMap<std::string, CityNotificationDef> notificationDefs;
    ASMap<std::string, NextActionDef> nextActionDefs;
    std::vector<const NextActionDef*> nextActionPriority; // the same, the most urgent first

    // ---- prices, and how long what one price pays for lasts
    CostSet villagerHealCost, trainingRushCost, healingRushCost, recyclingRushCost, researchRushCost,
        scavengeFastCompleteCost;
    std::int64_t trainingRushPeriod = 0, healingRushPeriod = 0, recyclingRushPeriod = 0, researchRushPeriod = 0,
                 scavengeFastCompletePeriod = 0;
    CurrencySet villagerReviveCost, workOrderResetCost, workOrderRefreshCost, zombieSpawnReward;
    std::int32_t rushFailTime = 0, rushSuccessTime = 0, rushFailDamage = 0, rushEventTime = 0;

    // ---- villagers
    std::int32_t baseMaxVillagers = 0, villagerHealTimeSecs = 0, villagerGenMax = 0, villagerGenTime = 0;
    std::vector<VillagerGenTime> villagerGenTimes;
    std::int32_t unpoweredGateLowPopCount = 0, unpoweredGateLowPopRate = 0;
    std::int32_t infectedSpawnCooldown = 0, infectedDuration = 0;
    float infectedSpawnPercentage = 0, infectedAttackDuration = 0;
    std::int32_t villagerNameMinLength = 0, villagerNameMaxLength = 0;
    std::int32_t villagerMaxHealth = 0, villagerRevivalHealth = 0, villagerMinStarvationHealth = 0;
    std::int32_t villagerLevelUpCurrencyBase = 0, villagerLevelUpCurrencyPerLevel = 0, researchEnabledVillagerCount = 0;
    std::int64_t villagerDeathTime = 0,
                 villagerUserDeathTime = 0; // after death: until when a revival works, and until when it is offered
    float villagerVisualSpawnPeriod = 0, villagerInjuredFlatVal = 0, villagerReviveInputDelay = 0, nearDeadBodyDist = 0;
    std::vector<std::string> villagerStats;
    std::string luckStat;
    ASMap<std::string, std::string> trainingManual; // a stat's item

    // ---- production
    std::int32_t productionCurrencyChanceBase = 0, productionCurrencyChancePerBuildingLevel = 0,
                 productionCurrencyChancePerLuck = 0;
    std::int32_t productionCurrencyAmountBase = 0, productionCurrencyAmountPerLevel = 0,
                 productionCurrencyAmountPerBuildingLevel = 0, productionCurrencyAmountPerLevelPerBuildingLevel = 0;
    std::int64_t consumptionCycleTime = 0;

    // ---- builders and orders
    bool buildersEnabled = false;
    std::int64_t workOrderRerollTime = 0;
    std::vector<std::string> workOrderCatVisOrder;
    std::vector<TimeCycleDef> workOrderReplenish, orderGoalReplenish;

    // ---- scavenging
    std::vector<std::string> scavengeReqResources; // that must not be short
    std::int64_t scavengeEventCycle = 0;
    std::int32_t scavengeMinDisplayedChance = 0, scavengeMaxDisplayedChance = 0;

    // ---- zombies, attacks, relief
    std::int32_t zombieSpawnMax = 0, zombieSpawnRewardChance = 0;
    std::int64_t zombieSpawnCycleMin = 0, zombieSpawnCycleMax = 0, zombieEventTimer = 0;
    std::int64_t defendEventCycleMin = 0, defendEventCycleMax = 0;
    std::int64_t reliefCycleStartTime = 0, reliefCycleDuration = 0, reliefInitialDuration = 0, reliefInitialDelay = 0;
    std::vector<EventCycle> reliefEventCycleTimes;

    // ---- resources, morale, absences
    std::int32_t minResourceReqConst = 0; // seconds of full consumption that should be in store
    std::int32_t resourceUnitScale = 0;
    std::int32_t moraleMinPopulation = 0, moraleMinAmount = 0, moraleProductionBonus = 0, moraleChangeRateUp = 0,
                 moraleChangeRateDown = 0;
    std::int32_t moraleForHappyIcon = 0, moraleForSadIcon = 0;
    std::int64_t serverResolvePeriod = 0, resumeTimeForCatchup = 0, offlineTimeStep = 0;
    std::vector<std::int32_t> offlineTimeMaxPop; // by population ...
    std::vector<std::int64_t> offlineTimeMaxVal; // ... the seconds of an absence that count
    bool offlineApplyPower = false, offlineApplyHealth = false;
    ASMap<std::string, std::string> resEnabledCookie; // a resource's cookie

    // ---- scores and hints
    std::int32_t buildingCostPerMetaScore = 0, villagerStatMetaScore = 0, villagerHealthMetaScore = 0,
                 villagerRarityMetaScore = 0, villagerRankMetaScore = 0, villagerLevelMetaScore = 0;
    bool redDotEnabled = false;
    float nextActionResDeltaMult = 0;

    REFLECTED(CityTables);
};

} // namespace ZOL
