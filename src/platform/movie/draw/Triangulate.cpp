// Triangles of outlines with holes: each hole is joined to the outer outline by a bridge, then corners are cut off.
#include "platform/movie/draw/Polygon.h"

#include <numeric>

namespace movie {
namespace {

using Loop = std::vector<uint16_t>;

bool inTriangle(Point p, Point a, Point b, Point c) {
    return cross(b - a, p - a) >= 0 && cross(c - b, p - b) >= 0 && cross(a - c, p - c) >= 0;
}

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
        if (a == to || b == to || a == from || b == from) continue;
        const float s = cross(to - from, a - from), t = cross(to - from, b - from);
        const float u = cross(b - a, from - a), v = cross(b - a, to - a);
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
            if (distance >= shortest || !sees(points, outer, a, b) || !sees(points, hole, a, b)) continue;
            shortest = distance;
            from = i;
            to = j;
        }
    }
    Loop joined(outer.begin(), outer.begin() + static_cast<long>(from) + 1);
    for (size_t j = 0; j <= hole.size(); ++j) joined.push_back(hole[(to + j) % hole.size()]);
    joined.insert(joined.end(), outer.begin() + static_cast<long>(from), outer.end());
    outer = std::move(joined);
}

bool isEar(const std::vector<Point>& points, const Loop& loop, size_t i) {
    const size_t n = loop.size();
    const Point a = points[loop[(i + n - 1) % n]], b = points[loop[i]], c = points[loop[(i + 1) % n]];
    if (cross(b - a, c - b) <= 0) return false;
    for (const uint16_t other : loop) {
        const Point p = points[other];
        if (p == a || p == b || p == c) continue;
        if (inTriangle(p, a, b, c)) return false;
    }
    return true;
}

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
        misses = 0;
        ++i; // long fans of thin triangles draw badly
    }
    if (loop.size() == 3) triangles.insert(triangles.end(), loop.begin(), loop.end());
}

} // namespace

void Region::fill() {
    std::vector<Loop> outers, holes;
    size_t start = 0;
    for (const uint16_t end : ends) {
        Loop loop(end - start);
        std::iota(loop.begin(), loop.end(), static_cast<uint16_t>(start));
        const bool hole = area(std::span(points).subspan(start, end - start)) < 0;
        (hole ? holes : outers).push_back(std::move(loop));
        start = end;
    }
    for (const Loop& hole : holes) {
        const auto around = std::find_if(outers.begin(), outers.end(), [&](const Loop& outer) {
            return isInside(points, outer, points[hole.front()]);
        });
        if (around != outers.end()) bridge(points, *around, hole);
    }
    for (Loop& outer : outers) cutEars(points, std::move(outer), triangles);
}

} // namespace movie
