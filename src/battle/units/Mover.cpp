/*
 * Works out how far a mover gets in a frame and where it heads: the target's position plus an
 * offset toward its own side, held within the field.
 */
#include "battle/units/Mover.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "defs/BattleTiming.h"

namespace ZOLBattle {

Fix64 Mover::maxStep() const { return _parentUnit->calcModMoveSpd(_baseSpeed) * BattleTiming::kFrameTime; }

FPVec3 Mover::newTargetOffset(BattleState& bstate, const FPVec3& own, const BattleUnit& target) {
    FPVec3 d(own.x - target._pos.x, own.y, own.z - target._pos.z);
    const FPVec3 side(Fix64::Zero - d.z, Fix64::Zero, d.x);
    // A draw from 0 to 1 becomes −1 to 1, a swing of up to 45° either way: (2, 0, 0) with a turn
    // of 1 becomes (2, 0, 2).
    const Fix64 turn = (bstate._random.nextFPFloat() - Fix64::Half) * Fix64::Two;
    d.MulAdd2D(side, turn);
    d.Normalize();
    d.Mul(target._unitClass->radius * Fix64::Half);
    return d;
}

FPVec3 Mover::goalAt(const BattleState& bstate, const BattleUnit& target) const {
    FPVec3 goal = target._pos;
    goal.Add2D(_targetOffset);
    clampToField(bstate, goal);
    return goal;
}

void Mover::clampToField(const BattleState& bstate, FPVec3& pos) {
    pos.x = Fix64::Clamp(pos.x, Fix64::Zero, bstate._fpGridSizeX);
    pos.z = Fix64::Clamp(pos.z, Fix64::Zero, bstate._fpGridSizeY);
}

} // namespace ZOLBattle
