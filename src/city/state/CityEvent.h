// What happens in the city, told by name to whoever listens (CityContext::addEventListener) and to the tutorials. Each
// name goes with one class.
#pragma once

#include "city/defs/ActivityRecords.h"
#include "city/state/UserCityDef.h"
#include "city/state/Villager.h"
#include "core/Vec2.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace ZOL {

class Activity;
class DynamicUnit;
struct ReliefEvent;
using ActivityPtr = std::shared_ptr<Activity>;

enum class CityBlockMode : std::int32_t {
    None,
    RushProgress,
    RushSuccess,
    RushFail,
    DefendEventOutcome,
    ResumeSession, // the others end by time
};

class CityEvent {
public:
    struct Class {
        const char* name;
        const Class* base;
    };
    static constexpr Class kClass{"CityEvent", nullptr};

    static constexpr const char
        *CITY_CATCHUP_STARTED = "city_catchup_started",
        *CITY_CATCHUP_COMPLETE = "city_catchup_complete", *CITY_MORALE_CHANGE = "city_morale_change",
        *CITY_RUBBLE_CLEARED = "city_rubble_cleared", *CITY_HIRE_FAIL = "city_hire_failed",
        *META_SCORE_CHANGED = "meta_score_changed", *BLOCK_MODE_STARTED = "block_mode_started",
        *BLOCK_MODE_ENDED = "block_mode_ended", *VILLAGER_HIRED = "v_hired", *VILLAGER_REJECTED = "v_rejected",
        *VILLAGER_DISMISSED = "v_dismissed", *VILLAGER_PRE_LEVEL_UP = "v_pre_level_up",
        *VILLAGER_LEVEL_UP = "v_level_up", *VILLAGER_DEAD = "v_dead", *VILLAGER_REMOVED = "v_removed",
        *VILLAGER_REVIVED = "v_revived", *VILLAGER_REWARDED = "v_rewarded", *VILLAGER_PRE_ASSIGN = "vm_pre_assign",
        *VILLAGER_ASSIGN = "vm_assign", *VILLAGER_PRE_UNASSIGN = "vm_pre_unassign", *VILLAGER_UNASSIGN = "vm_unassign",
        *VILLAGER_PRE_SWAP = "vs_pre_swap", *VILLAGER_SWAP = "vs_swap", *SCAVENGE_STARTED = "va_scavenge_start",
        *SCAVENGE_READY_TO_COLLECT = "va_scavenge_ready", *SCAVENGE_COLLECTED = "va_scavenge_done",
        *CLINIC_HEALED = "va_healed", *CLINIC_COLLECT_READY = "va_heal_collect", *TRAINING_COMPLETE = "va_trained",
        *RECYCLING_COLLECTED = "va_recycled", *VILLAGER_PRE_EQUIP_ITEM = "ve_pre_equip",
        *VILLAGER_EQUIP_ITEM = "ve_equip", *ACTIVITY_ADDED = "a_added", *ACTIVITY_REMOVED = "a_removed",
        *ACTIVITY_UPDATED = "a_updated", *ACTIVITY_FINISHED = "a_finished", *ACTIVITY_TASK_COMPLETE = "a_task_complete",
        *ACTIVITY_TASK_STARTED = "a_task_started", *ACTIVITY_COLLECTED = "a_collected",
        *ACTIVITY_RUSH_STARTED = "a_rush_started", *ACTIVITY_RUSH_SUCCESS = "a_rush_success",
        *ACTIVITY_RUSH_FAIL = "a_rush_fail", *ACTIVITY_ZOMBIE_SPAWNED = "a_zombie_spawned",
        *ACTIVITY_ZOMBIE_KILLED = "a_zombie_killed", *ACTIVITY_ZOMBIE_TUT_BEGIN = "a_zombie_tut_begin",
        *ACTIVITY_ZOMBIE_TUT_END = "a_zombie_tut_end", *ACTIVITY_RELIEF_START = "a_relief_start",
        *ACTIVITY_RELIEF_END = "a_relief_end", *ACTIVITY_REWARD_RELIEF = "a_rew_relief",
        *ACTIVITY_DEFEND_TRIGGER_COUNTDOWN = "a_def_countdown", *ACTIVITY_DEFEND_LAST_CHANCE = "a_def_lastchance",
        *ACTIVITY_DEFEND_OUTCOME_BEGIN = "a_def_outcome_begin", *ACTIVITY_DEFEND_OUTCOME_END = "a_def_outcome_end",
        *UNIT_UPGRADED = "c_upgraded", *UNIT_UPGRADE_STARTED = "c_upgrade_started",
        *UNIT_BUILD_STARTED = "c_build_started", *UNIT_BUILD_COMPLETE = "c_build_complete", *UNIT_REMOVED = "c_removed",
        *UNIT_DEMOLISHED = "c_demolished", *UNIT_RESOURCE_COLLECTED = "c_res_collected",
        *CITY_RESOURCE_ENABLED = "city_r_enabled", *RESOURCE_DROPPED_BELOW_THRESHOLD = "r_below_threshold",
        *RESOURCE_ROSE_ABOVE_THRESHOLD = "r_above_threshold", *RESOURCE_PENALTY = "r_penalty_applied",
        *UNIT_ZOMBIE_SPAWNED = "z_zombie_spawned", *UNIT_ZOMBIE_KILLED = "z_zombie_killed",
        *RESEARCH_STARTED = "r_started", *RESEARCH_COMPLETE = "r_complete";

