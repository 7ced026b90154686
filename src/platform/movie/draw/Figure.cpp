#include "platform/movie/draw/Figure.h"

namespace movie {
namespace {

void add(Region& region, std::span<const Point> outline, bool reversed = false) {
    if (reversed)
        region.points.insert(region.points.end(), outline.rbegin(), outline.rend());
    else
        region.points.insert(region.points.end(), outline.begin(), outline.end());
    region.close();
}

bool inOutline(std::span<const Point> outline, Point p) {
    bool inside = false;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Point a = outline[i], b = outline[(i + 1) % outline.size()];
        if ((a.y <= p.y) != (b.y <= p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

} // namespace

bool Fill::isOpaque() const {
    if (none) return false;
    if (!gradient) return color.a >= 1;
    return std::all_of(gradient->stops.begin(), gradient->stops.end(), [](const Color& c) { return c.a >= 1; });
}

bool Fill::operator==(const Fill& other) const {
    if (none || other.none) return none == other.none;
    if (!gradient || !other.gradient) return gradient == other.gradient && color == other.color;
    return gradient == other.gradient || *gradient == *other.gradient;
}

Drawing::Drawing(std::span<const Point> points, float lineWidth) : outline(tidy(points)) {
    if (outline.empty()) return;
    Extent extent;
    for (const Point& p : outline) extent.add(p);
    box = extent.rect();
    const std::vector<std::vector<Point>> loops = untangle(outline);
    for (const std::vector<Point>& loop : loops) add(whole, loop);
    if (loops.size() == 1 && isConvex(loops.front()))
        whole.fillConvex();
    else
        whole.fill();
    if (lineWidth <= 0) return;

    for (const std::vector<Point>& loop : loops) {
        add(line, loop);
        if (area(loop) < 0) continue;
        for (const std::vector<Point>& rest : inset(loop, lineWidth)) {
            add(inner, rest);
            add(line, rest, true);
        }
    }
    inner.fill();
    line.fill();
}

const std::vector<ConvexPart>& Drawing::parts() const {
    if (parts_.empty()) parts_ = convexParts(whole);
    return parts_;
}

bool Figure::contains(Point p) const {
    if (!box.contains(p)) return false;
    if (kind == Kind::Drawing) return drawing && inOutline(drawing->outline, p);
    const float rx = kind == Kind::Oval ? box.width / 2 : std::min(radius, box.width / 2);
    const float ry = kind == Kind::Oval ? box.height / 2 : std::min(radius, box.height / 2);
    if (rx <= 0 || ry <= 0) return true;
    const float dx = std::max({box.x + rx - p.x, p.x - (box.xMax() - rx), 0.0f}) / rx;
    const float dy = std::max({box.y + ry - p.y, p.y - (box.yMax() - ry), 0.0f}) / ry;
    return dx * dx + dy * dy <= 1;
}

} // namespace movie
