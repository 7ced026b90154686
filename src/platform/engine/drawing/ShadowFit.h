// How to look at a scene from its sun, so that the shadow map covers what a camera sees and little else.
#pragma once

#include "platform/engine/drawing/CameraView.h"

namespace engine {

class ShadowFit {
public:
    // Shadows are drawn up to `reach` units from the camera.
    ShadowFit(const CameraView& camera, float reach, const Vector3& sunDirection);

    // First everything that the camera sees, then everything that may cast a shadow on that.
    void addVisible(const Bounds& box);
    bool addCaster(const Bounds& box); // false: its shadow falls elsewhere

    // From the world to the cube that a map of size x size pixels covers.
    Matrix projection(int size) const;
    float pixelSize(int size) const; // in units

private:
    void close();

    Matrix toLight_; // the world as the sun looks at it: z is the way of its light
    Bounds range_;   // of the camera's view there
    Bounds visible_;
    bool isEmpty_ = true, isClosed_ = false;
    float nearest_ = 0; // of all casters
};

} // namespace engine
