/*
 * Checks the way from numbers to text, by the general form, by format strings and by templates,
 * and the way back through parse. The tables fix the rounding, the signs and the point where
 * exponents begin.
 */
#include "core/NumberText.h"

#include "core/Errors.h"

#include <gtest/gtest.h>

#include <limits>

using namespace QuenCore;

TEST(NumberText, WritesTheGeneralForm) {
    // Floats get up to 7 digits and doubles up to 15, so 12345678.0f needs an exponent, and
    // 9.999999999999999, with 16 digits, rounds up to 10.
    const std::pair<Value, const char*> cases[] = {
        {1.5f, "1.5"},
        {100.0f, "100"},
        {0.1f, "0.1"},
        {1234567.0f, "1234567"},
        {12345678.0f, "1.234568E+07"},
        {1e20f, "1E+20"},
        {0.00001f, "0.00001"},
        {0.00012f, "0.00012"},
        {0.1, "0.1"},
        {1.0 / 3, "0.333333333333333"},
        {-2.5e-7, "-2.5E-07"},
        {5e-324, "4.94065645841247E-324"},
        {1.7976931348623157e308, "1.79769313486232E+308"},
        {9.999999999999999, "10"},
        {0x1p-22, "2.38418579101563E-07"}, // exactly half way between two: away from zero
    };
    for (const auto& [number, text] : cases) EXPECT_EQ(number.ToString(), text);
}

TEST(NumberText, WritesForms) {
    // Halves are rounded away from zero, and a result of zero loses its sign. Sections between
    // semicolons are for positive, negative and zero, chosen after rounding: 0.2 becomes 0 and
    // takes the third. Text ignores the form and null gives nothing.
    const struct {
        Value number;
        const char *form, *text;
    } cases[] = {
        {2.345f, "F2", "2.35"},
        {2.0f, "F", "2.00"},
        {1e10f, "F1", "10000000000.0"},
        {-0.004f, "F2", "0.00"},
        {7, "D2", "07"},
        {-7, "D3", "-007"},
        {1234, "D2", "1234"},
        {255, "X", "FF"},
        {-1, "X", "FFFFFFFF"},
        {10, "X4", "000A"},
        {3, "00", "03"},
        {2.5f, "0", "3"},
        {-2.5f, "0", "-3"},
        {9.96f, "0.0", "10.0"},
        {1.25f, "0.#", "1.3"},
        {1.0f, "0.#", "1"},
        {0.5f, "#.0", ".5"},
        {0.256f, "0.#%", "25.6%"},
        {3.21f, "0.#s", "3.2s"},
        {5, "+#;-#;0", "+5"},
        {-5, "+#;-#;0", "-5"},
        {0, "+#;-#;0", "0"},
        {0.2f, "+#;-#;0", "0"},
        {1234.5, "N1", "1,234.5"},
        {1.5f, "", "1.5"},
        {"text", "F2", "text"},
        {nullptr, "0", ""},
        {0, "#", ""},
    };
    for (const auto& [number, form, text] : cases) EXPECT_EQ(NumberText::format(number, form), text) << form;
    // The digits are taken from the text itself, as a double could not hold this many. The form
    // allows 2 + 20 decimals, so the rest is dropped.
    EXPECT_EQ(NumberText::pattern("-0.1234567890123456789012345678", "0.00####################"),
              "-0.1234567890123456789012");
}

TEST(NumberText, ReadsNumbersOfAnySize) {
    // Numbers out of range become infinity or zero instead of an error, whether written with an
    // exponent or with 400 zeros.
    constexpr double kInfinite = std::numeric_limits<double>::infinity();
    const std::pair<std::string, double> cases[] = {
        {" +1,234.5 ", 1234.5},
        {".5", 0.5},
        {"5.", 5},
        {"2.5E-3", 0.0025},
        {"1e400", kInfinite},
        {"-1e400", -kInfinite},
        {"1e-400", 0},
        {"1" + std::string(400, '0'), kInfinite},
        {"0." + std::string(400, '0') + "1", 0},
    };
    for (const auto& [text, number] : cases) EXPECT_EQ(NumberText::parse<double>(text), number) << text;
}

TEST(NumberText, FillsTemplates) {
    EXPECT_EQ(NumberText::fillWith("{0} of {1:F2}, {0} {{}}", "x", 1.5f), "x of 1.50, x {}");
    // With two arguments the highest place is {1}, so {2} fails like the malformed ones.
    for (const char* form : {"{2}", "{", "}", "{x}", "{0", "{-1}", "{}"})
        EXPECT_THROW(NumberText::fillWith(form, 1, 2), FormatError) << form;
}
