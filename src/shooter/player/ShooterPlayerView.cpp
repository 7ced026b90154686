// Where the player looks: his thumb, the window in which an objective keeps his view, pulls towards an attacker, zoom.
#include "defs/TutorialInterests.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/Camera.h"
#include "render/SUtil.h"
#include "render/camera/GameCamera.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/MovementSlots.h"
#include "shooter/targets/Target.h"
#include "tutorials/model/TutorialManager.h"

#include <cmath>

namespace ZOL {

using namespace engine;

namespace {

float halfTurn(float angle) { return angle > 180 ? angle - 360 : angle < -180 ? angle + 360 : angle; }
float fullTurn(float angle) { return angle < 0 ? angle + 360 : angle > 360 ? angle - 360 : angle; }
// How far it is outside.
float beyond(float offset, float half) { return offset > half ? offset - half : offset < -half ? offset + half : 0; }

} // namespace

Vector3 ShooterPlayer::getRotation() const {
    const WeaponEquip* weapon = getWeapon();
    return weapon ? lookDirection + weapon->getCurSway() + weapon->getCurRecoil() : lookDirection;
}

void ShooterPlayer::setRotation(const Vector3& rotation) { lookDirection = rotation - (getRotation() - lookDirection); }

void ShooterPlayer::setRotDelta(float x, float y) {
    if (!_isPulling && !controlFreeze) _rotDelta = {x, y};
}

// ---- the window

void ShooterPlayer::objectiveUpdate(const ShooterObjective& objective) {
    _setupSlots(objective);
    const ShooterObjectiveDef& def = *objective.def;
    _restriction = {{def.angleY, def.angleX, 0}, def.sizeX, def.sizeY};
}

// Those who come close stand where he can see them.
void ShooterPlayer::_setupSlots(const ShooterObjective& objective) {
    const ShooterObjectiveDef& def = *objective.def;
    const auto around = [](float yaw) {
        const Vector3 direction = Quaternion::euler(0, yaw, 0) * Vector3::forward;
        return std::atan2(direction.z, direction.x);
    };
    const Vector3 ahead = Quaternion::euler(def.lookDir.x, def.lookDir.y, def.lookDir.z) * Vector3::forward;
    const float yaw = std::atan2(ahead.z, ahead.x);
    if (moveSlots) {
        if (def.enableCamRotation) moveSlots->setRotation(yaw);
        return;
    }
    const ShooterDefs& defs = *shooterManager.defs;
    moveSlots = std::make_shared<MovementSlots>(shooterManager, *this, defs.playerNumMoveSlots, 1,
                                                defs.playerSlotRadius, defs.playerSlotSearchRadius, true, yaw,
                                                around(def.angleX - def.sizeX / 2), around(def.angleX + def.sizeX / 2));
    moveSlots->validatePlayerSlots();
}

void ShooterPlayer::restoreViewRestrictions() {
    _dynamicViewRestriction = nullptr;
    const ShooterObjectiveDef& def = *shooterManager.curObjective->def;
    forceCustomViewRestriction(def.angleX, def.angleY, def.sizeX, def.sizeY);
}

void ShooterPlayer::forceCustomViewRestriction(float angleX, float angleY, float sizeX, float sizeY) {
    _restriction = {{angleY, angleX, 0}, sizeX, sizeY};
}

void ShooterPlayer::setDynamicViewRestriction(Target* target) {
    _dynamicViewRestriction = target;
    _updateDynamicViewRestriction();
}

void ShooterPlayer::_updateDynamicViewRestriction() {
    if (!_dynamicViewRestriction) return;
    constexpr float kMargin = 2.5f; // the window's size, in parts of the target's
    const Target& target = *_dynamicViewRestriction;
    ShooterModel* body = target.getPrimaryModel();
    const Vector3 place = body ? body->Sphere().center : target.interpPos;
    const Vector3 aside = Quaternion::euler(getRotation()) * Vector3::right * target.targetDef->radius;
    const auto towards = [this](const Vector3& point) { return (point - headPos).normalized(); };

    const Vector3 middle = towards(place + Vector3::up * (target.targetDef->height / 2));
    const Vector3 level = Vector3(middle.x, 0, middle.z).normalized();
    const float up = angle(level, middle), around = signedYaw(Vector3::forward, level);
    _restriction.middle = {middle.y > 0 ? -up : up, around < 0 ? around + 360 : around, 0};
    _restriction.height = kMargin * angle(towards(place), middle);
    _restriction.width = kMargin * angle(towards(place), towards(place + aside));
}

Vector3 ShooterPlayer::inWindow(Vector3 look) const {
    look.x -= beyond(halfTurn(look.x - _restriction.middle.x), _restriction.height / 2);
    look.y -= beyond(halfTurn(look.y - _restriction.middle.y), _restriction.width / 2);
    return {fullTurn(look.x), fullTurn(look.y), look.z};
}

// ---- the thumb

void ShooterPlayer::applyDrag() {
    constexpr float kStill = 0.001f;
    const float zoom = getZoomLevel();
    lookDirection.x -= _rotDelta.y / zoom;
    lookDirection.y += _rotDelta.x / zoom;
    _accumulatedRotation += (std::abs(_rotDelta.x) + std::abs(_rotDelta.y)) / zoom;
    _rotDelta *= std::pow(shooterManager.defs->moveFriction, engine::Clock::usualFrames());
    if (_rotDelta.lengthSquared() < kStill) _rotDelta = {};
    if (getWeapon()) lookDirection += getWeapon()->getLookDelta();
}

void ShooterPlayer::setZoomDeltaAroundPoint(float delta, Vector2 screenPoint) {
    _zoomAround = true;
    _zoomDelta = delta;
    if (!_zoomAroundActive) {
        _zoomAroundDirection = Quaternion::look(GameCamera::instance()->vexoCam->screenRay(screenPoint).direction);
        _zoomAroundActive = true;
        previousLookDirection = lookDirection;
    }
    setZoomDelta(delta);
}

// What lies between the fingers comes to the middle.
void ShooterPlayer::applyZoomAround() {
    constexpr float kDegreesPerZoom = 10;
    if (std::exchange(_zoomAround, false) && _zoomDelta > 0) {
        const Vector3 before = previousLookDirection;
        previousLookDirection =
            rotateTowards(Quaternion::euler(before), _zoomAroundDirection, _zoomDelta * kDegreesPerZoom).toEuler();
        lookDirection.x += halfTurn(previousLookDirection.x - before.x);
        lookDirection.y += halfTurn(previousLookDirection.y - before.y);
        lookDirection.z = 0;
    }
}

// ---- the view is pulled: thumbs have to wait

void ShooterPlayer::pullView(const Vector3& direction) { pullView(Quaternion::look(direction)); }

void ShooterPlayer::pullView(const Quaternion& targetRotation) {
    const Vector3 target = targetRotation.toEuler();
    _originalLookDirection = lookDirection;
    _targetLookDirection = {target.x, target.y, 0};
    const SFix time(angle(Quaternion::euler(lookDirection), targetRotation) / shooterManager.defs->cameraPullSpeed);
    _totalPullTime = std::min(time, shooterManager.defs->cameraPullMaxTime);
    _curPullTime = {};
    _isPulling = true;
    _rotDelta = {};
}

void ShooterPlayer::updatePull() {
    _curPullTime += shooterManager.realDeltaTime;
    if (_curPullTime >= _totalPullTime) {
        lookDirection = _targetLookDirection;
        _isPulling = false;
        TutorialManager::sendInterest(TutorialInterests::kShooterPlayerPullFinished, nullptr);
        return;
    }
    const float share = SUtil::expLerp(float(_curPullTime / _totalPullTime));
    lookDirection =
        slerp(Quaternion::euler(_originalLookDirection), Quaternion::euler(_targetLookDirection), share).toEuler();
}

bool ShooterPlayer::canPullView(const Vector3& pullDir, float thresholdAngle) const {
    return angle(GameCamera::instance()->object()->forward(), pullDir) >= thresholdAngle;
}

// ---- zoom

void ShooterPlayer::setZoomDelta(float delta) {
    if (canZoom()) getWeapon()->DeltaZoom(delta);
}
void ShooterPlayer::finishPinch() {
    if (getWeapon()) getWeapon()->ZoomFinished();
    _zoomAroundActive = false;
}
void ShooterPlayer::setZoomSlider(float sliderVal) {
    if (canZoom()) getWeapon()->SetZoomFromSlider(sliderVal);
    zoomForceChanged = true;
}
void ShooterPlayer::goScoped(bool instant) {
    if (getWeapon()) getWeapon()->goScoped(instant);
}
void ShooterPlayer::goUnscoped(bool instant) {
    if (getWeapon()) getWeapon()->goUnscoped(instant);
    zoomForceChanged = true;
}
void ShooterPlayer::toggleZoom() {
    if (canZoom()) getWeapon()->toggleZoom();
}

float ShooterPlayer::getZoomLevel() const { return getWeapon() ? getWeapon()->getZoomLevel() : 1; }

namespace {

float shareOf(float level, const ShooterWeaponsStatsDef& stats) {
    const float range = stats.maxZoom - stats.minZoom;
    return range != 0 ? (level - stats.minZoom) / range : level < stats.minZoom ? 0.0f : 1.0f;
}

} // namespace

float ShooterPlayer::getZoomPercentage() const {
    return getWeapon() ? shareOf(getZoomLevel(), *getWeapon()->statsDef()) : 0;
}
float ShooterPlayer::getRawZoomPercentage() const {
    return getWeapon() ? shareOf(getWeapon()->currentZoomLevel, *getWeapon()->statsDef()) : 0;
}
float ShooterPlayer::getZoomSliderValue() const {
    const WeaponEquip* weapon = getWeapon();
    return weapon && weapon->statsDef()->maxZoom != weapon->statsDef()->minZoom ? getRawZoomPercentage() : 0;
}

// ---- each drawn frame: arms, weapon and the camera that sees them

void ShooterPlayer::visUpdate(SFix dt, Camera& viewCam) {
    WeaponEquip* weapon = getWeapon();
    if (!weapon) {
        for (const ShooterModelPtr& model : models) model->setVisible(false);
        return;
    }
    const Vector3 look = getRotation();
    const Quaternion view = Quaternion::euler(look);
    const Quaternion body = isFirstPerson ? view : Quaternion::euler(0, look.y, 0);
    const Quaternion modelRotation = body * weapon->getRotOffset();
    const Vector3 modelPlace = headPos + modelRotation * weapon->getOffset();
    for (const ShooterModelPtr& model : models) {
        model->getModel()->setPose(modelPlace, modelRotation);
        model->update(weapon->zoomAnimLock ? SFix::Zero : dt);
    }

    const float atEye = (weapon->statsDef()->ironFovMult - 1) * weapon->getZoomTimer() + 1;
    viewCam.fieldOfView = weapon->getViewMult() * weapon->getWeaponFov() * atEye;
    Vector3 place = headPos + view * weapon->getCamOffset();
    if (powerViewCamWorldOffset) {
        const GameCamera& camera = *GameCamera::instance();
        const Vector3 away = view * camera.object()->rotation().inverse() * (headPos - camera.getPosition());
        place -= away * (viewCam.fieldOfView / camera.getFieldOfView() * 0.5f);
    }
    viewCam.object()->setPose(place, view * weapon->getCamRotOffset());
    weapon->visUpdate(dt, modelPlace, modelRotation);
}

} // namespace ZOL
