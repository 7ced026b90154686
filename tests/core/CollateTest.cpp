#include "core/Collate.h"

#include <gtest/gtest.h>

using namespace QuenCore;

TEST(Collate, OrdersTextsTheSameEverywhere) {
    const char* inOrder[] = {"",   "_",   "_a",      "-a",      "-b",        "1",        "10", "2",
                             "a",  "A",   "á",       "a b",     "a_b",       "a1",       "ab", "aB",
                             "Ab", "AB",  "ab_c",    "ab.c",    "abc",       "e",        "E",  "é",
                             "f",  "hut", "soldier", "Soldier", "soldier_1", "soldier1", "z"};
    for (const char* const& a : inOrder) {
        for (const char* const& b : inOrder) {
            const int order = collate(a, b);
            EXPECT_EQ((order > 0) - (order < 0), (&a > &b) - (&a < &b)) << a << " " << b;
        }
    }
}
