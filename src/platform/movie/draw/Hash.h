// Numbers that tell whether something is still the same.
#pragma once

#include <bit>
#include <cstdint>

namespace movie {

inline std::uint64_t mix(std::uint64_t hash, std::uint64_t value) {
    hash = (hash ^ value) * 0x9E3779B97F4A7C15;
    return hash ^ hash >> 29;
}
inline std::uint64_t mix(std::uint64_t hash, float a, float b) {
    return mix(hash, std::uint64_t(std::bit_cast<std::uint32_t>(a)) << 32 | std::bit_cast<std::uint32_t>(b));
}

} // namespace movie
