/*
 * Cuts the triangles of a mesh down to a box with sides along the world's axes and hands each
 * remainder to the caller. Triangles are first sorted out by their extents in the mesh's own
 * space, then moved into the world and chopped by the six sides in turn, each cut working on what
 * the one before has left.
 */
#include "render/fx/PolygonClip.h"

#include <algorithm>
#include <array>

namespace ZOL {

using namespace engine;

namespace {

// Each of the six sides of a box adds one corner at most.
struct Polygon {
    // Three corners and six cuts make nine at most, so they fit.
    std::array<Vector3, 10> points;
    size_t count = 0;

    void add(const Vector3& point) { points[count++] = point; }
};

// What lies on the plane or behind it.
Polygon chop(const Polygon& polygon, const Plane& plane) {
    Polygon rest;
    if (polygon.count == 0) return rest;
    // Starting from the last corner makes the closing edge count like the others.
    Vector3 previous = polygon.points[polygon.count - 1];
    float before = plane.distanceTo(previous);
    for (size_t i = 0; i < polygon.count; i++) {
        const Vector3& current = polygon.points[i];
        const float now = plane.distanceTo(current);
        // The edge crosses the plane. Distances of -1 and 3 put the new corner a quarter of the
        // way along. One of the two is above 0, so the divisor can't be zero.
        if ((now > 0) != (before > 0))
            rest.add(previous + (current - previous) * (std::abs(before) / (std::abs(before) + std::abs(now))));
        if (now <= 0) rest.add(current);
        previous = current;
        before = now;
    }
    return rest;
}

// The planes face outwards, so what is behind all six lies inside the box.
Polygon chopToBox(Polygon polygon, const Vector3& center, float radius) {
    for (const Vector3& axis : {Vector3::right, Vector3::up, Vector3::forward})
        for (const Vector3& side : {axis, -axis}) polygon = chop(polygon, Plane::through(center + side * radius, side));
    return polygon;
}

} // namespace

void clipGround(const MeshCollider& collider, const Vector3& pos, float radius,
                QuenCore::FunctionRef<void(std::span<const Vector3>)> take) {
    const MeshPtr mesh = collider.mesh();
    if (!mesh || !mesh->isReadable()) return;
    const Matrix& toWorld = collider.object()->toWorld();
    const Vector3 place = collider.object()->toLocal().point(pos);
    const std::vector<Vector3>& vertices = mesh->vertices();
    for (int part = 0; part < mesh->subMeshCount(); part++) {
        const std::span<const std::uint32_t> corners = mesh->triangles(part);
        for (size_t i = 0; i + 2 < corners.size(); i += 3) {
            const Vector3 &a = vertices[corners[i]], &b = vertices[corners[i + 1]], &c = vertices[corners[i + 2]];
            const auto isNear = [&](float Vector3::*axis) {
                const auto [low, high] = std::minmax({a.*axis, b.*axis, c.*axis});
                return low - radius <= place.*axis && place.*axis <= high + radius;
            };
            if (!isNear(&Vector3::x) || !isNear(&Vector3::y) || !isNear(&Vector3::z)) continue;
            Polygon triangle;
            for (const Vector3& corner : {a, b, c}) triangle.add(toWorld.point(corner));
            const Polygon rest = chopToBox(triangle, pos, radius);
            // The span points into `rest` and is good only until `take` returns.
            if (rest.count > 0) take(std::span(rest.points).first(rest.count));
        }
    }
}

} // namespace ZOL
