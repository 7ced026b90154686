// How rays and spheres meet the shapes of colliders. A ray counts only where it enters: one that starts inside a shape,
// or on its surface and leaves, does not meet it. After a ricochet the next ray starts on the very point that was hit.
#include "platform/engine/Fields.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/ColliderMesh.h"

#include <btBulletCollisionCommon.h>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

float largest(const Vector3& v) { return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)}); }

// Negative scales and sizes mirror a shape but don't make it smaller, so extents are taken without
// their sign.
Vector3 absolute(const Vector3& v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }

Vector3 closestOnLine(const Vector3& from, const Vector3& to, const Vector3& point) {
    const Vector3 way = to - from;
    const float length = way.lengthSquared();
    // `length` is squared, which turns the dot product into a share of the way. From (0, 0, 0) to
    // (4, 0, 0), the point (3, 2, 0) gives 12 / 16 = 0.75 and so (3, 0, 0). A line without length
    // is its start.
    return length > 0 ? from + way * clamp01(dot(point - from, way) / length) : from;
}

// The nearer crossing of a ray with a sphere or, with everything along one axis taken out, an endless cylinder. Not a
// number when there is none.
float entry(const Vector3& offset, const Vector3& direction, float radius) {
    // The smaller root of a*t*t + 2*b*t + c = 0. From 5 before the middle of a sphere with radius
    // 1: a = 1, b = -5, c = 24, so (5 - 1) / 1 = 4. From inside, c is below 0 and the root
    // negative. A miss gives the root of a negative number. Callers reject both with one test for
    // >= 0.
    const float a = dot(direction, direction), b = dot(offset, direction);
    const float c = dot(offset, offset) - radius * radius;
    return (-b - std::sqrt(b * b - a * c)) / a;
}

Vector3 closestOnTriangle(const Vector3& point, ColliderMesh::Triangle& t) {
    // Its squared length serves as divisor below, so it needn't be normalized. It is 0 for a
    // triangle without area, which then counts as its edges.
    const Vector3 normal = cross(t[1] - t[0], t[2] - t[0]);
    const float area = normal.lengthSquared();
    // Whether the point, seen along the normal, lies on the inner side of the edge from a to b.
    const auto isInside = [&](const Vector3& a, const Vector3& b) { return dot(cross(b - a, point - a), normal) >= 0; };
    if (area > 0 && isInside(t[0], t[1]) && isInside(t[1], t[2]) && isInside(t[2], t[0])) {
        return point - normal * (dot(point - t[0], normal) / area);
    }
    // Beside the triangle the closest point lies on one of the three edges.
    Vector3 nearest = closestOnLine(t[0], t[1], point);
    for (const Vector3& other : {closestOnLine(t[1], t[2], point), closestOnLine(t[2], t[0], point)}) {
        if ((other - point).lengthSquared() < (nearest - point).lengthSquared()) nearest = other;
    }
    return nearest;
}

} // namespace

// --- Box

void BoxCollider::visitFields(Fields& fields) {
    Collider::visitFields(fields);
    fields("center", center_);
    fields("size", size_);
}

Bounds BoxCollider::bounds() const { return Bounds{center_, absolute(size_) * 0.5f}.transformed(object()->toWorld()); }

