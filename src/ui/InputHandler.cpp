/*
 * Passes gestures on the 3D world from the recognizers to the game's listeners and reports them to
 * the tutorial. A recognizer first asks mayBegin, which refuses fingers that start on the screens;
 * what it then recognizes arrives in _onTap, _onDrag or _onPinch and goes through pass. Ignoring
 * input stops gestures from beginning, while locked only silences those that arrive. Init has to
 * run before the settings, which do nothing without recognizers.
 */
#include "ui/InputHandler.h"

#include "core/Date.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/movie/StageHost.h"
#include "ui/ScreenManager.h"
#include "ui/UiEvents.h"

namespace ZOL {

using State = gestures::Gesture::State;

namespace {

// The scene may have set one up.
template<class Recognizer>
Recognizer* recognizerOf(engine::SceneObject& object) {
    Recognizer* own = object.get<Recognizer>();
    return own ? own : object.add<Recognizer>();
}

} // namespace

void InputHandler::Init() {
    _tapRecognizer = recognizerOf<UITapRecognizer>(*object());
    _dragRecognizer = recognizerOf<UIDragRecognizer>(*object());
    _tapRecognizer->onGesture.add(this, &InputHandler::_onTap);
    _dragRecognizer->onGesture.add(this, &InputHandler::_onDrag);
    recognizerOf<UIPinchRecognizer>(*object())->onGesture.add(this, &InputHandler::_onPinch);
    resetLastActiveTime();
    locked = false;
}

void InputHandler::resetLastActiveTime() { lastActiveTimeMS = Date::currentTimeMillis(); }

// ---- gestures

template<class Gesture>
bool InputHandler::pass(Gesture& gesture, Listeners<Gesture&>& listeners) {
    // Touches count as activity even while locked, so this comes before the check.
    resetLastActiveTime();
    if (locked) return false;
    listeners(gesture);
    return true;
}

void InputHandler::_onTap(gestures::TapGesture& gesture) {
    if (!pass(gesture, onTap)) return;
    if (gesture.state == State::Started) UiEvents::onInterest(TutorialInterests::kInputTap, nullptr);
    if (gesture.state == State::Ended) UiEvents::onInterest(TutorialInterests::kInputTapRecognised, nullptr);
}

void InputHandler::_onDrag(gestures::DragGesture& gesture) {
    // Set before the listeners run, so they can read this event's value. Opposite directions
    // cancel out: 3 right and 5 down give -2.
    if (!locked) lastDragDist = gesture.deltaMove.x + gesture.deltaMove.y;
    // pass must stand first: behind the test of the state, listeners would hear only the start of
    // a drag.
    if (pass(gesture, onDrag) && gesture.state == State::Started)
        UiEvents::onInterest(TutorialInterests::kInputDrag, nullptr);
}

void InputHandler::_onPinch(gestures::PinchGesture& gesture) {
    if (pass(gesture, onPinch) && gesture.state == State::Started)
        UiEvents::onInterest(TutorialInterests::kInputPinch, nullptr);
}

// ---- settings

void InputHandler::EnableMultiTouch(bool enabled) {
    if (_tapRecognizer) {
        _tapRecognizer->isExclusive = !enabled;
        _tapRecognizer->maxGestures = enabled ? gestures::kMostFingers : 1;
        // Reads maxGestures, so it has to follow the line above.
        _tapRecognizer->GrowGestureSize();
    }
    if (enabled) return;
    // Turning several fingers off also resets these two, so a caller's own values must be set
    // afterwards. Turning them on leaves both alone.
    setMaxTapDuration(0);
    setDragTolerance(0.25f);
}

void InputHandler::setDragTolerance(float centimeters) {
    if (_dragRecognizer) _dragRecognizer->moveTolerance = centimeters;
}

void InputHandler::setMaxTapDuration(float seconds) {
    if (_tapRecognizer) _tapRecognizer->maxDuration = seconds;
}

// ---- what lies under a finger

bool InputHandler::isOverGUI(engine::Vector2 screenPos, bool filterAllowUI, bool alwaysHitUI) {
    const InputHandler* input = instance();
    // The delegate replaces the test of the screens entirely and isn't told alwaysHitUI.
    if (input && input->customGuiDelegate) return input->customGuiDelegate(screenPos, filterAllowUI);
    const ScreenManager* screens = ScreenManager::instance();
    return screens && screens->isUIUnderPoint(screenPos, alwaysHitUI);
}

bool InputHandler::mayBegin(std::span<const gestures::Finger> fingers) {
    const InputHandler* input = instance();
    // AlwaysCapture is asked first and so overrules ignored input as well.
    if (!input || AlwaysCapture::isOn() || fingers.empty()) return true;
    // Only the place where the first finger went down counts, not where it is now or where the
    // others are.
    return !isOverGUI(fingers.front().startPosition, true, false) && !input->getIgnoreInput();
}

void InputHandler::cancelPress(int finger) {
    if (movie::StageHost* host = ScreenManager::instance()->mainClip()) host->stage()->cancelPress(finger);
}

engine::Vector3 InputHandler::screenToWorld(engine::Vector2 screenPos) {
    const engine::Camera* camera = engine::Camera::main();
    if (!camera) return {};
    const engine::Ray ray = camera->screenRay(screenPos);
    float distance = 0;
    // A negative distance means that the ground lies behind the camera. A miss looks the same to
    // the caller as a hit at the origin.
    return engine::Plane().meets(ray, distance) && distance >= 0 ? ray.at(distance) : engine::Vector3();
}

} // namespace ZOL
