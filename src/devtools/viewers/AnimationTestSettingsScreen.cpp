/*
 * Edits its own copies of the physics and preview settings and hands both back to the animation
 * screen on closing. Buttons and fields are made when the movie loads, and setAnimationScreen()
 * then fills the copies and corrects what is shown. A submit handler reads its text field, stores
 * a usable value in the copy and keeps the old one if the text is no number. Until the popup
 * closes, nothing typed or switched here reaches the engine or the model.
 */
#include "devtools/viewers/AnimationTestSettingsScreen.h"

#include "core/EnumTable.h"
#include "core/NumberText.h"
#include "platform/engine/Clock.h"
#include "platform/movie/TextField.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(AnimationTestSettingsScreen);

std::shared_ptr<AnimationTestSettingsScreen> AnimationTestSettingsScreen::factory(AnimationTestScreen& screen) {
    const auto made =
        UIUtil::createScreen<AnimationTestSettingsScreen>("UI/AnimationTestScreen.swf:AnimationSettingsPopup", true);
    // This writes to buttons that onMovieLoaded() makes, so the movie has to be loaded by now.
    made->setAnimationScreen(screen);
    return made;
}

void AnimationTestSettingsScreen::onMovieLoaded() {
    using Screen = AnimationTestSettingsScreen;
    _content = find("content");
    UIUtil::keepButton(UIUtil::createButton(_content, "close_button", [this] { _onCloseClick(); }));

    UIUtil::setUIText(_content, "settings_interpolation_selection/header", "Interpolation Mode");
    std::vector<std::string> modes;
    // The choices are the enum's own names, so refreshModelSettings() can find the chosen one by
    // name later.
    for (const auto& mode : enumOf(engine::RigidBody::Interpolation()).entries()) modes.emplace_back(mode.name);
    _interpolationOptions = std::make_unique<OptionSelection>(
        "Select", UIUtil::findUIElem<movie::MovieClip>(_content, "settings_interpolation_selection"), std::move(modes),
        [this](const std::string& mode) { _physicsSettings.ragdollInterpolation = mode; },
        [](const std::string& mode, movie::TextField* text) {
            if (text) text->setText(mode.empty() ? "No Mode Selected" : mode);
        });

    using engine::Physics::sleepThreshold, engine::Physics::solverIterations;
    using NumberText::general;
    // The copies are not filled yet, so the first values come from the engine itself. The
    // animation speed has no counterpart there and stays blank until _updateStaticUI(). A null
    // title leaves the header as the movie has it.
    updateSubPanel("simulation_speed", general(engine::Clock::fixedStep()), nullptr, &Screen::_onSimSpeedSubmit);
    updateSubPanel("animation_multi", "", "Animation Speed Multi", &Screen::_onAnimMultiSubmit);
    updateSubPanel("time_scale", general(engine::Clock::timeScale()), "Time Scale", &Screen::_onTimeScaleSubmit);
    updateSubPanel("iteration_count", std::to_string(solverIterations()), "Physics Iterations",
                   &Screen::_onIterationCountSubmit);
    updateSubPanel("sleep_threshold", general(sleepThreshold()), "Sleep Threshold", &Screen::_onSleepThresholdSubmit);
    // The texts ON and OFF given to these two buttons are only a start. _updateStaticUI() sets
    // them from the real settings.
    _animationForceButton =
        UIUtil::createButton(_content, "animation_force_button", "OFF", [this] { _onAnimationForceClick(); });
    _ragdollCollisionsButton =
        UIUtil::createButton(_content, "ragdoll_collisions_button", "ON", [this] { _onRagdollCollisionsOnClick(); });

    UIUtil::setUIText(_content, "velocity_bar_header", "Ragdoll Velocity Clamp");
    UIUtil::setUIVisible(_content, "velocity_bar_header", false);
    _velocityBar = UIUtil::findUIElem<movie::MovieClip>(_content, "settings_velocity_bar");
    for (const char* end : {"start_time", "end_time"}) UIUtil::setUIVisible(_velocityBar, end, false);
}

// Takes copies, so the screen's own settings stay unchanged while the popup is open. The screen
// itself is only pointed to, and _onCloseClick() needs it again.
void AnimationTestSettingsScreen::setAnimationScreen(AnimationTestScreen& screen) {
    _aniScreen = &screen;
    _physicsSettings = screen.physics();
    _previewSettings = screen.preview();
    _updateStaticUI();
}

