// A sign over a bone of a target that the player can shoot.
#pragma once

#include "shooter/defs/ActionIconDef.h"
#include "shooter/targets/Target.h"

namespace ZOL::SHGameComps {

class UIActionIcon {
public:
    void reset(ActionIconGroup& p_actionGroup, Target& p_target, ActionIconRef p_def, float p_spawnDelay) {
        _parentGroup = &p_actionGroup;
        _target = &p_target;
        def = std::move(p_def);
        _delayTimer = p_spawnDelay;
    }
    void free() { isFree = true; }
    bool isShown() const { return _delayTimer <= 0; }
    float getRadius() const { return 0.7f; }
    bool isWorldPosOverlapping(const engine::Vector3& worldPos) const {
        const engine::SceneObject* bone = _target->getBone(def->attachedBone);
        return engine::distance(worldPos, bone ? bone->position() : _target->position()) < getRadius();
    }

    ActionIconRef def;
    bool active = true, isFree = false;

private:
    ActionIconGroup* _parentGroup = nullptr;
    Target* _target = nullptr;
    float _delayTimer = 0;
};

} // namespace ZOL::SHGameComps
