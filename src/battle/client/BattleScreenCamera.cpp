// Fingers on the field: they place cards, and move the camera where the map leaves it free. The camera goes smoothly to
// a target, which fingers, the map and the screen's mode change.
#include "battle/client/BattlePlaces.h"
#include "battle/client/BattleScreen.h"
#include "battle/editor/BattleEditor.h"
#include "defs/BattleEnv.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/sound/AudioDevice.h"
#include "platform/gestures/Gestures.h"
#include "render/camera/GameCamera.h"
#include "ui/InputHandler.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ZOL {

using engine::Quaternion;
using engine::Vector2;
using engine::Vector3;
using GestureState = gestures::Gesture::State;

// ---- fingers

void BattleScreen::_initInput() {
    InputHandler& input = *InputHandler::instance();
    input.onTap.add(this, &BattleScreen::onTapGesture);
    input.onDrag.add(this, &BattleScreen::onDragGesture);
    input.onPinch.add(this, &BattleScreen::onPinchGesture);
    input.customGuiDelegate = [](Vector2 point, bool) { return _isGuiTouch(point); };
    gestures::Gestures::filter = [](int, Vector2 point) { return !_isGuiTouch(point); };
}

void BattleScreen::_deinitInput() {
    gestures::Gestures::filter = nullptr;
    InputHandler* input = InputHandler::instance();
    if (!input) return;
    input->onTap.remove(this, &BattleScreen::onTapGesture);
    input->onDrag.remove(this, &BattleScreen::onDragGesture);
    input->onPinch.remove(this, &BattleScreen::onPinchGesture);
    input->customGuiDelegate = nullptr;
}

// Cards hear of touches themselves, and can be dragged onto the field all the same.
bool BattleScreen::_isSpecialUIElement(const movie::DisplayObject& object) {
    static const movie::Name kCardPlace = "card_anchor";
    return object.name == kCardPlace || (object.parent() && object.parent()->name == kCardPlace);
}

bool BattleScreen::_isGuiTouch(Vector2 screenPoint) {
    const ScreenManager* screens = ScreenManager::instance();
    const auto under = screens->mainClip()->stage()->objectUnder(BattlePlaces::toStage(screenPoint));
    return under && !_isSpecialUIElement(*under);
}

void BattleScreen::onTapGesture(gestures::TapGesture& gesture) {
    if (!_battle) return;
    if (gesture.state == GestureState::Started) {
        _tapping = true;
        _dragDecel = false;
    } else if (gesture.state == GestureState::Ended && std::exchange(_tapping, false)) {
        const Vector2 point = gesture.position();
        if (_screenMode == ScreenMode::Edit) _editor->_checkEditTapInput(BattlePlaces::toGround(point));
        if (_screenMode == ScreenMode::Play && !gamePaused && !isOverHand(point))
            _checkUserBattleCommandInput(BattlePlaces::toTerrain(_battle->getBattleSim().getCurState(), point), true);
    }
}

// Only cards are dragged: two fingers move the camera.
void BattleScreen::onDragGesture(gestures::DragGesture& gesture) {
    if (!_battle || _isPinching) return;
    _dragDecel = false;
    if (_screenMode == ScreenMode::Edit) return dragInEditor(gesture);
    if (gesture.state == GestureState::Started) _dragged = true;
    dragCards(gesture);
}

// The first event comes when the finger has left its place already.
void BattleScreen::dragInEditor(const gestures::DragGesture& gesture) {
    _tapping = false;
    const Vector3 point = BattlePlaces::toGround(gesture.position());
    if (gesture.state == GestureState::Started)
        _editor->_onEditInputDragBegin(BattlePlaces::toGround(gesture.fingers.front().startPosition));
    else if (gesture.state == GestureState::InProgress)
        _editor->_onEditInputDragging(point);
    else
        _editor->_onEditInputDragEnd(point);
}

void BattleScreen::onPinchGesture(gestures::PinchGesture& gesture) {
    if (!_battle || (_screenMode == ScreenMode::Play && !isCameraFree())) return;
    _tapping = false;
    _dragDecel = false;
    const Vector2 a = gesture.fingers[0].position, b = gesture.fingers[1].position, middle = (a + b) / 2;
    const float distance = (a - b).length();
    _isPinching = gesture.state == GestureState::Started || gesture.state == GestureState::InProgress;
    if (gesture.state == GestureState::Started) {
        _prevPinch = distance;
        _pinchMidLast = middle;
        _pinchMidLastWorld = BattlePlaces::toGround(middle);
        _dragDist = {};
    } else if (_isPinching) {
        followPinch(middle, distance - _prevPinch);
        _prevPinch = distance;
        _pinchMidLast = middle;
    } else {
        _dragDecel = true;
    }
}

