/*
 * Drives a soldier who closes in on the nearest victim and attacks hand to hand. When Alert ends,
 * _attackNearest picks the victim and prefers an attack point on the way to a direct run. At a
 * point he crouches until _tryLeaveAttackPoint finds the next one or sends him running; the run
 * ends in melee or in waiting for a slot. A lost target or attack point leads back to
 * _attackNearest, and _curTarget is shared by all these steps.
 */
#include "shooter/soldiers/TargetBayoneter.h"

namespace ZOL {

DESCRIBE_ENUM(BayoneterState, NAME(None), NAME(Error), NAME(Idle), NAME(Alert), NAME(SeekTarget), NAME(SeekAttackPoint),
              NAME(AtAttackPoint), NAME(MeleeAttack), NAME(HitReact), NAME(WaitForSlots), NAME(Dead));

TargetShooter::FindAttackPointF TargetBayoneter::onTheWay() const {
    return [this](const AttackPoint& point) { return isAPOnPathToTarget(point); };
}

bool TargetBayoneter::_attackNearest() {
    _curTarget = shooterManager.getClosestTarget(
        *this, [this](BaseTarget& other) { return _canAttack(other) || canMoveToPos(engine::Vector3(other.curPos)); });
    if (_curTarget && _enableMovement) {
        if (trySeekAttackPoint(_curTarget, onTheWay(), true)) return true;
        if (moveTo(*_curTarget)) {
            _setState(State::SeekTarget);
            return true;
        }
    }
    // Reached also when movement is disabled, so no victim is kept that he can't go for.
    _curTarget = nullptr;
    return false;
}

bool TargetBayoneter::_tryLeaveAttackPoint() {
    if (_APCountdown > SFix::Zero) return false;
    AttackPoint* next = tryFindAttackPoint(_curTarget, onTheWay(), true);
    // Finding the point he already holds is no reason to move; then he tries to run straight at
    // the victim.
    if (next && next != activeAttackPoint) {
        seekAttackPoint(*next);
        _setState(State::SeekAttackPoint);
        return true;
    }
    if (!_curTarget || !moveTo(*_curTarget)) return false;
    _setState(State::SeekTarget);
    return true;
}

void TargetBayoneter::enter(State newState) {
    switch (newState) {
    case State::Idle: return enterIdle();
    case State::Alert: return enterAlert();
    case State::SeekTarget:
    case State::SeekAttackPoint: return setWalkState(WalkState::Run);
    case State::AtAttackPoint:
        playAnimFromPool("crouch");
        _stateTimer = shooterManager.random.fixRange(targetDef->crouchWaitTime);
        return;
    case State::MeleeAttack: return startMelee();
    case State::WaitForSlots: return startWaitForSlots();
    case State::Dead: return enterDead();
    default: return;
    }
}

void TargetBayoneter::step(SFix dt) {
    switch (state) {
    case State::Alert:
        // With nobody to go for he ends in Error, where step does nothing.
        if (isAlertOver(dt) && !_attackNearest()) _setState(State::Error);
        return;
    case State::SeekTarget: return stepSeekTarget();
    case State::SeekAttackPoint: return stepSeekAttackPoint();
    case State::AtAttackPoint:
        if (verifyCurTarget()) rotateTowardsTarget(_curTarget, dt);
        // The state is tested again because checking the target may already have sent him
        // elsewhere. If he can't leave, he takes up AtAttackPoint anew.
        if (state == State::AtAttackPoint && isTimeUp() && !_tryLeaveAttackPoint()) _setState(State::AtAttackPoint);
        return;
    case State::MeleeAttack: return stepMelee(dt);
    case State::HitReact: return waitForHitReact();
    case State::WaitForSlots:
        if (stepWaitForSlots()) _setState(State::SeekTarget);
        return;
    default: return;
    }
}

// While he charges he still looks for cover on his way.
void TargetBayoneter::stepSeekTarget() {
    // The timer spaces out the searches for cover, so they don't run on every step.
    if (isTimeUp()) {
        if (trySeekAttackPoint(_curTarget, onTheWay(), true)) return;
        _stateTimer = targetDef->scrapper.queryAttackPointDelay;
    }
    switch (updateMovementHostile(_curTarget)) {
    case MoveResult::Invalid: return _setState(State::Alert);
    case MoveResult::OutOfRange: _attackNearest(); return;
    case MoveResult::Complete: return _setState(State::WaitForSlots);
    case MoveResult::AttackReady: return _setState(State::MeleeAttack);
    default: return;
    }
}

void TargetBayoneter::stepSeekAttackPoint() {
    if (!verifyCurTarget() || !arriveAtAttackPoint()) return;
    _attackPointsVisited++;
    setAtAttackPoint(true);
    // This bounds the whole stay, while _stateTimer, drawn on entering AtAttackPoint, times a
    // single crouch.
    _APCountdown = shooterManager.random.fixRange(targetDef->maxAPTime);
    _setState(State::AtAttackPoint);
}

} // namespace ZOL
