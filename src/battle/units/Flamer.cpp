/*
 * Drives a weapon that sprays a flame. Each frame update settles whether there is a unit or a
 * place to fire at, attack aims and counts the delay down, and strike deals the damage when a shot
 * is due. A _targetID below 1 means no unit, and then _useAttackPos decides. One particle element,
 * made at the first strike that shows a flame, is turned along each attacking frame, hidden when
 * the target changes and removed at the end.
 */
#include "battle/units/Flamer.h"

#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/ParticleState.h"
#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

std::unique_ptr<AttackModule> Flamer::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<Flamer>(*this);
    // The copied pointer still leads to the old unit and has to be replaced, or the copy would
    // fire from there.
    copy->_parentUnit = &parent;
    return copy;
}

// ---- the target

bool Flamer::isInRange(BattleState& bstate, BattleUnit& u, bool checkExitRange, bool updateExitRange, bool LOScheck) {
    // While a place is the target, distance is measured to that place, a point without radius, and
    // not to the unit passed in.
    const FPVec3 pos = _useAttackPos ? _attackPos : u._pos;
    const Fix64 radius = _useAttackPos ? Fix64::Zero : u._unitClass->radius;
    return reaches(bstate, &u, pos, radius, false, checkExitRange, updateExitRange, LOScheck);
}

bool Flamer::isPlaceInRange(BattleState& bstate) {
    return reaches(bstate, nullptr, _attackPos, Fix64::Zero, false, true, true, true);
}

// _lastTargetID is left as it is, so that setTarget can tell when the same unit is taken up again.
void Flamer::clearTarget(BattleState& bstate, bool /*finishAttack*/) {
    _targetID = -1;
    _attackingTarget = false;
    _useAttackPos = false;
    _disableFlameVisEffect(bstate);
}

// Naming the current target again changes nothing about the running cycle or the flame. The cycle
// restarts only for a unit other than the last one: dropping unit 7 and taking it again goes on
// with the old delay, while going from 7 to 8 starts afresh.
bool Flamer::setTarget(BattleState& bstate, BattleUnit& target) {
    if (target._idkey != _targetID) {
        _targetID = target._idkey;
        if (_targetID != _lastTargetID) restartCycle();
        _attackingTarget = false;
        _lastTargetID = _targetID;
        _disableFlameVisEffect(bstate);
    }
    _useAttackPos = false;
    return true;
}

// The attack cycle is not restarted, so the current delay carries over to the place.
bool Flamer::setTargetPos(BattleState& bstate, const FPVec3& pos) {
    _targetID = -1;
    _attackPos = pos;
    _attackingTarget = false;
    _useAttackPos = true;
    _disableFlameVisEffect(bstate);
    return true;
}

// ---- frames

bool Flamer::update(BattleState& bstate, bool rangeCheck) {
    // Gives true only in a frame in which a strike is made.
    if (isRecharging()) return false;
    if (_targetID < 1) {
        if (!_useAttackPos || (rangeCheck && !isPlaceInRange(bstate))) return false;
        return attack(bstate, nullptr);
    }
    // The unit is looked up by id in each frame, as it may have gone since the last one; the
    // target is then dropped. A unit merely out of range stays the target.
    BattleUnit* target = bstate._unitFactory->getUnit(_targetID);
    if (!target) {
        clearTarget(bstate, false);
        return false;
    }
    if (rangeCheck && !isInRange(bstate, *target, true, true, true)) return false;
    return attack(bstate, target);
}

bool Flamer::attack(BattleState& bstate, BattleUnit* target) {
    _attackingTarget = true;
    _parentUnit->_visData->setAnim(UnitClass::Anim::Attack, bstate._curFrame, 0);
    // Aiming happens in every attacking frame and not just when a shot is due, so the visible
    // flame follows a moving target between strikes.
    const Flame flame = aim(target);
    const Fix64 step = frameStep();
    _attackDelay -= step;
    bool spent = false;
    if (!(_hasSalvo ? salvoShotDue(step, spent) : singleShotDue())) {
        _updateFlameVisEffect(bstate, flame);
        return false;
    }
    strike(bstate, target, flame);
    return true;
}

Flamer::Flame Flamer::aim(BattleUnit* target) {
    const AttackDef& def = _parentUnit->_unitClass->mainAttack();
    // Turning comes first, since the facing serves as direction below when unit and target stand
    // on the same spot.
    if (target) _parentUnit->faceTarget(*target);
    const FPVec3 at = target ? target->_pos : _useAttackPos ? _attackPos : FPVec3();
    const FPVec3& pos = _parentUnit->_pos;
    FPVec3 dir(at.x - pos.x, Fix64::Zero, at.z - pos.z);
    if (dir.Normalize2D() <= Fix64::Zero) dir = _parentUnit->_facing;
    // Length is measured from the middle of the unit, hence its radius on top: an aoeLen of 3 and
    // a radius of 0.5 reach 3.5.
    return {dir, def.aoeLen + _parentUnit->_unitClass->radius, def.aoeRadius};
}

