/*
 * Moves a soldier sideways in legs, while his body keeps its own direction. A subclass calls
 * resetStrafe() to choose the first side, resumeStrafe() to set up a leg, and updateStrafing() in
 * each step until it returns Complete; then it has to call resumeStrafe() again, as only that goes
 * on to the next leg. Walls shorten a leg through _travelDistance, and _distanceTravelled tells
 * how much of it is done.
 */
#include "shooter/soldiers/TargetStrafer.h"

#include "platform/navigation/TriangleGraph.h"

namespace ZOL {

using namespace engine;

// Four legs bring him back to where he began: with legs of 3 m he is at 3 m left, 0, 3 m right,
// and 0 again.
const TargetStrafer::Sequence TargetStrafer::kSequenceStartLeft{-Vector3::right, Vector3::right, Vector3::right,
                                                                -Vector3::right};
const TargetStrafer::Sequence TargetStrafer::kSequenceStartRight{Vector3::right, -Vector3::right, -Vector3::right,
                                                                 Vector3::right};

void TargetStrafer::init(std::uint16_t givenID, const ObjectRef& placed, const FixedVector3& pos, const Vector3& rot,
                         ShooterID forcedId) {
    TargetShooter::init(givenID, placed, pos, rot, forcedId);
    _travelDistance = float(targetDef->strafeDistance);
    _queryMoveDistance = 2 * float(targetDef->strafeSpeed);
}

void TargetStrafer::updateWalkState() {
    if (walkState != WalkState::Strafe) return TargetShooter::updateWalkState();
    setWalkerSpeed(float(targetDef->strafeSpeed));
    playAnimFromPool(movingRight() ? "strafeRight" : "strafeLeft");
}

Quaternion TargetStrafer::facing(const BaseTarget& target) const {
    return Quaternion::look(Vector3(target.curPos) - position());
}

Vector3 TargetStrafer::_getMoveDirection() const {
    return _initRotation.value_or(curRot) * (*_activeSequence)[_sequenceIdx];
}

std::optional<float> TargetStrafer::roomTowards(const Vector3& way) const {
    if (!shooterManager.recastGraph) return {};
    const auto end = shooterManager.recastGraph->blockedAt(position(), position() + way);
    if (!end) return {};
    return distance(position(), *end);
}

void TargetStrafer::resetStrafe() {
    _activeSequence = shooterManager.random.valueF() > 0.5f ? &kSequenceStartLeft : &kSequenceStartRight;
    _sequenceIdx = 0;
    _distanceTravelled = 0;
}

// The room on both sides counts together, and a side without an end counts as a full leg. For a
// leg of 4 m, 1.5 m and 2 m are too little, but one open side is enough.
bool TargetStrafer::canStrafe(const BaseTarget& facingTarget) const {
    const Vector3 way = facing(facingTarget) * (*_activeSequence)[_sequenceIdx] * _travelDistance;
    return roomTowards(way).value_or(_travelDistance) + roomTowards(-way).value_or(_travelDistance) >= _travelDistance;
}

void TargetStrafer::resumeStrafe(const BaseTarget& facingTarget) {
    resumeStrafe();
    _initRotation = facing(facingTarget);
}

void TargetStrafer::resumeStrafe() {
    constexpr float kFromWall = 1; // m
    _initRotation.reset();
    // Only a finished leg gives way to the next; an interrupted one keeps its side and the
    // distance already covered.
    if (_distanceTravelled >= _travelDistance) {
        _distanceTravelled = 0;
        _sequenceIdx = (_sequenceIdx + 1) % _activeSequence->size();
    }
    _prevPos = curPos;
    const Vector3 way = _getMoveDirection();
    Vector3 goal = position() + way;
    updateWalkState();
    // Taken afresh from the definition, since a wall may have shortened the last leg. With 4 m
    // defined and a wall after 3 m, the leg becomes 2 m and the first goal lies 1 m ahead; with a
    // wall after 0.5 m the leg is 0, and ends at the next update.
    _travelDistance = float(targetDef->strafeDistance);
    if (const auto room = roomTowards(way * _travelDistance)) {
        _travelDistance = std::max(0.0f, *room - kFromWall);
        goal = position() + way * std::min(1.0f, _travelDistance);
    }
    if (!moveTo(goal)) throwError("Failed to move to target strafe point");
}

// His body keeps facing the victim: the walker believes that he looks where he goes.
ActiveTarget::MoveResult TargetStrafer::updateStrafing(SFix dt) {
    if (walkState != WalkState::Strafe) setWalkState(WalkState::Strafe);
    setImmovable(true);
    if (_initRotation) {
        if (!rotateTowards(*_initRotation, dt)) return MoveResult::Turning;
        _initRotation.reset();
    }
    // Measured from where he really got to since the last step, not from the goal that he was
    // given.
    _distanceTravelled += distance(Vector3(_prevPos), position());
    _prevPos = curPos;
    if (_distanceTravelled >= _travelDistance) return MoveResult::Complete;

    const float step = std::min(_queryMoveDistance, std::max(_travelDistance - _distanceTravelled, 0.0f));
    const Vector3 goal = position() + _getMoveDirection() * step;
    // The walker gets the turn from his body to the way, for this one move only; it is taken back
    // right after it.
    setFakeWalkerRotation(curRot.inverse() * Quaternion::look(goal - position()));
    const MoveResult moved = updateMovement(goal);
    setFakeWalkerRotation({});
    if (moved == MoveResult::Turning) return MoveResult::Complete; // the way isn't straight: it was long enough
    if (moved != MoveResult::Complete) return moved;
    resumeStrafe();
    return MoveResult::Moving;
}

} // namespace ZOL
