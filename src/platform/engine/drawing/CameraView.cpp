/*
 * Turns a camera's pose and projection into matrices, converts points both ways and tests what
 * lies in view. Matrices are written column by column, and both projections map the near plane to
 * -1 and the far plane to 1. The frustum takes its planes straight from the combined matrix, so it
 * works for either kind of projection.
 */
#include "platform/engine/drawing/CameraView.h"

namespace engine {

// Members are initialised in the order of their declaration: `view` has to stay ahead of
// `viewProjection`, which is computed from it.
CameraView::CameraView(const Vector3& eye, const Quaternion& rotation, const Matrix& projection, bool orthographic,
                       float nearest)
    : eye(eye), right(rotation * Vector3::right), up(rotation * Vector3::up), forward(rotation * Vector3::forward),
      orthographic(orthographic), view(Matrix::pose({}, rotation.inverse()) * Matrix::translation(-eye)),
      projection(projection), viewProjection(projection * view), nearest(nearest) {}

// w becomes the distance z. With near 1 and far 3 the depth is 2z - 3: at z = 1 that is -1 / 1 =
// -1, at z = 3 it is 3 / 3 = 1.
Matrix CameraView::perspective(float fieldOfView, float aspect, float near, float far) {
    const float scale = 1 / std::tan(fieldOfView * kRadians / 2), depth = far - near;
    return {{{scale / aspect, 0, 0, 0},
             {0, scale, 0, 0},
             {0, 0, (far + near) / depth, 1},
             {0, 0, -2 * far * near / depth, 0}}};
}

Matrix CameraView::parallel(float size, float aspect, float near, float far) {
    const float depth = far - near;
    return {
        {{1 / (size * aspect), 0, 0, 0}, {0, 1 / size, 0, 0}, {0, 0, 2 / depth, 0}, {0, 0, -(far + near) / depth, 1}}};
}

// Behind a perspective camera w is negative, which mirrors x and y: look at z before using them.
Vector3 CameraView::toViewport(const Vector3& world) const {
    const Vector4 p = viewProjection * Vector4(world, 1);
    return {(p.x / p.w + 1) / 2, (p.y / p.w + 1) / 2, dot(world - eye, forward)};
}

Vector3 CameraView::toWorld(const Vector3& viewport) const {
    // At this distance only x and y in the camera's space are left to find: two equations.
    const Matrix& p = projection;
    // w must depend on z alone, as it does in both projections above: it is z for perspective and
    // 1 for parallel. With 90 degrees, aspect 1, viewport x = 0.75 and z = 10, `a` is 0.5 * 10, so
    // x = 5.
    const float z = viewport.z, w = p.at(3, 2) * z + p.at(3, 3);
    const float a = (viewport.x * 2 - 1) * w - p.at(0, 2) * z - p.at(0, 3);
    const float b = (viewport.y * 2 - 1) * w - p.at(1, 2) * z - p.at(1, 3);
    const float determinant = p.at(0, 0) * p.at(1, 1) - p.at(0, 1) * p.at(1, 0);
    const float x = (a * p.at(1, 1) - b * p.at(0, 1)) / determinant;
    const float y = (b * p.at(0, 0) - a * p.at(1, 0)) / determinant;
    return eye + right * x + up * y + forward * z;
}

Ray CameraView::ray(Vector2 viewport) const {
    if (orthographic) return {toWorld({viewport.x, viewport.y, nearest}), forward};
    // Any distance above 0 would do; at 0 every viewport point falls on the eye and leaves no
    // direction.
    return {eye, (toWorld({viewport.x, viewport.y, 1}) - eye).normalized()};
}

Frustum::Frustum(const Matrix& m) {
    const auto row = [&m](int i) { return Vector4(m.at(i, 0), m.at(i, 1), m.at(i, 2), m.at(i, 3)); };
    const Vector4 w = row(3);
    for (int axis = 0; axis < 3; axis++) {
        // A point is inside if -w <= x <= w, likewise for y and z; each half of that is a plane.
        // Their normals aren't of length 1, so the sphere test scales its radius by that length.
        planes_[axis * 2] = w + row(axis);
        planes_[axis * 2 + 1] = w - row(axis);
    }
}

bool Frustum::sees(const Bounds& box) const {
    for (const Vector4& p : planes_) {
        // How far the box extends along the plane's normal. It is out only if even its nearest
        // corner lies behind one plane.
        const float reach =
            std::abs(p.x) * box.extents.x + std::abs(p.y) * box.extents.y + std::abs(p.z) * box.extents.z;
        if (dot(p, Vector4(box.center, 1)) < -reach) return false;
    }
    return true;
}

bool Frustum::sees(const Vector3& center, float radius) const {
    for (const Vector4& p : planes_) {
        if (dot(p, Vector4(center, 1)) < -radius * p.xyz().length()) return false;
    }
    return true;
}

} // namespace engine
