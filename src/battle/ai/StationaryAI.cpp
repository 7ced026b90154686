#include "battle/ai/StationaryAI.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "defs/BattleTiming.h"

namespace ZOLBattle {

bool StationaryAI::setCommand(BattleState& bstate, AICommand::Types cmd, const Value& cmdData) {
    if (cmd == AICommand::Types::Deploy) deploy(bstate, cmdData.as<AICommand::DeployParams>());
    return false;
}

Fix64 StationaryAI::getAmmoRecharge(std::int32_t& ammo) const {
    ammo = -1;
    return Fix64::NegOne;
}

void StationaryAI::setAnim(const BattleState& bstate, UnitClass::Anim anim) const {
    _parentUnit->_visData->setAnim(anim, bstate._curFrame, 0);
}

bool StationaryAI::timerEnds() {
    _timer -= BattleTiming::kFrameTime;
    return _timer <= Fix64::Zero;
}

void StationaryAI::beginPendingDeploy(BattleState& bstate, Fix64 delay) {
    _timer = delay;
    setAnim(bstate, UnitClass::Anim::Spawn);
    _parentUnit->setPendingDeploy(bstate, true);
}

bool StationaryAI::pendingDeployEnds(BattleState& bstate) {
    if (!timerEnds()) return false;
    _parentUnit->setPendingDeploy(bstate, false);
    return true;
}

void StationaryAI::beginDeploy(BattleState& bstate, bool showEffect) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    _timer2 = unitClass.deployStun;
    _timer = Fix64::Zero;
    if (showEffect && unitClass.deployEffect) bstate.addParticleElem(unitClass.deployEffect, *_parentUnit, 0);
}

bool StationaryAI::deployEnds() {
    _timer += BattleTiming::kFrameTime;
    return _timer >= _timer2;
}

} // namespace ZOLBattle
