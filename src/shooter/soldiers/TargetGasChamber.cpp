/*
 * Runs a soldier in two phases. In the first he runs along his path, stopping at nodes that make
 * him idle or attack; _enterPhase2 then sets _isFirstPhaseComplete and picks a new target. From
 * then on stepAlert sends him to attack points instead. An attack goes through PrepareAttack and
 * Attack and back to Alert, where the choice is made again.
 */
#include "shooter/soldiers/TargetGasChamber.h"

#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/Walker.h"

namespace ZOL {

DESCRIBE_ENUM(GasChamberState, NAME(None), NAME(Error), NAME(Idle), NAME(Alert), NAME(SeekPathEnd),
              NAME(SeekAttackPoint), NAME(IdleNode), NAME(PrepareAttack), NAME(Attack), NAME(HitReact), NAME(Dead));

// ---- disturbed

void TargetGasChamber::OnActionIconHit(SHGameComps::UIActionIcon& icon, const TargetHitResult& res) {
    // A single hit disturbs him only while no icon group is active and he isn't reacting already.
    if (actionGroup && !actionGroup->hasActiveGroup() && state != State::HitReact)
        tryPerformActionIconHitReact(icon, &res);
}

// ---- his path

bool TargetGasChamber::performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop) {
    // Both results get their neutral values first, so the early returns below leave nothing unset.
    actionState = -1;
    breakLoop = false;
    if (beginIdleNode(action, actionState, State::IdleNode)) return true;
    if (action.type == PathNodeAction::AttackTarget)
        return _performAttackPointNode(shooterManager.getTargetByID(action.attackTargetID));
    if (action.type == PathNodeAction::AttackPoint)
        return _performAttackPointNode(shooterManager.getClosestTarget(*this, action.attackTargetingCategory, {}));
    // Other kinds of action are left to PathFollower.
    return PathFollower::performPathAction(action, actionState, breakLoop);
}

bool TargetGasChamber::_performAttackPointNode(BaseTarget* nextTarget) {
    const auto* other = dynamic_cast<const Target*>(nextTarget);
    // The disabled and dead checks hold for a Target only; another kind of BaseTarget passes if it
    // isn't null.
    if (!nextTarget || (other && (other->disabled || other->IsDead()))) return false;
    // Set before the state, since entering PrepareAttack builds the attack from _curTarget.
    _curTarget = nextTarget;
    _setState(State::PrepareAttack);
    return true;
}

void TargetGasChamber::onFinishPathActions(ActivePathActionInfo& pathInfo) {
    // The node is looked at before PathFollower gets pathInfo, which it is free to change.
    if (pathInfo.node && pathInfo.node->isLastPathNode()) _enterPhase2();
    PathFollower::onFinishPathActions(pathInfo);
}

void TargetGasChamber::_enterPhase2() {
    // Every bit is set except Player's.
    constexpr std::int32_t kAllOthers = ~bitOf(TargetCategories::Player);
    // No state changes here; the flag takes effect when Alert next ends. A repeated call merely
    // picks the target again.
    _isFirstPhaseComplete = true;
    _curTarget = shooterManager.getClosestTarget(*this, curPos, kAllOthers, {}, {}, true, TargetingCategory::Default);
}

// ---- states

void TargetGasChamber::enter(State newState) {
    switch (newState) {
    case State::Idle: return playIdleAnim();
    case State::Alert: return enterAlert();
    case State::SeekPathEnd: return setWalkState(WalkState::Run);
    case State::IdleNode: return enterIdleNode();
    case State::PrepareAttack: return enterPrepareAttack();
    case State::Dead: return enterDead();
    default: return;
    }
}

void TargetGasChamber::enterPrepareAttack() {
    if (actionGroup) actionGroup->spawnNext(actionIDs["attack"]);
    // The attack has to be pending before onStartAttacks is called.
    setPendingAttack(getAttackAgainstTarget(_curTarget, true, true, {}));
    onStartAttacks();
}

bool TargetGasChamber::prepareStep(SFix dt) {
    // The path action moves on first, as it may change the state before the attack point is
    // checked.
    followPathAction(dt);
    return holdAttackPoint();
}

void TargetGasChamber::step(SFix dt) {
    switch (state) {
    case State::Alert: return stepAlert(dt);
    case State::SeekPathEnd: return stepSeekPathEnd();
    case State::SeekAttackPoint: return stepSeekAttackPoint();
    case State::IdleNode: return stepIdleNode(dt);
    case State::PrepareAttack:
        if (!verifyCurTarget()) return;
        rotateTowardsTarget(_curTarget, dt);
        // He keeps turning to the target while preparing; Attack starts only when this part
        // reports its end.
        if (_updateAttackCustom(dt, true).activeAttackFinished) _setState(State::Attack);
        return;
    case State::Attack:
        if (turnAndFire(dt)) _setState(State::Alert);
        return;
    case State::HitReact: return waitForHitReact();
    default: return;
    }
}

void TargetGasChamber::stepAlert(SFix dt) {
    if (!isAlertOver(dt)) return;
    if (actionGroup) actionGroup->spawnNext(actionIDs["initialWeakspots"]);
    if (!trySeekAttackPoint(_curTarget, {}, true))
        _throwError("Failed to move towards an attack point - must be able to, even in phase 1");
    // An attack point is sought in both phases, but until the first is complete he goes on to the
    // end of the path.
    _setState(_isFirstPhaseComplete ? State::SeekAttackPoint : State::SeekPathEnd);
}

void TargetGasChamber::stepSeekPathEnd() {
    const MoveResult moved = updateMovement();
    if (moved == MoveResult::Complete && !walker->hasForcedPaths()) _enterPhase2(); // he had no path
    // All three lead through Alert, which picks the next move by phase.
    if (moved == MoveResult::Invalid || moved == MoveResult::OutOfRange || moved == MoveResult::Complete)
        return _setState(State::Alert);
    if (moved != MoveResult::MovingFunnelComplete) return;
    const SPathNode* node = getLastFinishedPathNode();
    // _onVisitPathNode is asked first, even for a null node. If it takes the node on, the second
    // phase waits for onFinishPathActions; a last node with nothing to do starts it here.
    if (!_onVisitPathNode(node) && node && node->isLastPathNode()) _enterPhase2();
}

void TargetGasChamber::stepSeekAttackPoint() {
    if (!arriveAtAttackPoint()) return;
    setAtAttackPoint(true);
    _attackPointsVisited++;
    _APCountdown = shooterManager.random.fixRange(targetDef->maxAPTime);
    // The attack is prepared only if the target still holds on arrival.
    if (verifyCurTarget()) _setState(State::PrepareAttack);
}

} // namespace ZOL
