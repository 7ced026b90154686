/*
 * Readies a model for the mission, puts its pose and clips back for reuse, and answers for its
 * looks, place, bodies and loan to another target. Both ways of creating end in the same
 * preparation, which collects the bodies, finds the two bones that carry the figure and records
 * the rest pose that reset relies on. Renderer lists are gathered on first use and kept until
 * destroy. A target that has the model on loan must call Steal again for each update, or update
 * ends the loan.
 */
#include "shooter/model/ShooterModel.h"

#include "core/Log.h"
#include "platform/engine/physics/Collider.h"
#include "render/fx/ParticleManager.h"
#include "render/scene/LightingUtils.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

namespace {

template<class T>
const std::vector<engine::Ref<T>>& collectOnce(std::optional<std::vector<engine::Ref<T>>>& known,
                                               const SceneObject* model) {
    // An empty list counts as known too: asked for before there is a model, it stays empty until
    // destroy unsets it.
    if (!known) {
        known.emplace();
        if (model)
            for (T* component : model->getAllBelow<T>(Inactive::Include)) known->push_back(component);
    }
    return *known;
}

template<class Visit>
void visitBelow(SceneObject* top, const Visit& visit) {
    visit(top);
    for (SceneObject* child : top->children()) visitBelow(child, visit);
}

} // namespace

// ---- coming and going

bool ShooterModel::create(const std::string& resName, const std::optional<Names>& animDefNames, SceneObject* parent,
                          int layer) {
    if (!Model::create(resName, animDefNames, parent, layer)) return false;
    _sPostCreate(resName);
    return true;
}

bool ShooterModel::createWithModel(SceneObject* model) {
    if (!Model::createWithModel(model)) return false;
    _sPostCreate(model->name);
    return true;
}

void ShooterModel::_sPostCreate(const std::string& resName) {
    resourceName = resName;
    _transform = _model;
    _meshContainer = _model->find("meshContainer");
    for (Collider* collider : _model->getAllBelow<Collider>(Inactive::Include)) _colliderArr.push_back(collider);
    for (RigidBody* body : _model->getAllBelow<RigidBody>(Inactive::Include)) _rigidArr.push_back(body);
    setPhysicsEnabled(false);
    if (_animator) { // posed by hand, see update
        _animator->stop();
        _animator->setEnabled(false);
    }
    _modelAnimInstance->sampleMode = ModelAnimInstance::SamplingMode::None;
    _primaryInfo.reset({}, {});

    // The first path that leads to an object of this model wins; definitions without a path, or
    // with one that isn't found, are passed over.
    for (const ModelAnimDefPtr& def : _modelAnimDefs) {
        if (_worldBone || def->rootBonePath.empty()) continue;
        _worldBone = _model->find(def->rootBonePath);
        if (_worldBone) _worldBonePath = def->rootBonePath;
    }
    visitBelow(_model, [this](SceneObject* object) {
        if (!_rootBone && object->name.find(kRootJointContains) != std::string::npos) _rootBone = object;
    });
    // Taken before a clip is sampled, so that Sphere can later tell the world bone's place from
    // the root bone. A world bone at height 0 and a root bone at 0.9 give −0.9.
    if (_worldBone && _rootBone) _rootWorldDelta = _worldBone->position() - _rootBone->position();
    for (const engine::Ref<GPUSkinRenderer>& renderer : modelRenderersGPU()) renderer->init();
    enableManualDraw(true);
    keepRestPose();
    _isMeshesVisible = true;
}

// Clips set only rotations for limbs, and physics leaves them anywhere.
void ShooterModel::keepRestPose() {
    visitBelow(_model, [this](SceneObject* object) {
        // The top object is left out: reset must not take the figure back to where it was created.
        if (object != _model) _restPose.push_back({object, object->localPosition(), object->localRotation()});
    });
}

