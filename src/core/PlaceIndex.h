// Finds the place of a key in a map that keeps its entries in a list. Maps of a few entries have none and search the
// list instead. What an index costs them is one pointer.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace QuenCore {

class PlaceIndex {
public:
    static constexpr std::uint32_t kNone = ~0u;

    // The place below `used` of which `isIt` says yes, or kNone. `hash()` is that of the key.
    template<class Hash, class IsIt>
    std::uint32_t find(const Hash& hash, std::uint32_t used, const IsIt& isIt) const {
        if (table_) {
            for (std::size_t at = spread(hash());; at++) {
                const std::uint32_t place = table_->places[at & table_->mask];
                if (place == kNone || isIt(place)) return place;
            }
        }
        for (std::uint32_t place = 0; place < used; place++)
            if (isIt(place)) return place;
        return kNone;
    }

    // To be called for each new entry, when it is one of `count`. `each(add)` calls add(hash, place) for all of them.
    // A removed entry needs no call: whoever comes to its place finds another key there, or none.
    template<class Hash, class Each>
    void add(const Hash& hash, std::uint32_t place, std::uint32_t count, const Each& each) {
        if (!table_ && count <= kFew) return;
        if (table_ && 2 * (table_->entries + 1) <= table_->places.size()) return table_->add(hash(), place);
        auto table = std::make_unique<Table>(count);
        each([&](std::size_t hash, std::uint32_t place) { table->add(hash, place); });
        table_ = std::move(table);
    }

private:
    static constexpr std::uint32_t kFew = 16;

    struct Table {
        explicit Table(std::size_t count) {
            std::size_t size = 64;
            while (size < 4 * count) size *= 2;
            places.assign(size, kNone);
            mask = size - 1;
        }
        void add(std::size_t hash, std::uint32_t place) {
            std::size_t at = spread(hash);
            while (places[at & mask] != kNone) at++;
            places[at & mask] = place;
            entries++;
        }
        std::vector<std::uint32_t> places;
        std::size_t mask;
        std::size_t entries = 0; // those of removed ones too
    };

    // Numbers and addresses differ in their low bits only.
    static std::size_t spread(std::size_t hash) {
        hash *= 0x9E3779B97F4A7C15;
        return hash ^ (hash >> 32);
    }

    std::unique_ptr<Table> table_;
};

} // namespace QuenCore
