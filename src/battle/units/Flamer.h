// Sprays a flame over an area at intervals, at a unit or at a place.
#pragma once

#include "battle/units/Weapon.h"

namespace ZOLBattle {

// Delays, salvos, ammunition and the range test are inherited; added here are a place as target
// and the visible flame.
class Flamer final : public Weapon {
public:
    std::int32_t getTypeID() const override { return AttackModuleUtil::kTypeID_Flamer; }
    // The element stays between strikes and changes of target, so it has to be removed here and on
    // death.
    void deinit(BattleState& bstate) override { _clearFlameVisEffect(bstate); }
    void onDeath(BattleState& bstate) override { _clearFlameVisEffect(bstate); }
    // Being knocked back leaves target and delay untouched.
    void onKnockBack(BattleState&) override {}
    bool update(BattleState& bstate, bool rangeCheck) override;
    std::unique_ptr<AttackModule> clone(BattleUnit& parent) const override;

    bool isCharged() const override { return false; }
    // Only the main damage can be changed; strike takes initial and friendly damage from the unit
    // class.
    void setMainAtkDamage(Fix64 dmg, Fix64, bool) override { _mainAtkDmg = dmg; }
    bool isInRange(BattleState& bstate, BattleUnit& u, bool checkExitRange, bool updateExitRange,
                   bool LOScheck) override;
    void clearTarget(BattleState& bstate, bool finishAttack) override;
    bool setTarget(BattleState& bstate, BattleUnit& target) override;
    bool setTargetPos(BattleState& bstate, const FPVec3& pos) override;
    // An attack stops at once, which is why clearTarget ignores its finishAttack.
    bool isFinishingAttack() const override { return false; }

    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Flamer* v, bool write);

    bool _useAttackPos = false; // the target is a place
    // Holds a meaning only while _useAttackPos is set.
    FPVec3 _attackPos;
    std::int32_t _flameEffectID = 0; // below 1: none

private:
    // Made anew by aim in each attacking frame and used for both damage and effect, so the two
    // point the same way.
    struct Flame {
        FPVec3 dir;
        Fix64 len, radius;
    };
    bool isPlaceInRange(BattleState& bstate);
    bool attack(BattleState& bstate, BattleUnit* target);
    Flame aim(BattleUnit* target);
    void strike(BattleState& bstate, BattleUnit* target, const Flame& flame);

    void _updateFlameVisEffect(BattleState& bstate, const Flame& flame);
    void _disableFlameVisEffect(BattleState& bstate);
    void _clearFlameVisEffect(BattleState& bstate);
};

} // namespace ZOLBattle
