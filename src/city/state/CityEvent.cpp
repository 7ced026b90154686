#include "city/state/CityEvent.h"

#include "core/Errors.h"

#include <map>

namespace ZOL {

using EventClasses = std::map<std::string_view, const CityEvent::Class*>;

static const EventClasses& eventTypeMap() {
    static const EventClasses classes = {{CityEvent::CITY_CATCHUP_STARTED, &CityEvent::kClass},
                                         {CityEvent::CITY_CATCHUP_COMPLETE, &CityEvent::kClass},
                                         {CityEvent::CITY_MORALE_CHANGE, &CityEvent::kClass},
                                         {CityEvent::CITY_RUBBLE_CLEARED, &CityEvent::kClass},
                                         {CityEvent::CITY_HIRE_FAIL, &CityHireEvent::kClass},
                                         {CityEvent::META_SCORE_CHANGED, &CityMetaEvent::kClass},
                                         {CityEvent::BLOCK_MODE_STARTED, &CityBlockEvent::kClass},
                                         {CityEvent::BLOCK_MODE_ENDED, &CityBlockEvent::kClass},
                                         {CityEvent::VILLAGER_HIRED, &VillagerEvent::kClass},
                                         {CityEvent::VILLAGER_REJECTED, &VillagerEvent::kClass},
                                         {CityEvent::VILLAGER_DISMISSED, &VillagerEvent::kClass},
                                         {CityEvent::VILLAGER_PRE_LEVEL_UP, &VillagerEvent::kClass},
                                         {CityEvent::VILLAGER_LEVEL_UP, &VillagerEvent::kClass},
                                         {CityEvent::VILLAGER_DEAD, &VillagerEvent::kClass},
                                         {CityEvent::VILLAGER_REMOVED, &VillagerEvent::kClass},
                                         {CityEvent::VILLAGER_REVIVED, &VillagerEvent::kClass},
                                         {CityEvent::VILLAGER_REWARDED, &VillagerEvent::kClass},
                                         {CityEvent::VILLAGER_PRE_ASSIGN, &VillagerAssignEvent::kClass},
                                         {CityEvent::VILLAGER_ASSIGN, &VillagerAssignEvent::kClass},
                                         {CityEvent::VILLAGER_PRE_UNASSIGN, &VillagerAssignEvent::kClass},
                                         {CityEvent::VILLAGER_UNASSIGN, &VillagerAssignEvent::kClass},
                                         {CityEvent::VILLAGER_PRE_SWAP, &VillagerSwapEvent::kClass},
                                         {CityEvent::VILLAGER_SWAP, &VillagerSwapEvent::kClass},
                                         {CityEvent::SCAVENGE_STARTED, &VillagerActivityEvent::kClass},
                                         {CityEvent::SCAVENGE_READY_TO_COLLECT, &VillagerActivityEvent::kClass},
                                         {CityEvent::SCAVENGE_COLLECTED, &VillagerActivityEvent::kClass},
                                         {CityEvent::CLINIC_HEALED, &VillagerActivityEvent::kClass},
                                         {CityEvent::CLINIC_COLLECT_READY, &VillagerActivityEvent::kClass},
                                         {CityEvent::TRAINING_COMPLETE, &VillagerActivityEvent::kClass},
                                         {CityEvent::RECYCLING_COLLECTED, &VillagerActivityEvent::kClass},
                                         {CityEvent::VILLAGER_PRE_EQUIP_ITEM, &VillagerEquipEvent::kClass},
                                         {CityEvent::VILLAGER_EQUIP_ITEM, &VillagerEquipEvent::kClass},
                                         {CityEvent::ACTIVITY_ADDED, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_REMOVED, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_UPDATED, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_FINISHED, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_TASK_COMPLETE, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_TASK_STARTED, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_COLLECTED, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_RUSH_STARTED, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_RUSH_SUCCESS, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_RUSH_FAIL, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_ZOMBIE_SPAWNED, &ZombieActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_ZOMBIE_KILLED, &ZombieActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_ZOMBIE_TUT_BEGIN, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_ZOMBIE_TUT_END, &ActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_RELIEF_START, &ReliefActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_RELIEF_END, &ReliefActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_REWARD_RELIEF, &ActivityRewardEvent::kClass},
                                         {CityEvent::ACTIVITY_DEFEND_TRIGGER_COUNTDOWN, &DefendActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_DEFEND_LAST_CHANCE, &DefendActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_DEFEND_OUTCOME_BEGIN, &DefendActivityEvent::kClass},
                                         {CityEvent::ACTIVITY_DEFEND_OUTCOME_END, &DefendActivityEvent::kClass},
                                         {CityEvent::UNIT_UPGRADED, &CityUnitEvent::kClass},
                                         {CityEvent::UNIT_UPGRADE_STARTED, &CityUnitEvent::kClass},
                                         {CityEvent::UNIT_BUILD_STARTED, &CityUnitEvent::kClass},
                                         {CityEvent::UNIT_BUILD_COMPLETE, &CityUnitEvent::kClass},
                                         {CityEvent::UNIT_REMOVED, &CityUnitEvent::kClass},
                                         {CityEvent::UNIT_DEMOLISHED, &CityUnitEvent::kClass},
                                         {CityEvent::UNIT_RESOURCE_COLLECTED, &CityResourceCollectedEvent::kClass},
                                         {CityEvent::CITY_RESOURCE_ENABLED, &CityResourceEvent::kClass},
                                         {CityEvent::RESOURCE_DROPPED_BELOW_THRESHOLD, &ResourceThresholdEvent::kClass},
                                         {CityEvent::RESOURCE_ROSE_ABOVE_THRESHOLD, &ResourceThresholdEvent::kClass},
                                         {CityEvent::RESOURCE_PENALTY, &ResourcePenaltyEvent::kClass},
                                         {CityEvent::UNIT_ZOMBIE_SPAWNED, &ZombieUnitEvent::kClass},
                                         {CityEvent::UNIT_ZOMBIE_KILLED, &ZombieUnitEvent::kClass},
                                         {CityEvent::RESEARCH_STARTED, &ResearchEvent::kClass},
                                         {CityEvent::RESEARCH_COMPLETE, &ResearchEvent::kClass}};
    return classes;
}

void CityEvent::validateEventType(std::string_view eventName, const Class& given) {
    const auto found = eventTypeMap().find(eventName);
    if (found == eventTypeMap().end()) throw ArgumentError("Missing event type mapping for: " + std::string(eventName));
    for (const Class* type = &given; type; type = type->base)
        if (type == found->second) return;
    throw ArgumentError("Invalid event class for: " + std::string(eventName) + " - expected " + found->second->name +
                        " got " + given.name);
}

} // namespace ZOL
