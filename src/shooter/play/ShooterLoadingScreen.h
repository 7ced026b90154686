// How far a mission is with loading.
#pragma once

#include "ui/BaseScreen.h"

namespace ZOL {

class ShooterLoadingScreen : public BaseScreen {
    SCREEN(ShooterLoadingScreen);

public:
    static std::shared_ptr<ShooterLoadingScreen> factory();

    void onMovieLoaded() override;
    void setLoadProgress(float percentage); // a share
    void setLoadText(const std::string& loadText);
    void setHintText(const std::string& hintText);

private:
    MovieClipPtr progress_bar;
};

} // namespace ZOL
