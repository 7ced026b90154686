#include "platform/engine/drawing/SceneLighting.h"

namespace engine {

SceneLighting& sceneLighting() {
    static SceneLighting& lighting = *new SceneLighting; // outlives everything that reads it
    return lighting;
}

} // namespace engine
