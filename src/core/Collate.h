// The one order of texts on which data, digests and the simulation may depend: the same on every device and in every
// language. (Names that a player reads are sorted by Culture.h instead.)
#pragma once

#include <string_view>

namespace QuenCore {

// Below, equal to or above 0. Alphabetical first, then lower before upper case: "" < "_a" < "1" < "a" < "A" < "b".
// Two different texts are never equal.
int collate(std::string_view a, std::string_view b);

// For std::map, std::set and stableSort.
struct CollateLess {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return collate(a, b) < 0; }
};

} // namespace QuenCore
