/*
 * Lets an unarmed soldier flee in stages: from Alert he flees to a cover point if the filter finds
 * one, rests there, and is alert again, which starts the next stage. Each stage must bring him
 * nearer to the way out, so the points run out in the end, and he runs the rest straight to
 * _targetMovePos and escapes.
 */
#include "shooter/soldiers/TargetWorker.h"

#include "shooter/level/SWaypoint.h"

namespace ZOL {

using namespace engine;

DESCRIBE_ENUM(WorkerState, NAME(None), NAME(Error), NAME(Idle), NAME(Alert), NAME(Flee), NAME(SeekFleeCoverPoint),
              NAME(AtCoverPoint), NAME(HitReact), NAME(Dead));

// Clearly nearer to the way out than he is now, and not farther from him than that.
bool TargetWorker::_filterFleeCoverPoints(const AttackPoint& point) const {
    if (&point == prevAttackPoint || !fleeWaypoint) return false;
    // At 20 m from the way out and with a minCloserAPDist of 5, the limit is 15 m for both
    // distances. Closer than minCloserAPDist it is 0, which in practice rules out every point, and
    // he runs on to the end.
    const float limit = std::max(distance(position(), fleeWaypoint->pos) - targetDef->minCloserAPDist, 0.0f);
    return distance(point.curPos, fleeWaypoint->pos) <= limit && distance(position(), point.curPos) <= limit;
}

void TargetWorker::enter(State newState) {
    switch (newState) {
    case State::Idle: return enterIdle();
    case State::Alert: return enterAlert();
    case State::Flee:
        // On success the state has already changed to SeekFleeCoverPoint within this call, so
        // nothing more may be done for Flee.
        if (trySeekAttackPoint(
                nullptr, [this](const AttackPoint& point) { return _filterFleeCoverPoints(point); }, true))
            return;
        return setWalkState(WalkState::Run);
    case State::SeekFleeCoverPoint: return setWalkState(WalkState::Run);
    case State::AtCoverPoint:
        playAnimFromPool("outOfBreath");
        _attackPointsVisited++;
        setAtAttackPoint(true);
        _APCountdown = shooterManager.random.fixRange(targetDef->maxAPTime);
        return;
    case State::Dead: return enterDead();
    default: return;
    }
}

void TargetWorker::step(SFix dt) {
    _APCountdown -= dt; // a second time: he rests for half of it
    switch (state) {
    case State::Alert:
        if (!isAlertOver(dt) || tryFlee()) return;
        _setState(State::Error);
        return showAlert();
    case State::Flee: {
        const MoveResult moved = updateMovement(_targetMovePos);
        if (moved == MoveResult::Invalid || moved == MoveResult::OutOfRange) return _setState(State::Error);
        if (moved == MoveResult::Complete) escape();
        return;
    }
    case State::SeekFleeCoverPoint: {
        const auto moved = goToAttackPoint();
        // Without a way he rests where he is, and tries again from there. An empty result, when
        // the point is lost, equals none of these, so the state is left as it is.
        if (moved == MoveResult::Invalid || moved == MoveResult::OutOfRange || moved == MoveResult::Complete)
            _setState(State::AtCoverPoint);
        return;
    }
    case State::AtCoverPoint:
        if (_APCountdown <= SFix::Zero) _setState(State::Alert);
        return;
    case State::HitReact: return waitForHitReact();
    default: return;
    }
}

} // namespace ZOL
