/*
 * Checks Fix64, a number of 32 whole and 32 fraction bits, by its raw 64-bit integer, since
 * results must agree bit for bit. Fixed tables cover limits, rounding and overflow. Quotients and
 * roots are also compared with slow step-by-step versions, over random operands of widely
 * different sizes. The operations differ in how they treat a result that doesn't fit: sums and
 * products wrap, quotients stop at the limits. Some round down, some to the nearest value and some
 * toward zero, and the tests hold each to its own way.
 */
#include "core/Fix64.h"

#include "core/Errors.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

using namespace QuenCore;

namespace {

constexpr std::int64_t kMin = std::numeric_limits<std::int64_t>::min();
constexpr std::int64_t kMax = std::numeric_limits<std::int64_t>::max();
constexpr std::int64_t kOne = std::int64_t{1} << 32;

// The two overloads are inverses, chosen by the argument: an integer becomes the Fix64 with those
// bits, a Fix64 gives its bits back. An int literal takes the first.
constexpr Fix64 raw(std::int64_t value) { return Fix64::FromRaw(value); }
std::int64_t raw(Fix64 value) { return value.RawValue(); }

// Operands of every magnitude, and what lies beside the powers of two.
class Operands {
public:
    std::int64_t next() {
        // Shifting by 0 to 63 places spreads the sizes evenly over the bit lengths; unshifted
        // numbers would nearly all be huge.
        std::uint64_t bits = random_() >> (random_() % 64);
        // A quarter of the operands are a power of two, or one below or above it, where carries
        // and rounding change.
        if (random_() % 4 == 0) bits = (std::uint64_t{1} << (random_() % 64)) + random_() % 3 - 1;
        // The sign is changed in unsigned arithmetic, which wraps where a signed negation could
        // overflow.
        return static_cast<std::int64_t>(random_() % 2 ? bits : 0 - bits);
    }

private:
    // The fixed seed gives a build the same operands on each run, so a failure can be repeated.
    std::mt19937_64 random_{1};
};

// How the peers divide and take roots, step by step: the results must match theirs in every bit.
std::int64_t dividedInSteps(std::int64_t x, std::int64_t y) {
    // y must not be 0. Signs are set aside here, and the unsigned magnitudes below can hold 2^63,
    // the size of the smallest value.
    const bool negative = (x ^ y) < 0;
    std::uint64_t remainder = x < 0 ? 0 - static_cast<std::uint64_t>(x) : static_cast<std::uint64_t>(x);
    std::uint64_t divider = y < 0 ? 0 - static_cast<std::uint64_t>(y) : static_cast<std::uint64_t>(y);
    std::uint64_t quotient = 0;
    // 32 places for the fraction and one more, which serves to round at the end.
    int place = 33;
    // Zero digits at the low end of the divider are dropped four bits at a time, and place falls
    // with them. For One, 2^32, eight rounds leave divider 1 and place 1.
    for (; (divider & 0xF) == 0 && place >= 4; place -= 4) divider >>= 4;
    while (remainder != 0 && place >= 0) {
        // The remainder moves up as far as its leading zeros allow, but not past the places still
        // to fill, so that one division yields many bits.
        const int shift = std::min(std::countl_zero(remainder), place);
        remainder <<= shift;
        place -= shift;
        const std::uint64_t part = remainder / divider;
        remainder %= divider;
        // These bits of part would be lost when shifted up by place, so the quotient doesn't fit
        // and the limit with its sign is returned. The test of place avoids a shift by 64. For -3
        // / raw 1, part is 3 * 2^62 at place 3, which gives kMin.
        if (place > 0 && part >> (64 - place) != 0) return negative ? kMin : kMax;
        quotient += part << place;
        // The remainder is below the divider, which is at most 2^63, so this shift loses nothing.
        remainder <<= 1;
        place--;
    }
    // The quotient counts halves of the last place, so adding 1 rounds halves up; with the sign
    // put on afterwards they go away from zero. For 1 / 3 it is 2863311530, which gives
    // 1431655765.
    const auto result = static_cast<std::int64_t>((quotient + 1) >> 1);
    return negative ? -result : result;
}

// Works bit by bit for x of 0 or more. The first pass finds the whole root of the raw number, the
// second 16 further bits, because the raw result is the root of x * 2^32.
std::int64_t rootInSteps(std::int64_t x) {
    auto rest = static_cast<std::uint64_t>(x);
    std::uint64_t root = 0;
    std::uint64_t bit = std::uint64_t{1} << 62;
    while (bit > rest) bit >>= 2;
    // rest is what remains of x after the square found so far, and bit moves down two places for
    // each bit of the root.
    for (int pass = 0; pass < 2; pass++) {
        for (; bit != 0; bit >>= 2) {
            if (rest >= root + bit) {
                rest -= root + bit;
                root = (root >> 1) + bit;
            } else {
                root >>= 1;
            }
        }
        if (pass == 1) break;
        // Shifting so large a rest by 32 would lose its top bits. The root is below 2^32, so its
        // next bit, one half, surely fits: it is set by hand, and root plus a half is taken off
        // before the shift.
        if (rest > 0xFFFFFFFF) {
            rest = ((rest - root) << 32) - 0x80000000;
            root = (root << 32) + 0x80000000;
        } else {
            rest <<= 32;
            root <<= 32;
        }
        bit = std::uint64_t{1} << 30;
    }
    // Half a unit more in the root would add root + 1/4 to the square, so a rest above root means
    // rounding up.
    return static_cast<std::int64_t>(root + (rest > root));
}

} // namespace

