#include "core/Culture.h"

#include "core/Date.h"
#include "core/Errors.h"
#include "core/Utf.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <map>
#include <memory>
#include <unicode/ucol.h>
#include <unicode/udat.h>
#include <unicode/uloc.h>
#include <unicode/unumberformatter.h>

namespace QuenCore::Culture {
namespace {

template<auto close>
struct Closer {
    template<class T>
    void operator()(T* opened) const {
        close(opened);
    }
};
using Collator = std::unique_ptr<UCollator, Closer<ucol_close>>;
using NumberFormat = std::unique_ptr<UNumberFormatter, Closer<unumf_close>>;
using Number = std::unique_ptr<UFormattedNumber, Closer<unumf_closeResult>>;
using DateFormat = std::unique_ptr<UDateFormat, Closer<udat_close>>;

void check(UErrorCode status) {
    if (U_FAILURE(status)) throw Error(std::string("language data: ") + u_errorName(status));
}

// What depends on the language alone, made when first needed.
struct Language {
    std::string locale = "en_US";
    Collator collator;
    std::map<std::string, NumberFormat> numberFormats; // by skeleton
    std::string groupMark, decimalMark;                // empty until they are asked for
    bool groupsFour = true;                            // "1 234"; else only longer ones have groups
};

Language& language() {
    static Language current;
    return current;
}

const UNumberFormatter* numberFormat(const std::string& skeleton) {
    NumberFormat& format = language().numberFormats[skeleton];
    if (!format) {
        const std::u16string units = Utf::toUtf16(skeleton);
        UErrorCode status = U_ZERO_ERROR;
        format.reset(
            unumf_openForSkeletonAndLocale(units.data(), int32_t(units.size()), language().locale.c_str(), &status));
        check(status);
    }
    return format.get();
}

std::string formatNumber(double value, int decimals, const std::string& style) {
    // Rounded from the digits that a reader sees: 2.675 is 2.68, though the stored number lies below.
    std::array<char, 32> digits;
    const char* end = std::to_chars(digits.begin(), digits.end(), value, std::chars_format::general, 15).ptr;

    const std::string precision = decimals > 0 ? "." + std::string(size_t(decimals), '0') : "precision-integer";
    const UNumberFormatter* format = numberFormat(style + precision + " rounding-mode-half-up sign-negative");
    UErrorCode status = U_ZERO_ERROR;
    const Number result(unumf_openResult(&status));
    unumf_formatDecimal(format, digits.data(), int32_t(end - digits.data()), result.get(), &status);

    std::array<UChar, 512> text; // the largest double has 309 digits and 102 marks
    const int32_t length = unumf_resultToString(result.get(), text.data(), int32_t(text.size()), &status);
    check(status);
    return Utf::fromUtf16({text.data(), size_t(length)});
}

// The calendar fields as if they were UTC: the device's time zone has been applied already.
double millisecondsOf(const CalendarTime& t) {
    const std::int64_t day = Date::UTC(t.year, t.month - 1, t.day);
    return double(day + ((t.hour * 60 + t.minute) * 60 + t.second) * 1000 + t.millisecond);
}

std::string formatDate(double milliseconds, UDateFormatStyle time, UDateFormatStyle date, std::u16string_view pattern) {
    UErrorCode status = U_ZERO_ERROR;
    const DateFormat format(
        udat_open(time, date, language().locale.c_str(), u"GMT", -1, pattern.data(), int32_t(pattern.size()), &status));
    std::array<UChar, 128> text;
    const int32_t length = udat_format(format.get(), milliseconds, text.data(), int32_t(text.size()), nullptr, &status);
    check(status);
    return Utf::fromUtf16({text.data(), size_t(length)});
}

} // namespace

void set(std::string_view name) {
    std::array<char, ULOC_FULLNAME_CAPACITY> locale;
    UErrorCode status = U_ZERO_ERROR;
    int32_t length =
        uloc_forLanguageTag(std::string(name).c_str(), locale.data(), int32_t(locale.size()), nullptr, &status);
    // Arabic digits would stand beside those of numbers that are written without a language.
    if (length > 0) length = uloc_setKeywordValue("numbers", "latn", locale.data(), int32_t(locale.size()), &status);
    language() = {};
    if (U_SUCCESS(status) && length > 0) language().locale.assign(locale.data(), size_t(length));
}

std::string number(std::int64_t value) {
    UErrorCode status = U_ZERO_ERROR;
    const Number result(unumf_openResult(&status));
    unumf_formatInt(numberFormat("precision-integer"), value, result.get(), &status);
    std::array<UChar, 64> text;
    const int32_t length = unumf_resultToString(result.get(), text.data(), int32_t(text.size()), &status);
    check(status);
    return Utf::fromUtf16({text.data(), size_t(length)});
}

std::string number(double value, int decimals) { return formatNumber(value, decimals, ""); }

// With its marks.
static const Language& marked() {
    Language& current = language();
    if (!current.decimalMark.empty()) return current;
    const std::string sample = number(12345.5, 1);
    const size_t hundreds = sample.find("345");
    current.groupMark = sample.substr(2, hundreds - 2);
    current.decimalMark = sample.substr(hundreds + 3, sample.size() - hundreds - 4);
    current.groupsFour = number(1234).size() > 4;
    return current;
}

static constexpr const char* kDigits = "0123456789";

std::string localized(std::string_view number) {
    const Language& marks = marked();
    const size_t begin = std::min(number.find_first_of(kDigits), number.size());
    const size_t end = std::min(number.find_first_not_of(kDigits, begin), number.size());
    std::string text(number.substr(0, begin));
    for (size_t i = begin; i < end; i++) {
        if (i > begin && (end - i) % 3 == 0 && (end - begin > 4 || marks.groupsFour)) text += marks.groupMark;
        text += number[i];
    }
    const bool hasFraction = end < number.size() && number[end] == '.';
    return text + (hasFraction ? marks.decimalMark : "") + std::string(number.substr(end + hasFraction));
}

std::string withoutGroups(std::string_view number) {
    const std::string& mark = marked().groupMark;
    std::string text(number);
    for (size_t i = text.find(mark); !mark.empty() && i != std::string::npos; i = text.find(mark, i)) {
        const size_t begin = i + mark.size(), end = std::min(text.find_first_not_of(kDigits, begin), text.size());
        const bool isFraction = text.substr(0, i) == "0" || text.substr(0, i) == "-0"; // of no language: "0.125"
        if (end - begin == 3 && !isFraction)
            text.erase(i, mark.size());
        else
            i = begin;
    }
    return text;
}

std::string percent(double value, int decimals) { return formatNumber(value, decimals, "percent scale/100 "); }

std::string duration(std::int64_t count, const std::string& unit) {
    return formatNumber(double(count), 0, "unit/" + unit + " unit-width-narrow ");
}

std::string dateAndTime(Date date) {
    return formatDate(millisecondsOf(CalendarTime::local(date)), UDAT_MEDIUM, UDAT_SHORT, {});
}

std::string monthName(int month, bool isShort) {
    return formatDate(double(Date::UTC(2000, month - 1, 1)), UDAT_PATTERN, UDAT_PATTERN, isShort ? u"MMM" : u"MMMM");
}

std::string dayName(int weekday, bool isShort) {
    const std::int64_t day = Date::UTC(2000, 0, 2 + weekday); // 2 January was a Sunday
    return formatDate(double(day), UDAT_PATTERN, UDAT_PATTERN, isShort ? u"EEE" : u"EEEE");
}

int compare(std::string_view a, std::string_view b) {
    UErrorCode status = U_ZERO_ERROR;
    Collator& collator = language().collator;
    if (!collator) collator.reset(ucol_open(language().locale.c_str(), &status));
    const int order =
        ucol_strcollUTF8(collator.get(), a.data(), int32_t(a.size()), b.data(), int32_t(b.size()), &status);
    check(status);
    return order;
}

} // namespace QuenCore::Culture
