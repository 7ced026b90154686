/*
 * Works out the fewest coins for each amount from 1 upwards, building on the cached answers for
 * smaller amounts, and returns the answer for the largest amount up to the target that can be
 * made.
 */
#include "store/model/MinimumCoin.h"

#include "core/Log.h"

#include <iterator>
#include <numeric>

namespace ZOL {

MinimumCoin::MinimumCoin(std::vector<std::int64_t> coinValueArray) : _coinValueArray(std::move(coinValueArray)) {
    if (_coinValueArray.empty()) QuenCore::Log::Error("MinimumCoin invalid param");
    _calculateCache[0] = Counts(_coinValueArray.size());
}

const MinimumCoin::Counts& MinimumCoin::CalculateMinimumCoin(std::int64_t targetValue, std::int64_t& foundValue) {
    const auto total = [](const Counts& counts) {
        return std::accumulate(counts.begin(), counts.end(), std::int64_t());
    };
    while (_highWaterMark < targetValue) {
        const std::int64_t amount = ++_highWaterMark;
        Counts best;
        for (std::size_t i = 0; i < _coinValueArray.size(); i++) {
            const auto rest = _calculateCache.find(amount - _coinValueArray[i]);
            if (_coinValueArray[i] <= 0 || rest == _calculateCache.end()) continue;
            // With values 1, 5 and 12, amount 15 takes 3 coins by way of 10, against 4 by way of
            // 14 or 3. On a tie the earlier value stays.
            if (!best.empty() && total(rest->second) + 1 >= total(best)) continue;
            best = rest->second;
            best[i]++;
        }
        if (!best.empty()) _calculateCache[amount] = std::move(best);
    }
    // Entry 0 is there from the constructor, so something comes before `above`, for a negative
    // target too.
    const auto above = _calculateCache.upper_bound(std::max<std::int64_t>(0, targetValue));
    const auto found = std::prev(above);
    foundValue = found->first;
    return found->second;
}

} // namespace ZOL
