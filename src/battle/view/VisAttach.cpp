/*
 * Runs a small state machine, one step for each update(). Attached places the mesh from the bone's
 * matrix, detach() switches to Falling, touching the ground to Fading, and used-up opacity to
 * Hidden. The fade already runs during the fall, so a shield can go straight from Falling to
 * Hidden. CreateNew() must run while mesh and bone stand in matching poses, since their offset is
 * measured there once.
 */
#include "battle/view/VisAttach.h"

#include "battle/sim/BattleState.h"
#include "client/Util.h"
#include "core/Log.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/MeshRenderer.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using namespace engine;

static constexpr float kFallAccel = -9.8f * 0.5f;
static constexpr float kGroundOffset = 0.5f; // the middle of a shield that lies

std::unique_ptr<VisAttach> VisAttach::CreateNew(GPUSkinRenderer* parentSkin, SceneObject* parentTransform,
                                                SceneObject* root, std::string_view meshNode, std::string_view bone) {
    SceneObject* mesh = ClientCore::Util::findChildByName(root, meshNode);
    SceneObject* follows = ClientCore::Util::findChildByName(root, bone);
    if (!mesh) Log::Error("Missing attach mesh transform node: " + std::string(meshNode));
    if (!follows) Log::Error("Missing attach bone: " + std::string(bone));
    if (!mesh || !follows) return nullptr;

    auto attach = std::make_unique<VisAttach>();
    attach->_parentSkin = parentSkin;
    attach->_parentTransform = parentTransform;
    attach->_attachObject = mesh;
    attach->_attachBone = follows;
    attach->_attachOffset = follows->toLocal() * mesh->toWorld();
    if (auto* drawn = mesh->get<MeshRenderer>()) attach->_attachObjMat = drawn->ownMaterial();
    return attach;
}

void VisAttach::update(const ZOLBattle::BattleState* bstate) {
    if (!_attachObject || !_attachBone || !_parentTransform) return;
    switch (_state) {
    case State::Attached: return follow();
    case State::Falling: return fall(bstate);
    case State::Fading: return _updateDetachFade();
    case State::Hidden: return;
    }
}

void VisAttach::follow() {
    // Read from the right: the offset, the bone, then the parent. The bone's matrix is thus taken
    // as relative to the figure, and the parent's is applied on top.
    const Matrix place = _parentTransform->toWorld() * _attachBone->toWorld() * _attachOffset;
    const Vector2 shear = _parentSkin ? _parentSkin->curPreCalcShear() : Vector2();
    _attachObject->setPose(sheared(place.position(), shear), place.rotation());
}

void VisAttach::fall(const ZOLBattle::BattleState* bstate) {
    const float dt = Clock::frameTime();
    _detachVel.y += dt * kFallAccel;
    Vector3 place = _attachObject->position() + _detachVel * dt;

    float ground = kGroundOffset;
    // floor() puts −0.3 into cell −1, where a cast would give 0. Off the grid or without a battle,
    // only kGroundOffset counts.
    if (bstate && bstate->_squadGrid.contains(int(std::floor(place.x)), int(std::floor(place.z)))) {
        ground +=
            float(bstate->getTerrainHeightWorldInterp(Fix64(place.x), Fix64(place.z), int(place.x), int(place.z)));
    }
    // 0 at the height where the fall began, 1 on the ground: in a fall from 2.5 to 0.5, a height
    // of 1.5 gives 0.5. The minimum of 0.1 avoids a division by zero when it starts on the ground.
    const float tipped = 1 - clamp01((place.y - ground) / std::max(0.1f, _detachHeight - ground));
    if (_detachBlend < tipped) _detachBlend += (tipped - _detachBlend) * 0.5f;
    if (place.y <= ground) {
        place.y = ground;
        _state = State::Fading;
    }
    _attachObject->setLocalRotation(slerp(_detachStartRot, _detachEndRot, _detachBlend));
    _attachObject->setPosition(place);
    // Comes last, as it may turn the Fading just set into Hidden.
    _updateDetachFade();
}

void VisAttach::_updateDetachFade() {
    // At a rate of 0.5 it takes two seconds from 1 to 0. Without a material the opacity isn't
    // shown, but the mesh still goes at the same moment.
    _detachFade -= Clock::frameTime() * _detachFadeRate;
    if (_detachFade <= 0) {
        _detachFade = 0;
        _attachObject->setActive(false);
        _state = State::Hidden;
    } else if (_attachObjMat) {
        _attachObjMat->setNumber("_opacity", _detachFade);
    }
}

void VisAttach::detach(const Vector3& vel, float fadeRate) {
    if (!_attachObject) return;
    _detachVel = vel;
    _detachFadeRate = fadeRate;
    _detachFade = 1;
    _detachHeight = _attachObject->position().y;
    _detachBlend = 0;
    _detachStartRot = _attachObject->localRotation();
    // Multiplied on the right, so the shield tips about its own x axis.
    _detachEndRot = _detachStartRot * Quaternion::euler(89, 0, 0);
    _state = State::Falling;
}

void VisAttach::overrideShader(const ShaderPtr& shader) {
    if (_attachObjMat) _attachObjMat->setShader(shader);
}

} // namespace ZOL
