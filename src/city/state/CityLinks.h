// What the city asks of others: of layers above it, and of quests, which aren't there yet.
#pragma once

#include "city/state/Villager.h"
#include "core/Joint.h"

namespace ZOL {

class City;

namespace CityLinks {

inline Joint<void(const std::string& sound)> playSound{"CityLinks.playSound"};
// A reminder's time has changed: NotificationManager::LocalNotificationId.
inline Joint<void(int id)> rescheduleReminder{"CityLinks.rescheduleReminder"};
// The hired one's figure walks in through the gate.
inline Joint<void(City* city, const VillagerPtr& villager, const SGuid& gateUnit)> enterCity{"CityLinks.enterCity"};

inline Joint<bool(const std::string& questID)> hasCompletedQuest{"CityLinks.hasCompletedQuest"};
inline Joint<int()> unfinishedCityQuests{"CityLinks.unfinishedCityQuests"};
inline Joint<int()> collectableCityQuests{"CityLinks.collectableCityQuests"}; // done, and not collected yet
inline Joint<void(const std::string& stat)> questProgress{"CityLinks.questProgress"};
inline Joint<void(const ArrayRef& quests)> updateQuests{"CityLinks.updateQuests"};

// For what may be locked until one quest, and from another one on. Empty: none.
inline bool isUnlocked(const std::string& unlockQuest, const std::string& lockQuest) {
    return (unlockQuest.empty() || hasCompletedQuest(unlockQuest)) &&
           (lockQuest.empty() || !hasCompletedQuest(lockQuest));
}

} // namespace CityLinks
} // namespace ZOL
