/*
 * Runs a unit's deployment as a small state machine and then hands each frame to the derived
 * class. A Deploy command ends it at once, starts a pending delay or starts the deployment itself.
 * update carries the delay into the deployment and the deployment into onDeployEnd. From kFirstOwn
 * on, only act is called.
 */
#include "battle/ai/DeployedAI.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "defs/BattleTiming.h"

namespace ZOLBattle {

void DeployedAI::init(BattleState& /*bstate*/, BattleUnit& parent) {
    _parentUnit = &parent;
    _state = kIdle;
}

const UnitClass& DeployedAI::myClass() const { return *_parentUnit->_unitClass; }

bool DeployedAI::countDown(Fix64& timer) {
    timer -= BattleTiming::kFrameTime;
    return timer <= Fix64::Zero;
}

bool DeployedAI::setCommand(BattleState& bstate, AICommand::Types cmd, const Value& cmdData) {
    if (cmd != AICommand::Types::Deploy) return false;
    const auto params = cmdData.as<AICommand::DeployParams>();
    if (params.skipDeploy) {
        onDeployEnd(bstate);
    } else if (params.addDeployDelay > Fix64::Zero) {
        _state = kPendingDeploy;
        _timer = params.addDeployDelay;
        _parentUnit->_visData->setAnim(UnitClass::Anim::Spawn, bstate._curFrame, 0);
        _parentUnit->setPendingDeploy(bstate, true);
    } else {
        startDeploy(bstate);
    }
    return false;
}

// The pending delay has counted _timer down to zero or below, so it restarts from zero to count up
// to _timer2.
void DeployedAI::startDeploy(BattleState& bstate) {
    _state = kDeploy;
    _timer = Fix64::Zero;
    _timer2 = myClass().deployStun;
    if (myClass().deployEffect) bstate.addParticleElem(myClass().deployEffect, *_parentUnit, 0);
}

void DeployedAI::update(BattleState& bstate) {
    if (_state == kPendingDeploy) {
        if (!countDown(_timer)) return;
        _parentUnit->setPendingDeploy(bstate, false);
        startDeploy(bstate);
    } else if (_state == kDeploy) {
        _timer += BattleTiming::kFrameTime;
        // onDeployEnd has to change _state, otherwise it would be called again every frame.
        if (_timer >= _timer2) onDeployEnd(bstate);
    } else if (_state >= kFirstOwn) {
        act(bstate);
    }
}

} // namespace ZOLBattle
