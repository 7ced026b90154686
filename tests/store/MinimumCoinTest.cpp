#include "store/model/MinimumCoin.h"

#include <gtest/gtest.h>

using namespace ZOL;

TEST(MinimumCoin, MakesTheLargestAmountOfTheFewestCoins) {
    const struct {
        std::vector<std::int64_t> coins;
        std::int64_t target, found;
        MinimumCoin::Counts counts;
    } cases[] = {
        {{5, 3}, 7, 6, {0, 2}},
        {{5, 3}, 10, 10, {2, 0}},
        {{1, 5, 10}, 15, 15, {0, 1, 1}},
        {{1, 3, 4}, 6, 6, {0, 2, 0}},
        {{5, 3}, 2, 0, {0, 0}},
        {{5, 3}, -4, 0, {0, 0}},
        {{}, 9, 0, {}},
        {{0, -2, 4}, 9, 8, {0, 0, 2}},
    };
    for (const auto& c : cases) {
        MinimumCoin solver(c.coins);
        std::int64_t found = -1;
        solver.CalculateMinimumCoin(c.target + 20, found); // what is known of larger ones changes nothing
        EXPECT_EQ(solver.CalculateMinimumCoin(c.target, found), c.counts) << c.target;
        EXPECT_EQ(found, c.found) << c.target;
    }
}
