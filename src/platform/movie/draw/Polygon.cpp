/*
 * Works on single closed outlines: signed area, a convexity test, removal of doubled points and a
 * triangle fan. tidy turns its result so that area is positive, the direction isConvex needs,
 * since that refuses a right turn.
 */
#include "platform/movie/draw/Polygon.h"

#include <numbers>

namespace movie {

void Region::clear() {
    points.clear();
    ends.clear();
    triangles.clear();
}

// A fan round the first point: four points give 0 1 2 and 0 2 3.
void Region::fillConvex() {
    for (size_t i = 2; i < points.size(); ++i) {
        triangles.push_back(0);
        triangles.push_back(static_cast<uint16_t>(i - 1));
        triangles.push_back(static_cast<uint16_t>(i));
    }
}

float area(std::span<const Point> outline) {
    double sum = 0;
    // A 2 by 1 box from the origin sums to 4, so its area is 2.
    for (size_t i = 0; i < outline.size(); ++i) sum += cross(outline[i], outline[(i + 1) % outline.size()]);
    return static_cast<float>(sum / 2);
}

bool isConvex(std::span<const Point> outline) {
    const size_t n = outline.size();
    float turned = 0; // a star turns left all the way, but more than once round
    for (size_t i = 0; i < n; ++i) {
        const Point in = outline[(i + 1) % n] - outline[i], out = outline[(i + 2) % n] - outline[(i + 1) % n];
        const float turn = std::atan2(cross(in, out), dot(in, out));
        if (turn < -1e-4f) return false;
        turned += turn;
    }
    // One round is 2 pi; the margin is for rounding. A five-pointed star reaches 4 pi.
    return turned < 2.1f * std::numbers::pi_v<float>;
}

std::vector<Point> tidy(std::span<const Point> outline) {
    std::vector<Point> kept;
    for (const Point& p : outline)
        if (kept.empty() || (p - kept.back()).length() > 1e-3f) kept.push_back(p);
    while (kept.size() > 1 && (kept.front() - kept.back()).length() <= 1e-3f) kept.pop_back();
    if (kept.size() < 3) return {};
    if (area(kept) < 0) std::reverse(kept.begin(), kept.end());
    return kept;
}

} // namespace movie
