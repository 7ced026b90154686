// A target's models: which it gets, where they are, and what of them can be hit.
#include "core/Log.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Physics.h"
#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

namespace {

constexpr float kFootSearchDist = 2; // m, where the data say nothing
constexpr std::uint32_t kTargetLayers = 1u << ShooterManager::kBulletLayer | 1u << ShooterManager::kAreaLayer |
                                        1u << ShooterManager::kMultiLayer | 1u << ShooterManager::kIgnoreLayer;

Vector3 vectorOf(const Vec3& v) { return {v.x, v.y, v.z}; }

int layerOf(ShooterColliderDef::ColliderLayer layer) {
    switch (layer) {
    case ShooterColliderDef::ColliderLayer::Area: return ShooterManager::kAreaLayer;
    case ShooterColliderDef::ColliderLayer::Multi: return ShooterManager::kMultiLayer;
    case ShooterColliderDef::ColliderLayer::Ignore: return ShooterManager::kIgnoreLayer;
    default: return ShooterManager::kBulletLayer;
    }
}

void disableColliders(const ShooterModel& model) {
    for (const engine::Ref<Collider>& collider : model.getColliderArr()) collider->setEnabled(false);
}

bool isCoarse(int layer) { return layer == ShooterManager::kAreaLayer || layer == ShooterManager::kMultiLayer; }

} // namespace

// ---- which models

void Target::chooseModels() {
    modelDefs.clear();
    animDefs.clear();
    for (std::size_t slot = 0; slot < targetDef->modelPool.size(); slot++) {
        modelDefs.push_back(chooseModel(slot));
        animDefs.push_back(_getAnimDef(modelDefs[slot] ? modelDefs[slot]->defaultAnimSet : Text(), slot == 0));
    }
}

// One of the slot's pool. What isn't defined leaves that for good.
std::shared_ptr<const ShooterModelDef> Target::chooseModel(std::size_t slot) {
    const auto& known = shooterManager.defs->modelDefs;
    if (const Text forced = text("forcedModelID"); slot == 0 && !forced.empty()) {
        if (const auto* found = known.find(forced)) return *found;
        Log::Error("Shooter model definition " + forced.str() +
                   " doesn't exist! Falling back to default model pool...");
    }
    std::vector<std::string>& pool = targetDef->modelPool[slot];
    while (!pool.empty()) {
        const std::string name = *shooterManager.random.pick(pool);
        if (const auto* found = known.find(name)) return *found;
        Log::Error("Shooter model definition " + name + " doesn't exist!");
        std::erase(pool, name);
    }
    Log::Error("Target type " + targetDef->id.str() + " has an empty model pool at index " + std::to_string(slot));
    return nullptr;
}

ShooterModelPtr Target::createTargetModel(ShooterManager& manager, const TargetDef& targetDef,
                                          const ShooterModelDef& modelDef, bool isPrimary) {
    const auto model = std::make_shared<ShooterModel>(manager.kitpartRenderers);
    const std::string resource = modelDef.model.str();
    if (!model->create(resource, modelDef.animDefs, nullptr, ShooterManager::kDynamicLayer))
        ShooterManager::fail("Bad resource " + resource);
    if (modelDef.canDecapitate) model->merge("full", {}, modelDef.fullMergeExcl.get());
    if (!isPrimary && resource.find('/') != resource.npos)
        model->getModel()->name = resource.substr(resource.rfind('/') + 1);
    const std::string gender = modelDef.isFemale ? "_f" : "_m";
    model->modelAnimInstance()->addEventSuffix("_" + enumOf(targetDef.factionType).nameOf(targetDef.factionType) +
                                               gender);
    model->modelAnimInstance()->addEventSuffix(gender);
    model->enableGlobalLightingFeatures(true);
    return model;
}

// ---- building them

// The body of somebody who has died before, or a new one.
ShooterModelPtr Target::makeModel(std::size_t slot) {
    const ShooterModelDef& def = *modelDefs[slot];
    ShooterModelPtr model = shooterManager.modelPool.take(def.model);
    if (!model) return createTargetModel(shooterManager, *targetDef, def, slot == 0);
    model->setVisible(true);
    model->switchToMerge("full");
    model->reset();
    return model;
}

