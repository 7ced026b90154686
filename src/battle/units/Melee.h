// Strikes its target directly: blows, bites, short-range fire.
#pragma once

#include "battle/units/Weapon.h"
#include "defs/UnitClass.h"

namespace ZOLBattle {

class Melee : public Weapon {
public:
    using Anim = UnitClass::Anim;

    std::int32_t getTypeID() const override { return AttackModuleUtil::kTypeID_Melee; }
    void init(BattleUnit& parent) override;
    void deinit(BattleState&) override {}
    void onDeath(BattleState&) override {}
    void onKnockBack(BattleState&) override {}
    bool update(BattleState& bstate, bool rangeCheck) override;
    std::unique_ptr<AttackModule> clone(BattleUnit& parent) const override;

    bool isCharged() const override { return _isCharged; }
    void setMainAtkDamage(Fix64 dmg, Fix64 initAtkDmg, bool isCharged) override;
    bool isInRange(BattleState& bstate, BattleUnit& u, bool checkExitRange, bool updateExitRange,
                   bool LOScheck) override;
    void clearTarget(BattleState& bstate, bool finishAttack) override;
    bool setTarget(BattleState& bstate, BattleUnit& target) override;
    bool setTargetPos(BattleState&, const FPVec3&) override { return false; }
    bool isFinishingAttack() const override { return _finishAttackTime > Fix64::Zero; }

    // Where effects on a struck unit are shown: a random point of its body as seen from the attacker. Draws from the
    // visual random source when `newRand`.
    static FPVec3 getNonDetVisualTargetPos(BattleState& bstate, const BattleUnit& tgt, const FPVec3& toAttacker,
                                           FPVec3& randVec3, bool newRand);
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Melee* v, bool write);

    std::int64_t _lastAttackFrame = -1;
    bool _firstAttackSetup = false; // it has turned to this target
    bool _chargeAttackAnim = false;
    bool _isCharged = false;
    Fix64 _mainInitAtkDmg;   // of the first blow
    Fix64 _finishAttackTime; // to play the animation to its end without a target
    Anim _finishAnim = Anim::Idle;
    std::int32_t _finishLoopNum = 0;

protected:
    struct Blow {
        const AttackDef& attack;
        std::size_t attackIdx;
        Fix64 dmg, friendlyDmg, healthRatio;
        bool crit;
    };

    // The damage and all effects of a blow.
    virtual void strike(BattleState& bstate, BattleUnit& target, const Blow& blow);
    // The damage and the muzzle's effect. Gives where the hit was.
    FPVec3 deliver(BattleState& bstate, BattleUnit& target, const Blow& blow);
    FPVec3 toAttacker(const BattleUnit& target) const; // from the target, along the ground
    void showImpact(BattleState& bstate, const BattleUnit& target, const FPVec3& pos, const FPVec3& toAttacker) const;
    void showCrit(BattleState& bstate, const Blow& blow, const FPVec3& hitPos) const;

private:
    struct Due {
        bool shot = false;
        bool reloading = false;
        std::int32_t attack = 0; // −1 before the first
        std::int32_t anim = 0, loopNum = 0;
    };
    bool attack(BattleState& bstate, BattleUnit& target);
    Due advance(Fix64 step);
    void animate(const BattleState& bstate, const Due& due);
    Blow nextBlow(BattleState& bstate, std::int32_t attack);
};

} // namespace ZOLBattle
