// Drags turn a camera round a point. It swings on for a while, and turns slowly when nobody touches it. Any drag
// counts, wherever it is on the screen.
#pragma once

#include "core/Listeners.h"
#include "platform/engine/Maths.h"
#include "platform/gestures/Gesture.h"

namespace ZOL {

class DragOrbitCameraHelper {
public:
    DragOrbitCameraHelper();
    ~DragOrbitCameraHelper() { detach(); }
    DragOrbitCameraHelper(const DragOrbitCameraHelper&) = delete;

    engine::Vector3 centerOfInterest;
    float dolly = 2; // distance from there
    float fovMin = 10, fovMax = 60, fovRate = -0.5f, fov = 20;
    float elevationMin = -45, elevationMax = 45, elevationRate = -2.5f, elevation = 10;
    float longitudeRate = 2.5f, longitude = -75;
    bool doAutoRotate = true;
    float autoRotateTime = 1.5f, autoRotateRate = 0.1f, autoRotateTarget = -0.6f;

    const engine::Quaternion& rotation() const { return _rotation; }
    const engine::Vector3& position() const { return _position; }

    void update(float timeDelta);
    void detach(); // drags don't reach it any more
    void onDrag(const gestures::DragGesture& gesture);
    void onPinch(const gestures::PinchGesture& gesture);

private:
    engine::Quaternion _rotation;
    engine::Vector3 _position;
    engine::Vector2 _input, _inputPrev; // since the last update, and smoothed
    float _inputDFov = 0, _inputDFovPrev = 0;
    float _timeSinceInput = 0;
    QuenCore::Listeners<gestures::DragGesture&>::Key _drags;
};

} // namespace ZOL
