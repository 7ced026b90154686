// The number of all card-battle arithmetic: signed fixed point with 32 fraction bits in one 64-bit integer.
// A battle is run again elsewhere and must match bit for bit, so each operation's rounding and overflow is fixed:
//
//   + -               wrap
//   *                 rounds toward minus infinity, wraps
//   /                 rounds to the nearest, halves away from zero; saturates; a zero divisor raises an error
//   %                 takes the dividend's sign
//   unary -, Abs(x)   saturate: the smallest value gives the largest
//   to an integer     rounds toward minus infinity
//   from a float      multiplies in single precision and cuts toward zero: 0.1f is raw 429496736
//
// Numbers convert by value (Fix64(3) is 3.0); raw bits go in through FromRaw. The operations on plain 64-bit integers
// take and give raw values.
#pragma once

#include "core/Round.h"

#include <array>
#include <bit>
#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace QuenCore {

class Fix64 {
public:
    constexpr Fix64() = default;
    // Of a 64-bit integer only the low 32 bits survive.
    template<std::integral Integer>
    explicit constexpr Fix64(Integer value) : m_rawValue(RawFromInt(static_cast<std::int64_t>(value))) {}
    explicit constexpr Fix64(float value) : m_rawValue(Round::towardZero<std::int64_t>(value * 0x1p32f)) {}
    explicit constexpr Fix64(double value) : m_rawValue(Round::towardZero<std::int64_t>(value * 0x1p32)) {}

    static constexpr Fix64 FromRaw(std::int64_t rawValue) {
        Fix64 number;
        number.m_rawValue = rawValue;
        return number;
    }
    static constexpr Fix64 newRaw(std::int64_t rawValue) { return FromRaw(rawValue); }
    static constexpr std::int64_t RawFromInt(std::int64_t value) { return wrap(bits(value) << 32); }
    constexpr std::int64_t RawValue() const { return m_rawValue; }
    constexpr void setRaw(std::int64_t rawValue) { m_rawValue = rawValue; }

    explicit constexpr operator std::int32_t() const { return static_cast<std::int32_t>(m_rawValue >> 32); }
    explicit constexpr operator std::int64_t() const { return m_rawValue >> 32; }
    explicit constexpr operator float() const { return static_cast<float>(m_rawValue) * 0x1p-32f; }
    explicit constexpr operator double() const { return static_cast<double>(m_rawValue) * 0x1p-32; }
    // Cut toward zero to 0 to 9 decimals: what cards and statistics show.
    double toDoublePrec(int prec) const;
    // All its digits, at most 28 of them: "3", "3.5".
    std::string ToString() const;
    // By a pattern such as "0.#" (see NumberText.h), which rounds the exact value, halves away from zero.
    std::string ToString(std::string_view format) const;

    static const double Precision; // the step between two neighbours
    static const Fix64 MaxValue, MinValue;
    static const Fix64 Zero, One, Two, Three, Four, Ten, NegOne, Half, HalfSq, OneOnSqrtTwo;
    static const Fix64 Epsilon; // 4 steps, not 1
    static const Fix64 Pi, PiOver2, PiTimes2, PiInv, PiOver2Inv, DegToRad, RadToDeg;

    friend constexpr bool operator==(Fix64, Fix64) = default;
    friend constexpr auto operator<=>(Fix64, Fix64) = default;
    constexpr bool Equals(Fix64 other) const { return *this == other; }
    constexpr std::int32_t CompareTo(Fix64 other) const { return (*this > other) - (*this < other); }
    constexpr std::int32_t GetHashCode() const {
        return static_cast<std::int32_t>(m_rawValue) ^ static_cast<std::int32_t>(m_rawValue >> 32);
    }

    friend constexpr Fix64 operator+(Fix64 x, Fix64 y) { return FromRaw(Add(x.m_rawValue, y.m_rawValue)); }
    friend constexpr Fix64 operator-(Fix64 x, Fix64 y) { return FromRaw(Sub(x.m_rawValue, y.m_rawValue)); }
    friend constexpr Fix64 operator*(Fix64 x, Fix64 y) { return FromRaw(Mul(x.m_rawValue, y.m_rawValue)); }
    friend constexpr Fix64 operator/(Fix64 x, Fix64 y) { return FromRaw(Div(x.m_rawValue, y.m_rawValue)); }
    friend constexpr Fix64 operator%(Fix64 x, Fix64 y) { return FromRaw(Mod(x.m_rawValue, y.m_rawValue)); }
    friend constexpr Fix64 operator-(Fix64 x) { return x.m_rawValue == kMin ? MaxValue : FromRaw(-x.m_rawValue); }
    constexpr Fix64& operator+=(Fix64 v) { return *this = *this + v; }
    constexpr Fix64& operator-=(Fix64 v) { return *this = *this - v; }
    constexpr Fix64& operator*=(Fix64 v) { return *this = *this * v; }
    constexpr Fix64& operator/=(Fix64 v) { return *this = *this / v; }

