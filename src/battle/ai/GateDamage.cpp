// What a damage gate does to those in front of it.
#include "battle/ai/AttackUtil.h"
#include "battle/ai/GateAI.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/ParticleState.h"
#include "defs/BattleTiming.h"

#include <algorithm>

namespace ZOLBattle {

// ---- the area

const FPVec3& GateAI::damageDir() const { return BattleUnitFactory::kDmgDir[static_cast<std::size_t>(_dmgDir & 3)]; }

// Goes from the centre to the footprint's edge along the damage direction, then further by ahead.
// With direction (0, 0, 1), the gate at x 10 and z 20 and a half height of 1.5, the edge is at z
// 21.5, and an ahead of 2 gives 23.5.
FPVec3 GateAI::damageEdge(Fix64 ahead) const {
    const FPVec3& dir = damageDir();
    FPVec3 edge = _parentUnit->_pos;
    edge.x += dir.x * _parentUnit->_rotFootprintHalfW;
    edge.y = Fix64::Zero;
    edge.z += dir.z * _parentUnit->_rotFootprintHalfH;
    edge.MulAdd2D(dir, ahead);
    return edge;
}

// Describes the area by its two end points and a margin, then rounds outward to whole cells. It
// doesn't ask whether the damage is on; isDamageGateActive tells that.
bool GateAI::getDamageAvoidBounds(std::int32_t& bx1, std::int32_t& by1, std::int32_t& bx2, std::int32_t& by2) const {
    const AttackDef& attack = _parentUnit->_unitClass->mainAttack();
    // Two points in the middle of the area's ends, and how far it reaches around them.
    FPVec3 near = damageEdge(), far;
    Fix64 aroundX, aroundZ;
    // The width lies across the direction, so a gate that points along z spreads along x, and the
    // other way round.
    const auto sideways = [&](Fix64 width) {
        aroundX = Fix64::Abs(damageDir().z * width);
        aroundZ = Fix64::Abs(damageDir().x * width);
    };
    switch (attack.aoeType) {
    case UnitClass::kAOEType_Cone:
        far = damageEdge(attack.aoeCone->_coneLen);
        sideways(attack.aoeCone->_coneLen * attack.aoeCone->_coneSinAngle);
        break;
    case UnitClass::kAOEType_AOE:
        // The circle's centre is one radius ahead, so that its rim touches the gate's edge;
        // doDoTAttack places it the same way.
        near = far = damageEdge(attack.aoeRadius);
        aroundX = aroundZ = attack.aoeRadius;
        break;
    case UnitClass::kAOEType_Capsule:
    case UnitClass::kAOEType_Line:
        far = damageEdge(attack.aoeLen + attack.aoeRadius);
        sideways(attack.aoeRadius);
        break;
    default: bx1 = by1 = bx2 = by2 = 0; return false;
    }
    // Rounding outward includes cells that are only partly covered. A circle of radius 2 centred
    // at x 10 and z 23.5 gives bx1 8, bx2 12, by1 21 and by2 26, so columns 8 to 11 and rows 21 to
    // 25.
    bx1 = static_cast<std::int32_t>(Fix64::Floor(Fix64::Min(near.x, far.x) - aroundX));
    bx2 = static_cast<std::int32_t>(Fix64::Ceiling(Fix64::Max(near.x, far.x) + aroundX));
    by1 = static_cast<std::int32_t>(Fix64::Floor(Fix64::Min(near.z, far.z) - aroundZ));
    by2 = static_cast<std::int32_t>(Fix64::Ceiling(Fix64::Max(near.z, far.z) + aroundZ));
    return true;
}

// ---- on and off

void GateAI::setDamage(BattleState& bstate, bool on) {
    // Set first, so that isDamageGateActive already gives the new answer while the avoid zone is
    // updated.
    _state = on ? State::DamageGateOpen : State::DamageGateClosed;
    _enableDamageGate(bstate, on);
}

void GateAI::_enableDamageGate(BattleState& bstate, bool enable) {
    bstate.updateAvoidZone(false, *_parentUnit);
    enable ? _createDamageFX(bstate) : _clearDamageFX(bstate);
}

void GateAI::_createDamageFX(BattleState& bstate) {
    const AttackDef& attack = _parentUnit->_unitClass->mainAttack();
    // An effect that is already there is kept; a second one would overwrite the id that is needed
    // to remove the first.
    if (!attack.effectFire || _dmgFxID > 0) return;
    const bool circle = attack.aoeType == UnitClass::kAOEType_AOE;
    const bool directed = !circle && attack.aoeType != UnitClass::kAOEType_None;
    _dmgFxID = bstate.addParticleElem(attack.effectFire, damageEdge(circle ? attack.aoeRadius : Fix64::Zero),
                                      ParticleElem::kFlag_ManualLifetime | (directed ? ParticleElem::kFlag_HasDir : 0));
    ParticleElem* effect = bstate._particleState->getElem(_dmgFxID);
    // The id stays stored even when the element can't be found, so _clearDamageFX still asks for
    // its removal.
    if (!effect) return;
    if (attack.effectFire->baseSize > Fix64::Zero) {
        effect->_flags |= ParticleElem::kFlag_HasStartSize;
        // The size grows with the area: a base size of 0.5 and a radius of 3 give 1.5.
        effect->_startSize = attack.effectFire->baseSize * attack.aoeRadius;
    }
    if (directed) effect->_dir = damageDir();
}

void GateAI::_clearDamageFX(BattleState& bstate) {
    if (_dmgFxID < 1) return;
    bstate._particleState->removeElem(_dmgFxID);
    // Forgetting the id makes a second call do nothing and lets _createDamageFX make a new effect.
    _dmgFxID = 0;
}

// Runs on death and on removal, for plain gates too; with no effect and no link, only the avoid
// zone update is left to do.
void GateAI::leaveDamageGates(BattleState& bstate) {
    _enableDamageGate(bstate, false);
    if (_linkedDamageGate) bstate._unitFactory->_unlinkDamageGate(*_parentUnit);
    _linkedDamageGate = false;
}

void GateAI::onDamaged(BattleState& bstate, BattleUnit*, Fix64 atkDmg, bool, const KnockBack*) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    // A hit of zero still counts, a negative one doesn't. Health exactly at the threshold is low
    // enough.
    if (atkDmg < Fix64::Zero || !unitClass.isDamageGate || unitClass.stateChanges <= 0 || _triggered ||
        _parentUnit->_health > unitClass.stateChangeDmgThresh)
        return;
    // Flips whichever damage state the gate is in, so one that started with damage on goes off and
    // one that started off goes on.
    if (_state == State::DamageGateOpen || _state == State::DamageGateClosed)
        setDamage(bstate, _state == State::DamageGateClosed);
    _triggered = true;
}