// Works in the object's space, where the sides of the box lie along the axes. For each axis it
// finds where the ray comes between the two sides and where it goes out again; the ray is in the
// box from the last entry to the first exit.
bool BoxCollider::enters(const Ray& ray, float& distance, Vector3& normal) const {
    const Matrix toLocal = object()->toLocal();
    // The direction keeps the length that the scale gives it, so distances remain those of the
    // world. With scale 2 and size 1, a ray from 5 before the middle starts at -2.5 with a step of
    // 0.5 and enters at (-0.5 + 2.5) / 0.5 = 4, where the side is in the world.
    const Vector3 origin = toLocal.point(ray.origin) - center_, direction = toLocal.direction(ray.direction);
    const Vector3 extents = absolute(size_) * 0.5f;
    float enter = -INFINITY, leave = INFINITY;
    int side = 0;
    for (int axis = 0; axis < 3; axis++) {
        const float from = (&origin.x)[axis], step = (&direction.x)[axis], extent = (&extents.x)[axis];
        // Parallel to these two sides: either the ray runs beside the box for good, or this axis
        // sets no limit. Dividing by the step would fail.
        if (step == 0) {
            if (std::abs(from) > extent) return false;
            continue;
        }
        // The sign of the step picks the side that the ray comes to first.
        const float in = (-std::copysign(extent, step) - from) / step,
                    out = (std::copysign(extent, step) - from) / step;
        // The axis entered last is the one whose side is hit.
        if (in > enter) enter = in, side = axis;
        leave = std::min(leave, out);
    }
    // A negative entry means that the ray starts inside or beyond the box. Written with a negation
    // so that it also turns away what is not a number.
    if (!(enter >= 0) || enter > leave || enter > distance) return false;
    distance = enter;
    const float sign = (&direction.x)[side] > 0 ? -1.0f : 1.0f;
    // A row of the matrix into the object's space points across that side in the world, also when
    // the scale differs by axis. The sign makes it face the ray.
    normal = Vector3{toLocal.at(side, 0), toLocal.at(side, 1), toLocal.at(side, 2)}.normalized() * sign;
    return true;
}

bool BoxCollider::touches(const Vector3& center, float radius) const {
    const Vector3 scale = absolute(object()->scale());
    const Vector3 extents = engine::scale(absolute(size_) * 0.5f, scale);
    // Undoes only the turn and leaves the scale to the extents: in the fully local space an uneven
    // scale would make the sphere an ellipsoid. A center within the box is its own closest point,
    // so it counts as touching.
    const Vector3 offset = object()->rotation().inverse() * (center - object()->toWorld().point(center_));
    return distance(offset, Bounds{{}, extents}.closestPoint(offset)) <= radius;
}

Collider::Solid BoxCollider::solid() const {
    const Vector3 size = scale(absolute(size_), absolute(object()->scale()));
    // Bullet wants half the size.
    return {std::make_unique<btBoxShape>(toBullet(size * 0.5f)), object()->toWorld().point(center_),
            size.x * size.y * size.z};
}

// --- Sphere

void SphereCollider::visitFields(Fields& fields) {
    Collider::visitFields(fields);
    fields("center", center_);
    fields("radius", radius_);
}

// Radius 0.5 under the scale (1, -3, 2) gives 1.5.
float SphereCollider::worldRadius() const { return std::abs(radius_) * largest(object()->scale()); }

Bounds SphereCollider::bounds() const {
    const float radius = worldRadius();
    return {object()->toWorld().point(center_), {radius, radius, radius}};
}

bool SphereCollider::enters(const Ray& ray, float& distance, Vector3& normal) const {
    const Vector3 middle = object()->toWorld().point(center_);
    const float enter = entry(ray.origin - middle, ray.direction, worldRadius());
    // Turns away misses, which are not a number, as well as rays that start inside.
    if (!(enter >= 0) || enter > distance) return false;
    distance = enter;
    normal = (ray.at(enter) - middle).normalized();
    return true;
}

bool SphereCollider::touches(const Vector3& center, float radius) const {
    return distance(center, object()->toWorld().point(center_)) <= radius + worldRadius();
}

Collider::Solid SphereCollider::solid() const {
    const float radius = worldRadius();
    // The factor is 4/3 of pi, rounded.
    return {std::make_unique<btSphereShape>(radius), object()->toWorld().point(center_),
            4.19f * radius * radius * radius};
}

// --- Capsule

void CapsuleCollider::visitFields(Fields& fields) {
    Collider::visitFields(fields);
    fields("center", center_);
    fields("radius", radius_);
    fields("height", height_);
    // Goes through setAxis, so that a value from outside is clamped to 0 to 2: line() uses it as
    // an index.
    fields(
        "axis", [&] { return axis_; }, [&](int axis) { setAxis(axis); });
}

