#include "core/NumberText.h"

#include "core/Errors.h"
#include "core/Strings.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>

namespace QuenCore::NumberText {

namespace {

constexpr int kFloatDigits = 7;
constexpr int kDoubleDigits = 15;

std::string notFinite(double number) { return std::isnan(number) ? "NaN" : number > 0 ? "Infinity" : "-Infinity"; }

// The number rounded to `precision` significant digits, plain or in the form "1.5E+20".
std::string general(double number, int precision) {
    if (!std::isfinite(number)) return notFinite(number);
    if (number == 0) return "0";
    char scientific[32]; // "-1.50000000000000e-07"
    const char* const end =
        std::to_chars(scientific, std::end(scientific), number, std::chars_format::scientific, precision - 1).ptr;
    const char* const mark = std::find(static_cast<const char*>(scientific), end, 'e');
    int exponent = 0;
    std::from_chars(mark[1] == '+' ? mark + 2 : mark + 1, end, exponent);

    std::string digits;
    for (const char* at = scientific; at < mark; at++)
        if (*at != '-' && *at != '.') digits += *at;
    digits.erase(digits.find_last_not_of('0') + 1);
    const int count = static_cast<int>(digits.size());

    std::string text = number < 0 ? "-" : "";
    if (exponent < -5 || exponent >= precision) {
        text += digits[0];
        if (count > 1) text.append(".").append(digits, 1);
        text.append(exponent < 0 ? "E-" : "E+");
        if (std::abs(exponent) < 10) text += '0';
        return text + std::to_string(std::abs(exponent));
    }
    if (exponent < 0) return text.append("0.").append(static_cast<std::size_t>(-exponent - 1), '0') + digits;
    if (count <= exponent + 1) return text + digits.append(static_cast<std::size_t>(exponent + 1 - count), '0');
    return text + digits.insert(static_cast<std::size_t>(exponent + 1), 1, '.');
}

} // namespace

std::string general(float number) { return general(number, kFloatDigits); }
std::string general(double number) { return general(number, kDoubleDigits); }
std::string general(std::int64_t number) { return std::to_string(number); }

std::string json(double number) {
    if (!std::isfinite(number)) return "null";
    std::string text = general(number, kDoubleDigits);
    if (text.find_first_of(".E") == std::string::npos) text += ".0";
    return text;
}

namespace {

enum class Outcome { Parsed, Malformed, OutOfRange };

bool isDigit(char c) { return c >= '0' && c <= '9'; }

template<std::integral Integer>
Outcome read(std::string_view text, Integer& number) {
    if (text.starts_with('+'))
        text.remove_prefix(1);
    else if (std::unsigned_integral<Integer> && text.starts_with('-')) {
        // "-0" is a number of every kind, "-5" is too small for this one.
        std::int64_t negative = 0;
        const Outcome outcome = read(text, negative);
        number = 0;
        return outcome == Outcome::Parsed && negative != 0 ? Outcome::OutOfRange : outcome;
    }
    const char* const end = text.data() + text.size();
    const auto [rest, error] = std::from_chars(text.data(), end, number);
    if (error == std::errc::invalid_argument || rest != end) return Outcome::Malformed;
    return error == std::errc() ? Outcome::Parsed : Outcome::OutOfRange;
}

template<std::floating_point Real>
Outcome read(std::string_view text, Real& number) {
    std::string plain; // without "+" and the marks between thousands
    std::size_t at = 0;
    const auto digits = [&](bool grouped) {
        std::size_t count = 0;
        for (; at < text.size() && (isDigit(text[at]) || (grouped && count > 0 && text[at] == ',')); at++)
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
        if (digits(false) == 0) return Outcome::Malformed;
    }
    if (at != text.size()) return Outcome::Malformed;
    number = static_cast<Real>(std::strtod(plain.c_str(), nullptr)); // infinity when too large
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