void ShooterModel::reset() {
    setPhysicsEnabled(false);
    _modelAnimInstance->stopAllAnimations();
    _primaryInfo.reset({}, {});
    if (_animator) {
        _animator->stop();
        _animator->setEnabled(false);
    }
    _pendingRootMovement = {};
    _pendingRootRotation = {};
    // Bodies and clips are off by now, so neither moves the limbs again after this. An object that
    // is gone is skipped.
    for (const auto& [object, position, rotation] : _restPose)
        if (object) object->setLocalPose(position, rotation);
    if (_skin) {
        _skin->enableTransparency(false);
        if (Material* look = _skin->mat(); look && !(look->color(Property::AmbientColor) == Color::white))
            _skin->setColorTint(Color::white, false);
    }
    _isStolen = false;
    _stealer = nullptr;
}

// The renderer lists become unset rather than empty, so that the next model is searched anew.
void ShooterModel::destroy() {
    _isPaired = false;
    mergeRenders.clear();
    _meshFilters.reset();
    _renderersGPU.reset();
    _renderersCPU.reset();
    _restPose.clear();
    _colliderArr.clear();
    _rigidArr.clear();
    Model::destroy();
}

// ---- looks

const std::vector<engine::Ref<GPUSkinRenderer>>& ShooterModel::modelRenderersGPU() {
    return collectOnce(_renderersGPU, _model);
}

const std::vector<engine::Ref<SkinnedRenderer>>& ShooterModel::modelRenderersCPU() {
    return collectOnce(_renderersCPU, _model);
}

const std::vector<engine::Ref<MeshHolder>>& ShooterModel::meshFilters() { return collectOnce(_meshFilters, _model); }

void ShooterModel::setMaterial(const MaterialPtr& material, int index) {
    const auto& all = meshFilters();
    if (index < 0 || index >= int(all.size()) || !all[size_t(index)]) return;
    if (auto* drawn = all[size_t(index)]->object()->get<MeshRenderer>()) drawn->setMaterial(material);
}

CullingGroup::Sphere ShooterModel::Sphere() {
    // A radius of 0 stands for not measured yet, so a model without meshes is measured again at
    // each call. The radius is the length of the box's extents: (3, 4, 12) gives 13.
    if (_combinedMeshSphere.radius == 0) {
        std::optional<Bounds> all;
        for (const engine::Ref<MeshHolder>& holder : meshFilters()) {
            if (!holder || !holder->mesh) continue;
            if (all)
                all->enclose(holder->mesh->bounds);
            else
                all = holder->mesh->bounds;
        }
        if (all) _combinedMeshSphere = {all->center, all->extents.length()};
    }
    CullingGroup::Sphere sphere = _combinedMeshSphere;
    // The measured centre serves as an offset from the figure's present place. The root bone comes
    // first, shifted by the delta from creation to where the world bone would be; then the world
    // bone, then the model itself.
    sphere.center += _rootBone    ? _rootBone->position() + _rootWorldDelta
                     : _worldBone ? _worldBone->position()
                                  : getWorldPos();
    return sphere;
}

bool ShooterModel::isVisible() const {
    return _isMeshesVisible && (_skin ? _skin->isRunning() : _model && _model->isActiveInScene());
}

void ShooterModel::setVisible(bool visible) {
    if (!_model) return;
    // Each object gets the flag itself, which also switches on merged meshes that aren't in use.
    // The loop below turns these off again, as one merge is shown at a time.
    visitBelow(_model, [visible](SceneObject* object) { object->setActive(visible); });
    for (const auto& [name, merged] : mergeRenders)
        if (merged && merged != _curMergedObj) merged->setActive(false);
}

void ShooterModel::setMeshVisibility(bool enabled) {
    for (const engine::Ref<GPUSkinRenderer>& renderer : modelRenderersGPU())
        if (renderer) renderer->SetVisible(enabled);
    _isMeshesVisible = enabled;
}

// Pieces that have been merged stay hidden either way.
void ShooterModel::enableManualDraw(bool enabled) {
    for (const engine::Ref<GPUSkinRenderer>& renderer : modelRenderersGPU()) {
        if (!renderer || !renderer->isEnabled()) continue;
        if (enabled)
            renderer->EnableManualDraw(drawnFrom(), _rootWorldDelta);
        else
            renderer->DisableManualDraw();
    }
}