    explicit CityEvent(std::string_view eventName, std::int64_t time = 0) : eventName(eventName), currentTime(time) {}

    // Nobody else hears of it.
    void consume() { _consumed = true; }
    bool isConsumed() const { return _consumed; }

    // An ArgumentError when the name isn't there or goes with another class.
    static void validateEventType(std::string_view eventName, const Class& given);

    std::string eventName;
    std::int64_t currentTime;

private:
    bool _consumed = false;
};

enum class AttempHireResults : std::int32_t { OK, REACHED_POPULATION_MAX, EVENT_IN_PROGRESS, INVALID, UNPOWERED };

class CityHireEvent : public CityEvent {
public:
    static constexpr Class kClass{"CityHireEvent", &CityEvent::kClass};
    CityHireEvent(std::string_view name, AttempHireResults result) : CityEvent(name), result(result) {}
    AttempHireResults result;
};

class CityMetaEvent : public CityEvent {
public:
    static constexpr Class kClass{"CityMetaEvent", &CityEvent::kClass};
    CityMetaEvent(std::string_view name, std::int64_t score, std::int64_t delta)
        : CityEvent(name), score(score), delta(delta) {}
    std::int64_t score, delta;
};

class CityBlockEvent : public CityEvent {
public:
    static constexpr Class kClass{"CityBlockEvent", &CityEvent::kClass};
    CityBlockEvent(std::string_view name, CityBlockMode mode, std::int64_t endTime)
        : CityEvent(name), mode(mode), endTime(endTime) {}
    CityBlockMode mode;
    std::int64_t endTime;
};

class VillagerEvent : public CityEvent {
public:
    static constexpr Class kClass{"VillagerEvent", &CityEvent::kClass};
    VillagerEvent(std::string_view name, VillagerPtr villager) : CityEvent(name), villager(std::move(villager)) {}
    VillagerPtr villager;
};

class VillagerAssignEvent : public CityEvent {
public:
    static constexpr Class kClass{"VillagerAssignEvent", &CityEvent::kClass};
    VillagerAssignEvent(std::string_view name, VillagerPtr villager, CityUnitPtr unit)
        : CityEvent(name), villager(std::move(villager)), unit(std::move(unit)) {}
    VillagerPtr villager;
    CityUnitPtr unit;
};

// unit1 is where villager1 was before.
class VillagerSwapEvent : public CityEvent {
public:
    static constexpr Class kClass{"VillagerSwapEvent", &CityEvent::kClass};
    VillagerSwapEvent(std::string_view name, VillagerPtr villager1, VillagerPtr villager2, CityUnitPtr unit1,
                      CityUnitPtr unit2)
        : CityEvent(name), villager1(std::move(villager1)), villager2(std::move(villager2)), unit1(std::move(unit1)),
          unit2(std::move(unit2)) {}
    VillagerPtr villager1, villager2;
    CityUnitPtr unit1, unit2;
};

class VillagerActivityEvent : public CityEvent {
public:
    static constexpr Class kClass{"VillagerActivityEvent", &CityEvent::kClass};
    VillagerActivityEvent(std::string_view name, VillagerPtr villager, ActivityPtr activity)
        : CityEvent(name), villager(std::move(villager)), activity(std::move(activity)) {}
    VillagerPtr villager;
    ActivityPtr activity;
};

class VillagerEquipEvent : public CityEvent {
public:
    static constexpr Class kClass{"VillagerEquipEvent", &CityEvent::kClass};
    VillagerEquipEvent(std::string_view name, VillagerPtr villager, Villager::ItemRef equipped,
                       Villager::ItemRef replaced)
        : CityEvent(name), villager(std::move(villager)), equipped(std::move(equipped)), replaced(std::move(replaced)) {
    }
    VillagerPtr villager;
    Villager::ItemRef equipped, replaced;
};

class CityUnitEvent : public CityEvent {
public:
    static constexpr Class kClass{"CityUnitEvent", &CityEvent::kClass};
    explicit CityUnitEvent(std::string_view name, CityUnitPtr unit, std::int64_t time = 0)
        : CityEvent(name, time), unit(std::move(unit)) {}
    CityUnitPtr unit;
};

class ZombieUnitEvent : public CityEvent {
public:
    static constexpr Class kClass{"ZombieUnitEvent", &CityEvent::kClass};
    explicit ZombieUnitEvent(std::string_view name, DynamicUnit* unit, std::int64_t time = 0)
        : CityEvent(name, time), unit(unit) {}
    DynamicUnit* unit;
};

