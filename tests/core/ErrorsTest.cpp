/*
 * Checks that an error caught as its base still gives its own name.
 */
#include "core/Errors.h"

#include <gtest/gtest.h>

using namespace QuenCore;

TEST(Errors, NameThemselvesThroughTheirBase) {
    try {
        throw RangeError("index 6 of 6");
    } catch (const Error& error) {
        EXPECT_EQ(error.text(), "RangeError: index 6 of 6");
    }
}
