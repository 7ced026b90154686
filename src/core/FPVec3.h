// A position, direction or offset of the battle simulation. The ground is the x-z plane and y is height: what ends in
// 2D works on x and z and leaves y alone. Rounding and overflow are those of Fix64, product by product. What returns
// nothing changes the vector it is called on.
#pragma once

#include "core/FPVec2.h"
#include "core/Vec3.h"

namespace QuenCore {

template<class T>
class Ref;

struct FPVec3 {
    Fix64 x;
    Fix64 y;
    Fix64 z;

    constexpr FPVec3() = default;
    constexpr FPVec3(Fix64 x, Fix64 y, Fix64 z) : x(x), y(y), z(z) {}
    constexpr FPVec3(float x, float y, float z) : x(x), y(y), z(z) {}
    explicit constexpr FPVec3(const FPVec2& ground) : x(ground.x), z(ground.y) {}

    static const FPVec3 Zero, One, PosX, PosY, PosZ, NegX, NegY, NegZ;

    // Definitions hold floats; saved actions and states hold raw values, which come back unchanged. Null gives Zero.
    static FPVec3 newFromFloatASArray(const ASArray* o);
    static FPVec3 newFromRawASArray(const ASArray* o);
    Ref<ASArray> toRawASArray() const;

    constexpr void Set(const FPVec3& v) { *this = v; }
    constexpr void Set(const Vec3& v) { *this = {v.x, v.y, v.z}; }
    constexpr void SetZero() { *this = {}; }

    constexpr void Add(const FPVec3& v) { *this = {x + v.x, y + v.y, z + v.z}; }
    constexpr void Sub(const FPVec3& v) { *this = {x - v.x, y - v.y, z - v.z}; }
    constexpr void Mul(Fix64 s) { *this = {x * s, y * s, z * s}; }
    constexpr void Div(Fix64 s) { *this = {x / s, y / s, z / s}; }
    constexpr void MulAdd(const FPVec3& v, Fix64 s) { *this = {x + v.x * s, y + v.y * s, z + v.z * s}; }
    constexpr void MulSub(const FPVec3& v, Fix64 s) { *this = {x - v.x * s, y - v.y * s, z - v.z * s}; }
    constexpr void Neg() { x.Neg(), y.Neg(), z.Neg(); }

    constexpr void Add2D(const FPVec3& v) { *this = {x + v.x, y, z + v.z}; }
    constexpr void Sub2D(const FPVec3& v) { *this = {x - v.x, y, z - v.z}; }
    constexpr void Mul2D(Fix64 s) { *this = {x * s, y, z * s}; }
    constexpr void MulAdd2D(const FPVec3& v, Fix64 s) { *this = {x + v.x * s, y, z + v.z * s}; }
    constexpr void MulSub2D(const FPVec3& v, Fix64 s) { *this = {x - v.x * s, y, z - v.z * s}; }

    constexpr Fix64 MagnitudeSq() const { return Fix64::Sq(x) + Fix64::Sq(y) + Fix64::Sq(z); }
    constexpr Fix64 MagnitudeSq2D() const { return Fix64::Sq(x) + Fix64::Sq(z); }
    // These raise an error when the squared length is too large for a Fix64.
    constexpr Fix64 Magnitude() const { return Fix64::Sqrt(MagnitudeSq()); }
    constexpr Fix64 Magnitude2D() const { return Fix64::Sqrt(MagnitudeSq2D()); }

    // Give the length before; a zero vector stays and gives 0. The length after is close to One, not exactly One:
    // the components are multiplied by the rounded reciprocal.
    constexpr Fix64 Normalize() {
        const Fix64 squared = MagnitudeSq();
        if (squared <= Fix64::Zero) return squared;
        const Fix64 length = Fix64::Sqrt(squared);
        Mul(Fix64::One / length);
        return length;
    }
    constexpr Fix64 Normalize2D() {
        const Fix64 squared = MagnitudeSq2D();
        if (squared <= Fix64::Zero) return squared;
        const Fix64 length = Fix64::Sqrt(squared);
        Mul2D(Fix64::One / length);
        return length;
    }

    static constexpr Fix64 Dot(const FPVec3& v1, const FPVec3& v2) { return v1.x * v2.x + v1.y * v2.y + v1.z * v2.z; }
    static constexpr Fix64 Dot2D(const FPVec3& v1, const FPVec3& v2) { return v1.x * v2.x + v1.z * v2.z; }
    static constexpr Fix64 DistanceSq(const FPVec3& v1, const FPVec3& v2) {
        return Fix64::Sq(v1.x - v2.x) + Fix64::Sq(v1.y - v2.y) + Fix64::Sq(v1.z - v2.z);
    }
    static constexpr Fix64 DistanceSq2D(const FPVec3& v1, const FPVec3& v2) {
        return Fix64::Sq(v1.x - v2.x) + Fix64::Sq(v1.z - v2.z);
    }

    constexpr void crossProduct(const FPVec3& v2) {
        *this = {y * v2.z - z * v2.y, z * v2.x - x * v2.z, x * v2.y - y * v2.x};
    }
    void rotate2DSlow(Fix64 a); // radians, from x toward z

    friend constexpr bool operator==(const FPVec3&, const FPVec3&) = default;
    constexpr std::int32_t GetHashCode() const {
        return 208537 + 961 * x.GetHashCode() + 31 * y.GetHashCode() + z.GetHashCode();
    }
    std::string ToString() const; // "(1, 2.5, -3)"
};

inline constexpr FPVec3 FPVec3::Zero{};
inline constexpr FPVec3 FPVec3::One{Fix64::One, Fix64::One, Fix64::One};
inline constexpr FPVec3 FPVec3::PosX{Fix64::One, Fix64::Zero, Fix64::Zero};
inline constexpr FPVec3 FPVec3::PosY{Fix64::Zero, Fix64::One, Fix64::Zero};
inline constexpr FPVec3 FPVec3::PosZ{Fix64::Zero, Fix64::Zero, Fix64::One};
inline constexpr FPVec3 FPVec3::NegX{Fix64::NegOne, Fix64::Zero, Fix64::Zero};
inline constexpr FPVec3 FPVec3::NegY{Fix64::Zero, Fix64::NegOne, Fix64::Zero};
inline constexpr FPVec3 FPVec3::NegZ{Fix64::Zero, Fix64::Zero, Fix64::NegOne};

} // namespace QuenCore
