// What is under the finger, and what a tap does to it.
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/scene/CityEffect.h"
#include "city/state/CityContext.h"
#include "core/Convert.h"
#include "defs/TutorialInterests.h"
#include "net/ServerClock.h"
#include "platform/engine/physics/Physics.h"
#include "render/camera/GameCamera.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/InputHandler.h"

#include <algorithm>
#include <limits>

namespace ZOL {

using namespace QuenCore;
using engine::Vector2;
using State = gestures::Gesture::State;

namespace {

constexpr float kFingerRadius = 0.2f; // tiles
constexpr float kSeenFarther = 1.5f;  // than the farthest distance of the camera

bool isDown(int finger) {
    return std::ranges::count(gestures::Gestures::fingers(), finger, &gestures::Finger::index) > 0;
}

bool isForbidden(const char* flag) {
    return std::ranges::any_of(TutorialManager::instance()->runningTutorials,
                               [flag](const auto& tutorial) { return Convert::toBool(tutorial->flags->get(flag)); });
}

} // namespace

// ---- selection

void City::selectUnit(CityUnit* unit) {
    if (unit && unit == _selectedUnit && !_moveMode) return unit->tryFocusCamera();
    const CityUnitRef chosen = unit;
    deselectUnit();
    if (!chosen) return;
    onWorldInteract();
    if (_moveMode) endMoveUnit(false, true);
    _selectedUnit = chosen;
    chosen->onSelected();
    onUnitSelected(chosen);
}

void City::deselectUnit(bool ignoreReselect) {
    onWorldInteract();
    if (!_selectedUnit) return;
    if (_moveMode && _selectedUnit->preview) return cancelMoveUnit(true); // nobody has paid for it
    if (_moveMode) return endMoveUnit(false, ignoreReselect);
    _unassignBuildArrows();
    const CityUnitRef unit = std::exchange(_selectedUnit, nullptr);
    unit->onDeselected();
    onUnitDeselected(unit);
}

// The camera goes first: what comes of the choice appears beside the unit.
void City::show(const SGuid& id) {
    CityUnit* unit = getUnit(id);
    if (!unit) return;
    camera().setPanPosition({unit->worldPosition.x, unit->worldPosition.z});
    camera().manualLateUpdate();
    selectUnit(unit);
}

void City::setFocusUnit(CityUnit* unit) {
    if (_selectedUnit && _focusUnit && _focusUnit != _selectedUnit) deselectUnit();
    _focusUnit = unit;
}

void City::setBlockInteraction(bool block) {
    _blockInteraction = block;
    camera().setInputBlock(block);
}

void City::setPendingTap(CityUnit* unit) {
    _lastTapUnit = unit;
    _lastTapTime = unit ? ServerClock::getOffsetNowMS() : 0;
}

// ---- taps

void City::_onTapGesture(gestures::TapGesture& gesture) {
    if (!cityRoot->isActive() || _blockInteraction) return;
    const int finger = gesture.fingers.front().index;
    const bool isHeld = _dragToMove && isDown(_finger);
    if (finger != _finger && (isHeld || gesture.state != State::Started)) return; // it is in another finger's hand
    _lastDrag = gesture.position();
    if (gesture.state == State::Started) {
        _beganOverGui = InputHandler::isOverGUI(_lastDrag, true, true);
        _finger = finger;
        if (std::exchange(_dragToMove, false)) _resetCamera(); // two fingers have let go of it without a move
        return tapBegins(_lastDrag);
    }
    _moveTarget = nullptr;
    _moveTimer = 0;
    if (gesture.state == State::Ended) tapEnds(_lastDrag);
}

// Held long enough, it moves the unit.
void City::tapBegins(Vector2 point) {
    if (isForbidden(TutorialManager::kBlockUnitMovement)) return;
    // What stays where it is, like the gate, leaves the finger to whoever stands before it.
    const bool isChosenFirst = _selectedUnit && _canMoveUnit(_selectedUnit);
    CityUnit* unit = getUnitAtScreen(point, State::Started, CityUnit::kUnitGroup_None, isChosenFirst);
    if (!unit || (_focusUnit && unit != _focusUnit) || !_canMoveUnit(unit)) return;
    _moveWorldOffset = camera().screenToWorld(point.x, point.y, 0) / camera().getPanTargetScale() - unit->localPosition;
    if (_moveMode && unit == _selectedUnit) {
        _dragToMove = true;
        camera().setPanDragBlock(true); // the view hears first of a drag, and would glide on from its first step
    } else if (_canChangeToDragUnit(_selectedUnit, *unit)) {
        _moveTarget = unit;
        _moveTimer = _moveDuration =
            unit == _selectedUnit ? cityDefs().villageMoveTimerSelected : cityDefs().villageMoveTimerDeselected;
    }
}

void City::tapEnds(Vector2 point) {
    camera().setPanDragBlock(false);
    // Who has pressed so long that he lifted something, but lets it go where it was, has only pressed.
    const auto putDown = [this] {
        if (_moveMode && _dragToMove && !_manualMove) deselectUnit();
        _dragToMove = false;
    };
    // A badge that has hopped under the finger since then hears no click: what is behind it is meant.
    if (_blockUnitSelection || InputHandler::isOverGUI(point, true, _beganOverGui)) return putDown();
    const int group = _manualMove && _selectedUnit ? _selectedUnit->getUnitGroup() : CityUnit::kUnitGroup_None;
    const CityUnitRef unit = getUnitAtScreen(point, State::Ended, group, false);
    if (unit && unit->onPreSelect()) return putDown();
    if (_focusUnit && unit != _focusUnit) return;
    if (_dragToMove && (_moveMode || (unit && unit == _selectedUnit && unit->isBuilding()))) _resetCamera();

    if (_moveMode && _manualMove && !_placeOnClick) {
        if (!unit) {
            if (!_stickyMove) cancelMoveUnit(true);
        } else if (unit == _selectedUnit) {
            _dragToMove = false;
        } else if (!std::ranges::count(tempUnits, _selectedUnit)) {
            switchMoveUnit(*unit);
        }
        return;
    }
    if (!unit || _moveMode) {
        if (_selectedUnit && _selectedUnit->isVillager()) {
            playCitySound("kWorkerDropped");
            TutorialManager::sendInterest(TutorialInterests::kWorkerDropped, ASObject::make());
        }
        deselectUnit();
        setPendingTap(nullptr);
    } else {
        tapUnit(*unit);
    }
    _dragToMove = false;
}

void City::tapUnit(CityUnit& unit) {
    const bool isPending = cityDefs().doubleTapZoomMS > 0 && &unit == _lastTapUnit; // else no second one counts
    if (&unit != _selectedUnit && !isPending) {
        if (cityDefs().doubleTapZoomMS != 0)
            setPendingTap(&unit); // selected when no second tap follows
        else
            selectUnit(&unit);
        return;
    }
    const bool isInTime = isPending && ServerClock::getOffsetNowMS() - _lastTapTime <= cityDefs().doubleTapZoomMS;
    if (!isInTime || isForbidden(TutorialManager::kBlockDoubleTapCamMovement))
        setPendingTap(&unit);
    else
        doubleTap(unit);
}

void City::doubleTap(CityUnit& unit) {
    const CityUnitRef held = &unit;
    const bool isNear = cityDefs().zoomOutTriggerZoom > 0 && camera().getPanZoom() <= cityDefs().zoomOutTriggerZoom;
    if (held == _selectedUnit && isNear) {
        camera().panAndZoomToPosition(camera().getPanPosition(), cityDefs().zoomOutTargetZoom,
                                      cityDefs().buildingCamLerpTime);
    } else {
        if (held != _selectedUnit) selectUnit(held);
        held->focusCamera();
    }
    setPendingTap(nullptr);
}

void City::_onDragGesture(gestures::DragGesture& gesture) {
    if (gesture.state == State::Started) {
        _moveTarget = nullptr;
        _moveTimer = 0;
    }
    if (_blockInteraction) return;
    if (gesture.state == State::Started) {
        onWorldInteract();
        _transitionFull = false;
    }
    if (gesture.state == State::Started || gesture.state == State::InProgress) {
        if (!_moveMode && _selectedUnit && _selectedUnit->unitDef->deselectOnPan) deselectUnit();
        if (gesture.state == State::Started && gesture.fingers.size() > 1 && _manualMove) _dragToMove = false; // zooms
        // What one finger has lifted no other one moves: it may only rest on the glass.
        if (const gestures::Finger* own = gesture.find(_finger)) dragUnit(own->position);
        camera().setPanDragBlock(false);
        if (!_dragToMove || isDown(_finger)) return;
    }
    if (_moveMode && _dragToMove) {
        _resetCamera();
        _onMoveDragComplete();
    }
    _dragToMove = false;
}

// ---- what is under the finger

CityUnit* City::unitOf(const engine::SceneObject& hit, int filterGroup) const {
    const engine::SceneObject* owner = hit.parent() ? hit.parent() : &hit;
    for (const auto* list : {&units, &tempUnits}) {
        for (const CityUnitRef& unit : *list) {
            if (!unit->enabled || unit->region != _regionIdx || unit->isHidden() || !unit->isSelectable() ||
                (filterGroup != CityUnit::kUnitGroup_None && unit->getUnitGroup() != filterGroup))
                continue;
            if (unit->unitObj == owner || unit->unitModels == owner || unit->transform == &hit) return unit;
        }
    }
    return nullptr;
}

// Beyond its middle, since people also stand before the door, on its ground.
static bool isBehindHouse(const engine::Ray& ray, const engine::RayHit& person) {
    const auto house = engine::Physics::castRay(ray, person.distance, engine::LayerMask::of(engine::kLayerDefault));
    if (!house || !house->object()) return false;
    const Vector3 middle = house->object()->position();
    return engine::dot(person.point - Vector3(middle.x, person.point.y, middle.z), ray.direction) > 0;
}

// People are easy to touch from far away, but not at the cost of the building behind them.
static bool isBesidePerson(const engine::Ray& ray, float reach, const CityUnit& person) {
    if (!person.unitCollider || !engine::Physics::castRay(ray, reach, engine::LayerMask::of(engine::kLayerDefault)))
        return false;
    engine::BoxCollider& body = *person.unitCollider;
    const Vector3 enlarged = body.size();
    body.setSize(person.colliderSize);
    const bool isTouched = engine::Physics::castRayBelow(*person.unitObj, ray, reach).has_value();
    body.setSize(enlarged);
    return !isTouched;
}

CityUnit* City::getUnitAtScreen(Vector2 screen, State state, int filterGroup, bool prioritizeSelected) {
    const engine::Ray ray = camera().vexoCam->screenRay(screen);
    const float reach = camera().getMaxPanZoom() * kSeenFarther;
    if (prioritizeSelected && _selectedUnit && engine::Physics::castRayBelow(*_selectedUnit->unitObj, ray, reach))
        return _selectedUnit;
    // People first: they stand before and in buildings. Whoever stands behind one can't be meant.
    const engine::LayerMask people = engine::LayerMask::of(engine::kLayerVillagerUnit);
    for (const engine::LayerMask mask : {people, engine::LayerMask()}) {
        const auto hit = engine::Physics::castRay(ray, reach, mask);
        if (!hit || !hit->object()) continue;
        if (mask == people && isBehindHouse(ray, *hit)) continue;
        CityUnit* unit = unitOf(*hit->object(), filterGroup);
        if (unit && mask == people && isBesidePerson(ray, reach, *unit)) continue;
        if (unit) return unit;
        auto* effect =
            state == State::Ended && mask.has(engine::kLayerDefault) ? hit->object()->get<CityEffect>() : nullptr;
        if (effect && effect->onTrigger(hit->point) &&
            !std::ranges::count(_activeEffects, engine::Ref<CityEffect>(effect)))
            _activeEffects.emplace_back(effect);
    }
    return getClosestMoveUnit(camera().screenToWorld(screen.x, screen.y, 0), kFingerRadius, filterGroup);
}

CityUnit* City::getClosestMoveUnit(const Vector3& pos, float radius, int filterGroup) const {
    if (_moveMode && _selectedUnit) {
        const float reach = _selectedUnit->getCollisionRadius() + radius;
        if ((_selectedUnit->worldPosition - pos).lengthSquared() <= reach * reach) return _selectedUnit;
    }
    return getClosestUnit(pos, radius, filterGroup);
}

CityUnit* City::getClosestUnit(const Vector3& pos, float radius, int filterGroup) const {
    CityUnit* closest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const auto* list : {&units, &tempUnits}) {
        for (const CityUnitRef& unit : *list) {
            if (!unit->unitDef->planeCollision || !unit->enabled || unit->region != _regionIdx || unit->isHidden() ||
                !unit->isSelectable() ||
                (filterGroup != CityUnit::kUnitGroup_None && unit->getUnitGroup() != filterGroup))
                continue;
            const auto* figure = dynamic_cast<const VillagerUnit*>(unit.get());
            if (figure && figure->villager && (figure->villager->unit || figure->villager->activity)) continue;
            const float reach = camera().getPanTargetScale() * (unit->getCollisionRadius() + radius);
            const float squared = (unit->worldPosition - pos).lengthSquared();
            if (squared > reach * reach || squared >= least) continue;
            least = squared;
            closest = unit;
        }
    }
    return closest;
}

} // namespace ZOL
