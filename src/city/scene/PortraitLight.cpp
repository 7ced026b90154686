#include "city/scene/PortraitLight.h"

#include "content/ResourceManager.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/Material.h"

namespace ZOL {

using engine::SceneObject;

PortraitLight::PortraitLight()
    : _lightsObject(ResourceManager::instance()->tempLoadGameObject("CitySim/City/City_WorkerSceneLight")) {
    Lamp lamp;
    if (SceneObject* second = _lightsObject ? _lightsObject->find("Light2") : nullptr) {
        if (const auto* light = second->getBelow<engine::Light>())
            lamp = {{-second->forward(), 0}, light->color, light->intensity};
        second->destroyNow(); // it would shine on the whole scene
    }
    lamp.shine();
}

PortraitLight::~PortraitLight() {
    if (_lightsObject) _lightsObject->destroyNow();
    _before.shine();
}

PortraitLight::Lamp PortraitLight::Lamp::current() {
    return {engine::Globals::vector("_staticDirLight2"), engine::Globals::color("_staticDirColor2"),
            engine::Globals::number("_staticDirLight2I")};
}

void PortraitLight::Lamp::shine() const {
    engine::Globals::setVector("_staticDirLight2", direction);
    engine::Globals::setColor("_staticDirColor2", color);
    engine::Globals::setNumber("_staticDirLight2I", intensity);
}

} // namespace ZOL
