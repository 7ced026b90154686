/*
 * Collects what game code wants of bodies and joints until Simulation takes it up. Pushes are only
 * written down here, and bodies and joints enter Simulation's lists while they are enabled.
 * Switching one off, or changing whether a body is kinematic, makes Simulation forget what it had
 * for it.
 */
#include "platform/engine/physics/RigidBody.h"

#include "core/EnumTable.h"
#include "platform/engine/Fields.h"
#include "platform/engine/physics/Physics.h"
#include "platform/engine/physics/Simulation.h"

#include <algorithm>

namespace engine {

DESCRIBE_ENUM(RigidBody::Interpolation, NAME(None), NAME(Interpolate), NAME(Extrapolate));

// Takes the threshold as it is now; changing the setting later doesn't reach this body.
RigidBody::RigidBody() : sleepThreshold(Physics::sleepThreshold()) {}

void RigidBody::setKinematic(bool kinematic) {
    // Without a change the pushes and the sleep stay as they are.
    if (std::exchange(kinematic_, kinematic) == kinematic) return;
    pushes_.clear();
    asleep_ = false;
    Simulation::forget(*this); // it is made anew, at rest
}

void RigidBody::addForce(const Vector3& force) { pushes_.push_back({.impulse = force, .isForce = true}); }

void RigidBody::addImpulse(const Vector3& impulse) { pushes_.push_back({.impulse = impulse}); }

void RigidBody::addImpulse(const Vector3& impulse, const Vector3& point) {
    pushes_.push_back({.impulse = impulse, .point = point, .hasPoint = true});
}

void RigidBody::addExplosion(float strength, const Vector3& center, float radius, float lift) {
    const float away = distance(position(), center);
    // Falls off evenly: at strength 10 and radius 4, a body 1 away gets 10 * (1 - 1/4) = 7.5, and
    // one 4 or more away gets nothing.
    const float share = radius > 0 ? std::max(1 - away / radius, 0.0f) : 1;
    // The lift is added before normalizing, so it turns the push upwards without making it
    // stronger.
    if (share > 0) addImpulse((position() - center + Vector3{0, lift, 0}).normalized() * (strength * share));
}

void RigidBody::visitFields(Fields& fields) {
    fields("mass", mass);
    fields("useGravity", useGravity);
    fields.copied(interpolation);
    fields.copied(sleepThreshold);
    fields.copied(kinematic_);
}

void RigidBody::onEnabled() { Simulation::bodies().push_back(this); }

void RigidBody::onDisabled() {
    std::erase(Simulation::bodies(), this);
    Simulation::forget(*this);
}

void Joint::visitFields(Fields& fields) {
    fields("body", body);
    fields("anchor", anchor);
    fields("axis", axis);
    fields("swingAxis", swingAxis);
    fields("twist", twist);
    fields("swing", swing);
    fields.copied(rest_);
}

void Joint::onCreated() {
    // If the other body is turned by 30 degrees about y and this object by 50, the rest is 20
    // about y. A rest that is already there is kept.
    if (body && !rest_) rest_ = body->object()->rotation().inverse() * object()->rotation();
}

void Joint::onEnabled() { Simulation::joints().push_back(this); }

void Joint::onDisabled() {
    std::erase(Simulation::joints(), this);
    Simulation::forget(*this);
}

} // namespace engine
