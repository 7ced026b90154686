/*
 * Carries out a shot in one of two ways: it launches a projectile that brings the damage later, or
 * deals the damage at once and shows tracers. Targeting and the rest of the attack are left to
 * Melee, whose methods are wrapped here to keep the effects in step. The tracer fields are shared
 * by three steps: showTracers fills them, _updateTracerFX turns the effects after shooter and
 * target, and _stopTracerFX ends them when the target changes or is cleared.
 */
#include "battle/units/Ranged.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/ParticleState.h"
#include "battle/units/ProjectileFactory.h"
#include "defs/BattleDefs.h"

namespace ZOLBattle {

std::unique_ptr<AttackModule> Ranged::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<Ranged>(*this);
    // The copied pointer still names the old unit. Left so, the clone would shoot from the wrong
    // battle.
    copy->_parentUnit = &parent;
    return copy;
}

bool Ranged::update(BattleState& bstate, bool rangeCheck) {
    _updateTracerFX(bstate);
    return Melee::update(bstate, rangeCheck);
}

bool Ranged::isInRange(BattleState& bstate, BattleUnit& u, bool checkExitRange, bool updateExitRange, bool LOScheck) {
    return reaches(bstate, &u, u._pos, u._unitClass->radius, false, checkExitRange, updateExitRange, LOScheck);
}

void Ranged::clearTarget(BattleState& bstate, bool finishAttack) {
    _stopTracerFX(bstate, false);
    Melee::clearTarget(bstate, finishAttack);
}

bool Ranged::setTarget(BattleState& bstate, BattleUnit& target) {
    // Checked before Melee takes the new target, while both ids are still the old ones. Taking up
    // the current or the last target again leaves its tracers running.
    if (target._idkey != _targetID && target._idkey != _lastTargetID) _stopTracerFX(bstate, false);
    return Melee::setTarget(bstate, target);
}

// ---- shots

void Ranged::strike(BattleState& bstate, BattleUnit& target, const Blow& blow) {
    // A class with projectile parameters deals nothing here. The shot carries the damage, and
    // neither the tracers nor the crit effect below are shown.
    if (_parentUnit->_unitClass->projParams) {
        launch(bstate, target, blow);
        return;
    }
    const FPVec3 hitPos = deliver(bstate, target, blow);
    _fxTracerTargetPosCache = _fxTracerTargetLastPos = {};
    if (blow.attack.effectTarget || !blow.attack.effectTracerArr.empty()) {
        // Must come before showImpact in a statement of its own, since it fills the position cache
        // that showImpact is given.
        const FPVec3 direction = showTracers(bstate, target, blow.attack);
        showImpact(bstate, target, _fxTracerTargetPosCache, direction);
    } else if (target._unitClass->attackImpactEffect) {
        // A local value will do instead of _fxTracerRand, because no tracer has to find this point
        // again later.
        FPVec3 random;
        const FPVec3 direction = toAttacker(target);
        showImpact(bstate, target, getNonDetVisualTargetPos(bstate, target, direction, random, true), direction);
    }
    showCrit(bstate, blow, hitPos);
}

void Ranged::launch(BattleState& bstate, const BattleUnit& target, const Blow& blow) const {
    const auto& unitClass = _parentUnit->_unitClass;
    // The shot gets ids, the class and the target's present position, but no pointer to either
    // unit, so it can outlive both.
    bstate._projFactory->addProjectile(bstate, bstate._curFrame, _parentUnit->_pos, target._pos, blow.dmg, unitClass,
                                       _parentUnit->getAttackerFlags(), _parentUnit->_idkey, target._idkey, false,
                                       unitClass->hasContextAttack, true, true);
}

// ---- tracers

FPVec3 Ranged::showTracers(BattleState& bstate, const BattleUnit& target, const AttackDef& attack) {
    static constexpr std::int32_t kTracerFlags =
        ParticleElem::kFlag_ResetEffects | ParticleElem::kFlag_HasDestination | ParticleElem::kFlag_HasDir;
    // Everything below is set after this call, which may zero the target's id and both positions.
    // An effect too young to be removed is only shortened. When its slot is filled again below, it
    // runs out by itself.
    _stopTracerFX(bstate, true);
    _fxTracerTargetLastPos = target._pos;
    FPVec3 direction = toAttacker(target);
    _fxTargetUnitID = target._idkey;
    // The random part is kept in a field, because _updateTracerFX works out the point again from
    // it while the target moves.
    _fxTracerTargetPosCache = getNonDetVisualTargetPos(bstate, target, direction, _fxTracerRand, true);
    ParticleState& effects = *bstate._particleState;
    if (attack.effectTarget)
        _fxTracerTgtID = effects.addElem(attack.effectTarget, target._idkey, _fxTracerTargetPosCache, direction,
                                         bstate._curFrame, ParticleElem::kFlag_HasDir);
    // Tracers beyond the number of slots are not shown.
    for (std::size_t i = 0; i < std::min(attack.effectTracerArr.size(), _fxTracerID.size()); ++i) {
        const EffectRef& tracer = attack.effectTracerArr[i];
        // The first tracer points away from the attacker, the second towards it. So the direction
        // given back is reversed after one or three tracers, and unchanged after none or two.
        direction.Neg(); // forth and back in turn
        _fxTracerID[i] = effects.addElem(tracer, _parentUnit->_idkey, _parentUnit->_pos, direction,
                                         _fxTracerTargetPosCache, bstate._curFrame,
                                         kTracerFlags | (tracer->bone.isNull() ? 0 : ParticleElem::kFlag_UseUnitBone));
    }
    return direction;
}

