// What of the shooter's gear deserves the player's attention: what can be made better, and what can be unlocked.
#pragma once

#include "shooter/loadout/GearItem.h"

namespace ZOL::GearRules {

enum class HeaderTab { LongRange = 0, ShortRange = 1, Armor = 2, Count = 3 };
const EnumTable& enumOf(HeaderTab);

bool _doesWeaponMatchTab(const ShooterWeaponsDef* weaponDef, HeaderTab tab);

// It can evolve, be promoted, or get a better component. Currencies don't count.
bool getCanUpgrade(const GearData* data);

// Parts that the player has, of those that unlock it. More of one make up for fewer of another.
struct UnlockProgress {
    std::int64_t count = 0, total = 0;
    bool isReached() const { return count >= total; }
};
UnlockProgress getUnlockProgress(const GearItem& item);
bool getCanUnlock(const GearItem& item); // never what needs no parts

bool hasCtaCard(HeaderTab tab);
bool hasCtaCard(); // on any tab

} // namespace ZOL::GearRules
