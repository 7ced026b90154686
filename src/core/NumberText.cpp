#include "core/NumberText.h"

#include "core/FewBytes.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

namespace QuenCore::NumberText {

namespace {

using Wide = unsigned __int128;

constexpr int kFloatDigits = 7;
constexpr int kDoubleDigits = 15;

template<int base, std::size_t count>
constexpr std::array<Wide, count> powersOf() {
    std::array<Wide, count> powers{1};
    for (std::size_t i = 1; i < count; i++) powers[i] = powers[i - 1] * base;
    return powers;
}
constexpr auto kTens = powersOf<10, 39>();
constexpr auto kFives = powersOf<5, 33>();

// A number rounded to some significant digits, halves away from zero: `digits` has exactly so many, and the first of
// them counts 10^exponent.
struct Rounded {
    std::uint64_t digits;
    int exponent;
};

// By its exact digits, of which there may be hundreds.
Rounded roundRare(double number, int precision) {
    char text[800]; // "4.940656...e-324"
    const char* const end = std::to_chars(text, std::end(text), number, std::chars_format::scientific, 770).ptr;
    const char* const mark = std::find(static_cast<const char*>(text), end, 'e');
    int exponent = 0;
    std::from_chars(mark + 1 + (mark[1] == '+'), end, exponent);
    std::uint64_t digits = static_cast<std::uint64_t>(text[0] - '0');
    for (int i = 2; i <= precision; i++) digits = digits * 10 + static_cast<std::uint64_t>(text[i] - '0');
    if (text[precision + 1] >= '5') digits++;
    return {digits, exponent};
}

// `number` is above 0 and finite.
Rounded round(double number, int precision) {
    // number = mantissa * 2^power
    const auto bits = std::bit_cast<std::uint64_t>(number);
    const std::uint64_t mantissa = (bits & ((1ull << 52) - 1)) | 1ull << 52;
    const int power = static_cast<int>(bits >> 52) - 1075;

    Rounded result;
    if (number < 1e-17 || number > 1e37) {
        result = roundRare(number, precision);
    } else {
        // Within these bounds the integers below fit into 128 bits. The logarithm may come out one too small.
        result.exponent = (power + 52) * 78913 >> 18; // the logarithm of 2 is 78913 / 2^18
        for (;; result.exponent++) {
            const int scale = precision - 1 - result.exponent; // digits = number * 10^scale
            if (scale >= 0) {
                const Wide scaled = mantissa * kFives[static_cast<std::size_t>(scale)];
                const int shift = -(power + scale);
                result.digits =
                    static_cast<std::uint64_t>(shift > 0 ? ((scaled >> (shift - 1)) + 1) >> 1 : scaled << -shift);
            } else {
                const Wide divisor = kTens[static_cast<std::size_t>(-scale)] << std::max(-power, 0);
                result.digits =
                    static_cast<std::uint64_t>(((Wide{mantissa} << std::max(power, 0)) + divisor / 2) / divisor);
            }
            if (result.digits <= kTens[static_cast<std::size_t>(precision)]) break;
        }
    }
    if (result.digits == kTens[static_cast<std::size_t>(precision)]) {
        result.digits /= 10;
        result.exponent++;
    }
    return result;
}

enum class Form {
    General, // numbers far from 1 have an exponent
    Plain,   // never an exponent
    Json,    // general, and ".0" behind whole numbers
};

// Gives the end. May use 32 characters, and more for the plain form of numbers far from 1.
char* write(double number, int precision, Form form, char* to) {
    const auto copy = [&to](std::string_view text) { to += text.copy(to, text.size()); };
    const auto zeros = [&to](int count) { to = std::fill_n(to, count, '0'); };
    if (!std::isfinite(number)) {
        copy(std::isnan(number) ? "NaN" : number > 0 ? "Infinity" : "-Infinity");
        return to;
    }
    if (number == 0) {
        copy(form == Form::Json ? "0.0" : "0");
        return to;
    }
    if (number < 0) *to++ = '-';
    const Rounded rounded = round(std::abs(number), precision);
    char buffer[32] = {};
    FewBytes::digits(static_cast<std::uint32_t>(rounded.digits / 100'000'000), buffer);
    FewBytes::digits(static_cast<std::uint32_t>(rounded.digits % 100'000'000), buffer + 8);
    const char* const digits = buffer + 16 - precision;
    int count = precision;
    while (digits[count - 1] == '0') count--;

    const int exponent = rounded.exponent;
    if (exponent >= 0 && exponent < count - 1) { // the usual case: digits on both sides of the point
        std::memcpy(to, digits, 16);
        to[exponent + 1] = '.';
        std::memcpy(to + exponent + 2, digits + exponent + 1, 16);
        return to + count + 1;
    }
    const std::string_view all(digits, static_cast<std::size_t>(count));
    if (form != Form::Plain && (exponent < -5 || exponent >= precision)) {
        copy(all.substr(0, 1));
        if (count > 1) copy(".");
        copy(all.substr(1));
        copy(exponent < 0 ? "E-" : "E+");
        if (std::abs(exponent) < 10) copy("0");
        return std::to_chars(to, to + 3, std::abs(exponent)).ptr;
    }
    if (exponent < 0) {
        copy("0.");
        zeros(-exponent - 1);
        copy(all);
    } else {
        copy(all);
        zeros(exponent + 1 - count);
        if (form == Form::Json) copy(".0");
    }
    return to;
}

std::string text(double number, int precision, Form form) {
    char buffer[350];
    return {buffer, write(number, precision, form, buffer)};
}

} // namespace

std::string general(float number) { return text(number, kFloatDigits, Form::General); }
std::string general(double number) { return text(number, kDoubleDigits, Form::General); }
std::string plain(float number) { return text(number, kFloatDigits, Form::Plain); }
std::string plain(double number) { return text(number, kDoubleDigits, Form::Plain); }

char* json(double number, char* to) {
    if (!std::isfinite(number)) return std::copy_n("null", 4, to);
    return write(number, kDoubleDigits, Form::Json, to);
}

} // namespace QuenCore::NumberText
