// A place in thousandths of a metre. Ways are searched in whole numbers, so that they are the same on every device.
#pragma once

#include "core/Round.h"
#include "platform/engine/Maths.h"

#include <cmath>
#include <cstdint>

namespace navigation {

struct IntPoint {
    static constexpr float kPerMetre = 1000;

    IntPoint() = default;
    constexpr IntPoint(std::int32_t x, std::int32_t y, std::int32_t z) : x(x), y(y), z(z) {}
    explicit IntPoint(const engine::Vector3& place)
        : x(nearest(place.x * kPerMetre)), y(nearest(place.y * kPerMetre)), z(nearest(place.z * kPerMetre)) {}
    explicit operator engine::Vector3() const {
        return {float(x) / kPerMetre, float(y) / kPerMetre, float(z) / kPerMetre};
    }

    friend constexpr IntPoint operator+(IntPoint a, IntPoint b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr IntPoint operator-(IntPoint a, IntPoint b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr bool operator==(IntPoint, IntPoint) = default;

    double length() const { return std::sqrt(double(x) * x + double(y) * y + double(z) * z); }
    std::uint32_t costLength() const { return std::uint32_t(nearest(float(length()))); }

    std::int32_t x = 0, y = 0, z = 0;

private:
    static std::int32_t nearest(float number) { return QuenCore::Round::halvesToEven<std::int32_t>(number); }
};

// Twice the area of the triangle a, b, c on the ground: above 0 when c lies to the left of the way from a to b.
constexpr std::int64_t area(IntPoint a, IntPoint b, IntPoint c) {
    return std::int64_t(b.x - a.x) * (c.z - a.z) - std::int64_t(c.x - a.x) * (b.z - a.z);
}

} // namespace navigation
