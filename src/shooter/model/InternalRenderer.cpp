#include "shooter/model/InternalRenderer.h"

#include <cmath>

namespace ZOL {

namespace {

constexpr SFix kShownTime(5.5f), kFadeTime(1.5f), kPulseTime(3.0f);
constexpr float kPulse = 0.15f;

} // namespace

void InternalRenderer::SetRenderer(engine::Renderer* r) {
    renderer = r;
    mat = r ? r->ownMaterial() : nullptr;
}

void InternalRenderer::Reveal(float intensity) {
    if (fadeTimer > SFix::Zero) {
        multVal = std::max(multVal, intensity);
    } else {
        glowTimer = SFix::Zero;
        multVal = intensity;
        if (renderer) renderer->setEnabled(true);
    }
    fadeTimer = kShownTime;
}

void InternalRenderer::Hide() {
    if (renderer) renderer->setEnabled(false);
}

void InternalRenderer::Update(SFix dt) {
    if (fadeTimer <= SFix::Zero) return;
    fadeTimer -= dt;
    glowTimer += dt;
    if (fadeTimer <= SFix::Zero) return Hide();
    float value = multVal + kPulse * std::sin(float(glowTimer % kPulseTime) * engine::kPi);
    if (fadeTimer < kFadeTime) value *= float(fadeTimer / kFadeTime);
    if (mat) mat->setNumber(engine::Property::TransMult, value);
}

} // namespace ZOL
