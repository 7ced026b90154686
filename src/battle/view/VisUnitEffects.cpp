// What happens to a unit's figure: effects, hits, its shield, its end.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/units/AttackModule.h"
#include "battle/view/VisUnit2D.h"
#include "client/Util.h"
#include "defs/BattleDefs.h"
#include "render/fx/ParticleManager.h"

namespace ZOL {

using namespace engine;
using ZOLBattle::BattleState, ZOLBattle::BattleUnit, ZOLBattle::BattleUnitVis;

// The battle's time, and what has passed since it ended.
float VisUnit2D::secondsSince(const BattleState& bstate, std::int64_t frame) const {
    return _finishedTime + float(bstate._curFrame - frame) * BattleTiming::kFrameSeconds;
}

static float sinceBlow(const BattleUnit& u) {
    Fix64 whole;
    const Fix64 rest = u._attackModule ? u._attackModule->dbgCalcCurAtkDelay(whole) : Fix64::Zero;
    return whole > Fix64::Zero ? clamp01(1 - float(rest) / float(whole)) : 0;
}

void VisUnit2D::updateEffects(BattleState& bstate, const BattleUnitVis* vis, const BattleUnit& u, bool allowRender) {
    const UnitClass& c = *u._unitClass;
    if (vis && (vis->_visUnitFlags & BattleUnitVis::kVisUnitFlag_PersistFX)) startPersistFX(c);

    bool losesShield = u._shield <= Fix64::Zero;
    if (u._killedFrame != 0) {
        allowRender = die(bstate, u) && allowRender;
    } else if (u.checkFlags(BattleUnit::Flag_Defeated) && c.dynamicUnit) {
        updateFade(1 - clamp01(_finishedTime));
        losesShield = true;
    }
    if (_team != Team::None) flash(bstate, u); // also ends for those who have just died
    if (!_model) return;
    if (losesShield && _shieldAttach && _shieldAttach->state() == VisAttach::State::Attached) dropShield(vis, c);

    _model->setVisible(allowRender && !u.checkFlags(BattleUnit::Flag_Hidden));
    if (vis && !has(kFlag_Corpse))
        _updateUnitAnim(vis->anim(), vis->animLoopNum(), vis, c, bstate._visRandom, sinceBlow(u));
    setPendingDeploy(u.checkFlags(BattleUnit::Flag_PendingDeploy));
}

void VisUnit2D::startPersistFX(const UnitClass& c) {
    using Flags = ParticleCreateFlags;
    if (has(kFlag_PersistFX) || !c.persistFX || !_model) return;
    _flags |= kFlag_PersistFX;
    const UnitEffectDef& fx = *c.persistFX;
    const Vector3 offset = VexoUtil::ToVector3(fx.offset);
    const Quaternion rotation = Quaternion::euler(VexoUtil::ToVector3(fx.rotation));
    ParticleManager& effects = *ParticleManager::instance();
    if (fx.bone.empty()) {
        effects.addEffect(fx.effectName.str(), _model->getTransform(), offset, rotation, Flags::PlayForever);
    } else {
        effects.addEffectOnBone(fx.effectName.str(), fx.bone, _model->getTransform(), offset, rotation,
                                Flags::PlayForever | Flags::LocalSkinTransform);
    }
}

// A hit lights up the shield while there is one, then the body.
void VisUnit2D::flash(const BattleState& bstate, const BattleUnit& u) {
    static const int kFlashColor = propertyId("_flashColor");
    const BattleDefs& defs = DataDefs::battles();
    float strength = 0;
    if (u._damagedFrame != 0 && defs.damageFlashTime > 0) {
        const float time = secondsSince(bstate, u._damagedFrame);
        if (time < defs.damageFlashTime) strength = 1 - time / defs.damageFlashTime;
        if (u._unitClass->catFlags & UnitClass::kCatFlag_Structure) strength /= 2; // a whole house would blind
    }
    const Color color =
        VexoUtil::ToColor(_team == Team::Attacker ? defs.damageFlashColAtk : defs.damageFlashColOp) * strength;
    Material* shield =
        _shieldAttach && _shieldAttach->state() == VisAttach::State::Attached ? _shieldAttach->material() : nullptr;
    if (shield) shield->setColor(kFlashColor, color);
    if (Material* body = material()) body->setColor(kFlashColor, shield ? Color::black * strength : color);
}

// First the figure dies, then it may become a corpse, which may fade.
bool VisUnit2D::die(const BattleState& bstate, const BattleUnit& u) {
    const UnitClass& c = *u._unitClass;
    if (_persistentSound) _persistentSound->stop();
    _persistentSound = nullptr;

    const float time = secondsSince(bstate, u._killedFrame);
    const auto corpseTime = float(c.corpseTime), fadeoutTime = float(c.fadeoutTime), deathTime = float(c.deathTime);
    if (corpseTime != 0 && time > corpseTime && !has(kFlag_Corpse) && !c.corpseModel.empty() && _model) {
        _flags = (_flags | kFlag_Corpse) & ~kFlag_Fading;
        const Vector3 place = _model->getTransform()->localPosition(), size = _model->getTransform()->localScale();
        _shieldAttach = nullptr;
        _model->destroy();
        load(c.corpseModel.str());
        setInitTransform(place, _curRot, size, 0);
    }
    if (fadeoutTime != 0 && time > fadeoutTime) {
        _currentFade = deathTime > fadeoutTime ? 1 - clamp01((time - fadeoutTime) / (deathTime - fadeoutTime)) : 0;
        updateFade(_currentFade);
    }
    return deathTime == 0 || time <= deathTime;
}

// A unit that is still being placed is seen through and stands still.
void VisUnit2D::setPendingDeploy(bool pending) {
    constexpr float kOpacity = 0.5f;
    if (pending) {
        _flags |= kFlag_PendingDeploy;
        updateFade(kOpacity);
    } else if (has(kFlag_PendingDeploy)) {
        _flags &= ~kFlag_PendingDeploy;
        disableFadeShader();
    }
}

// ---- fading

void VisUnit2D::setOpacity(float opacity) {
    constexpr float kLeastShadow = 0.5f; // a shadow can't fade
    GPUSkinRenderer& skin = *_model->getRenderer();
    skin.setOpacity(opacity);
    if (auto* drawn = skin.object()->get<MeshRenderer>()) drawn->castsShadows = opacity >= kLeastShadow;
}

void VisUnit2D::updateFade(float opacity) {
    Material* body = material();
    if (!body) return;
    if (!has(kFlag_Fading)) {
        _flags |= kFlag_Fading;
        if (const ShaderPtr fading = Shader::find(kFadeoutShader)) {
            _nonFadeShader = body->shader();
            _nonFadeQueue = body->queue;
            body->setShader(fading);
            body->queue = fading->queue;
        }
    }
    setOpacity(opacity);
}

void VisUnit2D::disableFadeShader() {
    if (!has(kFlag_Fading)) return;
    _flags &= ~kFlag_Fading;
    Material* body = material();
    if (!body) return;
    setOpacity(1);
    if (!_nonFadeShader) return;
    body->setShader(_nonFadeShader);
    body->queue = _nonFadeQueue;
    _nonFadeShader = nullptr;
}

} // namespace ZOL
