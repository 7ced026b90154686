// What the villagers' screens ask of the city's screen, which opens them, and of the player's inventory.
#pragma once

#include "city/activities/VillagerTasks.h"
#include "core/Joint.h"
#include "defs/RewardSet.h"

#include <string>

namespace ZOL {

class BaseScreen;
class City;

namespace VillagerLinks {

// The player has confirmed a task. The city's screen starts it, or says over the building why it can't be.
inline Joint<void(const std::shared_ptr<HealVillagerActivity>& activity, const VillagerPtr& villager)> onHealConfirm{
    "VillagerLinks.onHealConfirm"};
inline Joint<void(const std::shared_ptr<TrainingActivity>& activity, const VillagerPtr& villager)> onTrainConfirm{
    "VillagerLinks.onTrainConfirm"};
inline Joint<void(const std::shared_ptr<RecyclingActivity>& activity, const VillagerPtr& villager,
                  const std::string& recyclingType)>
    onRecyclingConfirm{"VillagerLinks.onRecyclingConfirm"};

// Something was brought home: the stores may be full now.
inline Joint<void()> flagInventoryFullCheck{"VillagerLinks.flagInventoryFullCheck"};
// All that a trip has brought, things above all.
inline Joint<void(const RewardSummary& rewards)> showRewards{"VillagerLinks.showRewards"};
// From the finger to its bar.
inline Joint<void(const std::string& currency, std::int64_t amount)> spawnCollectionIcon{
    "VillagerLinks.spawnCollectionIcon"};

// ---- screens of the player's things
using UseItem = std::function<void(const Villager::ItemRef& item)>;
// He chooses what the villager shall wear in that slot.
inline Joint<void(BaseScreen& parent, City& city, const VillagerPtr& villager, int slot, const UseItem& equip)>
    chooseGear{"VillagerLinks.chooseGear"};

} // namespace VillagerLinks
} // namespace ZOL
