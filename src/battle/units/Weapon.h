// What all attack modules have in common: a target, shots with their delays, salvos, ammunition and the range test.
#pragma once

#include "battle/units/AttackModule.h"

namespace ZOLBattle {

class Weapon : public AttackModule {
public:
    void init(BattleUnit& parent) override;
    std::int32_t getCurTargetID() const override { return _targetID; }
    bool isAttackingTarget() const override { return _attackingTarget; }
    std::int32_t getAmmo() const override { return _ammo; }
    Fix64 getAmmoRecharge(std::int32_t& ammo) const override;
    Fix64 dbgCalcCurAtkDelay(Fix64& maxDelay) const override;

    BattleUnit* _parentUnit = nullptr;
    std::int32_t _targetID = -1;
    std::int32_t _lastTargetID = -1; // outlives the target: the same one again goes on with the delays it had
    Fix64 _maxAtkDelay{1};           // all of the running delay,
    Fix64 _attackDelay;              // and what is left of it
    bool _attackingTarget = false;
    std::int32_t _attackNum = -1;
    bool _firstAttack = false; // on this target, still to come
    bool _hasSalvo = false;
    Fix64 _salvoDelay;            // to the next shot of the salvo
    std::int32_t _salvoCount = 0; // shots left in it
    LOSResultCache _LOScache;
    std::int32_t _ammo = 0; // −1: unlimited
    Fix64 _ammoRecharge;    // seconds, while empty
    Fix64 _mainAtkDmg;

protected:
    Fix64 frameStep() const; // seconds that pass for this unit's attacks
    // Whether there is nothing to shoot with in this frame.
    bool isRecharging();
    bool reaches(BattleState& bstate, const BattleUnit* u, const FPVec3& targetPos, Fix64 targetRadius,
                 bool checkHeight, bool checkExitRange, bool updateExitRange, bool LOScheck);
    void restartCycle(); // for another target

    // After `_attackDelay` has been lowered: whether a shot is due. `spent` tells that the salvo is over.
    bool salvoShotDue(Fix64 step, bool& spent);
    bool singleShotDue();
    std::int32_t shotsOfSalvo() const;
    void useAmmo();
};

} // namespace ZOLBattle
