// Jumps over low blockers, and knock-backs, in which a hit shoves or pulls the unit along a line.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/KnockBack.h"
#include "battle/units/Walker.h"
#include "defs/BattleTiming.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

using Jump = SeekModuleUtil;

// ---- knock-back

bool Walker::setKnockBack(BattleState& bstate, const KnockBack& knockBack) {
    static constexpr Fix64 kLeastDistance{0.001f};
    if (_knockingBack || !_enableKnock) return false;
    const UnitCommon& common = *bstate._dataSet->unitDefs->unitCommon;
    const Fix64 massRange = common.knockBackMaxMass - common.knockBackMinMass;
    const Fix64 lighter = common.knockBackMaxMass - _mass;
    const Fix64 share = massRange != Fix64::Zero ? lighter / massRange
                        : lighter > Fix64::Zero  ? Fix64::One
                                                 : Fix64::Zero;
    _maxKnockTime = common.knockBackMaxTime;
    _maxKnockDist = knockBack._maxDist * Fix64::Clamp(share, Fix64::Zero, Fix64::One);
    _knockingBack = true;

    const FPVec3& pos = _parentUnit->_pos;
    _knockDir = {pos.x - knockBack._pos.x, Fix64::Zero, pos.z - knockBack._pos.z};
    const Fix64 len = _knockDir.Magnitude2D();
    if (len > kLeastDistance) {
        _knockDir.Mul2D(Fix64::One / len);
    } else {
        _knockDir.x = bstate._random.nextFPFloat() - Fix64::Half;
        _knockDir.z = bstate._random.nextFPFloat() - Fix64::Half;
        if (_knockDir.Normalize2D() < Fix64::Epsilon) _knockDir = FPVec3::PosX;
    }
    _knockDist = _knockTime = Fix64::Zero;
    _knockNeg = knockBack._force < Fix64::Zero;
    _knockSpd = Fix64::Abs(knockBack._force);
    if (_knockNeg) _maxKnockDist = Fix64::Min(_maxKnockDist, len); // a pull ends at its source
    FPVec3 facing = _knockDir;
    facing.Neg();
    _parentUnit->setFacing(facing);
    return true;
}

void Walker::updateKnockBack(BattleState& bstate) {
    const UnitCommon& common = *bstate._dataSet->unitDefs->unitCommon;
    const Fix64 frameTime = BattleTiming::kFrameTime;
    const Fix64 maxSpd = maxStep();
    _knockSpd -= _knockSpd * common.knockBackDecel * frameTime;
    if (_knockSpd <= common.knockBackEndSpeed) {
        _knockingBack = false;
        return;
    }
    Fix64 step = _knockSpd * frameTime;
    _knockDist += step;
    if (_knockDist >= _maxKnockDist) {
        step -= _knockDist - _maxKnockDist;
        _knockDist = _maxKnockDist;
        _knockingBack = false;
    }
    if (_knockNeg) step = -step;
    _knockTime += frameTime;
    if (_knockTime >= _maxKnockTime) _knockingBack = false;

    const FPVec3 start = _parentUnit->_pos;
    FPVec3 pos = start;
    pos.Add(_impulse);
    _impulse = {};
    pos.MulAdd2D(_knockDir, step);
    const Avoidance avoidance = _getSoftAvoidImpulse(bstate, pos, nullptr, maxSpd);
    pos.Add(avoidance.push);
    _impulse = avoidance.impulse;
    if (pos.x < Fix64::Zero || pos.z < Fix64::Zero || pos.x >= bstate._fpGridSizeX || pos.z >= bstate._fpGridSizeY)
        _clampWorldEdge(bstate, pos);
    if (pos != start) _parentUnit->setPos(bstate, pos);
}

// ---- jumps

void Walker::setJump(bool set, const FPVec3& curPos, const FPVec3& tgtPos) {
    if (set) {
        if (_parentUnit->_visData) estimateAirTime(curPos, tgtPos);
        if (_jumpState != Jump::kJumpState_Apex) _jumpState = Jump::kJumpState_Up;
    } else if (isJumping()) {
        _jumpState = Jump::kJumpState_Down;
    }
}

// For the view only.
void Walker::estimateAirTime(const FPVec3& curPos, const FPVec3& tgtPos) const {
    const auto distance = [](const FPVec3& a, const FPVec3& b) {
        return static_cast<float>(FPVec3(a.x - b.x, Fix64::Zero, a.z - b.z).Magnitude2D());
    };
    float way = 0;
    FPVec3 from = curPos;
    std::size_t next = _path.size();
    for (; next > 1 && (_path[next - 1].flags & PathFinder::ResNode::kPathResNodeFlag_Jump); --next) {
        way += distance(from, _path[next - 1].pos);
        from = _path[next - 1].pos;
    }
    if (next <= 1) way += distance(from, tgtPos);
    const auto speed = static_cast<float>(_baseSpeed * _parentUnit->_unitClass->jumpSpdScale);
    if (speed > 0) _parentUnit->_visData->setEstJumpAirTime(way / speed);
}

void Walker::updateJump(const BattleState& bstate) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    const Fix64 fall = unitClass.jumpDownSpd * BattleTiming::kFrameTime;
    const auto reachesGround = [&] {
        if (_jumpHeight <= Fix64::Zero) return false;
        _jumpHeight -= fall;
        if (_jumpHeight > Fix64::Zero) return false;
        _jumpHeight = Fix64::Zero;
        return true;
    };
    switch (_jumpState) {
    case Jump::kJumpState_Up:
        if (_jumpHeight >= unitClass.jumpHeight) break;
        _jumpHeight += unitClass.jumpUpSpd * BattleTiming::kFrameTime;
        if (_jumpHeight <= unitClass.jumpHeight) break;
        _jumpHeight = unitClass.jumpHeight;
        _jumpState = Jump::kJumpState_Apex;
        break;
    case Jump::kJumpState_Down:
        if (!reachesGround()) break;
        _jumpTimer = bstate._dataSet->unitDefs->unitCommon->jumpLandPause;
        _jumpState = _jumpTimer > Fix64::Zero ? Jump::kJumpState_LandPause : Jump::kJumpState_None;
        _pushed = true;
        if (!_path.empty() && bstate._squadGrid.contains(static_cast<std::int32_t>(_path.back().pos.x),
                                                         static_cast<std::int32_t>(_path.back().pos.z)))
            dropPath(); // it looks for a way from where it has landed
        break;
    case Jump::kJumpState_LandPause:
        _jumpHeight = Fix64::Zero;
        _jumpTimer -= BattleTiming::kFrameTime;
        if (_jumpTimer <= Fix64::Zero) _jumpState = Jump::kJumpState_None;
        _pushed = true;
        break;
    case Jump::kJumpState_DeathFall:
        if (reachesGround()) _jumpState = Jump::kJumpState_None;
        break;
    default: break;
    }
}

} // namespace ZOLBattle