void Ranged::aim(ParticleElem& effect, const FPVec3& dir) const {
    effect._dir = dir;
    effect._dest = _fxTracerTargetPosCache;
    effect._dirty = true;
}

// The target is seen once after a shot; then the effects keep to where it was.
void Ranged::_updateTracerFX(BattleState& bstate) {
    ParticleState& effects = *bstate._particleState;
    for (const std::int32_t& id : _fxTracerID) {
        // A free slot is passed over only if there is no effect on the target either, as that one
        // is aimed in this loop too.
        if (id <= 0 && _fxTracerTgtID <= 0) continue;
        ParticleElem* effect = id > 0 ? effects.getElem(id) : nullptr;
        const BattleUnit* target = _fxTargetUnitID > 0 ? bstate._unitFactory->getUnit(_fxTargetUnitID) : nullptr;
        if (effect && !target && (effect->_flags & ParticleElem::kFlag_DestroyOnKill)) {
            _stopTracerFX(bstate, false);
            return;
        }
        // From here on the target isn't looked up again, neither for the next slot nor in the next
        // update. The positions kept in the fields stand in for it.
        _fxTargetUnitID = 0;
        if (target) _fxTracerTargetLastPos = target->_pos;
        const FPVec3& pos = _parentUnit->_pos;
        // Flat, from the target to the shooter. The shooter's position is read each time, so the
        // effects still turn with it when the target is no longer followed.
        FPVec3 dir(pos.x - _fxTracerTargetLastPos.x, Fix64::Zero, pos.z - _fxTracerTargetLastPos.z);
        dir.Normalize2D();
        if (target) _fxTracerTargetPosCache = getNonDetVisualTargetPos(bstate, *target, dir, _fxTracerRand, false);
        if (effect) aim(*effect, dir);
        ParticleElem* onTarget = _fxTracerTgtID > 0 ? effects.getElem(_fxTracerTgtID) : nullptr;
        if (onTarget) aim(*onTarget, dir);
    }
}

// Young effects still show for their least time.
void Ranged::_stopTracerFX(BattleState& bstate, bool forceKill) {
    ParticleState& effects = *bstate._particleState;
    const std::int64_t minTime = bstate._dataSet->battleDefs->fxTracerMinTime;
    const auto isYoung = [&](const ParticleElem& effect) { return bstate._curFrame - effect._addFrame < minTime; };
    const auto shorten = [&](ParticleElem& effect) {
        // With a least time of 10, an effect added at frame 100 and stopped at 104 ends at 110.
        // The minimum keeps an end that is already earlier.
        effect._endFrame = std::min(effect._endFrame, effect._addFrame + minTime);
    };

    std::size_t emptied = 0;
    for (std::int32_t& id : _fxTracerID) {
        if (id <= 0) continue;
        ParticleElem* effect = effects.getElem(id);
        if (effect && isYoung(*effect)) {
            // An older effect goes if forced or if it is flagged to end with its target; otherwise
            // it plays to its own end. A shortened one keeps its slot and can still be aimed.
            shorten(*effect);
        } else if (forceKill || (effect && (effect->_flags & ParticleElem::kFlag_DestroyOnKill))) {
            effects.removeElem(id);
            id = 0;
            emptied++;
        }
    }
    if (emptied == _fxTracerID.size()) {
        _fxTargetUnitID = 0;
        _fxTracerTargetPosCache = _fxTracerTargetLastPos = {};
    }
    // Comes after the block above, which may just have let go of the target. While a target is
    // still followed, the effect on it stays.
    if (_fxTracerTgtID > 0 && _fxTargetUnitID == 0) {
        ParticleElem* effect = effects.getElem(_fxTracerTgtID);
        if (effect && isYoung(*effect))
            shorten(*effect);
        else
            effects.removeElem(_fxTracerTgtID);
        // Forgotten even if only shortened: it then runs out without being aimed again.
        _fxTracerTgtID = _fxTargetUnitID = 0;
    }
}

} // namespace ZOLBattle
