// Flares draw units to them. Some mark a target; an escorted unit is one too, and its followers stay around it.
#include "battle/ai/AttackUtil.h"
#include "battle/ai/BasicAI.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/units/PatrolDef.h"
#include "battle/units/SeekModule.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

namespace {

bool isEscorted(const BattleUnit* flare) { return flare && flare->_ai && flare->_ai->isEscortUnit(); }

// The line from one node of a path to the next, and a place on it or beyond its end.
struct Segment {
    FPVec3 from, to;
    FPVec3 cross; // across the path
    Fix64 length;
    Fix64 along;  // from the first end
    bool isFirst; // it leads to the path's first node
};

// So far ahead of `pos`, which is on the way to node `next`.
Segment segmentAhead(const PatrolDef& path, std::size_t next, const FPVec3& pos, Fix64 ahead) {
    const auto& nodes = path._nodes;
    Segment segment{
        pos,   nodes[next]._pos, nodes[next]._crossDir, Fix64::Sqrt(FPVec3::DistanceSq2D(pos, nodes[next]._pos)),
        ahead, next == 0};
    if (segment.length >= ahead) return segment;
    Fix64 sum = segment.length;
    for (std::size_t i = next + 1; i < nodes.size(); ++i) {
        const PatrolDef::Node& node = nodes[i];
        sum += node._distToPrev;
        segment.from = segment.to;
        segment.to = node._pos;
        if (ahead <= sum) {
            segment.length = node._distToPrev;
            segment.cross = node._crossDir;
            segment.along = ahead - (sum - node._distToPrev);
            segment.isFirst = false;
            return segment;
        }
    }
    // Beyond the last node.
    segment.length = nodes.back()._distToPrev;
    segment.cross = nodes.back()._crossDir;
    segment.along = ahead - sum + segment.length;
    segment.isFirst = false;
    return segment;
}

} // namespace

void BasicAI::_initFlareAttackState(BattleState& bstate) {
    _clearAtkTarget(bstate, false);
    _data._flareAttackTargetID = 0;
    SeekModule* seeker = _parentUnit->_seeker.get();
    BattleUnit* flare = bstate._unitFactory->getUnit(_data._flareID);
    if (!seeker || !flare) return;

    const std::int32_t marked = flare->_ai ? flare->_ai->getCurTargetUnitID() : -1;
    if (marked >= 0) {
        _data._flareAttackTargetID = marked;
        _setTarget(bstate, bstate._unitFactory->getUnit(marked));
        seeker->enablePathHints(false);
    }
    if (_data._flareAttackTargetID > 0) return;

    const bool escorted = isEscorted(flare);
    if (escorted) {
        _data._escortOffset = bstate._random.nextFPFloat();
        _updateEscortTargetOffset(bstate, *flare);
    }
    seeker->seekTarget(bstate, *flare, !escorted);
    seeker->enablePathHints(false);
}

void BasicAI::_updateFlareAttack(BattleState& bstate) {
    setAnim(bstate, Anim::Idle);
    if (!_parentUnit->_seeker) return;
    const BattleUnitFactory& factory = *bstate._unitFactory;
    const UnitCommon& common = *bstate._dataSet->unitDefs->unitCommon;
    const FPVec3& pos = _parentUnit->_pos;
    const auto isGone = [](const BattleUnit* u) { return !u || u->checkAnyFlag(BattleUnit::Flag_Dead); };

    BattleUnit* flare = _data._flareID >= 1 ? factory.getUnit(_data._flareID) : nullptr;
    const bool escorted = isEscorted(flare);
    BattleUnit* target = nullptr;
    if (_data._flareAttackTargetID >= 1) {
        target = factory.getUnit(_data._flareAttackTargetID);
        if (isGone(target)) {
            _setState(bstate, State::PostFlarePause);
            if (escorted) _data._timer = Fix64::Zero; // back to its side at once
            return;
        }
    } else if (_data._flareID >= 1 && isGone(flare)) {
        _setState(bstate, State::PostFlarePause);
        return;
    }

    bool isClose = false, holds = false;
    if (target) {
        holds = canReach(bstate, *target);
    } else if (flare) {
        const Fix64 goal = myClass().radius + (escorted ? common.escortGoalThresh : common.flareGoalThresh);
        isClose = holds = FPVec3::DistanceSq2D(pos, flare->_pos) <= Fix64::Sq(goal);
        if (escorted) {
            _updateEscortTargetOffset(bstate, *flare);
            FPVec3 spot = flare->_pos;
            spot.Add(_parentUnit->_seeker->getTargetOffset());
            const bool moved = _parentUnit->_deltaPos.MagnitudeSq2D() > Fix64::Zero;
            const Fix64 slack = moved ? Fix64::One : Fix64::Three;
            holds = FPVec3::DistanceSq2D(pos, spot) <= Fix64::Sq(myClass().radius + slack);
        }
    }
    if (!holds) holds = checkWallTarget(bstate, target != nullptr);
    moveUnless(bstate, holds);
    attack(bstate);
    if (_data._flareAttackTargetID < 1 && isClose) attackAroundFlare(bstate, *flare);
}

