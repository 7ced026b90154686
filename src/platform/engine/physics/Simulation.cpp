/*
 * Keeps a Bullet world in line with the scene and writes the results back. A step first copies the
 * scene into Bullet: bodies, then colliders that no body moves, then joints. It hands over the
 * pushes queued on the bodies, advances Bullet once and keeps the poses before and after. Placing
 * the bodies for a frame works from those poses and notes what it wrote, which is how a later step
 * tells that code has moved an object. Lookups read a component's number, so bodies and joints
 * must be forgotten while they still exist.
 */
#include "platform/engine/physics/Simulation.h"

#include "platform/engine/Clock.h"
#include "platform/engine/physics/ColliderMesh.h"
#include "platform/engine/physics/ColliderTree.h"
#include "platform/engine/physics/Physics.h"
#include "platform/engine/physics/RigidBody.h"

#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <limits>
#include <map>
#include <memory>

namespace engine {

namespace {

// These hide the outer functions of the same names, so the using lines below bring those back as
// overloads.
btQuaternion toBullet(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }
Quaternion fromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }
using engine::fromBullet;
using engine::toBullet;

// Carries rotation and position only: scale has to be in the shapes and offsets already.
btTransform placeOf(const Vector3& position, const Quaternion& rotation) {
    return btTransform(toBullet(rotation), toBullet(position));
}

// A root gives 0 and its child 1.
int depthOf(const SceneObject* object) {
    int depth = 0;
    while ((object = object->parent())) depth++;
    return depth;
}

} // namespace

class Simulation::World {
public:
    World() { dispatcher_.setNearCallback(collide); }
    // Members are destroyed from last to first, so the maps would free their objects while world_
    // still pointed to them. Joints go before bodies because a constraint refers to the bodies it
    // ties.
    ~World() {
        while (!joints_.empty()) remove(*joints_.begin()->first);
        while (!bodies_.empty()) remove(*bodies_.begin()->first);
        for (auto& [number, still] : still_) {
            if (still.shape) world_.removeCollisionObject(&still.object);
        }
    }

    void step(float seconds) {
        followScene();
        // This also sets the gravity of the bodies that are awake, so push has to come later to
        // give each body its own.
        world_.setGravity(toBullet(settings().gravity));
        world_.getSolverInfo().m_numIterations = settings().solverIterations;
        for (auto& [body, record] : bodies_) push(*body, *record.body);
        // With 0 as the limit of substeps, Bullet takes one step of exactly this length and saves
        // up no time of its own.
        world_.stepSimulation(seconds, 0);
        for (auto& [body, record] : bodies_) {
            record.before = record.after;
            record.after = record.body->getWorldTransform();
            body->asleep_ = !record.body->isActive();
        }
    }

    // Each body is where physics has it, wherever its parents went. One that code has moved is left there until the
    // next step takes that over.
    void placeBodies(float share) {
        std::vector<std::pair<int, RigidBody*>> moving;
        for (const auto& [body, record] : bodies_) {
            if (!body->kinematic_ && record.isInPlace(*body)) moving.emplace_back(depthOf(body->object()), body);
        }
        // Parents go first, since a child's local pose is worked out from where its parent is.
        // Depths 2, 0, 1 become 0, 1, 2.
        std::ranges::stable_sort(moving, {}, [](const auto& entry) { return entry.first; });
        for (const auto& [depth, body] : moving) {
            Record& record = bodies_.at(body);
            const btTransform drawn = between(record, body->interpolation, share);
            const Quaternion rotation = fromBullet(drawn.getRotation());
            // Bullet's origin is the centre of mass, not the object's own. With middle (0, 1, 0),
            // no rotation and a drawn origin at (0, 5, 0), the object goes to (0, 4, 0).
            body->object()->setPose(fromBullet(drawn.getOrigin()) - rotation * record.middle, rotation);
            // Must follow setPose, because the noted pose is the local one that came out of it.
            record.notePlace(*body);
        }
    }

    void remove(const RigidBody& body) {
        const auto found = bodies_.find(const_cast<RigidBody*>(&body));
        if (found == bodies_.end()) return;
        // Constraints refer to the rigid bodies at both ends, so they go first. A joint that stays
        // in the list is tied again by a later followScene, once its bodies allow it.
        for (const Joint* joint : Simulation::joints()) {
            if (joint->object()->get<RigidBody>() == &body || joint->body == &body) remove(*joint);
        }
        world_.removeRigidBody(found->second.body.get());
        bodies_.erase(found);
    }

