// The seeded random source under the battles. A battle is rerun from its seed, so the sequence of each seed is fixed:
// the published MT19937 in its steps, with a seeding of its own.
#pragma once

#include "core/Fix64.h"

#include <algorithm>
#include <array>
#include <span>

namespace QuenCore {

class ByteArray;

class MersenneTwister {
public:
    static constexpr std::uint32_t N = 624;
    static constexpr std::uint32_t M = 397;

    MersenneTwister(); // seeded by the clock
    explicit MersenneTwister(std::int32_t seed) { setSeed(seed); }
    explicit MersenneTwister(std::int64_t seed) { setSeed(seed); }
    explicit MersenneTwister(std::span<const std::int32_t> seed) { setSeed(seed); }
    MersenneTwister(std::span<const std::uint32_t, N> mt_, std::uint32_t mti_) : mti(mti_) {
        std::copy(mt_.begin(), mt_.end(), mt.begin());
    }

    // A 32-bit and a 64-bit seed of the same value give different sequences. Of the 64-bit one only the low half
    // counts.
    void setSeed(std::int32_t seed);
    void setSeed(std::int64_t seed);
    // Without a key: by the clock.
    void setSeed(std::span<const std::int32_t> seed);

    // Each of these takes one word of the sequence.
    std::int32_t next(std::int32_t bits) { return static_cast<std::int32_t>(nextWord() >> ((32 - bits) & 31)); }
    std::int32_t nextInt() { return next(32); }                           // negative ones too
    float nextFloat() { return static_cast<float>(next(24)) * 0x1p-24f; } // below 1
    Fix64 nextFPFloat() { return Fix64(next(24)) * kNextFPFloatRcpDivisor; }

    // An independent copy that continues the same sequence.
    MersenneTwister deepClone() const { return *this; }

    // Writes the state, or compares two written ones (see ByteArray.h).
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const MersenneTwister* v, bool write);

private:
    static constexpr Fix64 kNextFPFloatRcpDivisor = Fix64::One / Fix64(16777216);

    std::uint32_t nextWord() {
        if (mti >= N) regenerate();
        std::uint32_t y = mt[mti++];
        y ^= y >> 11;
        y ^= (y << 7) & 0x9D2C5680;
        y ^= (y << 15) & 0xEFC60000;
        return y ^ (y >> 18);
    }
    void regenerate();

    std::array<std::uint32_t, N> mt;
    std::uint32_t mti = N; // the next word to take
};

} // namespace QuenCore
