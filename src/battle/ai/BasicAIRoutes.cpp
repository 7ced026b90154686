// On the way to somewhere: rally points and patrols.
#include "battle/ai/AttackUtil.h"
#include "battle/ai/BasicAI.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/units/AttackModule.h"
#include "battle/units/PatrolDef.h"
#include "battle/units/SeekModule.h"
#include "battle/units/TriggerSource.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

namespace {

// What a unit on its way doesn't attack.
constexpr std::uint32_t kNotOnTheWay =
    UnitClass::kCatFlag_Structure | UnitClass::kCatFlag_Trap | UnitClass::kCatFlag_Wall;

} // namespace

// ---- rally points

void BasicAI::_initRally(BattleState& bstate) { _clearAtkTarget(bstate, false); }

void BasicAI::_updateRallyState(BattleState& bstate) {
    setAnim(bstate, Anim::Idle);
    Pursuit pursuit;
    if (_data._targetID >= 1) {
        _data._refreshFrames--; // a unit that doesn't hit its target counts twice
        pursuit.target = bstate._unitFactory->getUnit(_data._targetID);
        if (pursuit.target && pursuit.target->checkAnyFlag(BattleUnit::Flag_Dead)) pursuit.target = nullptr;
        if (pursuit.target)
            pursuit.engaged = isHitting(*pursuit.target);
        else
            _setTarget(bstate, nullptr);
    }
    if (!pursuit.engaged) _data._refreshFrames--;
    const bool due = _data._refreshFrames < 1 || (!pursuit.engaged && _parentUnit->enemiesDropped(bstate));
    const bool finishing = _parentUnit->_attackModule && _parentUnit->_attackModule->isFinishingAttack();
    if (due && !finishing && !searchOnTheWay(bstate, pursuit)) return;
    if (!pursuit.target) return;

    if (pursuit.target->_idkey == _data._rallyTargetID) {
        waitAtRallyPoint(bstate, *pursuit.target);
        return;
    }
    moveUnless(bstate, canReach(bstate, *pursuit.target));
    attack(bstate);
}

// False when there is nothing left to go to.
bool BasicAI::searchOnTheWay(BattleState& bstate, Pursuit& pursuit) {
    const UnitClass& uc = myClass();
    const FPVec3& pos = _parentUnit->_pos;
    _data._refreshFrames = kTargetRefreshFrames;
    BattleUnit* found = AttackUtil::findClosestAttackTarget(
        bstate, *bstate._unitFactory, _parentUnit->getAttackerFlags(), searchZone(bstate), uc.prefFlags,
        uc.exclFlags | kNotOnTheWay, uc.visRange, uc.deadRange, pos, true, true, false, true);
    if (found && FPVec3::DistanceSq2D(pos, found->_pos) > Fix64::Sq(uc.visRange)) found = nullptr;

    if (_data._targetID >= 1) {
        if (!found) return true;
        _setTarget(bstate, found);
        if (!pursuit.engaged) _data._moveDelay = Fix64::Zero;
        pursuit.target = found;
        return true;
    }
    if (!found) {
        _data._targetID = _data._rallyTargetID;
        found = bstate._unitFactory->getUnit(_data._rallyTargetID);
        if (!found || found->checkAnyFlag(BattleUnit::Flag_Dead)) {
            _setTarget(bstate, nullptr);
            _setState(bstate, State::Attack);
            return false;
        }
    }
    _setTarget(bstate, found);
    pursuit.target = found;
    return true;
}

void BasicAI::waitAtRallyPoint(BattleState& bstate, BattleUnit& rally) {
    SeekModule* seeker = _parentUnit->_seeker.get();
    if (!seeker || seeker->getNextWallTarget(*bstate._unitFactory)) { // it would never arrive; others would wait
        _setState(bstate, State::Attack);
        return;
    }
    const Fix64 reach = Fix64::Max(myClass().radius, rally._unitClass->atkRange - Fix64::One);
    const bool far = FPVec3::DistanceSq2D(_parentUnit->_pos, rally._pos) > Fix64::Sq(reach);
    if (far)
        seeker->seekTarget(bstate, rally, true);
    else
        seeker->clearTarget(bstate);
    if ((far || wasPushed()) && _data._moveDelay <= Fix64::Zero) move(bstate, far);
    if (far) return;
    resetCharge(bstate); // no run-up outlasts the wait
    setAnim(bstate, Anim::Victory);
}

// ---- patrols

void BasicAI::_initPatrolState(BattleState& bstate) {
    _clearAtkTarget(bstate, false);
    if (_data._patrolDef && _parentUnit->_seeker)
        _parentUnit->_seeker->seekTarget(bstate, _data._patrolDef->getNode(_data._nextPatrolNode)->_pos);
}

