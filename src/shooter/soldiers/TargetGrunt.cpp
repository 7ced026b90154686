/*
 * Takes a soldier from patrol through alert to an attack point, where he fires and crouches until
 * his time there runs out, and on to a flee waypoint once he retreats. prepareStep runs the path
 * actions and the retreat delay, then checks that he still holds his point; enter sets up the
 * animation, timer or attack that step works off. His plans are made in _attackNearestRanged and
 * _tryLeaveAttackPoint, whose result tells the caller whether he found something to do.
 */
#include "shooter/soldiers/TargetGrunt.h"

#include "shooter/level/SWaypoint.h"

namespace ZOL {

DESCRIBE_ENUM(GruntState, NAME(None), NAME(Error), NAME(Idle), NAME(Patrol), NAME(Alert), NAME(SeekAttackPoint),
              NAME(WaitForAttackPoint), NAME(WaitForTarget), NAME(Fire), NAME(Crouch), NAME(Flee), NAME(Shove),
              NAME(HitReact), NAME(Dead));

void TargetGrunt::init(std::uint16_t givenID, const ObjectRef& placed, const FixedVector3& pos,
                       const engine::Vector3& rot, ShooterID forcedId) {
    PathFollower::init(givenID, placed, pos, rot, forcedId);
    retreatInfo = RetreatInfo(*inputData);
}

void TargetGrunt::onShootEvent(const ShootEvent& e) {
    if (IsDead()) return;
    PathFollower::onShootEvent(e);
    if (!retreatInfo.enabled || e.eventType != ShootEventType::GlobalRetreat) return;
    // Nothing moves yet: prepareStep counts this delay down and then starts the retreat. The
    // waypoint is picked at once because defaultAPFilter and stepFlee both read it.
    retreatInfo.delayTimer.reset(shooterManager.random.fixRange(targetDef->retreatAlertDelay));
    fleeWaypoint = getFleeWaypoint();
    if (!fleeWaypoint) throwError("Must have a flee waypoint when preparing to retreat");
}

// ---- whom and whence

bool TargetGrunt::_attackNearestRanged() {
    // False sends the caller on to another plan: there is no target, or he is retreating and found
    // no point, so that stepAlert can try to flee. Outside a retreat a missing point still counts
    // as success, since he waits for one.
    _curTarget = shooterManager.getClosestTarget(*this);
    if (!_curTarget) return false;
    if (atAttackPoint()) {
        _gotoShootingTarget();
        return true;
    }
    if (trySeekAttackPoint(_curTarget, defaultAPFilter(), defaultAllowOccupiedAP())) return true;
    if (isRetreating()) return false;
    _setState(State::WaitForAttackPoint);
    return true;
}

void TargetGrunt::onLostTarget(LostTargetReason) {
    if (!_attackNearestRanged()) _setState(State::WaitForTarget);
}

void TargetGrunt::onLostAttackPoint(LostAttackPointReason reason) {
    // An occupied point makes him wait and ask again; after another reason he plans anew in Alert.
    _setState(reason == LostAttackPointReason::IsOccupied ? State::WaitForAttackPoint : State::Alert);
}

bool TargetGrunt::_tryVisitAttackPoint() {
    const bool hurries = isRetreating() && retreatInfo.useRetreatMaxAPTime;
    _attackPointsVisited++;
    // TargetShooter::logicUpdate counts this down, and _tryLeaveAttackPoint keeps him here while
    // it is above zero.
    _APCountdown = shooterManager.random.fixRange(hurries ? targetDef->retreatMaxAPTime : targetDef->maxAPTime);
    // Has to come before _gotoShootingTarget, which refuses a soldier who is not marked as being
    // there.
    setAtAttackPoint(true);
    if (!verifyCurTarget()) return false;
    _gotoShootingTarget();
    return true;
}

void TargetGrunt::_gotoShootingTarget() {
    if (!_curTarget) return throwError("Sanity check failed. Must have a shooting target before calling this");
    if (!atAttackPoint()) return throwError("Sanity check failed. Must be at an attack point before calling this");
    if (!targetDef->enabledAPCrouching) return _setState(State::Fire);
    // The chance is that of standing up to fire: with 0.3, a roll of 0.2 gives Fire and a roll of
    // 0.3 gives Crouch. When firing is off he crouches without a roll.
    const bool ducks = !_enableFiring || shooterManager.random.fixValue() >= targetDef->idleFireCrouchChance;
    _setState(ducks ? State::Crouch : State::Fire);
}

bool TargetGrunt::_tryLeaveAttackPoint() {
    if (_APCountdown > SFix::Zero) return false;
    if (canFleeFromAP() && tryFlee()) return true;
    // Occupied points are left out, and getting his own point back is no move. If no other is
    // found, a retreating soldier tries to flee even where canFleeFromAP said no.
    AttackPoint* next = tryFindAttackPoint(_curTarget, defaultAPFilter(), false);
    if (next && next != activeAttackPoint) {
        seekAttackPoint(*next);
        _setState(State::SeekAttackPoint);
        return true;
    }
    return isRetreating() && tryFlee();
}

// ---- paths

bool TargetGrunt::performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop) {
    // Both outputs are set before the branches, since the attack actions return without asking the
    // base.
    actionState = -1;
    breakLoop = false;
    if (action.type == PathNodeAction::AttackTarget)
        return _performAttackPointNode(action, shooterManager.getTargetByID(action.attackTargetID));
    if (action.type == PathNodeAction::AttackPoint) {
        BaseTarget* next = shooterManager.getClosestTarget(*this, action.attackTargetingCategory, {});
        breakLoop = !next;
        return _performAttackPointNode(action, next);
    }
    return PathFollower::performPathAction(action, actionState, breakLoop);
}

