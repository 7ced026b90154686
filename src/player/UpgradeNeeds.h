// What parts and tags are for: which weapon, armor or card needs the fewest of them for its next step.
#pragma once

#include "defs/InventoryDefs.h"

#include <string>

namespace ZOL {

struct UpgradeNeed {
    bool isFound = false;     // something is made of it at all
    std::int64_t current = 0; // that the player has
    std::int64_t target = 0;  // for the next step; 0: nothing needs it now
    bool isLocked = false;    // the player doesn't have the thing yet
    std::string name;         // its text's key; of a card its type
};

UpgradeNeed GetWeaponsUpgradeRequiredAmountByParts(const ItemDef& part);
UpgradeNeed GetArmorUpgradeRequiredAmountByParts(const ItemDef& part);
UpgradeNeed getUnitEvoRequiredAmountByDNA(const ItemDef& dna);

// By the item's type; not found for what is no such material.
UpgradeNeed upgradeNeedOf(const ItemDef& item);

} // namespace ZOL
