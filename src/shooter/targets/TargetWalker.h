// One of the dead: wanders, hears the player, comes for the nearest of the living and claws at him. While all places
// around the victim are taken it waits.
#pragma once

#include "shooter/targets/RestrainedTarget.h"

namespace ZOL {

enum class WalkerState : std::int32_t {
    None,
    Error,
    Idle,
    Patrol,
    PatrolFollow,
    Restrained,
    RestrainedDelay,
    BreakRestrains,
    Alert,
    SeekTarget,
    Attack,
    Flee,
    HitReact,
    Shove,
    WaitForSlots,
    Dead,
};
const QuenCore::EnumTable& enumOf(WalkerState);

class TargetWalker : public RestrainedTarget<WalkerState> {
public:
    using RestrainedTarget::RestrainedTarget;

    STimer* getAbilityTimer() override { return &_restrainDelayTimer; }
    void OnDeath(const TargetHitResult& hitResult) override;
    bool canShove() const override { return ActiveTarget::canShove() && state != State::Shove; }
    void onGotoShove() override { _setState(State::Shove); }

protected:
    void enter(State newState) override;
    void leave(State oldState) override;
    void step(SFix dt) override;
    void onFirstHit(const TargetHitResult& hitResult) override;
    std::string restrainPool(const std::string& pool) const override {
        return isRestrainedResting ? pool + "Resting" : pool;
    }

private:
    bool _attackNearest();
    void spawnAlertIcon();
    void playNow(std::string_view pool, const SRange& pause, SFix dt);
    void stepIdle();
    void stepAlert(SFix dt);
    void stepSeekTarget(SFix dt);

    SFix _sfxDelay; // until it is heard again
    SoundPlaybackNodePtr _loopingSeekSfx;
};

} // namespace ZOL
