/*
 * Mirrors the simulation's effects into the renderer. updateEffects() creates a view for an
 * element id it hasn't met, passes changes on when the element is marked dirty, and drops views
 * whose stamp shows that their element is gone. A view can also live outside the set:
 * _createParticles() makes it from a definition and update(pos, rot) moves it, as projectiles do.
 * Either way the emitter must be On before a view follows anything.
 */
#include "battle/view/VisParticle.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/view/VisAttach.h"
#include "client/RenderTextureUtil.h"
#include "client/Util.h"
#include "defs/UnitClass.h"
#include "render/GameAudioManager.h"
#include "render/fx/ParticleProjectile.h"

namespace ZOL {

using namespace engine;
using VexoUtil::ToVector3;
using ZOLBattle::BattleState, ZOLBattle::ParticleElem;

// ---- coming and going

bool VisParticle::_createParticles(const UnitEffectDef& def, Model* owner, int elemFlags) {
    using Flags = ParticleCreateFlags;
    ParticleManager& effects = *ParticleManager::instance();
    _ownerModelTransform = owner ? owner->getTransform() : nullptr;
    // A second call keeps the effect there is and returns false, so that create() doesn't aim it
    // again.
    const bool isNew = !_particleObj && !def.effectName.empty();
    if (isNew) {
        const std::string name = def.effectName.str();
        if (owner && !def.bone.empty()) {
            _parentSkin = owner->getRenderer();
            Flags flags = Flags::Detached | Flags::ManualLifetime;
            if (_parentSkin) flags = flags | Flags::LocalSkinTransform;
            _particleObj = effects.addEffectOnBone(name, def.bone, _ownerModelTransform, ToVector3(def.offset),
                                                   Quaternion::euler(ToVector3(def.rotation)),
                                                   _parentSkin ? _parentSkin->curPreCalcShear() : Vector2(), flags);
        } else {
            _particleObj = effects.addEffect(name, nullptr, Vector3::zero, {}, Flags::ManualLifetime);
        }
    }
    if (isNew && _particleObj) {
        _particleTransform = _particleObj->effect;
        // Inactive ones too, so that systems switched on later have also been set by
        // _enableEmitter() and follow().
        const auto systems = _particleTransform->getAllBelow<ParticleSystem>(Inactive::Include);
        _particleSystems.assign(systems.begin(), systems.end());
        if (elemFlags & ParticleElem::kFlag_ResetEffects)
            for (auto* flying : _particleTransform->getAllBelow<ParticleProjectile>(Inactive::Include))
                flying->setTransformToStart();
    }
    if (!def.soundName.empty()) GameAudioManager::instance()->playSoundEvent(def.soundName.str());
    return isNew && _particleObj;
}

void VisParticle::create(const BattleState& bstate, const ParticleElem& e, Model* owner) {
    // True means that _particleObj is set, which aimAtTargets() relies on without asking.
    if (_createParticles(*e._def, owner, e._flags)) aimAtTargets(bstate, e);
}

// An effect that jumps from one unit to the next.
void VisParticle::aimAtTargets(const BattleState& bstate, const ParticleElem& e) {
    ParticleDestination* destination = _particleObj->destination;
    if (!destination || !(e._flags & ParticleElem::kFlag_HasMultiTargets) || e._multiTargetIDs.empty()) return;
    destination->targetList.clear();
    destination->ricochetHitEffects.clear();
    for (const int id : e._multiTargetIDs) {
        const ZOLBattle::BattleUnit* target = bstate._unitFactory->getUnit(id);
        // The unit may no longer exist. If no target is left, hasTargetList() is false and the
        // effect is placed like an ordinary one.
        if (!target) continue;
        destination->targetList.push_back(ToVector3(target->getPos()) + ToVector3(e._def->destOffset));
        if (const EffectRef& hit = target->_unitClass->attackImpactEffect)
            destination->ricochetHitEffects.push_back(hit);
    }
}

void VisParticle::destroy(bool instant) {
    _particleSystems.clear();
    // The manager may be gone already. A second call finds _particleObj null and has nothing to
    // destroy.
    if (ParticleManager* effects = ParticleManager::instance(); effects && _particleObj)
        effects->destroyEffect(_particleObj, instant);
    _particleObj = nullptr;
    _particleTransform = nullptr;
}

// ---- following

Vector3 VisParticle::sheared(const Vector3& pos) const {
    return _parentSkin ? ZOL::sheared(pos, _parentSkin->curPreCalcShear()) : pos;
}

void VisParticle::update(ParticleElem& e) {
    _enableEmitter(e._enabled);
    if (e._enabled) follow(e);
}

void VisParticle::follow(ParticleElem& e) {
    // _particleTransform is only set when _particleObj is, and destroy() clears both, so this
    // check covers the uses of either below.
    if (_emitting != Emitting::On || !_particleTransform) return;
    // An effect with a target list isn't moved here. Without a bone it goes to the element's
    // position; on a bone it is refreshed only if the element asks for the unit's bone.
    if (!hasTargetList()) {
        if (e._def->bone.empty())
            place(e);
        else if (e._flags & ParticleElem::kFlag_UseUnitBone)
            ParticleManager::instance()->updateLocalTransform(*_particleObj);
    }
    if (ParticleDestination* destination = _particleObj->destination;
        destination && destination->target && (e._flags & ParticleElem::kFlag_HasDestination))
        destination->target->setPosition(ToVector3(e._dest) + ToVector3(e._def->destOffset));

    for (const auto& system : _particleSystems) {
        if (!system) continue;
        if (e._flags & ParticleElem::kFlag_HasStartLifeTime)
            system->lifetime = {float(e._startLifeTime), float(e._startLifeTime)};
        if (e._flags & ParticleElem::kFlag_HasStartSize) system->startSize = {float(e._startSize), float(e._startSize)};
    }
    // Last, so that the effect gets its final place and sizes before it is let go. The flag is
    // cleared to do this once; later calls stop at the check on top.
    if (e._flags & ParticleElem::kFlag_DelayDestroy) {
        destroy(false);
        e._flags &= ~ParticleElem::kFlag_DelayDestroy;
    }
}

void VisParticle::place(const ParticleElem& e) {
    const ParticleDestination* destination = _particleObj->destination;
    // When the effect has a source point, that is moved instead of the whole effect.
    SceneObject* moved = destination && destination->source ? destination->source.get() : _particleTransform.get();
    Vector3 pos = ToVector3(e._pos);
    if (e._def->hasOffset() && _ownerModelTransform)
        pos += _ownerModelTransform->toWorld().direction(ToVector3(e._def->offset));
    moved->setLocalPosition(sheared(pos));
    if (e._flags & ParticleElem::kFlag_HasDir) moved->setLocalRotation(Quaternion::look(ToVector3(e._dir)));
}

void VisParticle::update(const Vector3& pos, const Quaternion& rot) {
    if (_emitting == Emitting::On && _particleTransform) _particleTransform->setLocalPose(sheared(pos), rot);
}

void VisParticle::_enableEmitter(bool enable) {
    const Emitting wanted = enable ? Emitting::On : Emitting::Off;
    // Starting from Unknown, the first call writes to the systems whatever it asks for; later ones
    // write only on a change.
    if (_emitting == wanted) return;
    _emitting = wanted;
    for (const auto& system : _particleSystems)
        if (system) system->emits = enable;
}

void VisParticle::setLayer(int layer) {
    if (_particleTransform) RenderTextureUtil::updateLayer(*_particleTransform, layer);
}

// ---- all of a battle

void VisParticleSet::updateEffects(ZOLBattle::ParticleState& pstate, const BattleState& bstate) {
    for (const auto& e : pstate._elems) {
        auto& view = _visParticles[e->_id];
        if (!view) {
            view = std::make_unique<VisParticle>();
            view->create(bstate, *e, _lookupUnitModel(e->_unitID));
            // Forces update() below, which sets the emitter; with that still Unknown, follow()
            // would do nothing.
            e->_dirty = true;
        }
        // A bone moves without marking the element dirty, so effects on the unit's bone follow in
        // each pass.
        if (e->_dirty)
            view->update(*e);
        else if (e->_flags & ParticleElem::kFlag_UseUnitBone)
            view->follow(*e);
        e->_dirty = false;
        view->_lastUpdateID = _nextEffectUpdateID;
    }
    std::erase_if(_visParticles, [this](const auto& entry) {
        // In pass 7 the views just seen carry 7; one that still carries 6 has lost its element. It
        // goes at once, so an effect that should die out slowly needs kFlag_DelayDestroy before
        // its element is removed.
        if (entry.second->_lastUpdateID == _nextEffectUpdateID) return false;
        entry.second->destroy(true);
        return true;
    });
    // Only after the sweep, as stamping and comparing need the same number.
    _nextEffectUpdateID++;
}

void VisParticleSet::destroy() {
    for (const auto& [id, view] : _visParticles) view->destroy(true);
    _visParticles.clear();
}

} // namespace ZOL
