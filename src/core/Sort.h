// The one way to sort. Equal elements keep their order, which is part of replays, and a comparison that contradicts
// itself (some of the game's do) still ends with every element in place.
#pragma once

#include "core/FunctionRef.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>

namespace QuenCore {

namespace detail {

// Sorts the numbers 0 to count - 1 into `order`; `scratch` is as long.
using CompareAt = FunctionRef<int(std::uint32_t a, std::uint32_t b)>;
void mergeSort(std::uint32_t* order, std::uint32_t* scratch, std::size_t count, CompareAt compare);

} // namespace detail

// `compare(a, b)` is below 0 when a comes first, above 0 when b does. When it throws, the range is as before.
template<class Range, class Compare>
void stableSort(Range&& range, const Compare& compare) {
    auto elements = std::begin(range);
    const std::size_t count = std::size(range);

    constexpr std::size_t kOnStack = 64;
    std::array<std::uint32_t, 2 * kOnStack> small;
    std::unique_ptr<std::uint32_t[]> large;
    if (count > kOnStack) large = std::make_unique_for_overwrite<std::uint32_t[]>(2 * count);
    std::uint32_t* const order = large ? large.get() : small.data();

    detail::mergeSort(order, order + count, count, [&](std::uint32_t a, std::uint32_t b) {
        const auto result = compare(elements[a], elements[b]);
        return (result > 0) - (result < 0);
    });

    // Moves the elements along each cycle of the order.
    for (std::uint32_t start = 0; start < count; start++) {
        if (order[start] == start) continue;
        auto first = std::move(elements[start]);
        std::uint32_t at = start;
        while (order[at] != start) {
            elements[at] = std::move(elements[order[at]]);
            at = std::exchange(order[at], at);
        }
        elements[at] = std::move(first);
        order[at] = at;
    }
}

// The reverse order, in which equal elements keep theirs too.
template<class Compare>
auto descending(Compare compare) {
    return [compare](const auto& a, const auto& b) { return compare(b, a); };
}

// Numbers (and whatever has "<") as a three-way comparison. Never subtract instead: differences overflow.
template<class T>
int compareValues(const T& a, const T& b) {
    return (b < a) - (a < b);
}

} // namespace QuenCore
