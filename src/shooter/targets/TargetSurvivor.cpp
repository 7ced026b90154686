/*
 * Runs the states of a survivor: patrolling, fleeing, cowering, being pinned, and doing what a
 * path asks. In each step prepareStep looks at the path and then at the slots around him, where
 * attackers can force him into Pinned or Cower. enter sets up timers and animations for a new
 * state, and step decides when it ends. Getting up, from either, leads to Alert, from where he
 * tries to flee. Path actions name their state as a number, and events only mark a wait as
 * complete.
 */
#include "shooter/targets/TargetSurvivor.h"

#include "shooter/hud/UIActionIcon.h"
#include "shooter/level/SPath.h"
#include "shooter/targets/MovementSlots.h"

namespace ZOL {

using namespace engine;

// A state added to the enum needs its name here too.
DESCRIBE_ENUM(SurvivorState, NAME(None), NAME(Error), NAME(Idle), NAME(Patrol), NAME(Restrained), NAME(RestrainedDelay),
              NAME(BreakRestrains), NAME(Alert), NAME(Flee), NAME(IdleNode), NAME(FixPropNode), NAME(Cower),
              NAME(CowerGetUp), NAME(Pinned), NAME(PinnedGetUp), NAME(HitReact), NAME(Dead));

// ---- changing

void TargetSurvivor::leave(State oldState) {
    // Only being pinned leaves something to clear, and a stale _pinTarget would keep pointing at
    // an attacker who may be gone.
    if (oldState != State::Pinned) return;
    _pinTarget = nullptr;
    _isPinningAttackPending = false;
}

void TargetSurvivor::enter(State newState) {
    ShooterRandom& random = shooterManager.random;
    switch (newState) {
    case State::Idle: return enterIdle();
    case State::Patrol: return setWalkState(WalkState::Walk);
    case State::Restrained: return enterRestrained();
    case State::RestrainedDelay: return enterRestrainedDelay();
    case State::BreakRestrains: return enterBreakRestrains();
    case State::Alert: return enterAlert();
    case State::Flee: return setWalkState(WalkState::Run);
    case State::IdleNode: return enterIdleNode();
    // _curTarget must be set by now, which performProp does before it asks for this state.
    case State::FixPropNode: return setPendingAttack(getAttackAgainstTarget(_curTarget, true, true, {}));
    // The timer is only the least time; step also waits until the slots are free.
    case State::Cower: _stateTimer = targetDef->minCowerTime; return playAnimFromPool("cower");
    case State::CowerGetUp:
        _stateTimer = random.fixRange(targetDef->cowerGetUpTime);
        return playAnimFromPool("cowerGetUp");
    case State::Pinned: return playAnimFromPool("cower");
    case State::PinnedGetUp:
        _stateTimer = random.fixRange(targetDef->pinnedGetUpTime);
        return playAnimFromPool("pinnedGetUp");
    default: return;
    }
}

// ---- each step

bool TargetSurvivor::prepareStep(SFix dt) {
    followPathAction(dt);
    // Comes after the path, so that an attacker's claim on him has the last word. While he is
    // restrained, attackers don't change his state.
    if (!_isCurRestrained) checkAttackers();
    return true;
}

void TargetSurvivor::checkAttackers() {
    if (const MoveSlot* pin = moveSlots->getFirstOccupiedSlot(MoveSlotType::Pin)) {
        // Refreshed as long as the slot is taken. Once it is empty the last value stays, and
        // stepPinned needs it to choose how he gets up.
        _isPinningAttackPending = pin->attackPending;
        if (state == State::Pinned) return;
        _setState(State::Pinned);
        _pinTarget = pin->occupyTarget;
        // Cower is excluded so that its timer isn't started anew each step, Pinned because
        // stepPinned ends it, and PinnedGetUp so that he can finish rising. CowerGetUp isn't
        // excluded: a new attacker sends him down again.
        _isPinningAttackPending = pin->attackPending;
    } else if (state != State::Pinned && state != State::Cower && state != State::PinnedGetUp &&
               moveSlots->isSlotOccupied(MoveSlotType::Melee)) {
        _setState(State::Cower);
    }
}

void TargetSurvivor::step(SFix dt) {
    switch (state) {
    case State::Idle: return tryPatrol(State::Patrol);
    case State::Patrol: return stepPatrol(updateMovement(_targetMovePos));
    case State::RestrainedDelay: return stepRestrainedDelay(dt);
    case State::BreakRestrains: return stepBreakRestrains();
    case State::Alert:
        // tryFlee is only asked once the alert time is over. If there is no way out, he plays the
        // alert animation again and stays.
        if (isAlertOver(dt) && !tryFlee()) playAlertAnim();
        return;
    case State::Flee: return stepFlee();
    case State::IdleNode: return stepIdleNode(dt);
    case State::FixPropNode:
        rotateTowardsTarget(_curTarget, dt);
        if (!canFinishAction(_pathAction)) {
            _updateNoSlotMeleeAttack(dt);
            return;
        }
        return goOnWhenDone();
    case State::Cower:
        // With a least time of 2 s, he stays down until then if the attacker leaves after 1 s, and
        // gets up at once if it leaves after 5 s.
        if (isTimeUp() && !moveSlots->isAnySlotOccupied()) _setState(State::CowerGetUp);
        return;
    case State::CowerGetUp:
    case State::PinnedGetUp:
        if (isTimeUp()) _setState(State::Alert);
        return;
    case State::Pinned: return stepPinned(dt);
    case State::HitReact: return waitForHitReact();
    default: return;
    }
}

void TargetSurvivor::stepPinned(SFix dt) {
    // Half a turn from the attacker's own direction, so that the two are face to face.
    if (_pinTarget) rotateTowards(_pinTarget->curRot * Quaternion::aboutAxis(180, Vector3::up), dt);
    // Remembered over the steps, because the model may be back by the time the slot is free.
    if (const ShooterModel* body = getPrimaryModel(); body && body->IsStolen()) _needPinGetUp = true;
    if (moveSlots->isSlotOccupied(MoveSlotType::Pin)) return;
    // He gets up with the animation only if his model was taken and no attack was pending at the
    // end. In the other cases he goes straight to Alert.
    const bool getsUp = _needPinGetUp && !_isPinningAttackPending;
    // Cleared by hand, as leave doesn't do it, and the next pinning must start without it.
    _needPinGetUp = false;
    _setState(getsUp ? State::PinnedGetUp : State::Alert);
}

// ---- paths

bool TargetSurvivor::performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop) {
    // Stands for no state, and remains so if no prop is found.
    actionState = -1;
    breakLoop = false;
    if (beginIdleNode(action, actionState, State::IdleNode)) return true;
    if (action.type == PathNodeAction::FixProp) return performProp(actionState);
    return ActiveTarget::performPathAction(action, actionState, breakLoop);
}

