// Unarmed: he runs from cover to cover to the way out, and catches his breath at each.
#pragma once

#include "shooter/soldiers/TargetShooter.h"

namespace ZOL {

enum class WorkerState : std::int32_t {
    None,
    Error,
    Idle,
    Alert,
    Flee,
    SeekFleeCoverPoint,
    AtCoverPoint,
    HitReact,
    Dead,
};
const QuenCore::EnumTable& enumOf(WorkerState);

class TargetWorker : public SoldierTarget<TargetShooter, WorkerState, WorkerState::SeekFleeCoverPoint> {
public:
    using SoldierTarget::SoldierTarget;

protected:
    void onLostAttackPoint(LostAttackPointReason) override { _setState(State::AtCoverPoint); }
    void enter(State newState) override;
    void step(SFix dt) override;

private:
    bool _filterFleeCoverPoints(const AttackPoint& point) const;
};

} // namespace ZOL
