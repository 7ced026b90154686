/*
 * Sends a soldier to an attack point and then alternates between Fire and Strafe, turning him
 * towards the target in both. Fire lasts until all attacks are done; _gotoStrafe then picks Strafe
 * if canStrafe allows it, or Fire again. A strafe that finishes or cannot go on leads back to
 * Fire. When no attack point is found or the way there fails, this is logged and he fights from
 * where he stands.
 */
#include "shooter/soldiers/TargetRiotShield.h"

#include "core/Log.h"

namespace ZOL {

DESCRIBE_ENUM(RiotShieldState, NAME(None), NAME(Error), NAME(Idle), NAME(Patrol), NAME(Alert), NAME(SeekAttackPoint),
              NAME(Fire), NAME(Strafe), NAME(HitReact), NAME(Dead));

bool TargetRiotShield::_attackNearest() {
    BaseTarget* victim = shooterManager.getClosestTarget(*this);
    const bool seeks = victim && trySeekAttackPoint(victim, {}, true);
    // Has to be set before _gotoStrafe, which decides by the current target.
    _curTarget = victim;
    if (!victim) return false;
    if (seeks) return true;
    Log::Error("You should really probably use attack points, but one could not be found.");
    _gotoStrafe(true);
    return true;
}

void TargetRiotShield::_gotoStrafe(bool reset) {
    // True starts the strafing afresh at a new place. After a burst it is false, and enter resumes
    // the strafe as it was left.
    if (reset) resetStrafe();
    _setState(_curTarget && canStrafe(*_curTarget) ? State::Strafe : State::Fire);
}

void TargetRiotShield::enter(State newState) {
    switch (newState) {
    case State::Idle: return enterIdle();
    case State::Patrol: return setWalkState(WalkState::Walk);
    case State::Alert: return enterAlert();
    case State::SeekAttackPoint: return setWalkState(WalkState::Run);
    case State::Fire: return setPendingAttack(getAttackAgainstTarget(_curTarget, false, true, {}));
    case State::Strafe:
        if (_curTarget) resumeStrafe(*_curTarget);
        return setWalkState(WalkState::Strafe);
    case State::Dead: return enterDead();
    default: return;
    }
}

void TargetRiotShield::step(SFix dt) {
    switch (state) {
    case State::Idle: return tryPatrol(State::Patrol);
    case State::Patrol: return stepPatrol(updateMovement(_targetMovePos));
    case State::Alert:
        if (isAlertOver(dt) && !_attackNearest()) _throwError("No action could be performed during alert");
        return;
    case State::SeekAttackPoint: return stepSeekAttackPoint();
    case State::Fire: {
        rotateTowardsTarget(_curTarget, dt);
        if (!verifyCurTarget()) return;
        const AttackUpdateRes res = _updateAttackCustom(dt, true);
        fireAll(res.numAttacks);
        // The shots may already have led to another state, which must not be overwritten.
        if (res.allAttacksFinished && state == State::Fire) _gotoStrafe(false);
        return;
    }
    case State::Strafe: {
        rotateTowardsTarget(_curTarget, dt);
        const MoveResult moved = updateStrafing(dt);
        if (moved == MoveResult::Invalid || moved == MoveResult::Complete) _setState(State::Fire);
        return;
    }
    case State::HitReact: return waitForHitReact();
    default: return;
    }
}

void TargetRiotShield::stepSeekAttackPoint() {
    const auto moved = goToAttackPoint();
    // An empty result equals none of these values, so after a lost point nothing happens here and
    // what onLostAttackPoint chose stands.
    const bool isLost = moved == MoveResult::Invalid || moved == MoveResult::OutOfRange;
    if (isLost) logErrorTarget("invalid or outOfRange movement to attack point. bad things happened!");
    if (isLost || moved == MoveResult::Complete) _gotoStrafe(true);
}

} // namespace ZOL
