// Buildings that are moved, and people who are picked up and put to work.
#include "city/activities/VillagerGenActivity.h"
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/state/CityContext.h"
#include "client/Util.h"
#include "core/Log.h"
#include "core/Round.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/physics/Physics.h"
#include "render/camera/GameCamera.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/InputHandler.h"

#include <algorithm>
#include <limits>

namespace ZOL {

using namespace QuenCore;
using engine::Vector2;
using VexoUtil::ToColor;

namespace {

constexpr float kHighlightAlpha = 0.7f;

void tellTutorials(const char* interest) { TutorialManager::sendInterest(interest, ASObject::make()); }

} // namespace

// ---- who may be moved

bool City::_canMoveUnit(const CityUnit* cityUnit) const {
    if (_blockUnitMovement) return false;
    if (const auto* villager = dynamic_cast<const VillagerUnit*>(cityUnit))
        return villager->villager && !villager->villager->isDead();
    if (dynamic_cast<const DynamicUnit*>(cityUnit)) return false;
    if (cityUnit && cityUnit->isBuilding()) return !cityUnit->unitDef->rooted;
    Log::Warn("Unknown city unit type");
    return false;
}

bool City::_canChangeToDragUnit(const CityUnit* oldUnit, const CityUnit& newUnit) const {
    if (!oldUnit || oldUnit == &newUnit) return true;
    return !(_moveMode && oldUnit->isBuilding()) && newUnit.isVillager();
}

bool City::isHoldingMove() const {
    return _moveTimer > 0 && _moveTimer <= _moveDuration - cityDefs().villageMoveTapTimeout;
}

float City::getHoldMoveProgress() const {
    const float whole = _moveDuration - cityDefs().villageMoveTapTimeout;
    return whole > 0 ? (whole - _moveTimer) / whole : 1;
}

bool City::isInBoundsForHire(const VillagerUnit& villagerUnit) const {
    return grid.getDistanceToVisBounds(villagerUnit.localPosition) <= cityDefs().looseBoundsDist;
}

// ---- free places

bool City::gridPositionEmpty(const CityUnit& unit, CityUnit** collision) const {
    return gridPositionEmpty(unit.x, unit.z, unit.x + unit.unitDef->gridWidth, unit.z + unit.unitDef->gridLength,
                             collision, unit.unitGUID);
}

bool City::gridPositionEmpty(int x1, int z1, int x2, int z2, CityUnit** collision, const SGuid& ignoreUnit) const {
    if (collision) *collision = nullptr;
    for (const auto& building : buildings) {
        if (!building || (ignoreUnit && building->unitGUID == ignoreUnit)) continue;
        if (building->x >= x2 || building->z >= z2 || building->x + building->unitDef->gridWidth <= x1 ||
            building->z + building->unitDef->gridLength <= z1)
            continue;
        if (collision) *collision = building;
        return false;
    }
    if (x1 < grid.xMin || z1 < grid.zMin || x2 > grid.xMax || z2 > grid.zMax) return false;
    for (int z = z1; z < z2; ++z)
        for (int x = x1; x < x2; ++x)
            if (grid.source->getGlobalData(x, z) != CityGridFlags::None) return false;
    return true;
}

bool City::hasRoomFor(const CityUnitDef& def) const {
    for (int z = grid.zMin; z < grid.zMax; ++z)
        for (int x = grid.xMin; x < grid.xMax; ++x)
            if (gridPositionEmpty(x, z, x + def.gridWidth, z + def.gridLength, nullptr, {})) return true;
    return false;
}

// ---- beginning

void City::beginMoveUnit(CityUnit& unit, bool manualMove, bool stickyMove, bool placeOnClick) {
    const CityUnitRef held = &unit;
    deselectUnit();
    _moveTarget = nullptr;
    _selectedUnit = held;
    _moveMode = true;
    _manualMove = manualMove;
    _stickyMove = stickyMove;
    _placeOnClick = placeOnClick;
    _moveOriginPos = _lastValidPos = unit.localPosition;
    _moveOriginX = unit.x;
    _moveOriginZ = unit.z;
    auto* building = dynamic_cast<BuildingUnit*>(&unit);
    auto* villager = dynamic_cast<VillagerUnit*>(&unit);
    if (building || (villager && villager->temporary)) {
        _regionPlane->buildMesh(false);
        _regionPlane->fadeIn();
    }
    if (building) {
        _moveUnitPlane->init(unit.unitDef->gridWidth, unit.unitDef->gridLength, true);
        _moveUnitPlane->buildMesh(true);
        _moveUnitPlane->fadeIn();
        _updateMovePlane(unit);
        _assignBuildArrows(unit);
        highlight(ToColor(cityDefs().debrisBuildingColor),
                  [](const BuildingUnit& other) { return other.unitDef->hasSubType(CityUnitDef::kType_Debris); });
        playCitySound("kBuildingMoveStart");
    } else if (villager && _ragdollUnit) {
        villager->onDragFromStart();
        _selectedUnit = _ragdollUnit;
        _ragdollUnit->cloneFrom(villager);
        _ragdollUnit->onEnable();
        highlight(ToColor(cityDefs().assignBuildingColor), [](const BuildingUnit& other) {
            return !other.temporary && (other.unitDef->maxVillagers > 0 || other.unitDef->assignHighlight) &&
                   !other.city->getContext()->unitIsConstructing(other.unitGUID);
        });
        playCitySound("kWorkerPickedUp");
        tellTutorials(TutorialInterests::kWorkerPickedUp);
    }
    _selectedUnit->beginMove();
    onMoveUnitBegin(_selectedUnit, manualMove, stickyMove);
    onMoveUnitPosition(_selectedUnit, gridPositionEmpty(*_selectedUnit));
}

void City::switchMoveUnit(CityUnit& newUnit) {
    if (!_moveMode || !_selectedUnit || !_canMoveUnit(&newUnit)) return;
    returnToOrigin(*_selectedUnit);
    beginMoveUnit(newUnit, _manualMove, _stickyMove, false);
}

// ---- under the finger

void City::dragUnit(Vector2 screen) {
    if (!_dragToMove || !_moveMode || !_selectedUnit) return;
    InputHandler::cancelPress(_finger); // its badge, by which it may have been lifted, goes with it
    _lastDrag = screen;
    CityUnit& unit = *_selectedUnit;
    _lockCameraMove(&unit);
    const Vector3 target =
        camera().screenToWorld(screen.x, screen.y, 0) / camera().getPanTargetScale() - _moveWorldOffset;
    const Vector3 delta = target - unit.localPosition;
    if (auto* building = dynamic_cast<BuildingUnit*>(&unit); building && unit.placementSnap())
        return dragBuilding(*building, delta);
    const auto within = [](float at, int low, int high) { return engine::clamp(at, float(low), float(high)); };
    _lastValidPos = unit.localPosition;
    _lastValidPos.x = within(unit.localPosition.x + 2 * delta.x, grid.xMin, grid.xMax - unit.unitDef->gridWidth);
    _lastValidPos.z = within(unit.localPosition.z + 2 * delta.z, grid.zMin, grid.zMax - unit.unitDef->gridLength);
    unit.setPosition(unit.localPosition + delta);
    unit.onMovePosition();
    onMoveUnitPosition(&unit, true);
}

void City::dragBuilding(BuildingUnit& building, const Vector3& delta) {
    const int dx = Round::towardZero<int>(delta.x), dz = Round::towardZero<int>(delta.z);
    if (dx == 0 && dz == 0) return;
    const CityUnitDef& def = *building.unitDef;
    markBuilding(building, false);
    building.setPosition(std::min(std::max(building.x + dx, grid.xMin), grid.xMax - def.gridWidth),
                         std::min(std::max(building.z + dz, grid.zMin), grid.zMax - def.gridLength));
    markBuilding(building, true);
    building.onMovePosition();
    _updateMovePlane(building);
    onMoveUnitPosition(&building, gridPositionEmpty(building));
    _regionPlane->buildMesh(false);
}

void City::_onMoveDragComplete() {
    if (!_selectedUnit) return;
    if (_selectedUnit == _ragdollUnit && _ragdollUnit) {
        dropVillager(*_ragdollUnit);
        if (!_manualMove) endMoveUnit(true, true);
        return;
    }
    if (_manualMove || !_selectedUnit->isBuilding()) return;
    if (gridPositionEmpty(*_selectedUnit)) {
        endMoveUnit(false, false);
    } else if (grid.getDistanceToVisBounds(_selectedUnit->localPosition) > 0) {
        cancelMoveUnit(false);
        deselectUnit();
    }
}

// ---- a villager who is let go

// On whose ground he is held. A tall building hides the ground behind it: if nobody's is there, the building counts
// that the player sees under his finger.
BuildingUnit* City::buildingUnder(const VillagerUnit& dragged) const {
    BuildingUnit* under = nullptr;
    for (const auto& building : buildings)
        if (building && !building->unitDef->nonInteractable && building->isWithinGrid(dragged)) under = building;
    if (under) return under;
    const engine::Ray ray = camera().vexoCam->screenRay(_lastDrag);
    float nearest = std::numeric_limits<float>::max();
    for (const auto& building : buildings) {
        if (!building || building->unitDef->nonInteractable || !building->enabled) continue;
        const auto hit = engine::Physics::castRayBelow(*building->unitObj, ray, nearest);
        if (!hit) continue;
        nearest = hit->distance;
        under = building;
    }
    return under;
}

void City::dropVillager(VillagerUnit& dragged) {
    BuildingUnit* target = buildingUnder(dragged);
    const VillagerPtr villager = dragged.villager;
    const bool wasWaiting = dragged.temporary;
    if (wasWaiting && !hireDropped(dragged)) return;
    const auto tellDropped = [&] {
        if (!wasWaiting) return;
        playCitySound("kWorkerDropped");
        tellTutorials(TutorialInterests::kWorkerDropped);
    };
    if (!target && !wasWaiting && villager->unit) { // on free ground he gives up his post
        _context->unassignVillager(villager->id, true);
        return;
    }
    const auto tellRefused = [&] {
        if (wasWaiting) return tellDropped();
        playCitySound("kWorkerInvalidAssign");
    };
    if (!target || (target->unitDef->maxVillagers <= 0 && !target->unitDef->onlyAssignWhenActive()))
        return tellDropped();
    if (_context->unitIsConstructing(target->unitGUID)) return tellRefused();
    if (target->unitDef->onlyAssignWhenActive()) { // its screen asks what he is to do
        if (wasWaiting) return tellDropped();
        onVillagerDragAssign(target, villager, false);
        return;
    }
    const VillagerPtr replaced = getBuildingVillagerReplacement(*target);
    if (replaced && (target->unitDef->bindVillagers || !_context->canUnassignVillager(replaced.get(), true)))
        return tellRefused();
    _onVillagerDropped(*target, villager, replaced);
    tellDropped();
}

bool City::hireDropped(VillagerUnit& dragged) {
    const auto arrivals = _context->findActivityOfType<VillagerGenActivity>();
    if (!isInBoundsForHire(dragged) || !arrivals) return false;
    const AttempHireResults result = arrivals->canHireVillager(this, dragged.villager->id);
    if (result != AttempHireResults::OK) {
        _context->dispatchEvent(CityHireEvent(CityEvent::CITY_HIRE_FAIL, result));
        return false;
    }
    return arrivals->hireVillager(this, dragged.villager, true);
}

bool City::_onVillagerDropped(BuildingUnit& unit, const VillagerPtr& assigned, const VillagerPtr& replaced) {
    const bool committed = replaced ? _context->swapVillagers(assigned, replaced)
                                    : _context->assignVillager(assigned->id, unit.unitGUID, false, true);
    onVillagerDragAssign(&unit, assigned, committed);
    if (!committed) return false;
    assigned->playAssignedSound(unit.unitDef);
    TutorialManager::sendInterest(TutorialInterests::kWorkerAssigned,
                                  ASObject::make({{"worker", assigned->id.ToString()}}));
    return true;
}

// In a full building, whoever is of the least use there.
VillagerPtr City::getBuildingVillagerReplacement(const BuildingUnit& buildUnit) const {
    if (int(buildUnit.villagers.size()) < buildUnit.unitDef->maxVillagers) return nullptr;
    VillagerPtr weakest;
    int least = 0;
    for (const auto& unit : buildUnit.villagers) {
        if (!unit || !unit->villager) continue;
        const int total = unit->villager->getTotalBuildingStats(buildUnit.unitDef);
        if (least != 0 && total >= least) continue;
        weakest = unit->villager;
        least = total;
    }
    return weakest;
}

// ---- ending

void City::stopMoving() {
    _moveMode = _manualMove = _stickyMove = _placeOnClick = false;
    _moveUnitPlane->fadeOutDispose();
    fadeHighlightsOut();
    _unassignBuildArrows();
}

// The copy goes, the villager himself is selected.
void City::takeBackFromFinger() {
    if (!_ragdollUnit || _selectedUnit != _ragdollUnit) return;
    const SGuid id = _ragdollUnit->unitGUID;
    _ragdollUnit->endMove();
    _ragdollUnit->onDisable();
    _ragdollUnit->cleanupClone();
    auto* villager = getUnitOfType<VillagerUnit>(id);
    _selectedUnit = villager;
    if (villager) villager->onDragFromEnd();
}

void City::returnToOrigin(CityUnit& unit) {
    const auto* building = dynamic_cast<const BuildingUnit*>(&unit);
    if (building) markBuilding(*building, false);
    unit.setPosition(_moveOriginX, _moveOriginZ);
    if (building) markBuilding(*building, true);
}

void City::endMoveUnit(bool ignoreCollision, bool ignoreReselect) {
    if (!_selectedUnit || !_moveMode) return;
    stopMoving();
    const bool wasCarried = _selectedUnit == _ragdollUnit;
    takeBackFromFinger();
    const CityUnitRef unit = _selectedUnit;
    if (unit && !wasCarried && !ignoreCollision && !gridPositionEmpty(*unit)) {
        returnToOrigin(*unit);
        unit->onMovePosition();
        onMoveUnitPosition(unit, gridPositionEmpty(*unit));
    }
    _regionPlane->fadeOut();
    restoreCamera();
    if (unit && !wasCarried) unit->endMove();
    if (unit) onMoveUnitEnd(unit, unit->x != _moveOriginX || unit->z != _moveOriginZ);
    _resetCamera();
    if (!unit) return;
    if (ignoreReselect || !guidToUnit.contains(unit->unitGUID))
        deselectUnit();
    else
        onUnitSelected(_selectedUnit);
}

void City::cancelMoveUnit(bool ignoreReselect) {
    if (!_selectedUnit || !_moveMode) return;
    stopMoving();
    const bool wasCarried = _selectedUnit == _ragdollUnit;
    takeBackFromFinger();
    const CityUnitRef unit = _selectedUnit;
    if (unit && !wasCarried) returnToOrigin(*unit);
    if (unit) unit->onMovePosition();
    if (unit) onMoveUnitPosition(unit, false);
    _regionPlane->fadeOut();
    restoreCamera();
    _resetCamera();
    if (!unit) return;
    if (!wasCarried) unit->endMove();
    onMoveUnitEnd(unit, false);
    if (!ignoreReselect && guidToUnit.contains(unit->unitGUID)) {
        _selectedUnit = nullptr;
        selectUnit(unit);
        return;
    }
    deselectUnit();
    if (unit && unit->temporary && !unit->isVillager()) unit->destroy(true);
}

// ---- what shows where it may go

void City::_updateMovePlane(CityUnit& unit) {
    constexpr float kTint = 0.35f; // so that it is found between other houses
    const engine::Color ok = ToColor(cityDefs().moveBuildingOk), bad = ToColor(cityDefs().moveBuildingBad);
    const bool isFree = gridPositionEmpty(unit);
    _moveUnitPlane->setPosition(unit.worldPosition);
    _moveUnitPlane->setBaseColor(isFree ? ok : bad);
    unit.setAdditiveColour(isFree ? engine::Color() : bad * kTint);
}

void City::_assignBuildArrows(CityUnit& unit) {
    if (!_canMoveUnit(&unit)) return;
    const auto distance = float(unit.unitDef->gridLength / 2 + 1);
    const Vector3 places[] = {{distance, 0.1f, 0}, {0, 0.1f, distance}, {-distance, 0.1f, 0}, {0, 0.1f, -distance}};
    for (std::size_t i = 0; i < _buildArrow.size(); ++i) {
        _buildArrow[i]->setActive(true);
        _buildArrow[i]->setParent(unit.unitObj, engine::Keep::LocalPose);
        _buildArrow[i]->setLocalPose(places[i], Quaternion::euler(90, 360 - 90 * float(i), 0));
    }
}

void City::_unassignBuildArrows() {
    for (const auto& arrow : _buildArrow) {
        if (!arrow || !arrow->isActive()) continue;
        arrow->setActive(false);
        arrow->setParent(staticRoot, engine::Keep::LocalPose);
    }
}

void City::highlight(const engine::Color& color, bool (*belongs)(const BuildingUnit& building)) {
    _clearBuildingHighlight();
    for (const auto& building : buildings) {
        if (!building || !belongs(*building)) continue;
        building->destroyGrid(); // it may have another colour
        building->createGrid(color);
        building->setGridAlpha(_assignFadeAlpha);
        _highlightBuildings.push_back(building);
    }
    _assignFadeTargetAlpha = kHighlightAlpha;
    _assignFadeHide = false;
}

void City::_clearBuildingHighlight() {
    for (const auto& building : _highlightBuildings)
        if (building) building->hideGrid();
    _highlightBuildings.clear();
}

void City::fadeHighlightsOut() {
    _assignFadeTargetAlpha = 0;
    _assignFadeHide = true;
}

} // namespace ZOL
