// Pans that take their time, and the camera's look at a point.
#include "defs/TutorialInterests.h"
#include "render/SUtil.h"
#include "render/camera/GameCamera.h"
#include "ui/ScreenManager.h"
#include "ui/UiEvents.h"

namespace ZOL {

using engine::Vector2;
using engine::Vector3;

// ---- over the ground

void GameCamera::beginTimedPan(float time, Callback callback, float targetZoom, float targetRotationX,
                               bool translateOnly) {
    constexpr float kShortest = 0.001f; // s: one without time ends in the next frame like all others
    _panTransitionTime = _panTransitionDuration = std::max(time, kShortest);
    _panTransitionCallback = std::move(callback);
    _panStartZoom = _distance;
    _panTargetZoom = targetZoom;
    _panStartRotationX = _panRotationX;
    _panTargetRotationX = targetRotationX;
    _panTranslateOnly = translateOnly;
}

void GameCamera::panToPosition(Vector2 destination, float time, Callback callback, bool force) {
    if (!isPanTimed()) {
        destination = clampPanPosition(destination);
        beginTimedPan(time, std::move(callback), _distance, _panRotationX, true);
        _panInitialPosition = _panPosition;
        _panDestination = destination;
        stopGlide();
    }
    if (force) _panDestination = destination;
}

void GameCamera::panAndZoomToPosition(Vector2 destination, float destZoom, float time, Callback callback, bool force,
                                      bool clamp) {
    if (isPanTimed() && !force) return;
    beginTimedPan(time, std::move(callback), destZoom, _panRotationX, false);
    _panInitialPosition = _panPosition;
    _panDestination = clamp ? clampPanPosition(destination) : destination;
    stopGlide();
    _panZoomTarget = 0;
    _panForceZoom = true;
}

void GameCamera::panTransitionRotateZoom(float rotationX, float targetZoom, float time, Callback callback) {
    beginTimedPan(time, std::move(callback), targetZoom, rotationX, false);
    _panInitialPosition = _panDestination = _panPosition;
}

void GameCamera::stepTimedPan(float dt) {
    _panTransitionTime = std::max(_panTransitionTime - dt, 0.0f);
    const float share = 1 - _panTransitionTime / _panTransitionDuration;
    _panPosition = engine::lerp(_panInitialPosition, _panDestination, share);
    if (!_panTranslateOnly) {
        if (_panStartRotationX != _panTargetRotationX)
            _panRotationX = engine::lerp(_panStartRotationX, _panTargetRotationX, share);
        _distance = engine::lerp(_panStartZoom, _panTargetZoom, share);
        _panScaleDirty = _panRotDirty = true;
    }
    _panDirty = true;
    if (!isPanTimed() || (_panTranslateOnly && _panPosition == _panDestination)) _onPanEnd();
}

// All is over before the callback runs: it may begin the next pan.
void GameCamera::_onPanEnd() {
    _panTransitionDuration = _panTransitionTime = 0;
    _panTranslateOnly = _panForceZoom = false;
    if (const Callback callback = std::exchange(_panTransitionCallback, {})) callback();
}

// ---- looking at a point

void GameCamera::setViewDistance(float distance) {
    constexpr float kNearest = 0.5f;
    _distance = std::max(distance, kNearest);
}

void GameCamera::setTransitionTimer(float transitionTime) {
    _transitionTimer = 0;
    _totalTransitionTimer = transitionTime;
}

Vector3 GameCamera::lookAtPosition() const { return _focusPos - getCurRotation() * Vector3::forward * _distance; }

void GameCamera::travel() {
    const Vector3 target = _mode == CameraMode::LookAtTransition ? lookAtPosition() : _focusPos;
    _transitionTimer += ScreenManager::instance()->getRealDeltaTime();
    const bool arrives = _transitionTimer >= _totalTransitionTimer;
    setPosition(engine::lerp(_initPos, target, arrives ? 1 : SUtil::expLerp(_transitionTimer / _totalTransitionTimer)));
    if (!arrives) return;
    _transitionTimer = _totalTransitionTimer;
    _mode = _mode == CameraMode::LookAtTransition ? CameraMode::LookAt : CameraMode::None;
    UiEvents::onInterest(TutorialInterests::kCameraTransitioned, nullptr);
}

} // namespace ZOL
