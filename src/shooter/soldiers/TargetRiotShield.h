// Behind his shield he fires a burst, steps aside, and always faces his victim.
#pragma once

#include "shooter/soldiers/TargetStrafer.h"

namespace ZOL {

enum class RiotShieldState : std::int32_t {
    None,
    Error,
    Idle,
    Patrol,
    Alert,
    SeekAttackPoint,
    Fire,
    Strafe,
    HitReact,
    Dead,
};
const QuenCore::EnumTable& enumOf(RiotShieldState);

class TargetRiotShield : public SoldierTarget<TargetStrafer, RiotShieldState> {
public:
    using SoldierTarget::SoldierTarget;

protected:
    bool prepareStep(SFix) override { return holdAttackPoint(false); }
    void enter(State newState) override;
    void step(SFix dt) override;

private:
    bool _attackNearest();
    void _gotoStrafe(bool reset);
    void stepSeekAttackPoint();
};

} // namespace ZOL
