// Thumbs on the mission: drags turn the view, two fingers and the slider zoom, a tap may fire. Lengths are inches, so
// that it feels the same on every device.
#include "shooter/play/ShooterScreen.h"

#include "defs/TutorialInterests.h"
#include "platform/engine/Preferences.h"
#include "platform/gestures/Gestures.h"
#include "platform/movie/StageHost.h"
#include "shooter/play/ShooterHud.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/InputHandler.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using engine::Vector2;
using gestures::Finger;
using GestureState = gestures::Gesture::State;
namespace Preferences = engine::Preferences;

namespace {

constexpr int kNoFinger = -1;
constexpr float sliderBonusArea = 70; // a thumb's, round the slider, in units of its clip
constexpr float kMouseSlip = 6;       // pixels that a mouse may go while it clicks, in a window of any size

// As the player has it, within what the data allow: the least, the most, the usual.
float sensitivity(const char* preference, const std::vector<float>& range) {
    if (range.size() < 3) return Preferences::getFloat(preference, 1);
    return Preferences::has(preference) ? engine::clamp(Preferences::getFloat(preference), range[0], range[1])
                                        : range[2];
}

bool liking(const char* preference, std::int32_t usual) {
    if (!Preferences::has(preference)) Preferences::set(preference, int(usual));
    return Preferences::getInt(preference) != 0;
}

// The sides of the smallest box about them, as one length.
float gapOf(const std::vector<const Finger*>& fingers) {
    Vector2 low = fingers.front()->position, high = low;
    for (const Finger* finger : fingers) {
        low = {std::min(low.x, finger->position.x), std::min(low.y, finger->position.y)};
        high = {std::max(high.x, finger->position.x), std::max(high.y, finger->position.y)};
    }
    return (high - low).length();
}

Vector2 middleOf(const std::vector<const Finger*>& fingers) {
    Vector2 sum;
    for (const Finger* finger : fingers) sum += finger->position;
    return sum / float(fingers.size());
}

} // namespace

// ---- who gets a touch

// A thumb on a button is that button's alone: the other one goes on turning the view, and doesn't begin a pinch.
bool ShooterScreen::_isGuiTouch(Vector2 position) {
    static const std::array<movie::Name, 6> kInputBlockers = {"fireBtn", "reloadBtn",   "abilityBtn",
                                                              "zoomBtn", "settingsBtn", "swapWeaponBtn"};
    movie::StageHost& main = *ScreenManager::instance()->mainClip();
    const auto under = main.stage()->objectUnder(main.toStage(position));
    for (const movie::DisplayObject* object = under.get(); object; object = object->parent())
        if (std::ranges::find(kInputBlockers, object->name) != kInputBlockers.end()) return true;
    return false;
}

void ShooterScreen::bindControls() {
    const auto press = [this](const char* name, auto act) {
        return UIUtil::createButtonPress(UIUtil::findUIElem<movie::MovieClip>(_buttons, name),
                                         [this, act](Button::Animation animation, Button::Status) {
                                             if (animation == Button::Animation::PRESSED && _isShooterActive()) act();
                                         });
    };
    _fireBtn = press("fireBtn", [this] { doFire(); });
    _reloadBtn = press("reloadBtn", [this] { doReload(); });
    _zoomBtn = press("zoomBtn", [this] { toggleZoom(); });
    _abilityBtn = press("abilityBtn", [this] { useAbility(); });
    _swapWeaponBtn = press("swapWeaponBtn", [this] { switchWeapon(); });
    _settingsBtn = UIUtil::createButton(_top, "settingsBtn", [this] {
        if (_isShooterActive()) pause();
    });
    _zoomSlider = UIUtil::findUIElem<movie::MovieClip>(_bottom, "sliderContainer");
    if (const auto slider = UIUtil::findUIElem<movie::MovieClip>(_zoomSlider, "zoomSlider")) {
        _sliderComponent = std::make_unique<Slider>(
            slider, [this](float level) { _onZoomChanged(level); }, nullptr, Slider::Direction::VERTICAL, 1.0f, 0.0f);
        _sliderComponent->setValue(0);
        _zoomSlider->mouseEnabled = false; // fingers move it as gestures
    }

    InputHandler& input = *InputHandler::instance();
    input.EnableMultiTouch(true);
    input.setDragTolerance(_defs->minDragDist);
    input.setMaxTapDuration(_defs->tapMaxTime);
    input.customGuiDelegate = [](Vector2 position, bool) { return _isGuiTouch(position); };
    gestures::Gestures::filter = [](int, Vector2 position) { return !_isGuiTouch(position); };
    _isInputBound = true;
}

