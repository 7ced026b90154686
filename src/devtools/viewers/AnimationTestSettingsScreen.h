// The engine's settings while models are looked at: physics, time, how fast clips run. What is typed counts when its
// "Change" is pressed, and reaches the viewer when the window closes.
#pragma once

#include "devtools/viewers/AnimationTestScreen.h"

namespace ZOL {

class AnimationTestSettingsScreen : public BaseScreen {
    SCREEN(AnimationTestSettingsScreen);

public:
    static constexpr float kMaxTimeStep = 1, kMinTimeStep = 0.001f; // s

    static std::shared_ptr<AnimationTestSettingsScreen> factory(AnimationTestScreen& screen);
    void setAnimationScreen(AnimationTestScreen& screen);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { _onCloseClick(); }

private:
    void updateSubPanel(const std::string& controlName, const std::string& currentValue,
                        const char* titleName = nullptr, void (AnimationTestSettingsScreen::*callback)() = nullptr);
    template<class T>
    std::optional<T> typed(const std::string& controlName) const;
    void _updateStaticUI();
    void _onSimSpeedSubmit();
    void _onAnimMultiSubmit();
    void _onTimeScaleSubmit();
    void _onIterationCountSubmit();
    void _onSleepThresholdSubmit();
    void _onAnimationForceClick();
    void _onRagdollCollisionsOnClick();
    void _onCloseClick();

    AnimationTestScreen* _aniScreen = nullptr; // its parent
    ShooterPhysicsDefs _physicsSettings;
    AnimationPreviewSettings _previewSettings;
    MovieClipPtr _content, _velocityBar;
    std::unique_ptr<OptionSelection> _interpolationOptions;
    std::unique_ptr<Button> _animationForceButton, _ragdollCollisionsButton;
};

} // namespace ZOL
