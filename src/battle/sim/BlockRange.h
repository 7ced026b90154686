// Blocks of a spatial hash, both ends included. Empty at first.
#pragma once

#include <cstdint>

namespace ZOLBattle {

struct BlockRange {
    std::int16_t x0 = 0, z0 = 0, x1 = -1, z1 = -1;

    bool empty() const { return x1 < x0; }
    void clear() { *this = {}; }
    friend bool operator==(const BlockRange&, const BlockRange&) = default;
};

} // namespace ZOLBattle