    void remove(const Joint& joint) {
        const auto found = joints_.find(&joint);
        if (found == joints_.end()) return;
        world_.removeConstraint(found->second.get());
        joints_.erase(found);
    }

private:
    // Bullet holds plain pointers to these and owns none of them. The order of the fields counts:
    // the body is destroyed before the compound shape it uses, and that one before its parts.
    struct Record {
        // What the body was made from. When the list differs, follow makes the body anew.
        std::vector<const Collider*> colliders;
        std::vector<std::unique_ptr<btCollisionShape>> parts;
        std::unique_ptr<btCompoundShape> shape;
        std::unique_ptr<btRigidBody> body;
        Vector3 middle; // of its mass, as the object sees it, unscaled
        // Poses of the centre of mass at the two ends of the last step. Both are the same after
        // follow has put the body somewhere.
        btTransform before, after;

        // The object's own pose as it was written last: another one is from elsewhere.
        Vector3 position;
        Quaternion rotation;
        void notePlace(const RigidBody& body) {
            position = body.object()->localPosition();
            rotation = body.object()->localRotation();
        }
        // Compares local poses, so a parent that moves doesn't make its child count as moved.
        bool isInPlace(const RigidBody& body) const {
            return body.object()->localPosition() == position && body.object()->localRotation() == rotation;
        }
    };
    // The world points at the object inside, so an entry must keep its address while it is added;
    // a std::map grants that.
    struct Still {
        // Null when the collider gave no shape; the object is then not in the world.
        std::unique_ptr<btCollisionShape> shape;
        btCollisionObject object;
        // The collider's count of changes when the shape was last asked for.
        std::uint32_t changes = 0;
        bool isSeen = true;
    };
    // Orders by number and not by address, so that bodies are gone through in the same order
    // wherever they lie in memory.
    struct ByCreation {
        bool operator()(const Component* a, const Component* b) const { return a->number() < b->number(); }
    };

    // Asked for each pair that is near: layers may change at any time.
    static void collide(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
        // The user pointer has to be a SceneObject, as both follow and make set it. For a body it
        // is the body's own object, so the layers of colliders on objects below don't count.
        const auto layerOf = [](const btBroadphaseProxy* proxy) {
            return static_cast<const SceneObject*>(
                       static_cast<const btCollisionObject*>(proxy->m_clientObject)->getUserPointer())
                ->layer;
        };
        // Without the default callback the pair gets no contacts, so the two pass through each
        // other.
        if (Physics::ignoresContacts(layerOf(pair.m_pProxy0), layerOf(pair.m_pProxy1))) return;
        btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
    }

    // A share of 0 gives the pose before the last step and 1 the one after it. Extrapolating
    // starts from the later pose instead: with a fixed step of 0.02 s, a share of 0.5 goes 0.01 s
    // ahead at the present velocity.
    static btTransform between(const Record& record, RigidBody::Interpolation interpolation, float share) {
        if (interpolation == RigidBody::Interpolation::None) return record.after;
        if (interpolation == RigidBody::Interpolation::Extrapolate) {
            btTransform ahead;
            const float seconds = share * Clock::fixedStep();
            btTransformUtil::integrateTransform(record.after, record.body->getLinearVelocity(),
                                                record.body->getAngularVelocity(), seconds, ahead);
            return ahead;
        }
        return btTransform(record.before.getRotation().slerp(record.after.getRotation(), share),
                           record.before.getOrigin().lerp(record.after.getOrigin(), share));
    }

    void followScene() {
        // Bodies come before joints, because tie looks up their records and would throw if one
        // were absent.
        for (RigidBody* body : Simulation::bodies()) follow(*body);
        // Entries not seen again in the search below are dropped after it: their collider has
        // gone, become a trigger or come under a body.
        for (auto& [number, still] : still_) still.isSeen = false;
        // A quarter of the largest float can still be doubled without becoming infinite.
        constexpr float far = std::numeric_limits<float>::max() / 4;
        ColliderTree::inBox({{}, {far, far, far}}, [this](const Collider& collider) {
            if (!collider.isTrigger && !collider.body()) follow(collider);
        });
        for (auto still = still_.begin(); still != still_.end();) {
            const bool stays = still->second.isSeen;
            if (!stays && still->second.shape) world_.removeCollisionObject(&still->second.object);
            still = stays ? std::next(still) : still_.erase(still);
        }
        for (const Joint* joint : Simulation::joints()) {
            // A joint that can't be tied yet stays out of the map and is tried again at the next
            // step.
            if (!joints_.contains(joint)) tie(*joint);
        }
    }