    static constexpr std::int64_t Add(std::int64_t x, std::int64_t y) { return wrap(bits(x) + bits(y)); }
    static constexpr std::int64_t Sub(std::int64_t x, std::int64_t y) { return wrap(bits(x) - bits(y)); }
    static constexpr std::int64_t Mul(std::int64_t x, std::int64_t y) {
        return static_cast<std::int64_t>((static_cast<__int128>(x) * y) >> 32);
    }
    static constexpr std::int64_t Sq(std::int64_t x) { return Mul(x, x); }
    static constexpr std::int64_t Div(std::int64_t x, std::int64_t y);
    static constexpr std::int64_t Sqrt(std::int64_t x);
    static constexpr std::int64_t Max(std::int64_t a, std::int64_t b) { return a > b ? a : b; }
    static constexpr std::int64_t Min(std::int64_t a, std::int64_t b) { return a < b ? a : b; }

    static constexpr Fix64 FastAdd(Fix64 x, Fix64 y) { return x + y; }
    static constexpr Fix64 FastSub(Fix64 x, Fix64 y) { return x - y; }
    static constexpr Fix64 FastMul(Fix64 x, Fix64 y) { return x * y; }
    static constexpr Fix64 FastMod(Fix64 x, Fix64 y) { return x % y; }

    static constexpr std::int32_t Sign(Fix64 x) { return (x.m_rawValue > 0) - (x.m_rawValue < 0); }
    static constexpr Fix64 Abs(Fix64 x) { return x.m_rawValue < 0 ? -x : x; }
    static constexpr Fix64 FastAbs(Fix64 x) { // the smallest value stays
        const std::int64_t sign = x.m_rawValue >> 63;
        return FromRaw(Add(x.m_rawValue, sign) ^ sign);
    }
    static constexpr Fix64 Floor(Fix64 x) { return FromRaw(x.m_rawValue & ~kFraction); }
    static constexpr Fix64 Ceiling(Fix64 x) { return (x.m_rawValue & kFraction) == 0 ? x : Floor(x) + One; }
    static constexpr Fix64 Round(Fix64 x); // halves to the even neighbour
    static constexpr Fix64 Max(Fix64 a, Fix64 b) { return a > b ? a : b; }
    static constexpr Fix64 Min(Fix64 a, Fix64 b) { return a < b ? a : b; }
    // The lower bound is tested first (MathUtil::Clamp tests the upper one).
    static constexpr Fix64 Clamp(Fix64 v, Fix64 min, Fix64 max) { return v < min ? min : v > max ? max : v; }
    static constexpr Fix64 Sq(Fix64 x) { return x * x; }
    static constexpr Fix64 Sqrt(Fix64 x) { return FromRaw(Sqrt(x.m_rawValue)); } // a negative x raises an error

    // Radians; interpolated in a table of a quarter turn.
    static Fix64 Sin(Fix64 x);
    static Fix64 Cos(Fix64 x);
    // The raw angle reduced to a quarter turn, and how its sine follows from there.
    static std::int64_t ClampSinValue(std::int64_t angle, bool& flipHorizontal, bool& flipVertical);
    static constexpr std::int32_t kSinSteps = 6432;
    static const std::array<std::int64_t, kSinSteps + 1> SinLut;

    static constexpr std::int32_t CountLeadingZeroes(std::uint64_t x) { return std::countl_zero(x); }

    // These change the number they are called on.
    constexpr void Add(Fix64 v) { *this = *this + v; }
    constexpr void Sub(Fix64 v) { *this = *this - v; }
    constexpr void Mul(Fix64 v) { *this = *this * v; }
    constexpr void MulAdd(Fix64 v, Fix64 s) { *this = *this + v * s; }
    constexpr void Sq() { *this = *this * *this; }
    constexpr void Div(Fix64 v) { *this = *this / v; }
    constexpr void Neg() { m_rawValue = Sub(0, m_rawValue); } // the smallest value stays, as in Abs()
    constexpr void Abs() { *this = FastAbs(*this); }
    constexpr void Floor() { *this = Floor(*this); }
    constexpr void Ceiling() { *this = Ceiling(*this); }
    constexpr void Sqrt() { *this = Sqrt(*this); }

private:
    static constexpr std::int64_t kMin = std::numeric_limits<std::int64_t>::min();
    static constexpr std::int64_t kMax = std::numeric_limits<std::int64_t>::max();
    static constexpr std::int64_t kFraction = 0xFFFFFFFF;
    static constexpr std::int64_t kHalf = 0x80000000;

