// The heavy gunner: his gun spins up, fires, spins down; then he steps aside and begins again.
#pragma once

#include "shooter/soldiers/DisturbedSoldier.h"
#include "shooter/soldiers/TargetStrafer.h"

namespace ZOL {

enum class MinigunnerState : std::int32_t {
    None,
    Error,
    Idle,
    Patrol,
    Alert,
    SeekAttackPoint,
    PrepareFire,
    Strafe,
    FireStationary,
    FiringComplete,
    HitReact,
    Dead,
};
const QuenCore::EnumTable& enumOf(MinigunnerState);

class TargetMinigunner : public DisturbedSoldier<SoldierTarget<TargetStrafer, MinigunnerState>> {
public:
    using DisturbedSoldier::DisturbedSoldier;

    void OnActionIconHit(SHGameComps::UIActionIcon& icon, const TargetHitResult& res) override;

protected:
    void onLostTarget(LostTargetReason reason) override;
    // The same choice as at the end of FiringComplete.
    State stateAfterwards() const override { return strafeOrFire(); }
    // Passing false skips setImmovable, so he can strafe while he holds the point.
    bool prepareStep(SFix) override { return holdAttackPoint(false); }
    // A sound ends with the state that started it; a state that needs one starts its own.
    void leave(State) override { stopSound(); }
    void enter(State newState) override;
    void step(SFix dt) override;

private:
    bool _attackNearest();
    // Without a target, or when canStrafe refuses, he goes straight back to PrepareFire.
    State strafeOrFire() const { return _curTarget && canStrafe(*_curTarget) ? State::Strafe : State::PrepareFire; }
    void enterPrepareFire();
    void enterFiringComplete();
    void stopSound();
    void startSound(const TargetAttackDef& attack);
    void stepPrepareFire(SFix dt);

    // Emptied by stopSound, which startSound calls before it puts in a new one.
    SoundPlaybackNodePtr _attackSound;
};

} // namespace ZOL
