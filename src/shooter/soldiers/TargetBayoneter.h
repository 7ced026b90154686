// He wants to come close: from point to point on the way to his victim, ducking at each, and then he charges.
#pragma once

#include "shooter/soldiers/TargetShooter.h"

namespace ZOL {

enum class BayoneterState : std::int32_t {
    None,
    Error,
    Idle,
    Alert,
    SeekTarget,
    SeekAttackPoint,
    AtAttackPoint,
    MeleeAttack,
    HitReact,
    WaitForSlots,
    Dead,
};
const QuenCore::EnumTable& enumOf(BayoneterState);

class TargetBayoneter : public SoldierTarget<TargetShooter, BayoneterState> {
public:
    using SoldierTarget::SoldierTarget;

protected:
    void onLostTarget(LostTargetReason) override { _attackNearest(); }
    void onLostAttackPoint(LostAttackPointReason) override { _attackNearest(); }
    bool prepareStep(SFix) override { return holdAttackPoint(); }
    void enter(State newState) override;
    void step(SFix dt) override;

private:
    FindAttackPointF onTheWay() const;
    bool _attackNearest();
    bool _tryLeaveAttackPoint();
    void stepSeekTarget();
    void stepSeekAttackPoint();
};

} // namespace ZOL