// Constants are rounded one by one: PiTimes2 is one more than twice the raw Pi. Epsilon is raw 4,
// not the smallest step.
TEST(Fix64, Constants) {
    const struct {
        Fix64 constant;
        std::int64_t expected;
    } cases[] = {
        {Fix64::MaxValue, kMax},
        {Fix64::MinValue, kMin},
        {Fix64::Zero, 0},
        {Fix64::One, 4294967296},
        {Fix64::Two, 8589934592},
        {Fix64::Three, 12884901888},
        {Fix64::Four, 17179869184},
        {Fix64::Ten, 42949672960},
        {Fix64::NegOne, -4294967296},
        {Fix64::Half, 2147483648},
        {Fix64::HalfSq, 1073741824},
        {Fix64::OneOnSqrtTwo, 3037000500},
        {Fix64::Epsilon, 4},
        {Fix64::Pi, 13493037704},
        {Fix64::PiOver2, 6746518852},
        {Fix64::PiTimes2, 26986075409},
        {Fix64::PiInv, 1367130551},
        {Fix64::PiOver2Inv, 2734261102},
        {Fix64::DegToRad, 74961321},
        {Fix64::RadToDeg, 246083499217},
    };
    for (const auto& [constant, expected] : cases) EXPECT_EQ(raw(constant), expected);
}

TEST(Fix64, SumsAndProductsWrap) {
    EXPECT_EQ(raw(Fix64::MaxValue + Fix64::One), static_cast<std::int64_t>(0x80000000FFFFFFFF));
    EXPECT_EQ(raw(Fix64::MinValue - Fix64::One), 0x7FFFFFFF00000000);
    EXPECT_EQ(raw(raw(-1) * raw(1)), -1) << "rounds toward minus infinity";
    EXPECT_EQ(raw(raw(1) * raw(1)), 0);
    // The product is 2^32, which is 0 in 32 whole bits; the next one, -2^31, just fits.
    EXPECT_EQ(raw(Fix64(65536) * Fix64(65536)), 0);
    EXPECT_EQ(raw(Fix64(-65536) * Fix64(32768)), kMin);
    Fix64 sum(1);
    sum.MulAdd(Fix64(3), Fix64::Half);
    EXPECT_EQ(sum, Fix64(2.5));
}

// The minus sign and the static Abs stop at the largest value, while FastAbs and the two methods
// that change the object wrap back to the smallest. A caller of those must expect a negative
// result.
TEST(Fix64, TheSmallestValueHasNoOpposite) {
    EXPECT_EQ(-Fix64::MinValue, Fix64::MaxValue);
    EXPECT_EQ(Fix64::Abs(Fix64::MinValue), Fix64::MaxValue);
    EXPECT_EQ(Fix64::FastAbs(Fix64::MinValue), Fix64::MinValue);
    Fix64 value = Fix64::MinValue;
    value.Neg();
    EXPECT_EQ(value, Fix64::MinValue);
    value.Abs();
    EXPECT_EQ(value, Fix64::MinValue);
}

// Quotients go to the nearest value with halves away from zero: raw 1 / 2 gives 1 and raw -1 / 2
// gives -1. The last four cases lie at the limits or beyond them.
TEST(Fix64, Quotients) {
    const struct {
        Fix64 x, y;
        std::int64_t expected;
    } cases[] = {
        {Fix64(1), Fix64(3), 1431655765},
        {Fix64(2), Fix64(3), 2863311531},
        {Fix64(-1), Fix64(3), -1431655765},
        {raw(1), Fix64(2), 1},
        {raw(-1), Fix64(2), -1},
        {Fix64::MinValue, Fix64::One, kMin},
        {Fix64::MinValue, Fix64::NegOne, kMax},
        {Fix64::MaxValue, Fix64::One, kMax},
        {Fix64(-3), raw(1), kMin},
    };
    for (const auto& [x, y, expected] : cases) EXPECT_EQ(raw(x / y), expected) << raw(x) << " / " << raw(y);
    EXPECT_THROW(Fix64::One / Fix64::Zero, DivideByZeroError);

    EXPECT_EQ(Fix64(5.5) % Fix64(2), Fix64(1.5));
    EXPECT_EQ(Fix64(-5.5) % Fix64(2), Fix64(-1.5));
    // The same remainder on plain 64-bit integers is undefined in C++, because its quotient
    // overflows.
    EXPECT_EQ(Fix64::MinValue % raw(-1), Fix64::Zero);
    EXPECT_THROW(Fix64::One % Fix64::Zero, DivideByZeroError);
}

