// What an ordinary unit does when it is told to, and the states that only last their time: deployment, dormancy,
// attacks in a direction, victory, death.
#include "battle/ai/AttackUtil.h"
#include "battle/ai/BasicAI.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/ParticleState.h"
#include "battle/units/AttackModule.h"
#include "battle/units/PatrolDef.h"
#include "battle/units/SeekModule.h"
#include "battle/units/SpawnQueueGroup.h"
#include "core/Convert.h"
#include "defs/BattleTiming.h"
#include "defs/Reader.h"

#include <set>

namespace ZOLBattle {

namespace {

std::shared_ptr<const PatrolDef> patrolIn(const ASObject& data) {
    const Value& def = data.get("def");
    auto patrol = def.isNull() ? nullptr : def.as<std::shared_ptr<const PatrolDef>>();
    return patrol && !patrol->isEmpty() ? patrol : nullptr;
}

} // namespace

// ---- commands

bool BasicAI::setCommand(BattleState& bstate, AICommand::Types cmd, const Value& cmdData) {
    using Types = AICommand::Types;
    switch (cmd) {
    case Types::None: return true;
    case Types::Idle: _setState(bstate, State::Idle); return true;
    case Types::Deploy: {
        const auto params = cmdData.as<AICommand::DeployParams>();
        if (params.skipDeploy) {
            _onDeployEnd(bstate);
        } else if (params.addDeployDelay > Fix64::Zero) {
            _data._timer = params.addDeployDelay;
            _setState(bstate, State::PendingDeploy);
        } else {
            _setState(bstate, State::Deploy);
        }
        return true;
    }
    case Types::Attack:
        if (haveReturnState()) // a jump without a target would never end
            _setReturnState(State::Attack, true);
        else
            _setState(bstate, State::Attack);
        return true;
    case Types::AttackDir: {
        if (!_parentUnit->_attackModule) return true; // nothing to aim with
        const ASObject& data = *cmdData.object();
        _data._atkTargetDir = {toFixed(data.get("dx")), Fix64::Zero, toFixed(data.get("dz"))};
        _data._atkTargetDir.Normalize();
        _data._timer = toFixed(data.get("time"));
        _setState(bstate, State::CmdAttackDir);
        return true;
    }
    case Types::ReactivateParentAttack:
        if (isIn({State::Idle, State::Attack}) && !_parentUnit->checkAnyFlag(BattleUnit::Flag_Dead))
            reactivateParentAttack(bstate, *cmdData.object());
        return true;
    case Types::Victory: _setState(bstate, State::Victory); return true;
    case Types::Rally: {
        const Value& rally = cmdData.object()->get("ru");
        const auto* unit = rally.isNull() ? nullptr : rally.as<BattleUnit*>();
        // Once in its life, or two rally points would hand it to and fro. An escort keeps to its road, and who isn't
        // fully there yet would never begin to help those around it.
        if (!unit || _data._rallyTargetID >= 1 || _data._escortUnit ||
            isIn({State::PendingDeploy, State::Deploy, State::FlareAttack}) || haveReturnState())
            return false;
        _data._rallyTargetID = unit->_idkey;
        _setState(bstate, State::Rally);
        return true;
    }
    case Types::Patrol: startPatrol(bstate, *cmdData.object()); return true;
    case Types::PatrolEnd:
        if (_data._patrolDef && cmdData.as<std::set<std::int32_t>>().contains(_data._patrolDef->_id)) endPatrol(bstate);
        return true;
    case Types::PatrolSwitch: switchPatrol(bstate, *cmdData.object()); return true;
    }
    return true;
}

// Aims where the new child of the unit's card aims, or where it was placed.
void BasicAI::reactivateParentAttack(BattleState& bstate, const ASObject& data) {
    const BattleUnit* child = bstate._unitFactory->getUnit(data.get("childID").as<std::int32_t>());
    const bool childAims = child && child->_ai;
    if (childAims || myClass().reactivateProjEffect) {
        _data._reactivateTarget = childAims ? child->_ai->getCurPosTarget() : FPVec3(data.get("placePos").as<FPVec2>());
        FPVec3 direction = _data._reactivateTarget;
        direction.Sub(_parentUnit->_pos);
        direction.y = Fix64::Zero;
        if (direction.Normalize2D() > Fix64::Zero) _parentUnit->setFacing(direction);
    }
    _setState(bstate, State::ReactivateParentAttackStart);
}

void BasicAI::takePatrol(std::shared_ptr<const PatrolDef> def, const ASObject& data) {
    // The unit stands at the start node.
    const std::int32_t startNode = std::max(0, Convert::toInt32(data.get("snode")));
    const auto nodes = static_cast<std::int64_t>(def->_nodes.size());
    _data._nextPatrolNode = static_cast<std::int32_t>((std::int64_t{startNode} + 1) % nodes);
    _data._patrolDef = std::move(def);
}

std::int32_t BasicAI::countWayPoints() const {
    const auto& nodes = _data._patrolDef->_nodes;
    return static_cast<std::int32_t>(std::count_if(nodes.begin() + _data._nextPatrolNode, nodes.end(),
                                                   [](const PatrolDef::Node& node) { return node._nodeID >= 0; }));
}

void BasicAI::startPatrol(BattleState& bstate, const ASObject& data) {
    auto def = patrolIn(data);
    if (!def) return;
    takePatrol(std::move(def), data);
    _data._escortUnit = Convert::toBool(data.get("escort"));
    if (_data._escortUnit) {
        if (_parentUnit->_seeker) _parentUnit->_seeker->setMass(data.get("escortMass").as<Fix64>());
        if (Convert::toBool(data.get("flare"))) bstate._unitFactory->_linkFlareUnit(*_parentUnit);
        bstate.trackEscortUnit(*_parentUnit, countWayPoints(), true);
    }
    _setState(bstate, State::Patrol);
}

void BasicAI::endPatrol(BattleState& bstate) {
    if (isIn({State::Victory, State::Patrol, State::PatrolPause}))
        _setState(bstate, State::Attack);
    else if (haveReturnState())
        _setReturnState(State::Attack, true);
}

void BasicAI::switchPatrol(BattleState& bstate, const ASObject& data) {
    if (!_data._patrolDef || !(isIn({State::Victory, State::Patrol, State::PatrolPause}) || haveReturnState())) return;
    auto def = patrolIn(data);
    if (!def) return;
    takePatrol(std::move(def), data);
    if (_data._escortUnit) bstate.trackEscortUnit(*_parentUnit, countWayPoints(), false);
    if (haveReturnState())
        _setReturnState(State::Patrol, true);
    else
        _setState(bstate, State::Patrol);
}

void BasicAI::_initIdle(BattleState& bstate) {
    _clearAtkTarget(bstate, false);
    setAnim(bstate, Anim::Idle);
}

// ---- deployment

// The timer has the delay already. Until it is over nobody finds the unit.
void BasicAI::_initPendingDeployState(BattleState& bstate) {
    setAnim(bstate, Anim::Spawn);
    _parentUnit->setPendingDeploy(bstate, true);
}

void BasicAI::_updatePendingDeploy(BattleState& bstate) {
    if (!countDown(_data._timer)) return;
    _parentUnit->setPendingDeploy(bstate, false);
    _setState(bstate, State::Deploy);
}

void BasicAI::_initDeployState(BattleState& bstate) {
    const UnitClass& uc = myClass();
    _data._timer2 = uc.deployStun;
    _data._timer = Fix64::Zero;
    _data._moveDelay = uc.moveDelay;
    setAnim(bstate, Anim::Spawn);
    addEffect(bstate, uc.deployEffect);
    if (uc.deployAttack && uc.deployAttack->delay == Fix64::Zero)
        AttackUtil::doAttackDef(bstate, *_parentUnit, *uc.deployAttack, uc.deployBuf ? &*uc.deployBuf : nullptr);
}

void BasicAI::_updateDeploy(BattleState& bstate) {
    const UnitClass& uc = myClass();
    const Fix64 before = _data._timer;
    _data._timer += BattleTiming::kFrameTime;
    if (uc.deployAttack && before < uc.deployAttack->delay && uc.deployAttack->delay <= _data._timer)
        AttackUtil::doAttackDef(bstate, *_parentUnit, *uc.deployAttack, uc.deployBuf ? &*uc.deployBuf : nullptr);
    if (_data._timer >= _data._timer2)
        _onDeployEnd(bstate);
    else if (_parentUnit->_seeker)
        _parentUnit->_seeker->initSoftAvoid(bstate);
}

void BasicAI::_onDeployEnd(BattleState& bstate) {
    const UnitClass& uc = myClass();
    if (_parentUnit->_seeker) _parentUnit->_seeker->initSoftAvoid(bstate);
    if (_spawnGroups) _spawnGroups->setupSpawnGroup();
    if (uc.attachAttack) _initAutoAttachAtk(bstate);
    _setState(bstate, uc.dormantHall ? State::DormantHall : State::Attack);
    if (uc.persistFX) _parentUnit->_visData->_visUnitFlags |= BattleUnitVis::kVisUnitFlag_PersistFX;
}

// ---- a hall that sleeps until its side is in danger

void BasicAI::_initDormantHall(BattleState& /*bstate*/) { _data._timer = kDormantCheckTime; }

void BasicAI::_updateDormantHall(BattleState& bstate) {
    if (!countDown(_data._timer)) return;
    const BattleUnitFactory& factory = *bstate._unitFactory;
    const BattleUnit& unit = *_parentUnit;
    const bool isOnlyOne = (BattleUnit::isAttacker(unit._flags) ? bstate._initMainStructureCountAtk
                                                                : bstate._initMainStructureCountOp) == 1;
    if (!isOnlyOne) {
        _data._timer = kDormantCheckTime;
        const bool allStand = (BattleUnit::isOrigAttacker(unit._flags) &&
                               factory._mainStructureCountAtk >= bstate._initMainStructureCountAtk) ||
                              (BattleUnit::isOrigOpponent(unit._flags) &&
                               factory._mainStructureCountOp >= bstate._initMainStructureCountOp);
        if (allStand && unit._health >= myClass().fpHealth) return;
    }
    _setState(bstate, State::Attack);
}

// ---- an attack in a direction

void BasicAI::_initCmdAttackDir(BattleState& bstate) {
    if (_parentUnit->_seeker) _parentUnit->_seeker->clearTarget(bstate);
    FPVec3 ahead = _parentUnit->_pos;
    ahead.Add(_data._atkTargetDir);
    _parentUnit->_attackModule->setTargetPos(bstate, ahead);
    onTargetChanged(bstate);
}

void BasicAI::_updateCmdAttackDir(BattleState& bstate) {
    setAnim(bstate, Anim::Run);
    if (countDown(_data._timer)) {
        _parentUnit->_attackModule->clearTarget(bstate, false);
        _setState(bstate, State::Idle);
        return;
    }
    if (wasPushed()) allowMove(bstate, false);
    attack(bstate);
}

// ---- an attack that a newly placed child sets off

void BasicAI::_initReactivateParentAttackStart(BattleState& bstate) {
    _clearAtkTarget(bstate, false);
    _data._timer = myClass().reactivateInitAttackDelay;
}

void BasicAI::_updateReactivateParentAttackStart(BattleState& bstate) {
    setAnim(bstate, Anim::ReactAttackStart);
    if (countDown(_data._timer)) _setState(bstate, State::ReactivateParentAttack);
}

void BasicAI::_initReactivateParentAttack(BattleState& bstate) {
    const UnitClass& uc = myClass();
    _clearAtkTarget(bstate, false);
    _data._timer = uc.reactivateAttackTime;
    addEffect(bstate, uc.reactivateAttackEffect);
    if (!uc.reactivateProjEffect) return;
    FPVec3 direction = _data._reactivateTarget;
    direction.Sub(_parentUnit->_pos);
    direction.y = Fix64::Zero;
    direction.Normalize2D();
    bstate._particleState->addElem(uc.reactivateProjEffect, _parentUnit->_idkey, _parentUnit->_pos, direction,
                                   _data._reactivateTarget, bstate._curFrame,
                                   ParticleElem::kFlag_HasDir | ParticleElem::kFlag_HasDestination);
}

void BasicAI::_updateReactivateParentAttack(BattleState& bstate) {
    setAnim(bstate, Anim::ReactAttack);
    if (countDown(_data._timer)) _setState(bstate, State::Attack);
}

// ---- the end

void BasicAI::_initVictory(BattleState& bstate) {
    _clearAtkTarget(bstate, false);
    setAnim(bstate, Anim::Victory);
    if (BattleUnit::isAttacker(_parentUnit->_flags)) addEffect(bstate, myClass().victoryEffect);
}

BasicAI::Anim BasicAI::deathAnim() const {
    return _parentUnit->_deathCause == BattleUnit::DeathCause::EscortRescued ? Anim::Victory : Anim::Die;
}

void BasicAI::_initDying(BattleState& bstate) {
    if (_data._escortUnit) bstate._unitFactory->_unlinkFlareUnit(*_parentUnit);
    _clearChargeVisEffect(bstate);
    _clearAtkTarget(bstate, false);
    setAnim(bstate, deathAnim());
    if (SeekModule* seeker = _parentUnit->_seeker.get()) {
        seeker->deathJumpFall();
        if (seeker->isKnockBack()) setAnim(bstate, Anim::KnockBack);
    }
    _parentUnit->_setDying(bstate, true);
    _data._timer = myClass().deathTime;
}

void BasicAI::_initDead(BattleState& bstate) {
    _initDying(bstate);
    _parentUnit->_setDying(bstate, false);
}

// The body first comes to rest.
void BasicAI::updateDying(BattleState& bstate) {
    SeekModule* seeker = _parentUnit->_seeker.get();
    const bool jumping = seeker && seeker->isJumping();
    const bool knocked = seeker && seeker->isKnockBack();
    if (jumping || knocked) {
        allowMove(bstate, jumping);
        seeker->update(bstate);
    }
    if (!knocked) {
        if (_parentUnit->_visData->anim() == Anim::KnockBack) setAnim(bstate, deathAnim());
        _data._timer -= BattleTiming::kFrameTime;
    }
    if (!jumping && _data._timer <= Fix64::Zero) _setState(bstate, State::Dead);
}

} // namespace ZOLBattle
