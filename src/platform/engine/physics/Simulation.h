// Moves the bodies. There is a simulated world only while a body is free to move in it; it is brought in line with the
// scene before each step, so that nothing else needs to keep it up to date.
#pragma once

#include "platform/engine/Maths.h"

#include <vector>

namespace engine {

class Joint;
class RigidBody;

class Simulation {
public:
    // Those that are on, in the order in which they began to be.
    static std::vector<RigidBody*>& bodies();
    static std::vector<Joint*>& joints();

    static void step(float seconds);
    static void placeBodies(float share);

    // Before a body or joint goes or changes its nature.
    static void forget(const RigidBody& body);
    static void forget(const Joint& joint);

    struct Settings {
        Vector3 gravity{0, -9.81f, 0};
        int solverIterations = 6;
        float sleepThreshold = 0.005f;
        std::uint32_t ignored[32] = {}; // by layer: those whose bodies pass through its own
    };
    static Settings& settings();

private:
    class World;
    static World*& world();
};

} // namespace engine
