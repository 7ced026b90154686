// Questions to the scene's colliders, and the settings of the simulation that moves its bodies.
//
// Every answer is about the scene as it is now, whatever the time scale, and depends on nothing else: of equally near
// colliders the older one comes first. Triggers are hit like all others. Distances are in units of the world.
#pragma once

#include "platform/engine/Layers.h"
#include "platform/engine/physics/Collider.h"

#include <limits>
#include <optional>
#include <span>

namespace engine {

class SceneObject;

struct RayHit {
    Vector3 point, normal;
    float distance = 0;
    Ref<Collider> collider;

    SceneObject* object() const { return collider ? collider->object() : nullptr; }
    RigidBody* body() const { return collider ? collider->body() : nullptr; }
};

namespace Physics {

inline constexpr float kAnyDistance = std::numeric_limits<float>::infinity();

// A ray counts where it enters a collider: not for one that it starts inside, nor for the surface that it starts on and
// leaves. Its direction may have any length but 0.
std::optional<RayHit> castRay(const Ray& ray, float distance = kAnyDistance, LayerMask mask = {});
bool hitsAnything(const Ray& ray, float distance = kAnyDistance, LayerMask mask = {});
// All colliders on the way, each once, the nearest first. Gives how many it has written: when the list is full, there
// may be more.
int castRay(const Ray& ray, std::span<RayHit> hits, float distance = kAnyDistance, LayerMask mask = {});
// Only the colliders of this object and those below it, whatever stands before them.
std::optional<RayHit> castRayBelow(const SceneObject& top, const Ray& ray, float distance = kAnyDistance);

// The colliders that a sphere touches, the oldest first. Counts like the one for rays.
int touchSphere(const Vector3& center, float radius, std::span<Ref<Collider>> colliders, LayerMask mask = {});

// --- The simulation

Vector3 gravity(); // (0, -9.81, 0) at first
void setGravity(const Vector3& gravity);
int solverIterations();
void setSolverIterations(int count);
float sleepThreshold(); // of bodies made from now on
void setSleepThreshold(float energy);

// Whether bodies on the two layers, which may be the same, pass through each other.
bool ignoresContacts(int layer, int otherLayer);
void ignoreContacts(int layer, int otherLayer, bool ignore = true);

// For App: one fixed step, with the trigger callbacks; and where bodies are drawn between the last two steps (0 to 1).
void step(float seconds);
void placeBodies(float share);

} // namespace Physics
} // namespace engine
