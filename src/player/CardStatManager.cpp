/*
 * Answers questions about a card's strength, its progress and its next step, without changing the
 * player's data. Some functions go by the definition they are given, others take only its type and
 * look up the player's own card, so the two can differ for the same argument. For numbers, −1
 * mostly stands for no card or no row, and for definitions null does. Opponents' cards get their
 * level, evolution and rarity from the campaign before they are rated.
 */
#include "player/CardStatManager.h"

#include "core/Log.h"
#include "core/Round.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/CardDefs.h"
#include "defs/DataDefs.h"
#include "player/BattleCards.h"
#include "player/Inventory.h"
#include "player/UserManager.h"

#include <algorithm>
#include <cmath>

namespace ZOL::CardStatManager {

namespace {

// Needs a user who is logged in; null when he doesn't have the card.
std::shared_ptr<CardData> owned(std::string_view type) { return UserManager::user->battleCards->getUserCardData(type); }
std::shared_ptr<CardData> owned(const CardDef& card) { return owned(card.id.baseType.view()); }

// Null when there is no definition for the identifier. The data set is held in a local so that it
// lives through the call.
CardDefRef variant(const UnitClassIdentifier& id) {
    const ZOLCore::DataSetRef data = DataDefs::data();
    return data->unitDefs->getCardDef(id, *data);
}

} // namespace

// ---- ratings

float getCardRating(const CardDef& card, std::int32_t level, std::int32_t evolution, std::int32_t rarity,
                    bool applyRarityBoost) {
    // Level, evolution and rarity each add a share of the base rating, while the boost and the
    // components add fixed amounts. Base 100, level 3 at 0.1, evolution 1 at 0.2 and rarity 2 at
    // 0.05 make 160; a boost of 15 adds 30, and component levels totalling 3 at 4 each add 12, so
    // 202. Component levels are those of the card, even when the other three are passed in.
    float rating = static_cast<float>(card.rating);
    rating += static_cast<float>(level) * static_cast<float>(card.ratingLevelMutli * card.rating);
    rating += static_cast<float>(evolution) * static_cast<float>(card.ratingEvoMulti * card.rating);
    rating += static_cast<float>(rarity) * static_cast<float>(card.ratingRarityMulti * card.rating);
    if (applyRarityBoost) rating += static_cast<float>(rarity) * static_cast<float>(card.ratingRarityBoost);
    if (card.id.components)
        for (const auto& [id, componentLevel] : *card.id.components)
            rating += static_cast<float>(card.ratingPerComponent) * static_cast<float>(componentLevel);
    return static_cast<float>(std::round(static_cast<double>(rating)));
}

float getCardRating(const CardDef& card, bool applyRarityBoost) {
    return getCardRating(card, card.id.level, card.id.evolution, card.id.rarity, applyRarityBoost);
}

float getDeckRating(std::span<const CardDefRef> deck) {
    float sum = 0;
    // Each entry must have a definition; the overload for identifiers skips those without one.
    for (const CardDefRef& card : deck) sum += getCardRating(*card, false);
    return sum;
}

float getDeckRating(std::span<const UnitClassIdentifier> deck) {
    float sum = 0;
    for (const UnitClassIdentifier& id : deck) {
        if (const CardDefRef card = variant(id))
            sum += getCardRating(*card, false);
        else
            Log::Error("Could not get Card Rating for " + id.baseType.str() + " -- Skipping...");
    }
    return sum;
}

// ---- the player's own card

std::int32_t getCardLevel(const CardDef& card) {
    // The level is that of the player's own card, not the one in the definition.
    const auto own = owned(card);
    return own ? own->level() : -1;
}

// The level of an opponent's card: by an entry for all types, or else by the last one that names its own.
static std::int32_t findOpponentLevel(const std::string& baseType, const ASArray* opLevels) {
    const auto* rows = DataDefs::units().getUnitLevels(baseType);
    if (!rows || rows->empty() || !opLevels) return 0;
    std::int32_t level = 0;
    for (const Value& entry : *opLevels) {
        if (!entry.isObject()) continue;
        // Without a maximum the range is the minimum alone.
        const std::int32_t min = entry.object()->getInteger("min", 1), max = entry.object()->getInteger("max", min);
        const Value& types = entry.object()->get("types");
        if (types.isArray() && std::ranges::find(*types.array(), Value(baseType)) == types.array()->end()) continue;
        // The middle, rounded down: 3 to 6 gives 4.
        level = min + (max - min) / 2;
        // An entry without a list of types holds for all and ends the search, so it overrides
        // named entries before it and hides those after it.
        if (!types.isArray()) break;
    }
    // Levels count from 0, so with ten rows the highest is 9.
    return std::clamp(level, 0, static_cast<std::int32_t>(rows->size()) - 1);
}

UnitClassIdentifier opponentsCard(const UnitClassIdentifier& id, const ZOLCore::BattleCampaignDef& campaign) {
    const ZOLCore::UnitDefs& units = DataDefs::units();
    UnitClassIdentifier card = id;
    // The level has to be set first, since the evolution is looked up by it. Components stay as
    // they were.
    card.level = findOpponentLevel(id.baseType.str(), campaign.opLevels.get());
    card.evolution = units.getOpponentEvolution(id.baseType.view(), card.level);
    card.rarity = units.getOpponentRarity(id.baseType.view(), campaign.opRarity);
    return card;
}

float getCampaignAIDeckPower(const ZOLCore::BattleCampaignDef& campaign) {
    const ZOLCore::DataSetRef data = DataDefs::data();
    const auto scenario = data->battleDefs->getBattleScenario(campaign.scenario.view());
    if (!scenario) return 0;
    auto power = static_cast<float>(campaign.powerCost);
    const auto deck = data->cardDefs->cardDeckDefsMap[scenario->aiDeck.view()];
    // A cost of 0 or more is used as it stands. A negative one is the starting value of the sum:
    // −50 with cards of 120 and 200 gives 270. Without a deck it ends as 0.
    if (campaign.powerCost >= 0 || !deck) return std::max(0.0f, power);
    for (const UnitClassIdentifier& id : deck->cardsList) {
        const CardDefRef card = variant(id);
        if (!card) continue;
        // The definition found by the deck's own identifier supplies the base figures and
        // components; the campaign's level, evolution and rarity are put in their place for the
        // rating, here with the rarity boost.
        const UnitClassIdentifier shown = opponentsCard(id, campaign);
        power += getCardRating(*card, shown.level, shown.evolution, shown.rarity, true);
    }
    return std::max(0.0f, power);
}

std::int64_t getCardMaxLevel(const CardDef& card) {
    const auto own = owned(card);
    return own ? getCardMaxLevel(*own) : -1;
}

std::int64_t getCardMaxLevel(const CardData& card) {
    // The limit follows from the evolution, so it moves when the card is ranked up.
    const auto* evolution = DataDefs::units().getUnitEvolutionDef(card.type.view(), card.evo());
    return evolution ? evolution->maxLevel : -1;
}

std::int64_t getEvoClampedXP(const CardData& card) {
    const auto* evolution = DataDefs::units().getUnitEvolutionDef(card.type.view(), card.evo());
    const auto* last = evolution ? DataDefs::units().getUnitLevelDef(card.type.view(), evolution->maxLevel) : nullptr;
    // XP beyond the last level of the present evolution isn't counted: 900 with a last row of 700
    // gives 700.
    return last ? std::min<std::int64_t>(card.xp(), last->xp) : -1;
}

std::int64_t xpProgressNextLevel(const CardDef& card) {
    const auto own = owned(card);
    if (!own || !nextLevel(card.id.baseType.view())) return -1;
    const auto* previous = prevLevel(card.id.baseType.view());
    // What has been gathered since the previous row: at level 3, with 500 in row 2 and 650 XP, it
    // is 150. Without a previous row nothing is subtracted.
    return getEvoClampedXP(*own) - (previous ? previous->xp : 0);
}

std::int64_t xpTotalNextLevel(const CardDef& card) {
    // This row goes by the level in the definition, the previous one by the player's card, so the
    // two fit when the definition is that of his card as it is now. With 800 in row 3 and 500 in
    // row 2 the total is 300, the counterpart to the progress above.
    const auto* row = DataDefs::units().getUnitLevelDef(card.id.baseType.view(), card.id.level);
    const auto* previous = prevLevel(card.id.baseType.view());
    return row ? row->xp - (previous ? previous->xp : 0) : -1;
}

std::int64_t softCurrencyNextRarity(const CardDef& card) {
    // For a card that he doesn't have, the price is that of the first rarity.
    const auto* next = nextRarity(card.id.baseType.view());
    return next ? next->promotionCost.cur.caSoftC().val : -1;
}

std::int64_t softCurrencyNextEvolution(const CardDef& card) {
    const auto* next = nextEvolution(card.id.baseType.view());
    return next ? next->rankUpCost.cur.caSoftC().val : -1;
}

// ---- what comes next

const ZOLCore::UnitClassLevelDef* nextLevel(std::string_view baseType) {
    const auto own = owned(baseType);
    // Without the card the next step is row 0; evolution and rarity below do the same. The maximum
    // level of the present evolution plays no part here.
    return DataDefs::units().getUnitLevelDef(baseType, own ? own->level() + 1 : 0);
}

const ZOLCore::UnitClassLevelDef* prevLevel(std::string_view baseType) {
    const auto own = owned(baseType);
    return DataDefs::units().getUnitLevelDef(baseType, own ? own->level() - 1 : 0);
}

const ZOLCore::UnitClassEvolutionDef* nextEvolution(std::string_view baseType) {
    const auto own = owned(baseType);
    return DataDefs::units().getUnitEvolutionDef(baseType, own ? own->evo() + 1 : 0);
}

const ZOLCore::UnitClassRarityDef* nextRarity(std::string_view baseType) {
    const auto own = owned(baseType);
    return DataDefs::units().getUnitRarityDef(baseType, own ? own->rarity + 1 : 0);
}

CardDefRef nextCardLevel(const CardDef& card) {
    const UnitClassIdentifier& id = card.id;
    // The constructor takes the evolution before the level; both are whole numbers, so swapping
    // them would go unnoticed. The step starts from the definition given, not from the player's
    // card.
    return variant(UnitClassIdentifier(id.baseType, id.evolution, id.level + 1, id.rarity, id.components));
}

CardDefRef nextCardEvolution(const CardDef& card) {
    const UnitClassIdentifier& id = card.id;
    return variant(UnitClassIdentifier(id.baseType, id.evolution + 1, id.level, id.rarity, id.components));
}

CardDefRef nextCardComponent(const CardDef& card, std::string_view componentName, std::int32_t level) {
    const std::string_view type = card.id.baseType.view();
    const auto* rarities = DataDefs::units().getUnitRarities(type);
    if (!rarities) Log::Error("Could not find rarity defs for card when trying to get next component card");
    // The number of rarities limits component levels: with four of them, a wish for level 5
    // becomes 3. Without any, every level becomes 0.
    const std::int32_t most = rarities && !rarities->empty() ? static_cast<std::int32_t>(rarities->size()) - 1 : 0;
    // A new map, because the one in the identifier is shared and mustn't change under its other
    // holders.
    const auto components = std::make_shared<UnitClassIdentifier::Components>();
    const auto put = [&](std::string_view name, std::int32_t own) {
        // The level is the one to reach, not a step to add. The other components keep theirs,
        // within the same limits.
        components->put(std::string(name), std::clamp(name == componentName ? level : own, 0, most));
    };
    // Only a component that the card already lists is changed. A card that lists none gets the
    // named one if its control definition knows it; any other name leaves the components without
    // it.
    if (card.id.components && !card.id.components->empty()) {
        for (const auto& [name, own] : *card.id.components) put(name, own);
    } else if (const auto* control = DataDefs::units().getUnitControlDef(type)) {
        for (const Value& name : *control->components)
            if (name.text() == componentName) put(componentName, level);
    }
    return variant(UnitClassIdentifier(card.id.baseType, card.id.evolution, card.id.level, card.id.rarity, components));
}

CardDefRef nextCardComponent(std::string_view baseType, std::string_view componentName, std::int32_t level) {
    const auto own = owned(baseType);
    if (!own) {
        Log::Error("Trying to get component level of '" + std::string(componentName) +
                   "' but the card for it is not unlocked.");
        return nullptr;
    }
    const CardDefRef card = variant(own->identifier());
    return card ? nextCardComponent(*card, componentName, level) : nullptr;
}

// ---- cards to come

float unlockProgressNormalised(const CardDef* card) {
    if (!card) return 0;
    const std::string type = card->id.baseType.str();
    // With no further evolution to reach, the progress is complete.
    if (!nextEvolution(type)) return 1;
    const CardStep purchase = CardRules::purchase(DataDefs::units(), type, nullptr);
    if (!purchase.isAllowed) return 0;
    // Amounts are summed over all items: 5 of 10 and 15 of 30 make 0.5. The result isn't capped,
    // so 60 held against 40 gives 1.5, and currency doesn't count.
    std::int64_t required = 0, held = 0;
    for (const std::string_view item : purchase.cost.items->keys()) {
        required += purchase.cost.items->getLong(item, 0);
        held += UserManager::user->inventory->getItemCount(item);
    }
    // A purchase that needs no items counts as complete, which also avoids a division by zero.
    return required == 0 ? 1 : static_cast<float>(held) / static_cast<float>(required);
}

bool getCardSummonEvolution(std::string_view cardType, std::int32_t& summonEvolution) {
    // Set before the check, so that the caller finds 0 after a refusal.
    summonEvolution = 0;
    const CardStep purchase = CardRules::purchase(DataDefs::units(), std::string(cardType), nullptr);
    if (purchase.isAllowed)
        summonEvolution = purchase.after.evo;
    else
        Log::Error(purchase.refusal);
    return purchase.isAllowed;
}

} // namespace ZOL::CardStatManager
