// Lets physics move its object: the limbs of a ragdoll. The colliders on its object and below it, up to the next body,
// are its shape. While it is kinematic, it follows its object instead and pushes others.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Maths.h"
#include "platform/engine/SceneObject.h"

#include <optional>

namespace QuenCore {
class EnumTable;
}

namespace engine {

class RigidBody : public Component {
public:
    // How it is drawn between two steps of the simulation.
    enum class Interpolation { None, Interpolate, Extrapolate };

    RigidBody();

    float mass = 1;
    bool useGravity = true;
    Interpolation interpolation = Interpolation::None;
    float sleepThreshold; // energy below which it may fall asleep; at first as Physics has it

    bool isKinematic() const { return kinematic_; }
    void setKinematic(bool kinematic); // keeps the pose; it starts at rest
    bool isAsleep() const { return asleep_; }
    Vector3 position() const { return object()->position(); }

    // These act in the next steps. None does anything while it is kinematic.
    void addForce(const Vector3& force);                           // for the length of a step
    void addImpulse(const Vector3& impulse);                       // through its middle
    void addImpulse(const Vector3& impulse, const Vector3& point); // of the world
    // Weaker with the distance, down to nothing at the radius (0: everywhere the same). The push comes from so far
    // below the centre.
    void addExplosion(float strength, const Vector3& center, float radius, float lift = 0);

    void visitFields(Fields& fields) override;
    void onEnabled() override;
    void onDisabled() override;

private:
    friend class Simulation;

    struct Push {
        Vector3 impulse, point;
        bool isForce = false, hasPoint = false;
    };

    bool kinematic_ = false;
    bool asleep_ = false;
    std::vector<Push> pushes_;
};

const QuenCore::EnumTable& enumOf(RigidBody::Interpolation);

// Ties the body of its object to another one, like a limb to its neighbour. Its limits count from the pose in which
// both were made; where code ties bodies together later, from the pose that they have then.
class Joint : public Component {
public:
    Ref<RigidBody> body;             // none: the world
    Vector3 anchor;                  // where they meet, in this object's space
    Vector3 axis = Vector3::right;   // it twists about this one
    Vector3 swingAxis = Vector3::up; // and swings about this and the third
    Vector2 twist{-20, 20};          // degrees: smallest and largest
    Vector2 swing{40, 40};           // degrees to each side

    void visitFields(Fields& fields) override;
    void onCreated() override;
    void onEnabled() override;
    void onDisabled() override;

private:
    friend class Simulation;

    std::optional<Quaternion> rest_; // of this object, as the other one sees it
};

} // namespace engine
