#include "battle/units/Walker.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/VerifyRecord.h"
#include "defs/BattleTiming.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

using Jump = SeekModuleUtil;

void Walker::init(BattleUnit& parent, bool initOutWorld) {
    const UnitClass& unitClass = *parent._unitClass;
    _parentUnit = &parent;
    _initOutWorld = initOutWorld;
    _isRanged = unitClass.projParams.has_value();
    _atkRange = unitClass.atkRange;
    _baseSpeed = unitClass.fpMoveSpeed;
    _mass = unitClass.mass;
}

std::unique_ptr<SeekModule> Walker::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<Walker>(*this);
    copy->_parentUnit = &parent;
    return copy;
}

// ---- the goal

void Walker::dropPath() {
    _path.clear();
    _wallUnitIDs.clear();
}

bool Walker::inCollision(const BattleState& bstate, const FPVec3& pos, bool outside) const {
    const auto x = static_cast<std::int32_t>(pos.x), z = static_cast<std::int32_t>(pos.z);
    if (!bstate._squadGrid.contains(x, z)) return outside;
    return (bstate._squadGrid(x, z).flags & GridNode::kGridFlagMaskCollision) != 0;
}

void Walker::clearTarget(BattleState&) {
    _targetID = -1;
    dropPath();
    _initInCollision = false;
    _hasTargetPos = false;
    _enablePathHints = true;
}

bool Walker::seekTarget(BattleState& bstate, BattleUnit& target, bool genTargetOffset) {
    if (target._idkey != _targetID) {
        dropPath();
        const FPVec3& pos = _parentUnit->_pos;
        if (genTargetOffset) _targetOffset = newTargetOffset(bstate, {pos.x, Fix64::Zero, pos.z}, target);
        _targetPos = goalAt(bstate, target);
        _initInCollision = inCollision(bstate, pos, true);
        _targetID = target._idkey;
    }
    _hasTargetPos = false;
    _enablePathHints = true;
    return true;
}

bool Walker::seekTarget(BattleState& bstate, const FPVec3& targetPos) {
    static constexpr Fix64 kTargetPosRepathThreshSq{0.04f};
    _targetID = -1;
    if (_hasTargetPos && FPVec3::DistanceSq2D(_targetPos, targetPos) >= kTargetPosRepathThreshSq) {
        dropPath();
        _initInCollision = inCollision(bstate, _parentUnit->_pos, true);
    }
    _hasTargetPos = true;
    _targetPos = targetPos;
    _enablePathHints = true;
    return true;
}

BattleUnit* Walker::getNextWallTarget(BattleUnitFactory& unitFactory) {
    const std::uint32_t enemies = BattleUnit::getEnemyFlags(_parentUnit->_flags);
    for (; !_wallUnitIDs.empty(); _wallUnitIDs.pop_back()) {
        BattleUnit* wall = unitFactory.getUnit(_wallUnitIDs.back());
        if (!wall || wall->checkFlags(BattleUnit::Flag_Dead)) continue;
        if (!wall->_unitClass->isGate || wall->checkAnyFlag(enemies)) return wall;
    }
    return nullptr;
}

Walker::Goal Walker::findGoal(BattleState& bstate) {
    if (_targetID < 1) return {_hasTargetPos, _targetPos};
    if (const BattleUnit* target = bstate._unitFactory->getUnit(_targetID)) {
        _targetPos = goalAt(bstate, *target);
        const bool flies = target->checkAnyFlag(BattleUnit::Flag_Flyer);
        return {true, _targetPos, (target->_unitClass->catFlags & UnitClass::kCatFlag_Structure) != 0,
                flies && inCollision(bstate, target->_pos, false)};
    }
    if (isJumping()) return {true, _targetPos};
    clearTarget(bstate);
    return {};
}

// ---- frames

