// What is seen of the city: its regions by distance, close-ups, and scenery that changes with the distance.
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/scene/CitySceneStart.h"
#include "city/state/CityContext.h"
#include "client/Util.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "render/camera/GameCamera.h"

#include <algorithm>

namespace ZOL {

using VexoUtil::ToColor;
using VexoUtil::ToVector3;

namespace {

constexpr float kCloseUpTime = 0.2f; // s

engine::Vector2 vector(const QuenCore::Vec2& v) { return {v.x, v.y}; }

} // namespace

GameCamera& City::camera() { return *GameCamera::instance(); }

void City::initCamera() {
    GameCamera& view = camera();
    const CityDefs& d = cityDefs();
    view.villageLight1Rot = Quaternion::euler(ToVector3(d.villageLight1Rot));
    view.villageLight2Rot = Quaternion::euler(ToVector3(d.villageLight2Rot));
    view.villageEdgePanSpeed = d.villageEdgePanSpeed;
    view.villageEdgeZoomSpeed = d.villageEdgeZoomSpeed;
    view.initPerspectivePanXZ(d.camRotationY, d.camPinchGranular, d.camDragSmoothEnabled, d.camDragSmoothSpeed,
                              d.camPinchSmoothEnabled, d.camPinchSmoothSpeed, d.camScaleBounds, CityScene::zoomLevels(),
                              d.camDefaultZoomLevel, d.camSinglePinchJump);
    view.setFieldOfView(d.camFieldOfView);
    view.setNearClip(d.camNearPlane);
    view.setFarClip(d.camFarPlane);
    view.setPanPosition(vector(d.camStartPosition));
    view.setPixelViewport(
        {d.camViewportOffset.left, d.camViewportOffset.right, d.camViewportOffset.top, d.camViewportOffset.bottom});
    engine::sceneLighting().ambient = ToColor(d.ambientLight);
    _onRegionChanged();
    updateStaticObjects();
}

// ---- regions

void City::_onRegionChanged() {
    const auto& colors = cityDefs().camBackground;
    camera().setBackgroundColor(colors.empty()
                                    ? engine::Color::black
                                    : ToColor(colors[std::size_t(std::clamp(_regionIdx, 0, int(colors.size()) - 1))]));
    onChangedRegion(_regionIdx);
}

void City::tellRegion(int newRegion) {
    eachUnit([newRegion](CityUnit& unit) { unit.onRegionChanged(newRegion); });
}

void City::setRegion(int newRegion) {
    if (newRegion == _regionIdx) return;
    _regionIdx = newRegion;
    tellRegion(newRegion);
    _onRegionChanged();
}

// It changes at one distance on the way out and at another on the way back.
int City::regionAt(float zoom) const {
    const auto &in = cityDefs().villageTransitionZoomIn, &out = cityDefs().villageTransitionZoomOut;
    for (int i = int(out.size()) - 1; i >= 0; --i)
        if (zoom >= out[std::size_t(i)] && i >= _regionIdx) return i + 1;
    for (int i = 0; i < std::min(int(in.size()), _regionIdx); ++i)
        if (zoom <= in[std::size_t(i)]) return i;
    return _regionIdx;
}

void City::_panTargetScaleChanged(float targetScale) {
    const Vector3 scale = Vector3::one * targetScale;
    if (staticRoot->localScale() != scale) {
        staticRoot->setLocalScale(scale);
        eachUnit([&](CityUnit& unit) { unit.setScale(scale); });
        if (_ragdollUnit) _ragdollUnit->setScale(scale);
    }
    const int region = regionAt(camera().getPanZoom());
    if (region != _regionIdx) {
        _regionIdx = region;
        _onRegionChanged();
        if (_selectedUnit && _selectedUnit->isBuilding()) deselectUnit();
        tellRegion(region);
    }
    updateStaticObjects();
}

void City::updateStaticObjects() {
    const float zoom = camera().getPanZoom();
    for (const auto& [def, object] : _staticObjects) {
        if (!object) continue;
        const bool isHidden = (def->toggleZoomMax > 0 && zoom >= def->toggleZoomMax) ||
                              (def->toggleZoomMin > 0 && zoom < def->toggleZoomMin);
        if (object->isActive() == isHidden) object->setActive(!isHidden);
        if (def->scaleZoomMin <= 0 || def->scaleZoomMax <= 0) continue;
        const float span = def->scaleZoomMax - def->scaleZoomMin;
        const float share = span != 0 ? engine::clamp01((zoom - def->scaleZoomMin) / span) : 0;
        object->setLocalScale(Vector3::one * engine::lerp(def->scaleMin, def->scaleMax, share));
        if (def->alphaMin > 0 || def->alphaMax > 0) {
            const float alpha = engine::lerp(def->alphaMin, def->alphaMax, share);
            for (engine::Renderer* renderer : object->getAllBelow<engine::Renderer>(engine::Inactive::Include)) {
                for (const engine::MaterialPtr& material : renderer->materials()) {
                    if (!material || !material->has("_Color")) continue;
                    engine::Color color = material->mainColor();
                    color.a = alpha;
                    material->setMainColor(color);
                }
            }
            object->setActive(alpha > 0);
        }
        const Vector3 from = ToVector3(def->fromPos), to = ToVector3(def->toPos);
        if (!(from == Vector3::zero) || !(to == Vector3::zero)) object->setLocalPosition(lerp(from, to, share));
    }
}

// ---- while something is moved

void City::_lockCameraMove(const CityUnit* unit) {
    camera().setInputBlock(true);
    const float minZoom = !unit                                                 ? 0
                          : unit->isBuilding() && cityDefs().camMoveBuildingPan ? cityDefs().camMoveZoom
                          : unit->isVillager() && cityDefs().camMoveVillagerPan ? cityDefs().camAssignZoom
                                                                                : 0;
    camera().setContinuousDrag(true, vector(cityDefs().villageEdgePanBorder), vector(cityDefs().villageEdgeZoomBorder),
                               minZoom);
}

void City::_resetCamera() {
    camera().setInputBlock(false);
    camera().setPanDragBlock(false);
    camera().disableContinuousDrag();
}

void City::closeUp(float rotationX, float zoom) {
    _inFullView = _transitionFull = true;
    _restoreRotationX = camera().getPanRotationX();
    _restoreZoom = camera().getPanZoom();
    camera().setPinchLock(true);
    camera().panTransitionRotateZoom(rotationX, zoom, kCloseUpTime, [this] { _transitionFull = false; });
}

void City::transitionAssignView() { closeUp(cityDefs().camAssignRotationX, cityDefs().camAssignZoom); }
void City::transitionMoveView() { closeUp(cityDefs().camMoveRotationX, cityDefs().camMoveZoom); }

void City::restoreCamera() {
    if (!_inFullView) return;
    _inFullView = _transitionFull = false;
    camera().panTransitionRotateZoom(_restoreRotationX, _restoreZoom, kCloseUpTime,
                                     [] { camera().setPinchLock(false); });
}

} // namespace ZOL
