// A sign over a target's head: it has seen the player, gathers strength, can still be saved. A stopwatch has its own
// place on the screen.
#pragma once

#include "shooter/hud/UIPoolAsset.h"
#include "shooter/targets/AlertIconInfo.h"

namespace ZOL {
class Target;
}

namespace ZOL::SHGameComps {

class TargetHealthBar;

class AlertIcon : public UIPoolAsset {
public:
    using OnTimerProgressF = std::function<STimer*()>;

    // Without a duration it stays until the timer is over, or the target.
    void resetDefault(AlertIconType type, float duration, Target* target);
    void resetAbilityFill(AlertIconType type, float duration, Target* target, OnTimerProgressF onTimerProgress);
    void resetSurvivorStopwatch(AlertIconType type, float duration, Target* target, OnTimerProgressF onTimerProgress);
    void setName(int p_numSpawned);
    void finish(bool instant);
    bool update(float dt) override;
    void giveWayTo(const TargetHealthBar& bar) const; // goes above what it would cover

private:
    void place();
    void showProgress();

    AlertIconType _type = AlertIconType::ExclamationMark;
    Target* _curTarget = nullptr;
    float _curTime = 0, _duration = 0;
    Clip _fillMC;
    bool _hasDuration = false, _startedTransitionOut = false, _started = false;
    OnTimerProgressF _onTimerProgress;
};

} // namespace ZOL::SHGameComps
