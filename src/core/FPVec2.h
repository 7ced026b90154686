// A point of the battle ground or on the screen, in the simulation's numbers. Rounding and overflow are those of Fix64,
// product by product. What returns nothing changes the vector it is called on.
#pragma once

#include "core/Fix64.h"

namespace QuenCore {

struct FPVec2 {
    Fix64 x;
    Fix64 y;

    static const FPVec2 Zero, One, PosX, PosY, NegX, NegY;

    constexpr void set(Fix64 newX, Fix64 newY) { *this = {newX, newY}; }
    constexpr void Add(const FPVec2& v) { *this = {x + v.x, y + v.y}; }
    constexpr void Sub(const FPVec2& v) { *this = {x - v.x, y - v.y}; }
    constexpr void Mul(Fix64 s) { *this = {x * s, y * s}; }
    constexpr void Div(Fix64 s) { *this = {x / s, y / s}; }
    constexpr void MulAdd(const FPVec2& v, Fix64 s) { *this = {x + v.x * s, y + v.y * s}; }

    constexpr Fix64 MagnitudeSq() const { return Fix64::Sq(x) + Fix64::Sq(y); }
    constexpr Fix64 Magnitude() const { return Fix64::Sqrt(MagnitudeSq()); }
    // Gives the length before; a zero vector stays and gives 0.
    constexpr Fix64 Normalize() {
        const Fix64 squared = MagnitudeSq();
        if (squared <= Fix64::Zero) return squared;
        const Fix64 length = Fix64::Sqrt(squared);
        Mul(Fix64::One / length); // not Div, which would round otherwise
        return length;
    }

    static constexpr Fix64 Dot(const FPVec2& v1, const FPVec2& v2) { return v1.x * v2.x + v1.y * v2.y; }
    static constexpr Fix64 DistanceSq(const FPVec2& v1, const FPVec2& v2) { return DistanceSq(v1.x, v2.x, v1.y, v2.y); }
    static constexpr Fix64 DistanceSq(Fix64 x1, Fix64 x2, Fix64 y1, Fix64 y2) {
        return Fix64::Sq(x1 - x2) + Fix64::Sq(y1 - y2);
    }

    friend constexpr bool operator==(const FPVec2&, const FPVec2&) = default;
    constexpr std::int32_t GetHashCode() const { return 6727 + 31 * x.GetHashCode() + y.GetHashCode(); }
};

inline constexpr FPVec2 FPVec2::Zero{};
inline constexpr FPVec2 FPVec2::One{Fix64::One, Fix64::One};
inline constexpr FPVec2 FPVec2::PosX{Fix64::One, Fix64::Zero};
inline constexpr FPVec2 FPVec2::PosY{Fix64::Zero, Fix64::One};
inline constexpr FPVec2 FPVec2::NegX{Fix64::NegOne, Fix64::Zero};
inline constexpr FPVec2 FPVec2::NegY{Fix64::Zero, Fix64::NegOne};

} // namespace QuenCore