bool TargetSurvivor::performProp(std::int32_t& actionState) {
    constexpr std::int32_t kAllOthers = ~bitOf(TargetCategories::FixTarget);
    BaseTarget* prop =
        shooterManager.getClosestTarget(*this, curPos, kAllOthers, {}, {}, false, TargetingCategory::Default);
    if (!prop) return logErrorTarget("Could not find prop to fix"), false;
    // Only changed when a prop was found, so a failed search leaves the old target.
    _curTarget = prop;
    actionState = std::int32_t(State::FixPropNode);
    return true;
}

void TargetSurvivor::onShootEvent(const ShootEvent& e) {
    PathFollower::onShootEvent(e);
    if (IsDead()) return;
    if (e.eventType == ShootEventType::EndLeadIn && !alertTimer.isComplete()) playIdleAnim();
    // Must come before the action is read. What follows matters only while a path action is under
    // way.
    if (!_pathAction.active) return;
    const SPathAction& action = *_pathAction.action;
    const auto isAwaited = [&](Target* target, const SHGameComps::UIActionIcon& icon) {
        return target->logicId == action.idleTargetID &&
               (action.idleActionIconID.empty() || action.idleActionIconID == icon.def->id);
    };
    if (e.eventType == ShootEventType::ActionIconHit && action.type == PathNodeAction::IdleUntilTargetActionIconHit) {
        // The cast relies on the event type tested just above.
        const auto& hit = static_cast<const SEventActionIconHit&>(e);
        if (isAwaited(hit.target, *hit.icon)) _pathAction.isIdleEventComplete = true;
    } else if (e.eventType == ShootEventType::ActionIconSpawned &&
               action.type == PathNodeAction::IdleUntilTargetActionIconSpawned) {
        const auto& spawned = static_cast<const SEventActionIconSpawned&>(e);
        if (isAwaited(spawned.target, *spawned.icon)) _pathAction.isIdleEventComplete = true;
    }
    if (action.type == PathNodeAction::IdleUntilEvent && e.eventType == action.idleEv)
        _pathAction.isIdleEventComplete = true;
}

} // namespace ZOL
