/*
 * Checks a stable sort that takes three-way comparisons, also under comparisons that are
 * inconsistent or throw, and the random generator used to feed it. Seeds are fixed, so each run
 * sees the same cards and the same draws.
 */
#include "core/Sort.h"

#include "core/Chance.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <vector>

using namespace QuenCore;

namespace {

// The number is the card's original position. Equality includes it, so two cards of equal cost
// that swapped places make the decks differ.
struct Card {
    int cost, number;
    bool operator==(const Card&) const = default;
};

std::vector<Card> someCards(int count) {
    Chance chance(1);
    std::vector<Card> cards;
    // The upper bound is excluded, so there are only 20 costs and larger decks are full of ties.
    for (int i = 0; i < count; i++) cards.push_back({chance.integer(0, 20), i});
    return cards;
}

int byCost(const Card& a, const Card& b) { return compareValues(a.cost, b.cost); }

} // namespace

TEST(Sort, KeepsTheOrderOfEqualElements) {
    // Covers empty and single decks and the sizes on either side of 8 and 64.
    for (int count : {0, 1, 2, 7, 8, 9, 63, 64, 65, 1000}) {
        std::vector<Card> cards = someCards(count), expected = cards;
        stableSort(cards, byCost);
        std::stable_sort(expected.begin(), expected.end(), [](auto& a, auto& b) { return a.cost < b.cost; });
        EXPECT_EQ(cards, expected) << count;
        // Starts from the deck just sorted upwards. Ties must keep their order here as well, so
        // merely reversing the deck would fail.
        stableSort(cards, descending(byCost));
        std::stable_sort(expected.begin(), expected.end(), [](auto& a, auto& b) { return a.cost > b.cost; });
        EXPECT_EQ(cards, expected) << count;
    }
}

TEST(Sort, SurvivesAComparisonThatContradictsItself) {
    std::vector<std::unique_ptr<int>> numbers;
    for (int i = 0; i < 500; i++) numbers.push_back(std::make_unique<int>(i));
    Chance chance(2);
    // Answers for different numbers are drawn from -1, 0 and 1. The sort must still end with each
    // element present once; as the pointers can only be moved, a lost one would be null when read
    // below.
    stableSort(numbers, [&](auto& a, auto& b) { return *a == *b ? 0 : chance.integer(-1, 2); });
    std::vector<int> left;
    for (auto& number : numbers) left.push_back(*number);
    std::sort(left.begin(), left.end());
    for (int i = 0; i < 500; i++) ASSERT_EQ(left[i], i);
}

TEST(Sort, LeavesTheRangeAloneWhenTheComparisonThrows) {
    std::vector<Card> cards = someCards(100), before = cards;
    int calls = 0;
    const auto failing = [&](const Card& a, const Card& b) {
        // Fails in the middle of the sort. The deck must be large enough to need 200 comparisons,
        // or nothing is thrown.
        return ++calls == 200 ? throw std::runtime_error("no") : byCost(a, b);
    };
    EXPECT_THROW(stableSort(cards, failing), std::runtime_error);
    EXPECT_EQ(cards, before);
}

TEST(Chance, StaysInItsRange) {
    Chance chance(3);
    int seen[5] = {};
    float lowest = 1, highest = 0;
    for (int i = 0; i < 10000; i++) {
        const int n = chance.integer(-2, 3);
        ASSERT_TRUE(n >= -2 && n < 3);
        seen[n + 2]++;
        const float real = chance.real();
        lowest = std::min(lowest, real);
        highest = std::max(highest, real);
    }
    // Five values share 10000 draws, about 2000 each, so 1800 leaves room for chance.
    EXPECT_THAT(seen, testing::Each(testing::Gt(1800)));
    EXPECT_TRUE(lowest >= 0 && lowest < 0.01f && highest > 0.99f && highest <= 1);
    // An empty range gives its lower bound.
    EXPECT_EQ(chance.integer(4, 4), 4);
    // This range is 2^32 - 1 wide, more than a signed 32-bit width can hold.
    const int wide = chance.integer(INT32_MIN, INT32_MAX);
    EXPECT_LT(wide, INT32_MAX);

    std::vector<int> deck{1, 2, 3, 4, 5, 6, 7, 8};
    chance.shuffle(deck);
    EXPECT_THAT(deck, testing::UnorderedElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    // An unchanged order is possible, once in 8! = 40320 shuffles, but the seed and the draws
    // before it settle the result.
    EXPECT_FALSE(std::is_sorted(deck.begin(), deck.end()));
}