// Draws at most one number, for a critical hit.
void Flamer::strike(BattleState& bstate, BattleUnit* target, const Flame& flame) {
    static constexpr std::int32_t kFlameFlags = ParticleElem::kFlag_ManualLifetime |
                                                ParticleElem::kFlag_HasStartLifeTime |
                                                ParticleElem::kFlag_HasStartSize | ParticleElem::kFlag_HasDir;
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    const AttackDef& def = unitClass.mainAttack();
    const FPVec3 pos = _parentUnit->_pos;
    Fix64 friendlyDmg;
    if (def.fpFriendlyDmg != Fix64::Zero) friendlyDmg = _parentUnit->calcCurDamage(bstate, def.fpFriendlyDmg);
    // Has to be read before the flag is dropped below, as both the damage and the health ratio of
    // the hit depend on it.
    const bool initial = _firstAttack && unitClass.hasInitAttackDmg;
    _firstAttack = false;
    bool crit = false;
    const Fix64 dmg = _parentUnit->calcCurDamage(bstate, initial ? unitClass.initAttackDmg : _mainAtkDmg, true, crit);
    auto knockBack = def.knockBack ? bstate.createKnockBackCheckCharge(dmg, pos, unitClass, *def.knockBack) : nullptr;
    AttackUtil::Hit hit = AttackUtil::hitOf(*_parentUnit);
    hit.dmg = dmg;
    hit.dmgComplement = friendlyDmg;
    hit.dmgHealthRatio = initial ? unitClass.initAttackHealthPercent : def.attackHealthPercent;
    // The hit only borrows the knock-back, which must live until the damage is dealt; it is handed
    // back to the battle state afterwards.
    hit.knockBack = knockBack.get();
    hit.checkElevBonus = true;
    const std::uint32_t enemies = BattleUnit::getEnemyFlags(hit.attackerFlags);
    bool showsFlame = true;
    if (def.aoeType == UnitClass::kAOEType_Cone) {
        AttackUtil::doConeAOE(bstate, hit, enemies, pos, flame.dir, *def.aoeCone);
    } else if (def.aoeType == UnitClass::kAOEType_Capsule || def.aoeType == UnitClass::kAOEType_Line) {
        FPVec3 end = pos;
        end.MulAdd2D(flame.dir, flame.len);
        AttackUtil::doCapsuleAOE(bstate, hit, enemies, def.aoeType == UnitClass::kAOEType_Capsule,
                                 {pos, end, flame.dir, flame.len, flame.radius});
    } else {
        // Other types hit the target alone and show no flame. Fired at a place they hit nothing,
        // yet charge and ammunition are still spent.
        showsFlame = false;
        if (target) AttackUtil::doSingle(bstate, hit, *target);
    }
    bstate.freeKnockBackParam(std::move(knockBack));
    _parentUnit->resetCharge(bstate);
    useAmmo();
    // Comes after useAmmo, so that a weapon without a visible flame uses up its ammunition as
    // well.
    if (!showsFlame || !def.effectFire) return;
    // Later strikes use the same element again, even after it has been hidden.
    if (_flameEffectID < 1) _flameEffectID = bstate.addParticleElem(def.effectFire, pos, kFlameFlags);
    _updateFlameVisEffect(bstate, flame);
}

// ---- the flame that is seen

void Flamer::_updateFlameVisEffect(BattleState& bstate, const Flame& flame) {
    // Particles live longer in a longer flame, so that they cover its length: 4 cells give 0.4.
    static constexpr Fix64 kLifeTimePerCell{0.1f};
    ParticleElem* effect = _flameEffectID < 1 ? nullptr : bstate._particleState->getElem(_flameEffectID);
    if (!effect) return;
    const UnitEffectDef& shown = *_parentUnit->_unitClass->mainAttack().effectFire;
    const FPVec3& offset = shown.offset;
    effect->_dir = flame.dir;
    effect->_pos = _parentUnit->_pos;
    effect->_pos.y += offset.y;
    effect->_pos.MulAdd2D(flame.dir, offset.z);
    // The direction after a quarter turn, for the sideways part of the offset: 0, 0, 1 becomes 1,
    // 0, 0. The offset's z goes along the flame and its y upwards.
    effect->_pos.MulAdd2D({flame.dir.z, Fix64::Zero, -flame.dir.x}, offset.x);
    effect->_startSize = flame.radius > Fix64::Zero ? flame.radius : shown.baseSize; // a cone has no radius
    effect->_startLifeTime = flame.len * kLifeTimePerCell;
    effect->_enabled = true;
    effect->_dirty = true;
}

// The element and its id are kept, and the next _updateFlameVisEffect shows it again.
void Flamer::_disableFlameVisEffect(BattleState& bstate) {
    ParticleElem* effect = _flameEffectID < 1 ? nullptr : bstate._particleState->getElem(_flameEffectID);
    if (!effect) return;
    effect->_enabled = false;
    effect->_dirty = true;
}

// Forgetting the id makes a second call harmless, so both deinit and onDeath may call this.
void Flamer::_clearFlameVisEffect(BattleState& bstate) {
    if (_flameEffectID < 1) return;
    bstate._particleState->removeElem(_flameEffectID);
    _flameEffectID = 0;
}

void Flamer::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Flamer* v, bool write) {
    using F = Flamer;
    const VerifyRecord verify(b1, b2, v, write);
    // Without a flamer the parent's id counts as 0.
    verify.value(verify.v ? v->_parentUnit->_idkey : 0);
    verify.fields<&F::_targetID, &F::_lastTargetID, &F::_useAttackPos, &F::_attackPos, &F::_maxAtkDelay,
                  &F::_attackDelay, &F::_attackingTarget, &F::_attackNum, &F::_firstAttack, &F::_hasSalvo,
                  &F::_salvoDelay, &F::_salvoCount, &F::_flameEffectID>();
    verify.record<&F::_LOScache>();
    verify.fields<&F::_ammo, &F::_ammoRecharge, &F::_mainAtkDmg>();
}

} // namespace ZOLBattle
