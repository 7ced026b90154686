#include "shooter/play/ShooterPauseScreen.h"

#include "client/DebugOptions.h"
#include "platform/engine/Preferences.h"
#include "shooter/play/ShooterScreen.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

namespace ZOL {

SCREEN_TYPE(ShooterPauseScreen);

std::shared_ptr<ShooterPauseScreen> ShooterPauseScreen::factory(ShooterScreen& shooterScreen) {
    return UIUtil::createScreen<ShooterPauseScreen>(
        "UI/Global_Settings.swf:Settings_Pause_SH", true,
        ShooterPauseScreenCreationParams{.parentShooterScreen = &shooterScreen});
}

ShooterScreen* ShooterPauseScreen::shooterScreen() const {
    ShooterScreen* screen = params<ShooterPauseScreenCreationParams>().parentShooterScreen;
    return screen && !screen->destroyed() ? screen : nullptr;
}

void ShooterPauseScreen::onMovieLoaded() {
    using engine::Preferences::getInt;
    const auto when = [](bool isLeft) { return isLeft ? State::TOGGLE_LEFT : State::TOGGLE_RIGHT; };
    _handed = toggle("handed", "player_handed", "s_left", "s_right", when(!getInt(ShooterScreen::kSliderAlignKey, 0)),
                     &ShooterPauseScreen::_onHandedToggle);
    _pinchToZoom = toggle("pinchtozoom", "pinch_to_zoom", "state_on", "state_off",
                          when(getInt(ShooterScreen::kPinchToZoom, 1)), &ShooterPauseScreen::_onPinchToZoomToggle);
    const ShooterScreen* const screen = shooterScreen();
    _tapToFire = toggle("taptofire", "tap_to_fire", "state_on", "state_off", when(screen && screen->tapsToShoot()),
                        &ShooterPauseScreen::_onTapToFireToggle);
    _debugButton = UIUtil::createButton(_movie, "btn_debug", [this] { _onDebugPressed(); });
    _debugButton->setVisible(DebugOptions::isForDevelopers());
    MissionPauseScreen::onMovieLoaded();
}

std::unique_ptr<ButtonToggle> ShooterPauseScreen::toggle(const char* name, const char* labelKey, const char* leftKey,
                                                         const char* rightKey, State state,
                                                         void (ShooterPauseScreen::*changed)(State)) {
    UIUtil::setUIText(_movie, std::string("label_") + name, LocaleManager::text(labelKey));
    auto made = std::make_unique<ButtonToggle>(find(std::string("btn_") + name), state,
                                               [this, changed](State now) { (this->*changed)(now); });
    made->left().setText(LocaleManager::text(leftKey));
    made->right().setText(LocaleManager::text(rightKey));
    return made;
}

void ShooterPauseScreen::resumeMission() {
    if (ShooterScreen* screen = shooterScreen()) screen->resume();
}

void ShooterPauseScreen::forfeitMission() {
    if (ShooterScreen* screen = shooterScreen()) screen->forfeit();
}

CostSet ShooterPauseScreen::paidForMission() const {
    const ShooterScreen* screen = shooterScreen();
    return screen && !screen->isDebug() ? screen->campaignDef()->cost : CostSet();
}

void ShooterPauseScreen::_onDebugPressed() {
    ShooterScreen* screen = shooterScreen();
    destroyScreen();
    const ScreenPtr tools =
        UIUtil::reflectScreenSlow("ShooterDebugScreen", "UI/ShooterPauseScreen.swf:PauseScreen", true);
    if (screen && tools) screen->addChild(tools);
}

// ---- how the thumbs play: it counts at once

void ShooterPauseScreen::keep(const char* preference, bool value) {
    engine::Preferences::set(preference, value ? 1 : 0);
    if (ShooterScreen* screen = shooterScreen()) screen->initControlScheme();
}
void ShooterPauseScreen::_onHandedToggle(State state) {
    keep(ShooterScreen::kSliderAlignKey, state == State::TOGGLE_RIGHT);
}
void ShooterPauseScreen::_onPinchToZoomToggle(State state) {
    keep(ShooterScreen::kPinchToZoom, state == State::TOGGLE_LEFT);
}
void ShooterPauseScreen::_onTapToFireToggle(State state) {
    keep(ShooterScreen::kTapToShootKey, state == State::TOGGLE_LEFT);
}

} // namespace ZOL
