/*
 * Edits a private copy of the push values while the window is open. setAnimationScreen fills
 * _settings from the viewer, the bars and the button change it, and onUpdate draws the bars from
 * it. Only close passes it back, so the viewer's own values stay as they were until then.
 */
#include "devtools/viewers/AnimationForceSettingsScreen.h"

#include "core/NumberText.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(AnimationForceSettingsScreen);

constexpr float kLeast = AnimationPreviewSettings::kRagdollForceMin;
// With limits of 5 and 150 the range is 145, so a bar at 0.5 means 0.5 * 145 + 5 = 77.5.
constexpr float kRange = AnimationPreviewSettings::kRagdollForceMax - kLeast;

std::shared_ptr<AnimationForceSettingsScreen> AnimationForceSettingsScreen::factory(AnimationTestScreen& screen) {
    const auto made =
        UIUtil::createScreen<AnimationForceSettingsScreen>("UI/AnimationTestScreen.swf:ForceSettingsPopup", true);
    // Needs the movie's parts: it ends in showPositionForce, which writes to the button made in
    // onMovieLoaded.
    made->setAnimationScreen(screen);
    return made;
}

void AnimationForceSettingsScreen::onMovieLoaded() {
    _content = find("content");
    UIUtil::keepButton(UIUtil::createButton(_content, "close_button", [this] { close(); }));
    _forceBar = UIUtil::findUIElem<movie::MovieClip>(_content, "ragdoll_force_bar");
    _scaleBar = UIUtil::findUIElem<movie::MovieClip>(_content, "ragdoll_scale_bar");
    _forceDrag =
        std::make_unique<DragBar>(_forceBar, [this](float share) { _settings.ragdollForce = share * kRange + kLeast; });
    _scaleDrag = std::make_unique<DragBar>(_scaleBar, [this](float share) { _settings.ragdollScale = share; });
    _positionForceButton = UIUtil::createButton(_content, "position_force_button", "OFF", [this] {
        _settings.positionForce = !_settings.positionForce;
        showPositionForce();
    });
}

void AnimationForceSettingsScreen::setAnimationScreen(AnimationTestScreen& screen) {
    _aniScreen = &screen;
    _settings = {.ragdollForce = screen.preview().ragdollForce,
                 .ragdollScale = screen.physics().ragdollPositionalForceScale,
                 .positionForce = screen.preview().positionForce};
    showPositionForce();
}

void AnimationForceSettingsScreen::showPositionForce() {
    _positionForceButton->setText(_settings.positionForce ? "ON" : "OFF");
}

void AnimationForceSettingsScreen::onUpdate(float dt) {
    BaseScreen::onUpdate(dt);
    // The reverse of what the drag does: 77.5 becomes (77.5 - 5) / 145 = 0.5.
    UIUtil::setProgressBar(_forceBar, (_settings.ragdollForce - kLeast) / kRange);
    UIUtil::setProgressBar(_scaleBar, _settings.ragdollScale);
    UIUtil::setUIText(_forceBar, "current_time", "Force: " + NumberText::general(_settings.ragdollForce));
    // The cast cuts off the fraction, so 0.756 is shown as 75%.
    UIUtil::setUIText(_scaleBar, "current_time",
                      NumberText::fillWith("Scale: {0}%", int(_settings.ragdollScale * 100)));
    for (const MovieClipPtr& bar : {_forceBar, _scaleBar})
        for (const char* end : {"start_time", "end_time"}) UIUtil::setUIVisible(bar, end, false);
}

// Both the close button and the back key end here, so there is no way to leave without handing the
// values over.
void AnimationForceSettingsScreen::close() {
    if (_aniScreen) _aniScreen->refreshSettings(_settings);
    destroyScreen();
}

} // namespace ZOL