void Walker::update(BattleState& bstate) {
    if (!_allowUpdate) return;
    _spd = Fix64::Zero;
    if (_knockingBack) {
        updateKnockBack(bstate);
        return;
    }
    Fix64 maxSpd = maxStep();
    if (_jumpState == Jump::kJumpState_LandPause)
        maxSpd = Fix64::Zero;
    else if (isJumping())
        maxSpd *= _parentUnit->_unitClass->jumpSpdScale;

    const Goal goal = findGoal(bstate);
    if (!goal.valid && (_jumpState == Jump::kJumpState_Up || _jumpState == Jump::kJumpState_Apex))
        _jumpState = Jump::kJumpState_Down; // called off in the air, it would hang there
    updatePushWeight();
    if (goal.valid && _allowSeek)
        follow(bstate, goal, maxSpd);
    else
        stand(bstate, maxSpd);
}

// A unit that stands gives way to others slowly.
void Walker::updatePushWeight() {
    static constexpr Fix64 kRise{0.15f}, kFall{2};
    if (_pushed && _pushWeight < Fix64::One)
        _pushWeight = Fix64::Min(Fix64::One, _pushWeight + kRise * BattleTiming::kFrameTime);
    else if (!_pushed && _pushWeight > Fix64::Zero)
        _pushWeight = Fix64::Max(Fix64::Zero, _pushWeight - kFall * BattleTiming::kFrameTime);
    _pushed = false;
}

void Walker::stand(BattleState& bstate, Fix64 maxSpd) {
    static constexpr Fix64 kPushScale{0.1f};
    const FPVec3 start = _parentUnit->_pos;
    FPVec3 pos = start;
    pos.Add(_impulse);
    _impulse = {};
    const bool jumping = isJumping();
    if (jumping) {
        updateJump(bstate);
    } else {
        const Avoidance avoidance = _getSoftAvoidImpulse(bstate, pos, nullptr, maxSpd);
        pos.MulAdd2D(avoidance.push, _pushWeight * kPushScale);
        _impulse = avoidance.impulse;
    }
    _clampWorldEdge(bstate, pos);
    if (jumping || pos != start) _parentUnit->setPos(bstate, pos);
}

void Walker::follow(BattleState& bstate, const Goal& found, Fix64 maxSpd) {
    static constexpr Fix64 kNearJump{0.1f}, kNearGoal{0.25f}, kNearWaypoint{1}, kGoalTaken{0.25f};
    Goal goal = found;
    goal.pos.y = Fix64::Zero;
    const FPVec3 start = _parentUnit->_pos;
    FPVec3 pos = start;
    pos.Add(_impulse);
    _impulse = {};
    if (_initInCollision) {
        _initInCollision = inCollision(bstate, pos, true);
        if (!_initInCollision) dropPath(); // it has walked out of the blocked area
    }
    findRoute(bstate, pos, goal, maxSpd);

    const bool finalLeg = _path.size() < 2;
    const FPVec3 waypoint = finalLeg ? goal.pos : _path.back().pos;
    const bool jumpLeg = !finalLeg && (_path.back().flags & PathFinder::ResNode::kPathResNodeFlag_Jump);
    if (jumpLeg) {
        if (!isJumping()) setJump(true, pos, goal.pos);
    } else if (_jumpState == Jump::kJumpState_Up || _jumpState == Jump::kJumpState_Apex ||
               _jumpState == Jump::kJumpState_DeathFall) {
        setJump(false, pos, goal.pos);
    }
    const bool jumping = isJumping();
    if (jumping) updateJump(bstate);

    step(pos, waypoint, maxSpd);
    bool goalInCollision = false;
    if (!jumping) {
        const Avoidance avoidance = _getSoftAvoidImpulse(bstate, pos, &waypoint, maxSpd);
        pos.Add(avoidance.push);
        _impulse = avoidance.impulse;
        goalInCollision = avoidance.goalInCollision;
    }
    _clampWorldEdge(bstate, pos);
    if (jumping || pos != start) _parentUnit->setPos(bstate, pos);

    Fix64 arrival = jumpLeg ? kNearJump : finalLeg ? kNearGoal : kNearWaypoint;
    if (goalInCollision) arrival += kGoalTaken;
    if (!finalLeg && !_path.empty() && FPVec3::DistanceSq2D(pos, waypoint) < Fix64::Sq(arrival)) _path.pop_back();
}

