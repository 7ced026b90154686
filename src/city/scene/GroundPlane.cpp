#include "city/scene/GroundPlane.h"

#include "platform/engine/Clock.h"

namespace ZOL {

namespace {
constexpr float kFade = 3; // shares of full a second
}

GroundPlane::GroundPlane(const std::string& name) : _planeObj(engine::SceneObject::create(name)) {
    _planeObj->setActive(false);
    _mesh = engine::create<engine::Mesh>();
    _mesh->changesOften = true;
    _planeObj->add<engine::MeshHolder>()->mesh = _mesh;
    _renderer = _planeObj->add<engine::MeshRenderer>();
    _renderer->castsShadows = _renderer->receivesShadows = false;
}

void GroundPlane::setMaterial(const engine::Material& material) {
    _material = engine::create<engine::Material>(material);
    _baseColor = material.mainColor();
    _renderer->setMaterial(_material);
}

void GroundPlane::showColor() { _material->setMainColor({_baseColor.r, _baseColor.g, _baseColor.b, _alpha}); }

void GroundPlane::setAlpha(float alpha) {
    _targetAlpha = _alpha = alpha;
    showColor();
}

void GroundPlane::fadeOutDispose() {
    _targetAlpha = 0;
    _disposeOnFade = true;
}

void GroundPlane::onUpdate() {
    if (!_mesh || _alpha == _targetAlpha) return;
    const float next = engine::moveTowards(_alpha, _targetAlpha, kFade * engine::Clock::frameTime());
    if (next == _targetAlpha && _disposeOnFade) return dispose();
    _alpha = next;
    showColor();
}

void GroundPlane::dispose() {
    if (_planeObj) _planeObj->setActive(false);
    if (_mesh) _mesh->clear();
    _disposeOnFade = false;
}

void GroundPlane::destroy() {
    if (_planeObj) _planeObj->destroy();
    dispose();
    _mesh = nullptr;
}

} // namespace ZOL
