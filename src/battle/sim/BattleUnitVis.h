// What the simulation tells the battle view about a unit. Nothing in the battle depends on it, except that the unit's
// AI reads back the animations that it set.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "defs/UnitClass.h"

namespace ZOLBattle {

class BattleUnitVis {
public:
    using Anim = UnitClass::Anim;

    static constexpr std::uint8_t kVisFrameFlag_FastProjectileAttack = 1;
    static constexpr std::uint8_t kVisUnitFlag_PersistFX = 1;
    static constexpr std::int32_t kDamagedFrames = 5;

    void preUpdate(); // at the start of the unit's frame
    void onDamaged() { _visDamaged = kDamagedFrames; }

    // The animation that was playing at the start of the frame goes on instead of starting anew.
    void setAnim(Anim a, std::int64_t curBattleFrame, std::int32_t loopNum);
    void setPrevAnim();
    Anim anim() const { return _anim; }
    std::int64_t animStartFrame() const { return _animStartFrame; }
    std::int32_t animLoopNum() const { return _animLoopNum; }
    Anim prevAnim() const { return _prevAnim; }

    float getEstJumpAirTime() const { return _estJumpAirTime; }
    void setEstJumpAirTime(float t) { _estJumpAirTime = t; }
    void adjustEstJumpTime(float t) { _estJumpAirTime -= t; }
    void debugFastProjAttack(const FPVec3& pos);

    std::uint8_t _visUnitFlags = 0;
    std::uint8_t _visFrameFlags = 0; // of this frame
    FPVec3 _visProjTarget;           // of the fast projectile attack
    std::int32_t _visDamaged = 0;    // above 0: the unit flashes from a hit
    // At the start of the frame, and now.
    Anim _prevAnim = Anim::Idle;
    std::int64_t _prevAnimStartFrame = 0;
    std::int32_t _prevAnimLoop = 0;
    Anim _anim = Anim::Idle;
    std::int64_t _animStartFrame = 0;
    std::int32_t _animLoopNum = 0;
    float _estJumpAirTime = 0; // seconds
    bool _noModel = false;
};

} // namespace ZOLBattle
