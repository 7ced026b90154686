// A position or direction of the shooter mode. Each product of a sum is cut by itself.
#pragma once

#include "core/FixedVector2.h"

namespace ZOL {

template<class V>
concept FloatVector3 = FloatVector2<V> && requires(const V& v) {
    requires std::floating_point<std::remove_cvref_t<decltype(v.z)>>;
};

struct FixedVector3 {
    SFix x;
    SFix y;
    SFix z;

    constexpr FixedVector3() = default;
    constexpr FixedVector3(SFix xVal, SFix yVal, SFix zVal) : x(xVal), y(yVal), z(zVal) {}
    // Implicit in both directions: z keeps its default here and is dropped on the way back. A 3D
    // vector passed where a FixedVector2 is expected therefore loses its z without any cast.
    constexpr FixedVector3(const FixedVector2& v) : x(v.x), y(v.y) {}
    constexpr operator FixedVector2() const { return {x, y}; }
    // A type with only x and y is not accepted here; it has to be made a FixedVector2 first.
    template<FloatVector3 V>
    explicit constexpr FixedVector3(const V& v) : x(v.x), y(v.y), z(v.z) {}
    template<FloatVector3 V>
    explicit constexpr operator V() const {
        return V{static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
    }
    std::string ToString() const; // "(1, 2.5, -3)"

    friend constexpr FixedVector3 operator+(const FixedVector3& a, const FixedVector3& b) {
        return {a.x + b.x, a.y + b.y, a.z + b.z};
    }
    friend constexpr FixedVector3 operator-(const FixedVector3& a, const FixedVector3& b) {
        return {a.x - b.x, a.y - b.y, a.z - b.z};
    }
    friend constexpr FixedVector3 operator*(const FixedVector3& a, SFix mult) {
        return {a.x * mult, a.y * mult, a.z * mult};
    }
    friend constexpr bool operator==(const FixedVector3&, const FixedVector3&) = default;
    // Equal vectors give equal hashes, but a plain sum ignores the order: (1, 2, 3) and (3, 2, 1)
    // collide.
    constexpr std::int32_t GetHashCode() const { return x.GetHashCode() + y.GetHashCode() + z.GetHashCode(); }

    static constexpr FixedVector3 zero() { return {}; }
    static constexpr FixedVector3 Lerp(const FixedVector3& a, const FixedVector3& b, SFix interpVal) {
        // interpVal is not limited to the range 0 to 1: between 2 and 6, 0.25 gives 3 and 2 gives
        // 10.
        return a + (b - a) * interpVal;
    }
    static constexpr SFix LengthSq(const FixedVector3& vec) { return vec.x * vec.x + vec.y * vec.y + vec.z * vec.z; }
    // Leaves y out, so (3, 7, 4) gives 25.
    static constexpr SFix LengthSqXZ(const FixedVector3& vec) { return vec.x * vec.x + vec.z * vec.z; }
    static constexpr bool LengthGreaterThan(const FixedVector3& vec, SFix dist) { return LengthSq(vec) > dist * dist; }
};

} // namespace ZOL
