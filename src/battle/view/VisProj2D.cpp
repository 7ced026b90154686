/*
 * Builds what is seen of a shot from two optional parts, a model and a particle effect, and moves
 * both with one call. The two create functions differ only in where they get the model name and
 * the parameters; _init() does the work. VisItem does the same with a model alone. Calls pass over
 * a part that isn't there, so a shot or item with nothing to show needs no special care.
 */
#include "battle/view/VisProj2D.h"

#include "battle/units/Projectile.h"
#include "battle/view/VisUnit2D.h"
#include "defs/BattleItemDefs.h"
#include "render/fx/ParticleManager.h"

namespace ZOL {

using namespace engine;
using ZOLBattle::Projectile;

// ---- shots

void VisProj2D::create(const Projectile& p, const Color& color, ZOLBattle::BattleRandom& visRandom) {
    const bool isUnit = p._flags & Projectile::kFlags_DEBUGHACK_UseParentModel;
    _init(isUnit ? UnitClassExt::genVisRandomModel(*p._parentUnitClass, visRandom) : nullptr, p._projParams, color);
}

void VisProj2D::createFromDbgReplay(const UnitClass& parent, bool asUnit, ZOLBattle::BattleRandom& visRandom) {
    _init(asUnit ? UnitClassExt::genVisRandomModel(parent, visRandom) : nullptr,
          parent.projParams ? &*parent.projParams : nullptr, Color::white);
}

void VisProj2D::_dbgReplayPlayImpact(const UnitClass& parent) const {
    if (parent.effectImpact && !parent.effectImpact->effectName.empty())
        ParticleManager::instance()->addEffect(parent.effectImpact->effectName.str(), nullptr, _pos, {},
                                               ParticleCreateFlags::None);
}

void VisProj2D::_init(const std::string* modelName, const ProjectileParams* params, const Color& color) {
    if (modelName) {
        _model = loadVisModel(*modelName);
        setColorTint(color);
    }
    if (!params || !params->projEffect) return;
    _effect = std::make_unique<VisParticle>();
    // The model must be loaded by now, as the effect may sit on one of its bones.
    _effect->_createParticles(*params->projEffect, _model.get(), 0);
    // Without this, update(pos, rot) would ignore the effect, as its emitter starts as Unknown.
    _effect->_enableEmitter(true);
    _destroyEffectInstant = !params->projTrail;
}

void VisProj2D::destroy() {
    // The effect goes first, while the model it may be attached to still exists.
    if (_effect) _effect->destroy(_destroyEffectInstant);
    if (_model) _model->destroy();
    _effect = nullptr;
    _model = nullptr;
}

void VisProj2D::setInitTransform(const Vector3& pos, const Quaternion& rot, const Vector3& scale) {
    if (_model) _model->setScale(scale);
    updateTransform(pos, rot);
}

void VisProj2D::updateTransform(const Vector3& pos, const Quaternion& rot) {
    // Kept even without a model, as _dbgReplayPlayImpact() plays the impact here.
    _pos = pos;
    if (_model) _model->setLocalPosition(pos), _model->setRotation(rot);
    if (_effect) _effect->update(pos, rot);
}

void VisProj2D::setColorTint(const Color& color) {
    if (_model) _model->setColorTint(color, false, false);
}

// ---- items

void VisItem::create(const BattleItemDef& d) {
    if (!d._model.empty()) _model = loadVisModel(d._model.str());
}

void VisItem::destroy() {
    if (_model) _model->destroy();
    // The destructor calls destroy() again; with null here that second call does nothing.
    _model = nullptr;
}

void VisItem::setScale(const Vector3& scale) {
    if (_model) _model->setScale(scale);
}

void VisItem::update(const Vector3& pos, const Quaternion& rot) {
    if (_model) _model->setLocalPosition(pos), _model->setRotation(rot);
}

void VisItem::setColorTint(const Color& color) {
    if (_model) _model->setColorTint(color, false, false);
}

} // namespace ZOL
