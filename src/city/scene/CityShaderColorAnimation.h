// Blends one colour of all materials of its object into another, then goes.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/drawing/Material.h"

#include <string>
#include <vector>

namespace ZOL {

class CityShaderColorAnimation : public engine::Component {
public:
    std::string propertyName;
    float length = 0; // s
    engine::Color fromColor, toColor;

    void onStarted() override;
    void onFrame() override;

private:
    void applyMaterials();

    float _time = 0;
    std::vector<engine::MaterialPtr> _materials;
};

} // namespace ZOL
