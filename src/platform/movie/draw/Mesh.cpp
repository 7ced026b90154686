/*
 * Turns figures and pictures into triangles with a faded rim. MeshBuilder traces an outline or
 * takes the regions of a drawing, paint() decides how colour depends on the place in the figure,
 * and addRegion() moves the points to the screen and writes vertices, indices and parts. Positions
 * leave out the matrix's translation, so that a mesh outlives a move of its object. The builder
 * reuses one scratch region and one list of corners, which the next outline overwrites. finish()
 * has to follow the last addition, before extent and look are read.
 */
#include "platform/movie/draw/Mesh.h"

#include "platform/movie/draw/Hash.h"

#include <numbers>

namespace movie {
namespace {

constexpr float kHalfFade = 0.5f; // pixels on each side of an edge

// Moves one coordinate so that the margins keep their size once the object's scale is applied,
// while the middle takes the rest. With from 0, size 100, margins of 10 and scale 2, the margins
// shrink to 5: 10 goes to 5, 50 stays at 50, 90 goes to 95, and scaling then makes the margins 10
// again.
float sliced(float at, float from, float size, float before, float after, float scale) {
    const float s = std::abs(scale);
    if (s <= 0 || size <= 0 || before + after <= 0) return at;
    const float start = before / s, end = after / s;
    // Too small for both margins: they share what there is.
    if (start + end >= size) return at;
    const float p = at - from;
    if (p <= before) return from + p / s;
    if (p >= size - after) return from + size - (size - p) / s;
    return from + start + (p - before) * (size - start - end) / (size - before - after);
}

// A quarter turn of an ellipse's edge, drawn so finely that no corner shows.
int quarterSteps(float radius) {
    // Steps grow with the root of the radius, which keeps the gap between chord and arc at about a
    // sixth of a pixel: radius 4 gives 3 steps, radius 100 gives 14. Beyond the limit of 48 the
    // gap grows.
    return radius > 0 ? static_cast<int>(std::clamp(std::ceil(1.4f * std::sqrt(radius)), 1.0f, 48.0f)) : 1;
}

// Goes round from the left end of the first arc over the top, right and bottom. The list has to be
// empty at the start, because its front is taken for this outline's first point. With both radii 0
// the result is the box's four corners.
void roundedOutline(std::vector<Point>& outline, const Rect& box, float rx, float ry, int steps) {
    constexpr float kQuarter = std::numbers::pi_v<float> / 2;
    rx = std::max(std::min(rx, box.width / 2), 0.0f);
    ry = std::max(std::min(ry, box.height / 2), 0.0f);
    if (rx <= 0 || ry <= 0) steps = 0;
    // Where two arcs meet, their common point counts once: slivers between doubled ones show as lines in soft light.
    const auto add = [&](Point p) {
        if (outline.empty() || (p - outline.back()).length() > 1e-3f) outline.push_back(p);
    };
    for (int corner = 0; corner < 4; ++corner) {
        const bool right = corner == 1 || corner == 2, bottom = corner >= 2;
        const Point center{right ? box.xMax() - rx : box.x + rx, bottom ? box.yMax() - ry : box.y + ry};
        for (int i = 0; i <= steps; ++i) {
            const float angle = kQuarter * (static_cast<float>(corner + 2) +
                                            (steps ? static_cast<float>(i) / static_cast<float>(steps) : 0));
            add(steps ? center + Point{std::cos(angle) * rx, std::sin(angle) * ry} : center);
        }
    }
    // If ry is half the height, the last arc ends where the first began, and that point would be
    // doubled too.
    if ((outline.front() - outline.back()).length() <= 1e-3f) outline.pop_back();
}

Rect shrunk(const Rect& r, float by) { return {r.x + by, r.y + by, r.width - 2 * by, r.height - 2 * by}; }

} // namespace

void Mesh::clear() {
    vertices.clear();
    indices.clear();
    parts.clear();
    extent = {};
    look = 0;
}

// The hash is chained from vertex to vertex, so their order counts as well as their values.
void Mesh::finish() {
    Extent found;
    look = 0;
    for (const Vertex& v : vertices) {
        found.add(Point{v.x, v.y});
        look = mix(mix(mix(look, v.x, v.y), v.u, v.v), v.color);
    }
    extent = found.rect();
}

Point Slices::apply(Point p) const {
    p = place.apply(p);
    return {sliced(p.x, box.x, box.width, left, right, scaleX), sliced(p.y, box.y, box.height, top, bottom, scaleY)};
}

void addRoundedOutline(std::vector<Point>& outline, const Figure& figure, const Matrix& matrix) {
    const bool oval = figure.kind == Figure::Kind::Oval;
    const float rx = oval ? figure.box.width / 2 : figure.radius, ry = oval ? figure.box.height / 2 : figure.radius;
    // The root of the determinant is the mean scale of both axes: stretching by 2 and by 8 counts
    // as 4.
    const float scale = std::sqrt(std::abs(matrix.determinant()));
    roundedOutline(outline, figure.box, rx, ry, quarterSteps(std::max(rx, ry) * scale));
}

// Place and colour are linear in the figure's coordinates, so a vertex needs nothing but its own
// point. The defaults lead every point to the white spot, where the vertex colour alone shows.
struct MeshBuilder::Paint {
    int page = -1;
    // Place in the texture: u = u0 + x * ux + y * uy, the same for v.
    float u0 = Atlas::kWhite, ux = 0, uy = 0, v0 = Atlas::kWhite, vx = 0, vy = 0;
    Rect limits{0, 0, 1, 1}; // of u and v
    // Colour: from `from` to `to` with the same kind of rule.
    bool blended = false;
    Color from, to;
    float t0 = 0, tx = 0, ty = 0;
    std::uint32_t plain = 0;

