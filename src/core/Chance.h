// Chance where nothing depends on it being repeatable elsewhere: effects, sounds, idle times, order of tips. Battles
// and missions draw from their own seeded generators, ids from newGuid.
#pragma once

#include <cstdint>
#include <iterator>
#include <utility>

namespace QuenCore {

class Chance {
public:
    explicit Chance(std::uint64_t seed = 0) : state(seed) {}

    // The process's own, for the main thread. It starts with seed 0.
    static Chance& shared();

    // Both ends included.
    float real() { return real(0, 1); }
    float real(float min, float max);

    // `max` excluded; `min` when they are equal.
    int integer(int min, int max);

    // Swaps each element with one from its place to the end.
    template<class Range>
    void shuffle(Range&& range) {
        const int count = int(std::size(range));
        for (int i = 0; i < count; i++) std::swap(std::begin(range)[i], std::begin(range)[integer(i, count)]);
    }

private:
    std::uint32_t next();

    std::uint64_t state;
};

} // namespace QuenCore
