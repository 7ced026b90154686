/*
 * Runs a weapon whose blows land in the very frame they are due, without a projectile. update
 * settles whether there is a target to attack, advance moves the clocks, animate shows what is
 * due, and nextBlow and strike turn a due shot into damage and effects. setTarget has to name a
 * unit first. After clearTarget, update may play the last animation on for a while, and no blow
 * falls until that ends.
 */
#include "battle/units/Melee.h"

#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/ParticleState.h"
#include "battle/sim/VerifyRecord.h"

#include <algorithm>

namespace ZOLBattle {

void Melee::init(BattleUnit& parent) {
    Weapon::init(parent);
    _isCharged = false;
    _mainInitAtkDmg = parent._unitClass->initAttackDmg;
}

// The copy goes on with the same target, clocks and charge; only the parent is new, or it would
// strike in the name of the first unit. A derived class needs its own, as this makes a plain
// Melee.
std::unique_ptr<AttackModule> Melee::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<Melee>(*this);
    copy->_parentUnit = &parent;
    return copy;
}

void Melee::setMainAtkDamage(Fix64 dmg, Fix64 initAtkDmg, bool isCharged) {
    _isCharged = isCharged;
    _mainAtkDmg = dmg;
    _mainInitAtkDmg = initAtkDmg;
}

// ---- the target

bool Melee::isInRange(BattleState& bstate, BattleUnit& u, bool checkExitRange, bool updateExitRange, bool LOScheck) {
    return reaches(bstate, &u, u._pos, u._unitClass->radius, true, checkExitRange, updateExitRange, LOScheck);
}

// _lastTargetID outlives clearTarget: when unit 7 is cleared and set again, the delays go on where
// they were, while a change from 7 to 9 restarts the cycle, the turn and the charge animation.
bool Melee::setTarget(BattleState&, BattleUnit& target) {
    if (target._idkey == _targetID) return true;
    _targetID = target._idkey;
    if (_targetID != _lastTargetID) {
        restartCycle();
        _firstAttackSetup = _chargeAttackAnim = false;
        _lastAttackFrame = -1;
    }
    _attackingTarget = false;
    _lastTargetID = _targetID;
    return true;
}

void Melee::clearTarget(BattleState&, bool finishAttack) {
    _finishAttackTime = Fix64::Zero;
    if (_attackingTarget && finishAttack)
        _finishAttackTime =
            Fix64::Min(_parentUnit->_unitClass->maxFinishAtkTime, _hasSalvo ? _salvoDelay : _attackDelay);
    _targetID = -1;
    _attackingTarget = false;
    _lastAttackFrame = -1;
}

// ---- frames

bool Melee::update(BattleState& bstate, bool rangeCheck) {
    if (isRecharging()) return false;
    if (isFinishingAttack()) {
        _finishAttackTime -= frameStep();
        _parentUnit->_visData->setAnim(_finishAnim, bstate._curFrame, _finishLoopNum);
        return false;
    }
    if (_targetID < 1) return false;
    BattleUnit* target = bstate._unitFactory->getUnit(_targetID);
    if (!target) {
        clearTarget(bstate, true);
        return false;
    }
    // Out of range the target is kept, but advance isn't reached and its clocks stand still.
    if (rangeCheck && !isInRange(bstate, *target, true, true, true)) return false;
    return attack(bstate, *target);
}

bool Melee::attack(BattleState& bstate, BattleUnit& target) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    // Comes before advance, which takes this frame's step off the new delays. _chargeAttackAnim
    // keeps them from being set again in each frame until the blow.
    if (_firstAttack && !_chargeAttackAnim && _isCharged && unitClass.hasChargeAtkAnim) {
        _chargeAttackAnim = true;
        _maxAtkDelay = _attackDelay = _salvoDelay = unitClass.initChargeAttackDelay;
    }
    if (!_firstAttackSetup) {
        _parentUnit->faceTarget(target);
        _firstAttackSetup = true;
    }
    _attackingTarget = true;
    _lastAttackFrame = bstate._curFrame;
    const Due due = advance(frameStep());
    // Before nextBlow, which clears _chargeAttackAnim: the frame of the charged blow still shows
    // the charge.
    animate(bstate, due);
    if (!due.shot) return false;

    _parentUnit->faceTarget(target);
    strike(bstate, target, nextBlow(bstate, due.attack));
    _parentUnit->resetCharge(bstate);
    useAmmo();
    return true;
}

