// Holds a mission still: volumes, how the thumbs play, back into the street or out of it.
#pragma once

#include "render/VolumeBars.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class ShooterScreen;

class ShooterPauseScreen : public TemplateModalScreen {
    SCREEN(ShooterPauseScreen);

public:
    struct ShooterPauseScreenCreationParams : ScreenCreationParams {
        ShooterScreen* parentShooterScreen = nullptr; // the window is its child
    };
    static std::shared_ptr<ShooterPauseScreen> factory(ShooterScreen& shooterScreen);

    void onMovieLoaded() override;
    void onBackPressed() override;
    void enableForfeit(bool enable);

private:
    using State = ButtonToggle::State;

    ShooterScreen* shooterScreen() const; // null once it is gone
    std::unique_ptr<ButtonToggle> toggle(const char* name, const char* labelKey, const char* leftKey,
                                         const char* rightKey, State state, void (ShooterPauseScreen::*changed)(State));
    void keep(const char* preference, bool value);
    void _onResumePressed();
    void _onForfeitPressed();
    void _onDebugPressed();
    void _onHandedToggle(State state);
    void _onPinchToZoomToggle(State state);
    void _onTapToFireToggle(State state);

    std::unique_ptr<Button> forfeitButton, _resumeButton, _debugButton;
    std::unique_ptr<ButtonToggle> _handed, _pinchToZoom, _tapToFire;
    std::unique_ptr<VolumeBars> _volumes;
};

} // namespace ZOL
