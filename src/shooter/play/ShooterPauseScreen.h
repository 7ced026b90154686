// Holds a hunt still, and lets the player choose how his thumbs play.
#pragma once

#include "missions/MissionPauseScreen.h"

namespace ZOL {

class ShooterScreen;

class ShooterPauseScreen : public MissionPauseScreen {
    SCREEN(ShooterPauseScreen);

public:
    struct ShooterPauseScreenCreationParams : ScreenCreationParams {
        ShooterScreen* parentShooterScreen = nullptr; // the window is its child
    };
    static std::shared_ptr<ShooterPauseScreen> factory(ShooterScreen& shooterScreen);

    void onMovieLoaded() override;

protected:
    void resumeMission() override;
    void forfeitMission() override;
    CostSet paidForMission() const override;

private:
    using State = ButtonToggle::State;

    ShooterScreen* shooterScreen() const; // null once it is gone
    std::unique_ptr<ButtonToggle> toggle(const char* name, const char* labelKey, const char* leftKey,
                                         const char* rightKey, State state, void (ShooterPauseScreen::*changed)(State));
    void keep(const char* preference, bool value);
    void _onDebugPressed();
    void _onHandedToggle(State state);
    void _onPinchToZoomToggle(State state);
    void _onTapToFireToggle(State state);

    std::unique_ptr<Button> _debugButton;
    std::unique_ptr<ButtonToggle> _handed, _pinchToZoom, _tapToFire;
};

} // namespace ZOL
