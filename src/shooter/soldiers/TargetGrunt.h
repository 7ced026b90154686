// The common rifleman: once alert he takes an attack point, shoots, ducks, and goes on to the next. When all are called
// back he leaves by a way out.
#pragma once

#include "shooter/soldiers/TargetShooter.h"
#include "shooter/targets/PathFollower.h"

namespace ZOL {

// step does nothing in None, Error and Dead, so a way out of them has to come from elsewhere.
enum class GruntState : std::int32_t {
    None,
    Error,
    Idle,
    Patrol,
    Alert,
    SeekAttackPoint,
    WaitForAttackPoint,
    WaitForTarget,
    Fire,
    Crouch,
    Flee,
    Shove,
    HitReact,
    Dead,
};
const QuenCore::EnumTable& enumOf(GruntState);

class TargetGrunt : public PathFollower<SoldierTarget<TargetShooter, GruntState>> {
public:
    using PathFollower::PathFollower;
    void init(std::uint16_t givenID, const ObjectRef& rules, const FixedVector3& pos, const engine::Vector3& rot,
              ShooterID forcedId) override;

    STimer* getAbilityTimer() override { return &_abilityTimer; }
    void onShootEvent(const ShootEvent& e) override;
    // TargetShooter::defaultAPFilter asks this and, given a flee waypoint, then admits only points
    // on the way there.
    bool isRetreating() const override { return retreatInfo.isRetreating; }
    // A shove under way must end before another may start.
    bool canShove() const override { return PathFollower::canShove() && state != State::Shove; }
    void onGotoShove() override { _setState(State::Shove); }
    bool performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop) override;

    // Filled by init; onShootEvent sets its delay and prepareStep runs it down.
    RetreatInfo retreatInfo;

protected:
    using Target::throwError;
    // This name would hide the base forms that take a message; the using line above keeps them
    // callable.
    void throwError() override { _setState(State::Error); }
    void onLostTarget(LostTargetReason reason) override;
    void onLostAttackPoint(LostAttackPointReason reason) override;
    bool prepareStep(SFix dt) override;
    void enter(State newState) override;
    void leave(State oldState) override;
    void step(SFix dt) override;

private:
    bool _attackNearestRanged();
    bool _performAttackPointNode(const SPathAction& action, BaseTarget* nextTarget);
    bool _tryVisitAttackPoint();
    void _gotoShootingTarget();
    bool _tryLeaveAttackPoint();
    void stepAlert(SFix dt);
    void stepSeekAttackPoint();
    void stepFire(SFix dt);
    void stepFlee();

    // Set up by initAbility on entering Fire and advanced in stepFire.
    STimer _abilityTimer;
    // prepareStep replaces this when the retreat begins. While it is false, a crouch that ends
    // without his leaving is followed by another.
    bool _enableFiring = true;
};

} // namespace ZOL
