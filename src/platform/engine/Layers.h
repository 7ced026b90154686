// Each object lies on one of 32 layers, for drawing and for physics alike. Cameras, lights and ray casts say which of
// them count by a mask: bit n stands for layer n.
#pragma once

#include <cstdint>
#include <string_view>

namespace engine {

// Those with a name; the game gives numbers of its own to others (10 to 12, 20 to 25).
enum Layer : int {
    kLayerDefault = 0,
    kLayerVillagerUnit = 13,
    kLayerBackground = 14,
    kLayerStill = 15, // what of a background never moves, while its picture is taken
    kLayerRagdoll = 27,
    kLayerRenderTarget = 28,
    kLayerDynRenderTarget = 29,
    kLayerKavelRenderTarget = 30,
};

int layerNamed(std::string_view name); // "Ragdoll"; -1 when there is none

struct LayerMask {
    std::uint32_t bits = ~0u;

    constexpr LayerMask() = default;
    constexpr LayerMask(std::uint32_t bits) : bits(bits) {}
    constexpr operator std::uint32_t() const { return bits; }

    static constexpr LayerMask of(int layer) { return 1u << (layer & 31); }
    constexpr bool has(int layer) const { return bits & of(layer); }
};

} // namespace engine
