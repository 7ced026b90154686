/*
 * Gives a card a level together with the evolution that goes with it, and adds up the vehicle
 * experience that the cards of a deck stand for.
 */
#include "rules/CardLevels.h"

#include "defs/UnitDefs.h"
#include "rules/Rewards.h"

#include <algorithm>

namespace ZOL {

void setCardLevel(const ZOLCore::UnitDefs& units, ZOLCore::UnitClassIdentifier& card, std::int32_t level) {
    const auto* levels = units.getUnitLevels(card.baseType.view());
    // Levels count from 0, so 10 of them end at 9. For a type without levels the number is taken
    // as it is.
    if (levels && !levels->empty()) level = std::clamp(level, 0, static_cast<std::int32_t>(levels->size()) - 1);
    const auto* evolutions = units.getUnitEvolutions(card.baseType);
    card.level = level;
    card.evolution = 0;
    // Climbs to the first evolution that allows the level, or the last one: with maxLevel 5, 10
    // and 15, level 7 gives evolution 1, and level 5 still gives 0.
    while (evolutions && card.evolution + 1 < static_cast<std::int32_t>(evolutions->size()) &&
           (*evolutions)[static_cast<std::size_t>(card.evolution)].maxLevel < level)
        card.evolution++;
}

std::int64_t vehicleXPOf(const ZOLCore::UnitDefs& units, const std::vector<ZOLCore::UnitClassIdentifier>& deck) {
    std::int64_t sum = 0;
    for (const ZOLCore::UnitClassIdentifier& card : deck) {
        sum += vehicleXPOfLevels(units, card.baseType, 0, card.level);
        const auto* evolutions = units.getUnitEvolutions(card.baseType);
        for (std::int32_t i = 1; evolutions && i <= card.evolution; ++i)
            sum += (*evolutions)[static_cast<std::size_t>(i)].vehicleXP;
    }
    return sum;
}

} // namespace ZOL
