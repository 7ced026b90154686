// Covers everything while the game logs in and loads.
#pragma once

#include "ui/BaseScreen.h"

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
};

} // namespace ZOL
