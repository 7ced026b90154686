// Finds the colliders near a ray or a place. It holds all that have ever been on; those that are off are passed over.
// Colliders that have moved are noted, and put in their new place before the next search.
#pragma once

#include "core/FunctionRef.h"
#include "platform/engine/Maths.h"

namespace engine {

class Collider;

class ColliderTree {
public:
    static void note(Collider& collider);
    static void remove(Collider& collider);

    // Those whose boxes meet the ray (of any length) or the box, in no certain order.
    static void alongRay(const Ray& ray, float distance, QuenCore::FunctionRef<void(const Collider&)> take);
    static void inBox(const Bounds& box, QuenCore::FunctionRef<void(const Collider&)> take);

private:
    struct State;
    static State& state();
    static void refresh();
};

} // namespace engine