void ShooterModel::enableGlobalLightingFeatures(bool enable) {
    _globalLightingOn = enable;
    for (const engine::Ref<GPUSkinRenderer>& renderer : modelRenderersGPU())
        if (renderer) applyLightingFeatures(*renderer);
}

void ShooterModel::applyLightingFeatures(GPUSkinRenderer& renderer) const {
    // The LightingUtils switches are read at the moment of the call; a later change needs another
    // call to reach the renderer.
    renderer.enableDirLight2(_globalLightingOn && LightingUtils::featureEnabledDirLight2);
    renderer.enableAmbientBias(_globalLightingOn && LightingUtils::featureEnabledAmbientBias);
    renderer.enableCustomFog(_globalLightingOn && LightingUtils::featureEnabledCustomFog);
}

// ---- place and bones

void ShooterModel::setParentTransform(SceneObject* parent) {
    _parentTransform = parent;
    if (_model) _model->setParent(parent, Keep::WorldPose);
}

SceneObject* ShooterModel::findBone(std::string_view boneName) {
    for (const engine::Ref<GPUSkinRenderer>& renderer : modelRenderersGPU()) {
        if (!renderer) continue;
        for (const engine::Ref<SceneObject>& bone : renderer->bones)
            if (bone && bone->name == boneName) return bone;
    }
    return nullptr;
}

SceneObject* ShooterModel::findTransform(std::string_view name) const {
    if (!_model) return nullptr;
    std::vector<SceneObject*> open{_model};
    while (!open.empty()) {
        SceneObject* object = open.back();
        open.pop_back();
        if (object->name == name) return object;
        // Children are taken from the back, so of two objects with the same name the one on the
        // later branch is found.
        open.insert(open.end(), object->children().begin(), object->children().end());
    }
    return nullptr;
}

// ---- bodies. Those of the living are off altogether: they would only cost time.

void ShooterModel::setPhysicsEnabled(bool enabled) {
    for (const engine::Ref<RigidBody>& body : _rigidArr) {
        if (!body) continue;
        body->setKinematic(!enabled);
        // Just the collider beside the body is switched; one on an object without a body keeps its
        // state.
        if (auto* collider = body->object()->get<Collider>()) collider->setEnabled(enabled);
        body->setEnabled(enabled);
    }
}

void ShooterModel::setPhysicsEnabledSubset(bool enabled, std::span<const std::string> subset) {
    // No names means no change. Without this the loop would set the colliders of all bodies to the
    // opposite of `enabled`.
    if (subset.empty()) return;
    for (const engine::Ref<RigidBody>& body : _rigidArr) {
        if (!body) continue;
        const bool isMeant = std::ranges::find(subset, body->object()->name) != subset.end();
        // Colliders of the bodies not named get the opposite: enabling an arm turns the arm's on
        // and the others off, disabling it does the reverse. The other bodies themselves are left
        // as they are.
        if (auto* collider = body->object()->get<Collider>()) collider->setEnabled(isMeant == enabled);
        if (!isMeant) continue;
        body->setKinematic(!enabled);
        body->setEnabled(enabled);
    }
}

void ShooterModel::setInterpolationEnabled(bool enabled) {
    for (const engine::Ref<RigidBody>& body : _rigidArr)
        if (body)
            body->interpolation = enabled ? RigidBody::Interpolation::Interpolate : RigidBody::Interpolation::None;
}

// ---- lent to another target

void ShooterModel::Steal(const BaseTarget* stealer) {
    if (_isStolen && _stealer != stealer) return Log::Error("Attempted to steal a model stolen by something else");
    _isStolen = true;
    _stealer = stealer;
    // update counts up from here and ends the loan at 2, so a renewal by the same stealer before
    // each update keeps it.
    _stealCounter = 0;
}

void ShooterModel::Unsteal(const BaseTarget* stealer) {
    // Nothing to do, and no error, when update has already ended the loan.
    if (!_isStolen) return;
    if (_stealer != stealer) return Log::Error("Attempted to unsteal a model stolen by something else");
    _isStolen = false;
}

} // namespace ZOL
