#include "social/Profanity.h"

#include <gtest/gtest.h>

TEST(Profanity, MasksWholeWordsAndTheirPlurals) {
    ZOL::Profanity filter;
    filter.init({"abc", "xyz"});
    EXPECT_EQ(filter.filterBadWords("ABC abcs xyzzy é"), "*** **** xyzzy é");
    EXPECT_TRUE(filter.isBadWord("aBc"));
    EXPECT_TRUE(filter.isBadWord("what an xyz"));
    EXPECT_FALSE(filter.isBadWord("abcde"));
}