// The ground stays between the fingers. The camera is tried at its target, which it only reaches later.
void BattleScreen::followPinch(Vector2 middle, float spread) {
    constexpr float kOrthoPerPixel = 0.1f, kHeightPerPixel = 0.05f;
    _targetOrthoSize = std::clamp(_targetOrthoSize - kOrthoPerPixel * spread, 3.0f, 1000.0f);
    if (_camPerspective) _targetCamHeight -= kHeightPerPixel * spread;
    _dragDist = BattlePlaces::toGround(middle) - BattlePlaces::toGround(_pinchMidLast);
    _dragDist.y = 0;
    _targetCamPos -= _dragDist;

    GameCamera* camera = GameCamera::instance();
    const Vector3 position = camera->getCurPos();
    const Quaternion rotation = camera->getCurRotation();
    const float size = camera->getOrthographicSize(), view = camera->getFieldOfView();
    _forceUpdateCam();
    Vector3 off = _pinchMidLastWorld - BattlePlaces::toGround(middle);
    off.y = 0;
    _targetCamPos += off;
    camera->setPosition(position);
    camera->setRotation(rotation);
    camera->setOrthoSize(size);
    camera->setFieldOfView(view);
}

// After a pinch the camera glides on for a while.
void BattleScreen::_updateDragDecel() {
    constexpr float kBrake = 10, kLeast = 0.001f;
    if (!_dragDecel) return;
    _dragDist -= _dragDist * (kBrake * engine::Clock::frameTime());
    _dragDecel = _dragDist.length() > kLeast;
    if (_dragDecel) _targetCamPos -= _dragDist;
}

// ---- the camera

void BattleScreen::_initCamera() {
    GameCamera* camera = GameCamera::instance();
    camera->setCameraMode(GameCamera::CameraMode::Custom);
    camera->setOrthographic(true);
    camera->setPosition(0, 10, 0);
    camera->setOrthoSize(12);
    camera->setRotation(90, 0, 0); // straight down
    camera->setViewport(0, 0, 1, 1);
    camera->setInputBlock(true);
    camera->onLateUpdate.add(this, &BattleScreen::_onCamLateUpdate);
    _initInput();
}

void BattleScreen::_deinitCamera() {
    _deinitInput();
    GameCamera* camera = GameCamera::instance();
    if (!camera) return;
    camera->onLateUpdate.remove(this, &BattleScreen::_onCamLateUpdate);
    engine::AudioDevice::listenAhead(0);
    camera->setInputBlock(false);
    camera->setOrthographic(false);
    camera->setFieldOfView(60);
}

// A battle begins with a flight to the field.
void BattleScreen::approachField() {
    constexpr float kDistance = 20;
    GameCamera* camera = GameCamera::instance();
    camera->setPosition(camera->getPosition() - camera->getCurRotation() * Vector3::forward * kDistance);
}

void BattleScreen::setCamPerspective(bool perspective, int gridX, int gridY) {
    GameCamera* camera = GameCamera::instance();
    _camPerspective = perspective;
    camera->setOrthographic(!perspective);
    if (perspective) {
        _targetCamHeight = _startCamHeight;
        _calcTargetCamParams();
        camera->setNearClip(1);
        camera->setFarClip(200);
    } else {
        _targetCamRotEuler = {90, 0, 0};
        _targetCamHeight = 10;
        _targetCamFOV = 45;
    }
    _setupBattleCamera(gridX, gridY);
}

// Over a field of that size, from the player's own side.
void BattleScreen::_setupBattleCamera(int gsizeX, int gsizeY) {
    constexpr float kHearingHeight = 12; // over the field, wherever it is seen from
    const auto width = static_cast<float>(gsizeX), depth = static_cast<float>(gsizeY);
    const bool isAttacker = _isAttacker();
    if (!_camPerspective) {
        frameFromAbove(width, depth);
    } else {
        _targetCamRotEuler.y = isAttacker ? 0 : 180;
        if (_battleEnv && _battleEnv->fixedCam) {
            const Vector3 fixed(_battleEnv->camFixedPosX, _battleEnv->camFixedPosY, _battleEnv->camFixedPosZ);
            _targetCamPos = isAttacker ? fixed : Vector3(width - fixed.x, fixed.y, depth - fixed.z);
        } else if (_targetCamRotEuler.x > 0) {
            const float back = _targetCamHeight / std::tan(_targetCamRotEuler.x * engine::kRadians);
            _targetCamPos = {width / 2, 0, depth / 2 + (isAttacker ? -back : back)};
        } else {
            _targetCamPos = {width / 2, _targetCamHeight, 0};
        }
    }
    _forceUpdateCam();
    const float down = std::sin(_targetCamRotEuler.x * engine::kRadians);
    engine::AudioDevice::listenAhead(std::max(0.0f, (_targetCamPos.y - kHearingHeight) / std::max(0.1f, down)));
}

