// The heavy gunner: his gun spins up, fires, spins down; then he steps aside and begins again.
#pragma once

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

class TargetMinigunner : public SoldierTarget<TargetStrafer, MinigunnerState> {
public:
    using SoldierTarget::SoldierTarget;

    void OnActionIconHit(SHGameComps::UIActionIcon& icon, const TargetHitResult& res) override;
    void OnActionIconGroupFinished(const Text& groupName, SHGameComps::UIActionIcon& lastHitIcon,
                                   const TargetHitResult& res) override;
    bool tryPerformActionIconHitReact(SHGameComps::UIActionIcon& icon, const TargetHitResult* hitRes) override;

protected:
    void onLostTarget(LostTargetReason reason) override;
    bool standsStill() const override { return false; }
    bool prepareStep(SFix dt) override;
    void leave(State) override { stopSound(); }
    void enter(State newState) override;
    void step(SFix dt) override;

private:
    bool _attackNearest();
    void _gotoStrafe(bool reset);
    void enterPrepareFire();
    void enterFiringComplete();
    void stopSound();
    void startSound(const TargetAttackDef& attack);
    void stepPrepareFire(SFix dt);

    SoundPlaybackNodePtr _attackSound;
};

} // namespace ZOL
