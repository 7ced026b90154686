/*
 * Finds which colliders are inside each trigger and tells the listeners on its object what has
 * changed since the last call. The tree narrows the search to the trigger's bounds, then Bullet
 * tests the exact shapes. The results are kept between calls, and comparing the old list with the
 * new gives the enter and exit calls.
 */
#include "platform/engine/physics/Triggers.h"

#include "platform/engine/Guard.h"
#include "platform/engine/Life.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/ColliderMesh.h"
#include "platform/engine/physics/ColliderTree.h"

#include <algorithm>
#include <map>
#include <vector>

namespace engine {

namespace {

// The library's test of two shapes, which needs no world with them in it.
class ShapeTest {
public:
    bool overlap(const Collider& a, const Collider& b) {
        const Placed first(a), second(b);
        // A collider without a shape touches nothing, and Bullet must not be given a null one.
        if (!first.solid.shape || !second.solid.shape) return false;
        Answer answer;
        world_.contactPairTest(const_cast<btCollisionObject*>(&first.object),
                               const_cast<btCollisionObject*>(&second.object), answer);
        return answer.touches;
    }

private:
    // The object points at the shape that solid owns, so both have to live together through the
    // test.
    struct Placed {
        explicit Placed(const Collider& collider) : solid(collider.solid()) {
            const Quaternion& rotation = collider.object()->rotation();
            object.setCollisionShape(solid.shape.get());
            object.setWorldTransform(
                btTransform({rotation.x, rotation.y, rotation.z, rotation.w}, toBullet(solid.middle)));
        }
        Collider::Solid solid;
        btCollisionObject object;
    };
    struct Answer : btCollisionWorld::ContactResultCallback {
        bool touches = false;
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                                 const btCollisionObjectWrapper*, int, int) override {
            // Bullet may also report points that are near but apart: a distance of 0.01 doesn't
            // count, 0 and -0.01 do.
            touches |= point.getDistance() <= 0;
            return 0;
        }
    };

    btDefaultCollisionConfiguration configuration_;
    btCollisionDispatcher dispatcher_{&configuration_};
    btDbvtBroadphase broadphase_;
    btCollisionWorld world_{&dispatcher_, &broadphase_, &configuration_};
};

std::vector<Ref<Collider>> inside(const Collider& trigger) {
    static auto& test = *new ShapeTest;
    std::vector<Ref<Collider>> found;
    ColliderTree::inBox(trigger.bounds(), [&](const Collider& other) {
        if (other.object() != trigger.object() && test.overlap(trigger, other)) {
            found.emplace_back(const_cast<Collider*>(&other));
        }
    });
    // Calls then come in the order of the numbers, not in that of the tree.
    std::ranges::sort(found, {}, [](const Ref<Collider>& collider) { return collider->number(); });
    return found;
}

} // namespace

void tellTriggers() {
    // By listener and trigger: what was inside after the last step.
    using Key = std::pair<std::uint32_t, std::uint32_t>;
    static auto& last = *new std::map<Key, std::vector<Ref<Collider>>>;
    std::map<Key, std::vector<Ref<Collider>>> now;
    for (Component* listener : Life::triggerListeners()) {
        // Works on a copy, as a listener's handler may add or remove components.
        for (Component* component : std::vector(listener->object()->components())) {
            const auto* trigger = dynamic_cast<Collider*>(component);
            if (!trigger || !trigger->isTrigger || !trigger->isRunning()) continue;
            const Key key{listener->number(), trigger->number()};
            // A new key starts with an empty list, so all that is inside enters. With 3 and 5
            // before and 5 and 8 after, 8 enters and 3 exits.
            const std::vector<Ref<Collider>>& before = last[key];
            const std::vector<Ref<Collider>>& after = now[key] = inside(*trigger);
            const auto tellOf = [&](const auto& some, const auto& others, auto call) {
                for (const Ref<Collider>& collider : some) {
                    // A collider that no longer exists gets no exit call.
                    if (!collider || std::ranges::find(others, collider) != others.end()) continue;
                    // Asked before each call, since an earlier handler may have turned the
                    // listener off.
                    if (listener->isRunning()) guarded([&] { (listener->*call)(*collider); });
                }
            };
            tellOf(after, before, &Component::onTriggerEnter);
            tellOf(before, after, &Component::onTriggerExit);
        }
    }
    // Pairs not visited this time drop out without exit calls.
    last = std::move(now);
}

} // namespace engine
