// A model or an effect on a plain floor under evening light, seen whole from a camera that can be turned round it. A
// model that has a camera is seen through that.
#pragma once

#include "platform/engine/drawing/Camera.h"
#include "render/fx/ParticleObject.h"
#include "render/model/Model.h"

#include <string>
#include <vector>

namespace ZOL {

class ModelView {
public:
    explicit ModelView(const std::string& name);

    std::vector<std::string> clips() const;
    bool play(std::string_view clip); // from its start; false for one that the model lacks
    // A frame; effects start again when they are over.
    void run(float seconds);

    float yaw = 25, tilt = 15; // degrees
    float zoom = 1;
    void placeCamera(); // after changes

private:
    void startEffect();
    void measure();

    std::string _name;
    Model _model;
    ParticleObjectPtr _effect;
    bool _travels = false; // the effect does, between two places
    engine::Ref<engine::Camera> _camera;
    bool _isOwnCamera = false;
    engine::Bounds _bounds;
};

} // namespace ZOL
