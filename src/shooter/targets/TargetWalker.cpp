/*
 * Runs a walking target as a set of states: enter prepares a state, step carries it on by dt and
 * may pick the next one, leave tidies up behind it. Idle leads to Patrol or PatrolFollow, Alert
 * chooses between attack and flight, and SeekTarget hands over to WaitForSlots or Attack. The
 * walking is done by inherited methods, whose MoveResult decides many of the changes. _sfxDelay is
 * one countdown for the idle and the seek sounds and is carried over from state to state.
 */
#include "shooter/targets/TargetWalker.h"

#include "shooter/targets/MovementSlots.h"

namespace ZOL {

using namespace engine;

DESCRIBE_ENUM(WalkerState, NAME(None), NAME(Error), NAME(Idle), NAME(Patrol), NAME(PatrolFollow), NAME(Restrained),
              NAME(RestrainedDelay), NAME(BreakRestrains), NAME(Alert), NAME(SeekTarget), NAME(Attack), NAME(Flee),
              NAME(HitReact), NAME(Shove), NAME(WaitForSlots), NAME(Dead));

// ---- changing

void TargetWalker::leave(State oldState) {
    // The member is emptied before the stop, so the handle isn't used twice, and a loop begun in
    // enter doesn't outlast the seeking.
    if (oldState == State::SeekTarget && _loopingSeekSfx) std::exchange(_loopingSeekSfx, nullptr)->stop();
    // Also finishes a shove that another state cuts short before its time is up.
    if (oldState == State::Shove) shoveComplete();
}

void TargetWalker::enter(State newState) {
    const ShooterModelDef* body = primaryModelDef();
    switch (newState) {
    case State::Idle: return enterIdle(patrolFollowingEnabled ? targetDef->patrolFollowingIdleTime : _patrolIdleTime);
    case State::Patrol: return setWalkState(WalkState::Walk);
    case State::PatrolFollow: return setWalkState(WalkState::PatrolFollowingWalk);
    case State::Restrained: return enterRestrained();
    case State::RestrainedDelay:
        enterRestrainedDelay();
        // The opposite conditions here and in BreakRestrains move the icon: a resting one shows it
        // when it breaks loose, the others as soon as the delay begins.
        if (!isRestrainedResting) spawnAlertIcon();
        return;
    case State::BreakRestrains:
        if (isRestrainedResting) spawnAlertIcon();
        return enterBreakRestrains();
    case State::Alert: return enterAlert();
    case State::SeekTarget:
        setWalkState(WalkState::Run);
        // A looping sound starts once and is held until leave stops it. Otherwise the first pause
        // is drawn from zero upwards, not from the range's minimum, and stepSeekTarget plays the
        // sound when it has run out.
        if (body && body->isSeekSfxLooping)
            _loopingSeekSfx = playSoundFromPool("seek");
        else if (body && !body->seekSfxDelay.isZero())
            _sfxDelay = shooterManager.random.fixRange(SFix::Zero, body->seekSfxDelay.max);
        return;
    case State::Attack: return startMelee();
    case State::Flee: return setWalkState(WalkState::Run);
    case State::Shove:
        // A shoveDuration of zero or less means that the shove lasts as long as its animation.
        _stateTimer = targetDef->shoveDuration > SFix::Zero ? targetDef->shoveDuration : SFix(getAnimDuration());
        return;
    case State::WaitForSlots: return startWaitForSlots();
    default: return;
    }
}

void TargetWalker::spawnAlertIcon() {
    shooterManager.addEvent(std::make_shared<SEventSpawnAlertIcon>(this, alertIconInfo));
}

// ---- each step

void TargetWalker::playNow(std::string_view pool, const SRange& pause, SFix dt) {
    _sfxDelay -= dt;
    // The countdown runs even when no sound comes of it; a zero pause means silence, not a sound
    // in each step.
    if (pause.isZero() || _sfxDelay > SFix::Zero) return;
    playSoundFromPool(pool);
    _sfxDelay = shooterManager.random.fixRange(pause);
}

void TargetWalker::step(SFix dt) {
    switch (state) {
    case State::Idle:
        playNow("idle", primaryModelDef() ? primaryModelDef()->idleSfxDelay : SRange(), dt);
        return stepIdle();
    // Nothing is heard on patrol, but the pause goes on, so the idle sound may be due at once on
    // the return to Idle.
    case State::Patrol: _sfxDelay -= dt; return stepPatrol(updateMovement(_targetMovePos));
    case State::PatrolFollow:
        _sfxDelay -= dt;
        if (const auto place = getFollowingPosition()) return stepPatrol(updateMovement(*place));
        // Cleared before the change of state, because enter reads it to choose the idle time.
        patrolFollowingEnabled = false;
        return _setState(State::Idle);
    case State::RestrainedDelay: return stepRestrainedDelay(dt);
    case State::BreakRestrains: return stepBreakRestrains();
    case State::Alert: return stepAlert(dt);
    case State::SeekTarget: return stepSeekTarget(dt);
    case State::Attack: return stepMelee(dt);
    case State::Flee: {
        const MoveResult moved = updateMovement(_targetMovePos);
        if (moved == MoveResult::Invalid || moved == MoveResult::OutOfRange) return _setState(State::Alert);
        if (moved == MoveResult::Complete) escape();
        return;
    }
    case State::HitReact:
        _occupyActiveSlot(); // else somebody takes its place
        return waitForHitReact();
    case State::Shove:
        if (isTimeUp()) shoveComplete();
        return;
    case State::WaitForSlots:
        if (stepWaitForSlots()) _setState(State::SeekTarget);
        return;
    // None, Error, Restrained and Dead do nothing here, so something outside of step has to end
    // them.
    default: return;
    }
}

void TargetWalker::stepIdle() {
    const auto place = patrolFollowingEnabled ? getFollowingPosition() : std::nullopt;
    if (!place) {
        patrolFollowingEnabled = false;
        // A new point is sought only when the time is up. If none is found, it stays idle and
        // tries again in the next step.
        if (isTimeUp() && moveToNextPatrolPoint()) _setState(State::Patrol);
        return;
    }
    Vector3 way = *place - position();
    way.y = 0;
    const SFix away(way.lengthSquared());
    // Once the leader's place is beyond the upper bound, the rest of the idle time is dropped and
    // the checks below run in this same step.
    if (away > targetDef->patrolFollowingDistance.max) _stateTimer = SFix::Zero;
    if (!isTimeUp()) return;
    const bool goes = away > targetDef->patrolFollowingDistance.min && moveTo(*place);
    _setState(goes ? State::PatrolFollow : State::Idle);
}

void TargetWalker::stepAlert(SFix dt) {
    if (!isAlertOver(dt)) return;
    // Both branches try the same two things; canRunAway only settles which comes first. The second
    // is tried only if the first fails.
    const bool acts = canRunAway() ? tryFlee() || _attackNearest() : _attackNearest() || tryFlee();
    if (acts) return;
    _setState(!_enableMovement || isFriendly() ? State::Idle : State::Error);
}

bool TargetWalker::_attackNearest() {
    BaseTarget* target = shooterManager.getClosestTarget(
        *this, [this](BaseTarget& other) { return _canAttack(other) && canMoveToPos(Vector3(other.curPos)); });
    if (!target) return false;
    if (!moveTo(*target)) {
        // The filter above has just found this target reachable, so a refusal by moveTo is a
        // contradiction and is logged. _curTarget and the state stay as they were.
        logErrorTarget("Got an attackable target, but couldn't move to it?");
        logErrorTarget("Attempted to attack " + std::to_string(target->id));
        logErrorTarget(std::string("Can move to: ") + (canMoveToPos(Vector3(target->curPos)) ? "True" : "False"));
        return false;
    }
    // Set before the change of state, as seeking works on _curTarget.
    _curTarget = target;
    _setState(State::SeekTarget);
    return true;
}

void TargetWalker::stepSeekTarget(SFix dt) {
    if (!verifyCurTarget()) return;
    if (const ShooterModelDef* body = primaryModelDef(); body && !body->isSeekSfxLooping)
        playNow("seek", body->seekSfxDelay, dt);
    switch (updateMovementHostile(_curTarget)) {
    case MoveResult::Invalid: return _setState(State::Alert);
    // The result is ignored: without another target it goes on seeking the present one and looks
    // again in the next step.
    case MoveResult::OutOfRange: _attackNearest(); return;
    case MoveResult::Complete: return _setState(State::WaitForSlots);
    case MoveResult::AttackReady: return _setState(State::Attack);
    default: return;
    }
}

// ---- hit

void TargetWalker::onFirstHit(const TargetHitResult& hitResult) {
    // Done before either branch, so that the timer has run out by the time Alert is reached.
    alertTimer.complete();
    if (tryPerformEarlyAlertHitReact(hitResult))
        _gotoHitReact(targetDef->alertEarlyHitReactDuration, State::Alert);
    else
        gotoAlert(); // nobody will call it any more
}

void TargetWalker::OnDeath(const TargetHitResult& hitResult) {
    RestrainedTarget::OnDeath(hitResult);
    // Death can come in a restrained state too, so the chains go without a look at the state.
    _destroyRestrainedChains();
}

} // namespace ZOL
