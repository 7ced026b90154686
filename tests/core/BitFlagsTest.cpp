/*
 * Pins down how a bit set rounds its size up to whole 32-bit words and passes through arrays, and
 * how an object pool lends objects and takes them back. Both tests drive one object through a
 * sequence of calls, so most expectations rest on the steps before them. The pool's objects are
 * numbered in the order they are made.
 */
#include "core/BitFlags.h"
#include "core/Json.h"
#include "core/ObjectPool.h"

#include <gtest/gtest.h>

#include <memory>

using namespace QuenCore;

TEST(BitFlags, HoldsWholeWords) {
    // 40 bits take two words, so 64 can be set, and index 33 is bit 1 of the second word, which
    // reads as 2.
    BitFlags flags(40);
    EXPECT_FALSE(flags.hasAnySetBits());
    flags.setBit(33);
    EXPECT_EQ(Json::encode(flags.toASArray()), "[0,2]");
    EXPECT_EQ(BitFlags(*flags.toASArray()), flags);
    flags.setAll();
    EXPECT_EQ(flags.countSetBits(), 64);
    flags.clearBit(63);
    EXPECT_TRUE(flags.getBit(62));
    EXPECT_FALSE(flags.getBit(63));
    // Past the end getBit answers false where setBit throws; a negative index throws in both.
    EXPECT_FALSE(flags.getBit(64));
    EXPECT_TRUE(flags.valid(-1));
    for (const int outside : {-1, 64}) EXPECT_THROW(flags.setBit(outside), RangeError);
    EXPECT_THROW(flags.getBit(-1), RangeError);
    EXPECT_THROW(flags.clone(BitFlags(3)), RangeError);

    EXPECT_FALSE(BitFlags(0).getBit(0));
    EXPECT_THROW(BitFlags(-32), ArgumentError);
    EXPECT_EQ(BitFlags(*Json::decode("[4294967295]").array()).countSetBits(), 32);
    EXPECT_EQ(BitFlags(*Json::decode("[null,\"3\"]").array()).countSetBits(), 2);
    EXPECT_THROW(BitFlags(*Json::decode("[-1]").array()), OverflowError);
}

TEST(ObjectPool, GivesTheLongestFreeObject) {
    int made = 0;
    const auto generator = [&] { return std::make_shared<int>(made++); };
    ObjectPool<std::shared_ptr<int>> fixed(generator, false, 2);
    const auto first = fixed.fetchObject();
    EXPECT_EQ(*first, 0);
    EXPECT_EQ(*fixed.fetchObject(), 1);
    EXPECT_THROW(fixed.fetchObject(), ObjectPoolException);
    fixed.releaseObject(first);
    EXPECT_THROW(fixed.releaseObject(first), ObjectPoolException);
    EXPECT_EQ(fixed.fetchObject(), first);

    // The counter stands at 2 here, so the fixed pool has called the generator just twice.
    ObjectPool<std::shared_ptr<int>> dynamic(generator, true, 0);
    EXPECT_EQ(*dynamic.fetchObject(), 2);
    EXPECT_EQ(*dynamic.fetchObject(), 3);
}