void Target::_initModels() {
    forgetModels();
    if (modelDefs.empty() || !modelDefs.front()) return; // a further model would pass as the body
    for (std::size_t slot = 0; slot < modelDefs.size(); slot++) {
        if (!modelDefs[slot]) continue;
        const ShooterModelPtr model = makeModel(slot);
        if (!model) continue;
        models.push_back(model);
        _ownDefs.push_back(modelDefs[slot]);
        model->setParentTransform(nullptr);
        if (!placeModel(slot, *model)) { // it stands by itself
            if (targetDef->disableSubModelColliders) disableColliders(*model);
            shooterManager.looseModels.push_back(model);
            models.pop_back();
            _ownDefs.pop_back();
        }
        if (slot == 0) _postInitPrimary(*model);
        model->allowPooling = !modelDefs[slot]->isStatic;
        if (modelDefs[slot]->isStatic) staticModels.push_back(model);
        placeFeedingProp();
    }
    fillColliders();
    onModelsMade();
}

// False for a model that no longer belongs to the target.
bool Target::placeModel(std::size_t slot, ShooterModel& model) {
    const ShooterModelDef& def = *modelDefs[slot];
    const Vector3 offset = vectorOf(def.posOffset), here = position();
    const Quaternion turned = Quaternion::euler(vectorOf(def.rotOffset));
    SceneObject& placed = *model.getModel();
    if (slot > 0 && !def.parent.empty() && def.fixedAnimPool.empty()) {
        placed.setPose(here, curRot);
        model.setParentTransform(getBone(def.parent));
        placed.setLocalPose(offset, turned);
        model.setInterpolationEnabled(false);
        return true;
    }
    Vector3 at;
    Quaternion facing;
    if (slot > 0 && !def.parent.empty() && _getStaticLocatorOffset(def.fixedAnimPool, def.parent, at, facing)) {
        placed.setPose(curRot * (at + offset) + here, facing * turned * curRot);
        return false;
    }
    placed.setPose(curRot * offset + here, turned * curRot);
    return true;
}

void Target::_postInitPrimary(ShooterModel& model) {
    namedBones.clear();
    for (const auto& [alias, bone] : modelDefs.front()->namedBones)
        if (SceneObject* found = model.findTransform(bone)) namedBones[alias] = found;
    _headBone = getBone("head");
    if (!targetDef->alertIconAttachBone.empty()) _alertIconAttachBone = getBone(targetDef->alertIconAttachBone);
}

SceneObject* Target::getBone(std::string_view id) {
    if (const auto known = namedBones.find(id); known != namedBones.end()) return known->second;
    ShooterModel* body = getPrimaryModel();
    SceneObject* bone = body ? body->findBone(id) : nullptr;
    if (bone) namedBones.emplace(id, bone);
    return bone;
}

// They have gone to others: nothing here may show them any more.
void Target::forgetModels() {
    HideColliders();
    models.clear();
    staticModels.clear();
    _ownDefs.clear();
    colliders.clear();
    namedBones.clear();
    _headBone = _alertIconAttachBone = nullptr;
    _internalRenderers.clear();
    _primaryRagdollColliders.clear();
    _collidersDirty = _hasAreaColliders = false;
}

// Where a motion has a place for something that doesn't move, and which motion it will be from now on.
bool Target::_getStaticLocatorOffset(std::string_view pool, const Text& locator, Vector3& posOffset,
                                     Quaternion& rotOffset) {
    posOffset = {};
    rotOffset = {};
    if (locator.empty()) return logErrorTarget("No feedTransform defined!"), false;
    const auto* anims = animPool(pool);
    if (!anims) return logErrorTarget("Anim pool " + std::string(pool) + " does not exist"), false;
    if (anims->empty()) return logErrorTarget("Anim pool " + std::string(pool) + " is empty!"), false;
    const std::string& anim = *shooterManager.random.pick(*anims);
    _forcedPoolAnim.insert_or_assign(std::string(pool), anim);
    const auto def = getPrimaryModel()->getAnimDefForAnim(anim);
    if (!def || !def->tryGetStaticLocator(locator, posOffset, rotOffset)) rotOffset = {}; // as the figure stands
    return true;
}

