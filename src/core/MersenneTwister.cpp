#include "core/MersenneTwister.h"

#include "core/ByteArray.h"

#include <chrono>

namespace QuenCore {

namespace {

std::int64_t clockTicks() {
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    return std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
}

} // namespace

MersenneTwister::MersenneTwister() { setSeed(clockTicks()); }

void MersenneTwister::setSeed(std::int32_t seed) {
    mt[0] = static_cast<std::uint32_t>(seed);
    // The seed itself goes in with its sign, in 64 bits; only the words after it are unsigned.
    std::int64_t previous = seed;
    for (std::uint32_t i = 1; i < N; i++) {
        mt[i] = 1812433253u * static_cast<std::uint32_t>(previous ^ (previous >> 30)) + i;
        previous = mt[i];
    }
    mti = N;
}

void MersenneTwister::setSeed(std::int64_t seed) {
    const auto low = static_cast<std::int32_t>(seed);
    const std::array key{low, low};
    setSeed(key);
}

void MersenneTwister::setSeed(std::span<const std::int32_t> seed) {
    if (seed.empty()) return setSeed(clockTicks());
    setSeed(19650218);

    std::uint32_t i = 1;
    // The published seeding mixes whole words; here their top bits take no part.
    const auto mix = [&](std::uint32_t factor, std::uint32_t addend) {
        const std::uint32_t word = mt[i] & 0x7FFFFFFF;
        const std::uint32_t previous = mt[i - 1] & 0x7FFFFFFF;
        mt[i] = (((previous ^ (previous >> 30)) * factor) ^ word) + addend;
        if (++i == N) {
            mt[0] = mt[N - 1];
            i = 1;
        }
    };
    std::size_t j = 0;
    for (std::size_t count = std::max<std::size_t>(N, seed.size()); count > 0; count--) {
        mix(1664525, static_cast<std::uint32_t>(seed[j]) + static_cast<std::uint32_t>(j));
        if (++j == seed.size()) j = 0;
    }
    for (std::uint32_t count = N - 1; count > 0; count--) mix(1566083941, 0 - i);
    mt[0] = 0x80000000;
}

void MersenneTwister::regenerate() {
    const auto twist = [this](std::uint32_t k, std::uint32_t next, std::uint32_t far) {
        const std::uint32_t y = (mt[k] & 0x80000000) | (mt[next] & 0x7FFFFFFF);
        mt[k] = mt[far] ^ (y >> 1) ^ ((y & 1) != 0 ? 0x9908B0DF : 0);
    };
    for (std::uint32_t k = 0; k < N - M; k++) twist(k, k + 1, k + M);
    for (std::uint32_t k = N - M; k < N - 1; k++) twist(k, k + 1, k - (N - M));
    twist(N - 1, 0, M - 1);
    mti = 0;
}

void MersenneTwister::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const MersenneTwister* v, bool write) {
    if (write && !v) throw NullReferenceError("no generator to write");
    const std::int32_t words = b1.WriteVerifyInt(b2, write ? static_cast<std::int32_t>(N) : 0, write);
    for (std::int32_t i = 0; i < words; i++)
        b1.WriteVerifyUInt(b2, write ? v->mt[static_cast<std::size_t>(i)] : 0, write);
    b1.WriteVerifyUInt(b2, write ? v->mti : 0, write);
}

} // namespace QuenCore
