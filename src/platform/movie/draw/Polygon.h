// Outlines of any shape: their triangles, and what is left of them inside a line along their edge.
#pragma once

#include "platform/movie/Geometry.h"

#include <cstdint>
#include <span>
#include <vector>

namespace movie {

// One or more closed outlines and the triangles that fill them. An outer outline turns so that its area is positive, a
// hole the other way round: the inside always lies on the left of the direction of travel (x right, y down: seen on a
// screen, an outer outline runs clockwise).
struct Region {
    std::vector<Point> points;
    std::vector<uint16_t> ends;      // of each outline, one past its last point
    std::vector<uint16_t> triangles; // three points each

    void clear();
    // Closes the outline made of all points added since the last call.
    void close() { ends.push_back(static_cast<uint16_t>(points.size())); }
    // Fills `triangles` for a single outline that is convex.
    void fillConvex();
    // Fills `triangles` for anything else.
    void fill();
};

// A piece of a region without inward corners. Edges between pieces are not outer ones.
struct ConvexPart {
    std::vector<uint16_t> corners;
    std::vector<bool> isOuter; // the edge that starts at each corner
};
std::vector<ConvexPart> convexParts(const Region& region);

float area(std::span<const Point> outline);
bool isConvex(std::span<const Point> outline);
// Without doubled points, positive in area. Fewer than three points: nothing to fill.
std::vector<Point> tidy(std::span<const Point> outline);
// An outline that crosses itself as the outlines of all that it runs round; holes run the other way.
std::vector<std::vector<Point>> untangle(std::span<const Point> outline);
// The outlines of all that lies at least `distance` inside `outline`, which is tidy.
std::vector<std::vector<Point>> inset(std::span<const Point> outline, float distance);

} // namespace movie
