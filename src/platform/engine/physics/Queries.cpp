/*
 * Answers questions about rays and spheres in two stages: ColliderTree gives the colliders whose
 * boxes are near, then each collider tests its own shape. As the tree has no certain order, the
 * results are compared or sorted here, with the collider's number deciding between equals. Only
 * castRayBelow goes without the tree and asks the colliders of one object directly.
 */
#include "core/Scratch.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/physics/ColliderTree.h"
#include "platform/engine/physics/Physics.h"

#include <algorithm>

namespace engine::Physics {

namespace {

struct Found {
    const Collider* collider;
    float distance;
    Vector3 normal;

    bool operator<(const Found& other) const {
        // The number settles ties, so the same scene gives the same order however the tree is
        // built.
        return distance != other.distance ? distance < other.distance : collider->number() < other.collider->number();
    }
};

// In no certain order.
template<class Take>
void findAlong(const Ray& ray, float distance, LayerMask mask, const Take& take) {
    if (ray.direction.lengthSquared() == 0) return;
    ColliderTree::alongRay(ray, distance, [&](const Collider& collider) {
        // The layer comes first because it costs less than testing the shape.
        if (!mask.has(collider.object()->layer)) return;
        // The distance goes in as the limit, and `enters` replaces it with that of the hit.
        Found hit{&collider, distance, {}};
        if (collider.enters(ray, hit.distance, hit.normal)) take(hit);
    });
}

RayHit hitOf(const Ray& ray, const Found& found) {
    return {ray.at(found.distance), found.normal, found.distance, const_cast<Collider*>(found.collider)};
}

// The first one that is met.
class Nearest {
public:
    void operator()(const Found& hit) {
        if (!nearest_ || hit < *nearest_) nearest_ = hit;
    }
    std::optional<RayHit> on(const Ray& ray) const {
        return nearest_ ? std::optional(hitOf(ray, *nearest_)) : std::nullopt;
    }

private:
    std::optional<Found> nearest_;
};

// Makes distances count in world units: with direction (0, 0, 5) a limit of 10 would otherwise
// reach 50 units far.
Ray withUnitDirection(const Ray& ray) { return {ray.origin, ray.direction.normalized()}; }

} // namespace

std::optional<RayHit> castRay(const Ray& given, float distance, LayerMask mask) {
    const Ray ray = withUnitDirection(given);
    Nearest nearest;
    findAlong(ray, distance, mask, [&](const Found& hit) { nearest(hit); });
    return nearest.on(ray);
}

bool hitsAnything(const Ray& ray, float distance, LayerMask mask) {
    bool hits = false;
    // The search can't be stopped early; further hits just set the flag again.
    findAlong(withUnitDirection(ray), distance, mask, [&](const Found&) { hits = true; });
    return hits;
}

int castRay(const Ray& given, std::span<RayHit> hits, float distance, LayerMask mask) {
    const Ray ray = withUnitDirection(given);
    QuenCore::Scratch<Found> found;
    findAlong(ray, distance, mask, [&](const Found& hit) { found->push_back(hit); });
    // Sorted before it is cut: of five hits, a list for three gets the three nearest, and the
    // result is 3.
    std::ranges::sort(*found, std::less<>());
    const size_t count = std::min(found->size(), hits.size());
    for (size_t i = 0; i < count; i++) hits[i] = hitOf(ray, (*found)[i]);
    return int(count);
}

std::optional<RayHit> castRayBelow(const SceneObject& top, const Ray& given, float distance) {
    const Ray ray = withUnitDirection(given);
    Nearest nearest;
    for (const Collider* collider : top.getAllBelow<Collider>()) {
        Found hit{collider, distance, {}};
        // Without the tree nobody has left out the colliders that are off, so that is checked
        // here. Layers don't matter.
        if (collider->isRunning() && collider->enters(ray, hit.distance, hit.normal)) nearest(hit);
    }
    return nearest.on(ray);
}

int touchSphere(const Vector3& center, float radius, std::span<Ref<Collider>> colliders, LayerMask mask) {
    QuenCore::Scratch<const Collider*> found;
    // The box around the sphere also finds colliders near its corners, which `touches` then
    // rejects.
    ColliderTree::inBox({center, {radius, radius, radius}}, [&](const Collider& collider) {
        if (mask.has(collider.object()->layer) && collider.touches(center, radius)) found->push_back(&collider);
    });
    std::ranges::sort(*found, {}, &Collider::number);
    const size_t count = std::min(found->size(), colliders.size());
    for (size_t i = 0; i < count; i++) colliders[i] = const_cast<Collider*>((*found)[i]);
    return int(count);
}

} // namespace engine::Physics
