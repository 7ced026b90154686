// What a card's page says about it: rows of a name, a value and an icon. Which ones is up to the game data. How strong
// cards are is in player/CardStatManager.h.
#pragma once

#include "defs/CardDef.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL::CardStatManager {

using ZOLCore::CardDef;
using ZOLCore::UnitClassIdentifier;

struct CardStat {
    std::string name, value; // as the player reads them
    std::string icon;        // a symbol
    Value rawVal;
    bool isNumber = false; // a bare one: no word, and no unit behind it
};

std::vector<CardStat> getStats(const UnitClassIdentifier& id);
// The same; made once for each definition, so that lists may ask in every frame. Valid until the next call.
const std::vector<CardStat>& getStats(const ZOLCore::CardDefRef& card);

// One row. The variant must have a definition, and what the row is about.
CardStat health(const UnitClassIdentifier& id);
CardStat damage(const UnitClassIdentifier& id);
CardStat targets(const UnitClassIdentifier& id);
CardStat range(const UnitClassIdentifier& id);
CardStat speed(const UnitClassIdentifier& id);
CardStat deployStun(const UnitClassIdentifier& id);
CardStat lifetime(const UnitClassIdentifier& id);
CardStat buildingDamage(const UnitClassIdentifier& id);
CardStat duration(const UnitClassIdentifier& id);
CardStat radius(const UnitClassIdentifier& id);
CardStat shield(const UnitClassIdentifier& id);
CardStat stunChance(const UnitClassIdentifier& id);
CardStat critChance(const UnitClassIdentifier& id);
CardStat chargeBonus(const UnitClassIdentifier& id);
CardStat affectAttack(const UnitClassIdentifier& id);
CardStat vehicleDamage(const UnitClassIdentifier& id);
CardStat dps(const UnitClassIdentifier& id);
CardStat critBonus(const UnitClassIdentifier& id);
CardStat hitSpeed(const UnitClassIdentifier& id);
CardStat level(const CardDef& card);
CardStat reactivationCharges(const CardDef& card);

std::string getTypeLocale(const CardDef& card);                             // its role, or its two kinds
std::string getComponentStatIconName(std::string_view statID);              // empty: it has none
std::vector<std::string> getExcludedStatsList(const ASArray* classiyTypes); // what these kinds don't show

} // namespace ZOL::CardStatManager
