/*
 * Gathers the skinned pieces of a model's template and welds chosen ones into a single mesh on
 * demand. Both results are kept, the pieces by resource and the meshes by which pieces were
 * chosen. A kit comes about in get, which must have succeeded before getMergedMesh, as at() throws
 * for a resource it doesn't know.
 */
#include "shooter/model/KitpartRenderers.h"

#include "core/Log.h"

namespace ZOL {

using namespace engine;

const KitpartRenderers::Pieces* KitpartRenderers::get(const ResourcePtr& resource, bool createIfEmpty) {
    if (const auto known = _kits.find(resource); known != _kits.end()) return &known->second.pieces;
    const auto model = resource ? resource->peek<Template>() : nullptr;
    if (!createIfEmpty || !model) return nullptr;
    const auto found = model->root()->getAllBelow<GPUSkinRenderer>(Inactive::Include);
    if (found.empty()) {
        Log::Error("Error merging! Could not find any GPUSkinRenderers on model");
        return nullptr;
    }
    Kit& kit = _kits[resource];
    kit.pieces.assign(found.begin(), found.end());
    return &kit.pieces;
}

MeshPtr KitpartRenderers::getMergedMesh(const ResourcePtr& resource, const std::vector<bool>& chosen) {
    Kit& kit = _kits.at(resource);
    MeshPtr& mesh = kit.merged[chosen];
    if (!mesh) mesh = merge(kit.pieces, chosen);
    return mesh;
}

MeshPtr KitpartRenderers::merge(const Pieces& pieces, const std::vector<bool>& chosen) {
    std::vector<Mesh::Piece> parts;
    std::vector<BoneWeight> weights;
    for (size_t i = 0; i < pieces.size(); i++) {
        const MeshPtr part = chosen[i] ? pieces[i]->mesh() : nullptr;
        if (!part) continue;
        parts.push_back({part, pieces[i]->object()->toWorld()});
        // Appended in the same order as `parts`, so that the weights line up with the combined
        // vertices.
        weights.insert(weights.end(), part->boneWeights().begin(), part->boneWeights().end());
    }
    std::vector<Matrix> bindPoses;
    // A missing bone still takes up its place, or the indices of the bones after it would shift.
    for (const engine::Ref<SceneObject>& bone : pieces.front()->bones)
        bindPoses.push_back(bone ? bone->toLocal() : Matrix());
    const MeshPtr whole = Mesh::combine(parts);
    whole->setBoneWeights(weights);
    whole->setBindPoses(bindPoses);
    return whole;
}

} // namespace ZOL