    void follow(const Collider& collider) {
        Still& still = still_[collider.number()];
        still.isSeen = true;
        // The count is stored even when no shape comes of it, so such a collider isn't asked again
        // until it changes.
        if (still.changes == collider.changes()) return;
        still.changes = collider.changes();
        // Has to be out of the world before the old shape is freed by the assignment below. Adding
        // it again makes Bullet take the new bounds.
        if (still.shape) world_.removeCollisionObject(&still.object);
        Collider::Solid solid = collider.solid();
        still.shape = std::move(solid.shape);
        if (!still.shape) return;
        still.object.setCollisionShape(still.shape.get());
        still.object.setUserPointer(collider.object());
        still.object.setWorldTransform(placeOf(solid.middle, collider.object()->rotation()));
        // Still objects meet everything except the static group, which spares the pairs among
        // themselves.
        world_.addCollisionObject(&still.object, btBroadphaseProxy::StaticFilter,
                                  btBroadphaseProxy::AllFilter ^ btBroadphaseProxy::StaticFilter);
    }

    void follow(RigidBody& body) {
        std::vector<const Collider*> colliders;
        // The search also finds colliders that belong to another body further down, hence the
        // comparison with this one.
        for (const Collider* collider : body.object()->getAllBelow<Collider>()) {
            if (collider->isRunning() && !collider->isTrigger && collider->body() == &body)
                colliders.push_back(collider);
        }
        const auto known = bodies_.find(&body);
        if (known != bodies_.end() && known->second.colliders != colliders) remove(body);
        Record& record = bodies_[&body];
        const bool isNew = !record.body;
        if (isNew) {
            record.colliders = std::move(colliders);
            make(body, record);
        }
        // Physics owns the pose of a free body until code moves it. A kinematic body always takes
        // its pose from the scene.
        if (!isNew && !body.kinematic_ && record.isInPlace(body)) return;
        const SceneObject& object = *body.object();
        const btTransform place = placeOf(object.position() + object.rotation() * record.middle, object.rotation());
        record.body->setWorldTransform(place);
        // Bullet gets a kinematic body's velocity from the way between this transform and the new
        // place, so it is left at the previous one: 0.1 units in a step of 0.02 s make a speed of
        // 5. A free body that was moved must not seem to have travelled.
        if (!body.kinematic_) record.body->setInterpolationWorldTransform(place);
        // With both ends equal, the body isn't drawn gliding over from its old place.
        record.before = record.after = place;
        record.notePlace(body);
    }

    // Builds the shape around the centre of mass, which is the mean of the colliders' middles
    // weighted by volume. With middles at x = 0 and 3 and volumes 1 and 2, it is 6 / 3 = 2, and
    // the parts end up at -2 and 1.
    void make(const RigidBody& body, Record& record) {
        const SceneObject& object = *body.object();
        const Quaternion back = object.rotation().inverse();
        struct Part {
            btTransform place;
            btCollisionShape* shape;
        };
        std::vector<Part> parts;
        float volume = 0;
        for (const Collider* collider : record.colliders) {
            Collider::Solid solid = collider->solid();
            if (!solid.shape || solid.shape->isConcave()) continue; // a mesh can't move by itself
            const Vector3 middle = back * (solid.middle - object.position());
            parts.push_back({placeOf(middle, back * collider->object()->rotation()), solid.shape.get()});
            // The plain pointer in parts stays good, as moving the unique_ptr doesn't move the
            // shape.
            record.parts.push_back(std::move(solid.shape));
            record.middle += middle * solid.volume;
            volume += solid.volume;
        }
        if (volume > 0) record.middle = record.middle / volume;
        record.shape = std::make_unique<btCompoundShape>();
        for (Part& part : parts) {
            part.place.getOrigin() -= toBullet(record.middle);
            record.shape->addChildShape(part.place, part.shape);
        }

        // Bullet takes a mass of 0 as immovable, so a free body gets at least a little.
        const float mass = body.kinematic_ ? 0 : std::max(body.mass, 0.001f);
        // Stands in when there are no parts to calculate from; an inertia of 0 would keep a free
        // body from turning.
        btVector3 inertia(0.1f * mass, 0.1f * mass, 0.1f * mass);
        if (mass > 0 && !parts.empty()) record.shape->calculateLocalInertia(mass, inertia);
        record.body = std::make_unique<btRigidBody>(mass, nullptr, record.shape.get(), inertia);
        record.body->setUserPointer(body.object());
        if (body.kinematic_) {
            // Replaces the static mark that a mass of 0 brings. It has to be set before
            // addRigidBody, which chooses the collision group by it.
            record.body->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
            record.body->setActivationState(DISABLE_DEACTIVATION);
        }
        world_.addRigidBody(record.body.get());
    }

