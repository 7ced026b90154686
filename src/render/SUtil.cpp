/*
 * Moves an object tree to another layer.
 */
#include "render/SUtil.h"

#include "platform/engine/Layers.h"

namespace ZOL::SUtil {

void setLayerRecursive(engine::SceneObject* root, int newLayer, bool forceSet) {
    if (!root) return;
    if (forceSet || root->layer == engine::kLayerDefault) root->layer = newLayer;
    // A child on a different layer keeps it, but the walk still goes on below it.
    for (engine::SceneObject* child : root->children()) setLayerRecursive(child, newLayer, false);
}

} // namespace ZOL::SUtil
