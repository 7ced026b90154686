// Gaits and ways. The walker finds the way; the clip of the gait says how fast it goes.
#include "core/Convert.h"
#include "shooter/level/SWaypoint.h"
#include "shooter/targets/ActiveTarget.h"
#include "shooter/targets/TargetUtils.h"
#include "shooter/targets/Walker.h"

#include <limits>

namespace ZOL {

using namespace engine;

// ---- ways

bool ActiveTarget::moveTo(const Vector3& pos) {
    if (!canMoveToPos(pos)) return false;
    moveToDirect(pos);
    return true;
}

void ActiveTarget::moveToDirect(const Vector3& pos) {
    walker->moveTo(pos);
    _targetMovePos = pos;
}

bool ActiveTarget::canMoveToPos(const Vector3& pos) {
    return _enableMovement && Walker::canMoveToPos(shooterManager, *this, pos, std::numeric_limits<float>::max());
}

void ActiveTarget::addForcedPaths(const ArrayRef& pathArr) { walker->addForcedPaths(pathArr); }
void ActiveTarget::setFakeWalkerRotation(const Quaternion& rotAdd) { walker->fakeRotation = rotAdd; }
void ActiveTarget::setWalkerSpeed(float speed) { walker->speed = speed; }
SPathNode* ActiveTarget::getLastFinishedPathNode() const { return walker->lastFinishedPathNode; }

// True while it turns on the spot. The clip turns it, if it has one that does.
bool ActiveTarget::turnFirst() {
    const Walker::TurnResult turn = walker->needTurn();
    if (turn == Walker::TurnResult::None) return false;
    const bool isRight = turn == Walker::TurnResult::Clockwise;
    const char* pool = isRight ? "turnRight" : "turnLeft";
    const bool hasPool = hasAnimPool(pool);
    playAnimFromPool(hasPool ? pool : "idle");
    if (hasPool && getPrimaryModel()->getWorldBone()) return true;
    const float angle = targetDef->rotSpeed * float(walker->getLastDeltaTime());
    curRot = curRot * Quaternion::aboutAxis(isRight ? angle : -angle, Vector3::up);
    return true;
}

ActiveTarget::MoveResult ActiveTarget::_internalUpdateMovement(bool livePosUpdate, Vector3 pos, int depth,
                                                               bool forceReseek) {
    if (depth > 1) return logErrorTarget("Move Update Reached a depth of 2! Something is wrong"), MoveResult::Invalid;
    if (!walker->hasActivePath())
        return logErrorTarget("Not on a path! Check your logic that lead you to here"), MoveResult::Invalid;
    if (livePosUpdate && (forceReseek || walker->updateEndPosition(pos))) {
        if (!canMoveToPos(pos)) return MoveResult::OutOfRange;
        moveToDirect(pos);
    }
    if (turnFirst()) return MoveResult::Turning;
    updateWalkState();
    switch (walker->update()) {
    case Walker::UpdateResult::MovingFunnelComplete: return MoveResult::MovingFunnelComplete;
    case Walker::UpdateResult::Complete: return MoveResult::Complete;
    case Walker::UpdateResult::Reseek:
        if (!livePosUpdate) pos = walker->getCurrentEndPoint();
        break;
    case Walker::UpdateResult::ReseekImeddiate:
        if (!livePosUpdate) pos = walker->getCurrentEndPoint();
        moveToDirect(pos);
        break;
    default: return MoveResult::Moving;
    }
    return _internalUpdateMovement(true, pos, depth + 1, true);
}

// ---- gaits

void ActiveTarget::setWalkState(WalkState newState) {
    if (_forcedWalkState != WalkState::None) {
        walkState = _forcedWalkState;
        return;
    }
    const auto isLimp = [](WalkState state) { return state == WalkState::LimpLeft || state == WalkState::LimpRight; };
    if (isLimp(walkState)) return; // for the rest of its life
    if (newState == WalkState::FastRun && targetDef->fastRunSpeed <= SFix::Zero) return;
    if (isLimp(newState) && !targetDef->canLimp()) return;
    walkState = newState;
}

SFix ActiveTarget::getMoveSpeed() const {
    const auto speed = [this] {
        switch (walkState) {
        case WalkState::Walk: return targetDef->walkSpeed;
        case WalkState::Run: return targetDef->runSpeed;
        case WalkState::FastRun: return targetDef->fastRunSpeed;
        case WalkState::LimpLeft:
        case WalkState::LimpRight: return targetDef->limpSpeed;
        case WalkState::PatrolFollowingWalk: return targetDef->patrolFollowingSpeed;
        default: return SFix::Zero;
        }
    };
    return speed() * _moveSpeedMultiplier;
}

void ActiveTarget::updateWalkState() {
    const float speed = float(getMoveSpeed());
    setWalkerSpeed(speed);
    const auto play = [&](std::string_view pool) { playAnimFromPool(pool, false, speed); };
    switch (walkState) {
    case WalkState::Walk: return play("walk");
    case WalkState::Run: return play("run");
    case WalkState::FastRun: return play("fastRun");
    case WalkState::PatrolFollowingWalk: return play("patrolFollowingWalk");
    case WalkState::LimpLeft: return play(hasAnimPool("limpLeft") ? "limpLeft" : "run");
    case WalkState::LimpRight: return play(hasAnimPool("limpRight") ? "limpRight" : "run");
    default: return;
    }
}

// ---- patrols

bool ActiveTarget::canPatrol() const {
    return _enablePatrol && _enableMovement && _patrolMoveRadius > 0 && _patrolMaxRadius > 0;
}

Vector3 ActiveTarget::getNextPatrolPoint() {
    return TargetUtils::getPatrolPoint(shooterManager, *this,
                                       {.startPos = _initPos,
                                        .lastPos = position(),
                                        .moveRadius = _patrolMoveRadius,
                                        .maxRadius = _patrolMaxRadius,
                                        .minMovement = _patrolMinMovement,
                                        .moveAngle = _patrolMoveAngle});
}

bool ActiveTarget::moveToNextPatrolPoint() {
    if (!canPatrol()) return false;
    const Vector3 next = getNextPatrolPoint();
    return !(next == position()) && moveTo(next);
}

Target* ActiveTarget::patrolFollowingTarget() {
    if (!_patrolFollowingTarget && patrolFollowingInfo)
        _patrolFollowingTarget = shooterManager.getTargetByID(patrolFollowingInfo->targetID);
    return _patrolFollowingTarget;
}

std::optional<Vector3> ActiveTarget::getFollowingPosition() {
    const Target* leader = patrolFollowingInfo && patrolFollowingEnabled ? patrolFollowingTarget() : nullptr;
    if (!leader) return {};
    const auto beside = [this] {
        switch (patrolFollowingInfo->direction) {
        case FollowDirectionRelative::Left: return -Vector3::right;
        case FollowDirectionRelative::Right: return Vector3::right;
        case FollowDirectionRelative::Behind: return -Vector3::forward;
        default: return patrolFollowingInfo->customDirection;
        }
    };
    return leader->position() + leader->curRot * beside() * float(targetDef->patrolFollowingDistance.min);
}

// ---- flight

SWaypoint* ActiveTarget::getFleeWaypoint() {
    if (isFleeing) return fleeWaypoint;
    return shooterManager.findClosestWaypoint(*this, WaypointType::Escape, enabledWaypoints,
                                              [this](SWaypoint& waypoint) { return canMoveToPos(waypoint.pos); });
}

bool ActiveTarget::flee() {
    SWaypoint* waypoint = getFleeWaypoint();
    if (!waypoint) return false;
    fleeWaypoint = waypoint;
    moveToDirect(waypoint->pos);
    return isFleeing = true;
}

ActiveTarget::RetreatInfo::RetreatInfo(const ASObject& jsonObj)
    : enabled(Convert::toBool(
          jsonObj.get(jsonObj.hasOwnProperty("enableRetreat") ? "enableRetreat" : "enableParamRetreat"))),
      forceFlee(Convert::toBool(jsonObj.get("retreatForceFlee"))),
      attackingEnabled(Convert::toBool(jsonObj.get("retreatAttackingEnabled"))),
      useRetreatMaxAPTime(Convert::toBool(jsonObj.get("retreatUseMaxAPTime"))) {
    if (const Value& paths = jsonObj.get("retreatForcedPaths"); paths.isArray()) forcedPaths = paths.as<ArrayRef>();
    delayTimer.stop();
}

bool ActiveTarget::RetreatInfo::updateDelay(SFix dt) {
    if (isRetreating) return false;
    delayTimer.update(dt);
    return isRetreating = delayTimer.isComplete();
}

} // namespace ZOL
