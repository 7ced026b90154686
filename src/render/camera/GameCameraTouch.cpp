// How fingers drag the ground, pinch the distance, and scroll at the border.
#include "platform/engine/Clock.h"
#include "platform/gestures/Recognizer.h"
#include "render/camera/GameCamera.h"
#include "ui/InputHandler.h"

#include <algorithm>

namespace ZOL {

using engine::RectOffset;
using engine::Vector2;
using engine::Vector3;
using gestures::DragGesture;
using gestures::Finger;
using State = gestures::Gesture::State;

namespace {

bool isOverScreens(const Finger& finger) { return InputHandler::isOverGUI(finger.position, true, false); }

} // namespace

void GameCamera::onTap(gestures::TapGesture& gesture) {
    if (_inputBlock || _tutInputBlock) return;
    if (gesture.state == State::Started && isPanTimed()) _onPanEnd();
    if (gesture.state == State::Started || gesture.state == State::Ended) stopGlide();
}

void GameCamera::onDrag(DragGesture& gesture) {
    const bool isPan = _mode == CameraMode::PanXZ;
    if (gesture.state == State::Started) {
        _validDrag = isPanTimed() || std::ranges::none_of(gesture.fingers, isOverScreens);
        if (isPan) stopGlide();
    }
    if (gesture.state == State::Ended || gesture.state == State::Failed) {
        if (isPan && _isPinching) _pinchEnded();
        if (_inputBlock) stopGlide(); // what the finger has moved instead is put down in a view that rests
        _validDrag = _isDragging = _zoomToDragMin = false;
        return;
    }
    if ((_inputBlock || _tutInputBlock) && !inContinuousDragDeadZone(gesture.position())) return;
    if (!_validDrag) return;
    _zoomToDragMin = false;
    if (!isPan) return;

    const int down = int(std::ranges::count_if(gesture.fingers, &Finger::isDown));
    const bool wasPinching = _isPinching;
    if (down < 2 && _isPinching) {
        _pinchEnded();
        _didPinch = true;
    }
    _isDragging = false;
    if (gesture.fingers.size() == 1 && !_tutInputBlock && !_panDragBlock)
        panWithFinger(gesture, wasPinching);
    else if (down >= 2 && std::ranges::any_of(gesture.fingers, &Finger::isMoving) && !_blockMultiTouch)
        pinchStep(gesture, down);
    _panDirty = true;
}

void GameCamera::blockMultiTouch(bool block) {
    _blockMultiTouch = block;
    if (block) _isPinching = false;
}

// ---- one finger

void GameCamera::panWithFinger(const DragGesture& gesture, bool wasPinching) {
    const Finger& finger = gesture.fingers.front();
    _isDragging = true;
    if (_didPinch) {
        const auto* recognizer = dynamic_cast<const gestures::DragRecognizer*>(gesture.recognizer);
        const float tolerance = recognizer ? recognizer->moveToleranceInPixels() : -1;
        const bool hasMoved = tolerance < 0 || finger.movement().lengthSquared() > tolerance * tolerance;
        _isDragging = (!wasPinching && hasMoved) || _distance < _minZoom;
        _didPinch = !_isDragging;
    }
    const Vector3 delta = _enableContinuousDrag && _inputBlock
                              ? scrollAtBorder(finger.position)
                              : screenToWorld(finger.position.x, finger.position.y, 0) -
                                    screenToWorld(finger.previousPosition.x, finger.previousPosition.y, 0);
    if (!_isDragging || delta == Vector3::zero) return;
    InputHandler::cancelPress(finger.index);
    const Vector2 moved{delta.x, delta.z};
    _panPosition = clampPanPosition(_panPosition - moved);
    _hasDraggedZoom = true;
    _panPinchSmoothTime = 0;
    _panDragSmoothPos = _panPosition - moved * (_panDragSmoothSpeed / engine::Clock::usualFrames());
    _panDragSmoothTime = 1;
}

// ---- several

void GameCamera::pinchStep(const DragGesture& gesture, int fingersDown) {
    Vector2 lowest = gesture.fingers.front().position, highest = lowest;
    for (const Finger& finger : gesture.fingers) {
        lowest = {std::min(lowest.x, finger.position.x), std::min(lowest.y, finger.position.y)};
        highest = {std::max(highest.x, finger.position.x), std::max(highest.y, finger.position.y)};
    }
    const float gap = (highest - lowest).length();
    const float change = gestures::Gestures::pixelsToInches(gap - std::exchange(_pinchLastGap, gap));
    _pinchMidStart = gesture.position();
    const bool goesOn = _isPinching && _pinchFingerCount == fingersDown;
    if (goesOn) {
        _panPinchDirty = true;
    } else {
        _isPinching = true;
        _isDragging = false;
        if (_panTargetScale > 0)
            _pinchMidStartWorld = screenToWorld(_pinchMidStart.x, _pinchMidStart.y, 0) / _panTargetScale;
        _pinchFingerCount = fingersDown;
    }
    if (change == 0 || std::isnan(change) || _pinchLock || _panForceZoom) return;
    _panZoomTarget = 0;
    for (const Finger& finger : gesture.fingers) InputHandler::cancelPress(finger.index);
    zoomByPinch(goesOn ? change * _panCurZoom.zoomSpeed : 0);
}

void GameCamera::zoomByPinch(float change) {
    float nearest = getMinPanZoom(), farthest = getMaxPanZoom();
    const auto isCloser = [this](float zoom, float limit) {
        return std::abs(_distance - zoom) < std::abs(_distance - limit);
    };
    for (const CamZoomLevelDef& level : _panZoomLevels) {
        if (level.blockLowerPinch && isCloser(level.zoom, nearest)) nearest = level.zoom;
        if (level.blockUpperPinch && isCloser(level.zoom, farthest)) farthest = level.zoom;
    }
    _panPinchSmoothZoom = engine::clamp(_distance - change, nearest, farthest);
    _panPinchSmoothTime = 1;
    float previous = _distance;
    if (_panPinchGranular) {
        _distance = _panPinchSmoothZoom;
    } else {
        previous += _panPinchDelta;
        _panPinchDelta -= change;
    }
    _checkPanImmediateZoom(previous);
    _panRotDirty = _panScaleDirty = true;
    _hasDraggedZoom = false;
}

// As if two fingers had moved a little at the pointer, and lifted.
void GameCamera::zoomByWheel() {
    constexpr float kNotch = 0.4f; // inches
    const float notches = gestures::Input::wheel();
    if (notches == 0 || _inputBlock || _tutInputBlock || _blockMultiTouch || _isDragging || _isPinching || _pinchLock ||
        _panForceZoom || isPanTimed())
        return;
    const Vector2 pointer = gestures::Input::pointer();
    if (InputHandler::isOverGUI(pointer, true, false)) return;
    _panZoomTarget = 0;
    _pinchMidStart = pointer;
    _pinchMidStartWorld = screenToWorld(pointer.x, pointer.y, 0) / _panTargetScale;
    _panPinchDirty = true;
    zoomByPinch(notches * kNotch * _panCurZoom.zoomSpeed);
    _pinchEnded();
}

// ---- the border

void GameCamera::setContinuousDrag(bool enabled, Vector2 panBorder, Vector2 zoomBorder, float minZoom) {
    _enableContinuousDrag = enabled;
    const engine::Rect view = vexoCam->pixels();
    const auto inPixels = [&view](Vector2 border) {
        const int x = int(border.x * view.width * 0.5f), y = int(border.y * view.height * 0.5f);
        return RectOffset{x, x, y, y};
    };
    _dragPanBorder = inPixels(panBorder);
    _dragZoomBorder = inPixels(zoomBorder);
    _dragMinZoom = minZoom;
}

bool GameCamera::inContinuousDragDeadZone(Vector2 point) const {
    if (!_enableContinuousDrag) return false;
    const RectOffset& border = _dragMinZoom > 0 ? _dragZoomBorder : _dragPanBorder;
    const engine::Rect view = vexoCam->pixels();
    return point.x < view.x + float(border.left) || point.x > view.xMax() - float(border.right) ||
           point.y < view.y + float(border.top) || point.y > view.yMax() - float(border.bottom);
}

Vector2 GameCamera::getContinuousDragDelta(Vector2 point, const RectOffset& border, const RectOffset& inner) const {
    if (!_enableContinuousDrag) return {};
    // Full at the edge, and from `inner` on less and less until nothing is left at the border.
    const auto pull = [](float depth, int border, int inner) {
        if (depth >= float(border)) return 0.0f;
        return border > inner ? engine::clamp01((float(border) - depth) / float(border - inner)) : 1.0f;
    };
    const engine::Rect view = vexoCam->pixels();
    const float left = pull(point.x - view.x, border.left, inner.left);
    const float bottom = pull(point.y - view.y, border.top, inner.top);
    return {left > 0 ? left : -pull(view.xMax() - point.x, border.right, inner.right),
            bottom > 0 ? bottom : -pull(view.yMax() - point.y, border.bottom, inner.bottom)};
}

Vector3 GameCamera::scrollAtBorder(Vector2 finger) {
    if (_dragMinZoom > 0 && _distance < _dragMinZoom) {
        _zoomToDragMin = true;
        _dragMinZoomSpeed = getContinuousDragDelta(finger, _dragZoomBorder, _dragPanBorder) * villageEdgeZoomSpeed;
        return {};
    }
    const Vector2 step =
        getContinuousDragDelta(finger, _dragPanBorder) * (villageEdgePanSpeed * engine::Clock::frameTime());
    return object()->right() * step.x + object()->forward() * step.y;
}

} // namespace ZOL
