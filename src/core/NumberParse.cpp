/*
 * Turns text into integers and reals by means of std::from_chars. parse and tryParse trim the text
 * and call the read overload that fits T, which reports an Outcome instead of throwing; parse
 * makes exceptions of it, tryParse an empty optional. The integer overload passes the text on
 * nearly as it is, while the one for reals first copies it into a plainer spelling for realOf.
 * Only integers can be OutOfRange: a real that is too large becomes infinity, one too close to 0
 * becomes 0.
 */
#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Strings.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace QuenCore::NumberText {

namespace {

enum class Outcome { Parsed, Malformed, OutOfRange };

template<std::integral Integer>
Outcome read(std::string_view text, Integer& number) {
    // from_chars takes no leading "+", so it is dropped here. The check after it keeps "+-5" from
    // passing as -5.
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return Outcome::Malformed;
    } else if (std::unsigned_integral<Integer> && text.starts_with('-')) {
        // "-0" is a number of every kind, "-5" is too small for this one.
        std::int64_t negative = 0;
        const Outcome outcome = read(text, negative);
        number = 0;
        return outcome == Outcome::Parsed && negative != 0 ? Outcome::OutOfRange : outcome;
    }
    const char* const end = text.data() + text.size();
    const auto [rest, error] = std::from_chars(text.data(), end, number);
    // Even when the value overflows, from_chars moves past all its digits, so for 32 bits
    // "99999999999x" is Malformed and not OutOfRange.
    if (error == std::errc::invalid_argument || rest != end) return Outcome::Malformed;
    return error == std::errc() ? Outcome::Parsed : Outcome::OutOfRange;
}

// Of digits that are known to be a number. The process's locale has no say in it.
double realOf(const std::string& digits) {
    double number = 0;
    const auto [rest, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error == std::errc()) return number;
    // Too far from 0, or too near to it.
    const std::size_t exponent = digits.find('e');
    // On a range error from_chars leaves no value, so the text must tell which way it went:
    // "1e-400" has "-" behind the "e" and gives 0, "1e400" gives infinity. Without an exponent, a
    // point before the first non-zero digit means tiny.
    const bool isTiny =
        exponent != digits.npos ? digits[exponent + 1] == '-' : digits.find('.') < digits.find_first_of("123456789");
    return std::copysign(isTiny ? 0 : std::numeric_limits<double>::infinity(), digits.starts_with('-') ? -1.0 : 1.0);
}

template<std::floating_point Real>
Outcome read(std::string_view text, Real& number) {
    std::string plain; // without "+" and the marks between thousands
    std::size_t at = 0;
    const auto digits = [&](bool grouped) {
        std::size_t count = 0;
        // Commas pass only after a digit and before the point, and their spacing doesn't matter:
        // "1,234.5" becomes "1234.5", and "1,2" is 12.
        for (; at < text.size() && (Strings::isDigit(text[at]) || (grouped && count > 0 && text[at] == ',')); at++)
            if (text[at] != ',') plain += text[at], count++;
        return count;
    };
    const auto sign = [&] {
        if (at < text.size() && (text[at] == '-' || text[at] == '+')) {
            if (text[at] == '-') plain += '-';
            at++;
        }
    };
    sign();
    std::size_t count = digits(true);
    if (at < text.size() && text[at] == '.') {
        plain += '.';
        at++;
        count += digits(false);
    }
    if (count == 0) return Outcome::Malformed;
    if (at < text.size() && (text[at] == 'e' || text[at] == 'E')) {
        plain += 'e';
        at++;
        sign();
        // Besides refusing "1e", this guarantees realOf a character behind the "e".
        if (digits(false) == 0) return Outcome::Malformed;
    }
    if (at != text.size()) return Outcome::Malformed;
    number = static_cast<Real>(realOf(plain));
    return Outcome::Parsed;
}

} // namespace

template<class T>
T parse(std::string_view text) {
    T number{};
    switch (read(Strings::trim(text), number)) {
    case Outcome::Parsed: return number;
    case Outcome::Malformed: throw FormatError("not a number: \"" + std::string(text) + '"');
    case Outcome::OutOfRange: break;
    }
    throw OverflowError(std::string(text) + " is out of range");
}

template<class T>
std::optional<T> tryParse(std::string_view text) {
    T number{};
    return read(Strings::trim(text), number) == Outcome::Parsed ? std::optional(number) : std::nullopt;
}

// The templates are defined in this source file, so another T needs a line here or it won't link.
template std::int32_t parse(std::string_view);
template std::int64_t parse(std::string_view);
template std::uint32_t parse(std::string_view);
template float parse(std::string_view);
template double parse(std::string_view);
template std::optional<std::int32_t> tryParse(std::string_view);
template std::optional<std::int64_t> tryParse(std::string_view);
template std::optional<std::uint32_t> tryParse(std::string_view);
template std::optional<float> tryParse(std::string_view);
template std::optional<double> tryParse(std::string_view);

} // namespace QuenCore::NumberText