// Whether a wall in the way is near enough to be attacked.
bool BasicAI::checkWallTarget(BattleState& bstate, bool hasTarget) {
    BattleUnit* wall = _parentUnit->_seeker->getNextWallTarget(*bstate._unitFactory);
    if (wall && !canReach(bstate, *wall)) wall = nullptr;
    _setWallTarget(bstate, wall, !hasTarget);
    return wall != nullptr;
}

void BasicAI::attackAroundFlare(BattleState& bstate, const BattleUnit& flare) {
    const std::int32_t marked = flare._ai ? flare._ai->getCurTargetUnitID() : -1;
    BattleUnit* target = marked >= 0 ? bstate._unitFactory->getUnit(marked) : nullptr;
    if (!target) target = findTargetAroundFlare(bstate);
    if (target) {
        _data._flareAttackTargetID = target->_idkey;
        _setTarget(bstate, target);
        _parentUnit->_seeker->enablePathHints(false);
    } else if (!isEscorted(&flare)) {
        _setState(bstate, State::PostFlarePause);
    }
}

// Units come before structures.
BattleUnit* BasicAI::findTargetAroundFlare(BattleState& bstate) const {
    const UnitClass& uc = myClass();
    const FPVec3& pos = _parentUnit->_pos;
    const auto find = [&](bool units) {
        return AttackUtil::findClosestAttackTarget(bstate, *bstate._unitFactory, _parentUnit->getAttackerFlags(), -1,
                                                   uc.prefFlags, uc.exclFlags, uc.visRange, uc.deadRange, pos, units,
                                                   !units, false, true);
    };
    BattleUnit* found = find(true);
    if (!found) found = find(false);
    const bool inSight =
        found && FPVec3::DistanceSq2D(found->_pos, pos) <= Fix64::Sq(uc.visRange + found->_unitClass->radius);
    return inSight ? found : nullptr;
}

// A spent flare isn't followed again, an escort may be.
void BasicAI::_clearFlareTarget(BattleState& bstate) {
    if (_data._flareID <= 0) return;
    _data._prevFlareID = isEscorted(bstate._unitFactory->getUnit(_data._flareID)) ? 0 : _data._flareID;
    _data._flareID = 0;
}

void BasicAI::_initPostFlarePauseState(BattleState& bstate) {
    _clearFlareTarget(bstate);
    _clearAtkTarget(bstate, true);
    setAnim(bstate, Anim::Idle);
    _data._timer = bstate._dataSet->unitDefs->unitCommon->flareEndPause;
}

void BasicAI::_updatePostFlarePause(BattleState& bstate) {
    if (countDown(_data._timer)) _setState(bstate, State::Attack);
}

// Followers spread out ahead of their escort, along its path and to both sides of it.
void BasicAI::_updateEscortTargetOffset(const BattleState& bstate, const BattleUnit& flare) const {
    const UnitCommon& common = *bstate._dataSet->unitDefs->unitCommon;
    const Fix64 lead = common.escortGoalThreshMin + _data._escortOffset * common.escortGoalThreshRange;
    const Fix64 side = (_data._escortOffset - Fix64::Half) * common.escortGoalHorzScale;
    SeekModule& seeker = *_parentUnit->_seeker;

    const auto* flareAI = dynamic_cast<const BasicAI*>(flare._ai.get());
    if (!flareAI || !flareAI->_data._patrolDef) {
        FPVec3 across = flare._facing;
        across.crossProduct(FPVec3::PosY);
        FPVec3 offset = flare._facing;
        offset.MulAdd2D(across, side);
        offset.Normalize();
        offset.Mul(lead);
        seeker.setTargetOffset(offset);
        return;
    }

    const auto next = static_cast<std::size_t>(flareAI->_data._nextPatrolNode);
    Segment segment = segmentAhead(*flareAI->_data._patrolDef, next, flare._pos, lead);
    FPVec3 way = segment.to;
    way.Sub(segment.from);
    FPVec3 spot = segment.from;
    spot.MulAdd2D(way, segment.length > Fix64::Zero ? segment.along / segment.length : Fix64::One);
    if (segment.isFirst) { // nothing before that node tells a direction
        segment.cross = way;
        segment.cross.Normalize2D();
        segment.cross.crossProduct(FPVec3::PosY);
    }
    spot.MulAdd2D(segment.cross, side);
    seeker.setTargetOffset({spot.x - flare._pos.x, spot.y, spot.z - flare._pos.z});
}

} // namespace ZOLBattle
