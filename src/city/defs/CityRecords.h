// The smaller records of city.jsn that rules and screens read.
#pragma once

#include "core/ASMap.h"
#include "core/ColorRGBA.h"
#include "core/Reflected.h"
#include "core/Vec2.h"
#include "core/Vec3.h"
#include "defs/ConditionChecksTest.h"

#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

// Amounts are in thousandths of what the player sees: resourceUnitScale.
class ResourceDef {
public:
    static constexpr const char *kBuildingConsumption = "buildings", *kVillagerConsumption = "villagers";
    static constexpr const char *kPenalty_Power = "power", *kPenalty_Morale = "morale", *kPenalty_Health = "health";

    std::string id, name, icon;
    std::string consumptionType; // who consumes it; anything else: nobody
    std::int64_t consumptionOffset = 0, initial = 0, basemax = 0;
    std::string penalty; // what suffers when it runs short
    std::int64_t penaltyDelay = 0, penaltyPeriod = 0, penaltyAmount = 0;
    std::string penaltyNotification, lowNotification;

    REFLECTED(ResourceDef);
};

class StatDef {
public:
    std::string id, name, icon;
    ColorRGBA colour{0, 0, 0, 1};

    REFLECTED(StatDef);
};

class StatIconInfo {
public:
    std::string icon;
    ColorRGBA color{0, 0, 0, 1};

    REFLECTED(StatIconInfo);
};

// An icon that stands in the city's world.
class CityIconDef {
public:
    static constexpr const char *kType_Timer = "timer", *kType_StatCompare = "statCompare",
                                *kType_BuildConfirm = "buildConfirm", *kType_MoveTimer = "moveTimer",
                                *kType_VillagerLevelUp = "villagerLevelUp", *kType_Villager = "villager",
                                *kType_BuildingInfo = "buildingInfo", *kType_Npc = "npcInfo",
                                *kType_BuildingLocked = "building_locked",
                                *kType_BuildingUnlocked = "building_unlocked", *kType_ReadyPrefix = "ready_",
                                *kType_IncidentPrefix = "incident_", *kType_CollectionPrefix = "collection_";

    const std::string& ToString() const { return id; }

    std::string id;
    bool matchTargetVisibility = false, scaleWithWorld = false, keepOnScreen = false, clickOffscreen = false;
    Vec3 worldOffset;
    Vec2 screenOffset;
    std::int32_t order = 0;
    float minScale = 0, maxScale = 0, scaleOffscreen = 0, duration = 0;
    std::string swfPath, swfSymbol, swfChild, swfPlayChild, swfPlayName;

    REFLECTED(CityIconDef);
};

class CityNotificationDef {
public:
    static constexpr const char *kType_Alert = "alert", *kType_CityNews = "cityNews", *kType_WorldNews = "worldNews";

    std::string id, type, message, poolingNotification, icon, tutorialID;
    std::int64_t duration = 0;

    REFLECTED(CityNotificationDef);
};

// What the player could do next.
class NextActionDef {
public:
    std::string id, locale, tutorial;
    std::int32_t priority = 0;
    std::vector<ConditionChecksTest> conditions;

    REFLECTED(NextActionDef);
};

// A unit that the data put into the city.
class TempCityUnitDef {
public:
    std::string id, t; // its own, and its full unit type
    std::int32_t x = 0, z = 0, r = 0;

    REFLECTED(TempCityUnitDef);
};

// Returns every `duration` seconds from `start` on.
class TimeCycleDef {
public:
    std::int64_t start = 0, duration = 0;

    // The last return before now that is later than lastResolveSecs; 0 when there is none.
    static std::int64_t getClosestResolveTime(const std::vector<TimeCycleDef>& cycles, std::int64_t lastResolveSecs,
                                              std::int64_t curTimeSecs);
    static std::int64_t getNextResolveTime(const std::vector<TimeCycleDef>& cycles, std::int64_t curTimeSecs);

    REFLECTED(TimeCycleDef);
};

class EventCycle {
public:
    std::int64_t time = 0, duration = 0; // an offset within the period, or a point in time

    REFLECTED(EventCycle);
};

class VillagerGenTime {
public:
    std::int64_t time = 0, citizens = 0; // between two arrivals, while fewer than that live in the city

    REFLECTED(VillagerGenTime);
};

} // namespace ZOL
