// Numbers to and from fixed text: the same on every device and in every language, with "." as the decimal point.
// What only a player reads goes through Culture.h.
#pragma once

#include "core/Value.h"

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace QuenCore::NumberText {

// "1.5", "100", "1.5E+20": at most 7 significant digits for a float, 15 for a double.
std::string general(float number);
std::string general(double number);
// The same digits without an exponent.
std::string plain(float number);
std::string plain(double number);

// As JSON has it: the general form of a double, with ".0" when it would read as an integer. Infinities and
// not-a-number, which JSON lacks, give "null". Uses up to 32 characters and gives the end.
char* json(double number, char* to);

// `form` is "F2" (exactly 2 decimals), "D3" (at least 3 digits), "X" or "X8" (hexadecimal), "N0" and "P" (as the player
// reads them) or a pattern: "0", "000", "0.00", "0.#", "0.#%", "#.0", "+#;-#;0". Halves are rounded away from zero.
// An empty form is the general one. Values other than numbers give their text.
std::string format(const Value& value, std::string_view form);
// The same for a plain decimal number of any length: what a pattern needs of exact numbers.
std::string pattern(std::string_view decimal, std::string_view form);

// Replaces "{0}" and "{1:F2}" by the arguments; "{{" and "}}" stand for braces. A FormatError when the template is
// malformed or asks for an argument that isn't there.
std::string fill(std::string_view form, std::span<const Value> arguments);
template<class... Arguments>
std::string fillWith(std::string_view form, const Arguments&... arguments) {
    return fill(form, std::array<Value, sizeof...(Arguments)>{Value::of(arguments)...});
}

// T: std::int32_t, std::int64_t, std::uint32_t, float, double. White space around is allowed. Integers take a sign and
// digits only; reals also a fraction, an exponent and "," between thousands.
template<class T>
T parse(std::string_view text); // FormatError, OverflowError
template<class T>
std::optional<T> tryParse(std::string_view text);

} // namespace QuenCore::NumberText
