/*
 * Compares the generator with known sequences and checks that copies and written states continue
 * or match it. Each draw moves the generator on, so the tests depend on how many words were drawn
 * before.
 */
#include "core/MersenneTwister.h"

#include "core/ByteArray.h"

#include <gtest/gtest.h>

using namespace QuenCore;

namespace {

using Draws = std::array<std::int32_t, 3>;

// Takes a reference and so moves the caller's generator on by three words, whereas drawn works on
// its own copy.
Draws draw(MersenneTwister& random) {
    const std::int32_t a = random.nextInt();
    const std::int32_t b = random.nextInt();
    const std::int32_t c = random.nextInt();
    return {a, b, c};
}

Draws drawn(MersenneTwister random) { return draw(random); }

} // namespace

TEST(MersenneTwister, SequencesOfSeeds) {
    // The 32-bit words are read as signed numbers: 3499211612 appears as -795755684.
    EXPECT_EQ(drawn(MersenneTwister(5489)), (Draws{-795755684, 581869302, -404620562}));
    EXPECT_EQ(drawn(MersenneTwister(std::int64_t{1})), (Draws{-2071974469, 2126360896, 1164366172}));
    EXPECT_EQ(drawn(MersenneTwister(std::int64_t{12345})), (Draws{-656240762, 1217258342, -457734694}));
    // Only the lower 32 bits of this seed count, so adding 7 * 2^32 changes nothing.
    EXPECT_EQ(drawn(MersenneTwister((std::int64_t{7} << 32) + 12345)), (Draws{-656240762, 1217258342, -457734694}));
    const std::array key{0x123, 0x234, 0x345, 0x456};
    EXPECT_EQ(drawn(MersenneTwister(key)),
              (Draws{static_cast<std::int32_t>(3211742267), static_cast<std::int32_t>(2580002212), 1230192715}));
}

// Worked out by hand from the first two state words: -2 goes into the second with its sign in 64 bits.
TEST(MersenneTwister, ANegativeSeedKeepsItsSign) {
    ByteArray state;
    const MersenneTwister random(-2);
    MersenneTwister::WriteVerifyBytes(state, nullptr, &random, true);
    // The state words begin after the first four bytes. The first is -2 in 32 bits. For the
    // second, -2 xor (-2 >> 30) is -2 xor -1 = 1 with the sign kept, and 1812433253 * 1 + 1 =
    // 1812433254.
    state.setPosition(4);
    EXPECT_EQ(state.ReadUInt(), 0xFFFFFFFE);
    EXPECT_EQ(state.ReadUInt(), 1812433254u);
}

TEST(MersenneTwister, DrawsOneWordEach) {
    MersenneTwister random(std::int64_t{1});
    // The first word, unsigned, is 2222992827, and its upper 24 bits are 8683565. Multiplied by
    // 256 they are the raw value of the same fraction that nextFloat gives below.
    EXPECT_EQ(random.nextFPFloat().RawValue(), std::int64_t{8683565} * 256);
    EXPECT_EQ(random.nextInt(), 2126360896);
    EXPECT_EQ(random.next(1), 0) << "the top bit of 1164366172";

    MersenneTwister same(std::int64_t{1});
    EXPECT_EQ(same.nextFloat(), 8683565 * 0x1p-24f);
    // However few bits are asked for, a whole word is used up, so both generators have drawn three
    // words before the last comparison.
    same.next(32);
    same.next(1);
    EXPECT_EQ(random.nextInt(), same.nextInt());
}

TEST(MersenneTwister, CopiesContinueTheSequence) {
    MersenneTwister random(std::int64_t{3});
    // 1000 draws go past the 624 words of the state, so the copy has to take over the position
    // within the state as well as the words.
    for (int i = 0; i < 1000; i++) random.nextInt();
    MersenneTwister copy = random.deepClone();
    for (int i = 0; i < 1000; i++) ASSERT_EQ(copy.nextInt(), random.nextInt());
}

TEST(MersenneTwister, WritesAndComparesItsState) {
    MersenneTwister random(std::int64_t{3});
    ByteArray first, same, later;
    MersenneTwister::WriteVerifyBytes(first, nullptr, &random, true);
    MersenneTwister::WriteVerifyBytes(same, nullptr, &random, true);
    random.nextInt();
    MersenneTwister::WriteVerifyBytes(later, nullptr, &random, true);
    EXPECT_EQ(first.Length(), 4 + 624 * 4 + 4);

    // Both buffers are read from their current position, so both must go back to the start before
    // each comparison.
    first.setPosition(0);
    same.setPosition(0);
    EXPECT_NO_THROW(MersenneTwister::WriteVerifyBytes(first, &same, nullptr, false));
    EXPECT_EQ(first.UnreadLen(), 0);
    first.setPosition(0);
    later.setPosition(0);
    EXPECT_THROW(MersenneTwister::WriteVerifyBytes(first, &later, nullptr, false), CompareBufferException);
    // Writing needs a generator, whereas comparing above works from the two buffers alone.
    EXPECT_THROW(MersenneTwister::WriteVerifyBytes(first, nullptr, nullptr, true), NullReferenceError);
}
