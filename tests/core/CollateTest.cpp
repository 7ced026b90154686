/*
 * Checks the order that collate gives to texts in two ways. The first test compares all pairs of a
 * list that is already in order. The second makes random ASCII texts and compares their order with
 * that of the same texts behind a letter outside ASCII.
 */
#include "core/Collate.h"

#include "core/Chance.h"

#include <gtest/gtest.h>

#include <string>

using namespace QuenCore;

TEST(Collate, OrdersTextsTheSameEverywhere) {
    const char* inOrder[] = {"",   "_",   "_a",      "-a",      "-b",        "1",        "10", "2",
                             "a",  "A",   "á",       "a b",     "a_b",       "a1",       "ab", "aB",
                             "Ab", "AB",  "ab_c",    "ab.c",    "abc",       "e",        "E",  "é",
                             "f",  "hut", "soldier", "Soldier", "soldier_1", "soldier1", "z"};
    for (const char* const& a : inOrder) {
        for (const char* const& b : inOrder) {
            const int order = collate(a, b);
            // Both loop variables refer to elements of the array, so comparing their addresses
            // compares their places in the list. Copies would break this.
            EXPECT_EQ((order > 0) - (order < 0), (&a > &b) - (&a < &b)) << a << " " << b;
        }
    }
}

// Texts of ASCII characters take a short way, which must lead to the same order.
TEST(Collate, AgreesWithTheLanguageData) {
    Chance chance;
    const auto sign = [](int order) { return (order > 0) - (order < 0); };
    std::string printable;
    for (char c = ' '; c <= '~'; c++) printable += c;
    const auto text = [&](std::string_view letters) {
        std::string made;
        for (int length = chance.integer(0, 5); length > 0; length--)
            made += letters[chance.integer(0, int(letters.size()))];
        return made;
    };
    for (int i = 0; i < 100000; i++) {
        // The small alphabet makes texts that differ just in case or punctuation frequent.
        const std::string_view letters = i % 2 ? std::string_view(printable) : "aAbB_1";
        const std::string a = text(letters), b = text(letters);
        // An equal first letter leaves the order to the rest, but takes both texts off the short
        // way.
        ASSERT_EQ(sign(collate(a, b)), sign(collate("é" + a, "é" + b))) << a << " | " << b;
    }
}
