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
    _map = std::move(map);
    if (!_map) return;
    _minHeight = _map->minHeight;
    _maxHeight = _map->maxHeight;
    _startHeight = _map->startHeight;
    _minTilt = _map->minRot;
    _maxTilt = _map->maxRot;
    _minView = _map->minFOV;
    _maxView = _map->maxFOV;
    if (_map->fixedCam) _minHeight = _maxHeight = _startHeight = _map->camFixedPosY;
    if (_map->fixedRot) _minTilt = _maxTilt = _map->camFixedRotX;
}

// ---- what is shown

void BattleCamera::showFromSide(float width, float depth, bool isAttacker) {
    constexpr float kHearingHeight = 12; // over the field, wherever it is seen from
    GameCamera* camera = GameCamera::instance();
    camera->setOrthographic(false);
    camera->setNearClip(1);
    camera->setFarClip(200);
    _isSlanted = true;
    _fieldWidth = width;
    _height = _startHeight;
    tilt();
    _turn.y = isAttacker ? 0 : 180;
    _turn.z = _map && _map->fixedRot ? _map->camFixedRotZ : 0;
    const float down = std::sin(_turn.x * engine::kRadians);
    if (!isFree()) {
        const Vector3 fixed(_map->camFixedPosX, _map->camFixedPosY, _map->camFixedPosZ);
        _place = isAttacker ? fixed : Vector3(width - fixed.x, fixed.y, depth - fixed.z);
    } else if (_turn.x > 0) {
        const float back = _height / std::tan(_turn.x * engine::kRadians);
        _place = {width / 2, 0, depth / 2 + (isAttacker ? -back : back)};
    } else {
        _place = {width / 2, _height, 0};
    }
    jump();
    engine::AudioDevice::listenAhead(std::max(0.0f, (_place.y - kHearingHeight) / std::max(0.1f, down)));
}

void BattleCamera::showFromAbove(float width, float depth, float top, float bottom) {
    GameCamera::instance()->setOrthographic(true);
    _isSlanted = false;
    _turn = {90, 0, 0};
    _height = 10;
    _view = 45;
    const auto w = static_cast<float>(engine::Display::width()), h = static_cast<float>(engine::Display::height());
    const float band = bottom - top;
    const float visible = w / band > width / depth ? depth * h / band : width * h / w; // world height of the picture
    _size = visible / 2;
    _place = {width / 2, _height, depth / 2 - ((visible - depth) / 2 - visible * top / h)};
    jump();
    engine::AudioDevice::listenAhead(0);
}

void BattleCamera::approach() {
    constexpr float kDistance = 20;
    GameCamera* camera = GameCamera::instance();
    camera->setPosition(camera->getPosition() - camera->getCurRotation() * Vector3::forward * kDistance);
}

// By up to a tenth in a battle, in step with the map in the editor.
float BattleCamera::barScale() const {
    if (!_isSlanted) {
        constexpr float kShape = 0.5625f, kSize = 18; // of a screen and a map on which they have their own size
        const float size = GameCamera::instance()->getOrthographicSize();
        const float shape =
            static_cast<float>(engine::Display::width()) / static_cast<float>(engine::Display::height());
        return size > 0 ? std::min(1.0f, kShape / shape * kSize / size) : 1;
    }
    const float range = _maxHeight - _minHeight;
    return range == 0 ? 1 : 1 + 0.1f * (1 - (_height - _minHeight) / range);
}

std::string BattleCamera::describe() const {
    const auto number = [](float value) { return std::to_string(static_cast<int>(std::lround(value))); };
    return "height: " + number(_height) + ", rot: " + number(_turn.x) + ", fov: " + number(_view);
}

// ---- two fingers

bool BattleCamera::isFree() const { return !_map || !_map->fixedCam; }

