// A model on a plain floor under evening light, seen whole from a camera that can be turned round it.
#pragma once

#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/ClipAnimator.h"

#include <string>
#include <vector>

namespace engine {

class ModelView {
public:
    // Copies the template into an empty scene.
    explicit ModelView(const SceneObject& model);

    bool hasParticles() const;
    std::vector<std::string> clips() const;
    bool play(std::string_view clip); // from its start; false for one that the model lacks
    void show(float time);            // the clip's frame at that time

    float yaw = 25, tilt = 15; // degrees
    float zoom = 1;
    void placeCamera(); // after changes

private:
    void measure();

    Ref<SceneObject> model_;
    Ref<ClipAnimator> animator_;
    Ref<Camera> camera_;
    ClipState* clip_ = nullptr;
    Bounds bounds_;
};

} // namespace engine
