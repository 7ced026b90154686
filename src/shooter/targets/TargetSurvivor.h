// Somebody whom the player protects. When all are alert he runs for a way out, and is saved there. He cowers while one
// of the dead stands beside him, and a path may have him wait or repair something first.
#pragma once

#include "shooter/targets/PathFollower.h"
#include "shooter/targets/RestrainedTarget.h"

namespace ZOL {

enum class SurvivorState : std::int32_t {
    None,
    Error,
    Idle,
    Patrol,
    Restrained,
    RestrainedDelay,
    BreakRestrains,
    Alert,
    Flee,
    IdleNode,
    FixPropNode,
    Cower,
    CowerGetUp,
    Pinned,
    PinnedGetUp,
    HitReact,
    Dead,
};
const QuenCore::EnumTable& enumOf(SurvivorState);

class TargetSurvivor : public PathFollower<RestrainedTarget<SurvivorState>> {
public:
    using PathFollower::PathFollower;

    void onShootEvent(const ShootEvent& e) override;
    bool performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop) override;

protected:
    void enter(State newState) override;
    void leave(State oldState) override;
    bool prepareStep(SFix dt) override;
    void step(SFix dt) override;

private:
    void checkAttackers();
    void stepPinned(SFix dt);
    bool performProp(std::int32_t& actionState);

    BaseTarget* _pinTarget = nullptr; // who holds him down
    bool _needPinGetUp = false, _isPinningAttackPending = false;
};

} // namespace ZOL
