// An arrow at the edge of the view that points to somebody who isn't in it. The screen says in each frame who is still
// to be shown.
#pragma once

#include "shooter/hud/UIPoolAsset.h"

#include <span>

namespace ZOL {
class BaseTarget;
}

namespace ZOL::SHGameComps {

class LocatorIndicators : public UIPoolAsset {
public:
    static constexpr float kfRateOfAlphaChange = 0.25f; // a second

    void reset(BaseTarget* baseTargetParam, movie::Point anchor);
    BaseTarget* baseTarget() const { return _baseTarget; }
    void setStillAlive(bool stillAlive) { _stillAlive = stillAlive; }
    // When somebody points there already: a crowd would be a heap of arrows.
    void giveWayTo(std::span<LocatorIndicators* const> others);
    bool update(float dt) override;

private:
    float pointAtTarget(); // gives how clearly it is to be seen

    bool _stillAlive = false, _isNeeded = false, _givesWay = false;
    BaseTarget* _baseTarget = nullptr;
};

class EnemyIndicator : public LocatorIndicators {};
class FriendlyIndicator : public LocatorIndicators {};

} // namespace ZOL::SHGameComps
