// Which attack fits, and the way to a place beside the victim. Such a place is a lease: it has to be renewed in every
// step, from far away (pendOccupy) as well as on it (occupy).
#include "core/Scratch.h"
#include "shooter/targets/ActiveTarget.h"
#include "shooter/targets/MovementSlots.h"
#include "shooter/targets/Walker.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

namespace {

// Height is left out and no root is taken, so callers compare with squared distances and check the
// floor on their own.
float flatDistSq(const Vector3& a, const Vector3& b) {
    const float x = a.x - b.x, z = a.z - b.z;
    return x * x + z * z;
}

// Held down by somebody.
bool isPinned(const BaseTarget& target) {
    const MoveSlot* pin = target.moveSlots->getFirstOccupiedSlot(MoveSlotType::Pin);
    // A place that is merely claimed doesn't count: _occupyActiveSlot keeps attackPending set
    // while the attacker is still on its way.
    return pin && !pin->attackPending;
}

constexpr float kFloorHeight = 1; // m: beyond that the victim stands on another floor

} // namespace

// ---- which attack

const TargetAttackDef* ActiveTarget::getAttackAgainstTarget(const BaseTarget* enemyTarget, bool useMelee,
                                                            bool useRanged, SlotsFor slots,
                                                            const TargetAttackDef* compareAttack) {
    if (!enemyTarget) return logErrorTarget("No target specified"), nullptr;
    const auto* other = dynamic_cast<const Target*>(enemyTarget);
    const bool isLow = other && other->targetDef->isLowTarget;
    // An attack on the ground fits only low victims, and every other attack only those that aren't
    // low. Ranged attacks need no place, so the slots are asked for melee only.
    const auto fits = [&](const TargetAttackDef& attack) {
        if (attack.exclCatFlags & enemyTarget->getCatFlags()) return false;
        if (_attack.isUsedUp(attack)) return false;
        if (!(attack.isMeleeAttack ? useMelee : useRanged) || attack.isLowAttack != isLow) return false;
        if (attack.isRetreatAttack && !isRetreating()) return false;
        return !attack.isMeleeAttack || _canAttackForSlots(attack, slots);
    };
    Scratch<const TargetAttackDef*> candidates; // all as urgent as the first
    for (const TargetAttackRef& attack : targetDef->attackDefs) {
        // Relies on attackDefs being sorted with the highest priority first, as does the next
        // line. An attack that is only as urgent as compareAttack doesn't replace it. With
        // priorities 5, 5, 3 and a compareAttack of 3, the first two are tried and the third ends
        // the search.
        if (compareAttack && compareAttack->priority >= attack->priority) break;
        // A lower priority gets its turn only when nothing above it fits. With 5, 5, 3, one
        // fitting 5 is enough to shut out the 3.
        if (!candidates->empty() && candidates->front()->priority != attack->priority) break;
        if (fits(*attack)) candidates->push_back(attack.get());
    }
    // No number is drawn when there is nothing to choose between.
    if (candidates->size() < 2) return candidates->empty() ? nullptr : candidates->front();
    // A random number scales to an index: three candidates and 0.5 give 1.5, cut to 1, the second
    // of them.
    return (*candidates)[std::size_t(float(candidates->size()) * shooterManager.random.valueF())];
}

bool ActiveTarget::_canAttackForSlots(const TargetAttackDef& attack, SlotsFor slots) const {
    if (attack.isPinningAttack && !slots.pinAvailable) return false;
    if (attack.isPinnedAttack && !slots.isPinned) return false;
    // A pinning attack uses the pin place, which was checked above, so it needs no melee place.
    // All others do, those against a pinned victim included.
    return slots.meleeAvailable || attack.isPinningAttack;
}

// Asks whether such a place exists, taken or not, while _isAttackAvailable asks whether one can be
// had now. One ranged attack is enough for either.
bool ActiveTarget::_canAttack(const BaseTarget& target) const {
    return std::ranges::any_of(targetDef->attackDefs, [&](const TargetAttackRef& attack) {
        return !attack->isMeleeAttack ||
               target.moveSlots->doesSlotExist(attack->isPinningAttack ? MoveSlotType::Pin : MoveSlotType::Melee);
    });
}

bool ActiveTarget::_isAttackAvailable(const BaseTarget& target) const {
    return std::ranges::any_of(targetDef->attackDefs, [&](const TargetAttackRef& attack) {
        return !attack->isMeleeAttack ||
               target.moveSlots->isSlotAvailable(attack->isPinningAttack ? MoveSlotType::Pin : MoveSlotType::Melee);
    });
}