bool TargetGrunt::_performAttackPointNode(const SPathAction& action, BaseTarget* nextTarget) {
    const auto* other = dynamic_cast<const Target*>(nextTarget);
    if (!nextTarget || !action.attackPoint || (other && (other->disabled || other->IsDead()))) return false;
    _curTarget = nextTarget;
    setAttackPoint(*action.attackPoint);
    return _tryVisitAttackPoint();
}

// ---- states

void TargetGrunt::leave(State oldState) {
    // Runs however Shove ends, also when another state cuts it short.
    if (oldState == State::Shove) shoveComplete();
}

void TargetGrunt::enter(State newState) {
    switch (newState) {
    case State::Idle: return enterIdle();
    case State::Patrol: return setWalkState(WalkState::Walk);
    case State::Alert: return enterAlert();
    case State::SeekAttackPoint:
    case State::Flee: return setWalkState(WalkState::Run);
    case State::WaitForAttackPoint:
        playAnimFromPool("waitForAttackPoint");
        _stateTimer = shooterManager.defs->queryWaitForAttackPoint;
        return;
    case State::WaitForTarget:
        playAnimFromPool("waitForTarget");
        _stateTimer = shooterManager.defs->queryWaitForTarget;
        return;
    case State::Fire: {
        const TargetAttackDef* attack = getAttackAgainstTarget(_curTarget, false, true, {});
        setPendingAttack(attack);
        return initAbility(attack, _abilityTimer);
    }
    case State::Crouch:
        playAnimFromPool("crouch");
        _stateTimer = shooterManager.random.fixRange(targetDef->crouchWaitTime);
        return;
    case State::Shove: _stateTimer = targetDef->shoveDuration; return;
    case State::Dead: return enterDead();
    default: return;
    }
}

bool TargetGrunt::prepareStep(SFix dt) {
    followPathAction(dt);
    // Once the delay is over, the forced paths and the firing rule must be in place before Alert,
    // where the next plan is made.
    if (retreatInfo.enabled && retreatInfo.updateDelay(dt)) {
        addForcedPaths(retreatInfo.forcedPaths);
        _enableFiring = retreatInfo.attackingEnabled;
        _setState(State::Alert);
    }
    return holdAttackPoint();
}

