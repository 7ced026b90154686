/*
 * Checks the fixed-point vectors and the float helpers of MathUtil down to the last bit. Many
 * expected values are raw numbers, in units of 2^-32, because the place where a result is rounded
 * is part of what is tested. The operations named 2D work on x and z and leave y, the height,
 * alone.
 */
#include "core/FPVec3.h"

#include "core/ASArray.h"
#include "core/Errors.h"
#include "core/MathUtil.h"

#include <gtest/gtest.h>

using namespace QuenCore;

namespace {

constexpr Fix64 raw(std::int64_t value) { return Fix64::FromRaw(value); }

} // namespace

// The reciprocal of 5 is rounded to raw 858993459 and then multiplied by 3 and 4, giving
// 2576980377 and 3435973836. Dividing each component would give 2576980378 and 3435973837.
TEST(FPVec3, NormalizesByTheRoundedReciprocal) {
    FPVec3 v(3.0f, 0.0f, 4.0f);
    EXPECT_EQ(v.Normalize(), Fix64(5));
    EXPECT_EQ(v, FPVec3(raw(2576980377), Fix64::Zero, raw(3435973836)));

    FPVec3 ground(3.0f, 7.0f, 4.0f);
    EXPECT_EQ(ground.Normalize2D(), Fix64(5));
    EXPECT_EQ(ground.y, Fix64(7));
    EXPECT_EQ(ground.x, v.x);

    FPVec3 zero;
    EXPECT_EQ(zero.Normalize(), Fix64::Zero);
    EXPECT_EQ(zero, FPVec3::Zero);

    // 50000 squared is 2.5e9, beyond the largest value of about 2.147e9, so the sum wraps to a
    // negative number. Normalize returns it and leaves the vector alone, while Magnitude throws.
    const FPVec3 far(50000.0f, 0.0f, 0.0f);
    FPVec3 same = far;
    EXPECT_LT(same.Normalize(), Fix64::Zero) << "the squared length has wrapped";
    EXPECT_EQ(same, far);
    EXPECT_THROW(far.Magnitude(), RangeError);
}

// Half of raw 1 rounds down to 0 three times; rounding the sum of 1.5 would give 1. Half of raw -1
// rounds down to -1 three times, so the sum is -3.
TEST(FPVec3, RoundsEachProductOfASum) {
    const FPVec3 halves(Fix64::Half, Fix64::Half, Fix64::Half);
    EXPECT_EQ(FPVec3::Dot({raw(1), raw(1), raw(1)}, halves), Fix64::Zero);
    EXPECT_EQ(FPVec3::Dot({raw(-1), raw(-1), raw(-1)}, halves), raw(-3));
}

TEST(FPVec3, TurnsAndCrosses) {
    FPVec3 v = FPVec3::PosX;
    v.rotate2DSlow(Fix64::PiOver2);
    EXPECT_EQ(v, FPVec3::PosZ);

    // The object is the left factor, so swapping the two turns the result around.
    FPVec3 cross = FPVec3::PosX;
    cross.crossProduct(FPVec3::PosY);
    EXPECT_EQ(cross, FPVec3::PosZ);
    cross = FPVec3::PosY;
    cross.crossProduct(FPVec3::PosX);
    EXPECT_EQ(cross, FPVec3::NegZ);
}

TEST(FPVec3, GroundOperationsLeaveTheHeight) {
    FPVec3 v(1.0f, 2.0f, 3.0f);
    const FPVec3 step(10.0f, 20.0f, 30.0f);
    // x goes 1, 11, 31, 1, 0, 0 and z goes 3, 33, 93, 3, 2, 14.
    v.Add2D(step);
    v.MulAdd2D(step, Fix64(2));
    v.MulSub2D(step, Fix64(3));
    v.Sub2D(FPVec3::One);
    v.Mul2D(Fix64(7));
    EXPECT_EQ(v, FPVec3(0.0f, 2.0f, 14.0f));
    // The second component of an FPVec2 becomes z, not y.
    EXPECT_EQ(FPVec3(FPVec2{Fix64(4), Fix64(5)}), FPVec3(4.0f, 0.0f, 5.0f));
}

