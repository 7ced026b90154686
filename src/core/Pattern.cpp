/*
 * Searches text with ICU's regular expressions. A Pattern holds one Compiled expression, shared by
 * its copies and not changed by searching. Each call of matches, first or replace makes its own
 * Search, which clones the expression, converts the text to UTF-16 and walks from match to match.
 * Positions are therefore UTF-16 units, and results are converted back on the way out.
 */
#include "core/Pattern.h"

#include "core/Errors.h"
#include "core/Utf.h"

#include <unicode/uregex.h>

namespace QuenCore {
namespace {

void check(UErrorCode status, const char* what) {
    if (U_FAILURE(status)) throw FormatError(std::string(what) + ": " + u_errorName(status));
}

} // namespace

struct Pattern::Compiled {
    explicit Compiled(std::string_view expression) {
        const std::u16string units = Utf::toUtf16(expression);
        UErrorCode status = U_ZERO_ERROR;
        // When this fails, check throws out of the constructor and the destructor doesn't run; ICU
        // has then returned null, so nothing is left to close.
        regex = uregex_open(units.data(), int32_t(units.size()), 0, nullptr, &status);
        check(status, "no regular expression");
    }
    ~Compiled() { uregex_close(regex); }
    Compiled(const Compiled&) = delete;

    URegularExpression* regex;
};

// One walk over a text, on a copy of the expression: the original stays free for other searches.
class Pattern::Search {
public:
    Search(const Compiled& compiled, std::string_view text) : units(Utf::toUtf16(text)) {
        regex = uregex_clone(compiled.regex, &status);
        // ICU keeps a pointer to the units instead of copying them, so `units` must neither change
        // nor move while the search lives.
        uregex_setText(regex, units.data(), int32_t(units.size()), &status);
    }
    ~Search() { uregex_close(regex); }
    Search(const Search&) = delete;

    bool next() {
        const bool found = uregex_findNext(regex, &status);
        // ICU calls do nothing once `status` holds a failure, so this also reports a failed clone
        // or setText. The methods below describe the current match and need a next() that gave
        // true.
        check(status, "search failed");
        return found;
    }

    int groups() { return uregex_groupCount(regex, &status); }
    size_t begin() { return size_t(uregex_start(regex, 0, &status)); }
    size_t end() { return size_t(uregex_end(regex, 0, &status)); }

    std::string group(int index) {
        const int begin = uregex_start(regex, index, &status);
        // ICU gives -1 for a group that took no part: "(a)(b)?" on "a" has an empty group 2.
        if (begin < 0) return {};
        return part(size_t(begin), size_t(uregex_end(regex, index, &status)));
    }

    std::string part(size_t begin, size_t end) const {
        return Utf::fromUtf16(std::u16string_view(units).substr(begin, end - begin));
    }

    std::string rest(size_t begin) const { return part(begin, units.size()); }

private:
    std::u16string units;
    URegularExpression* regex;
    UErrorCode status = U_ZERO_ERROR;
};

Pattern::Pattern(std::string_view expression) : compiled(std::make_shared<Compiled>(expression)) {}

bool Pattern::matches(std::string_view text) const { return Search(*compiled, text).next(); }

std::optional<std::vector<std::string>> Pattern::first(std::string_view text) const {
    Search search(*compiled, text);
    if (!search.next()) return std::nullopt;
    std::vector<std::string> groups;
    // groupCount leaves out the whole match, hence "<=".
    for (int i = 0; i <= search.groups(); i++) groups.push_back(search.group(i));
    return groups;
}

std::string Pattern::replace(std::string_view text, Replacement replacement) const {
    Search search(*compiled, text);
    std::string replaced;
    size_t copied = 0;
    while (search.next()) {
        replaced += search.part(copied, search.begin());
        replaced += replacement(search.group(0));
        // `copied` is the end of the last match. With "[0-9]+" replaced by "#", "a1b2" adds "a#",
        // then "b#", and the rest from 4 is empty. Without a match the rest is the whole text.
        copied = search.end();
    }
    return replaced + search.rest(copied);
}

} // namespace QuenCore
