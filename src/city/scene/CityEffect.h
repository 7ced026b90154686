// On scenery that answers a tap: with a burst, a sound, and an animation that runs faster for a while.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Curve.h"
#include "platform/engine/Maths.h"
#include "platform/engine/drawing/ClipAnimator.h"

#include <string>

namespace ZOL {

class CityEffect : public engine::Component {
public:
    engine::Bounds bounds; // that can be tapped; empty: the mesh's
    std::string particleName, soundName;
    engine::Curve parentAnimSpeed; // by the seconds since the tap

    void visitFields(engine::Fields& fields) override;
    void onCreated() override;

    bool onTrigger(const engine::Vector3& position); // true: it wants updateActive every frame
    bool updateActive(float dt);                     // false: it is over

private:
    engine::Bounds getMeshOrStoredBounds() const;

    engine::Ref<engine::ClipAnimator> _animator;
    int _state = -1; // of the animator; -1: none
    float _parentAnimTime = 0;
};

} // namespace ZOL
