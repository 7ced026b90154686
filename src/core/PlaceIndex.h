// Finds the place of a key in a map that keeps its entries in a list. Maps of a few entries search the list instead.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace QuenCore {

class PlaceIndex {
public:
    static constexpr std::uint32_t kNone = ~0u;
    static constexpr std::uint32_t kWorthwhile = 16; // maps with more entries have an index

    // The place of which `isIt` says yes, or kNone.
    template<class IsIt>
    std::uint32_t find(std::size_t hash, const IsIt& isIt) const {
        for (std::size_t at = spread(hash);; at++) {
            const std::uint32_t place = places_[at & mask_];
            if (place == kNone || isIt(place)) return place;
        }
    }

    // False when there is no room for another entry: `reset` and add all of them again. A removed entry needs no call:
    // whoever comes to its place finds another key there, or none.
    bool add(std::size_t hash, std::uint32_t place) {
        if (2 * (entries_ + 1) > places_.size()) return false;
        std::size_t at = spread(hash);
        while (places_[at & mask_] != kNone) at++;
        places_[at & mask_] = place;
        entries_++;
        return true;
    }

    // Makes it empty, with room for three times `count` entries.
    void reset(std::uint32_t count) {
        std::size_t size = 32;
        while (size < 6 * std::size_t{count}) size *= 2;
        places_.assign(size, kNone);
        mask_ = size - 1;
        entries_ = 0;
    }

private:
    // Identifiers and addresses differ in their low bits only.
    static std::size_t spread(std::size_t hash) {
        hash *= 0x9E3779B97F4A7C15;
        return hash ^ (hash >> 32);
    }

    std::vector<std::uint32_t> places_;
    std::size_t mask_ = 0;
    std::size_t entries_ = 0; // those of removed entries too
};

} // namespace QuenCore