void BasicAI::_updatePatrolState(BattleState& bstate) {
    setAnim(bstate, Anim::Idle);
    if (!_parentUnit->_seeker) return;
    if (_checkLeavePatrol(bstate)) {
        _setState(bstate, State::Attack);
        return;
    }
    const PatrolDef::Node& node = *_data._patrolDef->getNode(_data._nextPatrolNode);
    const Fix64 goal = myClass().radius + bstate._dataSet->unitDefs->unitCommon->patrolGoalThresh;
    const bool far = FPVec3::DistanceSq2D(_parentUnit->_pos, node._pos) > Fix64::Sq(goal);
    moveUnless(bstate, !far);
    if (far) return;

    if (_data._escortUnit) {
        if (node._nodeID >= 0 && BattleUnit::isAttacker(_parentUnit->_flags))
            bstate._missionState._atkStats._waypointsReached++;
        else if (node._nodeID >= 0 && BattleUnit::isOpponent(_parentUnit->_flags))
            bstate._missionState._opStats._waypointsReached++;
        if (static_cast<std::size_t>(_data._nextPatrolNode) + 1 == _data._patrolDef->_nodes.size()) {
            _checkSendPatrolTrigger(bstate);
            _setState(bstate, State::Victory); // the escort has arrived
            setAnim(bstate, Anim::Idle);
            return;
        }
    }
    if (node._pauseSecs > Fix64::Zero) {
        _setState(bstate, State::PatrolPause);
        return;
    }
    nextPatrolNode(bstate);
    _parentUnit->_seeker->seekTarget(bstate, _data._patrolDef->getNode(_data._nextPatrolNode)->_pos);
}

void BasicAI::nextPatrolNode(BattleState& bstate) {
    _checkSendPatrolTrigger(bstate);
    const auto nodes = static_cast<std::int32_t>(_data._patrolDef->_nodes.size());
    _data._nextPatrolNode = (_data._nextPatrolNode + 1) % nodes;
}

void BasicAI::_initPatrolPauseState(BattleState& bstate) {
    _clearAtkTarget(bstate, false);
    if (_data._patrolDef)
        _data._patrolPauseMaxTime = _data._timer = _data._patrolDef->getNode(_data._nextPatrolNode)->_pauseSecs;
}

void BasicAI::_updatePatrolPauseState(BattleState& bstate) {
    setAnim(bstate, Anim::Idle);
    if (_checkLeavePatrol(bstate)) {
        _setState(bstate, State::Attack);
        return;
    }
    if (!countDown(_data._timer)) return;
    const FPVec3 place = _data._patrolDef->getNode(_data._nextPatrolNode)->_pos;
    nextPatrolNode(bstate);
    _setState(bstate, State::Patrol);

    // A gate for escorts that stands there opens.
    for (const auto& u : bstate._unitFactory->getUnits()) {
        if (u->_ai || u->_unitClass->id.baseType != "escortpoint" || FPVec3::DistanceSq2D(u->_pos, place) >= Fix64::One)
            continue;
        u->_visData->setAnim(Anim::Open, bstate._curFrame, 0);
        break;
    }
}

// Whether an enemy is in sight.
bool BasicAI::_checkLeavePatrol(BattleState& bstate) {
    if (_data._patrolDef->_exitRadius > Fix64::Zero || --_data._refreshFrames > 0) return false;
    const UnitClass& uc = myClass();
    const FPVec3& pos = _parentUnit->_pos;
    _data._refreshFrames = kTargetRefreshFrames;
    const BattleUnit* found = AttackUtil::findClosestAttackTarget(
        bstate, *bstate._unitFactory, _parentUnit->getAttackerFlags(), searchZone(bstate), uc.prefFlags,
        uc.exclFlags | kNotOnTheWay, uc.visRange, uc.deadRange, pos, true, true, false, false);
    return found && (found->checkAnyFlag(BattleUnit::Flag_Dead) ||
                     FPVec3::DistanceSq2D(pos, found->_pos) <= Fix64::Sq(uc.visRange));
}

void BasicAI::_checkSendPatrolTrigger(BattleState& bstate) const {
    if (_parentUnit->_name.isNull() || !_data._patrolDef) return;
    const PatrolDef::Node* node = _data._patrolDef->getNode(_data._nextPatrolNode);
    if (node && node->_nodeID >= 0) TrigSrcPatrol::sendEvent(bstate, _parentUnit->_name, node->_nodeID);
}

} // namespace ZOLBattle