// ---- the place that it holds

ActiveTarget::SlotsFor ActiveTarget::slotsHeld() const {
    return {_targetSlot->slotType == MoveSlotType::Melee, _targetSlot->slotType == MoveSlotType::Pin,
            _curTarget && isPinned(*_curTarget)};
}

// True also when such an attack is already running. Otherwise it needs a held place and a pinned
// attack more urgent than the main one, which is then left pending for the next step.
bool ActiveTarget::trySwitchToPinnedAttack() {
    const TargetAttackDef* active = getActiveAttack();
    if (active && active->isPinnedAttack) return true;
    if (!_targetSlot || _targetSlot->occupyTarget != this) return false;
    SlotsFor slots = slotsHeld();
    // Overrides what slotsHeld found: the search is to treat the victim as pinned, even while the
    // pin place is still marked pending.
    slots.isPinned = true;
    const TargetAttackDef* attack = getAttackAgainstTarget(_curTarget, true, false, slots, _attack.main);
    if (!attack || !attack->isPinnedAttack) return false;
    _attack.pending = attack;
    return true;
}

const TargetAttackDef* ActiveTarget::_tryGetBetterMeleeAttack() {
    if (!_targetSlot || _targetSlot->occupyTarget != this)
        return logErrorTarget("you must have a target slot to get a better melee attack"), nullptr;
    const SlotsFor slots = slotsHeld();
    // A main attack that the held place doesn't allow is dropped before the search, in which the
    // main one is the bar that a better attack has to pass.
    if (_attack.main && !_canAttackForSlots(*_attack.main, slots)) _attack.drop();
    return getAttackAgainstTarget(_curTarget, true, false, slots, _attack.main);
}

bool ActiveTarget::verifyMeleeAttack(OnVerifyMeleeAttackF onCannotMeleeAttack) {
    auto reason = CannotMeleeAttackReason::NoTargetSlot;
    if (_targetSlot) {
        reason = CannotMeleeAttackReason::InvalidSlot;
        if (_targetSlot->occupyTarget == this) {
            const TargetAttackDef* active = getActiveAttack();
            // While it pins, the distance doesn't matter, so the check below is left out.
            if (active && active->isPinningAttack) return true;
            FixedVector3 away = FixedVector3(_targetSlot->lastPosition) - curPos;
            // Only the distance on the ground counts; a step or slope between the two doesn't end
            // the attack.
            away.y = SFix::Zero;
            if (!FixedVector3::LengthGreaterThan(away, shooterManager.defs->slotSanityDist)) return true;
            reason = CannotMeleeAttackReason::SlotSanityDistFailed;
        }
    }
    if (onCannotMeleeAttack) onCannotMeleeAttack(reason);
    return false;
}

bool ActiveTarget::_isCurAttackSlotPending() const {
    const TargetAttackDef* attack = getActiveAttack();
    // A range of zero means that the attack has no such time. Without this test, a time of exactly
    // 0 could fall into it.
    return attack && !attack->slotPendingTimeRange.isZero() && attack->slotPendingTimeRange.contains(_attack.time());
}

bool ActiveTarget::_occupyActiveSlot() {
    if (!_targetSlot) return false;
    // Pending until it has arrived, and again during the part of an attack that asks for it.
    // isPinned reads this flag, so a victim isn't held down before its attacker is there.
    _targetSlot->attackPending = !_targetSlot->attackReady || _isCurAttackSlotPending();
    _targetSlot->occupy(this);
    setImmovable(true);
    return true;
}

void ActiveTarget::startWaitForSlots() {
    playAnimFromPool("waitForSlots");
    setWalkerSpeed(float(targetDef->walkSpeed)); // others push it aside slowly
    _stateTimer = shooterManager.defs->queryWaitForSlots;
}

bool ActiveTarget::stepWaitForSlots() {
    // The victim is checked in every step, before the timer, so its loss is noticed during the
    // wait too. It also makes sure that _curTarget can be used below.
    if (!verifyCurTarget() || _stateTimer > SFix::Zero) return false;
    // Set again before the answer: a "no" costs one more full wait, which keeps the places from
    // being searched in every step.
    _stateTimer = shooterManager.defs->queryWaitForSlots;
    return _isAttackAvailable(*_curTarget) && !isOnOtherFloor(*_curTarget);
}

// ---- the way there

ActiveTarget::SlotsFor ActiveTarget::slotsAround(const BaseTarget& target) const {
    return {target.moveSlots->isSlotAvailable(MoveSlotType::Melee),
            target.moveSlots->isSlotAvailable(MoveSlotType::Pin), isPinned(target)};
}

