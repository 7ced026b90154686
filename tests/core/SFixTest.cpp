/*
 * Checks fixed-point numbers that store a value times 10000 in 64 bits, and the vectors built from
 * them. Expectations are mostly given as stored integers, since these show how each operation
 * rounds, wraps or loses digits.
 */
#include "core/FixedVector3.h"

#include "core/Errors.h"
#include "core/FPVec3.h"
#include "core/Value.h"

#include <gtest/gtest.h>

using namespace ZOL;

namespace {

// The two overloads are inverse: an integer becomes the number stored that way, and a number gives
// back its integer.
constexpr SFix raw(std::int64_t value) { return SFix::FromRaw(value); }
std::int64_t raw(SFix value) { return value.GetRawValue(); }

} // namespace

TEST(SFix, ProductsAndQuotientsAreCutTowardZero) {
    EXPECT_EQ(SFix::One * SFix::One, SFix::One);
    EXPECT_EQ(SFix(2.5f) * SFix(2.5f), SFix(6.25f));
    // -1 * 5000 / 10000 is -0.5 and gives 0; rounding down would give -1.
    EXPECT_EQ(raw(raw(-1) * SFix(0.5f)), 0);
    EXPECT_EQ(raw(SFix::One / SFix(3.0f)), 3333);
    EXPECT_EQ(raw(-SFix::One / SFix(3.0f)), -3333);
    EXPECT_EQ(raw(SFix(2.0f) / SFix(3.0f)), 6666);
    // The remainder takes the sign of the dividend.
    EXPECT_EQ(SFix(-5.5f) % SFix(2.0f), SFix(-1.5f));

    constexpr SFix kLeast = SFix::FromRaw(std::numeric_limits<std::int64_t>::min());
    // Dividing the least integer by -1 overflows and stops the program on common processors, so
    // this case must not reach the plain operator.
    EXPECT_EQ(kLeast % raw(-1), SFix::Zero);
    EXPECT_EQ(kLeast / raw(-1), SFix::Zero) << "its product with 10000 has wrapped to 0";
    EXPECT_EQ(-kLeast, kLeast);
    EXPECT_THROW(SFix::One / SFix::Zero, QuenCore::DivideByZeroError);
    EXPECT_THROW(SFix::One % SFix::Zero, QuenCore::DivideByZeroError);
}

TEST(SFix, PartsMakeAtLeastTheWhole) {
    // 10000 / 3 is rounded up to 3334, so three parts make 10002 and cover the whole. 9000 divides
    // evenly and gains nothing.
    EXPECT_EQ(raw(SFix::guaranteeDiv(SFix::One, 3)), 3334);
    EXPECT_EQ(raw(SFix::guaranteeDiv(SFix(0.9f), 3)), 3000);
}

TEST(SFix, ConvertsInSinglePrecision) {
    EXPECT_EQ(raw(SFix(0.0007f)), 6);
    EXPECT_EQ(raw(SFix(0.1f)), 1000);
    // 9999.9999 has more digits than a float holds and becomes 10000 before it is cut; integer
    // division would give 9999.
    EXPECT_EQ(static_cast<std::int32_t>(raw(99999999)), 10000);
    EXPECT_EQ(static_cast<std::int32_t>(raw(123456789)), 12345);
    EXPECT_EQ(static_cast<std::int32_t>(SFix(-2.5f)), -2);

    EXPECT_EQ(raw(SFix::Parse("2.5")), 25000);
    EXPECT_EQ(raw(SFix::Parse(3)), 30000);
    EXPECT_EQ(raw(SFix::Parse(nullptr)), 0);
    EXPECT_EQ(SFix(2.5f).ToString(), "2.5");
}

TEST(SFix, ComparesAndInterpolates) {
    // The difference of 3000000000 does not fit into 32 bits. Returning it cut to an int would
    // turn its sign round.
    EXPECT_LT(raw(0).CompareTo(raw(3000000000)), 0);
    EXPECT_GT(raw(3000000000).CompareTo(raw(0)), 0);
    EXPECT_EQ(SFix::abs(raw(-5)), raw(5));
    EXPECT_EQ(SFix::lerp(SFix::Zero, SFix(10.0f), SFix(0.5f)), SFix(5.0f));
    EXPECT_EQ(SFix::lerp(SFix(10.0f), SFix::Zero, SFix(0.25f)), SFix(7.5f));
}

TEST(FixedVector3, LengthsAndConversions) {
    const FixedVector3 v(SFix(3.0f), SFix(100.0f), SFix(4.0f));
    // 9 + 16 = 25, so the height of 100 plays no part.
    EXPECT_EQ(FixedVector3::LengthSqXZ(v), SFix(25.0f));
    const FixedVector3 flat(SFix(3.0f), SFix::Zero, SFix(4.0f));
    // The length is exactly 5, and the comparison is strict.
    EXPECT_FALSE(FixedVector3::LengthGreaterThan(flat, SFix(5.0f)));
    EXPECT_TRUE(FixedVector3::LengthGreaterThan(flat, raw(49999)));
    EXPECT_EQ(FixedVector3::Lerp(v, flat, SFix(0.5f)), FixedVector3(SFix(3.0f), SFix(50.0f), SFix(4.0f)));

    const FixedVector3 fromPlane = FixedVector2(SFix(1.0f), SFix(2.0f));
    EXPECT_EQ(fromPlane, FixedVector3(SFix(1.0f), SFix(2.0f), SFix::Zero));
    // The conversion drops z and keeps y, so it is not a projection onto the ground that
    // LengthSqXZ measures.
    const FixedVector2 plane = v;
    EXPECT_EQ(plane.y, SFix(100.0f));

    const FixedVector3 fromFloats(QuenCore::Vec3{1, 2.5f, -3});
    EXPECT_EQ(fromFloats.ToString(), "(1, 2.5, -3)");
    EXPECT_EQ(static_cast<QuenCore::Vec3>(fromFloats).z, -3);
}
