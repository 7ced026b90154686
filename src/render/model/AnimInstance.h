// One clip in the hands of a ModelAnimInstance: how much of it shows, where it stands, and what happens on the way.
#pragma once

#include "platform/engine/drawing/ClipAnimator.h"
#include "render/model/AnimDefs.h"

#include <string>
#include <vector>

namespace ZOL {

class AnimInstance {
public:
    explicit AnimInstance(engine::ClipState* state, std::shared_ptr<const AnimDef> def = {})
        : animState(state), animDef(std::move(def)) {}

    engine::ClipState* animState; // null: it plays nothing
    std::shared_ptr<const AnimDef> animDef;

    float currentWeight = 0, targetWeight = 0; // now, and where it fades to
    float speed = 0;
    float time = 0; // seconds since it was started; grows on beyond the clip's end

    float length() const { return animState ? animState->length() : 0; }
    bool isAdditive() const { return animState && animState->blend == engine::ClipState::Blend::Additive; }

    void fade(float delta);    // towards the target
    void advance(float delta); // the time, not below 0

    // Starts what lies from one time on and before the other; each round of a looping clip counts.
    void updateEvents(float lastTime, float newTime, IAnimEventHandler* handler, engine::SceneObject* transform) const;

    // Added by code, in the order of their times.
    void addAnimEvent(AnimEventRef event) { dynamicEventList.push_back(std::move(event)); }
    void clearDynamicEvents() { dynamicEventList.clear(); }
    void addSuffix(std::string suffix) { suffixes.push_back(std::move(suffix)); }

    std::string ToString() const;

private:
    void _triggerEvent(const AnimEvent& curEvent, IAnimEventHandler* handler, engine::SceneObject* transform) const;
    void playSound(const AnimEvent& event, engine::SceneObject* transform) const;

    std::vector<AnimEventRef> dynamicEventList;
    std::vector<std::string> suffixes; // of sounds that may have variants, the dearest first
};

} // namespace ZOL
