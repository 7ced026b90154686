// Triangles of outlines with holes: each hole is joined to the outer outline by a bridge, then corners are cut off.
#include "platform/movie/draw/Polygon.h"

#include <numeric>

namespace movie {
namespace {

using Loop = std::vector<uint16_t>;

// For a triangle of positive area. Points on its border count as inside, so a corner that merely
// touches an ear still blocks it.
bool inTriangle(Point p, Point a, Point b, Point c) {
    return cross(b - a, p - a) >= 0 && cross(c - b, p - b) >= 0 && cross(a - c, p - c) >= 0;
}

// Counts the edges to the right of p: an odd number means inside. One end of an edge is taken with
// <= on both sides, so a corner at p's height isn't counted twice, and a level edge never reaches
// the division.
bool isInside(const std::vector<Point>& points, const Loop& loop, Point p) {
    bool inside = false;
    for (size_t i = 0; i < loop.size(); ++i) {
        const Point a = points[loop[i]], b = points[loop[(i + 1) % loop.size()]];
        if ((a.y <= p.y) != (b.y <= p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

// Whether the way from `from` to `to` meets no edge of the loop.
bool sees(const std::vector<Point>& points, const Loop& loop, Point from, Point to) {
    for (size_t i = 0; i < loop.size(); ++i) {
        const Point a = points[loop[i]], b = points[loop[(i + 1) % loop.size()]];
        // Compared by place and not by index, since a corner that carries a bridge is in the loop
        // twice.
        if (a == to || b == to || a == from || b == from) continue;
        const float s = cross(to - from, a - from), t = cross(to - from, b - from);
        const float u = cross(b - a, from - a), v = cross(b - a, to - a);
        // Strict signs: a way that merely touches a corner or runs along an edge still counts as
        // free.
        if (s * t < 0 && u * v < 0) return false;
    }
    return true;
}

// Joins a hole by the shortest free bridge: ... o, hole..., o ...
void bridge(const std::vector<Point>& points, Loop& outer, const Loop& hole) {
    size_t from = 0, to = 0;
    float shortest = INFINITY;
    for (size_t i = 0; i < outer.size(); ++i) {
        for (size_t j = 0; j < hole.size(); ++j) {
            const Point a = points[outer[i]], b = points[hole[j]];
            const float distance = (b - a).length();
            // The cheap test of the distance comes first and spares most walks round both loops.
            if (distance >= shortest || !sees(points, outer, a, b) || !sees(points, hole, a, b)) continue;
            shortest = distance;
            from = i;
            to = j;
        }
    }
    // The outer loop up to the bridge, the hole once round with its first corner repeated, then
    // the outer loop again from the same corner. Four outer corners and a hole of three make nine:
    // both ends of the bridge are there twice.
    Loop joined(outer.begin(), outer.begin() + static_cast<long>(from) + 1);
    for (size_t j = 0; j <= hole.size(); ++j) joined.push_back(hole[(to + j) % hole.size()]);
    joined.insert(joined.end(), outer.begin() + static_cast<long>(from), outer.end());
    outer = std::move(joined);
}

bool isEar(const std::vector<Point>& points, const Loop& loop, size_t i) {
    const size_t n = loop.size();
    const Point a = points[loop[(i + n - 1) % n]], b = points[loop[i]], c = points[loop[(i + 1) % n]];
    // An inward corner would give a triangle outside the outline, a straight one a triangle
    // without area.
    if (cross(b - a, c - b) <= 0) return false;
    for (const uint16_t other : loop) {
        const Point p = points[other];
        if (p == a || p == b || p == c) continue;
        if (inTriangle(p, a, b, c)) return false;
    }
    return true;
}

// A loop of n corners gives n - 2 triangles. Works on its own copy, which shrinks by one corner
// per triangle.
void cutEars(const std::vector<Point>& points, Loop loop, std::vector<uint16_t>& triangles) {
    size_t i = 0, misses = 0;
    while (loop.size() > 3) {
        const size_t n = loop.size();
        i %= n;
        // Outlines that touch or cross themselves may run out of ears: then any corner has to do.
        if (!isEar(points, loop, i) && ++misses <= n) {
            ++i;
            continue;
        }
        triangles.insert(triangles.end(), {loop[(i + n - 1) % n], loop[i], loop[(i + 1) % n]});
        loop.erase(loop.begin() + static_cast<long>(i));
        // The next forced cut needs another full round without an ear.
        misses = 0;
        ++i; // long fans of thin triangles draw badly
    }
    if (loop.size() == 3) triangles.insert(triangles.end(), loop.begin(), loop.end());
}

// The region's triangles are merged as long as no inward corner results.
bool merge(const std::vector<Point>& points, Loop& a, const Loop& b) {
    // On success `a` takes in `b`; otherwise `a` stays as it was. The caller then has to drop `b`.
    const size_t n = a.size(), m = b.size();
    for (size_t i = 0; i < n; ++i) {
        for (size_t j = 0; j < m; ++j) {
            // Both loops turn the same way, so they travel their common edge in opposite
            // directions.
            if (a[i] != b[(j + 1) % m] || a[(i + 1) % n] != b[j]) continue;
            Loop joined;
            for (size_t k = 0; k < n; ++k)
                joined.push_back(a[(i + 1 + k) % n]); // from the common edge's end to its start
            // The first two corners of `b` from j are the common edge and are in already. 0 1 2
            // and 0 2 3 become 0 1 2 3.
            for (size_t k = 2; k < m; ++k) joined.push_back(b[(j + k) % m]);
            for (size_t k = 0; k < joined.size(); ++k) {
                const Point p = points[joined[k]], q = points[joined[(k + 1) % joined.size()]],
                            r = points[joined[(k + 2) % joined.size()]];
                // Straight corners may stay, so an outline's points on a straight edge are kept.
                if (cross(q - p, r - q) < 0) return false;
            }
            a = std::move(joined);
            return true;
        }
    }
    return false;
}

} // namespace

std::vector<ConvexPart> convexParts(const Region& region) {
    std::vector<Loop> loops;
    for (size_t i = 0; i + 2 < region.triangles.size(); i += 3)
        loops.push_back({region.triangles[i], region.triangles[i + 1], region.triangles[i + 2]});
    for (size_t i = 0; i < loops.size(); ++i)
        for (size_t j = i + 1; j < loops.size();) {
            if (!merge(region.points, loops[i], loops[j])) {
                ++j;
                continue;
            }
            loops.erase(loops.begin() + static_cast<long>(j));
            j = i + 1; // what didn't fit before may fit now
        }
    // An edge is an outer one if it leads to the next point of the same outline, the last point
    // leading back to the first. With ends 4 and 7, 3 to 0 and 6 to 4 are outer edges, 3 to 4 is
    // not.
    const auto follows = [&](uint16_t a, uint16_t b) {
        size_t start = 0;
        for (const uint16_t end : region.ends) {
            if (a < end) return b == (a + 1u < end ? a + 1u : start);
            start = end;
        }
        return false;
    };
    std::vector<ConvexPart> parts;
    for (Loop& loop : loops) {
        ConvexPart part;
        for (size_t i = 0; i < loop.size(); ++i) part.isOuter.push_back(follows(loop[i], loop[(i + 1) % loop.size()]));
        // Moved last, as the line above still reads the loop.
        part.corners = std::move(loop);
        parts.push_back(std::move(part));
    }
    return parts;
}

void Region::fill() {
    std::vector<Loop> outers, holes;
    size_t start = 0;
    for (const uint16_t end : ends) {
        Loop loop(end - start);
        std::iota(loop.begin(), loop.end(), static_cast<uint16_t>(start));
        // The direction alone tells a hole from an outer outline, so the points must have been
        // added the right way round.
        const bool hole = area(std::span(points).subspan(start, end - start)) < 0;
        (hole ? holes : outers).push_back(std::move(loop));
        start = end;
    }
    for (const Loop& hole : holes) {
        const auto around = std::find_if(outers.begin(), outers.end(), [&](const Loop& outer) {
            // One corner stands for the whole hole, which is taken to lie entirely within one
            // outer outline.
            return isInside(points, outer, points[hole.front()]);
        });
        // The outline now contains this hole, so the bridge of the next one is tested against its
        // edges too. A hole that lies in no outline is left out.
        if (around != outers.end()) bridge(points, *around, hole);
    }
    // Triangles are added to those already there; a region used again needs clear() first.
    for (Loop& outer : outers) cutEars(points, std::move(outer), triangles);
}

} // namespace movie
