/*
 * Draws a quad between two scene objects in each frame, turned about its own length towards the
 * main camera. onFrame() draws first and moves the time on afterwards, so the first frame shows
 * the start of the curves.
 */
#include "render/fx/ParticleBeam.h"

#include "platform/engine/Clock.h"
#include "platform/engine/Fields.h"
#include "platform/engine/drawing/Camera.h"
#include "render/fx/DecalManager.h"

namespace ZOL {

using namespace engine;

void ParticleBeam::visitFields(Fields& fields) {
    fields("material", material);
    fields("source", source);
    fields("target", target);
    fields("lifetime", lifetime);
    fields("width", width);
    fields("opacity", opacity);
}

void ParticleBeam::onFrame() {
    if (!material || !source || !target) return;
    draw();
    time += Clock::frameTime();
}

void ParticleBeam::draw() const {
    const Camera* camera = Camera::main();
    if (!camera || !DecalManager::instance()) return;
    // With a lifetime of 2, a time of 0.5 gives 0.25. Past the end it stays at 1.
    const float share = lifetime > 0 ? clamp01(time / lifetime) : 0;
    const auto alpha = std::uint8_t(opacity.count() > 0 ? clamp01(opacity.at(share)) * 255 : 255);
    if (alpha == 0) return;

    const Vector3 eye = camera->object()->position(), a = source->position(), b = target->position();
    const float half = width.count() > 0 ? width.at(share) : 0.5f;
    // The cross product is at right angles to both the line of sight and the beam, so the band
    // shows the eye its full width.
    const auto sideAt = [&](const Vector3& end) { return cross(eye - end, b - a).normalized() * half; };
    const Vector3 sideA = sideAt(a), sideB = sideAt(b);
    DecalMesh& mesh = DecalManager::instance()->getMesh(*material);
    mesh.setRenderLayer(object()->layer);
    mesh.addQuad({.v00 = a + sideA, .v01 = a - sideA, .v10 = b + sideB, .v11 = b - sideB}, {255, 255, 255, alpha});
}

} // namespace ZOL
