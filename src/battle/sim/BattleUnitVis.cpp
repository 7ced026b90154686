/*
 * Keeps a unit's current animation beside the one saved at the start of the frame: preUpdate()
 * must run first, since setAnim() and setPrevAnim() go back to what it saved.
 */
#include "battle/sim/BattleUnitVis.h"

namespace ZOLBattle {

void BattleUnitVis::preUpdate() {
    _visFrameFlags = 0;
    // Runs on below 0, which still means no flash.
    _visDamaged--;
    _prevAnim = _anim;
    _prevAnimStartFrame = _animStartFrame;
    _prevAnimLoop = _animLoopNum;
}

void BattleUnitVis::setAnim(Anim a, std::int64_t curBattleFrame, std::int32_t loopNum) {
    _anim = a;
    // Compared with the start of the frame, not with the last call: A, then B, then A within one
    // frame keeps A's old start.
    _animStartFrame = a == _prevAnim ? _prevAnimStartFrame : curBattleFrame;
    _animLoopNum = loopNum;
}

void BattleUnitVis::setPrevAnim() {
    _anim = _prevAnim;
    _animStartFrame = _prevAnimStartFrame;
    _animLoopNum = _prevAnimLoop;
}

void BattleUnitVis::debugFastProjAttack(const FPVec3& pos) {
    _visFrameFlags |= kVisFrameFlag_FastProjectileAttack;
    _visProjTarget = pos;
}

} // namespace ZOLBattle
