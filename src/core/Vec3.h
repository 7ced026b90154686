// A plain vector for what stays outside the simulation: camera positions, recorded frames.
#pragma once

namespace QuenCore {

class ASArray;
struct FPVec3;

struct Vec3 {
    float x = 0;
    float y = 0;
    float z = 0;

    static const Vec3 Zero;

    // From the first three elements, which convert leniently; null gives Zero.
    static Vec3 newFromFloatASArray(const ASArray* o);

    void set(const FPVec3& v);
    constexpr void Add(const Vec3& v) { *this = {x + v.x, y + v.y, z + v.z}; }
    constexpr void Sub(const Vec3& v) { *this = {x - v.x, y - v.y, z - v.z}; }
    constexpr void Mul(float s) { *this = {x * s, y * s, z * s}; }
};

inline constexpr Vec3 Vec3::Zero{};

} // namespace QuenCore
