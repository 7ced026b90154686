// What the villagers' screens ask of the city's screen, which opens them, and of the player's inventory.
#pragma once

#include "city/state/Villager.h"
#include "core/Joint.h"
#include "defs/RewardSet.h"
#include "ui/BaseScreen.h"

#include <string>

namespace ZOL {

class City;

namespace VillagerLinks {

// CityScreen::askForTask.
inline Joint<ScreenPtr(const SGuid& building, const VillagerPtr& villager,
                       const std::function<void(const std::string& reason)>& refuse, std::function<void()> onYes)>
    askForTask{"VillagerLinks.askForTask"};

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
