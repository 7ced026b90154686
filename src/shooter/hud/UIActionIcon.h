// A sign over a bone of a target that the player can shoot.
#pragma once

#include "shooter/defs/ActionIconDef.h"
#include "shooter/hud/UIPoolAsset.h"

namespace ZOL {
class Target;
}

namespace ZOL::SHGameComps {

class ActionIconGroup;

class UIActionIcon : public UIPoolAsset {
public:
    void reset(ActionIconGroup& p_actionGroup, Target& p_target, ActionIconRef p_def, float p_spawnDelay);
    bool isShown() const { return _delayTimer <= 0; } // it has come, and can be hit
    float getRadius() const { return 0.7f; }          // m
    engine::Vector3 worldPos() const;
    bool isWorldPosOverlapping(const engine::Vector3& worldPos) const;
    bool update(float dt) override;

    ActionIconRef def;

private:
    ActionIconGroup* _parentGroup = nullptr;
    Target* _target = nullptr;
    float _delayTimer = 0, _durationTimer = 0; // s until it comes, and since
};

} // namespace ZOL::SHGameComps
