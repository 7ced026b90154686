// What ground units and flyers have in common: a goal, which is a unit or a point, and how they get along with others.
#pragma once

#include "battle/units/SeekModule.h"

namespace ZOLBattle {

class Mover : public SeekModule {
public:
    void deinit() override {}
    void onDeath() override {}
    void setMass(Fix64 m) override { _mass = m; }
    void setUpdateFlags(BattleState&, bool allowUpdate, bool allowSeek) override {
        _allowUpdate = allowUpdate;
        _allowSeek = allowSeek;
    }
    FPVec3 getTargetOffset() const override { return _targetOffset; }
    void setTargetOffset(const FPVec3& offset) override { _targetOffset = offset; }
    bool wasPushed() const override { return _pushed; }
    void onPushed() override { _pushed = true; }
    void setMaxSpeed(Fix64 spd) override { _baseSpeed = spd; }
    Fix64 getSpeed() const override { return _spd; }

    BattleUnit* _parentUnit = nullptr;
    bool _isRanged = false;
    FPVec3 _targetPos;
    FPVec3 _targetOffset; // from the target unit, on the ground
    bool _hasTargetPos = false;
    std::int32_t _targetID = -1; // below 1: no unit
    Fix64 _baseSpeed;            // cells a second, before modifiers
    bool _pushed = false;
    bool _allowSeek = false, _allowUpdate = false;
    FPVec3 _impulse; // away from what lies ahead; acts in the next frame
    Fix64 _spd;
    Fix64 _mass{1};

protected:
    // Below this two units meet head-on.
    static constexpr Fix64 kDPThresh{-0.98f};
    static constexpr Fix64 softAvoidRadius{1}; // beyond touching

    // The furthest way in this frame.
    Fix64 maxStep() const;
    // A point around the target on this unit's side, turned a little; draws one number. `own` counts with its height.
    static FPVec3 newTargetOffset(BattleState& bstate, const FPVec3& own, const BattleUnit& target);
    FPVec3 goalAt(const BattleState& bstate, const BattleUnit& target) const; // on the field
    static void clampToField(const BattleState& bstate, FPVec3& pos);
    // How much of a push this unit takes from the other one.
    Fix64 massRatio(Fix64 otherMass) const { return otherMass >= _mass ? Fix64::One : otherMass / _mass; }
    // Adds the way around something that lies in direction -d, for a unit that moves along velDir. `dot` is that of the
    // two, below 0.
    static void addSideStep(FPVec3& impulse, const FPVec3& d, const FPVec3& velDir, Fix64 dot, Fix64 weight) {
        const Fix64 length = -dot * weight;
        if (dot < kDPThresh)
            impulse.MulAdd({velDir.z, Fix64::Zero, Fix64::Zero - velDir.x}, length);
        else
            impulse.MulAdd({d.x + velDir.x, d.y + velDir.y, d.z + velDir.z}, length);
    }
};

} // namespace ZOLBattle