void TargetGrunt::step(SFix dt) {
    switch (state) {
    case State::Idle: return tryPatrol(State::Patrol);
    case State::Patrol: return stepPatrol(updateMovement());
    case State::Alert: return stepAlert(dt);
    case State::SeekAttackPoint: return stepSeekAttackPoint();
    case State::WaitForAttackPoint:
        if (!isTimeUp() || trySeekAttackPoint(_curTarget, defaultAPFilter(), false)) return;
        // Alert can choose to flee, which this state cannot.
        if (isRetreating()) return _setState(State::Alert);
        _stateTimer = shooterManager.defs->queryWaitForAttackPoint;
        return;
    case State::WaitForTarget:
        if (isTimeUp() && !_attackNearestRanged()) _stateTimer = shooterManager.defs->queryWaitForTarget;
        return;
    case State::Fire: return stepFire(dt);
    case State::Crouch:
        if (verifyCurTarget()) rotateTowardsTarget(_curTarget, dt);
        // The state is looked at again because verifyCurTarget may have changed it, and the new
        // one must not be overwritten.
        if (state == State::Crouch && isTimeUp() && !_tryLeaveAttackPoint())
            _setState(_enableFiring ? State::Fire : State::Crouch);
        return;
    case State::Flee: return stepFlee();
    case State::Shove:
        if (isTimeUp()) shoveComplete();
        return;
    case State::HitReact: return waitForHitReact();
    default: return;
    }
}

void TargetGrunt::stepAlert(SFix dt) {
    if (!isAlertOver(dt)) return;
    const bool runs = (isRetreating() && retreatInfo.forceFlee) || canRunAway();
    // Both plans are open in either case, and runs decides which is tried first; the second is
    // skipped when the first succeeds.
    const bool acts = runs ? tryFlee() || _attackNearestRanged() : _attackNearestRanged() || tryFlee();
    if (!acts) _setState(State::Error);
}

void TargetGrunt::stepSeekAttackPoint() {
    const auto moved = goToAttackPoint();
    // An empty result means the point was lost and onLostAttackPoint has already set the next
    // state.
    if (!moved) return;
    switch (*moved) {
    case MoveResult::Invalid:
    case MoveResult::OutOfRange: return _setState(State::Alert);
    case MoveResult::MovingFunnelComplete: _onVisitPathNode(getLastFinishedPathNode()); return;
    case MoveResult::Complete: _tryVisitAttackPoint(); return;
    default: return;
    }
}

void TargetGrunt::stepFire(SFix dt) {
    if (!verifyCurTarget()) return;
    rotateTowardsTarget(_curTarget, dt);
    if (!isFacingTarget(*_curTarget)) return;
    const AttackUpdateRes res = _updateAttackCustom(dt, true);
    const bool isRound = res.cycleLooped || res.allAttacksFinished;
    if (res.activeAttack && targetDef->ability != TargetAbility::None) {
        _abilityTimer.update(dt);
        if (targetDef->ability == TargetAbility::GroupSpawn) { // others shoot for him
            if (!isRound) return;
            if (!_tryLeaveAttackPoint() && res.allAttacksFinished) _setState(State::Fire);
            // The timer starts over after each round, whether he leaves or stays.
            return _abilityTimer.reset();
        }
        // initAbility made this timer halt before its end, so the end of a round completes it by
        // hand.
        if (isRound) _abilityTimer.complete();
    }
    fireAll(res.numAttacks);
    // A shot may have led to another state, which must stand.
    if (state != State::Fire) return;
    const bool ducks = targetDef->enabledAPCrouching;
    // With crouching he stays until all attacks are done, then leaves or ducks. Without it he may
    // leave after any update, and when the attacks run out he goes to Fire again.
    if ((ducks && !res.allAttacksFinished) || _tryLeaveAttackPoint()) return;
    if (res.allAttacksFinished) _setState(ducks ? State::Crouch : State::Fire);
}

void TargetGrunt::stepFlee() {
    // Flee needs fleeWaypoint to be set before the state is entered.
    switch (updateMovement(fleeWaypoint->pos)) {
    case MoveResult::Invalid:
    case MoveResult::OutOfRange: return _setState(State::Idle);
    case MoveResult::MovingFunnelComplete: _onVisitPathNode(getLastFinishedPathNode()); return;
    case MoveResult::Complete: return escape();
    default: return;
    }
}

} // namespace ZOL
