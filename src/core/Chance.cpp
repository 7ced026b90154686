#include "core/Chance.h"

#include <cmath>

namespace QuenCore {

Chance& Chance::shared() {
    static Chance chance;
    return chance;
}

// SplitMix64: any seed will do, and its upper bits pass every common test.
std::uint32_t Chance::next() {
    state += 0x9E3779B97F4A7C15u;
    std::uint64_t z = state;
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9u;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EBu;
    return std::uint32_t((z ^ (z >> 31)) >> 32);
}

float Chance::real(float min, float max) {
    const float part = float(next() >> 8) / float(0xFFFFFF);
    return std::lerp(min, max, part);
}

int Chance::integer(int min, int max) {
    const std::int64_t span = std::int64_t(max) - min;
    if (span == 0) return min;
    // An upside-down range counts down from min.
    const std::uint64_t size = std::uint64_t(span < 0 ? -span : span);
    const std::int64_t offset = std::int64_t(size * next() >> 32);
    return int(span < 0 ? min - offset : min + offset);
}

} // namespace QuenCore
