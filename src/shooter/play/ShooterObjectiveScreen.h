// What is to be done in a mission, with a button that begins it. No way leads here yet.
#pragma once

#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class ShooterScreen;

class ShooterObjectiveScreen : public BaseScreen {
    SCREEN(ShooterObjectiveScreen);

public:
    void init(ShooterScreen& parentScreen); // whose child it is
    void onMovieLoaded() override;

private:
    void _onStartClicked();

    ShooterScreen* parentShooterScreen = nullptr;
    std::unique_ptr<Button> _start;
};

} // namespace ZOL
