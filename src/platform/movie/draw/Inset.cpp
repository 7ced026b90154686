// Moving an outline inwards: the edges are shifted, corners that open up get an arc, and of the tangle that results
// only those stretches are kept which have the inside on one side and nothing on the other.
#include "platform/movie/draw/Polygon.h"

#include <numbers>

namespace movie {
namespace {

struct Piece {
    Point from, to;
};

std::vector<Point> shifted(std::span<const Point> outline, float distance) {
    std::vector<Point> line;
    const size_t n = outline.size();
    const auto inward = [&](size_t edge) {
        const Point d = outline[(edge + 1) % n] - outline[edge];
        return Point{-d.y, d.x} * (distance / length(d));
    };
    for (size_t i = 0; i < n; ++i) {
        const Point before = inward((i + n - 1) % n), after = inward(i), corner = outline[i];
        line.push_back(corner + before);
        const float turn = std::atan2(cross(before, after), dot(before, after));
        if (turn > 0) {
            line.push_back(corner); // keeps the loop that the crossing edges make on the outside
        } else {
            const int steps = static_cast<int>(-turn / 0.4f);
            for (int k = 1; k <= steps; ++k) {
                const float angle = turn * static_cast<float>(k) / static_cast<float>(steps + 1);
                const float s = std::sin(angle), c = std::cos(angle);
                line.push_back(corner + Point{before.x * c - before.y * s, before.x * s + before.y * c});
            }
        }
        line.push_back(corner + after);
    }
    return line;
}

// Cuts each edge of the closed line where others cross it.
std::vector<Piece> cutAtCrossings(const std::vector<Point>& line) {
    std::vector<Piece> pieces;
    const size_t n = line.size();
    std::vector<float> cuts;
    for (size_t i = 0; i < n; ++i) {
        const Point a = line[i], d = line[(i + 1) % n] - a;
        if (length(d) < 1e-5f) continue;
        cuts.assign({0, 1});
        for (size_t j = 0; j < n; ++j) {
            const Point b = line[j], e = line[(j + 1) % n] - b;
            const float det = cross(d, e);
            if (i == j || std::abs(det) < 1e-9f) continue;
            const float t = cross(b - a, e) / det, u = cross(b - a, d) / det;
            if (t > 1e-5f && t < 1 - 1e-5f && u > -1e-5f && u < 1 + 1e-5f) cuts.push_back(t);
        }
        std::sort(cuts.begin(), cuts.end());
        for (size_t k = 1; k < cuts.size(); ++k)
            if (cuts[k] - cuts[k - 1] > 1e-5f) pieces.push_back({a + d * cuts[k - 1], a + d * cuts[k]});
    }
    return pieces;
}

// How often the closed line runs round `p`.
int turnsRound(const std::vector<Point>& line, Point p) {
    int turns = 0;
    for (size_t i = 0; i < line.size(); ++i) {
        const Point a = line[i], b = line[(i + 1) % line.size()];
        if ((a.y <= p.y) == (b.y <= p.y)) continue;
        const bool left = cross(b - a, p - a) > 0;
        if (a.y <= p.y && left) ++turns;
        if (a.y > p.y && !left) --turns;
    }
    return turns;
}

bool bounds(const std::vector<Point>& line, const Piece& piece) {
    const Point d = piece.to - piece.from, middle = (piece.from + piece.to) * 0.5f;
    const Point aside = Point{-d.y, d.x} * (2e-3f / length(d));
    return turnsRound(line, middle + aside) >= 1 && turnsRound(line, middle - aside) < 1;
}

std::vector<std::vector<Point>> join(std::vector<Piece> pieces) {
    std::vector<std::vector<Point>> loops;
    while (!pieces.empty()) {
        std::vector<Point> loop{pieces.back().from};
        Point end = pieces.back().to;
        pieces.pop_back();
        while (length(end - loop.front()) > 0.02f) {
            loop.push_back(end);
            const auto next = std::min_element(pieces.begin(), pieces.end(), [&](const Piece& a, const Piece& b) {
                return length(a.from - end) < length(b.from - end);
            });
            if (next == pieces.end() || length(next->from - end) > 0.02f) break;
            end = next->to;
            pieces.erase(next);
        }
        if (loop.size() > 2 && area(loop) > 0.01f) loops.push_back(std::move(loop));
    }
    return loops;
}

} // namespace

std::vector<std::vector<Point>> inset(std::span<const Point> outline, float distance) {
    const std::vector<Point> line = shifted(outline, distance);
    std::vector<Piece> pieces = cutAtCrossings(line);
    std::erase_if(pieces, [&](const Piece& piece) { return !bounds(line, piece); });
    return join(std::move(pieces));
}

} // namespace movie
