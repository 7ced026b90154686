// The mission's models once nobody uses them, and the marks that shots leave.
#include "content/ResourceManager.h"
#include "core/Log.h"
#include "shooter/mission/ModelsInSight.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/model/ShooterModel.h"
#include "shooter/targets/Target.h"

namespace ZOL {

void ShooterManager::forgetColliders(const Target& target) {
    for (const TargetCollider& collider : target.colliders) colliderToTarget.remove(collider.collider.get());
}

// Its colliders leave the map first, so that a later hit on a pooled model isn't taken for this
// target. A model that may not be pooled also has to leave modelsInSight before it is destroyed,
// or the list would keep a dead one.
void ShooterManager::poolModel(const std::shared_ptr<ShooterModel>& model, Target* target) {
    if (target) forgetColliders(*target);
    if (model->allowPooling) return modelPool.put(model);
    modelsInSight->remove(*model);
    model->destroy();
}

// ---- marks

engine::SceneObject* ShooterManager::createDecal(const std::string& resName) {
    const ResourcePtr resource = ResourceManager::instance()->getResource(resName);
    const auto base = resource ? resource->peek<engine::Template>() : nullptr;
    if (!base) {
        Log::Error("Failed to create decal resource " + resName + "!");
        return nullptr;
    }
    // The template only serves as the source; what is returned and remembered is a new instance of
    // its root.
    engine::SceneObject* const decal = ResourceManager::instance()->instantiateGameObject(base->root());
    decals.emplace_back(decal);
    return decal;
}

void ShooterManager::destroyLastDecal() {
    if (decals.empty()) return;
    // The front is the oldest mark, since createDecal() appends at the back. An empty entry is
    // just dropped.
    if (decals.front()) decals.front()->destroy();
    decals.pop_front();
}

} // namespace ZOL