class CityResourceEvent : public CityEvent {
public:
    static constexpr Class kClass{"CityResourceEvent", &CityEvent::kClass};
    CityResourceEvent(std::string_view name, std::string resourceType)
        : CityEvent(name), resourceType(std::move(resourceType)) {}
    std::string resourceType;
};

class ResourceThresholdEvent : public CityEvent {
public:
    static constexpr Class kClass{"ResourceThresholdEvent", &CityEvent::kClass};
    ResourceThresholdEvent(std::string_view name, std::string resourceType, std::int64_t resourceValue,
                           std::int64_t time = 0)
        : CityEvent(name, time), resourceType(std::move(resourceType)), resourceValue(resourceValue) {}
    std::string resourceType;
    std::int64_t resourceValue;
};

class ResourcePenaltyEvent : public CityEvent {
public:
    static constexpr Class kClass{"ResourcePenaltyEvent", &CityEvent::kClass};
    ResourcePenaltyEvent(std::string_view name, std::string resourceType, SGuid unitGUID, std::int64_t time = 0)
        : CityEvent(name, time), resourceType(std::move(resourceType)), unitGUID(std::move(unitGUID)) {}
    std::string resourceType;
    SGuid unitGUID; // the building without power, or the villager who suffers
};

class CityResourceCollectedEvent : public CityEvent {
public:
    static constexpr Class kClass{"CityResourceCollectedEvent", &CityEvent::kClass};
    CityResourceCollectedEvent(std::string_view name, VillagerPtr villager, CityUnitPtr unit, SGuid unitGUID,
                               std::string resourceType, std::int64_t resourceAmount, std::int32_t moraleBonus,
                               std::int64_t time = 0)
        : CityEvent(name, time), resourceType(std::move(resourceType)), resourceAmount(resourceAmount),
          moraleBonus(moraleBonus), villager(std::move(villager)), unit(std::move(unit)),
          unitGUID(std::move(unitGUID)) {}
    CityResourceCollectedEvent(std::string_view name, Vec2 screenPos, std::string resourceType,
                               std::int64_t resourceAmount, std::int32_t moraleBonus, std::int64_t time = 0)
        : CityEvent(name, time), resourceType(std::move(resourceType)), resourceAmount(resourceAmount),
          moraleBonus(moraleBonus), screenPos(screenPos) {}
    std::string resourceType; // or a currency
    std::int64_t resourceAmount;
    std::int32_t moraleBonus; // percent
    VillagerPtr villager;     // who brought it, or
    CityUnitPtr unit;         // where it was made, or
    SGuid unitGUID;
    Vec2 screenPos; // the place on the screen
};

class ResearchEvent : public CityEvent {
public:
    static constexpr Class kClass{"ResearchEvent", &CityEvent::kClass};
    ResearchEvent(std::string_view name, const ResearchDef& research) : CityEvent(name), research(&research) {}
    const ResearchDef* research;
};

// ---- of the activities

class ActivityEvent : public CityEvent {
public:
    static constexpr Class kClass{"ActivityEvent", &CityEvent::kClass};
    ActivityEvent(std::string_view name, ActivityPtr activity) : CityEvent(name), activity(std::move(activity)) {}
    ActivityPtr activity;
};

class ZombieActivityEvent : public ActivityEvent {
public:
    static constexpr Class kClass{"ZombieActivityEvent", &ActivityEvent::kClass};
    ZombieActivityEvent(std::string_view name, ActivityPtr activity, std::int32_t zombieIndex, bool tutorial)
        : ActivityEvent(name, std::move(activity)), zombieIndex(zombieIndex), tutorial(tutorial) {}
    std::int32_t zombieIndex;
    bool tutorial;
};

class ReliefActivityEvent : public CityEvent {
public:
    static constexpr Class kClass{"ReliefActivityEvent", &CityEvent::kClass};
    ReliefActivityEvent(std::string_view name, ActivityPtr activity, std::shared_ptr<ReliefEvent> reliefEvent)
        : CityEvent(name), activity(std::move(activity)), reliefEvent(std::move(reliefEvent)) {}
    ActivityPtr activity;
    std::shared_ptr<ReliefEvent> reliefEvent;
};

class DefendActivityEvent : public CityEvent {
public:
    static constexpr Class kClass{"DefendActivityEvent", &CityEvent::kClass};
    DefendActivityEvent(std::string_view name, ActivityPtr activity, const DefendEventDef* defendEvent)
        : CityEvent(name), activity(std::move(activity)), defendEvent(defendEvent) {}
    ActivityPtr activity;
    const DefendEventDef* defendEvent; // null for one that the data don't have
};

class ActivityRewardEvent : public CityEvent {
public:
    static constexpr Class kClass{"ActivityRewardEvent", &CityEvent::kClass};
    ActivityRewardEvent(std::string_view name, ActivityPtr activity, RewardSummary reward)
        : CityEvent(name), activity(std::move(activity)), reward(std::move(reward)) {}
    ActivityPtr activity;
    RewardSummary reward;
};

} // namespace ZOL