    void set(Vertex& vertex, Point p) const {
        // Points beyond the gradient or picture take its nearest edge instead of what lies next to
        // it in the texture.
        vertex.u = std::clamp(u0 + p.x * ux + p.y * uy, limits.x, limits.xMax());
        vertex.v = std::clamp(v0 + p.x * vx + p.y * vy, limits.y, limits.yMax());
        vertex.color =
            blended ? packed(engine::lerp(from, to, std::clamp(t0 + p.x * tx + p.y * ty, 0.0f, 1.0f))) : plain;
    }
};

// Chooses the cheapest way that gives the right colours: one colour for all vertices, colours
// blended between vertices, or a gradient held in the atlas, which ties the mesh to a page.
MeshBuilder::Paint MeshBuilder::paint(const Fill& fill, const Rect& box, const Tone& tone) {
    Paint paint;
    if (!fill.gradient) {
        paint.plain = packed(tone.apply(fill.color));
        return paint;
    }
    const Gradient& gradient = *fill.gradient;
    const float width = std::max(box.width, 1e-3f), height = std::max(box.height, 1e-3f);
    // The way along a linear gradient, from 0 to 1 through the middle of the box.
    const float angle = gradient.angle * std::numbers::pi_v<float> / 180;
    // With angle 0 the value runs from 0 at box.y to 1 at box.yMax(); with 90 it runs from box.x
    // to box.xMax().
    const float tx = std::sin(angle) / width, ty = std::cos(angle) / height;
    const float t0 = 0.5f - (box.x + width / 2) * tx - (box.y + height / 2) * ty;
    const bool straight = std::fmod(gradient.angle, 90.0f) == 0;
    // Blending between vertices is right only while the value stays within 0 and 1 in the box. At
    // 45 degrees it reaches about 1.2 in a corner of the box, and clamping it there would bend the
    // gradient across the whole triangle.
    if (!gradient.radial && straight && gradient.stops.size() == 2) {
        paint.blended = true;
        paint.from = tone.apply(gradient.stops[0]);
        paint.to = tone.apply(gradient.stops[1]);
        paint.t0 = t0;
        paint.tx = tx;
        paint.ty = ty;
        return paint;
    }
    // Multipliers go into the corners where they can: fading a picture out must not fill the atlas with its shades.
    const bool plain = tone.isPlain();
    paint.plain = packed(plain ? tone.transform.multiply : Color::white);
    const Atlas::Spot& spot = atlas_.gradient(gradient, plain ? Tone{} : tone);
    if (spot.width == 0) { // no room is left: the atlas starts over with the next frame
        paint.plain = packed(tone.apply(gradient.stops.front()));
        return paint;
    }
    constexpr float side = Atlas::kSide;
    paint.page = spot.page;
    // From the middle of the first texel to the middle of the last: a spot 64 wide spans 63, so
    // that filtering doesn't reach its neighbours.
    const float x = static_cast<float>(spot.x) + 0.5f, y = static_cast<float>(spot.y) + 0.5f;
    const float w = static_cast<float>(spot.width - 1), h = static_cast<float>(spot.height - 1);
    paint.limits = {x / side, y / side, w / side, h / side};
    // A radial gradient is a picture laid over the box, whose left and top edges meet the first
    // texels and whose right and bottom edges meet the last.
    if (gradient.radial) {
        paint.ux = w / width / side;
        paint.u0 = x / side - box.x * paint.ux;
        paint.vy = h / height / side;
        paint.v0 = y / side - box.y * paint.vy;
    } else {
        // The strip also holds kBefore on both sides of the gradient: -kBefore falls on its first
        // texel, 1 + kBefore on its last. Across the strip nothing changes, so v stays in its
        // middle row.
        const float share = w / (1 + 2 * Atlas::kBefore) / side;
        paint.ux = tx * share;
        paint.uy = ty * share;
        paint.u0 = x / side + (t0 + Atlas::kBefore) * share;
        paint.v0 = (y + h / 2) / side;
    }
    return paint;
}

void MeshBuilder::add(Mesh& mesh, const Figure& figure, const Matrix& matrix, const Tone& tone, const Slices* slices) {
    if (figure.kind != Figure::Kind::Drawing) return addRounded(mesh, figure, matrix, tone, slices);
    if (!figure.drawing) return;
    const Drawing& drawing = *figure.drawing;
    const bool lined = figure.lineWidth > 0 && !figure.line.none;
    if (!lined) {
        if (!figure.fill.none) addRegion(mesh, drawing.whole, matrix, slices, paint(figure.fill, figure.box, tone));
        return;
    }
    // Fill on top of line, both opaque, hides the seam between them. Where one shows what is below, they lie side by
    // side.
    const Paint line = paint(figure.line, figure.box, tone);
    const bool covers = figure.fill.isOpaque() && figure.line.isOpaque();
    addRegion(mesh, covers ? drawing.whole : drawing.line, matrix, slices, line);
    if (!figure.fill.none) addRegion(mesh, drawing.inner, matrix, slices, paint(figure.fill, figure.box, tone));
}

void MeshBuilder::addRounded(Mesh& mesh, const Figure& figure, const Matrix& matrix, const Tone& tone,
                             const Slices* slices) {
    const float scaleX = std::hypot(matrix.a, matrix.b), scaleY = std::hypot(matrix.c, matrix.d);
    Rect box = figure.box;
    if (box.width <= 0 || box.height <= 0 || scaleX <= 0 || scaleY <= 0) return;
    // Thinner than a pixel: a paler pixel.
    Tone thin = tone;
    // Makes the size one pixel around the same middle and lets alpha carry the difference. A width
    // of 0.25 at scale 2 is half a pixel: alpha is halved, the width becomes 0.5 and the left edge
    // moves by 0.125.
    const auto widen = [&](float& at, float& size, float scale) {
        if (size * scale >= 1) return;
        thin.transform.multiply.a *= size * scale;
        at -= (1 / scale - size) / 2;
        size = 1 / scale;
    };
    widen(box.x, box.width, scaleX);
    widen(box.y, box.height, scaleY);

    const bool oval = figure.kind == Figure::Kind::Oval;
    const float rx = oval ? box.width / 2 : figure.radius, ry = oval ? box.height / 2 : figure.radius;
    // Counted once, for the outer box: the inner outline uses the same number, or the two couldn't
    // be joined corner by corner below.
    const int steps =
        quarterSteps(std::max(std::min(rx, box.width / 2) * scaleX, std::min(ry, box.height / 2) * scaleY));
    const auto outline = [&](const Rect& r, float by) {
        corners_.clear();
        // Radii shrink with the box, so that the line is equally wide round the corner: radius 10
        // inside a line of 3 leaves 7.
        roundedOutline(corners_, r, oval ? r.width / 2 : rx - by, oval ? r.height / 2 : ry - by, steps);
    };
    const auto whole = [&](const Rect& r, float by, const Fill& fill) {
        outline(r, by);
        scratch_.clear();
        scratch_.points = corners_;
        scratch_.close();
        scratch_.fillConvex();
        // Gradients run over the figure's own box, also when only its inner part is filled, so the
        // line's width doesn't shift them.
        addRegion(mesh, scratch_, matrix, slices, paint(fill, figure.box, thin));
    };

    const float line = figure.line.none ? 0 : figure.lineWidth;
    const Rect inner = shrunk(box, line);
    const bool filled = !figure.fill.none, hollow = inner.width > 0 && inner.height > 0;
    if (line <= 0) {
        if (filled) whole(box, 0, figure.fill);
        return;
    }
    // A line that leaves no room inside covers the whole box, and the fill is dropped.
    if (!hollow || (figure.line.isOpaque() && figure.fill.isOpaque())) {
        whole(box, 0, figure.line);
        if (hollow) whole(inner, line, figure.fill);
        return;
    }
    if (filled) whole(inner, line, figure.fill);
    // Both outlines have the same number of corners when both are round or neither is.
    scratch_.clear();
    outline(box, 0);
    scratch_.points = corners_;
    scratch_.close();
    outline(inner, line);
    // Reversed, the inner outline winds against the outer one, which turns its normals into the
    // ring instead of into the hole.
    scratch_.points.insert(scratch_.points.end(), corners_.rbegin(), corners_.rend());
    scratch_.close();
    const auto outer = static_cast<std::uint16_t>(scratch_.ends[0]);
    const auto total = static_cast<std::uint16_t>(scratch_.points.size());
    if (total == 2 * outer) {
        // The reversal puts the partner of corner i at total - 1 - i. With four corners each,
        // corner 0 faces 7 and corner 1 faces 6, so the first pair of triangles is 0, 1, 6 and 0,
        // 6, 7.
        for (std::uint16_t i = 0; i < outer; ++i) {
            const auto next = static_cast<std::uint16_t>((i + 1) % outer);
            const auto across = static_cast<std::uint16_t>(total - 1 - i);
            const auto acrossNext = static_cast<std::uint16_t>(total - 1 - next);
            scratch_.triangles.insert(scratch_.triangles.end(), {i, next, acrossNext, i, acrossNext, across});
        }
    } else {
        // A line wider than the radius leaves the inner outline without arcs, so there are no
        // pairs of corners to join.
        scratch_.fill();
    }
    addRegion(mesh, scratch_, matrix, slices, paint(figure.line, figure.box, thin));
}

// Point i of the region becomes vertex base + 2i inside the edge and base + 2i + 1 outside; the
// indices below rely on this order.
void MeshBuilder::addRegion(Mesh& mesh, const Region& region, const Matrix& matrix, const Slices* slices,
                            const Paint& paint) {
    const auto base = static_cast<std::uint32_t>(mesh.vertices.size());
    mesh.vertices.resize(base + region.points.size() * 2);
    // A mirroring matrix turns the winding round, and without the sign the fade would point into
    // the figure.
    const float inward = matrix.determinant() < 0 ? -1.0f : 1.0f;
    const auto screen = [&](Point p) {
        if (slices) p = slices->apply(p);
        return Point{matrix.a * p.x + matrix.c * p.y, matrix.b * p.x + matrix.d * p.y};
    };
    // Two vertices a corner: half a pixel inside the edge with the full colour, half a pixel outside with none.
    std::size_t start = 0;
    for (const std::uint16_t end : region.ends) {
        Point previous = screen(region.points[end - 1u]), at = screen(region.points[start]);
        Point before{}; // the normal of the edge that leads here; doubled corners keep the last one
        const auto normal = [&](Point from, Point to) {
            const Point d = to - from;
            const float l = d.length();
            return l > 1e-4f ? Point{-d.y, d.x} * (inward / l) : before;
        };
        before = normal(previous, at);
        for (std::size_t i = start; i < end; ++i) {
            const Point next = screen(region.points[i + 1 < end ? i + 1 : start]);
            const Point after = normal(at, next);
            // Puts the vertex half a pixel from both edges. At a right angle the normals (1, 0)
            // and (0, 1) give (0.5, 0.5); on a straight line the result is half the normal. The
            // lower bound of 0.3 keeps the offset of sharp corners below 1.3 pixels.
            const Point offset = (before + after) * (kHalfFade / std::max(1 + dot(before, after), 0.3f));
            Vertex& inside = mesh.vertices[base + 2 * i];
            Vertex& outside = mesh.vertices[base + 2 * i + 1];
            // Colour follows the point before slices and matrix, so a gradient or picture is
            // stretched along with the figure.
            paint.set(inside, region.points[i]);
            inside.x = at.x + offset.x;
            inside.y = at.y + offset.y;
            outside = {at.x - offset.x, at.y - offset.y, inside.u, inside.v, 0};
            before = after;
            at = next;
        }
        for (std::size_t i = start; i < end; ++i) {
            const auto a = static_cast<std::uint32_t>(base + 2 * i);
            const auto b = static_cast<std::uint32_t>(base + 2 * (i + 1 < end ? i + 1 : start));
            mesh.indices.insert(mesh.indices.end(), {a, a + 1, b + 1, a, b + 1, b});
        }
        start = end;
    }
    // The inner area uses the inside vertices alone, hence the doubled numbers; the strip above
    // covers the last pixel.
    for (const std::uint16_t i : region.triangles) mesh.indices.push_back(base + 2u * i);

    // What needs no page fits any, so it joins the part before it, and a lone part without a page
    // takes over the page of what follows. A plain fill of 30 indices and then 12 on page 2 become
    // one part for page 2 that ends at 42.
    if (!mesh.parts.empty() && (mesh.parts.back().page == paint.page || paint.page < 0))
        mesh.parts.back().lastIndex = static_cast<std::uint32_t>(mesh.indices.size());
    else if (mesh.parts.size() == 1 && mesh.parts.back().page < 0)
        mesh.parts.back() = {paint.page, static_cast<std::uint32_t>(mesh.indices.size())};
    else
        mesh.parts.push_back({paint.page, static_cast<std::uint32_t>(mesh.indices.size())});
}

void MeshBuilder::addPicture(Mesh& mesh, const Rect& box, const Rect& source, const Matrix& matrix, const Tone& tone,
                             const Slices* slices) {
    if (box.width <= 0 || box.height <= 0) return;
    Paint paint;
    paint.plain = packed(tone.apply(Color::white));
    // The first row of textures is the lowest one.
    paint.limits = {source.x, 1 - source.yMax(), source.width, source.height};
    paint.ux = source.width / box.width;
    paint.u0 = source.x - box.x * paint.ux;
    paint.vy = -source.height / box.height;
    paint.v0 = 1 - source.y - box.y * paint.vy;
    corners_.clear();
    roundedOutline(corners_, box, 0, 0, 0);
    scratch_.clear();
    scratch_.points = corners_;
    scratch_.close();
    scratch_.fillConvex();
    addRegion(mesh, scratch_, matrix, slices, paint);
}

} // namespace movie
