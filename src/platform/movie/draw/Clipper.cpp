/*
 * Cuts a triangle mesh to what lies inside all borders and fades the colours along soft ones.
 * clip() first places each vertex against the borders, so that triangles wholly inside are copied
 * and those behind one border dropped without cutting. The others go to cut(), which splits a face
 * at one border with side() and calls itself for the borders after it, until write() adds the rest
 * to the result. corners_ is the stack for these faces: each step works above its caller's
 * corners.
 */
#include "platform/movie/draw/Clipper.h"

#include <algorithm>
#include <cmath>

namespace movie {

// `result` must not be `mesh`, as it is emptied first. Parts keep their order and pages, even when
// nothing of them is left.
void Clipper::clip(const Mesh& mesh, std::span<const Border> borders, Mesh& result) {
    borders_ = borders;
    result_ = &result;
    result.clear();
    spots_.clear();
    for (const Vertex& v : mesh.vertices) spots_.push_back({borderBehind({v.x, v.y}), UINT32_MAX});
    std::uint32_t first = 0;
    for (const Mesh::Part& part : mesh.parts) {
        for (; first < part.lastIndex; first += 3) clipTriangle(mesh, std::span(mesh.indices).subspan(first, 3));
        result.parts.push_back({part.page, static_cast<std::uint32_t>(result.indices.size())});
    }
    result.finish();
}

int Clipper::borderBehind(Point p) const {
    int found = kInside;
    for (std::size_t i = 0; i < borders_.size(); ++i) {
        const float depth = borders_[i].depth(p), fade = borders_[i].fade();
        if (depth <= -fade) return static_cast<int>(i);
        if (depth < fade) found = kOnEdge;
    }
    return found;
}

void Clipper::clipTriangle(const Mesh& mesh, std::span<const std::uint32_t> triangle) {
    const int border = spots_[triangle[0]].border;
    // A triangle can lie outside although its corners are behind different borders; such a one
    // isn't alike and is left to cut().
    const bool isAlike = border == spots_[triangle[1]].border && border == spots_[triangle[2]].border;
    if (isAlike && border >= 0) return;
    if (isAlike && border == kInside) {
        for (const std::uint32_t number : triangle) {
            std::uint32_t& copy = spots_[number].copy;
            // Triangles inside go on sharing vertices: each is copied on its first use, and
            // UINT32_MAX means not yet.
            if (copy == UINT32_MAX) {
                copy = static_cast<std::uint32_t>(result_->vertices.size());
                result_->vertices.push_back(mesh.vertices[number]);
            }
            result_->indices.push_back(copy);
        }
        return;
    }
    corners_.clear();
    for (const std::uint32_t number : triangle) {
        const Vertex& v = mesh.vertices[number];
        const auto channel = [&](int shift) { return static_cast<float>(v.color >> shift & 255); };
        corners_.push_back({{v.x, v.y}, v.u, v.v, channel(0), channel(8), channel(16), channel(24)});
    }
    cut({0, 3}, 0);
}

// Keeps what lies inside all borders from number `border` on.
void Clipper::cut(Face face, std::size_t border) {
    if (face.count < 3) return;
    // All of them, before anything is split: what lies outside one of them is gone.
    std::size_t crossing = borders_.size();
    float deepest = 0; // of the face, inside the first border that crosses it
    // Counted downwards, so `crossing` ends as the lowest border that crosses the face, which lies
    // inside those before it. The recursion can therefore go on from crossing + 1.
    for (std::size_t i = borders_.size(); i-- > border;) {
        const Border& line = borders_[i];
        float least = INFINITY, most = -INFINITY;
        for (std::size_t k = 0; k < face.count; ++k) {
            const float depth = line.depth(corners_[face.first + k].at);
            least = std::min(least, depth);
            most = std::max(most, depth);
        }
        if (most <= -line.fade()) return;
        if (least >= line.fade()) continue;
        crossing = i;
        deepest = most;
    }
    if (crossing == borders_.size()) return write(face);

    const Border& line = borders_[crossing];
    const std::size_t end = corners_.size();
    const bool reachesInside = deepest > line.fade();
    if (reachesInside) {
        cut(side(face, line, line.fade(), 1), crossing + 1);
        // Takes off what the inner part needed; the face itself lies below `end`.
        corners_.resize(end);
    }
    if (!line.soft) return;
    const Face edge = side(reachesInside ? side(face, line, line.fade(), -1) : face, line, -line.fade(), 1);
    for (std::size_t i = 0; i < edge.count; ++i) {
        Corner& c = corners_[edge.first + i];
        // Half strength on the line itself: depth -0.5 gives 0, 0.2 gives 0.7, 0.5 gives 1. This
        // comes before later borders cut the strip, so that their new corners take the faded
        // colours.
        const float share = std::clamp(line.depth(c.at) + 0.5f, 0.0f, 1.0f);
        c.r *= share;
        c.g *= share;
        c.b *= share;
        c.a *= share;
    }
    cut(edge, crossing + 1);
    corners_.resize(end);
}

// The part of a face on the inner side (or, with -1, the outer side) of the line moved inwards by `at`.
Clipper::Face Clipper::side(Face face, const Border& line, float at, float sign) {
    const std::size_t first = corners_.size();
    for (std::size_t i = 0; i < face.count; ++i) {
        // Copies, since push_back may move the corners.
        const Corner a = corners_[face.first + i], b = corners_[face.first + (i + 1) % face.count];
        const float da = (line.depth(a.at) - at) * sign, db = (line.depth(b.at) - at) * sign;
        if (da >= 0) corners_.push_back(a);
        if ((da >= 0) == (db >= 0)) continue;
        // With da = 3 and db = -1 the crossing lies 0.75 of the way from a to b. The signs differ
        // here, so da - db isn't 0.
        const float t = da / (da - db);
        corners_.push_back({a.at + (b.at - a.at) * t, std::lerp(a.u, b.u, t), std::lerp(a.v, b.v, t),
                            std::lerp(a.r, b.r, t), std::lerp(a.g, b.g, t), std::lerp(a.b, b.b, t),
                            std::lerp(a.a, b.a, t)});
    }
    return {first, corners_.size() - first};
}

void Clipper::write(Face face) {
    const auto start = static_cast<std::uint32_t>(result_->vertices.size());
    const auto byte = [](float value) { return static_cast<std::uint32_t>(value + 0.5f); };
    for (std::size_t i = 0; i < face.count; ++i) {
        const Corner& c = corners_[face.first + i];
        result_->vertices.push_back(
            {c.at.x, c.at.y, c.u, c.v, byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24});
    }
    // A fan from the first corner: 5 corners give 3 triangles. It fits because a triangle cut by
    // straight lines stays convex.
    for (std::uint32_t i = 2; i < face.count; ++i)
        result_->indices.insert(result_->indices.end(), {start, start + i - 1, start + i});
}

} // namespace movie