TEST(FPVec3, GoesThroughArrays) {
    const FPVec3 v(raw(1), raw(-5), Fix64::MaxValue);
    EXPECT_EQ(FPVec3::newFromRawASArray(v.toRawASArray().get()), v);
    EXPECT_EQ(v.toRawASArray()->get(1), Value(std::int64_t{-5}));

    EXPECT_EQ(FPVec3::newFromFloatASArray(ASArray::make({1, "2.5", nullptr}).get()), FPVec3(1.0f, 2.5f, 0.0f));
    EXPECT_EQ(FPVec3::newFromFloatASArray(nullptr), FPVec3::Zero);
    EXPECT_THROW(FPVec3::newFromFloatASArray(ASArray::make({1, 2}).get()), RangeError);

    EXPECT_EQ(FPVec3(1.0f, 2.5f, -3.0f).ToString(), "(1, 2.5, -3)");
}

// The sum starts from 7 and is multiplied by 31 before each component is added: 7 * 31^3 = 208537.
// A component counts as its low half xor its high half, so raw -1 adds 0 and One adds 1.
TEST(FPVec3, HashesAreFixed) {
    EXPECT_EQ(FPVec3(raw(1), raw(2), raw(3)).GetHashCode(), 208537 + 961 + 62 + 3);
    EXPECT_EQ((FPVec2{raw(-1), Fix64::One}.GetHashCode()), 6727 + 0 + 1);
}

TEST(FPVec2, FollowsTheSameRules) {
    FPVec2 v{Fix64(3), Fix64(4)};
    EXPECT_EQ(FPVec2::DistanceSq(v, FPVec2::Zero), Fix64(25));
    EXPECT_EQ(v.Normalize(), Fix64(5));
    EXPECT_EQ(v, (FPVec2{raw(2576980377), raw(3435973836)}));
    v.MulAdd(FPVec2::NegY, Fix64::Half);
    EXPECT_EQ(v.y, raw(3435973836 - 2147483648));
}

// With crossed bounds the order of the tests decides: 5 is above 0 and gives 0, whereas
// Fix64::Clamp gives 10.
TEST(MathUtil, ClampTestsTheUpperBoundFirst) {
    EXPECT_EQ(MathUtil::Clamp(5, 10, 0), 0);
    EXPECT_EQ(MathUtil::Clamp(-5, 10, 0), 10);
    EXPECT_EQ(MathUtil::Clamp(0.5f, 0, 1), 0.5f);
}

TEST(MathUtil, StepsTowardTheTarget) {
    bool done = false;
    EXPECT_EQ(MathUtil::interpolateParam(0, 1, 0.5f, done), 0.5f);
    EXPECT_FALSE(done);
    // Landing exactly on the target doesn't set done yet; the cases here set it where the distance
    // left is smaller than the step.
    EXPECT_EQ(MathUtil::interpolateParam(0.5f, 1, 0.5f, done), 1);
    EXPECT_FALSE(done);
    EXPECT_EQ(MathUtil::interpolateParam(1, 1, 0.5f, done), 1);
    EXPECT_TRUE(done);
    EXPECT_EQ(MathUtil::interpolateParam(2, 1, 3, done), 1);
    EXPECT_TRUE(done);
    // done is still true from the call before, so the call itself must write false.
    MathUtil::interpolateParam(std::nanf(""), 1, 3, done);
    EXPECT_FALSE(done);
}

TEST(MathUtil, CeilToInt) {
    EXPECT_EQ(MathUtil::CeilToInt(-1.5f), -1);
    EXPECT_EQ(MathUtil::CeilToInt(2.0001f), 3);
    EXPECT_EQ(MathUtil::CeilToInt(3e9f), std::numeric_limits<std::int32_t>::max());
}
