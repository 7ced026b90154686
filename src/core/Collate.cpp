#include "core/Collate.h"

#include "core/Errors.h"

#include <algorithm>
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

// Most keys are such, and their bytes are in collation order already.
bool isPlain(std::string_view text) {
    return std::all_of(text.begin(), text.end(),
                       [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9'); });
}

} // namespace

int collate(std::string_view a, std::string_view b) {
    if (!isPlain(a) || !isPlain(b)) {
        UErrorCode status = U_ZERO_ERROR;
        const UCollationResult order =
            ucol_strcollUTF8(rootCollator(), a.data(), int32_t(a.size()), b.data(), int32_t(b.size()), &status);
        if (order != UCOL_EQUAL) return order;
    }
    return a.compare(b);
}

} // namespace QuenCore
