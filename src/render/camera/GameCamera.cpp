#include "render/camera/GameCamera.h"

#include "core/EnumTable.h"
#include "core/Errors.h"
#include "core/Reflect.h"
#include "platform/engine/Clock.h"
#include "platform/engine/WhileAlive.h"
#include "platform/engine/drawing/Display.h"
#include "render/camera/CameraManager.h"
#include "render/fx/DecalManager.h"
#include "ui/InputHandler.h"

namespace ZOL {

DESCRIBE_ENUM(GameCamera::CameraMode, NAME(None), NAME(PanXZ), NAME(LookAt), NAME(Custom), NAME(LookAtTransition),
              NAME(Transition));

void GameCamera::Init() {
    vexoCam = object()->get<engine::Camera>();
    vexoCam->pointerEvents = false;
    InputHandler& input = *InputHandler::instance();
    input.onTap.add(engine::whileAlive(this, [this](gestures::TapGesture& gesture) { onTap(gesture); }));
    input.onDrag.add(engine::whileAlive(this, [this](gestures::DragGesture& gesture) { onDrag(gesture); }));
    input.onPinch.add(engine::whileAlive(this, [this](gestures::PinchGesture& gesture) { onPinch(gesture); }));
    SetEnabled(true);
}

void GameCamera::SetEnabled(bool enabled) {
    if (enabled)
        CameraManager::instance()->pushCamera(vexoCam);
    else
        CameraManager::instance()->removeCamera(vexoCam);
}

void GameCamera::setCameraMode(CameraMode mode) {
    _mode = mode;
    if (mode != CameraMode::LookAtTransition && mode != CameraMode::Transition) return;
    _initPos = object()->position();
    _transitionTimer = 0;
}

void GameCamera::setCameraMode(std::string_view modeStr) {
    const auto mode = enumOf(CameraMode()).find(modeStr);
    if (!mode) throw QuenCore::ArgumentError("no camera mode '" + std::string(modeStr) + "'");
    setCameraMode(CameraMode(*mode));
}

void GameCamera::onGameReset() {
    for (CameraListeners* listeners : {&onPreRender, &onPostRender, &onWillRenderObject, &onLateUpdate})
        listeners->clear();
    onPanTargetScaleChanged.clear();
}

// ---- frames

void GameCamera::onFrame() {
    if (_mode != CameraMode::PanXZ) return;
    const float dt = engine::Clock::frameTime();
    zoomByWheel();
    glide(dt);
    zoomByItself(dt);
    if (isPanTimed()) stepTimedPan(dt);
    zoomOutForBorder();
}

void GameCamera::onLateFrame() {
    if (!std::exchange(_skipLateUpdate, false)) lateUpdate();
}

void GameCamera::manualLateUpdate() {
    lateUpdate();
    _skipLateUpdate = true;
}

void GameCamera::lateUpdate() {
    const CameraMode mode = _mode; // it may arrive now, and rest from the next frame on
    switch (mode) {
    case CameraMode::None:
    case CameraMode::Custom: break;
    case CameraMode::PanXZ:
        if (_panDirty) placeOverGround();
        break;
    case CameraMode::LookAt: setPosition(lookAtPosition()); break;
    case CameraMode::LookAtTransition:
    case CameraMode::Transition: travel(); break;
    }
    if (mode != CameraMode::None) onLateUpdate(*vexoCam);
    applyCustomProjection();
    if (DecalManager* decals = DecalManager::instance()) decals->endFrame();
    if (std::exchange(captureScreenshotThisFrame, false)) getScreenshot();
}

// ---- the camera itself

void GameCamera::setOrthographic(bool orthographic) {
    vexoCam->orthographic = orthographic;
    vexoCam->near = orthographic ? _nearClipOrtho : _nearClipPersp;
}

void GameCamera::setPixelViewport(const engine::RectOffset& border) {
    const float width = float(engine::Display::width()), height = float(engine::Display::height());
    const float top = float(border.top) / height;
    setViewport(float(border.left) / width, top, 1 - float(border.right) / width,
                1 - float(border.bottom) / height + top);
}

} // namespace ZOL
