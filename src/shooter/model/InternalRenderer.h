// A part inside a target that shows for a few seconds when the player's ability finds it: it glows, pulses and fades.
#pragma once

#include "core/SFix.h"
#include "platform/engine/drawing/Renderer.h"

namespace ZOL {

class InternalRenderer {
public:
    explicit InternalRenderer(engine::Renderer* r) { SetRenderer(r); }
    void SetRenderer(engine::Renderer* r);

    void Reveal(float intensity); // again: the brighter one counts
    void Hide();
    void Update(SFix dt);

    engine::Ref<engine::Renderer> renderer;

private:
    engine::MaterialPtr mat;
    SFix fadeTimer, glowTimer; // until it is gone, and since it came
    float multVal = 0;
};

} // namespace ZOL
