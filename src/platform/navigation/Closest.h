// The nearest places of simple shapes.
#pragma once

#include "platform/engine/Maths.h"

namespace navigation {

inline engine::Vector3 closestOnSegment(const engine::Vector3& point, const engine::Vector3& a,
                                        const engine::Vector3& b) {
    const engine::Vector3 way = b - a;
    const float length = way.lengthSquared();
    // When a and b coincide there is no direction, and the division below would be by zero.
    if (length <= 0) return a;
    return a + way * engine::clamp01(dot(point - a, way) / length);
}

// Rules out the corners and edges first, returning as soon as the point belongs to one of them.
// What is left lies above or below the face.
inline engine::Vector3 closestOnTriangle(const engine::Vector3& point, const engine::Vector3& a,
                                         const engine::Vector3& b, const engine::Vector3& c) {
    const engine::Vector3 ab = b - a, ac = c - a, ap = point - a;
    const float d1 = dot(ab, ap), d2 = dot(ac, ap);
    if (d1 <= 0 && d2 <= 0) return a;

    const engine::Vector3 bp = point - b;
    const float d3 = dot(ab, bp), d4 = dot(ac, bp);
    if (d3 >= 0 && d4 <= d3) return b;
    const float ofC = d1 * d4 - d3 * d2;
    if (ofC <= 0 && d1 >= 0 && d3 <= 0) return a + ab * (d1 / (d1 - d3));

    const engine::Vector3 cp = point - c;
    const float d5 = dot(ab, cp), d6 = dot(ac, cp);
    if (d6 >= 0 && d5 <= d6) return c;
    const float ofB = d5 * d2 - d1 * d6;
    if (ofB <= 0 && d2 >= 0 && d6 <= 0) return a + ac * (d2 / (d2 - d6));

    const float ofA = d3 * d6 - d5 * d4;
    if (ofA <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) return b + (c - b) * ((d4 - d3) / ((d4 - d3) + (d5 - d6)));

    // The weights are divided by their sum, and a gets the rest. With a (0,0,0), b (4,0,0), c
    // (0,0,4) and the point (1,5,1), ofA is 128 and the others 64, so b and c get a quarter each:
    // (1,0,1).
    const float share = 1 / (ofA + ofB + ofC);
    return a + ab * (ofB * share) + ac * (ofC * share);
}

} // namespace navigation
