/*
 * Passes the settings on to Simulation, which owns them, and runs its steps.
 */
#include "platform/engine/physics/Physics.h"

#include "platform/engine/physics/Simulation.h"
#include "platform/engine/physics/Triggers.h"

namespace engine::Physics {

Vector3 gravity() { return Simulation::settings().gravity; }
void setGravity(const Vector3& gravity) { Simulation::settings().gravity = gravity; }
int solverIterations() { return Simulation::settings().solverIterations; }
void setSolverIterations(int count) { Simulation::settings().solverIterations = count; }
float sleepThreshold() { return Simulation::settings().sleepThreshold; }
void setSleepThreshold(float energy) { Simulation::settings().sleepThreshold = energy; }

bool ignoresContacts(int layer, int otherLayer) {
    // Only the lowest five bits of the layer choose the entry, so the index stays within 0 to 31.
    return Simulation::settings().ignored[layer & 31] & LayerMask::of(otherLayer);
}

void ignoreContacts(int layer, int otherLayer, bool ignore) {
    // Written in both directions, so that the answer doesn't depend on which layer is named first.
    // For a layer with itself the second pass changes nothing.
    for (const auto& [a, b] : {std::pair(layer, otherLayer), std::pair(otherLayer, layer)}) {
        std::uint32_t& ignored = Simulation::settings().ignored[a & 31];
        ignored = ignore ? ignored | LayerMask::of(b) : ignored & ~LayerMask::of(b);
    }
}

void step(float seconds) {
    Simulation::step(seconds);
    // After the simulation, so that the callbacks see where the bodies are now.
    tellTriggers();
}
void placeBodies(float share) { Simulation::placeBodies(share); }

} // namespace engine::Physics
