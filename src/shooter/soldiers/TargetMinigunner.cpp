/*
 * Runs a gunner through a repeating cycle: PrepareFire works off the first attack, FireStationary
 * fires the shots of what follows, FiringComplete plays a closing attack, and strafeOrFire picks a
 * strafe or the next PrepareFire. Alert comes before it and looks for a target and an attack
 * point. The attack set in PrepareFire carries over into FireStationary, so those two states must
 * follow each other. The gun's sound is tied to the state, as leave stops it.
 */
#include "shooter/soldiers/TargetMinigunner.h"

#include "core/Log.h"
#include "shooter/targets/ActionIconGroup.h"

namespace ZOL {

DESCRIBE_ENUM(MinigunnerState, NAME(None), NAME(Error), NAME(Idle), NAME(Patrol), NAME(Alert), NAME(SeekAttackPoint),
              NAME(PrepareFire), NAME(Strafe), NAME(FireStationary), NAME(FiringComplete), NAME(HitReact), NAME(Dead));

void TargetMinigunner::onLostTarget(LostTargetReason) {
    _throwError("Unhandled lost target. Shouldn't lose target if we're only targeting the player");
}

bool TargetMinigunner::_attackNearest() {
    BaseTarget* victim = shooterManager.getClosestTarget(*this);
    // Even an occupied point will do, and none is sought while he stands at one. _curTarget has to
    // be set before PrepareFire, whose entry picks the attack against it.
    const bool seeks = victim && !atAttackPoint() && trySeekAttackPoint(victim, {}, true);
    _curTarget = victim;
    if (!victim) return false;
    if (seeks) return true;
    resetStrafe();
    _setState(State::PrepareFire);
    return true;
}

// ---- disturbed

void TargetMinigunner::OnActionIconHit(SHGameComps::UIActionIcon& icon, const TargetHitResult& res) {
    // While an icon group is active, or he is already reacting, further hits on icons are ignored.
    if ((actionGroup && actionGroup->hasActiveGroup()) || state == State::HitReact) return;
    tryPerformActionIconHitReact(icon, &res);
}

// ---- the gun's sound

void TargetMinigunner::stopSound() {
    // The member is emptied before the stop, so a second call does nothing.
    if (_attackSound) std::exchange(_attackSound, nullptr)->stop();
}

void TargetMinigunner::startSound(const TargetAttackDef& attack) {
    // An attack without a sound pool lets a running sound go on.
    if (attack.customSoundPool.empty()) return;
    stopSound();
    _attackSound = playSoundFromCustomPool(attack.customSoundPool);
}

// ---- states

void TargetMinigunner::enter(State newState) {
    switch (newState) {
    case State::Idle: return enterIdle();
    case State::Patrol: return setWalkState(WalkState::Walk);
    case State::Alert: return enterAlert();
    case State::SeekAttackPoint: return setWalkState(WalkState::Run);
    case State::PrepareFire: return enterPrepareFire();
    case State::Strafe:
        if (_curTarget) resumeStrafe(*_curTarget);
        return setWalkState(WalkState::Strafe);
    case State::FireStationary:
        // No attack is chosen here; he goes on with the one that is active after PrepareFire.
        if (const TargetAttackDef* attack = getActiveAttack()) return startSound(*attack);
        return throwError("No attack given when trying to fire");
    case State::FiringComplete: return enterFiringComplete();
    case State::Dead: return enterDead();
    default: return;
    }
}

void TargetMinigunner::enterPrepareFire() {
    if (actionGroup) actionGroup->spawnNext(actionIDs["attack"]);
    const TargetAttackDef* attack = getAttackAgainstTarget(_curTarget, true, true, {});
    if (!attack) return throwError("No prepare attack could be found");
    setPendingAttack(attack);
    onStartAttacks();
}

void TargetMinigunner::enterFiringComplete() {
    stopSound();
    const TargetAttackDef* attack = getAttackByName("firingComplete");
    if (!attack) return Log::Error("Minigunner should have a complete attack");
    setPendingAttack(attack);
    // No time passes in this first update, so the attack's duration is still whole when step takes
    // over.
    _updateAttackCustom(SFix::Zero, true);
}

void TargetMinigunner::step(SFix dt) {
    switch (state) {
    case State::Idle: return tryPatrol(State::Patrol);
    case State::Patrol: return stepPatrol(updateMovement(_targetMovePos));
    case State::Alert:
        if (isAlertOver(dt) && !_attackNearest()) _throwError("No action could be performed during alert");
        return;
    case State::SeekAttackPoint: {
        const auto moved = goToAttackPoint();
        // Turning and Moving mean he is still on his way, an empty result that the point was lost.
        // Any other result, a failure too, makes him prepare to fire from where he is.
        if (!moved || moved == MoveResult::Turning || moved == MoveResult::Moving) return;
        resetStrafe();
        return _setState(State::PrepareFire);
    }
    case State::PrepareFire: return stepPrepareFire(dt);
    case State::Strafe: {
        if (!verifyCurTarget()) return;
        rotateTowardsTarget(_curTarget, dt);
        const MoveResult moved = updateStrafing(dt);
        // A strafe that cannot go on ends like a finished one.
        if (moved == MoveResult::Invalid || moved == MoveResult::Complete) _setState(State::PrepareFire);
        return;
    }
    case State::FireStationary: {
        if (!verifyCurTarget()) return;
        rotateTowardsTarget(_curTarget, dt);
        const AttackUpdateRes res = _updateAttackCustom(dt, true);
        fireAll(res.numAttacks);
        // The shots may already have changed his state, which then stands.
        if (res.allAttacksFinished && state == State::FireStationary) _setState(State::FiringComplete);
        return;
    }
    case State::FiringComplete:
        // The number of attacks is ignored, so no shots are fired here.
        if (_updateAttackCustom(dt, true).allAttacksFinished) _setState(strafeOrFire());
        return;
    case State::HitReact: return waitForHitReact();
    default: return;
    }
}

void TargetMinigunner::stepPrepareFire(SFix dt) {
    if (!verifyCurTarget()) return;
    rotateTowardsTarget(_curTarget, dt);
    const AttackUpdateRes res = _updateAttackCustom(dt, true);
    // A counted attack starts the sound here; no shot is fired while he prepares.
    if (res.numAttacks > 0 && res.activeAttack) startSound(*res.activeAttack);
    if (res.activeAttackFinished) _setState(State::FireStationary);
}

} // namespace ZOL
