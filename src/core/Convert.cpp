#include "core/Convert.h"

#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Strings.h"

#include <cmath>
#include <limits>

namespace QuenCore::Convert {

namespace {

using Kind = Value::Kind;

[[noreturn]] void failCast(const Value& value, const char* wanted) {
    throw CastError(std::string(value.kindName()) + " doesn't convert to " + wanted);
}

template<class Integer>
Integer checked(std::int64_t number) {
    if (number < std::numeric_limits<Integer>::min() || number > std::numeric_limits<Integer>::max())
        throw OverflowError(std::to_string(number) + " is out of range");
    return static_cast<Integer>(number);
}

// To the nearest, halves to the even neighbour. Not-a-number overflows like everything else without an integer.
template<class Integer>
Integer rounded(double number) {
    const double whole = std::nearbyint(number);
    if (!(whole >= -0x1p63 && whole < 0x1p63)) throw OverflowError(NumberText::general(number) + " is out of range");
    return checked<Integer>(static_cast<std::int64_t>(whole));
}

template<class Integer>
Integer toInteger(const Value& value) {
    switch (value.kind()) {
    case Kind::Null: return 0;
    case Kind::Bool: return value.as<bool>();
    case Kind::Int32: return checked<Integer>(value.as<std::int32_t>());
    case Kind::Int64: return checked<Integer>(value.as<std::int64_t>());
    case Kind::UInt32: return checked<Integer>(value.as<std::uint32_t>());
    case Kind::Float: return rounded<Integer>(value.as<float>());
    case Kind::Double: return rounded<Integer>(value.as<double>());
    case Kind::Text: return NumberText::parse<Integer>(value.text());
    default: failCast(value, "an integer");
    }
}

template<class Real>
Real toReal(const Value& value) {
    switch (value.kind()) {
    case Kind::Null: return 0;
    case Kind::Bool: return value.as<bool>();
    case Kind::Int32: return static_cast<Real>(value.as<std::int32_t>());
    case Kind::Int64: return static_cast<Real>(value.as<std::int64_t>());
    case Kind::UInt32: return static_cast<Real>(value.as<std::uint32_t>());
    case Kind::Float: return value.as<float>();
    case Kind::Double: return static_cast<Real>(value.as<double>());
    case Kind::Text: return NumberText::parse<Real>(value.text());
    default: failCast(value, "a real number");
    }
}

} // namespace

std::int32_t toInt32(const Value& value) { return toInteger<std::int32_t>(value); }
std::int64_t toInt64(const Value& value) { return toInteger<std::int64_t>(value); }
std::uint32_t toUInt32(const Value& value) { return toInteger<std::uint32_t>(value); }
float toFloat(const Value& value) { return toReal<float>(value); }
double toDouble(const Value& value) { return toReal<double>(value); }

bool toBool(const Value& value) {
    switch (value.kind()) {
    case Kind::Null: return false;
    case Kind::Bool: return value.as<bool>();
    case Kind::Text: {
        const std::string_view text = Strings::trim(value.text());
        if (Strings::equalIgnoringCase(text, "true")) return true;
        if (Strings::equalIgnoringCase(text, "false")) return false;
        throw FormatError("neither true nor false: \"" + std::string(value.text()) + '"');
    }
    case Kind::Object:
    case Kind::Array:
    case Kind::Other: failCast(value, "a truth");
    default: return toDouble(value) != 0;
    }
}

Text toText(const Value& value) {
    switch (value.kind()) {
    case Kind::Null:
    case Kind::Text: return value.as<Text>();
    case Kind::Object:
    case Kind::Array:
    case Kind::Other: failCast(value, "text");
    default: return value.ToString();
    }
}

template<class T>
T element(const Value& value) {
    if constexpr (std::same_as<T, Text>)
        return toText(value);
    else if constexpr (std::same_as<T, std::string>)
        return toText(value).str();
    else {
        if (value.isNull()) failCast(value, "a number");
        if constexpr (std::same_as<T, bool>)
            return toBool(value);
        else if constexpr (std::integral<T>)
            return toInteger<T>(value);
        else
            return toReal<T>(value);
    }
}
template bool element(const Value&);
template std::int32_t element(const Value&);
template std::int64_t element(const Value&);
template std::uint32_t element(const Value&);
template float element(const Value&);
template double element(const Value&);
template Text element(const Value&);
template std::string element(const Value&);

} // namespace QuenCore::Convert