Melee::Due Melee::advance(Fix64 step) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    const auto attacks = static_cast<std::int32_t>(unitClass.attacks.size());
    const auto delays = static_cast<std::int32_t>(unitClass.attackSpds.size());
    _attackDelay -= step;
    Due due;
    if (_hasSalvo) {
        bool spent = false;
        due.shot = salvoShotDue(step, spent);
        due.reloading = spent && unitClass.reload > Fix64::Zero;
        // Past the last attack a salvo repeats it: with 2 attacks, the numbers 0, 1, 2, 3 give 0,
        // 1, 1, 1.
        due.attack = due.anim = std::min(_attackNum, attacks - 1);
        due.loopNum = attacks < 2 ? _attackNum : 0;
    } else {
        due.shot = singleShotDue();
        // Goes round the delays: with 3 of them, number 7 gives 1. There has to be at least one,
        // or the modulo divides by zero.
        due.attack = _attackNum % delays;
        due.anim = delays < 2 ? 0 : due.attack;
        due.loopNum = delays < 2 ? _attackNum : 0;
    }
    return due;
}

// The choice stays in _finishAnim, since update plays it on after the target is gone. Attack
// animations are reached by adding to Anim::Attack, so they have to stay adjacent in the enum.
void Melee::animate(const BattleState& bstate, const Due& due) {
    _finishLoopNum = 0;
    if (due.reloading) {
        _finishAnim = Anim::Reload;
    } else if (_chargeAttackAnim) {
        _finishAnim = Anim::ChargeAttack;
    } else {
        const auto attack = static_cast<std::int32_t>(Anim::Attack) + due.anim;
        _finishAnim = _attackNum < 0 ? Anim::AttackStart : static_cast<Anim>(attack);
        _finishLoopNum = due.loopNum;
    }
    _parentUnit->_visData->setAnim(_finishAnim, bstate._curFrame, _finishLoopNum);
}

// Draws at most one number, for a critical hit.
Melee::Blow Melee::nextBlow(BattleState& bstate, std::int32_t attack) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    // Without a salvo the number counts delays, which may outnumber the attacks: number 2 with 2
    // attacks gives index 1.
    const std::size_t index = std::min(static_cast<std::size_t>(attack), unitClass.attacks.size() - 1);
    const AttackDef& def = unitClass.attacks[index];
    Blow blow{def, index, {}, {}, def.attackHealthPercent, false};
    if (def.fpFriendlyDmg != Fix64::Zero) blow.friendlyDmg = _parentUnit->calcCurDamage(bstate, def.fpFriendlyDmg);
    Fix64 dmg = index == 0 ? _mainAtkDmg : def.fpAttack;
    if (_firstAttack && unitClass.hasInitAttackDmg) {
        dmg = _mainInitAtkDmg;
        blow.healthRatio = unitClass.initAttackHealthPercent;
    }
    // Cleared only after the test above; from the next blow on, normal damage and animation apply.
    if (_firstAttack) _firstAttack = _chargeAttackAnim = false;
    blow.dmg = _parentUnit->calcCurDamage(bstate, dmg, true, blow.crit);
    return blow;
}

// ---- blows

void Melee::strike(BattleState& bstate, BattleUnit& target, const Blow& blow) {
    const FPVec3 hitPos = deliver(bstate, target, blow);
    const EffectRef& targetEffect = blow.attack.effectTarget;
    // No visual random number is drawn when there is nothing to show. Both effects share one point
    // of the body.
    if (targetEffect || target._unitClass->attackImpactEffect) {
        FPVec3 random;
        const FPVec3 direction = toAttacker(target);
        const FPVec3 pos = getNonDetVisualTargetPos(bstate, target, direction, random, true);
        if (targetEffect)
            bstate._particleState->addElem(targetEffect, target._idkey, pos, direction, bstate._curFrame,
                                           ParticleElem::kFlag_HasDir);
        showImpact(bstate, target, pos, direction);
    }
    showCrit(bstate, blow, hitPos);
}

