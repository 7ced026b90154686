#include "player/CardStatManager.h"

#include <gtest/gtest.h>

using namespace ZOL;

TEST(CardRating, AddsWhatEachStepIsWorth) {
    const Fix64 ten(10), half = Fix64::One / Fix64::Two;
    ZOLCore::CardDef card;
    card.rating = ten;
    card.ratingLevelMutli = Fix64::One / ten;
    card.ratingEvoMulti = half;
    card.ratingRarityMulti = Fix64::Two / ten;
    card.ratingRarityBoost = Fix64(3);
    card.ratingPerComponent = half;
    const auto components = std::make_shared<ZOLCore::UnitClassIdentifier::Components>();
    components->put("gun", 2);
    components->put("vest", 1);
    card.id.components = components;
    // 10, and a tenth of it for each of 4 levels, a half for an evolution, a fifth for each of 2 rarities: 23; then
    // half a point for each of the 3 levels of components: 24.5, and 3 for each rarity when boosted.
    EXPECT_EQ(CardStatManager::getCardRating(card, 4, 1, 2, false), 25);
    EXPECT_EQ(CardStatManager::getCardRating(card, 4, 1, 2, true), 31);
    EXPECT_EQ(CardStatManager::getCardRating(card, false), 12); // 11.5, of a new card
}
