/*
 * Tells ColliderTree when a collider is switched on, moves, changes shape or goes, and leaves
 * measuring it to the next search.
 */
#include "platform/engine/physics/Collider.h"

#include "platform/engine/Fields.h"
#include "platform/engine/physics/ColliderTree.h"
#include "platform/engine/physics/RigidBody.h"

namespace engine {

RigidBody* Collider::body() const { return object()->getAbove<RigidBody>(); }

void Collider::visitFields(Fields& fields) { fields("trigger", isTrigger); }

void Collider::onEnabled() {
    object()->watchMoves();
    ColliderTree::note(*this);
}

void Collider::onDestroyed() { ColliderTree::remove(*this); }

void Collider::onMoved() { ColliderTree::note(*this); }

void Collider::shapeChanged() {
    // One that is off needs no note, since onEnabled makes it.
    if (isRunning()) ColliderTree::note(*this);
}

} // namespace engine