// What a feeding one bends over.
void Target::placeFeedingProp() {
    if (std::exchange(_createdFeedingProp, true) || _feedingPropType <= 0) return;
    const auto& props = shooterManager.defs->feedingProps;
    if (_feedingPropType > std::int32_t(props.size()))
        return logErrorTarget(
            "A feeding prop outside of the feeding prop range has been specified, has a prop been removed?");
    Vector3 at;
    Quaternion facing;
    if (!_getStaticLocatorOffset("feedingIdle", primaryModelDef()->feedTransform, at, facing)) return;
    const std::string& name = props[std::size_t(_feedingPropType - 1)];
    ShooterModelPtr prop = shooterManager.modelPool.take(name);
    if (!prop) {
        prop = std::make_shared<ShooterModel>(shooterManager.kitpartRenderers);
        if (!prop->create(name, std::nullopt, nullptr, -1))
            return logErrorTarget("Feeding Prop " + name + " doesn't exist");
    }
    prop->setVisible(true);
    at = curRot * at + position();
    const float wanted = shooterManager.defs->footSearchDist, reach = wanted == 0 ? kFootSearchDist : wanted;
    if (const auto ground = Physics::castRay({at + Vector3::up * (reach / 2), -Vector3::up}, reach, ~kTargetLayers))
        at.y = ground->point.y;
    prop->getModel()->setPose(at, facing * curRot);
    shooterManager.looseModels.push_back(prop);
}

// ---- what can be hit

bool Target::_canMergeColliders(std::size_t model) const {
    return model == 0 ||
           (!targetDef->disableSubModelColliders && targetDef->mergeSubModelColliders && !_ownDefs[model]->isStatic);
}

bool Target::_isInternalRendererEnabled() const {
    return !(targetDef->disableInternals || (actionGroup && enableWeakspots));
}

void Target::fillColliders() {
    for (std::size_t i = 0; i < models.size(); i++) {
        if (_canMergeColliders(i))
            for (const engine::Ref<Collider>& collider : models[i]->getColliderArr()) addCollider(*collider, i == 0);
        else if (targetDef->disableSubModelColliders)
            disableColliders(*models[i]);
    }
    if (_hasAreaColliders) return dirtyColliders();
    for (const TargetCollider& one : colliders)
        if (one.layer == ShooterManager::kIgnoreLayer) one.collider->setEnabled(false);
}

void Target::addCollider(Collider& collider, bool isPrimary) {
    const std::string& name = collider.object()->name;
    const auto* def = shooterManager.defs->colliders.find(name);
    TargetCollider one{.collider = engine::Ref(&collider), .layer = ShooterManager::kIgnoreLayer};
    if (def) {
        one.layer = layerOf((*def)->layer);
        one.isBlock = (*def)->isBlock;
        one.isInternal = (*def)->isInternal;
        if (one.isInternal) addInternal(collider);
    }
    const bool isLimb = one.layer == ShooterManager::kIgnoreLayer;
    if (isLimb && isPrimary) _primaryRagdollColliders.push_back(name);
    _hasAreaColliders |= isCoarse(one.layer);
    collider.object()->layer = one.layer;
    collider.isTrigger = !isLimb; // rays meet it, but no body does
    collider.setEnabled(!isLimb);
    colliders.push_back(std::move(one));
}

void Target::addInternal(Collider& collider) {
    if (!_isInternalRendererEnabled()) return collider.object()->setActive(false);
    if (auto* drawn = collider.object()->get<Renderer>()) {
        _internalRenderers.emplace_back(drawn);
        drawn->setEnabled(false);
    }
}

void Target::dirtyColliders() {
    if (!_hasAreaColliders || _collidersDirty) return;
    for (const TargetCollider& one : colliders)
        if (!isCoarse(one.layer) && one.collider) one.collider->setEnabled(false);
    _collidersDirty = true;
}

void Target::colliderUpdate() {
    if (_isRagdolled) return;
    for (const TargetCollider& one : colliders)
        if (one.layer != ShooterManager::kIgnoreLayer && one.collider) one.collider->setEnabled(true);
    _collidersDirty = false;
}

void Target::InstinctTest(const Ray& ray) {
    constexpr float kSeen = 0.6f, kFelt = 0.25f, kNear = 4;
    if (isFriendly()) return;
    for (InternalRenderer& inner : _internalRenderers) {
        if (!inner.renderer) continue;
        Bounds bounds = inner.renderer->bounds();
        float distance;
        if (bounds.meets(ray, distance)) {
            inner.Reveal(kSeen);
            continue;
        }
        bounds.extents = bounds.extents * (1 + kNear);
        if (bounds.meets(ray, distance)) inner.Reveal(kFelt);
    }
}

} // namespace ZOL
