// A band of light between two places that always faces the camera. It is part of an effect's template and draws itself
// as a decal, anew in each frame.
#pragma once

#include "platform/engine/Curve.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Material.h"

namespace ZOL {

class ParticleBeam : public engine::Component {
public:
    engine::MaterialPtr material;
    engine::Ref<engine::SceneObject> source, target;
    float lifetime = 0;    // seconds that the curves run
    engine::Curve width;   // half of it; none: 0.5
    engine::Curve opacity; // none: 1

    void Activate() { time = 0; }

    void visitFields(engine::Fields& fields) override;
    void onDisabled() override { time = 0; }
    void onFrame() override;

private:
    void draw() const;

    float time = 0;
};

} // namespace ZOL