TEST(Fix64, Roots) {
    EXPECT_EQ(Fix64::Sqrt(Fix64::One), Fix64::One);
    EXPECT_EQ(raw(Fix64::Sqrt(Fix64::Two)), 6074001000);
    EXPECT_EQ(Fix64::Sqrt(Fix64::Four), Fix64::Two);
    // The raw root of 1 is the root of 2^32, which is 65536.
    EXPECT_EQ(raw(Fix64::Sqrt(raw(1))), 65536);
    EXPECT_EQ(raw(Fix64::Sqrt(Fix64::MaxValue)), 199032864766430);
    EXPECT_EQ(Fix64::Sqrt(Fix64::Zero), Fix64::Zero);
    EXPECT_THROW(Fix64::Sqrt(Fix64::NegOne), RangeError);
    // Also keeps Sqrt usable in constant expressions.
    static_assert(Fix64::Sqrt(Fix64(144)) == Fix64(12));
}

TEST(Fix64, QuotientsAndRootsMatchThePeersStepByStep) {
    // These divisors lie around the overflow: 2^64 / 2 is one past the largest value, while 2^64 /
    // 3 still fits.
    for (const std::int64_t y : {-4, -3, -2, -1, 1, 2, 3, 4})
        EXPECT_EQ(raw(Fix64::One / raw(y)), dividedInSteps(raw(Fix64::One), y)) << "1 / " << y;
    Operands operands;
    for (int i = 0; i < 200000; i++) {
        const std::int64_t x = operands.next();
        const std::int64_t y = operands.next();
        // Zero divisors and negative radicands throw, so they are left out of the comparison.
        if (y != 0) {
            ASSERT_EQ(Fix64::Div(x, y), dividedInSteps(x, y)) << x << " / " << y;
            // The random x is seldom exactly One, so reciprocals get a check of their own.
            ASSERT_EQ(Fix64::One / raw(y), raw(dividedInSteps(raw(Fix64::One), y))) << "1 / " << y;
        }
        if (x >= 0) {
            ASSERT_EQ(Fix64::Sqrt(x), rootInSteps(x)) << x;
        }
    }
    // Here the last place differs from that of the nearest root.
    EXPECT_EQ(Fix64::Sqrt(std::int64_t{8760485352450192288}), 193974220157887);
}

// Round takes halves to the even neighbour: 0.5 gives 0, while 1.5 and 2.5 both give 2.
TEST(Fix64, Roundings) {
    const struct {
        double value, floor, ceiling, round;
    } cases[] = {
        {0.5, 0, 1, 0},         {1.5, 1, 2, 2},     {2.5, 2, 3, 2},  {-0.5, -1, 0, 0}, {-1.5, -2, -1, -2}, {2, 2, 2, 2},
        {2.000000001, 2, 3, 2}, {-2.5, -3, -2, -2}, {1.25, 1, 2, 1}, {-3, -3, -3, -3}, {1.75, 1, 2, 2},
    };
    for (const auto& [value, floor, ceiling, round] : cases) {
        EXPECT_EQ(Fix64::Floor(Fix64(value)), Fix64(floor)) << value;
        EXPECT_EQ(Fix64::Ceiling(Fix64(value)), Fix64(ceiling)) << value;
        EXPECT_EQ(Fix64::Round(Fix64(value)), Fix64(round)) << value;
    }
    // Rounding up reaches 2^31, which wraps to the smallest value.
    EXPECT_EQ(Fix64::Round(Fix64::MaxValue), Fix64::MinValue);
    EXPECT_EQ(Fix64::Clamp(Fix64(5), Fix64(10), Fix64(0)), Fix64(10)) << "the lower bound is tested first";
}