CapsuleCollider::Line CapsuleCollider::line() const {
    Vector3 scale = absolute(object()->scale()), along;
    const float length = (&scale.x)[axis_];
    (&scale.x)[axis_] = 0;
    (&along.x)[axis_] = 1;
    const float radius = std::abs(radius_) * largest(scale);
    const Vector3 half = object()->rotation() * along * std::max(std::abs(height_) * length * 0.5f - radius, 0.0f);
    const Vector3 middle = object()->toWorld().point(center_);
    return {middle - half, middle + half, radius};
}

Bounds CapsuleCollider::bounds() const {
    const Line line = this->line();
    Bounds bounds = Bounds::between(line.from, line.from);
    bounds.enclose(line.to);
    bounds.expand(2 * line.radius);
    return bounds;
}

// Takes the capsule as two spheres and an endless cylinder, and accepts a crossing only where that
// part forms the surface. The nearest accepted one is the entry.
bool CapsuleCollider::enters(const Ray& ray, float& distance, Vector3& normal) const {
    const Line line = this->line();
    const Vector3 way = line.to - line.from;
    const float length = way.lengthSquared();
    // Where a point lies along the line: 0 at `from`, 1 at `to`. Without length it is 0, so the
    // first cap alone stands for the whole sphere.
    const auto shareOf = [&](const Vector3& point) { return length > 0 ? dot(point - line.from, way) / length : 0; };

    float enter = INFINITY;
    const auto consider = [&](float at, bool isOnCapsule) {
        // A crossing that doesn't exist fails the first comparison. The second one keeps a ray
        // that starts between the caps from meeting a cap's sphere on its way out.
        if (at >= 0 && isOnCapsule) enter = std::min(enter, at);
    };
    const float first = entry(ray.origin - line.from, ray.direction, line.radius);
    consider(first, shareOf(ray.at(first)) <= 0);
    const float last = entry(ray.origin - line.to, ray.direction, line.radius);
    consider(last, shareOf(ray.at(last)) >= 1);
    if (length > 0) { // the part between the caps
        // Takes out the part along the axis, which makes the cylinder a circle. For a ray exactly
        // along the axis nothing remains, the result is not a number, and only the caps count.
        const auto across = [&](const Vector3& v) { return v - way * (dot(v, way) / length); };
        const float side = entry(across(ray.origin - line.from), across(ray.direction), line.radius);
        const float share = shareOf(ray.at(side));
        consider(side, share > 0 && share < 1);
    }
    // Infinity needs its own test: the limit may be infinite too, and the comparison would then
    // let a miss pass.
    if (std::isinf(enter) || enter > distance) return false;
    distance = enter;
    const Vector3 point = ray.at(enter);
    normal = (point - closestOnLine(line.from, line.to, point)).normalized();
    return true;
}

bool CapsuleCollider::touches(const Vector3& center, float radius) const {
    const Line line = this->line();
    return distance(center, closestOnLine(line.from, line.to, center)) <= radius + line.radius;
}

Collider::Solid CapsuleCollider::solid() const {
    const Line line = this->line();
    // Between the middles of the caps, which is the height that Bullet expects.
    const float height = distance(line.from, line.to);
    std::unique_ptr<btCollisionShape> shape;
    // Bullet has a class for each axis, so the shape needs no turn besides that of the object.
    if (axis_ == 0) shape = std::make_unique<btCapsuleShapeX>(line.radius, height);
    if (axis_ == 1) shape = std::make_unique<btCapsuleShape>(line.radius, height);
    if (axis_ == 2) shape = std::make_unique<btCapsuleShapeZ>(line.radius, height);
    return {std::move(shape), object()->toWorld().point(center_),
            kPi * line.radius * line.radius * (height + line.radius)};
}

// --- Mesh

void MeshCollider::visitFields(Fields& fields) {
    Collider::visitFields(fields);
    fields("mesh", mesh_);
}

void MeshCollider::setMesh(MeshPtr mesh) {
    mesh_ = std::move(mesh);
    // The next question fetches those of the new mesh.
    triangles_ = nullptr;
    shapeChanged();
}

MeshPtr MeshCollider::mesh() const {
    const MeshHolder* holder = mesh_ ? nullptr : object()->get<MeshHolder>();
    return holder ? holder->mesh : mesh_;
}