void BattleCamera::pinch(const gestures::PinchGesture& gesture) {
    using State = gestures::Gesture::State;
    const Vector2 a = gesture.fingers[0].position, b = gesture.fingers[1].position, middle = (a + b) / 2;
    const float spread = (a - b).length();
    _isPinched = gesture.state == State::Started || gesture.state == State::InProgress;
    _glides = !_isPinched;
    if (gesture.state == State::Started) {
        _between = BattlePlaces::toGround(middle);
        _step = {};
    } else if (_isPinched) {
        follow(middle, spread - _spread);
    }
    _spread = spread;
    _middle = middle;
}

// The ground stays between the fingers. The camera is tried at its target, which it only reaches later.
void BattleCamera::follow(Vector2 middle, float spread) {
    constexpr float kSizePerPixel = 0.1f, kHeightPerPixel = 0.05f;
    _size = std::clamp(_size - kSizePerPixel * spread, 3.0f, 1000.0f);
    if (_isSlanted) _height -= kHeightPerPixel * spread;
    _step = BattlePlaces::toGround(middle) - BattlePlaces::toGround(_middle);
    _step.y = 0;
    _place -= _step;

    GameCamera* camera = GameCamera::instance();
    const Vector3 place = camera->getCurPos();
    const Quaternion turn = camera->getCurRotation();
    const float size = camera->getOrthographicSize(), view = camera->getFieldOfView();
    jump();
    Vector3 off = _between - BattlePlaces::toGround(middle);
    off.y = 0;
    _place += off;
    camera->setPosition(place);
    camera->setRotation(turn);
    camera->setOrthoSize(size);
    camera->setFieldOfView(view);
}

// After a pinch the camera glides on for a while.
void BattleCamera::glide() {
    constexpr float kBrake = 10, kLeast = 0.001f;
    if (!_glides) return;
    _step -= _step * (kBrake * engine::Clock::frameTime());
    _glides = _step.length() > kLeast;
    if (_glides) _place -= _step;
}

// ---- the target

void BattleCamera::clip() {
    constexpr float kBeside = 5;
    if (!_isSlanted || !isFree()) return;
    _height = std::clamp(_height, _minHeight, _maxHeight);
    _place.x = std::clamp(_place.x, -kBeside, _fieldWidth + kBeside);
}

// The higher, the steeper and the narrower.
void BattleCamera::tilt() {
    if (!_isSlanted) return;
    const float range = _maxHeight - _minHeight;
    const float t = range == 0 ? 1 : (_height - _minHeight) / range;
    _turn.x = _minTilt + t * (_maxTilt - _minTilt);
    _view = _minView + t * (_maxView - _minView);

    // A taller screen sees as much from side to side.
    constexpr float kUsual = movie::Screen::kHeight / movie::Screen::kWidth;
    const float shape = static_cast<float>(engine::Display::height()) / static_cast<float>(engine::Display::width());
    if (shape > kUsual)
        _view = 2 * std::atan(std::tan(_view / 2 * engine::kRadians) * shape / kUsual) / engine::kRadians;
}

void BattleCamera::jump() {
    GameCamera* camera = GameCamera::instance();
    clip();
    tilt();
    _place.y = _height;
    if (!_isSlanted) camera->setOrthoSize(_size);
    camera->setPosition(_place);
    camera->setRotation(Quaternion::euler(_turn));
    camera->setFieldOfView(_view);
}

void BattleCamera::update(bool stands) {
    GameCamera* camera = GameCamera::instance();
    glide();
    clip();
    tilt();
    _place.y = _height;
    const Vector3 way = _place - camera->getPosition();
    const float share = way.length() <= 0.001f ? 0.5f : _isSlanted ? 0.05f : 20 * engine::Clock::frameTime();
    if (!stands) camera->setPosition(camera->getPosition() + way * share);
    if (_isSlanted) {
        camera->setRotation(engine::slerp(camera->getCurRotation(), Quaternion::euler(_turn), 0.5f));
        camera->deltaFieldOfView((_view - camera->getFieldOfView()) * 0.5f);
    } else {
        camera->deltaOrthoSize((_size - camera->getOrthographicSize()) * 0.5f);
    }
}

} // namespace ZOL
