// Moving an outline inwards: the edges are shifted, corners that open up get an arc, and of the tangle that results
// only those stretches are kept which have the inside on their left and nothing on their right. In double precision:
// curves of many points leave crossings that lie very close together.
#include "platform/movie/draw/Polygon.h"

#include <numbers>

namespace movie {
namespace {

constexpr double kArcStep = 0.3; // radians
constexpr double kEnd = 1e-9;    // share of an edge that counts as its end
constexpr double kAside = 1e-7;  // how far from an edge its two sides are tested

struct Spot {
    double x = 0, y = 0;
    friend Spot operator+(Spot a, Spot b) { return {a.x + b.x, a.y + b.y}; }
    friend Spot operator-(Spot a, Spot b) { return {a.x - b.x, a.y - b.y}; }
    friend Spot operator*(Spot a, double s) { return {a.x * s, a.y * s}; }
    friend double cross(Spot a, Spot b) { return a.x * b.y - a.y * b.x; }
    bool operator==(const Spot&) const = default;
};
double turn(Spot from, Spot to) { return std::atan2(cross(from, to), from.x * to.x + from.y * to.y); }

using Line = std::vector<Spot>; // closed

struct Piece {
    Spot from, to;
};

Line shifted(std::span<const Point> outline, double distance) {
    const std::size_t n = outline.size();
    const auto corner = [&](std::size_t i) { return Spot{outline[i % n].x, outline[i % n].y}; };
    const auto inward = [&](std::size_t edge) {
        const Spot d = corner(edge + 1) - corner(edge);
        return Spot{-d.y, d.x} * (distance / std::hypot(d.x, d.y));
    };
    Line line;
    for (std::size_t i = 0; i < n; ++i) {
        const Spot before = inward(i + n - 1), after = inward(i), at = corner(i);
        const double angle = turn(before, after);
        line.push_back(at + before);
        if (angle > 0) line.push_back(at); // keeps the loop that the crossing edges make on the outside
        const int steps = angle > 0 ? 0 : static_cast<int>(-angle / kArcStep);
        for (int k = 1; k <= steps; ++k) {
            const double part = angle * k / (steps + 1), s = std::sin(part), c = std::cos(part);
            line.push_back(at + Spot{before.x * c - before.y * s, before.x * s + before.y * c});
        }
        line.push_back(at + after);
    }
    return line;
}

// Cuts each edge where others cross it. Both get the very same point.
std::vector<Piece> cutAtCrossings(const Line& line) {
    struct Cut {
        double at; // share of the edge
        Spot spot;
    };
    const std::size_t n = line.size();
    std::vector<std::vector<Cut>> cuts(n);
    for (std::size_t i = 0; i < n; ++i) {
        const Spot a = line[i], d = line[(i + 1) % n] - a;
        for (std::size_t j = i + 1; j < n; ++j) {
            const Spot b = line[j], e = line[(j + 1) % n] - b;
            const double det = cross(d, e);
            if (det == 0) continue;
            const double t = cross(b - a, e) / det, u = cross(b - a, d) / det;
            if (!(t >= -kEnd && t <= 1 + kEnd && u >= -kEnd && u <= 1 + kEnd)) continue;
            const bool atEnd = t < kEnd || t > 1 - kEnd, otherAtEnd = u < kEnd || u > 1 - kEnd;
            const Spot spot = atEnd ? line[(i + (t > 0.5)) % n] : otherAtEnd ? line[(j + (u > 0.5)) % n] : a + d * t;
            if (!atEnd) cuts[i].push_back({t, spot});
            if (!otherAtEnd) cuts[j].push_back({u, spot});
        }
    }
    std::vector<Piece> pieces;
    for (std::size_t i = 0; i < n; ++i) {
        std::sort(cuts[i].begin(), cuts[i].end(), [](const Cut& a, const Cut& b) { return a.at < b.at; });
        cuts[i].push_back({1, line[(i + 1) % n]});
        Spot from = line[i];
        for (const Cut& cut : cuts[i]) {
            if (!(cut.spot == from)) pieces.push_back({from, cut.spot});
            from = cut.spot;
        }
    }
    return pieces;
}

// How often the line runs round a spot.
int turnsRound(const Line& line, Spot p) {
    int turns = 0;
    for (std::size_t i = 0; i < line.size(); ++i) {
        const Spot a = line[i], b = line[(i + 1) % line.size()];
        if ((a.y <= p.y) == (b.y <= p.y)) continue;
        const bool left = cross(b - a, p - a) > 0;
        if (a.y <= p.y && left) ++turns;
        if (a.y > p.y && !left) --turns;
    }
    return turns;
}

// What the line runs round on the left and on the right of a piece.
std::pair<int, int> turnsBeside(const Line& line, const Piece& piece) {
    const Spot d = piece.to - piece.from, middle = (piece.from + piece.to) * 0.5;
    const Spot aside = Spot{-d.y, d.x} * (kAside / std::hypot(d.x, d.y));
    return {turnsRound(line, middle + aside), turnsRound(line, middle - aside)};
}

std::vector<std::vector<Point>> join(std::vector<Piece> pieces) {
    std::vector<std::vector<Point>> loops;
    while (!pieces.empty()) {
        Line way{pieces.back().from, pieces.back().to};
        pieces.pop_back();
        while (!(way.back() == way.front())) {
            // Where loops touch, the sharpest turn inwards keeps them apart.
            const Spot end = way.back(), heading = end - way[way.size() - 2];
            auto next = pieces.end();
            double sharpest = -4;
            for (auto i = pieces.begin(); i != pieces.end(); ++i) {
                if (!(i->from == end) || turn(heading, i->to - end) <= sharpest) continue;
                sharpest = turn(heading, i->to - end);
                next = i;
            }
            if (next == pieces.end()) break;
            way.push_back(next->to);
            pieces.erase(next);
        }
        if (!(way.back() == way.front())) continue;
        std::vector<Point> loop;
        for (std::size_t i = 1; i < way.size(); ++i)
            loop.push_back({static_cast<float>(way[i].x), static_cast<float>(way[i].y)});
        const bool hole = area(loop) < 0;
        loop = tidy(loop);
        if (loop.empty() || area(loop) < 0.01f) continue;
        if (hole) std::reverse(loop.begin(), loop.end());
        loops.push_back(std::move(loop));
    }
    return loops;
}

} // namespace

std::vector<std::vector<Point>> inset(std::span<const Point> outline, float distance) {
    const Line line = shifted(outline, distance);
    std::vector<Piece> pieces = cutAtCrossings(line);
    std::erase_if(pieces, [&](const Piece& piece) {
        const auto [left, right] = turnsBeside(line, piece);
        return left < 1 || right >= 1;
    });
    return join(std::move(pieces));
}

std::vector<std::vector<Point>> untangle(std::span<const Point> outline) {
    Line line;
    for (const Point& point : outline) line.push_back({point.x, point.y});
    const std::vector<Piece> pieces = cutAtCrossings(line);
    if (pieces.size() <= outline.size()) return {{outline.begin(), outline.end()}};
    std::vector<Piece> borders;
    for (const Piece& piece : pieces) {
        const auto [left, right] = turnsBeside(line, piece);
        if ((left == 0) == (right == 0)) continue;
        borders.push_back(left != 0 ? piece : Piece{piece.to, piece.from});
    }
    return join(std::move(borders));
}

} // namespace movie
