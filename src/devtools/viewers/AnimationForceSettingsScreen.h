// How hard a ragdoll is pushed, and how much of that its hips get. The window hands its values over when it closes.
#pragma once

#include "devtools/viewers/AnimationTestScreen.h"

namespace ZOL {

class AnimationForceSettingsScreen : public BaseScreen {
    SCREEN(AnimationForceSettingsScreen);

public:
    static std::shared_ptr<AnimationForceSettingsScreen> factory(AnimationTestScreen& screen);
    void setAnimationScreen(AnimationTestScreen& screen);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { close(); }

private:
    void close();
    void showPositionForce();

    AnimationTestScreen* _aniScreen = nullptr; // its parent
    ForceSettings _settings;
    MovieClipPtr _content, _forceBar, _scaleBar;
    std::unique_ptr<DragBar> _forceDrag, _scaleDrag;
    std::unique_ptr<Button> _positionForceButton;
};

} // namespace ZOL
