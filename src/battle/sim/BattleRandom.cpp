/*
 * Hands out random numbers from one seeded generator and counts the draws. Drawing or writing the
 * verify stream before init fails with NullReferenceError.
 */
#include "battle/sim/BattleRandom.h"

#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

void BattleRandom::init(std::int64_t seed) {
    _seed = seed;
    _random.emplace(seed);
}

std::int32_t BattleRandom::nextInt(std::int32_t maxExclude) {
    // Count and draw come before the test for 0, so even a failing call moves the sequence on. A
    // draw of 17 with a bound of 5 gives 2.
    _callCount++;
    const std::int32_t drawn = generator().next(31);
    if (maxExclude == 0) throw DivideByZeroError("a random number below 0");
    return drawn % maxExclude;
}

float BattleRandom::nextFloat() {
    _callCount++;
    return generator().nextFloat();
}

FPVec3 BattleRandom::nextFPVec3() {
    const Fix64 x = nextFPFloat();
    const Fix64 y = nextFPFloat();
    const Fix64 z = nextFPFloat();
    return {x, y, z};
}

void BattleRandom::consumeRandom(std::int32_t count) {
    // Each step is the same draw that nextInt makes, so this skips as many nextInt calls.
    for (std::int32_t i = 0; i < count; ++i) generator().next(31);
    _callCount += count;
}

void BattleRandom::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleRandom* v, bool write) {
    // Tested before anything is written, so an unseeded source leaves no half record behind.
    if (write && !v->_random) failUnseeded();
    MersenneTwister::WriteVerifyBytes(b1, b2, write ? &*v->_random : nullptr, write);
    VerifyRecord(b1, b2, v, write).fields<&BattleRandom::_seed, &BattleRandom::_callCount>();
}

void BattleRandom::failUnseeded() { throw NullReferenceError("a random source without a seed"); }

} // namespace ZOLBattle