void ShooterScreen::bindGestures() {
    InputHandler::instance()->onDrag.add(this, &ShooterScreen::onDrag);
    InputHandler::instance()->onTap.add(this, &ShooterScreen::onTap);
    for (const Finger& finger : gestures::Gestures::fingers()) letRest(finger); // they hold the phone
    _updateSensitivity();
}

// At the end, and again when the screen goes: by then another one may have bound its own.
void ShooterScreen::_removeInputDelegates() {
    if (!std::exchange(_isInputBound, false)) return;
    gestures::Gestures::filter = nullptr;
    InputHandler* const input = InputHandler::instance();
    if (!input) return;
    input->onDrag.remove(this, &ShooterScreen::onDrag);
    input->onTap.remove(this, &ShooterScreen::onTap);
    input->EnableMultiTouch(false);
    input->customGuiDelegate = nullptr;
    input->locked = false;
}

// ---- as the player likes it

void ShooterScreen::_updateSensitivity() {
    _pixelsToInches = gestures::Gestures::pixelsToInches(1);
    _rotationPerInch = sensitivity(kDragSensitivityKey, _defs->deltaPerInch);
    _accelerationMulti = sensitivity(kAccelSensitivityKey, _defs->accelerationMulti);
    _accelerateThreshold = sensitivity(kAccelThresholdKey, _defs->accelThreshold);
}

void ShooterScreen::initControlScheme() {
    if (Preferences::has(kTapToShootKey)) _tapToShoot = Preferences::getInt(kTapToShootKey) != 0;
    _pinchToZoom = liking(kPinchToZoom, _defs->controlDefaultPinchToZoom);
    const bool isRight = liking(kSliderAlignKey, _defs->controlDefaultSliderAlignment);
    if (_buttons) _buttons->gotoAndStop(isRight ? "right" : "left");
    if (_zoomSlider) _zoomSlider->gotoAndStop(isRight ? "right_slider" : "left_slider");
    chooseZoomControl();
}

// A gun whose sight has one level has a button instead of the slider.
void ShooterScreen::chooseZoomControl() {
    const WeaponEquip* const weapon = shooterManager ? player().getWeapon() : nullptr;
    const bool hasRange = weapon && weapon->statsDef()->minZoom != weapon->statsDef()->maxZoom;
    if (_zoomSlider) _zoomSlider->setVisible(hasRange);
    _zoomBtn->setVisible(!hasRange);
}

// The slider follows another weapon, and a zoom that has changed by itself.
void ShooterScreen::updateZoomControl() {
    const WeaponEquip* const weapon = player().getWeapon();
    if (!weapon) return;
    const bool isOther = std::exchange(_lastWeapon, weapon) != weapon;
    if (isOther) chooseZoomControl();
    if (std::exchange(player().zoomForceChanged, false) || isOther) matchSliderToZoom();
    const bool canZoom = player().canZoom();
    if (_zoomSlider) _zoomSlider->alpha = canZoom ? 1 : 0.5f;
    _zoomBtn->setEnabled(canZoom);
}

// ---- the slider: its upper part goes from the least zoom to the most, at its foot there is none

namespace {

constexpr float kLeastZoomAt = 0.8625f; // from the top, as a share of the way

}

void ShooterScreen::_onZoomChanged(float newZoomLevel) {
    if (!shooterManager) return;
    const float fromTop = 1 - newZoomLevel;
    player().setZoomSlider(fromTop >= kLeastZoomAt ? (kLeastZoomAt - fromTop) / (1 - kLeastZoomAt)
                                                   : 1 - fromTop / kLeastZoomAt);
}

void ShooterScreen::matchSliderToZoom() {
    const WeaponEquip* const weapon = shooterManager ? player().getWeapon() : nullptr;
    if (!weapon || !_sliderComponent) return;
    _sliderComponent->updateSliderPosWithValue(
        weapon->currentZoomLevel == 1 ? 1 : kLeastZoomAt * (1 - player().getRawZoomPercentage()));
}

