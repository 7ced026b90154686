#include "battle/ai/TrapAI.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

void TrapAI::init(BattleState&, BattleUnit& parent) {
    _parentUnit = &parent;
    _state = State::Idle;
}

std::unique_ptr<AIModule> TrapAI::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<TrapAI>(*this);
    copy->_parentUnit = &parent;
    return copy;
}

// ---- deployment

void TrapAI::deploy(BattleState& bstate, const AICommand::DeployParams& params) {
    if (params.skipDeploy) startDeploy(bstate); // it hides all the same
    DeployedAI::deploy(bstate, params);
}

void TrapAI::startDeploy(BattleState& bstate) {
    const bool visible = _parentUnit->_unitClass->visActiveRange < Fix64::Zero;
    _state = State::Deploy;
    if (visible)
        setAnim(bstate, UnitClass::Anim::Spawn);
    else
        _parentUnit->_flags |= BattleUnit::Flag_Hidden;
    beginDeploy(bstate, visible);
}

void TrapAI::onDeployEnd(BattleState& bstate) {
    _state = State::Dormant;
    if (_parentUnit->_unitClass->trigRange > Fix64::Zero) {
        _state = State::TriggerWait;
        _timer = Fix64::Zero;
    }
    setAnim(bstate, UnitClass::Anim::Idle);
}

void TrapAI::update(BattleState& bstate) {
    if (updateDeploy(bstate)) return;
    if (_state == State::TriggerWait)
        _updateTriggerWait(bstate);
    else if (_state == State::Triggered && timerEnds())
        _doExplode(bstate, false);
}

// ---- the victim

void TrapAI::trigger() {
    _state = State::Triggered;
    _timer = _parentUnit->_unitClass->initAttackDelay;
}

// A trap that reveals itself farther than it strikes is seen before it goes off.
void TrapAI::_updateTriggerWait(BattleState& bstate) {
    if (!timerEnds()) return;
    _timer = Fix64::Half; // until the next search
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    const bool reveals = _parentUnit->checkFlags(BattleUnit::Flag_Hidden) && unitClass.visActiveRange > Fix64::Zero;
    const Fix64 radius = reveals ? Fix64::Max(unitClass.visActiveRange, unitClass.trigRange) : unitClass.trigRange;
    const BattleUnit* target = AttackUtil::findClosestAttackTarget(
        bstate, *bstate._unitFactory, _parentUnit->getAttackerFlags(), -1, unitClass.prefFlags, unitClass.exclFlags,
        radius, unitClass.deadRange, _parentUnit->_pos, true, true, false, false);
    if (!target) return;
    const Fix64 distSq = FPVec3::DistanceSq2D(target->_pos, _parentUnit->_pos);
    const auto isWithin = [&](Fix64 range) { return distSq <= Fix64::Sq(range + target->_unitClass->radius); };
    if (reveals && isWithin(unitClass.visActiveRange)) _parentUnit->_flags &= ~BattleUnit::Flag_Hidden;
    if (isWithin(unitClass.trigRange)) trigger();
}

void TrapAI::onDamaged(BattleState&, BattleUnit*, Fix64 atkDmg, bool, const KnockBack*) {
    if (atkDmg < Fix64::Zero) return;
    _parentUnit->_flags &= ~BattleUnit::Flag_Hidden;
    if (_state == State::TriggerWait) trigger();
}

// ---- the explosion

// May draw a number, for a critical hit.
void TrapAI::_doExplode(BattleState& bstate, bool onDeath) {
    if (_state == State::Exploded) return;
    const AttackDef& attack = _parentUnit->_unitClass->mainAttack();
    const AttackUtil::Hit hit = AttackUtil::mainHitOf(bstate, *_parentUnit);
    if (attack.aoeRadius > Fix64::Zero) hitArea(bstate, hit);
    if (attack.effectFire) bstate.addParticleElem(attack.effectFire, *_parentUnit, 0);
    _state = State::Exploded;
    if (!onDeath) _parentUnit->_setDead(bstate, 0, BattleUnit::DeathCause::Self);
}

void TrapAI::hitArea(BattleState& bstate, AttackUtil::Hit hit) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    const AttackDef& attack = unitClass.mainAttack();
    const FPVec3 pos = _parentUnit->_pos;
    auto knockBack =
        attack.knockBack ? bstate.createKnockBackCheckCharge(hit.dmg, pos, unitClass, *attack.knockBack) : nullptr;
    hit.knockBack = knockBack.get();
    const std::uint32_t enemies = BattleUnit::getEnemyFlags(hit.attackerFlags);
    switch (attack.aoeType) {
    case UnitClass::kAOEType_Cone:
        AttackUtil::doConeAOE(bstate, hit, enemies, pos, _parentUnit->_facing, *attack.aoeCone);
        break;
    case UnitClass::kAOEType_AOE: AttackUtil::doAOE(bstate, hit, enemies, pos, attack.aoeRadius); break;
    case UnitClass::kAOEType_Capsule:
    case UnitClass::kAOEType_Line:
        AttackUtil::doCapsuleAOE(bstate, hit, enemies, attack.aoeType == UnitClass::kAOEType_Capsule,
                                 AttackUtil::calcCapsuleParams(*_parentUnit, unitClass, 0, nullptr));
        break;
    default: break;
    }
    bstate.freeKnockBackParam(std::move(knockBack));
}

void TrapAI::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const TrapAI* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.value(verify.v ? v->_parentUnit->_idkey : 0);
    verify.fields<&TrapAI::_state, &TrapAI::_timer, &TrapAI::_timer2>();
}

} // namespace ZOLBattle
