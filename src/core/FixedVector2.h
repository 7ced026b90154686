// Two numbers of the shooter mode.
#pragma once

#include "core/SFix.h"

namespace ZOL {

// The engine's vectors, and whatever else has floats x and y.
template<class V>
concept FloatVector2 = requires(const V& v) {
    // A type may declare x const or as a reference, so both are stripped before the test.
    // FixedVector2 itself has SFix members and doesn't qualify, which keeps its templates out of
    // ordinary copying.
    requires std::floating_point<std::remove_cvref_t<decltype(v.x)>>;
    requires std::floating_point<std::remove_cvref_t<decltype(v.y)>>;
};

struct FixedVector2 {
    SFix x;
    SFix y;

    constexpr FixedVector2() = default;
    constexpr FixedVector2(SFix xVal, SFix yVal) : x(xVal), y(yVal) {}
    template<FloatVector2 V>
    explicit constexpr FixedVector2(const V& v) : x(v.x), y(v.y) {}
    template<FloatVector2 V>
    explicit constexpr operator V() const {
        return V{static_cast<float>(x), static_cast<float>(y)};
    }
    std::string ToString() const; // "(1, 2.5)"

    static constexpr FixedVector2 zero() { return {}; }
    static constexpr FixedVector2 Lerp(const FixedVector2& a, const FixedVector2& b, SFix interpVal) {
        return {SFix::lerp(a.x, b.x, interpVal), SFix::lerp(a.y, b.y, interpVal)};
    }
    static constexpr SFix LengthSq(const FixedVector2& vec) { return vec.x * vec.x + vec.y * vec.y; }
    // Compares squares to avoid a root. An equal length gives false: (3, 4) against 5 compares 25
    // with 25. Squaring also drops the sign of dist.
    static constexpr bool LengthGreaterThan(const FixedVector2& vec, SFix dist) { return LengthSq(vec) > dist * dist; }
};

} // namespace ZOL
