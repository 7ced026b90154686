// The marksman: he looks for his victim, who is warned, aims, and fires. Then he chooses a place again. Hits on his
// signs disturb him.
#pragma once

#include "shooter/soldiers/DisturbedSoldier.h"
#include "shooter/targets/PathFollower.h"

namespace ZOL {

enum class SniperState : std::int32_t {
    None,
    Error,
    Idle,
    Patrol,
    Alert,
    Flee,
    IdleNode,
    SeekAttackPoint,
    Search,
    PrepareFire,
    Fire,
    HitReact,
    Dead,
};
const QuenCore::EnumTable& enumOf(SniperState);

class TargetSniper : public DisturbedSoldier<PathFollower<SoldierTarget<TargetShooter, SniperState>>> {
public:
    using DisturbedSoldier::DisturbedSoldier;

    STimer* getAbilityTimer() override { return &_abilityTimer; }
    void gotoAlert() override { // whatever he is doing
        if (_enableAlertState) _setState(State::Alert);
    }
    void OnActionIconHit(SHGameComps::UIActionIcon& icon, const TargetHitResult& res) override;
    bool performPathAction(const SPathAction& action, std::int32_t& actionState, bool& breakLoop) override;

protected:
    bool prepareStep(SFix dt) override;
    void enter(State newState) override;
    void step(SFix dt) override;

private:
    bool _attackNearestRanged();
    void enterSearch();
    void stepAlert(SFix dt);
    void stepSeekAttackPoint();
    void stepPrepareFire(SFix dt);

    STimer _abilityTimer;
};

} // namespace ZOL
