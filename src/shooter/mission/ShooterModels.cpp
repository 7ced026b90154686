// The mission's models: those that are out of sight aren't drawn, the dead lie there for a while and fade, and what
// nobody uses any more is used again. And the marks that shots leave.
#include "content/ResourceManager.h"
#include "core/Log.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/model/ShooterModel.h"
#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL {

namespace {

constexpr std::size_t _cullingSphereGrowth = 64;

} // namespace

// ---- in sight or not

void ShooterManager::_registerSphere(const std::shared_ptr<ShooterModel>& model) {
    if (model->SphereIndex >= 0) {
        _cullingSpheres[static_cast<std::size_t>(model->SphereIndex)] = model->Sphere();
        return;
    }
    if (_sphereToModel.size() == _cullingSpheres.size()) {
        _cullingSpheres.resize(_cullingSpheres.size() + _cullingSphereGrowth);
        _cullingGroup->setSpheres(_cullingSpheres);
    }
    model->SphereIndex = static_cast<int>(_sphereToModel.size());
    _cullingSpheres[_sphereToModel.size()] = model->Sphere();
    _sphereToModel.push_back(model);
    _cullingGroup->setCount(static_cast<int>(_sphereToModel.size()));
    model->setMeshVisibility(_cullingGroup->isVisible(model->SphereIndex));
}

void ShooterManager::_onTargetVisibilityChanged(std::int32_t index, bool isVisible) {
    const auto& model = _sphereToModel[static_cast<std::size_t>(index)];
    if (model) model->setMeshVisibility(isVisible);
}

void ShooterManager::_destroyModel(ShooterModel& model) {
    if (model.SphereIndex >= 0) _sphereToModel[static_cast<std::size_t>(model.SphereIndex)] = nullptr;
    model.destroy();
}

// ---- kept for the next one

bool ShooterManager::isModelPooled(std::string_view modelName) const {
    return std::ranges::any_of(modelPool, [&](const auto& pooled) { return pooled->model->resourceName == modelName; });
}

bool ShooterManager::_isPooled(const ShooterModel& model) const {
    const bool isPooled =
        std::ranges::any_of(modelPool, [&](const auto& pooled) { return pooled->model.get() == &model; });
    if (isPooled) Log::Error("Model already exists in pool!");
    return isPooled;
}

bool ShooterManager::poolModel(const std::shared_ptr<ShooterModel>& model, Target* target) {
    if (target)
        for (const TargetCollider& collider : target->colliders) colliderToTarget.remove(collider.collider.get());
    if (!model->allowPooling) {
        _destroyModel(*model);
        return false;
    }
    if (_isPooled(*model)) return false;
    model->setVisible(false);
    model->setParentTransform(nullptr);
    modelPool.push_back(std::make_shared<PooledModel>(PooledModel{.model = model, .sourceTarget = target}));
    return true;
}

bool ShooterManager::poolModelDelayed(const std::shared_ptr<ShooterModel>& model, SFix delay, Target* target,
                                      bool ragdoll, OnDelayComplete onComplete) {
    if (!model->allowPooling || _isPooled(*model)) return false;
    if (ragdoll) activeRagdollCount++;
    if (GPUSkinRenderer* renderer = model->getRenderer()) {
        renderer->enableTransparency(true);
        renderer->setOpacity(1);
    }
    modelPool.push_back(std::make_shared<PooledModel>(PooledModel{.model = model,
                                                                  .sourceTarget = target,
                                                                  .ragdoll = ragdoll,
                                                                  .poolDelay = delay,
                                                                  .onDelayComplete = std::move(onComplete)}));
    return true;
}

std::shared_ptr<ShooterModel> ShooterManager::getPooledModel(std::string_view name) {
    const auto idle = std::ranges::find_if(modelPool, [&](const auto& pooled) {
        return pooled->poolDelay == SFix::Zero && pooled->model->resourceName == name;
    });
    if (idle == modelPool.end()) return nullptr;
    std::shared_ptr<ShooterModel> model = std::move((*idle)->model);
    modelPool.erase(idle);
    return model;
}

void ShooterManager::_fadePool(SFix dt) {
    for (std::size_t i = 0, count = modelPool.size(); i < count && i < modelPool.size(); i++) {
        const std::shared_ptr<PooledModel> pooled = modelPool[i];
        if (pooled->poolDelay <= SFix::Zero) continue;
        pooled->poolDelay -= dt;
        GPUSkinRenderer* const renderer = pooled->model->getRenderer();
        if (pooled->poolDelay > SFix::Zero) {
            if (pooled->poolDelay < defs->modelFadeOutTime && renderer)
                renderer->setOpacity(static_cast<float>(pooled->poolDelay / defs->modelFadeOutTime));
            continue;
        }
        pooled->poolDelay = SFix::Zero;
        if (std::exchange(pooled->ragdoll, false)) activeRagdollCount--;
        if (renderer) renderer->enableTransparency(false);
        if (Target* source = pooled->sourceTarget) {
            for (const TargetCollider& collider : source->colliders) colliderToTarget.remove(collider.collider.get());
            source->Disable();
        }
        pooled->model->setVisible(false);
        pooled->model->setParentTransform(nullptr);
        if (pooled->onDelayComplete) pooled->onDelayComplete(*pooled);
    }
}

// ---- marks

engine::SceneObject* ShooterManager::createDecal(const std::string& resName) {
    const ResourcePtr resource = ResourceManager::instance()->getResource(resName);
    const auto base = resource ? resource->peek<engine::Template>() : nullptr;
    if (!base) {
        Log::Error("Failed to create decal resource " + resName + "!");
        return nullptr;
    }
    engine::SceneObject* const decal = ResourceManager::instance()->instantiateGameObject(base->root());
    decals.emplace_back(decal);
    return decal;
}

void ShooterManager::destroyLastDecal() {
    if (decals.empty()) return;
    if (decals.front()) decals.front()->destroy();
    decals.pop_front();
}

} // namespace ZOL