// ---- damage

void GateAI::_updateDamageGateOpen(BattleState& bstate) {
    // Runs down only while the damage is on, since update calls this in no other state.
    _attackDelay -= BattleTiming::kFrameTime;
    if (_attackDelay > Fix64::Zero) return;
    // Set to the full interval rather than added to the rest, so the part of a frame by which it
    // overran is not carried over.
    _attackDelay = _parentUnit->_unitClass->mainAttackSpd;
    doDoTAttack(bstate);
}

// May draw a number, for a critical hit.
void GateAI::doDoTAttack(BattleState& bstate) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    const AttackDef& attack = unitClass.mainAttack();
    AttackUtil::Hit hit = AttackUtil::mainHitOf(bstate, *_parentUnit);
    const bool circle = attack.aoeType == UnitClass::kAOEType_AOE;
    const FPVec3 from = damageEdge(circle ? attack.aoeRadius : Fix64::Zero);
    auto knockBack = attack.knockBack && attack.aoeType != UnitClass::kAOEType_None
                         ? bstate.createKnockBackCheckCharge(hit.dmg, from, unitClass, *attack.knockBack)
                         : nullptr;
    // The hit only borrows this pointer, so knockBack must stay alive until the area attack is
    // done and is given back after it.
    hit.knockBack = knockBack.get();
    const std::uint32_t enemies = BattleUnit::getEnemyFlags(hit.attackerFlags);
    // The shapes match the cases of getDamageAvoidBounds; a new one needs both places. An attack
    // without an area hits nobody here.
    if (circle) {
        AttackUtil::doAOE(bstate, hit, enemies, from, attack.aoeRadius);
    } else if (attack.aoeType == UnitClass::kAOEType_Cone) {
        AttackUtil::doConeAOE(bstate, hit, enemies, from, damageDir(), *attack.aoeCone);
    } else if (attack.aoeType == UnitClass::kAOEType_Capsule || attack.aoeType == UnitClass::kAOEType_Line) {
        const Fix64 len = attack.aoeLen + unitClass.radius;
        AttackUtil::doCapsuleAOE(bstate, hit, enemies, attack.aoeType == UnitClass::kAOEType_Capsule,
                                 {from, damageEdge(len), damageDir(), len, attack.aoeRadius});
    }
    bstate.freeKnockBackParam(std::move(knockBack));
}

} // namespace ZOLBattle
