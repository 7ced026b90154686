/*
 * Turns drags and pinches into the orbit of a camera around a point. Gestures add up as speeds
 * between updates; update smooths them, applies them to longitude, elevation and fov, derives
 * rotation and position, and clears the sums for the next frame.
 */
#include "render/camera/DragOrbitCameraHelper.h"

#include "ui/InputHandler.h"

#include <cmath>

namespace ZOL {

using Phase = gestures::Gesture::Phase;

DragOrbitCameraHelper::DragOrbitCameraHelper() {
    if (InputHandler* input = InputHandler::instance())
        _drags = input->onDrag.add([this](gestures::DragGesture& gesture) { onDrag(gesture); });
    // Gives a rotation and position before the first frame.
    update(0);
}

void DragOrbitCameraHelper::detach() {
    InputHandler* input = _drags.expired() ? nullptr : InputHandler::instance();
    if (input) input->onDrag.remove(_drags);
    _drags.reset();
}

void DragOrbitCameraHelper::onDrag(const gestures::DragGesture& gesture) {
    // Distance becomes speed: 20 in 0.1 seconds adds 200. A gesture without duration is skipped,
    // as it would divide by zero.
    if (gesture.phase == Phase::Updated && gesture.seconds > 0) _input += gesture.deltaMove / gesture.seconds;
}

void DragOrbitCameraHelper::onPinch(const gestures::PinchGesture& gesture) {
    if (gesture.phase == Phase::Updated && gesture.seconds > 0) _inputDFov += gesture.delta / gesture.seconds;
}

void DragOrbitCameraHelper::update(float timeDelta) {
    constexpr float kTouched = 0.01f, kZooms = 0.05f, kNothing = 1e-5f;
    const bool isTouched =
        std::abs(_input.x) > kTouched || std::abs(_input.y) > kTouched || std::abs(_inputDFov) > kTouched;
    _timeSinceInput = isTouched ? 0 : _timeSinceInput + timeDelta;
    // While a pinch zooms, the drag that comes with it is ignored, so the view isn't pushed round
    // as well.
    if (std::abs(_inputDFov) > kZooms) _input = {};

    const float share = engine::clamp01(2 * timeDelta);
    const auto smooth = [share](float& smoothed, float input) {
        smoothed = share * input + (1 - 2 * share) * smoothed;
        // Ends the fading tail, which would otherwise keep the view creeping.
        if (std::abs(smoothed) < kNothing) smoothed = 0;
    };
    smooth(_inputPrev.x, _input.x);
    smooth(_inputPrev.y, _input.y);
    smooth(_inputDFovPrev, _inputDFov);
    _input = {};
    _inputDFov = 0;

    float turn = _inputPrev.x * timeDelta;
    // After a long enough rest the view turns by itself; autoRotateTarget is the lowest turn that
    // a frame can then get.
    if (doAutoRotate && _timeSinceInput > autoRotateTime)
        turn = std::max(autoRotateTarget, turn - autoRotateRate * timeDelta);
    longitude += turn * longitudeRate;
    elevation = engine::clamp(elevation + _inputPrev.y * timeDelta * elevationRate, elevationMin, elevationMax);
    fov = engine::clamp(fov + _inputDFovPrev * timeDelta * fovRate, fovMin, fovMax);
    _rotation = engine::Quaternion::euler(elevation, longitude, 0);
    // The camera sits dolly behind the centre and is turned with the view, so it keeps facing the
    // centre. With both angles 0 and dolly 10, it is at the centre plus (0, 0, -10).
    _position = _rotation * engine::Vector3{0, 0, -dolly} + centerOfInterest;
}

} // namespace ZOL
