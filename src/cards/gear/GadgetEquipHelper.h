// What an item is made of, and of what that is made, down to the raw materials; and where each of these is found.
#pragma once

#include "cards/gear/GadgetEquipScreen.h"
#include "cards/gear/ItemSources.h"

namespace ZOL::GadgetEquipHelper {

// Null for an item that there isn't.
std::unique_ptr<GadgetEquipScreen::PartsNeededData> getPanelData(ItemSources::Flavour flavour,
                                                                 const std::string& itemID, std::int64_t itemCost);

} // namespace ZOL::GadgetEquipHelper
