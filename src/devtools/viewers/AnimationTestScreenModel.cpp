// Loads a model and makes it ready to be looked at.
#include "battle/view/VisUnit2D.h"
#include "client/RenderTextureUtil.h"
#include "client/Util.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "defs/DataDefs.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"
#include "devtools/viewers/AnimationTestScreen.h"
#include "devtools/viewers/CollisionVis.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"

#include <deque>

namespace ZOL {

using namespace engine;

// The order here matters: the old clip instance and attachment go before the object they were made
// for, and takeAnimation() and attachShield() look into the object that _rebuildModel() has just
// made. At the end the new bodies are made kinematic unless the ragdoll mode is on, so physics
// leaves the pose to the clips.
void AnimationTestScreen::_populateCurrentModel(const TemplateRef& model) {
    _animInstance.reset();
    _visAttach.reset();
    const std::string name = _findAnimDefName(*model);
    _animDef = AnimDefs::instance()->loadDef(name, true);
    // A missing def is not fatal. _onAnimChanged() then gives its AnimInstance a null clip def.
    if (!_animDef) Log::WarnFormat("Didn't find anim def '{0}' for model {1}", name, model->root()->name);
    _rebuildModel(model);
    takeAnimation();
    measure(*model);
    attachShield(*model);
    _setCurrentRigidbodyEnabled(_isRagdollMode, false);
}

// Models from the villagers' folder share one anim def. The others, and a model whose folder was
// not recorded, use the name of their root object.
std::string AnimationTestScreen::_findAnimDefName(const Template& model) const {
    const auto folder = _objectPaths.find(&model);
    const bool isVillager =
        folder != _objectPaths.end() && folder->second.find("CitySim/Villagers") != std::string::npos;
    return isVillager ? "villager" : model.root()->name;
}

// Also used by _ragdollHardReset() to get an unspoilt model. Weightless bodies go first, and the
// pose is kept before markers are added, so that _builtPose holds the model's own objects only.
// Bones are marked after the collision markers exist, which is why markBones() skips those by
// name.
void AnimationTestScreen::_rebuildModel(const TemplateRef& model) {
    _selectedAnimState = nullptr; // goes with its animator
    if (_currentObject) _currentObject->destroyNow();
    _currentObject = Scene::instantiate(model->root(), _rootObject.get());
    _currentObject->setPosition({});
    RenderTextureUtil::updateLayer(*_currentObject, ragdollLayer);
    for (Renderer* renderer : _currentObject->getAllBelow<Renderer>())
        if (!renderer->material()) renderer->setMaterial(_defaultMaterial);
    for (auto* skin : _currentObject->getAllBelow<GPUSkinRenderer>())
        skin->projAdjust = GPUSkinRenderer::ProjAdjustType::None; // only a battle's camera sees figures that lean back
    _ragdollRootObject = ClientCore::Util::findChildByNameContains(_currentObject.get(), kRagdollRootName);
    prepareBodies();
    keepPose();
    _collisionMarkers = CollisionVis::create(*_currentObject, _drawCollisions);
    markBones();
    refreshModelSettings();
}

// Bodies without weight take no part.
void AnimationTestScreen::prepareBodies() {
    for (RigidBody* body : _currentObject->getAllBelow<RigidBody>()) {
        if (body->useGravity) {
            body->sleepThreshold = physicsSettings.sleepThreshold;
            continue;
        }
        // The collider would outlive its body and could still be hit, so it is switched off first.
        if (Collider* collider = body->object()->get<Collider>()) collider->setEnabled(false);
        body->destroyNow();
    }
}

// Records the local pose of everything below the root, using a stack in place of recursion. For
// children A and B, with C below A, the order is B, A, C. Poses are relative to the parent, so
// they can be put back in any order. The root is left out, as _objectStartPoint covers it.
void AnimationTestScreen::keepPose() {
    _builtPose.clear();
    std::vector<SceneObject*> objects(_currentObject->children());
    while (!objects.empty()) {
        SceneObject* object = objects.back();
        objects.pop_back();
        _builtPose.push_back({object, object->localPosition(), object->localRotation()});
        objects.insert(objects.end(), object->children().begin(), object->children().end());
    }
}

void AnimationTestScreen::markBones() {
    _boneMarkers.clear();
    if (!_boneMarkerObject) return;
    const auto& tops = _currentObject->children();
    // Only direct children of the root are searched, in any letter case. The first match is taken
    // as the top of the skeleton, and without one no bones are marked.
    const auto first = std::ranges::find_if(
        tops, [](const SceneObject* top) { return Strings::toLower(top->name).find("jnt") != std::string::npos; });
    if (first == tops.end()) return;
    for (std::deque<SceneObject*> bones{*first}; !bones.empty(); bones.pop_front()) {
        SceneObject* bone = bones.front();
        // Children are queued before the bone gets its marker. The other way round the marker
        // would be queued as a bone, get a marker itself, and the loop would not end.
        for (SceneObject* child : bone->children())
            if (child->name != CollisionVis::kMarkerName) bones.push_back(child);
        SceneObject* marker = Scene::instantiate(_boneMarkerObject.get(), bone);
        // Markers are made even while bones are hidden. Only their active flag follows the
        // setting.
        marker->setActive(_drawBones);
        marker->setLocalPose({}, {});
        marker->setLocalScale(Vector3::one);
        _boneMarkers.emplace_back(marker);
    }
}

// It is sampled by hand: the engine must not move it.
void AnimationTestScreen::takeAnimation() {
    _selectedAnimation = _currentObject->getBelow<ClipAnimator>();
    std::vector<std::string> clips;
    if (_selectedAnimation) {
        _selectedAnimation->stop();
        for (const auto& state : _selectedAnimation->states()) clips.push_back(state->name);
        _selectedAnimation->setEnabled(false);
    }
    _objectStartPoint = _currentObject->position();
    _animSelection->setOptions(std::move(clips));
}

// Reads the template, not the instance, so a pose or a fall can't change the result. Bounds
// extents are half sizes: {0.5, 1.2, 0.4} gives 1.2. Without a mesh the centre is the root's
// position and the size is 0.
void AnimationTestScreen::measure(const Template& model) {
    const auto* skin = model.root()->getBelow<GPUSkinRenderer>();
    const auto* holder = (skin ? skin->object() : model.root())->getBelow<MeshHolder>();
    const Mesh* mesh = holder ? holder->mesh.get() : nullptr;
    _currentModelCenter = model.root()->position();
    _currentBoundsExtents = 0;
    if (mesh) {
        const Vector3& half = mesh->bounds.extents;
        _currentModelCenter += mesh->bounds.center;
        _currentBoundsExtents = std::max({half.x, half.y, half.z});
    }
    // A view the user has moved stays where it is when another model is chosen.
    if (!_hasPanned) _panOffset = _currentModelCenter;
}

void AnimationTestScreen::attachShield(const Template& model) {
    const std::string path = "BattleArmy/Units/" + model.root()->name;
    for (const auto& unit : DataDefs::data()->unitDefs->getUnitClasses(*DataDefs::data())) {
        const std::string* look = UnitClassExt::firstVisModel(*unit);
        // The first unit class with this look decides. If it names no shield mesh or bone, the
        // search ends and nothing is attached.
        if (!look || *look != path) continue;
        if (unit->shieldMeshNode.empty() || unit->shieldBone.empty()) return;
        const auto* skin = _currentObject->getBelow<GPUSkinRenderer>();
        _visAttach = VisAttach::CreateNew(nullptr, skin ? skin->object() : _currentObject.get(), _currentObject.get(),
                                          unit->shieldMeshNode, unit->shieldBone);
        return;
    }
}

} // namespace ZOL
