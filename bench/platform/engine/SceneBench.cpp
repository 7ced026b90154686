// What a shooter mission asks of the scene in one frame, and what it costs to make copies.
#include "bench/Bench.h"
#include "core/Chance.h"
#include "platform/engine/Life.h"
#include "platform/engine/Scene.h"
#include "platform/engine/physics/Physics.h"

using namespace bench;
using namespace engine;

namespace {

// The names of the figures repeat these numbers: 40 * 15 = 600 limbs, and 2600 colliders with the
// walls. They have to be changed together.
constexpr int kTargets = 40, kLimbs = 15, kWalls = 2000, kRays = 200;

// A point up to width to either side on the ground and 0 to 3 high. It draws from the shared
// generator, so each call moves on the numbers that later callers get.
Vector3 somewhere(float width) {
    QuenCore::Chance& chance = QuenCore::Chance::shared();
    return {chance.real(-width, width), chance.real(0, 3), chance.real(-width, width)};
}

// A chain of limbs, each with a collider.
SceneObject* makeTarget() {
    SceneObject* target = SceneObject::create("target");
    SceneObject* limb = target;
    for (int i = 0; i < kLimbs; i++) {
        // Each limb hangs on the one before, so moving the target moves all 15 colliders.
        limb = SceneObject::create("limb", limb);
        limb->setLocalPosition({0, 0.1f, 0});
        limb->add<CapsuleCollider>()->setRadius(0.1f);
    }
    return target;
}

} // namespace

BENCH(mission) {
    for (int i = 0; i < kWalls; i++) {
        SceneObject* wall = SceneObject::create("wall");
        wall->setPosition(somewhere(50));
        wall->add<BoxCollider>();
    }
    std::vector<SceneObject*> targets;
    // Plain pointers into the scene, good only until it is cleared at the end.
    std::vector<Collider*> limbs;
    for (int i = 0; i < kTargets; i++) {
        targets.push_back(makeTarget());
        for (Collider* limb : targets.back()->getAllBelow<Collider>()) limbs.push_back(limb);
    }
    // Made once and used again for each ray, so that the rays need no new list.
    std::vector<RayHit> hits(50);
    // All targets walk, their colliders go off and on, and everybody shoots.
    const double frame = seconds([&] {
        for (Collider* limb : limbs) limb->setEnabled(false);
        for (SceneObject* target : targets) target->setPosition(somewhere(50));
        for (Collider* limb : limbs) limb->setEnabled(true);
        int count = 0;
        for (int i = 0; i < kRays; i++) count += Physics::castRay({somewhere(50), somewhere(1)}, hits, 100);
        // The hits are added up and returned so that the casts have a result that is used.
        return count;
    })[0];
    figure("600 moved colliders, 200 rays among 2600", frame * 1e3, "ms", atMost(2));
    // Takes the walls and targets away, so that a bench that runs later does not find them.
    Scene::clear();
}

BENCH(copies) {
    const SceneObject* target = makeTarget();
    const double copy = seconds([&] {
        // A target is one object with 15 limbs, so 100 copies are the 1600 objects of the figure.
        for (int i = 0; i < 100; i++) Scene::instantiate(target)->destroy();
        // Inside the timed work, so that whatever destroy puts off is paid for here and does not
        // pile up over the runs.
        Life::flush();
    })[0];
    figure("copy and destroy 1600 objects", copy * 1e3, "ms", atMost(5));
    Scene::clear();
}
