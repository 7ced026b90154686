// How strong cards and decks are, and where a card stands on its way. What its page shows of it is in
// ui/CardStatRows.h.
#pragma once

#include "defs/CardDef.h"
#include "defs/UnitDefs.h"

#include <span>
#include <string>
#include <string_view>

namespace ZOLCore {
class BattleCampaignDef;
}

namespace ZOL {

class CardData;

namespace CardStatManager {

using ZOLCore::CardDef;
using ZOLCore::CardDefRef;
using ZOLCore::UnitClassIdentifier;

// ---- ratings: whole numbers
float getCardRating(const CardDef& card, std::int32_t level, std::int32_t evolution, std::int32_t rarity,
                    bool applyRarityBoost);
float getCardRating(const CardDef& card, bool applyRarityBoost); // of this variant
float getDeckRating(std::span<const CardDefRef> deck);
float getDeckRating(std::span<const UnitClassIdentifier> deck);
float getCampaignAIDeckPower(const ZOLCore::BattleCampaignDef& campaign); // of the opponent's deck
// A card of that deck as the mission's battle has it.
UnitClassIdentifier opponentsCard(const UnitClassIdentifier& id, const ZOLCore::BattleCampaignDef& campaign);

// ---- the player's own card of the type; −1: he hasn't got it, or there is no such row
std::int32_t getCardLevel(const CardDef& card);
std::int64_t getCardMaxLevel(const CardDef& card);
std::int64_t getCardMaxLevel(const CardData& card);
std::int64_t getEvoClampedXP(const CardData& card); // as far as its evolution goes
std::int64_t xpProgressNextLevel(const CardDef& card);
std::int64_t xpTotalNextLevel(const CardDef& card);
std::int64_t softCurrencyNextRarity(const CardDef& card);
std::int64_t softCurrencyNextEvolution(const CardDef& card);

// ---- what comes next; of a card that he hasn't got, the first row. Null: nothing.
const ZOLCore::UnitClassLevelDef* nextLevel(std::string_view baseType);
const ZOLCore::UnitClassLevelDef* prevLevel(std::string_view baseType);
const ZOLCore::UnitClassEvolutionDef* nextEvolution(std::string_view baseType);
const ZOLCore::UnitClassRarityDef* nextRarity(std::string_view baseType);
CardDefRef nextCardLevel(const CardDef& card);
CardDefRef nextCardEvolution(const CardDef& card);
CardDefRef nextCardComponent(const CardDef& card, std::string_view componentName, std::int32_t level);
CardDefRef nextCardComponent(std::string_view baseType, std::string_view componentName, std::int32_t level);

// ---- of a card that he hasn't got yet
float unlockProgressNormalised(const CardDef* card); // the share of the items; above 1 when there are too many
bool getCardSummonEvolution(std::string_view cardType, std::int32_t& summonEvolution); // false: 0

} // namespace CardStatManager
} // namespace ZOL
