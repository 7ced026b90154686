/*
 * Finds a layer's number by comparing its name with a fixed table.
 */
#include "platform/engine/Layers.h"

namespace engine {

int layerNamed(std::string_view name) {
    static constexpr struct {
        std::string_view name;
        int layer;
    } kNames[] = {
        {"Default", kLayerDefault},
        {"VillagerUnit", kLayerVillagerUnit},
        {"Background", kLayerBackground},
        {"Ragdoll", kLayerRagdoll},
        {"RenderTarget", kLayerRenderTarget},
        {"DynRenderTarget", kLayerDynRenderTarget},
        {"KavelRenderTarget", kLayerKavelRenderTarget},
    };
    for (const auto& entry : kNames) {
        if (entry.name == name) return entry.layer;
    }
    // Check for this before building a mask: LayerMask::of(-1) would give bit 31, as -1 & 31 is
    // 31. Case counts, so "ragdoll" ends here too.
    return -1;
}

} // namespace engine
