#include "platform/engine/drawing/SceneLighting.h"

namespace engine {

void SceneLighting::setAmbient(const Color& flat) {
    setAmbient(flat, flat, flat);
    isTrilight = false;
}

void SceneLighting::setAmbient(const Color& sky, const Color& equator, const Color& ground) {
    ambientSky = sky;
    ambientEquator = equator;
    ambientGround = ground;
    isTrilight = true;
}

SceneLighting& sceneLighting() {
    static SceneLighting& lighting = *new SceneLighting; // outlives everything that reads it
    return lighting;
}

} // namespace engine
