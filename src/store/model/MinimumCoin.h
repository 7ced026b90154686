// The fewest coins that make an amount, of given values: packs of a currency, for instance. What was worked out is
// kept.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace ZOL {

class MinimumCoin {
public:
    using Counts = std::vector<std::int64_t>; // of each value, in the order given

    explicit MinimumCoin(std::vector<std::int64_t> coinValueArray);
    // For the largest amount up to the target that the coins can make: `foundValue`.
    const Counts& CalculateMinimumCoin(std::int64_t targetValue, std::int64_t& foundValue);

private:
    const std::vector<std::int64_t> _coinValueArray;
    std::int64_t _highWaterMark = 0;
    std::map<std::int64_t, Counts> _calculateCache;
};

} // namespace ZOL
