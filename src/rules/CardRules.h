// What it takes to get a card and to make it better. Client and server plan each step by these rules and then take it,
// each in its own records.
#pragma once

#include "core/ASMap.h"
#include "defs/CostSet.h"
#include "defs/UnitClassIdentifier.h"

#include <string>
#include <string_view>

namespace ZOLCore {
class UnitDefs;
}

namespace ZOL {

struct CardComponentData {
    std::int32_t level = 0;
};

// How far a player has come with a card.
struct CardProgress {
    static CardProgress read(const ASObject& record); // as the server keeps it
    void write(ASObject& record) const;

    std::int64_t xp = 0;
    std::int32_t evo = 0, rarity = 0;
    ASMap<std::string, CardComponentData> components;
};

struct CardStep {
    bool isAllowed = false;
    std::string refusal; // why not, where there is something to say

    CostSet cost;
    std::int64_t vehicleXP = 0; // for the battle vehicle
    CardProgress after;
};

// The card as it plays: its level follows from its experience.
ZOLCore::UnitClassIdentifier variantOf(const ZOLCore::UnitDefs& units, const std::string& type,
                                       const CardProgress& card);
// Whether a card is as far as another one of its type in everything.
bool isAtLeast(const ZOLCore::UnitClassIdentifier& card, const ZOLCore::UnitClassIdentifier& other);

// `card` is null for one that the player lacks.
namespace CardRules {

CardStep purchase(const ZOLCore::UnitDefs& units, const std::string& type, const CardProgress* card);
CardStep rankUp(const ZOLCore::UnitDefs& units, const std::string& type, const CardProgress* card);
CardStep promote(const ZOLCore::UnitDefs& units, const std::string& type, const CardProgress* card);
CardStep levelUpComponent(const ZOLCore::UnitDefs& units, const std::string& type, const CardProgress* card,
                          const std::string& component);

// In a new evolution the card stands where the last level of the former one began.
void clampXP(const ZOLCore::UnitDefs& units, std::string_view type, std::int32_t formerEvolution, CardProgress& card);

} // namespace CardRules

} // namespace ZOL
