#include "core/Collate.h"

#include "core/Errors.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <unicode/ucol.h>

namespace QuenCore {
namespace {

const UCollator* rootCollator() {
    static const UCollator* const collator = [] {
        UErrorCode status = U_ZERO_ERROR;
        UCollator* opened = ucol_open("", &status); // the root order: no language's own rules
        ucol_setAttribute(opened, UCOL_ALTERNATE_HANDLING, UCOL_NON_IGNORABLE, &status);
        ucol_setAttribute(opened, UCOL_NUMERIC_COLLATION, UCOL_OFF, &status);
        ucol_setAttribute(opened, UCOL_STRENGTH, UCOL_TERTIARY, &status);
        if (U_FAILURE(status)) throw Error("no collation data");
        return opened;
    }();
    return collator;
}

// The root order of ASCII characters. Keys hardly ever have others, so that their order rests on this table alone and
// not on the language data of a device.
constexpr std::string_view kAsciiOrder = " _-,;:!?.'\"()[]{}@*/\\&#%`^+<=>|~$0123456789abcdefghijklmnopqrstuvwxyz";

constexpr std::array<std::uint8_t, 128> kPlaces = [] {
    std::array<std::uint8_t, 128> places{}; // 0: not in the table
    for (size_t i = 0; i < kAsciiOrder.size(); i++) places[size_t(kAsciiOrder[i])] = std::uint8_t(i + 1);
    for (size_t c = 'A'; c <= 'Z'; c++) places[c] = places[c + 32];
    return places;
}();

bool isInTable(std::string_view text) {
    return std::all_of(text.begin(), text.end(), [](unsigned char c) { return c < kPlaces.size() && kPlaces[c] > 0; });
}

int compareByTable(std::string_view a, std::string_view b) {
    const size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; i++) {
        if (const int order = kPlaces[size_t(a[i])] - kPlaces[size_t(b[i])]) return order;
    }
    if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
    return -a.compare(b); // only letter case is left: lower comes first
}

} // namespace

int collate(std::string_view a, std::string_view b) {
    if (isInTable(a) && isInTable(b)) return compareByTable(a, b);
    UErrorCode status = U_ZERO_ERROR;
    const int order =
        ucol_strcollUTF8(rootCollator(), a.data(), int32_t(a.size()), b.data(), int32_t(b.size()), &status);
    return order != 0 ? order : a.compare(b);
}

} // namespace QuenCore