    static constexpr std::uint64_t bits(std::int64_t x) { return static_cast<std::uint64_t>(x); }
    static constexpr std::int64_t wrap(std::uint64_t x) { return static_cast<std::int64_t>(x); }
    static constexpr std::int64_t Mod(std::int64_t x, std::int64_t y) {
        if (y == 0) failDivision();
        return y == -1 ? 0 : x % y; // the processor can't divide the smallest value by -1
    }
    [[noreturn]] static void failDivision();
    static std::int64_t rareRoot(std::int64_t x);

    std::int64_t m_rawValue = 0;
};

constexpr std::int64_t Fix64::Div(std::int64_t x, std::int64_t y) {
    if (y == 0) failDivision();
    const std::uint64_t dividend = x < 0 ? 0 - bits(x) : bits(x);
    const std::uint64_t divisor = y < 0 ? 0 - bits(y) : bits(y);
    const bool negative = (x < 0) != (y < 0);
    if (dividend == std::uint64_t{1} << 32) { // 1 / y, for which 64 bits are enough
        if (divisor <= 2) return negative ? kMin : kMax;
        const auto inverse = static_cast<std::int64_t>(1 + (0 - divisor + divisor / 2) / divisor);
        return negative ? -inverse : inverse;
    }
    const unsigned __int128 quotient = ((static_cast<unsigned __int128>(dividend) << 32) + divisor / 2) / divisor;
    if (quotient > bits(kMax)) return negative ? kMin : kMax;
    return negative ? -static_cast<std::int64_t>(quotient) : static_cast<std::int64_t>(quotient);
}

// With n = x * 2^32: the nearest integer to the root of n. It is below 2^47, so a double has it but for the last
// decision, and that needs only the low 64 bits of n.
constexpr std::int64_t Fix64::Sqrt(std::int64_t x) {
    if (x == 0) return 0;
    if (x < 0 || x >= std::int64_t{1} << 62) return rareRoot(x);
    const double n = static_cast<double>(x) * 0x1p32;
    double root = 0;
    if (std::is_constant_evaluated()) {
        root = n;
        for (double next = (root + n / root) / 2; next < root; next = (root + n / root) / 2) root = next;
    } else {
        root = std::sqrt(n);
    }
    const auto nearest = static_cast<std::int64_t>(root + 0.5);
    const std::int64_t rest = wrap((bits(x) << 32) - bits(nearest) * bits(nearest));
    return nearest + (rest > nearest) - (rest <= -nearest);
}

constexpr Fix64 Fix64::Round(Fix64 x) {
    const std::int64_t fraction = x.m_rawValue & kFraction;
    const bool odd = (x.m_rawValue >> 32 & 1) != 0;
    return fraction > kHalf || (fraction == kHalf && odd) ? Floor(x) + One : Floor(x);
}

inline constexpr double Fix64::Precision = 0x1p-32;
inline constexpr Fix64 Fix64::MaxValue = FromRaw(kMax);
inline constexpr Fix64 Fix64::MinValue = FromRaw(kMin);
inline constexpr Fix64 Fix64::Zero;
inline constexpr Fix64 Fix64::One{1};
inline constexpr Fix64 Fix64::Two{2};
inline constexpr Fix64 Fix64::Three{3};
inline constexpr Fix64 Fix64::Four{4};
inline constexpr Fix64 Fix64::Ten{10};
inline constexpr Fix64 Fix64::NegOne{-1};
inline constexpr Fix64 Fix64::Half = FromRaw(kHalf);
inline constexpr Fix64 Fix64::HalfSq = Half * Half;
inline constexpr Fix64 Fix64::OneOnSqrtTwo = One / Sqrt(Two);
inline constexpr Fix64 Fix64::Epsilon = FromRaw(4);
inline constexpr Fix64 Fix64::Pi = FromRaw(0x3243F6A88);
inline constexpr Fix64 Fix64::PiOver2 = FromRaw(0x1921FB544);
inline constexpr Fix64 Fix64::PiTimes2 = FromRaw(0x6487ED511);
inline constexpr Fix64 Fix64::PiInv = FromRaw(1367130551); // these two come from the true pi, not from Pi
inline constexpr Fix64 Fix64::PiOver2Inv = FromRaw(2734261102);
inline constexpr Fix64 Fix64::DegToRad = Pi / Fix64(180);
inline constexpr Fix64 Fix64::RadToDeg = Fix64(180) / Pi;

} // namespace QuenCore
