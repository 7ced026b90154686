// How a camera looks at the world: its matrices, and what follows from them.
#pragma once

#include "platform/engine/Maths.h"

#include <array>

namespace engine {

struct CameraView {
    Vector3 eye, right, up, forward;
    bool orthographic = false;
    Matrix view;       // from the world to the camera: x right, y up, z forward
    Matrix projection; // from there to the screen's cube, -1 to 1
    Matrix viewProjection;
    float nearest = 0; // distance of the near plane

    // `projection` looks along +z.
    CameraView(const Vector3& eye, const Quaternion& rotation, const Matrix& projection, bool orthographic,
               float nearest);

    static Matrix perspective(float fieldOfView, float aspect, float near, float far);
    static Matrix parallel(float size, float aspect, float near, float far);

    // x and y from 0 to 1; z is the distance along the forward axis, negative behind.
    Vector3 toViewport(const Vector3& world) const;
    Vector3 toWorld(const Vector3& viewport) const; // the exact inverse
    Ray ray(Vector2 viewport) const;
};

// The space that a camera sees, or a light. Tests may let something pass that is just outside.
class Frustum {
public:
    explicit Frustum(const Matrix& viewProjection);
    bool sees(const Bounds& box) const;
    bool sees(const Vector3& center, float radius) const;

private:
    std::array<Vector4, 6> planes_; // inside: dot(xyz, point) + w >= 0
};

} // namespace engine
