/*
 * Keeps an icon over a target's bone: hidden through its spawn delay, then darkening and turning
 * until its time runs out. update() returns false on every path, so the pool takes the icon back
 * only through free(). reset() must come first, since update() and worldPos() use the target and
 * the definition without a check.
 */
#include "shooter/hud/UIActionIcon.h"

#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/Target.h"

namespace ZOL::SHGameComps {

void UIActionIcon::reset(ActionIconGroup& p_actionGroup, Target& p_target, ActionIconRef p_def, float p_spawnDelay) {
    _parentGroup = &p_actionGroup;
    _target = &p_target;
    def = std::move(p_def);
    _delayTimer = p_spawnDelay;
    _durationTimer = 0;
    root->setVisible(false);
    root->setColorTransform({});
}

engine::Vector3 UIActionIcon::worldPos() const {
    const engine::SceneObject* bone = _target->getBone(def->attachedBone.view());
    // A bone that the target lacks gives the target's own position.
    return bone ? bone->position() : _target->position();
}

bool UIActionIcon::isWorldPosOverlapping(const engine::Vector3& place) const {
    return engine::distance(place, worldPos()) < getRadius();
}

// It darkens until its time is over, and turns all the while.
bool UIActionIcon::update(float dt) {
    clip->setScale(def->iconScale, def->iconScale);
    _delayTimer -= dt;
    if (!isShown()) {
        root->setVisible(false);
        return false;
    }
    if (def->spawnDuration > 0) {
        // The light falls evenly: 0.5 s into a spawnDuration of 2 it is 1 - 0.25 = 0.75.
        const float light = 1 - engine::clamp01(_durationTimer / def->spawnDuration);
        movie::ColorTransform tint;
        tint.multiply = {light, light, light, 1};
        root->setColorTransform(tint);
        _durationTimer += dt;
        if (_durationTimer >= def->spawnDuration) { // the group gives it back: another one could have it by then
            _parentGroup->timeoutIcon(*this);
            root->setVisible(false);
            return false;
        }
    }
    placeOver(worldPos());
    clip->setRotation(clip->rotation() + 1);
    return false;
}

} // namespace ZOL::SHGameComps