// The field fills the band that the screen's parts leave free, from top to bottom or from side to side.
void BattleScreen::frameFromAbove(float width, float depth) {
    const auto w = static_cast<float>(engine::Display::width()), h = static_cast<float>(engine::Display::height());
    const auto anchor = [&](const char* path, float otherwise) {
        const auto object = _movie->find<movie::DisplayObject>(path);
        return object ? object->localToGlobal({0, 0}).y : otherwise;
    };
    const bool edits = _screenMode == ScreenMode::Edit;
    const float top = edits ? anchor("root_edit/map_edit_anchor", 0) : anchor("root_play_top/map_play_top_anchor", 0);
    const float bottom = edits ? h - 8 : anchor("root_play_bottom/map_play_bottom_anchor", h);
    const float band = bottom - top;
    const float visible = w / band > width / depth ? depth * h / band : width * h / w; // world height of the picture
    _targetOrthoSize = visible / 2;
    _targetCamPos = {width / 2, _targetCamHeight, depth / 2 - ((visible - depth) / 2 - visible * top / h)};
}

// What the map allows.
void BattleScreen::takeLimits(const ZOLCore::BattleEnv& env) {
    _minCamHeight = env.minHeight;
    _maxCamHeight = env.maxHeight;
    _startCamHeight = env.startHeight;
    _minCamRot = env.minRot;
    _maxCamRot = env.maxRot;
    _minCamFOV = env.minFOV;
    _maxCamFOV = env.maxFOV;
    if (env.fixedCam) _minCamHeight = _maxCamHeight = _startCamHeight = env.camFixedPosY;
    if (env.fixedRot) _minCamRot = _maxCamRot = env.camFixedRotX;
    if (_screenMode == ScreenMode::Edit) return;
    if (env.fixedCam) _targetCamPos = {env.camFixedPosX, env.camFixedPosY, env.camFixedPosZ};
    if (env.fixedRot) _targetCamRotEuler = {env.camFixedRotX, env.camFixedRotY, env.camFixedRotZ};
}

// ---- the target

void BattleScreen::_clipTargetCamValues() {
    constexpr float kBeside = 5, kRightWithoutField = 23;
    if (!_camPerspective || (_battleEnv && _battleEnv->fixedCam)) return;
    float right = kRightWithoutField;
    if (_battle) {
        if (!_battle->getBattleSim()._started) return;
        right = static_cast<float>(_battle->getBattleSim().getCurState()._gridSizeX) + kBeside;
    }
    _targetCamHeight = std::clamp(_targetCamHeight, _minCamHeight, _maxCamHeight);
    _targetCamPos.x = std::clamp(_targetCamPos.x, -kBeside, right);
}

// The higher, the steeper and the narrower.
void BattleScreen::_calcTargetCamParams() {
    if (!_camPerspective) return;
    const float range = _maxCamHeight - _minCamHeight;
    const float t = range == 0 ? 1 : (_targetCamHeight - _minCamHeight) / range;
    _targetCamRotEuler.x = _minCamRot + t * (_maxCamRot - _minCamRot);
    _targetCamFOV = _minCamFOV + t * (_maxCamFOV - _minCamFOV);

    // A taller screen sees as much from side to side.
    constexpr float kUsual = movie::Screen::kHeight / movie::Screen::kWidth;
    const float shape = static_cast<float>(engine::Display::height()) / static_cast<float>(engine::Display::width());
    if (shape > kUsual)
        _targetCamFOV =
            2 * std::atan(std::tan(_targetCamFOV / 2 * engine::kRadians) * shape / kUsual) / engine::kRadians;
}

void BattleScreen::_forceUpdateCam() {
    GameCamera* camera = GameCamera::instance();
    if (_camPerspective) {
        _clipTargetCamValues();
        _calcTargetCamParams();
        _targetCamPos.y = _targetCamHeight;
    } else {
        camera->setOrthoSize(_targetOrthoSize);
    }
    camera->setPosition(_targetCamPos);
    camera->setRotation(Quaternion::euler(_targetCamRotEuler));
    camera->setFieldOfView(_targetCamFOV);
}

void BattleScreen::_interpCam() {
    GameCamera* camera = GameCamera::instance();
    if (_camPerspective) {
        _clipTargetCamValues();
        _calcTargetCamParams();
    }
    _targetCamPos.y = _targetCamHeight;
    const Vector3 way = _targetCamPos - camera->getPosition();
    const float share = way.length() <= 0.001f            ? 0.5f
                        : _screenMode == ScreenMode::Edit ? 20 * engine::Clock::frameTime()
                                                          : 0.05f;
    const bool stands = _screenMode == ScreenMode::Play && (gamePaused || (_battle && _battle->isPaused()));
    if (!camLockPosRot && !stands) camera->setPosition(camera->getPosition() + way * share);
    if (_camPerspective) {
        if (!camLockPosRot)
            camera->setRotation(engine::slerp(camera->getCurRotation(), Quaternion::euler(_targetCamRotEuler), 0.5f));
        camera->deltaFieldOfView((_targetCamFOV - camera->getFieldOfView()) * 0.5f);
    } else {
        camera->deltaOrthoSize((_targetOrthoSize - camera->getOrthographicSize()) * 0.5f);
    }
}

} // namespace ZOL
