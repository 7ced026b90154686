// Shown on a device that nobody has played on yet.
#pragma once

#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class LoginScreen : public BaseScreen {
    SCREEN(LoginScreen);

public:
    void onMovieLoaded() override;
    void onPlayButton();

private:
    std::unique_ptr<Button> _play;
};

} // namespace ZOL
