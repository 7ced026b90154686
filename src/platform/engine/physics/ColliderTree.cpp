/*
 * Keeps a tree of boxes around colliders, and a list of those whose box is stale. Changes only add
 * to the list; each search first calls refresh, which works it off, and then walks the tree. So a
 * collider that moves often between two searches is measured once. Boxes are coarse: whoever
 * searches still has to test the shape itself.
 */
#include "platform/engine/physics/ColliderTree.h"

#include "core/Scratch.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/ColliderMesh.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include <algorithm>
#include <vector>

namespace engine {

struct ColliderTree::State {
    btDbvt tree;
    std::vector<Collider*> noted;
};

ColliderTree::State& ColliderTree::state() {
    static auto& instance = *new State;
    return instance;
}

void ColliderTree::note(Collider& collider) {
    // Three moves between two searches make one entry and raise changes_ by one. The flag also
    // keeps the list free of duplicates.
    if (std::exchange(collider.isNoted_, true)) return;
    collider.changes_++;
    state().noted.push_back(&collider);
}

// Must run before the collider's memory goes, because both the list and the leaf hold plain
// pointers to it.
void ColliderTree::remove(Collider& collider) {
    if (collider.isNoted_) std::erase(state().noted, &collider);
    if (collider.leaf_) state().tree.remove(collider.leaf_);
    collider.leaf_ = nullptr;
    collider.isNoted_ = false;
}

void ColliderTree::refresh() {
    for (Collider* collider : state().noted) {
        collider->isNoted_ = false;
        // A leaf that it already has stays in the tree with its old box; search skips it while it
        // is off.
        if (!collider->isRunning()) continue; // noted again when it is switched on
        Bounds bounds = collider->bounds();
        bounds.expand(0.001f); // for what rounding takes off
        btDbvtVolume volume = btDbvtVolume::FromMM(toBullet(bounds.min()), toBullet(bounds.max()));
        if (collider->leaf_) {
            state().tree.update(collider->leaf_, volume);
        } else {
            collider->leaf_ = state().tree.insert(volume, collider);
        }
    }
    state().noted.clear();
    // One small step of balancing per search, instead of a costly rebuild now and then.
    state().tree.optimizeIncremental(1);
}

namespace {

// Calls `take` with all running colliders in those branches whose box passes the test.
template<class Test>
void search(const btDbvtNode* root, Test passes, QuenCore::FunctionRef<void(const Collider&)> take) {
    // Branches still to be visited. The tree must not change meanwhile, so `take` may neither
    // destroy a collider nor start another search, which would refresh the tree.
    QuenCore::Scratch<const btDbvtNode*> open;
    if (root) open->push_back(root);
    while (!open->empty()) {
        const btDbvtNode* node = open->back();
        open->pop_back();
        if (!passes(fromBullet(node->volume.Mins()), fromBullet(node->volume.Maxs()))) continue;
        if (node->isinternal()) {
            open->push_back(node->childs[0]);
            open->push_back(node->childs[1]);
        } else if (const auto* collider = static_cast<const Collider*>(node->data); collider->isRunning()) {
            take(*collider);
        }
    }
}

} // namespace

void ColliderTree::alongRay(const Ray& ray, float distance, QuenCore::FunctionRef<void(const Collider&)> take) {
    refresh();
    const auto meets = [&](const Vector3& low, const Vector3& high) {
        float reached;
        // `reached` counts in lengths of the ray's direction, so the direction needs length 1 for
        // a distance in world units.
        return Bounds::between(low, high).meets(ray, reached) && reached <= distance;
    };
    search(state().tree.m_root, meets, take);
}

void ColliderTree::inBox(const Bounds& box, QuenCore::FunctionRef<void(const Collider&)> take) {
    refresh();
    const Vector3 low = box.min(), high = box.max();
    const auto overlaps = [&](const Vector3& from, const Vector3& to) {
        // Boxes that merely touch count as well.
        return from.x <= high.x && to.x >= low.x && from.y <= high.y && to.y >= low.y && from.z <= high.z &&
               to.z >= low.z;
    };
    search(state().tree.m_root, overlaps, take);
}

} // namespace engine
