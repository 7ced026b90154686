#include "battle/client/BattleCamera.h"

#include "battle/client/BattlePlaces.h"
#include "defs/BattleEnv.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/sound/AudioDevice.h"
#include "render/camera/GameCamera.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using engine::Quaternion;
using engine::Vector2;
using engine::Vector3;

BattleCamera::BattleCamera() {
    GameCamera* camera = GameCamera::instance();
    camera->setCameraMode(GameCamera::CameraMode::Custom);
    camera->setViewport(0, 0, 1, 1);
    camera->setInputBlock(true);
}

BattleCamera::~BattleCamera() {
    engine::AudioDevice::listenAhead(0);
    GameCamera* camera = GameCamera::instance();
    if (!camera) return;
    camera->setInputBlock(false);
    camera->setOrthographic(false);
    camera->setFieldOfView(60);
}

void BattleCamera::setMap(std::shared_ptr<const ZOLCore::BattleEnv> map) {
    _battleEnv = std::move(map);
    if (!_battleEnv) return;
    _minCamHeight = _battleEnv->minHeight;
    _maxCamHeight = _battleEnv->maxHeight;
    _startCamHeight = _battleEnv->startHeight;
    _minCamRot = _battleEnv->minRot;
    _maxCamRot = _battleEnv->maxRot;
    _minCamFOV = _battleEnv->minFOV;
    _maxCamFOV = _battleEnv->maxFOV;
    if (_battleEnv->fixedCam) _minCamHeight = _maxCamHeight = _startCamHeight = _battleEnv->camFixedPosY;
    if (_battleEnv->fixedRot) _minCamRot = _maxCamRot = _battleEnv->camFixedRotX;
}

// ---- what is shown

void BattleCamera::showFromSide(float width, float depth, bool isAttacker) {
    constexpr float kHearingHeight = 12; // over the field, wherever it is seen from
    GameCamera* camera = GameCamera::instance();
    camera->setOrthographic(false);
    camera->setNearClip(1);
    camera->setFarClip(200);
    _camPerspective = true;
    _fieldWidth = width;
    _targetCamHeight = _startCamHeight;
    _calcTargetCamParams();
    _targetCamRotEuler.y = isAttacker ? 0 : 180;
    _targetCamRotEuler.z = _battleEnv && _battleEnv->fixedRot ? _battleEnv->camFixedRotZ : 0;
    const float down = std::sin(_targetCamRotEuler.x * engine::kRadians);
    if (!isFree()) {
        const Vector3 fixed(_battleEnv->camFixedPosX, _battleEnv->camFixedPosY, _battleEnv->camFixedPosZ);
        _targetCamPos = isAttacker ? fixed : Vector3(width - fixed.x, fixed.y, depth - fixed.z);
    } else if (_targetCamRotEuler.x > 0) {
        const float back = _targetCamHeight / std::tan(_targetCamRotEuler.x * engine::kRadians);
        _targetCamPos = {width / 2, 0, depth / 2 + (isAttacker ? -back : back)};
    } else {
        _targetCamPos = {width / 2, _targetCamHeight, 0};
    }
    _forceUpdateCam();
    engine::AudioDevice::listenAhead(std::max(0.0f, (_targetCamPos.y - kHearingHeight) / std::max(0.1f, down)));
}

void BattleCamera::showFromAbove(float width, float depth, float top, float bottom) {
    GameCamera::instance()->setOrthographic(true);
    _camPerspective = false;
    _targetCamRotEuler = {90, 0, 0};
    _targetCamHeight = 10;
    _targetCamFOV = 45;
    const auto w = static_cast<float>(engine::Display::width()), h = static_cast<float>(engine::Display::height());
    const float band = bottom - top;
    const float visible = w / band > width / depth ? depth * h / band : width * h / w; // world height of the picture
    _targetOrthoSize = visible / 2;
    _targetCamPos = {width / 2, _targetCamHeight, depth / 2 - ((visible - depth) / 2 - visible * top / h)};
    _forceUpdateCam();
    engine::AudioDevice::listenAhead(0);
}

void BattleCamera::approach() {
    constexpr float kDistance = 20;
    GameCamera* camera = GameCamera::instance();
    camera->setPosition(camera->getPosition() - camera->getCurRotation() * Vector3::forward * kDistance);
}

// By up to a tenth in a battle, in step with the map in the editor.
float BattleCamera::_calcUnitUIScale() const {
    if (!_camPerspective) {
        constexpr float kShape = 0.5625f, kSize = 18; // of a screen and a map on which they have their own size
        const float size = GameCamera::instance()->getOrthographicSize();
        const float shape =
            static_cast<float>(engine::Display::width()) / static_cast<float>(engine::Display::height());
        return size > 0 ? std::min(1.0f, kShape / shape * kSize / size) : 1;
    }
    const float range = _maxCamHeight - _minCamHeight;
    return range == 0 ? 1 : 1 + 0.1f * (1 - (_targetCamHeight - _minCamHeight) / range);
}

