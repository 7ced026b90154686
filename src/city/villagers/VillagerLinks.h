// What the villagers' screens ask of the city's screen, which opens them.
#pragma once

#include "city/activities/VillagerTasks.h"
#include "core/Joint.h"
#include "defs/CurrencySet.h"

#include <string>

namespace ZOL {

class BuildingUnit;

namespace VillagerLinks {

// The player has confirmed a task. The city's screen starts it, or says over the building why it can't be.
inline Joint<void(const std::shared_ptr<HealVillagerActivity>& activity, const VillagerPtr& villager)> onHealConfirm{
    "VillagerLinks.onHealConfirm"};
inline Joint<void(const std::shared_ptr<TrainingActivity>& activity, const VillagerPtr& villager, BuildingUnit& unit)>
    onTrainConfirm{"VillagerLinks.onTrainConfirm"};
inline Joint<void(const std::shared_ptr<RecyclingActivity>& activity, const VillagerPtr& villager,
                  const std::string& recyclingType)>
    onRecyclingConfirm{"VillagerLinks.onRecyclingConfirm"};

// Something was brought home: the stores may be full now.
inline Joint<void()> flagInventoryFullCheck{"VillagerLinks.flagInventoryFullCheck"};
// From the finger to its bar.
inline Joint<void(const std::string& currency, std::int64_t amount)> spawnCollectionIcon{
    "VillagerLinks.spawnCollectionIcon"};

} // namespace VillagerLinks
} // namespace ZOL
