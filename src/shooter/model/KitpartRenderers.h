// What the copies of a model share as long as a mission lasts: the pieces of its template, and the meshes that these
// have been merged to. However many figures of a kind come, their meshes are put together once.
#pragma once

#include "content/ResourceManager.h"
#include "render/model/GPUSkinRenderer.h"

#include <map>
#include <memory>
#include <vector>

namespace ZOL {

class KitpartRenderers {
public:
    using Pieces = std::vector<engine::Ref<GPUSkinRenderer>>;

    // Null for a model without any, which the log tells, and for one that nobody has asked for if `createIfEmpty` isn't
    // set.
    const Pieces* get(const ResourcePtr& resource, bool createIfEmpty);

    // One mesh of the pieces that are chosen, in their order, on the bones of the first one.
    engine::MeshPtr getMergedMesh(const ResourcePtr& resource, const std::vector<bool>& chosen);

private:
    struct Kit {
        Pieces pieces;
        std::map<std::vector<bool>, engine::MeshPtr> merged;
    };
    static engine::MeshPtr merge(const Pieces& pieces, const std::vector<bool>& chosen);

    std::map<ResourcePtr, Kit> _kits;
};
using KitpartRenderersPtr = std::shared_ptr<KitpartRenderers>;

} // namespace ZOL