FPVec3 Melee::deliver(BattleState& bstate, BattleUnit& target, const Blow& blow) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    const AttackDef& def = blow.attack;
    const FPVec3 pos = _parentUnit->_pos;
    // A copy from before the hit, so hitPos tells where the target stood even if the blow moves
    // it.
    const FPVec3 targetPos = target._pos;
    // Owned here and only lent to the hit, so it must live until the attack call below has
    // returned; then it is handed back to bstate.
    auto knockBack =
        def.knockBack ? bstate.createKnockBackCheckCharge(blow.dmg, pos, unitClass, *def.knockBack) : nullptr;
    AttackUtil::Hit hit = AttackUtil::hitOf(*_parentUnit);
    hit.dmg = blow.dmg;
    hit.dmgComplement = blow.friendlyDmg;
    hit.dmgHealthRatio = blow.healthRatio;
    hit.knockBack = knockBack.get();
    hit.checkElevBonus = true;
    const std::uint32_t enemies = BattleUnit::getEnemyFlags(hit.attackerFlags);
    FPVec3 hitPos = pos;
    // A context attack goes before any area the definition names and leaves hitPos at the
    // attacker. Cones and capsules put it halfway along: a length of 4 gives 2 cells.
    if (unitClass.hasContextAttack) {
        AttackUtil::doContextAttack(bstate, hit, enemies, targetPos);
    } else if (def.aoeType == UnitClass::kAOEType_Cone) {
        AttackUtil::doConeAOE(bstate, hit, enemies, pos, _parentUnit->_facing, *def.aoeCone);
        hitPos.MulAdd2D(_parentUnit->_facing, def.aoeLen * Fix64::Half);
    } else if (def.aoeType == UnitClass::kAOEType_AOE) {
        AttackUtil::doAOE(bstate, hit, enemies, targetPos, def.aoeRadius);
        hitPos = targetPos;
    } else if (def.aoeType == UnitClass::kAOEType_Capsule || def.aoeType == UnitClass::kAOEType_Line) {
        const AttackUtil::Capsule capsule =
            AttackUtil::calcCapsuleParams(*_parentUnit, unitClass, blow.attackIdx, &targetPos);
        AttackUtil::doCapsuleAOE(bstate, hit, enemies, def.aoeType == UnitClass::kAOEType_Capsule, capsule);
        hitPos.MulAdd2D(capsule.dir, capsule.len * Fix64::Half);
    } else {
        AttackUtil::doSingle(bstate, hit, target);
        hitPos = targetPos;
    }
    bstate.freeKnockBackParam(std::move(knockBack));

    const EffectRef& fire = _isCharged && def.effectFireCharged ? def.effectFireCharged : def.effectFire;
    if (fire) bstate.addParticleElem(fire, *_parentUnit, 0);
    return hitPos;
}

// ---- what is seen of them

FPVec3 Melee::toAttacker(const BattleUnit& target) const {
    const FPVec3& pos = _parentUnit->_pos;
    FPVec3 direction(pos.x - target._pos.x, Fix64::Zero, pos.z - target._pos.z);
    direction.Normalize2D();
    return direction;
}

void Melee::showImpact(BattleState& bstate, const BattleUnit& target, const FPVec3& pos,
                       const FPVec3& toAttacker) const {
    const EffectRef& impact = target._unitClass->attackImpactEffect;
    if (impact)
        bstate._particleState->addElem(impact, target._idkey, pos, toAttacker, bstate._curFrame,
                                       ParticleElem::kFlag_HasDir);
}

void Melee::showCrit(BattleState& bstate, const Blow& blow, const FPVec3& hitPos) const {
    const EffectRef& effect = _parentUnit->_unitClass->critFX;
    if (blow.crit && effect) bstate.addParticleElem(effect, hitPos, 0);
}

// The body's front is toAttacker, its side the ground vector at right angles to that. A random
// number from 0 to 1 is spread over the middle plus or minus the half: 0.75 with middle 0.5 and
// half 0.2 gives 0.6. Without newRand the caller's numbers are used again.
FPVec3 Melee::getNonDetVisualTargetPos(BattleState& bstate, const BattleUnit& tgt, const FPVec3& toAttacker,
                                       FPVec3& randVec3, bool newRand) {
    if (newRand) randVec3 = bstate._visRandom.nextFPVec3();
    const FPVec3& offset = tgt._unitClass->targetEffectOffset;
    const FPVec3& ext = tgt._unitClass->targetEffectExt;
    const auto local = [](Fix64 middle, Fix64 half, Fix64 random) {
        return middle + half * (Fix64::Two * random - Fix64::One);
    };
    FPVec3 pos = tgt._pos;
    pos.MulAdd({-toAttacker.z, Fix64::Zero, toAttacker.x}, local(offset.x, ext.x, randVec3.x));
    pos.MulAdd(toAttacker, local(offset.z, ext.z, randVec3.z));
    pos.y += local(offset.y, ext.y, randVec3.y);
    return pos;
}

void Melee::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Melee* v, bool write) {
    using M = Melee;
    const VerifyRecord verify(b1, b2, v, write);
    // The unit's ID stands for the pointer, whose value says nothing outside this process.
    verify.value(verify.v ? v->_parentUnit->_idkey : 0);
    verify.fields<&M::_targetID, &M::_lastTargetID, &M::_maxAtkDelay, &M::_attackDelay, &M::_attackingTarget,
                  &M::_lastAttackFrame, &M::_hasSalvo, &M::_salvoDelay, &M::_salvoCount, &M::_attackNum,
                  &M::_firstAttack, &M::_firstAttackSetup, &M::_chargeAttackAnim>();
    verify.record<&M::_LOScache>();
    verify.fields<&M::_ammo, &M::_ammoRecharge, &M::_isCharged, &M::_mainAtkDmg, &M::_mainInitAtkDmg,
                  &M::_finishAttackTime, &M::_finishAnim, &M::_finishLoopNum>();
}

} // namespace ZOLBattle
