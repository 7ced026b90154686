// How the people feel, and what that adds to production.
#pragma once

#include "ui/TemplateModalScreen.h"
#include "ui/Tooltip.h"

#include <array>

namespace ZOL {

class MoraleScreen : public TemplateModalScreen {
    SCREEN(MoraleScreen);

public:
    static std::shared_ptr<MoraleScreen> factory();

    void onMovieLoaded() override;
    void onUpdate(float dt) override;

private:
    void _updateMorale();
    static std::string reasons();

    // The bar's parts: as many frames as it is long.
    MovieClipPtr _moraleBar, _moraleFill, _lineClip;
    std::array<MovieClipPtr, 3> _moraleLevels; // happy, neutral, angry
    std::vector<MovieClipPtr> _resourceClips;
    std::unique_ptr<Tooltip> _toolTip;
};

} // namespace ZOL
