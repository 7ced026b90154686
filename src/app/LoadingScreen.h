// Covers everything while the game logs in and loads.
#pragma once

#include "ui/BaseScreen.h"
#include "ui/HubKavelBackground.h"

namespace ZOL {

class LoadingScreen : public BaseScreen {
    SCREEN(LoadingScreen);

public:
    bool isModalScreen() const override { return true; }
    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;

private:
    MovieClipPtr _progressBar;
    std::unique_ptr<HubKavelBackground> _backgroundAsset;
};

} // namespace ZOL
