/*
 * Takes a soldier from alert to a shot and back: he asks for a target, runs to an attack point if
 * he gets one, searches, aims, fires and is alert again. Search and PrepareFire share one attack,
 * which enterSearch() chooses; each of the two states waits for its own activeAttackFinished. The
 * ability timer is set up on entering Search, runs on through PrepareFire and is reset after the
 * shot. A path action can also send him straight into Search, without looking for a point.
 */
#include "shooter/soldiers/TargetSniper.h"

#include "shooter/targets/ActionIconGroup.h"

namespace ZOL {

DESCRIBE_ENUM(SniperState, NAME(None), NAME(Error), NAME(Idle), NAME(Patrol), NAME(Alert), NAME(Flee), NAME(IdleNode),
              NAME(SeekAttackPoint), NAME(Search), NAME(PrepareFire), NAME(Fire), NAME(HitReact), NAME(Dead));

// True means that he has a victim and a new state: the seeking one, set inside
// trySeekAttackPoint(), or Search when there is no point for him. Without a target _curTarget
// becomes null and the state stays, so that the caller can try something else.
bool TargetSniper::_attackNearestRanged() {
    BaseTarget* target = shooterManager.getClosestTarget(*this);
    _curTarget = target;
    if (!target) return false;
    if (!trySeekAttackPoint(target, {}, true)) _setState(State::Search); // from where he stands
    return true;
}

// ---- disturbed

void TargetSniper::OnActionIconHit(SHGameComps::UIActionIcon& icon, const TargetHitResult& res) {
    // While a group of signs is open, or he still reacts to an earlier hit, another hit must not
    // start the reaction again.
    if ((actionGroup && actionGroup->hasActiveGroup()) || state == State::HitReact) return;
    const bool interrupts = icon.def->name == "interruptAttack";
    tryPerformActionIconHitReact(icon, &res);
    if (interrupts && actionGroup) actionGroup->spawnNext(actionIDs["initialWeakspots"]);
}

// ---- paths

bool TargetSniper::performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop) {
    actionState = -1;
    breakLoop = false;
    if (beginIdleNode(action, actionState, State::IdleNode)) return true;
    if (action.type != PathNodeAction::AttackPoint)
        return PathFollower::performPathAction(action, actionState, breakLoop);
    BaseTarget* target = shooterManager.getClosestTarget(*this);
    breakLoop = !target;
    if (!target) return false;
    _curTarget = target;
    _setState(State::Search);
    return true;
}

// ---- states

void TargetSniper::enter(State newState) {
    switch (newState) {
    case State::Idle: return enterIdle();
    case State::Patrol: return setWalkState(WalkState::Walk);
    case State::Alert: return enterAlert();
    case State::Flee:
    case State::SeekAttackPoint: return setWalkState(WalkState::Run);
    case State::IdleNode: return enterIdleNode();
    case State::Search: return enterSearch();
    case State::PrepareFire:
        if (_curTarget) _curTarget->NotifyFocusAttack(this);
        return;
    case State::Dead: return enterDead();
    default: return;
    }
}

void TargetSniper::enterSearch() {
    if (actionGroup) actionGroup->spawnNext(actionIDs["attack"]);
    const TargetAttackDef* attack = getAttackAgainstTarget(_curTarget, true, true, {});
    if (!attack) return throwError("Initial search attack not found");
    // Search and PrepareFire each wait for one activeAttackFinished of this same attack, hence the
    // two stages.
    if (attack->cycle.size() < 2)
        return throwError("Search attack must contain at least 2 cycle stages (prepare fire, fire)");
    setPendingAttack(attack);
    onStartAttacks();
    initAbility(attack, _abilityTimer);
}

bool TargetSniper::prepareStep(SFix dt) {
    followPathAction(dt);
    return holdAttackPoint();
}

void TargetSniper::step(SFix dt) {
    switch (state) {
    case State::Idle: return tryPatrol(State::Patrol);
    case State::Patrol: return stepPatrol(updateMovement());
    case State::Alert: return stepAlert(dt);
    case State::Flee: return stepFlee();
    case State::IdleNode: return stepIdleNode(dt);
    case State::SeekAttackPoint: return stepSeekAttackPoint();
    case State::Search:
        _abilityTimer.update(dt);
        if (_updateAttackCustom(dt, true).activeAttackFinished) _setState(State::PrepareFire);
        return;
    case State::PrepareFire: return stepPrepareFire(dt);
    case State::Fire:
        if (!turnAndFire(dt)) return;
        _abilityTimer.reset();
        return _setState(State::Alert);
    case State::HitReact: return waitForHitReact();
    default: return;
    }
}

void TargetSniper::stepAlert(SFix dt) {
    if (!isAlertOver(dt)) return;
    // Both orders try both ways out, and the second only if the first fails: who can run away
    // flees first, the others fight first. Error is left for him who can do neither.
    const bool acts = canRunAway() ? tryFlee() || _attackNearestRanged() : _attackNearestRanged() || tryFlee();
    if (!acts) _setState(State::Error);
}

void TargetSniper::stepSeekAttackPoint() {
    // False also when there is no way: then arriveAtAttackPoint() has already made him alert, and
    // Search must not overwrite that.
    if (!arriveAtAttackPoint()) return;
    setAtAttackPoint(true);
    _setState(State::Search);
}

void TargetSniper::stepPrepareFire(SFix dt) {
    _abilityTimer.update(dt);
    if (!verifyCurTarget()) return;
    rotateTowardsTarget(_curTarget, dt);
    if (_updateAttackCustom(dt, true).activeAttackFinished) _setState(State::Fire);
}

} // namespace ZOL
