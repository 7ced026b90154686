// The lamps of portraits: they reach the layers of previews alone. One of them stands for a direction that the shaders
// know, so it changes how all such figures look as long as this object lives.
#pragma once

#include "platform/engine/SceneObject.h"

namespace ZOL {

class PortraitLight {
public:
    PortraitLight();
    ~PortraitLight();
    PortraitLight(const PortraitLight&) = delete;

private:
    struct Lamp {
        engine::Vector4 direction; // towards it
        engine::Color color = engine::Color::white;
        float intensity = 0;

        static Lamp current();
        void shine() const;
    };

    engine::Ref<engine::SceneObject> _lightsObject;
    const Lamp _before = Lamp::current();
};

} // namespace ZOL
