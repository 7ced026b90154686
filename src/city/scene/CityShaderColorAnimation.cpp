#include "city/scene/CityShaderColorAnimation.h"

#include "platform/engine/Clock.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Renderer.h"

namespace ZOL {

void CityShaderColorAnimation::onStarted() {
    for (engine::Renderer* renderer : object()->getAllBelow<engine::Renderer>())
        for (const engine::MaterialPtr& material : renderer->ownMaterials())
            if (material) _materials.push_back(material);
    applyMaterials();
}

void CityShaderColorAnimation::onFrame() {
    _time += engine::Clock::frameTime();
    applyMaterials();
    if (_time >= length) destroy();
}

void CityShaderColorAnimation::applyMaterials() {
    const engine::Color color = lerp(fromColor, toColor, length > 0 ? _time / length : 1);
    for (const engine::MaterialPtr& material : _materials)
        if (material) material->setColor(propertyName, color);
}

} // namespace ZOL
