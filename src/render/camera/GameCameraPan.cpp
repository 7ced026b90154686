// The view over the ground: zoom levels, bounds, and how it glides, snaps and is placed.
#include "platform/engine/drawing/Material.h"
#include "render/camera/GameCamera.h"

namespace ZOL {

using engine::Quaternion;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

namespace {

constexpr float kGlideRate = 5; // share of the remaining way per second

Vector3 onGround(Vector2 point) { return {point.x, 0, point.y}; }

} // namespace

void GameCamera::initPerspectivePanXZ(float rotationY, bool pinchGranular, bool enableDragSmooth, float dragSmoothSpeed,
                                      bool enablePinchSmooth, float /*pinchSmoothSpeed*/, bool /*scaleBounds*/,
                                      std::vector<CamZoomLevelDef> zoomLevels, float defaultZoom,
                                      bool singlePinchJump) {
    setOrthographic(false);
    _panPinchGranular = pinchGranular;
    _panDragSmoothEnabled = enableDragSmooth;
    _panDragSmoothSpeed = dragSmoothSpeed;
    _panPinchSmoothEnabled = enablePinchSmooth;
    _panSinglePinchJump = singlePinchJump;
    _panDragSmoothTime = _panPinchSmoothTime = 0;
    _panZoomLevels = std::move(zoomLevels);
    _mode = CameraMode::PanXZ;
    _distance = defaultZoom;
    _panRotationY = rotationY;
    _panPosition = {};
    _panCurZoom = {};
    _panZoomTarget = 0;
    _panForceZoom = false;
    _panJumpOrigin = -1;
    _initTestLighting();
    _panScaleDirty = _panRotDirty = true;
    placeOverGround();
}

void GameCamera::_initTestLighting() {
    lightVec = villageLight1Rot * Vector3::forward;
    lightVec2 = villageLight2Rot * Vector3::forward;
    lightVecInv = (-lightVec).normalized();
    engine::Globals::setVector("_dirLight", {lightVec, 0});
    engine::Globals::setVector("_dirLight2", {lightVec2, 0});
}

// ---- levels

float GameCamera::clampZoom(float zoom) const { return engine::clamp(zoom, getMinPanZoom(), getMaxPanZoom()); }

GameCamera::Between GameCamera::levelsAround(float zoom) const {
    const std::size_t last = _panZoomLevels.size() - 1;
    std::size_t upper = std::min<std::size_t>(1, last);
    while (upper < last && zoom > _panZoomLevels[upper].zoom) upper++;
    const CamZoomLevelDef &from = _panZoomLevels[upper > 0 ? upper - 1 : 0], &to = _panZoomLevels[upper];
    const float gap = to.zoom - from.zoom;
    return {from, to, gap > 0 ? engine::clamp01((zoom - from.zoom) / gap) : 0};
}

int GameCamera::getClosestCamZoomLevel() const {
    int closest = -1;
    const auto gap = [this](int index) { return std::abs(_panZoomLevels[index].zoom - _distance); };
    for (int i = 0; i < int(_panZoomLevels.size()); i++)
        if (closest < 0 || gap(i) < gap(closest)) closest = i;
    return closest;
}

float GameCamera::getWorldScaleForZoom(float focusZoom) const {
    if (_panZoomLevels.empty()) return 1;
    const auto [from, to, share] = levelsAround(clampZoom(focusZoom));
    return engine::lerp(from.worldScale, to.worldScale, share);
}

void GameCamera::zoomToLevel(int index) {
    _panZoomTarget = _panZoomLevels[index].zoom;
    _panForceZoom = true;
    _panPinchSmoothTime = 0;
}

void GameCamera::markZoomed() { _panDirty = _panRotDirty = _panScaleDirty = true; }

void GameCamera::setPanZoom(float zoom) {
    _distance = clampZoom(zoom);
    markZoomed();
}

// ---- the view's middle

void GameCamera::setPanPosition(Vector2 position) {
    _panPosition = position;
    _panDirty = true;
    _panDragSmoothTime = 0;
}

void GameCamera::addPanPosition(Vector2 delta) {
    _panPosition += delta;
    _panDirty = true;
}

void GameCamera::setPanRotation(float degrees) {
    _panRotationY = degrees;
    _panDirty = true;
}

Vector2 GameCamera::clampPanPosition(Vector2 position) const {
    const engine::Rect& bounds = _panCurZoom.bounds;
    Vector3 own = _panBoundsRotInverse * (onGround(position) - _panBoundsCenter) + _panBoundsCenter;
    own.x = engine::clamp(own.x, bounds.x, bounds.xMax());
    own.z = engine::clamp(own.z, bounds.y, bounds.yMax());
    const Vector3 inside = _panBoundsRot * (own - _panBoundsCenter) + _panBoundsCenter;
    return {inside.x, inside.z};
}

// ---- placing the camera

void GameCamera::placeOverGround() {
    if (_panZoomLevels.empty()) return;
    takeLevel();
    stand();
    if (std::exchange(_panPinchDirty, false)) keepPinchPoint();
    lightingH = Vector4(lightVecInv - vexoCam->object()->forward(), 0);
    lightingH = lightingH * (1 / std::max(lightingH.xyz().length(), engine::kSmallest));
    engine::Globals::setVector("_lightH", lightingH);
    _panDirty = _panRotDirty = _panScaleDirty = false;
}

void GameCamera::takeLevel() {
    const auto [from, to, share] = levelsAround(getPanZoom());
    CamZoomLevelDef::Lerp(_panCurZoom, from, to, share);
    if (_panScaleDirty) {
        _panTargetScale = _panCurZoom.worldScale;
        onPanTargetScaleChanged(_panTargetScale);
    }
    if (_panRotDirty) _panRotationX = _panCurZoom.rotationX;
    vexoCam->fieldOfView = _panCurZoom.fieldOfView;
    _panBoundsCenter = onGround(_panCurZoom.bounds.center());
    _panBoundsRot = Quaternion::euler(0, _panCurZoom.boundsRotY, 0);
    _panBoundsRotInverse = _panBoundsRot.inverse();
}

void GameCamera::stand() {
    _panPosition = clampPanPosition(_panPosition);
    const float heading = _panRotationY * engine::kRadians;
    const Quaternion rotation =
        Quaternion::look({std::cos(heading), 0, std::sin(heading)}) * Quaternion::euler(_panRotationX, 0, 0);
    setRotation(rotation);
    setPosition(onGround(_panPosition) - rotation * Vector3::forward * getPanZoom());
}

// The ground under the pinching fingers stays where it is while the distance changes.
void GameCamera::keepPinchPoint() {
    if (_panTargetScale <= 0) return;
    const auto underPinch = [this] { return screenToWorld(_pinchMidStart.x, _pinchMidStart.y, 0); };
    const Vector3 moved = _pinchMidStartWorld * _panTargetScale - underPinch();
    if (moved != Vector3::zero) {
        _panPosition += {moved.x, moved.z};
        _panDragSmoothTime = 0;
        stand();
    }
    if (_isDragging) _pinchMidStartWorld = underPinch() / _panTargetScale;
}

// ---- what moves by itself

void GameCamera::glide(float dt) {
    if (!_panDragSmoothEnabled || _panDragSmoothTime <= 0) return;
    _panDragSmoothTime = std::max(_panDragSmoothTime - dt, 0.0f);
    if (_isDragging || _isPinching) return;
    _panPosition = engine::lerp(_panPosition, _panDragSmoothPos, kGlideRate * dt);
    _panDirty = true;
}

void GameCamera::zoomByItself(float dt) {
    if (_panZoomTarget > 0) {
        const float step = dt * _panCurZoom.snapSpeed;
        const bool arrives = std::abs(_panZoomTarget - _distance) <= step;
        _distance = engine::moveTowards(_distance, _panZoomTarget, step);
        if (arrives) _panZoomTarget = 0, _panForceZoom = false;
    } else {
        if (!_panPinchSmoothEnabled || _panPinchSmoothTime <= 0) return;
        _panPinchSmoothTime = std::max(_panPinchSmoothTime - dt, 0.0f);
        if (_isDragging || _isPinching) return;
        const float previous = _distance;
        _distance = engine::lerp(_distance, _panPinchSmoothZoom, kGlideRate * dt);
        _checkPanImmediateZoom(previous);
    }
    markZoomed();
    if (!_hasDraggedZoom) _panPinchDirty = true;
}

void GameCamera::zoomOutForBorder() {
    if (!_zoomToDragMin || _distance >= _dragMinZoom) return;
    _distance += std::max(std::abs(_dragMinZoomSpeed.x), std::abs(_dragMinZoomSpeed.y));
    if (_distance >= _dragMinZoom) {
        _distance = _dragMinZoom;
        _zoomToDragMin = false;
    }
    markZoomed();
}

// ---- snapping to levels

void GameCamera::_checkPanImmediateZoom(float previous) {
    const float now = pinchDistance();
    const int count = int(_panZoomLevels.size());
    for (int i = 0; i < count; i++) {
        const CamZoomLevelDef& level = _panZoomLevels[i];
        if (now >= level.snapLowerImmediate && previous < level.snapLowerImmediate) {
            if (_forceZoomToLevel(i, i - 1)) return;
        } else if (now <= level.snapUpperImmediate && previous > level.snapUpperImmediate) {
            if (_forceZoomToLevel(i, i + 1 < count ? i + 1 : -1)) return;
        }
    }
}

bool GameCamera::_forceZoomToLevel(int index, int from) {
    if (_panJumpOrigin >= 0 && !(_panJumpOrigin == index && _panPinchGranular)) return false;
    zoomToLevel(index);
    if (_panSinglePinchJump) _panJumpOrigin = from >= 0 ? from : index;
    return true;
}

void GameCamera::_pinchEnded() {
    _distance = getPanZoom();
    _panPinchDelta = 0;
    _isPinching = false;
    _panJumpOrigin = -1;
    if (_panForceZoom) return;
    const float rest = pinchDistance();
    for (const CamZoomLevelDef& level : _panZoomLevels) {
        const bool isBelow = level.snapLowerZoom > 0 && level.snapLowerZoom <= rest && rest < level.zoom;
        const bool isAbove = level.zoom < rest && rest < level.snapUpperZoom;
        if (!isBelow && !isAbove) continue;
        _panZoomTarget = level.zoom;
        _panPinchSmoothTime = 0;
        return;
    }
}

} // namespace ZOL
