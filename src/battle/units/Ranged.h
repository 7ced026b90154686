// Shoots: attacks as Melee does, but by projectiles, or with tracers that follow the target for a while.
#pragma once

#include "battle/units/Melee.h"

#include <array>

namespace ZOLBattle {

class ParticleElem;

class Ranged final : public Melee {
public:
    std::int32_t getTypeID() const override { return AttackModuleUtil::kTypeID_Ranged; }
    void deinit(BattleState& bstate) override { _stopTracerFX(bstate, false); }
    void onDeath(BattleState& bstate) override { _stopTracerFX(bstate, false); }
    void onKnockBack(BattleState& bstate) override { _stopTracerFX(bstate, false); }
    bool update(BattleState& bstate, bool rangeCheck) override;
    std::unique_ptr<AttackModule> clone(BattleUnit& parent) const override;

    bool isInRange(BattleState& bstate, BattleUnit& u, bool checkExitRange, bool updateExitRange,
                   bool LOScheck) override;
    void clearTarget(BattleState& bstate, bool finishAttack) override;
    bool setTarget(BattleState& bstate, BattleUnit& target) override;

private:
    void strike(BattleState& bstate, BattleUnit& target, const Blow& blow) override;
    void launch(BattleState& bstate, const BattleUnit& target, const Blow& blow) const;
    // Gives the direction of the last tracer.
    FPVec3 showTracers(BattleState& bstate, const BattleUnit& target, const AttackDef& attack);
    void _updateTracerFX(BattleState& bstate);
    void _stopTracerFX(BattleState& bstate, bool forceKill);
    void aim(ParticleElem& effect, const FPVec3& dir) const;

    // Effects of the last shot. Nothing in the battle depends on them.
    std::array<std::int32_t, UnitClass::kMaxTracerCount> _fxTracerID{}; // 0: none
    std::int32_t _fxTracerTgtID = 0;                                    // on the target
    std::int32_t _fxTargetUnitID = 0;                                   // whom they follow
    FPVec3 _fxTracerRand;                                               // where on the target they end
    FPVec3 _fxTracerTargetPosCache, _fxTracerTargetLastPos;
};

} // namespace ZOLBattle
