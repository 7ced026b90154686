#include "city/scene/CityEffect.h"

#include "city/scene/CityUnit.h"
#include "core/Log.h"
#include "platform/engine/Fields.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "render/fx/ParticleManager.h"

namespace ZOL {

void CityEffect::visitFields(engine::Fields& fields) {
    fields("center", bounds.center);
    fields("extents", bounds.extents);
    fields("particleName", particleName);
    fields("soundName", soundName);
    fields("parentAnimSpeed", parentAnimSpeed);
}

engine::Bounds CityEffect::getMeshOrStoredBounds() const {
    if (!(bounds.extents == Vector3::zero)) return bounds;
    const auto* holder = object()->get<engine::MeshHolder>();
    return holder && holder->mesh ? holder->mesh->bounds : engine::Bounds();
}

void CityEffect::onCreated() {
    if (!object()->get<engine::Collider>()) {
        const engine::Bounds box = getMeshOrStoredBounds();
        if (box.extents == Vector3::zero) {
            QuenCore::Log::Warn("CityEffect on " + object()->name + " has no valid bounds to use");
        } else {
            auto* collider = object()->add<engine::BoxCollider>();
            collider->setCenter(box.center);
            collider->setSize(box.size());
        }
    }
    if (parentAnimSpeed.keys().empty()) return;
    _animator = object()->get<engine::ClipAnimator>();
    if (!_animator && object()->parent()) _animator = object()->parent()->get<engine::ClipAnimator>();
    if (!_animator) return;
    const auto& states = _animator->states();
    for (int i = 0; i < int(states.size()); ++i)
        if (states[std::size_t(i)]->enabled) _state = i;
}

bool CityEffect::onTrigger(const engine::Vector3& position) {
    if (!particleName.empty())
        ParticleManager::instance()->addEffect(particleName, nullptr, position, {}, ParticleCreateFlags::None);
    playCitySound(soundName, object());
    if (!_animator || _state < 0) return false;
    _parentAnimTime = 0;
    return true;
}

bool CityEffect::updateActive(float dt) {
    if (!_animator || _state < 0) return false;
    _parentAnimTime += dt;
    const bool isOver = _parentAnimTime >= parentAnimSpeed.keys().back().time;
    _animator->states()[std::size_t(_state)]->speed = isOver ? 1 : parentAnimSpeed.at(_parentAnimTime);
    return !isOver;
}

} // namespace ZOL
