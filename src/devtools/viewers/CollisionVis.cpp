/*
 * Puts a marker object under each capsule, box and ball collider of a model, shaped to cover it,
 * and recolours that marker as long as it lives. create() makes one pass per kind of collider,
 * each with a small function that places the marker in the space of the collider's object. After
 * that the markers need no owner: each one looks up its parent's body in every frame and picks the
 * colour from its state.
 */
#include "devtools/viewers/CollisionVis.h"

#include "core/Log.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/RigidBody.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"

namespace ZOL {

using namespace engine;

namespace {

using Markers = std::vector<engine::Ref<SceneObject>>;

// Calls `place` for each collider of that kind with its marker, which has no place yet.
template<class Shape, class Place>
void mark(SceneObject& parent, const char* shape, bool isVisible, Markers& markers, const Place& place) {
    // The list is complete before the first marker is added, so nothing that a marker brings along
    // is visited in this pass.
    const std::vector<Shape*> colliders = parent.getAllBelow<Shape>();
    if (colliders.empty()) return;
    const std::string name = std::string("Tests/CollisionMarker/CollisionMarker") + shape;
    const engine::Ref<Template> look = Resources::load<Template>(name);
    if (!look) return QuenCore::Log::Error("There is no marker " + name);
    for (Shape* collider : colliders) {
        SceneObject* marker = Scene::instantiate(look->root(), collider->object());
        marker->name = CollisionVis::kMarkerName;
        if (auto* renderer = marker->getBelow<MeshRenderer>()) renderer->setEnabled(isVisible);
        place(*collider, *marker);
        marker->add<CollisionVisBehaviour>();
        markers.emplace_back(marker);
    }
}

} // namespace

Markers CollisionVis::create(SceneObject& parent, bool startVisible) {
    Markers markers;
    mark<CapsuleCollider>(
        parent, "Capsule", startVisible, markers, [](const CapsuleCollider& capsule, SceneObject& marker) {
            // Indexed by the capsule's axis, which has to be 0, 1 or 2: 90 degrees about z lay the
            // marker's y axis along x, 90 degrees about x lay it along z.
            const Quaternion alongAxis[] = {Quaternion::euler(0, 0, 90), {}, Quaternion::euler(90, 0, 0)};
            marker.setLocalPose(capsule.center(), alongAxis[capsule.axis()]);
            // The factors fit a marker that is 1 wide and 2 high: radius 0.5 and height 3 give the
            // scale {1, 1.5, 1}.
            marker.setLocalScale({2 * capsule.radius(), capsule.height() / 2, 2 * capsule.radius()});
        });
    mark<BoxCollider>(parent, "Cube", startVisible, markers, [](const BoxCollider& box, SceneObject& marker) {
        marker.setLocalPosition(box.center());
        marker.setLocalScale(box.size());
    });
    mark<SphereCollider>(parent, "Sphere", startVisible, markers, [](const SphereCollider& ball, SceneObject& marker) {
        marker.setLocalPosition(ball.center());
        marker.setLocalScale(Vector3::one * (2 * ball.radius()));
    });
    return markers;
}

void CollisionVisBehaviour::onFrame() {
    auto* renderer = object()->getBelow<MeshRenderer>();
    if (!renderer || !object()->parent()) return;
    constexpr Color kFollows{1, 1, 1, 1}, kRests{0, 1, 0, 1}, kMoves{1, 235 / 255.0f, 4 / 255.0f, 1};
    const Collider* collider = object()->parent()->get<Collider>();
    const RigidBody* body = collider ? collider->body() : nullptr;
    // No body at all counts as following, and a kinematic body is white even when it is asleep.
    const Color& color = !body || body->isKinematic() ? kFollows : body->isAsleep() ? kRests : kMoves;
    if (Material* material = renderer->ownMaterial()) material->setMainColor(color);
}

} // namespace ZOL
