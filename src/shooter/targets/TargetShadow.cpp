// The shadow below a target, where the level casts none, and its colliders as developers see them.
#include "platform/engine/Primitives.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Physics.h"
#include "render/fx/DecalManager.h"
#include "shooter/targets/Target.h"

#include <array>
#include <utility>

namespace ZOL {

using namespace engine;

namespace {

constexpr float kAbove = 0.02f;     // m over the ground
constexpr float kDropSize = 0.5f;   // half of the shadow's width
constexpr float kGoneHeight = 2.5f; // from here on nothing is seen of it
constexpr float kSearched = 100;    // m downwards

// Gives nothing if no hit lies within kSearched, which callers must treat as a hole and not as
// height zero.
std::optional<Vector3> groundBelow(ShooterManager& manager, const Vector3& from) {
    constexpr std::uint32_t kTargetLayers = 0x3C00000;
    const auto hits = manager.getAllHits({from, -Vector3::up}, kSearched, kTargetLayers);
    if (hits.empty()) return {};
    return hits.front().point;
}

// A quarter of the shadow, bent to the ground between two of its sides.
void _addPartialDropQuad(DecalMesh& mesh, const Vector3& centre, const Vector3& to0, const Vector3& to1, float alpha) {
    // Corners rise with the ground by at most kDropSize but never sink below the centre. Where the
    // ground falls away, the shadow stays level and fades instead.
    const auto corner = [&](const Vector3& to) { return centre + Vector3{to.x, clamp(to.y, 0.0f, kDropSize), to.z}; };
    // A side 0.25 m higher or lower than the centre is half visible, and one 0.5 m off is gone.
    const auto seen = [](const Vector3& to) { return 1 - std::min(1.0f, std::abs(to.y) / kDropSize); };
    const auto white = [&](float share) { return Color32(255, 255, 255, std::uint8_t(share * 255 * alpha)); };
    const Vector3 v01 = corner(to0), v10 = corner(to1);
    // The offsets become texture coordinates around the middle: a side at z = 0.5 gives (0.5, 1),
    // so the four quarters together cover the texture once.
    const Vector2 uv{0.5f, 0.5f}, uv0 = Vector2{to0.x, to0.z} * (0.5f / kDropSize),
                                  uv1 = Vector2{to1.x, to1.z} * (0.5f / kDropSize);
    // The fourth corner completes the parallelogram and is as faint as the fainter of its two
    // neighbours. Positions, coordinates and colours must keep the same order.
    mesh.addQuad({centre, v01, v10, v01 + v10 - centre}, {uv, uv + uv0, uv + uv1, uv + uv0 + uv1},
                 {white(1), white(seen(to0)), white(seen(to1)), white(std::min(seen(to0), seen(to1)))});
}

void drawOnGround(ShooterManager& manager, DecalMesh& mesh, const Vector3& place) {
    // Starts 1 m higher, so that ground slightly above the target's feet is still found.
    const Vector3 above = place + Vector3::up;
    const auto middle = groundBelow(manager, above);
    if (!middle) return;
    const auto side = [&](const Vector3& offset) {
        const auto ground = groundBelow(manager, above + offset);
        // The height is relative to the middle. A side without ground counts as 100 m below the
        // target, which makes it fully transparent.
        return Vector3{offset.x, (ground ? ground->y : place.y - kSearched) - middle->y, offset.z};
    };
    // The sides go round in a ring, as each quarter is drawn between one side and the next, and
    // the last joins the first.
    const Vector3 sides[] = {side({0, 0, kDropSize}), side({kDropSize, 0, 0}), side({0, 0, -kDropSize}),
                             side({-kDropSize, 0, 0})};
    // Fades with the target's height: at 1.27 m over the ground the difference is 1.25 m, so half
    // remains.
    const float alpha = 1 - std::min(1.0f, std::abs(middle->y + kAbove - place.y) / kGoneHeight);
    for (int i = 0; i < 4; i++)
        _addPartialDropQuad(mesh, *middle + Vector3::up * kAbove, sides[i], sides[(i + 1) % 4], alpha);
}

} // namespace

void Target::_drawShadow() {
    using ShadowType = ShooterValues::ShadowType;
    const ShadowType type = shooterManager.defs->shadowType;
    DecalManager* decals = DecalManager::instance();
    if (!decals || type == ShadowType::None || type > ShadowType::DropShadowDecal) return;
    DecalMesh& mesh = decals->getDropShadowMesh();
    switch (type) {
    case ShadowType::DropShadow: return mesh.addFlatDecal(interpPos + Vector3::up * kAbove, {1, 0, 1});
    case ShadowType::DropShadowDecal: return mesh.addMeshDecal(interpPos, kDropSize);
    // Gets the remaining types below DropShadowDecal. It alone casts rays, five for a target that
    // has ground beneath it.
    default: return drawOnGround(shooterManager, mesh, interpPos);
    }
}

// ---- colliders

// The box, or the one around a limb, as its object sees it.
static std::optional<Bounds> boxOf(const Collider* collider) {
    if (const auto* box = dynamic_cast<const BoxCollider*>(collider)) return Bounds{box->center(), box->size() / 2};
    const auto* limb = dynamic_cast<const CapsuleCollider*>(collider);
    if (!limb) return {};
    // Bounds takes half sizes. A capsule of radius 0.2 and height 1 along the second axis gives
    // 0.2, 0.5, 0.2.
    std::array<float, 3> extents{limb->radius(), limb->radius(), limb->radius()};
    extents[std::size_t(limb->axis())] = limb->height() / 2;
    return Bounds{limb->center(), {extents[0], extents[1], extents[2]}};
}

void Target::DrawColliders() {
    ResourceManager& resources = *ResourceManager::instance();
    const ResourcePtr look = resources.loadResource("Debug/TransparentCube");
    for (TargetCollider& one : colliders) {
        const auto box = boxOf(one.collider.get());
        // A collider that has its cube already is passed over, so calling this again adds no
        // second one. Shapes without a box are left out too.
        if (one.debugVisObject || !box || one.layer == ShooterManager::kIgnoreLayer) continue;
        SceneObject* place = one.collider->object();
        // The cube hangs on the collider's object, so the local centre fits and the cube moves
        // along with the limb.
        SceneObject* cube = SceneObject::create("Collider", place);
        cube->setLocalPosition(box->center);
        cube->setLocalScale(box->extents * 2);
        cube->add<MeshHolder>()->mesh = Mesh::cube();
        auto* drawn = cube->add<MeshRenderer>();
        if (look) drawn->setMaterial(look->peek<Material>());
        const Tint tint = shooterManager.defs->getDebugColliderColor(place->name);
        if (Material* own = drawn->ownMaterial()) own->setMainColor({tint.r, tint.g, tint.b, tint.a});
        one.debugVisObject = cube;
    }
    resources.unloadResource(look);
}

void Target::HideColliders() {
    // The pointer is cleared together with the cube, so DrawColliders can make a new one later.
    for (TargetCollider& one : colliders)
        if (const engine::Ref<SceneObject> cube = std::exchange(one.debugVisObject, nullptr)) cube->destroy();
}

} // namespace ZOL
