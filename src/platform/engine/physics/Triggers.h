// Tells components when a collider enters or leaves a trigger on their object.
#pragma once

namespace engine {

void tellTriggers(); // after each step of the simulation

} // namespace engine