    void push(RigidBody& body, btRigidBody& target) {
        // The threshold is energy per unit of mass, v * v / 2, so 0.005 gives a speed of 0.1. A
        // negative one counts as 0, since its root would not be a number.
        const float speed = std::sqrt(2 * std::max(body.sleepThreshold, 0.0f));
        target.setSleepingThresholds(speed, speed);
        target.setGravity(body.useGravity ? toBullet(settings().gravity) : btVector3(0, 0, 0));
        // Emptying the queue here makes each push count for one step only.
        for (const RigidBody::Push& push : std::exchange(body.pushes_, {})) {
            const btVector3 strength = toBullet(push.impulse);
            target.activate();
            // A force works over the length of the step, while an impulse changes the velocity at
            // once. Bullet wants the point as an offset from the centre of mass.
            if (push.isForce) {
                target.applyCentralForce(strength);
            } else if (push.hasPoint) {
                target.applyImpulse(strength, toBullet(push.point) - target.getCenterOfMassPosition());
            } else {
                target.applyCentralImpulse(strength);
            }
        }
    }

    void tie(const Joint& joint) {
        const SceneObject& object = *joint.object();
        RigidBody* own = object.get<RigidBody>();
        if (!own || !own->isRunning() || (joint.body && !joint.body->isRunning()) || joint.body == own) return;
        const Record& record = bodies_.at(own);
        // A frame whose x axis is the one to twist about, as both bodies see it.
        const Vector3 twist = joint.axis.normalized(), third = cross(twist, joint.swingAxis).normalized();
        const Vector3 swing = cross(third, twist);
        const btMatrix3x3 axes(twist.x, swing.x, third.x, twist.y, swing.y, third.y, twist.z, swing.z, third.z);
        // Bodies have no scale and start at their centre of mass, so the anchor is scaled and then
        // shifted.
        const btTransform here(axes, toBullet(scale(joint.anchor, object.scale()) - record.middle));
        std::unique_ptr<btGeneric6DofConstraint> made;
        if (joint.body) {
            btRigidBody& other = *bodies_.at(joint.body).body;
            // The same frame as the other body sees it now, so tying pulls nothing together. A
            // known rest rotation replaces the present one, so that a joint tied while bent still
            // measures its limits from rest.
            btTransform there = other.getWorldTransform().inverse() * record.body->getWorldTransform() * here;
            if (joint.rest_) there.setBasis(btMatrix3x3(toBullet(*joint.rest_)) * axes);
            made = std::make_unique<btGeneric6DofConstraint>(other, *record.body, there, here, true);
        } else {
            made = std::make_unique<btGeneric6DofConstraint>(*record.body, here, false);
        }
        // Equal limits lock the axis, so the anchors stay together and only angles are free.
        made->setLinearLowerLimit({0, 0, 0});
        made->setLinearUpperLimit({0, 0, 0});
        // The library counts these angles the other way round.
        const Vector3 low{-joint.twist.y, -joint.swing.x, -joint.swing.y},
            high{-joint.twist.x, joint.swing.x, joint.swing.y};
        made->setAngularLowerLimit(toBullet(low * kRadians));
        made->setAngularUpperLimit(toBullet(high * kRadians));
        // True turns off collisions between the two tied bodies.
        world_.addConstraint(made.get(), true);
        joints_[&joint] = std::move(made);
    }

    // world_ uses the four members above it, so they must be declared before it and outlive it.
    btDefaultCollisionConfiguration configuration_;
    btCollisionDispatcher dispatcher_{&configuration_};
    btDbvtBroadphase broadphase_;
    btSequentialImpulseConstraintSolver solver_;
    btDiscreteDynamicsWorld world_{&dispatcher_, &broadphase_, &solver_, &configuration_};

    std::map<RigidBody*, Record, ByCreation> bodies_;
    std::map<const Joint*, std::unique_ptr<btGeneric6DofConstraint>, ByCreation> joints_;
    std::map<std::uint32_t, Still> still_; // by collider: those that no body moves
};

std::vector<RigidBody*>& Simulation::bodies() {
    // Never deleted, so it can still be used while other statics are destroyed at exit.
    static auto& instance = *new std::vector<RigidBody*>;
    return instance;
}

std::vector<Joint*>& Simulation::joints() {
    static auto& instance = *new std::vector<Joint*>;
    return instance;
}

Simulation::Settings& Simulation::settings() {
    static Settings instance;
    return instance;
}

Simulation::World*& Simulation::world() {
    static World* instance = nullptr;
    return instance;
}

void Simulation::step(float seconds) {
    const bool isNeeded = std::ranges::any_of(bodies(), [](const RigidBody* body) { return !body->isKinematic(); });
    if (!isNeeded) {
        // The pointer is cleared before the destructor runs. A later world is built afresh from
        // the scene.
        delete std::exchange(world(), nullptr);
        return;
    }
    if (!world()) world() = new World;
    world()->step(seconds);
}

void Simulation::placeBodies(float share) {
    if (world()) world()->placeBodies(share);
}

void Simulation::forget(const RigidBody& body) {
    if (world()) world()->remove(body);
}

void Simulation::forget(const Joint& joint) {
    if (world()) world()->remove(joint);
}

} // namespace engine
