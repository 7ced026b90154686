// Flying movement: straight to the goal, around other flyers only. The height is the unit's own business.
#pragma once

#include "battle/units/Mover.h"

namespace ZOLBattle {

// Steers with the goal, speed and mass that Mover holds. What only a walker can do is answered
// here with constants: it never jumps, takes no knock-back, ignores path hints and names no wall
// to break, so the common interface can be called without asking for the type.
class Flyer final : public Mover {
public:
    std::int32_t getTypeID() const override { return SeekModuleUtil::kTypeID_Flyer; }
    void init(BattleUnit& parent, bool initOutWorld) override;
    void update(BattleState& bstate) override;
    std::unique_ptr<SeekModule> clone(BattleUnit& parent) const override;
    void ejectCollision(BattleState& bstate) override;
    void initSoftAvoid(BattleState& bstate) override;

    void clearTarget(BattleState& bstate) override;
    bool seekTarget(BattleState& bstate, BattleUnit& target, bool genTargetOffset) override;
    bool seekTarget(BattleState& bstate, const FPVec3& targetPos) override;
    void enablePathHints(bool) override {}

    std::int32_t getJumpState() const override { return SeekModuleUtil::kJumpState_None; }
    bool isJumping() const override { return false; }
    Fix64 getJumpHeight() const override { return Fix64::Zero; }
    void deathJumpFall() override {}
    BattleUnit* getNextWallTarget(BattleUnitFactory&) override { return nullptr; }
    void enableKnockBack(bool) override {}
    bool setKnockBack(BattleState&, const KnockBack&) override { return false; }
    bool isKnockBack() const override { return false; }

    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Flyer* v, bool write);

private:
    // The parts differ in how long they have to last: impulse must outlive the frame, as Mover's
    // _impulse does, while push is used up in it.
    struct Avoidance {
        FPVec3 impulse; // for the next frame
        FPVec3 push;    // at once
    };
    bool findGoal(const BattleState& bstate, FPVec3& goal);
    void fly(FPVec3& cur, const FPVec3& goal, Fix64 maxStep);
    Avoidance _getSoftAvoidImpulse(BattleState& bstate, const FPVec3& curPos, Fix64 curMaxSpeedPerFrame) const;
    // Being const it can change no member, so what one unit contributes comes out through sum.
    bool _avoidUnit(const BattleUnit& u, const FPVec3& curPos, Avoidance& sum) const;
};

} // namespace ZOLBattle
