#include "platform/engine/SceneObject.h"
#include "platform/engine/physics/ColliderTree.h"
#include "platform/engine/physics/Physics.h"

#include <algorithm>
#include <vector>

namespace engine::Physics {

namespace {

struct Found {
    const Collider* collider;
    float distance;
    Vector3 normal;

    bool operator<(const Found& other) const {
        return distance != other.distance ? distance < other.distance : collider->number() < other.collider->number();
    }
};

// In no certain order.
std::vector<Found> findAlong(const Ray& ray, float distance, LayerMask mask) {
    std::vector<Found> found;
    if (ray.direction.lengthSquared() == 0) return found;
    ColliderTree::alongRay(ray, distance, [&](const Collider& collider) {
        if (!mask.has(collider.object()->layer)) return;
        Found hit{&collider, distance, {}};
        if (collider.enters(ray, hit.distance, hit.normal)) found.push_back(hit);
    });
    return found;
}

RayHit hitOf(const Ray& ray, const Found& found) {
    return {ray.at(found.distance), found.normal, found.distance, const_cast<Collider*>(found.collider)};
}

std::optional<RayHit> nearest(const Ray& ray, const std::vector<Found>& found) {
    const auto first = std::ranges::min_element(found, std::less<>());
    return first == found.end() ? std::nullopt : std::optional(hitOf(ray, *first));
}

Ray withUnitDirection(const Ray& ray) { return {ray.origin, ray.direction.normalized()}; }

} // namespace

std::optional<RayHit> castRay(const Ray& given, float distance, LayerMask mask) {
    const Ray ray = withUnitDirection(given);
    return nearest(ray, findAlong(ray, distance, mask));
}

bool hitsAnything(const Ray& ray, float distance, LayerMask mask) {
    return !findAlong(withUnitDirection(ray), distance, mask).empty();
}

int castRay(const Ray& given, std::span<RayHit> hits, float distance, LayerMask mask) {
    const Ray ray = withUnitDirection(given);
    std::vector<Found> found = findAlong(ray, distance, mask);
    std::ranges::sort(found, std::less<>());
    const size_t count = std::min(found.size(), hits.size());
    for (size_t i = 0; i < count; i++) hits[i] = hitOf(ray, found[i]);
    return int(count);
}

std::optional<RayHit> castRayBelow(const SceneObject& top, const Ray& given, float distance) {
    const Ray ray = withUnitDirection(given);
    std::vector<Found> found;
    for (const Collider* collider : top.getAllBelow<Collider>()) {
        Found hit{collider, distance, {}};
        if (collider->isRunning() && collider->enters(ray, hit.distance, hit.normal)) found.push_back(hit);
    }
    return nearest(ray, found);
}

int touchSphere(const Vector3& center, float radius, std::span<Ref<Collider>> colliders, LayerMask mask) {
    std::vector<const Collider*> found;
    ColliderTree::inBox({center, {radius, radius, radius}}, [&](const Collider& collider) {
        if (mask.has(collider.object()->layer) && collider.touches(center, radius)) found.push_back(&collider);
    });
    std::ranges::sort(found, {}, &Collider::number);
    const size_t count = std::min(found.size(), colliders.size());
    for (size_t i = 0; i < count; i++) colliders[i] = const_cast<Collider*>(found[i]);
    return int(count);
}

} // namespace engine::Physics
