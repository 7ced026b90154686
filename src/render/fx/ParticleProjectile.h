// Flies its object from one place to another, straight or in an arc, and on from there where more places are given.
// It is part of an effect's template; callers put the ends where they belong and call setTransformToStart.
#pragma once

#include "platform/engine/Curve.h"
#include "render/fx/ParticleObject.h"

namespace ZOL {

class ParticleProjectile : public engine::Component {
public:
    enum class State { SINGLE_TARGET, MULTI_TARGET };

    engine::Ref<engine::SceneObject> source, target;       // read every frame: both may move
    engine::Ref<engine::SceneObject> hideAtEnd, showAtEnd; // what flies; what is left where it has hit
    float speed = 0;                                       // units a second
    float maxLifetime = 0;                                 // seconds that one leg may take
    engine::Curve height;                                  // of the arc, over the share of the way
    engine::Curve heightScale;                             // its factor, over the distance
    bool disableOnImpact = false;
    bool playEffectOnRicochet = true;
    engine::Ref<ParticleDestination> particleDestination; // none: the nearest one

    State state() const { return _state; }
    void setTransformToStart();

    void visitFields(engine::Fields& fields) override;
    void onEnabled() override { initDirty = true; }
    void onDisabled() override;
    void onStarted() override;
    void onFrame() override;

private:
    // Shares of the current leg at the beginning and the end of the frame.
    struct Step {
        float from = 0, to = 0;
        engine::Vector3 place; // at its end

        bool starts() const { return from == 0 && to > 0; }
        bool arrives() const { return from < 1 && to >= 1; }
    };

    void startFlight();
    bool fly(Step& step); // false: it doesn't move
    void finishSingle(const Step& step);
    void finishLeg(const Step& step);
    void showEnds(bool hasHit);

    State _state = State::SINGLE_TARGET;
    std::vector<engine::Vector3> targetPositions;
    size_t currentTargetIdx = 0;
    float time = 0; // seconds on the current leg
    bool initDirty = false;
};

} // namespace ZOL