const ColliderMesh* MeshCollider::triangles() const {
    // Fetched at the first question and then kept. While there is no mesh, each question looks
    // again.
    if (!triangles_) triangles_ = ColliderMesh::of(mesh());
    // An empty ColliderMesh has no shape to ask, so callers get none instead.
    return triangles_ && !triangles_->isEmpty() ? triangles_.get() : nullptr;
}

Bounds MeshCollider::bounds() const {
    return (triangles() ? triangles()->bounds() : Bounds()).transformed(object()->toWorld());
}

// Tests triangles in the object's space, so they needn't be transformed. The direction isn't
// normalized there, so `distance` stays in world units throughout.
bool MeshCollider::enters(const Ray& ray, float& distance, Vector3& normal) const {
    if (!triangles()) return false;
    const Matrix toLocal = object()->toLocal();
    const Ray local{toLocal.point(ray.origin), toLocal.direction(ray.direction)};
    Bounds bounds = triangles()->bounds();
    // Gives a flat mesh some thickness and lets the search start a little before the surface. A
    // plane with extents of 5 is expanded by 0.05.
    bounds.expand(largest(bounds.extents) * 0.01f);
    float begin;
    if (!bounds.meets(local, begin) || begin > distance) return false;

    // To the far side of the bounds: the library wants a ray with an end.
    const float end = std::min(distance, begin + bounds.size().length() / std::max(local.direction.length(), 1e-30f));
    bool found = false;
    Vector3 facing;
    // The library gives candidates in no useful order; each hit lowers `distance`, so only nearer
    // ones can follow.
    triangles()->alongRay(local.at(begin), local.at(end), [&](ColliderMesh::Triangle& t) {
        const Vector3 side = t[1] - t[0], other = t[2] - t[0], front = cross(side, other);
        // Below 0 where the ray runs against the front. A ray within the plane gives 0 and is left
        // out too, which keeps the divisions below from failing.
        const float slope = dot(front, local.direction);
        if (slope >= 0) return; // from behind
        const Vector3 offset = local.origin - t[0], turned = cross(offset, local.direction);
        // u and v are the shares of the two edges that lead from t[0] to the point that is hit. It
        // lies in the triangle when neither is negative and their sum is at most 1.
        const float u = -dot(other, turned) / slope, v = dot(side, turned) / slope, at = -dot(front, offset) / slope;
        if (u < 0 || v < 0 || u + v > 1 || !(at >= 0) || at > distance) return;
        distance = at;
        facing = front;
        found = true;
    });
    if (!found) return false;
    // Normals turn with the opposite of the transposed matrix.
    const auto part = [&](int axis) {
        return dot(Vector3{toLocal.at(0, axis), toLocal.at(1, axis), toLocal.at(2, axis)}, facing);
    };
    // Only the direction is of use, as the scale has changed the length.
    normal = Vector3{part(0), part(1), part(2)}.normalized();
    return true;
}

// Only the triangles themselves count: a sphere that floats within a closed mesh without reaching
// one doesn't touch it.
bool MeshCollider::touches(const Vector3& center, float radius) const {
    if (!triangles()) return false;
    const Matrix& toWorld = object()->toWorld();
    // The sphere's box in the object's space only picks the candidates. The distance is measured
    // in the world, where the sphere is round.
    const Bounds near = Bounds{center, {radius, radius, radius}}.transformed(toWorld.inverse());
    bool found = false;
    triangles()->inBox(near, [&](ColliderMesh::Triangle& t) {
        const Vector3 placed[3] = {toWorld.point(t[0]), toWorld.point(t[1]), toWorld.point(t[2])};
        found = found || distance(center, closestOnTriangle(center, placed)) <= radius;
    });
    return found;
}

Collider::Solid MeshCollider::solid() const {
    if (!triangles()) return {};
    // The scaled shape merely points to the shared one, so triangles_ has to outlive it. The
    // vertices count from the object's origin, which is therefore the middle. The volume isn't
    // worked out.
    return {std::make_unique<btScaledBvhTriangleMeshShape>(triangles()->shape(), toBullet(object()->scale())),
            object()->position(), 1};
}

} // namespace engine
