// Darkens the screen, but for up to three places that the player shall look at: things of the world, which are followed
// by the game's camera, or things on the screen.
#pragma once

#include "platform/engine/Maths.h"
#include "platform/movie/MovieClip.h"

#include <array>
#include <optional>
#include <string>

namespace ZOL {

class Vignette : public movie::MovieClip {
public:
    static constexpr int kMaxCutouts = 3;
    static constexpr const char* kDefaultCutID = "__def";
    static constexpr float kDefaultAlpha = 0.4f, kMinAlpha = 0.01f;

    enum class CutoutType { NONE, WORLD, TARGET };
    struct WorldCut {
        engine::Vector3 worldPos, extents; // at the world's scale 1; half sizes
        float rotation = 0;                // kept; the cut-out stands upright
    };
    struct VignetteCut {
        std::string id;
        CutoutType type = CutoutType::NONE; // free
        WorldCut worldCut;
        std::weak_ptr<movie::DisplayObject> targetCut;
        float bufferSpace = 0; // round the cut-out, in the vignette's units

        std::shared_ptr<movie::MovieClip> vignetteCut, vignetteCutRotate, vignetteCutChild; // each in the one before
    };

    static std::shared_ptr<Vignette> create(); // without cut-outs: all is dark

    std::array<VignetteCut, kMaxCutouts> cutouts;
    int cutoutCount = 0;
    // Round things on the screen, as a share of their size on each side.
    float widthPadding = 0.15f, heightPadding = 0.15f;

    void setAlpha(float alpha);
    void updateTargetCut(); // follows; each frame while it can be seen

private:
    void build();
    void onEnterFrame();
    std::optional<movie::Rect> worldRect(const WorldCut& cut) const;
    void place(const VignetteCut& cut, const movie::Rect& area) const;

    engine::MaterialPtr matStencil, mat;
    std::shared_ptr<movie::MovieClip> vignetteBackground;
};

} // namespace ZOL