// None when somebody else has it.
std::optional<ActiveTarget::MoveResult> ActiveTarget::goToHeldSlot() {
    if (!_targetSlot || !_attack.pending) return {};
    // The lease has gone to somebody else. Place and attack are both given up, and the caller
    // looks for new ones in the same step.
    if (_targetSlot->occupyTarget != this) {
        logErrorTarget("Sanity Failure on occupied slot");
        _targetSlot = nullptr;
        _attack.drop();
        return {};
    }
    // Renewed before it moves, in each step on the way, as the lease would otherwise run out.
    _occupyActiveSlot();
    const float reach = float(_attack.pending->range.max);
    // A pinning attack begins from a distance, with a jump. At a reach of 3, a place 2 away along
    // both axes gives 8 < 9, so it needn't walk further.
    const bool canJump =
        _attack.pending->isPinningAttack && flatDistSq(position(), _targetSlot->lastPosition) < reach * reach;
    if (!canJump) {
        const MoveResult moved = updateMovement(_targetSlot->lastPosition);
        if (moved != MoveResult::Complete) return moved;
    }
    _targetSlot->attackReady = true;
    return MoveResult::AttackReady;
}

bool ActiveTarget::isOnOtherFloor(const BaseTarget& target) const {
    // Compares the end of the way, not its own place, with the height of the victim. An end at 0
    // and a victim at 3 are two floors; at 0.5 they are one. Without a way the answer is false.
    return walker->hasEndPoint() && std::abs(walker->getCurrentEndPoint().y - float(target.curPos.y)) >= kFloorHeight;
}

ActiveTarget::MoveResult ActiveTarget::updateMovementHostile(BaseTarget* target) {
    if (!target) return logErrorTarget("Can't hostile move update without a Target"), MoveResult::Invalid;
    if (target->IsDead()) return MoveResult::OutOfRange;
    // A place beside another victim is worthless here, and the pending attack was chosen for it,
    // so both go.
    if (!target->moveSlots->has(_targetSlot)) { // it may have stood beside somebody else
        _targetSlot = nullptr;
        _attack.pending = nullptr;
    }
    if (const auto onHeldSlot = goToHeldSlot()) return *onHeldSlot;

    const TargetAttackDef* attack =
        _attack.pending ? _attack.pending : getAttackAgainstTarget(target, true, false, slotsAround(*target));
    MoveSlot* slot = nullptr;
    if (attack) // none: others are nearer to all that are free
        slot = target->moveSlots->getClosestSlot(
            position(), attack->isPinningAttack ? MoveSlotType::Pin : MoveSlotType::Melee, this);
    const Vector3 goal = slot ? slot->lastPosition : Vector3(target->curPos);
    const MoveResult moved = updateMovement(goal);
    const bool isAbove = isOnOtherFloor(*target); // on a roof, say: it waits near the end of its way
    const float left = flatDistSq(position(), isAbove ? walker->getCurrentEndPoint() : goal);
    // Without a place, or with the victim out of reach, it claims nothing. Complete then means
    // near enough to wait: with a waitDist of 4, being 3 away gives 9 < 16.
    if (!slot || isAbove) return left < targetDef->waitDist * targetDef->waitDist ? MoveResult::Complete : moved;

    // fastRunDistSq is already squared, and 0 switches the sprint off. Only a running target
    // speeds up; one that walks or limps keeps its gait.
    if (walkState == WalkState::Run && targetDef->fastRunDistSq > 0 && left <= targetDef->fastRunDistSq)
        setWalkState(WalkState::FastRun);
    // Still too far for a firm claim. It only announces itself, and _targetSlot stays as it is, so
    // the next step may pick another place or attack.
    if (left >= targetDef->claimDist * targetDef->claimDist) {
        slot->pendOccupy(this);
        return moved;
    }
    // The distance above is flat, so somebody right below the victim would seem close. It claims
    // the place only on the same floor.
    if (SFix::abs(curPos.y - target->curPos.y) >= SFix(kFloorHeight)) return moved;
    // A pinning attack jumps at the victim, so nothing may stand between them.
    if (attack->isPinningAttack && !isTargetInSight(target)) return moved;
    _targetSlot = slot;
    _attack.pending = attack;
    _occupyActiveSlot();
    // If it is already there, a second pass goes through goToHeldSlot, so that the attack can be
    // ready in this step and not one later. The place is held by then, which keeps the call from
    // repeating.
    return moved == MoveResult::Complete ? updateMovementHostile(target) : moved;
}

} // namespace ZOL
