/*
 * Turns renderers into entries of a Picture: each draw builds a Thing from the object's transform
 * and the renderer's settings, then adds it with a mesh and the materials. MeshRenderer gets its
 * mesh from the MeshHolder beside it, while SkinnedRenderer has its own and computes a place and a
 * rotation per bone on every draw.
 */
#include "platform/engine/drawing/MeshRenderer.h"

#include "platform/engine/Fields.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Picture.h"

namespace engine {

namespace {

// Clips reach beyond the rest pose.
Bounds doubled(const Bounds& bounds) { return {bounds.center, bounds.extents * 2}; }

Picture::Thing thingOf(const Renderer& renderer, const Bounds& bounds) {
    return {.toWorld = renderer.object()->toWorld(),
            .center = bounds.center,
            .layer = renderer.object()->layer,
            .castsShadows = renderer.castsShadows,
            .receivesShadows = renderer.receivesShadows,
            .lightmap = renderer.lightmap,
            .lightmapPlace = renderer.lightmapPlace};
}

} // namespace

void MeshHolder::visitFields(Fields& fields) { fields("mesh", mesh); }

// The holder is looked up once and remembered; while none is found, each call looks again. Its
// mesh is read every time, so exchanging it shows at the next draw.
Mesh* MeshRenderer::mesh() const {
    if (!holder_) holder_ = object()->get<MeshHolder>();
    return holder_ ? holder_->mesh.get() : nullptr;
}

Bounds MeshRenderer::bounds() const {
    const Mesh* shown = mesh();
    if (!shown) return {object()->position(), {}};
    const bool hasBones = !shown->bindPoses().empty();
    return (hasBones ? doubled(shown->bounds) : shown->bounds).transformed(object()->toWorld());
}

void MeshRenderer::draw(Picture& picture) {
    if (Mesh* shown = mesh()) picture.add(thingOf(*this, bounds()), *shown, materials());
}

// Equal counts let one index serve bones, bind poses and bind rotations alike. Single bones may
// still be null, which the callers check themselves.
bool SkinnedRenderer::isComplete() const {
    return mesh && !bones.empty() && bones.size() < kMostBones && bones.size() == mesh->bindPoses().size();
}

Bounds SkinnedRenderer::bounds() const {
    if (!isComplete() || !bones[0]) return {object()->position(), {}};
    // The first bind pose leads from the mesh into the space of bone 0, and that bone's transform
    // from there into the world. The box therefore follows bone 0, not this object.
    return doubled(mesh->bounds).transformed(bones[0]->toWorld() * mesh->bindPoses()[0]);
}

void SkinnedRenderer::draw(Picture& picture) {
    if (!isComplete()) return;
    // What each bone has done to its part of the mesh since the bind pose, as this object sees it.
    BonesBlock block;
    const Matrix toLocal = object()->toLocal();
    const Quaternion back = object()->rotation().inverse();
    for (size_t i = 0; i < bones.size(); i++) {
        const SceneObject* bone = bones[i];
        // A missing bone leaves its entry as a new BonesBlock has it.
        if (!bone) continue;
        // Read from the right: out of the bind pose into the bone's space, on into the world, then
        // back into this object's space. A bone still turned as in its bind pose gives no turn at
        // all.
        const Quaternion turned = back * bone->rotation() * mesh->bindRotations()[i];
        // This is where the mesh's origin has gone with the bone. Without scales, turning a vertex
        // by the rotation and adding this place gives its posed position.
        block.places[i] = Vector4(toLocal.point(bone->toWorld().point(mesh->bindPoses()[i].position())), 1);
        block.rotations[i] = turned.parts();
    }
    Picture::Thing thing = thingOf(*this, bounds());
    // The block lives on this function's stack, so the pointer is good only until draw() returns.
    thing.bones = &block;
    picture.add(thing, *mesh, materials());
}

void SkinnedRenderer::visitFields(Fields& fields) {
    Renderer::visitFields(fields);
    fields("mesh", mesh);
    fields("bones", bones);
    fields("rootBone", rootBone);
}

} // namespace engine