TEST(Fix64, Conversions) {
    // Conversion to an integer rounds down, so -0.5 gives -1 and not 0.
    EXPECT_EQ(static_cast<std::int32_t>(Fix64(-0.5)), -1);
    EXPECT_EQ(static_cast<std::int64_t>(Fix64(2.99)), 2);
    EXPECT_EQ(Fix64(std::int64_t{4294967297}), Fix64::One) << "the high bits are lost";
    EXPECT_EQ(raw(Fix64(0.1f)), 429496736);
    EXPECT_EQ(raw(Fix64(1.1f)), 4724464128);
    EXPECT_EQ(raw(Fix64(1.0f / 60)), 71582792);
    // The double 0.1 comes to 429496729.6 and is cut toward zero, with either sign. The float
    // above is larger than 0.1 and comes out at 429496736 exactly.
    EXPECT_EQ(raw(Fix64(0.1)), 429496729);
    EXPECT_EQ(raw(Fix64(-0.1)), -429496729);
    EXPECT_EQ(static_cast<float>(raw(kOne + 1)), 1.0f);
    EXPECT_EQ(static_cast<double>(raw(kOne + 1)), 1 + 0x1p-32);

    EXPECT_EQ(Fix64(1.23456).toDoublePrec(3), 1.234);
    EXPECT_EQ(Fix64(-1.23456).toDoublePrec(3), -1.234);
    // Times 1000 this is 2147484500, more than a Fix64 can hold, so the scaling must happen in a
    // wider type.
    EXPECT_EQ(Fix64(2147484.5).toDoublePrec(3), 2147484.5);
    EXPECT_THROW(Fix64::One.toDoublePrec(10), RangeError);
}

TEST(Fix64, Texts) {
    EXPECT_EQ(Fix64(3).ToString(), "3");
    EXPECT_EQ(Fix64(-3.5).ToString(), "-3.5");
    EXPECT_EQ(Fix64(0.1f).ToString(), "0.100000001490116119384765625");
    EXPECT_EQ(Fix64::MinValue.ToString(), "-2147483648");
    // The text stops after 28 significant digits; the exact fraction would go on.
    EXPECT_EQ(Fix64::MaxValue.ToString(), "2147483647.999999999767169356");

    EXPECT_EQ(Fix64(3.25).ToString("0.#s"), "3.3s") << "halves away from zero";
    EXPECT_EQ(Fix64(3).ToString("0.#"), "3");
    EXPECT_EQ(Fix64(-2.5).ToString("0"), "-3");
    // Rounded once, the fraction vanishes. Rounding to fewer digits first would make it 0.05 and
    // then 0.1.
    EXPECT_EQ((Fix64(1234567890) + Fix64::FromRaw(214748364)).ToString("0.#"), "1234567890") << "0.04999999981";
}

// The table covers a quarter turn in 6432 steps, with One at its end. Entries are cut, not
// rounded: the middle one ends in 499, where OneOnSqrtTwo ends in 500. The sum guards the entries
// not listed.
TEST(Fix64, SineTable) {
    EXPECT_EQ(std::accumulate(Fix64::SinLut.begin(), Fix64::SinLut.end(), std::int64_t{0}), 17588914803048);
    EXPECT_EQ(Fix64::SinLut[1], 1048899);
    EXPECT_EQ(Fix64::SinLut[2], 2097798);
    EXPECT_EQ(Fix64::SinLut[3216], 3037000499);
    EXPECT_EQ(Fix64::SinLut[6431], 4294967167);
    EXPECT_EQ(Fix64::SinLut[6432], 4294967296);
}

TEST(Fix64, SinesAndCosines) {
    const struct {
        Fix64 angle;
        std::int64_t sine;
    } cases[] = {
        {Fix64::Zero, 0},
        {Fix64::PiOver2, kOne},
        {Fix64::Pi, 0},
        {-Fix64::PiOver2, -kOne},
        {-Fix64::PiTimes2, 0},
        {Fix64::One, 3614090339},
        {Fix64::NegOne, -3614090339},
        {Fix64::Half, 2059116994},
        {Fix64::Ten, -2336552862},
    };
    for (const auto& [angle, sine] : cases) EXPECT_EQ(raw(Fix64::Sin(angle)), sine) << angle.ToString();
    EXPECT_EQ(Fix64::Cos(Fix64::Zero), Fix64::One);
    EXPECT_EQ(raw(Fix64::Cos(Fix64::One)), 2320580719);
    EXPECT_EQ(raw(Fix64::Cos(Fix64::Half)), 3769188376);
    EXPECT_EQ(Fix64::Cos(Fix64::Pi), Fix64::NegOne);
    // Shifting or negating an angle can overflow at these ends; the results must still lie between
    // -1 and 1.
    for (const std::int64_t angle : {kMin, kMax, kMin + 1}) {
        EXPECT_LE(Fix64::Abs(Fix64::Sin(raw(angle))), Fix64::One);
        EXPECT_LE(Fix64::Abs(Fix64::Cos(raw(angle))), Fix64::One);
    }
}
