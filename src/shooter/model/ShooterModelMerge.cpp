// One mesh of many pieces.
#include "core/ASArray.h"
#include "core/Log.h"
#include "shooter/model/ShooterModel.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

const KitpartRenderers::Pieces* ShooterModel::getKitpartRenderers(bool createIfEmpty) {
    return _kitpartRenderers->get(_resource, createIfEmpty);
}

// Both lists must have the same length. On a mismatch nothing is switched off and _isPaired stays
// false, so the next merge checks again; once paired, later merges skip the check and the loop.
bool ShooterModel::pairWithPieces(const KitpartRenderers::Pieces& pieces) {
    if (_isPaired) return true;
    if (modelRenderersGPU().size() != pieces.size()) {
        Log::Error("Merge error! Model renderers must be same length as kitpart renderers");
        return false;
    }
    for (const engine::Ref<GPUSkinRenderer>& renderer : modelRenderersGPU()) {
        renderer->setEnabled(false);
        if (auto* drawn = renderer->object()->get<MeshRenderer>()) drawn->setEnabled(false);
    }
    return _isPaired = true;
}

// An existing name is refused, not replaced: deleteMerge has to come first. All checks come before
// the new object is created, so a refused merge leaves no half-built one behind.
void ShooterModel::merge(const std::string& mergeName, const MergeFilterF& filter, const ASArray* exclList) {
    if (mergeRenders.contains(mergeName)) return Log::Error("cannot merge " + mergeName + " as it already exists");
    const KitpartRenderers::Pieces* pieces = getKitpartRenderers(true);
    if (!pieces) return Log::Warn("no kitpart renderers could be fetched");
    if (!pairWithPieces(*pieces)) return;

    const auto isExcluded = [exclList](const std::string& name) {
        return exclList && std::ranges::any_of(*exclList, [&](const Value& one) { return one.text() == name; });
    };
    // One flag for each piece, in the order of the pieces. A piece needs both the filter's yes and
    // a name that isn't excluded: of three pieces, a filter that takes the first two and a list
    // that names the second give true, false, false.
    std::vector<bool> chosen;
    for (const engine::Ref<GPUSkinRenderer>& piece : *pieces)
        chosen.push_back((!filter || filter(*piece)) && !isExcluded(piece->object()->name));

    SceneObject* merged = SceneObject::create(mergeName, _meshContainer ? _meshContainer.get() : _model.get());
    if (_modelLayer != -1) merged->layer = _modelLayer;
    merged->add<MeshHolder>()->mesh = _kitpartRenderers->getMergedMesh(_resource, chosen);
    auto* drawn = merged->add<MeshRenderer>();
    // The whole mesh gets a single material, the first one of the first piece, even when that
    // piece wasn't chosen.
    if (const auto* first = pieces->front()->object()->get<MeshRenderer>())
        drawn->setMaterials({first->materials().empty() ? nullptr : first->materials().front()});
    drawn->setEnabled(false);
    auto* skin = merged->add<GPUSkinRenderer>();
    // The bones come from this model's own renderer, while mesh, material and projAdjust come from
    // the pieces fetched for the resource.
    skin->bones = modelRenderersGPU().front()->bones;
    skin->projAdjust = pieces->front()->projAdjust;
    skin->localBoneCalculation = true;
    skin->EnableManualDraw(drawnFrom(), _rootWorldDelta);
    skin->SetVisible(_isMeshesVisible);
    skin->init();
    _renderersGPU->push_back(skin);
    applyLightingFeatures(*skin);
    // Entered before the switch, because switchToMerge looks the name up. The newest merge is thus
    // the one that shows.
    mergeRenders[mergeName] = merged;
    switchToMerge(mergeName);
}

// All others go off, also those that were switched on together with the whole model.
bool ShooterModel::switchToMerge(const std::string& name) {
    const auto found = mergeRenders.find(name);
    // Leaves before anything is changed, so an unknown name keeps the current merge on.
    if (found == mergeRenders.end() || !found->second) return false;
    for (const auto& [other, merged] : mergeRenders)
        if (merged) merged->setActive(other == name);
    _curMergedObj = found->second;
    if (auto* skin = _curMergedObj->get<GPUSkinRenderer>()) _skin = skin;
    return true;
}

void ShooterModel::deleteMerge(const std::string& name) {
    const auto found = mergeRenders.find(name);
    if (found == mergeRenders.end()) return Log::Warn("cannot delete " + name + ", does not exist");
    if (found->second) found->second->destroy();
    mergeRenders.erase(found);
}

void ShooterModel::deleteAllMerges() {
    for (const auto& [name, merged] : mergeRenders)
        if (merged) merged->destroy();
    mergeRenders.clear();
}

} // namespace ZOL
