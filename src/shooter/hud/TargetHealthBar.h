// How healthy a target is, over it: while the player marks it, and for a while after a hit.
#pragma once

#include "core/SFix.h"
#include "platform/movie/TextField.h"
#include "shooter/hud/UIPoolAsset.h"

namespace ZOL {
class Target;
}

namespace ZOL::SHGameComps {

class TargetHealthBar : public UIPoolAsset {
public:
    virtual void reset(Target* p_target);
    bool update(float dt) override;
    bool isShown() const { return _displayAlpha > 0 && root->visible(); }

    float width() const { return _displayLevel ? 176 : 136; }
    float height() const { return _displayLevel ? 50 : 26; } // of a row that holds it
    movie::Point place;                                      // above the target's head
    float lift = 0, shownLift = 0;                           // over that: see BarRows.h

    Target* target = nullptr;
    bool inverseProgress = false; // it fills with what has been taken
    engine::Vector3 posOffset;

protected:
    bool _displayLevel = false, _displayHealth = false;

private:
    void showWhenNeeded(float dt);
    void draw();

    SFix _lastHealth;
    float _showInfoTimer = 0; // s; below 0: for ever
    float _displayAlpha = 0;
    Clip _levelGroup, _rank, _healthFill, _healthBack;
};

// How far a thing is mended, or taken apart.
class FixPropIcon : public TargetHealthBar {
public:
    void reset(Target* p_target) override;
};

} // namespace ZOL::SHGameComps