bool ShooterScreen::canTouchSlider() const {
    return _sliderComponent && player().canZoom() && _zoomSlider->visible() && _bottom->visible();
}

void ShooterScreen::releaseSliderFinger() {
    if (fingerId != kNoFinger && !gestures::Input::fingerDown(fingerId))
        ignoreFinger = std::exchange(fingerId, kNoFinger);
}

bool ShooterScreen::grabSlider(const Finger& finger) {
    if (!canTouchSlider() || fingerId != kNoFinger) return false;
    const movie::MovieClip& clip = *_sliderComponent->getMovieClip();
    const movie::Point at = clip.globalToLocal(ScreenManager::instance()->mainClip()->toStage(finger.position));
    // A mouse that points beside it fires, or turns the view.
    const bool isNear = gestures::Input::isMouse()
                            ? clip.bounds().contains(at)
                            : at.x >= -sliderBonusArea && at.y >= -sliderBonusArea &&
                                  at.x < clip.width() + sliderBonusArea && at.y < clip.height() + sliderBonusArea;
    if (!isNear) return false;
    _sliderComponent->updateSliderPosGlobal(finger.position);
    fingerId = finger.index;
    return true;
}

// ---- gestures

bool ShooterScreen::_isShooterActive() const {
    return shooterManager &&
           (shooterManager->getCurState() == State::Active || (pauseControlActive && _pauseScreen.expired()));
}

void ShooterScreen::onTap(gestures::TapGesture& gesture) {
    const Finger& finger = gesture.fingers.front();
    const bool beganHere = std::erase(_tapping, finger.index) > 0; // and not on the window that lets it go on
    if (gesture.state == GestureState::Started) {
        if (finger.index == ignoreFinger) ignoreFinger = kNoFinger; // it has come down anew
        std::erase_if(_resting, [&](const Finger& one) { return one.index == finger.index; });
        for (const Finger& other : gestures::Gestures::fingers()) {
            if (!hasLeft(other.startPosition, other)) continue;
            letRest(finger);
            if (!hasLeft(gestures::Gestures::restPlace(other.index), other))
                letRest(other); // it has turned the view before
        }
        // The mission goes on while its window still closes.
        if (!_isShooterActive() || ScreenManager::instance()->front() != this) return letRest(finger);
        _tapping.push_back(finger.index);
        InputHandler::instance()->setDragTolerance(
            gestures::Input::isMouse() ? kMouseSlip / gestures::Gestures::centimetersToPixels(1) : _defs->minDragDist);
        grabSlider(finger);
        return;
    }
    if (!_isShooterActive()) return;
    const bool isLong = gesture.state == GestureState::Failed && gesture.seconds > _defs->tapMaxTime;
    if (isLong && gestures::Gestures::fingers().size() == 1) letRest(finger);
    if (!_tapToShoot || !beganHere || gesture.state != GestureState::Ended) return;
    if (finger.index == fingerId || finger.index == ignoreFinger) return;
    const WeaponEquip* const weapon = player().getWeapon();
    if (weapon && weapon->IsReloading())
        doReload();
    else
        doFire();
}

void ShooterScreen::onDrag(gestures::DragGesture& gesture) {
    if (!_isShooterActive()) return _endPinch(); // it may have been paused in the middle of one
    if (canTouchSlider() && fingerId != kNoFinger) {
        if (const Finger* finger = gesture.find(fingerId))
            _sliderComponent->updateSliderPosGlobal(finger->position);
        else
            releaseSliderFinger(); // or it joins the drag as soon as it moves
    }
    if (gesture.phase == gestures::Gesture::Phase::Ended || gesture.state == GestureState::Failed) {
        ignoreFinger = kNoFinger;
        return _endPinch();
    }
    _turning.clear();
    for (const Finger& finger : gesture.fingers)
        if (finger.index != fingerId && finger.index != ignoreFinger &&
            (gesture.fingers.size() == 1 || (!isResting(finger) && !mayShoot(finger))))
            _turning.push_back(&finger);
    if (gestures::Input::isMouse()) // only a thumb shoots though it has slipped
        for (const Finger* finger : _turning) std::erase(_tapping, finger->index);
    ignoreFinger = kNoFinger;

    float inches = _pixelsToInches;
    if (_pinchToZoom && !pinch(inches)) return;

    Vector2 moved;
    for (const Finger* finger : _turning) moved += finger->movement();
    const float length = moved.length() * inches;
    if (length == 0) return;
    const float faster = std::max(length - _accelerateThreshold, 0.0f) * (_accelerationMulti - 1);
    moved *= inches * (1 + faster) * _rotationPerInch;
    if (!player().isPulling() && !player().controlFreeze) player().setRotDelta(moved.x, moved.y);
}