// Asked in each frame, it looks twice a second: the walker runs on the spot.
bool Walker::isHeldUp(const BattleState& bstate, Fix64 maxSpd) const {
    static constexpr std::int64_t kLookFrames = 30;
    return (bstate._curFrame + _parentUnit->_idkey) % kLookFrames == 0 &&
           _parentUnit->_deltaPos.MagnitudeSq2D() < Fix64::Sq(maxSpd / Fix64::Four);
}

// When there is none, the goal has moved away, a wall has gone, or the unit gets nowhere on the one it has. Draws two
// numbers per waypoint.
void Walker::findRoute(BattleState& bstate, const FPVec3& start, const Goal& goal, Fix64 maxSpd) {
    static constexpr std::int32_t kWaysChanged =
        BattleEvents::kUnitEvent_WallDestroyed | BattleEvents::kUnitEvent_DamageGateChanged;
    const bool needed = _path.empty() || FPVec3::DistanceSq2D(goal.pos, _path[0].pos) > Fix64::One ||
                        (bstate._events.unitEventFlags & kWaysChanged) || isHeldUp(bstate, maxSpd);
    if (!needed || isJumping()) return;
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    _wallUnitIDs.clear();
    bstate._pathFinder->findPath(bstate, start, goal.pos, _parentUnit->getAttackerFlags(),
                                 _enablePathHints && goal.structure,
                                 goal.hovers ? 0 : unitClass.jumpDist, // struck from beside the wreck, not from within
                                 unitClass.organicPaths, _path, _wallUnitIDs);
    const Fix64 jitter = bstate._dataSet->unitDefs->unitCommon->pathJitter;
    for (PathFinder::ResNode& node : _path) {
        if (node.flags & PathFinder::ResNode::kPathResNodeFlag_Jump) continue;
        node.pos.x += (bstate._random.nextFPFloat() - Fix64::Half) * jitter;
        node.pos.z += (bstate._random.nextFPFloat() - Fix64::Half) * jitter;
    }
}

void Walker::step(FPVec3& pos, const FPVec3& waypoint, Fix64 maxSpd) {
    FPVec3 d(waypoint.x - pos.x, waypoint.y - pos.y, waypoint.z - pos.z);
    const Fix64 dist = d.Magnitude2D();
    if (dist > Fix64::Zero) {
        d.Mul(Fix64::One / dist);
        const Fix64 length = Fix64::Min(dist, maxSpd);
        pos.MulAdd(d, length);
        _spd = length * BattleTiming::kRFrameTime;
    }
    const FPVec3& start = _parentUnit->_pos;
    FPVec3 facing(pos.x - start.x, Fix64::Zero, pos.z - start.z);
    if (facing.Normalize2D() > Fix64::Zero) _parentUnit->setFacing(facing);
}

void Walker::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Walker* v, bool write) {
    using W = Walker;
    const VerifyRecord verify(b1, b2, v, write);
    verify.value(verify.v ? v->_parentUnit->_idkey : 0);
    verify.fields<&W::_isRanged, &W::_atkRange, &W::_targetPos, &W::_targetOffset, &W::_hasTargetPos, &W::_targetID,
                  &W::_baseSpeed, &W::_enablePathHints>();
    verify.records<&W::_path>();
    verify.values<&W::_wallUnitIDs>();
    verify.fields<&W::_initInCollision, &W::_initOutWorld, &W::_pushed, &W::_pushWeight, &W::_allowSeek,
                  &W::_allowUpdate, &W::_impulse, &W::_spd, &W::_mass, &W::_enableKnock, &W::_knockingBack,
                  &W::_maxKnockTime, &W::_maxKnockDist, &W::_knockDist, &W::_knockTime, &W::_knockSpd, &W::_knockDir,
                  &W::_knockNeg, &W::_jumpState, &W::_jumpHeight, &W::_jumpTimer>();
}

} // namespace ZOLBattle
