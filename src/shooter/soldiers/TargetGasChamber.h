// Walks his path to its end and does there what it says; then he turns on the player. Hits on his signs disturb him.
#pragma once

#include "shooter/soldiers/DisturbedSoldier.h"
#include "shooter/targets/PathFollower.h"

namespace ZOL {

enum class GasChamberState : std::int32_t {
    None,
    Error,
    Idle,
    Alert,
    SeekPathEnd,
    SeekAttackPoint,
    IdleNode,
    PrepareAttack,
    Attack,
    HitReact,
    Dead,
};
const QuenCore::EnumTable& enumOf(GasChamberState);

class TargetGasChamber : public DisturbedSoldier<PathFollower<SoldierTarget<TargetShooter, GasChamberState>>> {
public:
    using DisturbedSoldier::DisturbedSoldier;

    void gotoAlert() override { // whatever he is doing
        if (_enableAlertState) _setState(State::Alert);
    }
    void OnActionIconHit(SHGameComps::UIActionIcon& icon, const TargetHitResult& res) override;
    bool performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop) override;
    void onFinishPathActions(ActivePathActionInfo& pathInfo) override;

protected:
    // Which state follows, he decides by himself.
    bool trySeekAttackPoint(const BaseTarget* target, const FindAttackPointF& filter, bool allowOccupied) override {
        return TargetShooter::trySeekAttackPoint(target, filter, allowOccupied);
    }
    bool prepareStep(SFix dt) override;
    void enter(State newState) override;
    void step(SFix dt) override;

private:
    bool _performAttackPointNode(BaseTarget* nextTarget);
    void _enterPhase2();
    void enterPrepareAttack();
    void stepAlert(SFix dt);
    void stepSeekPathEnd();
    void stepSeekAttackPoint();

    bool _isFirstPhaseComplete = false;
};

} // namespace ZOL