bool ShooterScreen::hasLeft(Vector2 place, const Finger& finger) const {
    constexpr float kStill = 0.1f; // inches
    return (finger.position - place).length() * _pixelsToInches > kStill;
}

void ShooterScreen::letRest(const Finger& finger) {
    std::erase_if(_resting, [&](const Finger& one) { return one.index == finger.index; });
    _resting.push_back(finger);
}

// A thumb that lies on the glass makes no pinch of what the other one does, until it moves.
bool ShooterScreen::isResting(const Finger& finger) {
    std::erase_if(_resting,
                  [&](const Finger& one) { return one.index == finger.index && hasLeft(one.position, finger); });
    return std::ranges::count(_resting, finger.index, &Finger::index) > 0;
}

// Nor does one that taps to shoot, while the other one turns the view.
bool ShooterScreen::mayShoot(const Finger& finger) const {
    return _tapToShoot && std::ranges::find(_tapping, finger.index) != _tapping.end();
}

// False while it is so strong that the view stands still.
bool ShooterScreen::pinch(float& inches) {
    if (!player().canZoom() || _turning.size() < 2) {
        _endPinch();
        return true;
    }
    const float gap = gapOf(_turning);
    const bool goesOn = std::exchange(_pinching, _turning.size()) == _turning.size();
    const float change = goesOn ? (gap - _lastPinchGap) * _pixelsToInches : 0;
    if (goesOn) {
        const float zoom = change * _defs->zoomDeltaPerInch;
        if (_defs->gestureZoomPinch)
            player().setZoomDeltaAroundPoint(zoom, middleOf(_turning));
        else
            player().setZoomDelta(zoom);
        matchSliderToZoom();
    }
    _lastPinchGap = gap;
    if (!player().isScoped()) return std::abs(change) <= _defs->pinchDragBlockDist;
    inches *= _defs->pinchDragMult;
    return true;
}

void ShooterScreen::_endPinch() {
    if (std::exchange(_pinching, 0) > 0) player().finishPinch();
}

// ---- what the buttons do

void ShooterScreen::doFire() {
    if (_isShooterActive()) player().fire();
}

void ShooterScreen::doReload() {
    if (!_isShooterActive()) return;
    TutorialManager::sendInterest(TutorialInterests::kShooterPlayerReload, nullptr);
    player().reload();
}

// That it recovers is seen; that another way of aiming is needed for it is told.
void ShooterScreen::useAbility() {
    const WeaponEquip* const weapon = player().getWeapon();
    const bool isForSights = player().GetAbility() == WeaponEquip::Ability::Insight;
    if (weapon && !weapon->IsAbilityActive() && !weapon->CanUseAbility() &&
        weapon->abilityCooldownTimer <= SFix::Zero && weapon->IsScoped() != isForSights && !player().waitsForSight())
        _hud->answer(isForSights ? "sh_eye_scope" : "sh_eye_hip");
    player().toggleAbility();
}

void ShooterScreen::switchWeapon() {
    if (!_isShooterActive()) return;
    if (player().weapons.size() < 2) return _hud->answer("sh_no_other_gun");
    if (!_swapWeaponBtn->enabled()) return;
    TutorialManager::sendInterest(TutorialInterests::kShooterPlayerSwitch, nullptr);
    player().switchWeapon();
    matchSliderToZoom();
}

void ShooterScreen::toggleZoom() { player().toggleZoom(); }
void ShooterScreen::enableWeaponSwitchButton() { _swapWeaponBtn->setEnabled(true); }

} // namespace ZOL