void AnimationTestSettingsScreen::onUpdate(float dt) {
    BaseScreen::onUpdate(dt);
    // Repeated on each update, this holds the bar at its start.
    if (_velocityBar) _velocityBar->gotoAndStop(0.0);
}

void AnimationTestSettingsScreen::updateSubPanel(const std::string& controlName, const std::string& currentValue,
                                                 const char* titleName,
                                                 void (AnimationTestSettingsScreen::*callback)()) {
    // Handlers call this with a value alone, which just rewrites the field. Title and callback are
    // given once, at loading, so that later calls don't make another submit button.
    UIUtil::setUIText(_content, controlName + "/current_amount", currentValue);
    if (titleName) UIUtil::setUIText(_content, controlName + "/header", titleName);
    if (callback)
        UIUtil::keepButton(UIUtil::createButton(_content, controlName + "/submit", "Change",
                                                [this, callback] { (this->*callback)(); }));
}

void AnimationTestSettingsScreen::_updateStaticUI() {
    updateSubPanel("animation_multi", NumberText::general(_previewSettings.animationSpeed));
    _animationForceButton->setText(_previewSettings.conserveAnimationForce ? "ON" : "OFF");
    _ragdollCollisionsButton->setText(_previewSettings.ragdollCollisionsActive ? "ON" : "OFF");
}

// ---- what was typed

template<class T>
std::optional<T> AnimationTestSettingsScreen::typed(const std::string& controlName) const {
    // A missing field and a text that is no number both give an empty result, so callers need one
    // check for the two.
    const auto field = UIUtil::findUIElem<movie::TextField>(_content, controlName + "/current_amount");
    return field ? NumberText::tryParse<T>(field->text()) : std::nullopt;
}

void AnimationTestSettingsScreen::_onSimSpeedSubmit() {
    if (const auto step = typed<float>("simulation_speed"))
        _physicsSettings.deltaTime = engine::clamp(*step, kMinTimeStep, kMaxTimeStep);
    // Writing the stored value back shows the user a limit that was applied, or the old step if
    // the text could not be read.
    updateSubPanel("simulation_speed", NumberText::general(_physicsSettings.deltaTime));
}

void AnimationTestSettingsScreen::_onAnimMultiSubmit() {
    // With 1.5 stored, typing "abc" keeps 1.5 and puts it back in the field.
    _previewSettings.animationSpeed = typed<float>("animation_multi").value_or(_previewSettings.animationSpeed);
    updateSubPanel("animation_multi", NumberText::general(_previewSettings.animationSpeed));
}

void AnimationTestSettingsScreen::_onTimeScaleSubmit() {
    _previewSettings.timeScale = typed<float>("time_scale").value_or(_previewSettings.timeScale);
    updateSubPanel("time_scale", NumberText::general(_previewSettings.timeScale));
}

void AnimationTestSettingsScreen::_onIterationCountSubmit() {
    // The solver needs at least one iteration, so 0 and -3 are refused like unreadable text and
    // the old count returns to the field.
    if (const auto count = typed<std::int32_t>("iteration_count"); count && *count > 0)
        _physicsSettings.solverIterationCount = *count;
    updateSubPanel("iteration_count", std::to_string(_physicsSettings.solverIterationCount));
}

void AnimationTestSettingsScreen::_onSleepThresholdSubmit() {
    // Typing 250 stores 100 and -1 stores 0, while the field goes on showing the typed number.
    // Only unreadable text is replaced by the stored value.
    if (const auto energy = typed<float>("sleep_threshold"))
        _physicsSettings.sleepThreshold = engine::clamp(*energy, 0.0f, 100.0f); // what was typed stays
    else
        updateSubPanel("sleep_threshold", NumberText::general(_physicsSettings.sleepThreshold));
}

void AnimationTestSettingsScreen::_onAnimationForceClick() {
    _previewSettings.conserveAnimationForce = !_previewSettings.conserveAnimationForce;
    // The button's text is derived from the flag just changed, so the two can't drift apart.
    _updateStaticUI();
}

void AnimationTestSettingsScreen::_onRagdollCollisionsOnClick() {
    _previewSettings.ragdollCollisionsActive = !_previewSettings.ragdollCollisionsActive;
    _updateStaticUI();
}

void AnimationTestSettingsScreen::_onCloseClick() {
    // The settings are handed over before the popup is destroyed, as the copies are its members.
    // Closing is what applies them: the screen replaces both of its sets and passes them on to the
    // engine and the model's bodies.
    if (_aniScreen) _aniScreen->refreshSettings(_physicsSettings, _previewSettings);
    destroyScreen();
}

} // namespace ZOL
