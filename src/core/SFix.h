// The number of the shooter mode (times, speeds, distances, health): decimal fixed point with four places. 1.0 is raw
// 10000, so what the data says and the player reads is exact.
//
//   + - unary -     wrap
//   * /             cut toward zero; the product on the way wraps, from factors of about 300000 on
//   from a float    multiplied in single precision, cut toward zero: 0.0007f is raw 6
//   to an integer   by way of a float, cut toward zero: 9999.9999 gives 10000
#pragma once

#include "core/Round.h"

#include <compare>
#include <cstdint>
#include <string>

namespace QuenCore {
class Value;
}

namespace ZOL {

class SFix {
public:
    constexpr SFix() = default;
    explicit constexpr SFix(float value) : m_rawValue(QuenCore::Round::towardZero<std::int64_t>(value * 10000)) {}
    // Is it a whole number or a raw value? Say static_cast<float> or FromRaw.
    template<std::integral Integer>
    explicit SFix(Integer) = delete;

    static constexpr SFix FromRaw(std::int64_t rawValue) {
        SFix number;
        number.m_rawValue = rawValue;
        return number;
    }
    constexpr std::int64_t GetRawValue() const { return m_rawValue; }
    constexpr void SetRawValue(std::int64_t newRawValue) { m_rawValue = newRawValue; }

    // A number of any kind or a number text; null gives Zero.
    static SFix Parse(const QuenCore::Value& obj);
    std::string ToString() const;

    explicit constexpr operator float() const { return static_cast<float>(m_rawValue) / 10000; }
    explicit constexpr operator std::int32_t() const {
        return QuenCore::Round::towardZero<std::int32_t>(static_cast<float>(*this));
    }

    static const SFix Zero, One;
    static const SFix MinPositive; // 0.0001

    friend constexpr bool operator==(SFix, SFix) = default;
    friend constexpr auto operator<=>(SFix, SFix) = default;
    constexpr bool Equals(SFix b) const { return *this == b; }
    constexpr std::int32_t CompareTo(SFix b) const { return (*this > b) - (*this < b); }
    constexpr std::int32_t GetHashCode() const {
        return static_cast<std::int32_t>(m_rawValue) ^ static_cast<std::int32_t>(m_rawValue >> 32);
    }

    friend constexpr SFix operator+(SFix a, SFix b) { return wrap(bits(a) + bits(b)); }
    friend constexpr SFix operator-(SFix a, SFix b) { return wrap(bits(a) - bits(b)); }
    friend constexpr SFix operator-(SFix a) { return wrap(0 - bits(a)); }
    friend constexpr SFix operator*(SFix a, SFix b) { return FromRaw(wrap(bits(a) * bits(b)).m_rawValue / 10000); }
    friend constexpr SFix operator/(SFix a, SFix b) {
        const SFix scaled = wrap(bits(a) * 10000);
        if (b.m_rawValue == 0) failDivision();
        return b.m_rawValue == -1 ? -scaled : FromRaw(scaled.m_rawValue / b.m_rawValue);
    }
    friend constexpr SFix operator%(SFix a, SFix b) {
        if (b.m_rawValue == 0) failDivision();
        return b.m_rawValue == -1 ? Zero : FromRaw(a.m_rawValue % b.m_rawValue);
    }
    constexpr SFix& operator+=(SFix b) { return *this = *this + b; }
    constexpr SFix& operator-=(SFix b) { return *this = *this - b; }
    constexpr SFix& operator*=(SFix b) { return *this = *this * b; }
    constexpr SFix& operator/=(SFix b) { return *this = *this / b; }

    static constexpr SFix lerp(SFix min, SFix max, SFix v) { return min + (max - min) * v; }
    static constexpr SFix abs(SFix f) { return f.m_rawValue > 0 ? f : -f; }
    // Rounds up where plain division leaves a shortfall, so that `divisor` parts make at least the whole.
    static constexpr SFix guaranteeDiv(SFix val, std::int32_t divisor);

private:
    static constexpr std::uint64_t bits(SFix number) { return static_cast<std::uint64_t>(number.m_rawValue); }
    static constexpr SFix wrap(std::uint64_t rawValue) { return FromRaw(static_cast<std::int64_t>(rawValue)); }
    [[noreturn]] static void failDivision();

    std::int64_t m_rawValue = 0;
};

inline constexpr SFix SFix::Zero;
inline constexpr SFix SFix::One = FromRaw(10000);
inline constexpr SFix SFix::MinPositive = FromRaw(1);

constexpr SFix SFix::guaranteeDiv(SFix val, std::int32_t divisor) {
    const SFix parts(static_cast<float>(divisor));
    const SFix quotient = val / parts;
    return quotient * parts < val ? quotient + MinPositive : quotient;
}

} // namespace ZOL
