#include "battle/view/BattleVisDebug2D.h"

#include "battle/sim/BattleSim.h"

namespace ZOL {

void BattleVisDebug2D::reset() { _selected = {}; }

void BattleVisDebug2D::destroy() {
    resetBlockTerrainModels();
    reset();
}

void BattleVisDebug2D::update(ZOLBattle::BattleSim&) {}

void BattleVisDebug2D::render(ZOLBattle::BattleSim&) {}

void BattleVisDebug2D::setSetupDeployAreaID(int atkAreaID, int opAreaID) {
    _setupDeployAtkAreaID = atkAreaID;
    _setupDeployOpAreaID = opAreaID;
}

// Whoever places a card sees where the other side may deploy.
void BattleVisDebug2D::showDeployZone(bool show, bool isAttacker) {
    (isAttacker ? _showDeployZoneOp : _showDeployZoneAtk) = show;
}

} // namespace ZOL
