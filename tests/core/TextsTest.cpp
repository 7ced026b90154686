#include "core/Errors.h"
#include "core/Pattern.h"
#include "core/Strings.h"
#include "core/Utf.h"

#include <gmock/gmock.h>

using namespace QuenCore;
using testing::ElementsAre;

TEST(Utf, CountsAndCutsInUnits) {
    const std::string text = "aé€😀b"; // 1, 1, 1, 2, 1 units
    EXPECT_EQ(Utf::length(text), 6u);
    const char* cuts[] = {"", "a", "aé", "aé€", "aé€", "aé€😀", "aé€😀b", "aé€😀b"};
    for (size_t units = 0; units < std::size(cuts); units++) EXPECT_EQ(Utf::cut(text, units), cuts[units]) << units;
    EXPECT_EQ(Utf::toUtf16(text), u"aé€😀b");
    EXPECT_EQ(Utf::fromUtf16(u"aé€😀b"), text);
    EXPECT_EQ(Utf::fromUtf16(std::u16string{0xD83D, u'x', 0xDE00}), "\uFFFDx\uFFFD");
}

TEST(Utf, ReplacesMalformedParts) {
    const struct {
        std::string_view malformed, repaired;
    } cases[] = {
        {"a\xFFz", "a\uFFFDz"},
        {"\xC3", "\uFFFD"},                               // cut off
        {"\xE2\x82z", "\uFFFDz"},                         // cut off in the middle
        {"\xC0\xAF", "\uFFFD\uFFFD"},                     // a slash in two bytes
        {"\xE0\x80\x80", "\uFFFD\uFFFD\uFFFD"},           // longer than needed
        {"\xED\xA0\x80", "\uFFFD\uFFFD\uFFFD"},           // a surrogate
        {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"}, // beyond Unicode
        {"aé€😀", "aé€😀"},
    };
    for (const auto& c : cases) EXPECT_EQ(Utf::repair(c.malformed), c.repaired);
}

TEST(Strings, TrimAndSplit) {
    EXPECT_EQ(Strings::trim(" \t\u00A0a b\u3000\r\n"), "a b");
    EXPECT_EQ(Strings::trimStart("  a "), "a ");
    EXPECT_EQ(Strings::trimEnd("  a "), "  a");
    EXPECT_EQ(Strings::trim(" \u2003 "), "");
    EXPECT_EQ(Strings::trimEnd("a\x80\xA0"), "a\x80\xA0") << "malformed, no space";
    EXPECT_THAT(Strings::split("a,,b,", ','), ElementsAre("a", "", "b", ""));
    EXPECT_THAT(Strings::split("", ','), ElementsAre(""));
    EXPECT_EQ(Strings::replaceAll("aXXXb", "XX", "-"), "a-Xb");
}

TEST(Strings, CaseFollowsNoLanguage) {
    EXPECT_EQ(Strings::toLower("TITLE ÄÉ ΣЖ"), "title äé σж");
    EXPECT_EQ(Strings::toUpper("title äé жi"), "TITLE ÄÉ ЖI");
    EXPECT_TRUE(Strings::equalIgnoringCase("FireDamage", "firedamage"));
    EXPECT_TRUE(Strings::equalIgnoringCase("ÄÖ", "äö"));
    EXPECT_FALSE(Strings::equalIgnoringCase("ab", "abc"));
}

TEST(Strings, EscapesForRequests) {
    EXPECT_EQ(Strings::escapeData("aZ09-_.!~*'() /=&%é\n"), "aZ09-_.!~*'()%20%2F%3D%26%25%C3%A9%0A");
    EXPECT_EQ(Strings::escapeData("a-_.~!*'()", Strings::kKeptInMail), "a-_.~%21%2A%27%28%29");
}

TEST(Pattern, FindsGroupsAndReplaces) {
    const Pattern badWords("(?i)\\b(darn|heck)(s?)\\b");
    EXPECT_TRUE(badWords.matches("What the HECK?"));
    EXPECT_FALSE(badWords.matches("checks"));
    const auto mask = [](std::string_view match) { return std::string(Utf::length(match), '*'); };
    EXPECT_EQ(badWords.replace("Darns 😀 hecké heck", mask), "***** 😀 hecké ****");

    const Pattern row("([A-z]*)\\s*([0-9]{1,})");
    EXPECT_THAT(*row.first("-- Cortex 53, x 2"), ElementsAre("Cortex 53", "Cortex", "53"));
    EXPECT_THAT(*row.first("7"), ElementsAre("7", "", "7"));
    EXPECT_FALSE(row.first("none"));

    EXPECT_FALSE(Pattern("[^\\w\\s]").matches("Ünï_ 漢字 9"));
    EXPECT_TRUE(Pattern("[^\\w\\s]").matches("a-b"));
    // An empty alternative matches at word boundaries, without length.
    EXPECT_EQ(Pattern("\\b()\\b").replace("ab c", [](std::string_view) { return "|"; }), "|ab| |c|");
    EXPECT_THROW(Pattern("(a"), FormatError);
}
