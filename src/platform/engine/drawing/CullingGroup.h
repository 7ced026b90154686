// Tells which spheres a camera sees, for things that look expensive and are often out of sight. The spheres stay the
// caller's: it moves them as it likes.
#pragma once

#include "platform/engine/Maths.h"
#include "platform/engine/Ref.h"
#include "platform/engine/drawing/CameraView.h"

#include <functional>
#include <span>
#include <vector>

namespace engine {

class Camera;

class CullingGroup {
public:
    struct Sphere {
        Vector3 center;
        float radius = 0;
    };

    // Fires when the camera draws, for every sphere that came into sight or went out of it.
    using Change = std::function<void(int index, bool isVisible)>;

    CullingGroup(Camera* camera, Change onChange);
    ~CullingGroup();
    CullingGroup(const CullingGroup&) = delete;
    CullingGroup& operator=(const CullingGroup&) = delete;

    // Kept by reference: hand over the new array when it moves. The count may grow within it.
    void setSpheres(std::span<const Sphere> spheres) { spheres_ = spheres; }
    void setCount(int count) { count_ = count; }

    bool isVisible(int index) const; // false until the camera has drawn once

    // For the drawing code: once a frame.
    static void evaluate(const Camera& camera, const Frustum& frustum);

private:
    Ref<Camera> camera_;
    Change onChange_;
    std::span<const Sphere> spheres_;
    int count_ = 0;
    std::vector<bool> visible_;
    std::int64_t frame_ = -1; // of the last evaluation
};

} // namespace engine