std::string BattleCamera::describe() const {
    const auto number = [](float value) { return std::to_string(static_cast<int>(std::lround(value))); };
    return "height: " + number(_targetCamHeight) + ", rot: " + number(_targetCamRotEuler.x) +
           ", fov: " + number(_targetCamFOV);
}

// ---- two fingers

bool BattleCamera::isFree() const { return !_battleEnv || !_battleEnv->fixedCam; }

void BattleCamera::pinch(const gestures::PinchGesture& gesture) {
    using State = gestures::Gesture::State;
    const Vector2 a = gesture.fingers[0].position, b = gesture.fingers[1].position, middle = (a + b) / 2;
    const float spread = (a - b).length();
    _isPinched = gesture.state == State::Started || gesture.state == State::InProgress;
    _dragDecel = !_isPinched;
    if (gesture.state == State::Started) {
        _pinchMidLastWorld = BattlePlaces::screenToWorld(middle);
        _dragDist = {};
    } else if (_isPinched) {
        follow(middle, spread - _prevPinch);
    }
    _prevPinch = spread;
    _pinchDragLast = middle;
}

// The ground stays between the fingers. The camera is tried at its target, which it only reaches later.
void BattleCamera::follow(Vector2 middle, float spread) {
    constexpr float kSizePerPixel = 0.1f, kHeightPerPixel = 0.05f;
    _targetOrthoSize = std::clamp(_targetOrthoSize - kSizePerPixel * spread, 3.0f, 1000.0f);
    if (_camPerspective) _targetCamHeight -= kHeightPerPixel * spread;
    _dragDist = BattlePlaces::screenToWorld(middle) - BattlePlaces::screenToWorld(_pinchDragLast);
    _dragDist.y = 0;
    _targetCamPos -= _dragDist;

    GameCamera* camera = GameCamera::instance();
    const Vector3 place = camera->getCurPos();
    const Quaternion turn = camera->getCurRotation();
    const float size = camera->getOrthographicSize(), view = camera->getFieldOfView();
    _forceUpdateCam();
    Vector3 off = _pinchMidLastWorld - BattlePlaces::screenToWorld(middle);
    off.y = 0;
    _targetCamPos += off;
    camera->setPosition(place);
    camera->setRotation(turn);
    camera->setOrthoSize(size);
    camera->setFieldOfView(view);
}

// After a pinch the camera glides on for a while.
void BattleCamera::_updateDragDecel() {
    constexpr float kBrake = 10, kLeast = 0.001f;
    if (!_dragDecel) return;
    _dragDist -= _dragDist * (kBrake * engine::Clock::frameTime());
    _dragDecel = _dragDist.length() > kLeast;
    if (_dragDecel) _targetCamPos -= _dragDist;
}

// ---- the target

void BattleCamera::_clipTargetCamValues() {
    constexpr float kBeside = 5;
    if (!_camPerspective || !isFree()) return;
    _targetCamHeight = std::clamp(_targetCamHeight, _minCamHeight, _maxCamHeight);
    _targetCamPos.x = std::clamp(_targetCamPos.x, -kBeside, _fieldWidth + kBeside);
}

// The higher, the steeper and the narrower.
void BattleCamera::_calcTargetCamParams() {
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

void BattleCamera::_forceUpdateCam() {
    GameCamera* camera = GameCamera::instance();
    _clipTargetCamValues();
    _calcTargetCamParams();
    _targetCamPos.y = _targetCamHeight;
    if (!_camPerspective) camera->setOrthoSize(_targetOrthoSize);
    camera->setPosition(_targetCamPos);
    camera->setRotation(Quaternion::euler(_targetCamRotEuler));
    camera->setFieldOfView(_targetCamFOV);
}

void BattleCamera::update(bool stands) {
    GameCamera* camera = GameCamera::instance();
    _updateDragDecel();
    _clipTargetCamValues();
    _calcTargetCamParams();
    _targetCamPos.y = _targetCamHeight;
    const Vector3 way = _targetCamPos - camera->getPosition();
    const float share = way.length() <= 0.001f ? 0.5f
                        : _camPerspective      ? engine::Clock::shareNow(0.05f)
                                               : 20 * engine::Clock::frameTime();
    if (!stands) camera->setPosition(camera->getPosition() + way * share);
    if (_camPerspective) {
        camera->setRotation(engine::slerp(camera->getCurRotation(), Quaternion::euler(_targetCamRotEuler), 0.5f));
        camera->deltaFieldOfView((_targetCamFOV - camera->getFieldOfView()) * 0.5f);
    } else {
        camera->deltaOrthoSize((_targetOrthoSize - camera->getOrthographicSize()) * 0.5f);
    }
}

} // namespace ZOL
