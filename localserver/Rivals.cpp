#include "localserver/Rivals.h"

#include <array>
#include <cmath>

namespace localserver {

namespace {

constexpr double kBestScore = 1500; // at the end

} // namespace

// A few are far ahead of a long tail.
std::int64_t Rivals::score(std::int64_t place) const {
    return static_cast<std::int64_t>(kBestScore * progress_ / std::pow(1 + static_cast<double>(place) / 20, 0.7));
}

std::int64_t Rivals::countAbove(std::int64_t score) const {
    std::int64_t low = 0, high = kCount;
    while (low < high) {
        const std::int64_t middle = (low + high) / 2;
        if (this->score(middle) > score)
            low = middle + 1;
        else
            high = middle;
    }
    return low;
}

std::string Rivals::name(std::int64_t place) const {
    constexpr std::array kFirstNames{"Ada",   "Bo",   "Cleo", "Dario", "Edda", "Finn",  "Greta", "Hugo",  "Ines",
                                     "Jonah", "Kira", "Levi", "Mara",  "Nico", "Olga",  "Pia",   "Quinn", "Rosa",
                                     "Sam",   "Tess", "Udo",  "Vera",  "Wim",  "Xenia", "Yara",  "Zoe"};
    constexpr std::array kSurnames{"Moss",  "Flint",  "Hale", "Stone", "Reed",  "Marsh", "Crow",
                                   "Wolfe", "Barrow", "Pike", "Rust",  "Ember", "Frost", "Slate",
                                   "Thorn", "Vale",   "Wick", "Ashby", "Brand"};
    const auto mixed = (static_cast<std::uint64_t>(start_) + static_cast<std::uint64_t>(place)) * 0x9E3779B97F4A7C15u;
    return std::string(kFirstNames[(mixed >> 20) % kFirstNames.size()]) + ' ' +
           kSurnames[(mixed >> 40) % kSurnames.size()];
}

} // namespace localserver
