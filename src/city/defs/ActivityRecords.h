// What takes time in the city: the kinds of activity, and the tables that they read.
#pragma once

#include "city/defs/CityRecords.h"
#include "defs/CostSet.h"
#include "defs/RewardSet.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

// A kind of activity, of activities.jsn.
class ActivityDef {
public:
    std::string id;
    bool requireVillagers = false;
    bool requirePower = false; // it stands still while its building has none

    REFLECTED(ActivityDef);
};

class ResearchDef {
public:
    std::string id, type;
    std::int32_t level = 0;
    std::string name, desc;
    std::vector<std::string> stats;
    std::vector<std::int32_t> statValues;
    std::int32_t sort = 0;
    std::string typeIcon, buildingIcon;
    std::int32_t reqVillagers = 0;
    std::string reqResearch;
    std::int64_t time = 0; // seconds; up to 0: done at once
    CostSet cost;

    REFLECTED(ResearchDef);
};

class RecyclingDef {
public:
    const std::string& ToString() const { return id; }

    std::string id, name, desc;
    CostSet cost; // the items that are recycled too
    std::int64_t duration = 0;
    RewardSet rewards; // as announced; the server chooses what is given
    std::string icon, unlockQuest, lockQuest;

    REFLECTED(RecyclingDef);
};

class ScavengeTypeDef {
public:
    std::string id;
    float baseWeight = 0, increaseWeight = 0, baseSuccess = 0;
    ASMap<std::string, float> successBonus; // by stat

    REFLECTED(ScavengeTypeDef);
};

class ScavengeLocationDef {
public:
    std::string id, name;
    std::int64_t time = 0; // seconds until the villager is back
    std::int32_t sort = 0;
    std::string unlockQuest, lockQuest, iconSWF, iconSymbol;
    std::vector<std::string> locationModels;
    RewardSet loot; // what the server hides there

    REFLECTED(ScavengeLocationDef);
};

// What may happen on a trip.
class ScavengeEventDef {
public:
    class Rewards {
    public:
        std::int32_t healthDeltaMin = 0, healthDeltaMax = 0, xpGainMin = 0, xpGainMax = 0, metaBonusMin = 0,
                     metaBonusMax = 0;

        REFLECTED(Rewards);
    };
    // How its outcome is played.
    class VisConfig {
    public:
        std::string unitType, sequence;
        Vec3 camOffset, camRot;
        float camFOV = 0;

        REFLECTED(VisConfig);
    };

    const std::string& getLocale(bool success) const;

    std::string id, type, icon, villagerAnim;
    float encounterTime = 0, logAnimTime = 0, resultsTime = 0;
    float baseWeight = 0, increaseWeight = 0;
    std::string initLocale, successLocale, failLocale;
    Rewards win, lose;
    VisConfig success, fail;

    REFLECTED(ScavengeEventDef);
};

class DefendEventOutcomeDef {
public:
    std::int64_t blockDuration = 0;
    bool killGateUnits = false;
    std::int32_t villagerPerPop = 0, villagerMinNum = 0, villagerMaxNum = 0, villagerMinDamage = 0,
                 villagerMaxDamage = 0, resourceDrain = 0;
    std::string reward, postgameMessage, returnTutorial, summaryHeaderMessage, summaryBodyMessage;
    ASMap<std::string, std::string> sequences; // by "villager" and what became of him, or "store"

    REFLECTED(DefendEventOutcomeDef);
};

class DefendEventDef {
public:
    const std::string& ToString() const { return id; }

    std::string id, cityIcon, tutorial, startNotification, endNotification;
    std::int64_t countdownTime = 0;
    bool hardCutoff = false;
    std::vector<ConditionChecksTest> conditions;
    std::vector<DefendEventOutcomeDef> outcomes; // by stars

    REFLECTED(DefendEventDef);
};

// A part of what others ask for.
class ReliefSlot {
public:
    std::string ToString() const;

    std::string item, resource; // what is asked for: one of them
    std::int32_t reqCount = 0, progress = 0;
    ZOLCore::CurrencySet currency; // for a full one

    REFLECTED(ReliefSlot);
};

class ReliefEventDef {
public:
    std::string id, name, desc;
    ASMap<std::string, std::string> sequences; // "start", "end", "load"
    std::vector<ReliefSlot> slots;
    std::string rewardID; // for all of them

    REFLECTED(ReliefEventDef);
};

} // namespace ZOL
