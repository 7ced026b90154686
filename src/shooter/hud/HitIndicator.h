// From where the player was hit: a piece of a ring about the aim, for a moment.
#pragma once

#include "shooter/hud/UIPoolAsset.h"

namespace ZOL::SHGameComps {

class HitIndicator : public UIPoolAsset {
public:
    enum class Quadrant { TopRight, BottomRight, BottomLeft, TopLeft };
    static constexpr float kfDuration = 0.7f; // s

    void reset(Quadrant quadrantParam);
    void refresh() { _time = kfDuration; } // hit again
    Quadrant quadrant() const { return _quadrant; }
    bool update(float dt) override;

private:
    Quadrant _quadrant = Quadrant::TopRight;
    float _time = 0;
};

} // namespace ZOL::SHGameComps
