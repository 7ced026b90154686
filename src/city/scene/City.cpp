/*
 * Builds the scene of a city, steps it every frame and takes it apart again. The constructor makes
 * what needs no city state: the roots, highlights, ground planes and icons. initCity then ties the
 * scene to a context and hooks it up to events, input and camera. From there update moves holds,
 * taps, units and fades forward in a fixed order, while the handlers react in between. destroy
 * undoes both stages, and also copes with a city that never got its context.
 */
#include "city/scene/City.h"

#include "city/scene/BuildingUnit.h"
#include "city/scene/CityEffect.h"
#include "city/scene/CityWorkerIcons.h"
#include "city/scene/GateUnit.h"
#include "city/scene/VillagerMeshGen.h"
#include "city/state/CityContext.h"
#include "net/ServerClock.h"
#include "platform/engine/Clock.h"
#include "render/camera/GameCamera.h"
#include "render/fx/ParticleManager.h"
#include "ui/InputHandler.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using namespace QuenCore;

namespace {

constexpr const char *kUnlitMaterial = "Materials/UnlitTransparent", *kHighlight = "CitySim/City/VillagerHighlight",
                     *kArrow = "CitySim/City/BuildingArrow", *kGridMaterial = "Materials/CitySim/City/CityGrid",
                     *kMoveMaterial = "Materials/CitySim/City/CityGridUnit";
constexpr float kHighlightFade = 3; // shares of full a second

// Of what has been loaded: each is let go of once.
engine::SceneObject* copyOf(const char* name) {
    // Gives null if the resource or its template is missing; makeHighlights then puts an empty
    // object in its place, so that the pointers can be used unchecked.
    const ResourcePtr resource = ResourceManager::instance()->getResource(name);
    const auto source = resource ? resource->peek<engine::Template>() : nullptr;
    return source ? ResourceManager::instance()->instantiateGameObject(source->root()) : nullptr;
}

} // namespace

// ---- its fixed parts

City::City() {
    // The root has to exist first, since _makeChildObject hangs everything below it; setEnabled
    // can then switch the whole scene through this one object.
    cityRoot = engine::SceneObject::create("city");
    unitsRoot = _makeChildObject("units");
    staticRoot = _makeChildObject("static");
    // Must come before makeHighlights, whose copies are taken from resources that are already
    // loaded.
    for (const char* name : {kUnlitMaterial /* of the overlays */, kHighlight, kArrow})
        ResourceManager::instance()->loadResource(name);
    makeHighlights();
    _regionPlane = makePlane("Region Plane", kGridMaterial);
    _moveUnitPlane = makePlane("Move Plane", kMoveMaterial);
    _moveUnitPlane->centered = true;
    cityIcons = std::make_unique<CityWorkerIcons>();
    cityIcons->initWorkerIcons();
    sequenceOwner = std::make_unique<CitySequenceOwner>(*this, nullptr);
}

City::~City() { destroy(); }

engine::SceneObject* City::_makeChildObject(const std::string& name) {
    return engine::SceneObject::create(name, cityRoot);
}

void City::makeHighlights() {
    _highlightObj = copyOf(kHighlight);
    if (!_highlightObj) _highlightObj = engine::SceneObject::create("No Highlight");
    _highlightObj->setParent(staticRoot, engine::Keep::LocalPose);
    _highlightLink = _highlightObj->add<TransformLink>();
    _highlightObj->setActive(false);
    for (auto& arrow : _buildArrow) {
        arrow = copyOf(kArrow);
        if (!arrow) arrow = engine::SceneObject::create("No build arrow");
        arrow->setParent(staticRoot, engine::Keep::LocalPose);
        arrow->setActive(false);
    }
}

std::unique_ptr<CityPlane> City::makePlane(const char* name, const char* material) {
    const ResourcePtr resource = ResourceManager::instance()->loadResource(material);
    engine::MaterialPtr look = resource ? resource->peek<engine::Material>() : nullptr;
    // Without the material a plain one is made from the grid shader, so a plane always has
    // something to draw with.
    if (!look) look = engine::create<engine::Material>(engine::Shader::find("Custom/CityGrid"));
    auto plane = std::make_unique<CityPlane>(name);
    plane->setParent(staticRoot);
    plane->setMaterial(*look);
    // Fully transparent to begin with; the plane exists from the start but is not seen.
    plane->setAlpha(0);
    return plane;
}

// ---- its state

void City::initCity(const std::shared_ptr<CityContext>& context) {
    // Set before listen, which registers on it.
    _context = context;
    listen(true);
    InputHandler::instance()->onTap.add(this, &City::_onTapGesture);
    InputHandler::instance()->onDrag.add(this, &City::_onDragGesture);
    camera().onPanTargetScaleChanged.add(this, &City::_panTargetScaleChanged);
    // Called once by hand to take over the scale already in force, as the event only reports later
    // changes.
    _panTargetScaleChanged(camera().getPanTargetScale());
    _preloadInitialResources();
    queueLoadItems();
    villagerMeshGen = std::make_unique<VillagerMeshGen>();
    villagerMeshGen->init();
    // The cast gives null if no villager could be made, so each use of _ragdollUnit checks it. It
    // starts disabled, and stepUnits updates it only while it is enabled.
    _ragdollUnit = dynamic_cast<VillagerUnit*>(
        createUnit(cityDefs().getUnitDef("villager", 0), 0, 0, kRegion_City, {}, {}, {}, false, false));
    if (_ragdollUnit) _ragdollUnit->onDisable();
}

// One list serves both to add and to remove the listeners, so an event entered here is also
// released in destroy. Needs _context in both directions.
void City::listen(bool isOn) {
    const auto hear = [&](const char* event, auto method) {
        if (isOn)
            _context->addEventListener(event, this, method);
        else
            _context->removeEventListener(event, this, method);
    };
    hear(CityEvent::CITY_CATCHUP_COMPLETE, &City::_onCatchupComplete);
    hear(CityEvent::CITY_RUBBLE_CLEARED, &City::_onRubbleCleared);
    hear(CityEvent::BLOCK_MODE_STARTED, &City::_onBlockModeStarted);
    hear(CityEvent::ACTIVITY_UPDATED, &City::_onActivityUpdated);
    hear(CityEvent::ACTIVITY_FINISHED, &City::_onActivityComplete);
    hear(CityEvent::ACTIVITY_ADDED, &City::_onActivityUpdated);
    hear(CityEvent::ACTIVITY_TASK_STARTED, &City::_onActivityTaskStarted);
    hear(CityEvent::ACTIVITY_RUSH_STARTED, &City::_onActivityRushStarted);
    hear(CityEvent::ACTIVITY_RUSH_SUCCESS, &City::_onActivityRushCompleteSuccess);
    hear(CityEvent::ACTIVITY_RUSH_FAIL, &City::_onActivityRushCompleteFail);
    hear(CityEvent::ACTIVITY_ZOMBIE_SPAWNED, &City::_onActivityZombieSpawned);
    hear(CityEvent::ACTIVITY_ZOMBIE_TUT_BEGIN, &City::_onActivityZombieTut);
    hear(CityEvent::ACTIVITY_ZOMBIE_TUT_END, &City::_onActivityZombieTut);
    hear(CityEvent::ACTIVITY_DEFEND_OUTCOME_BEGIN, &City::_onDefendOutcomeBegin);
    hear(CityEvent::ACTIVITY_DEFEND_OUTCOME_END, &City::_onDefendOutcomeEnd);
    hear(CityEvent::ACTIVITY_RELIEF_START, &City::_onReliefStart);
    hear(CityEvent::ACTIVITY_RELIEF_END, &City::_onReliefEnd);
    hear(CityEvent::VILLAGER_DISMISSED, &City::_onVillagerGone);
    hear(CityEvent::VILLAGER_REMOVED, &City::_onVillagerGone);
    hear(CityEvent::VILLAGER_LEVEL_UP, &City::_onVillagerLevelUp);
    hear(CityEvent::VILLAGER_ASSIGN, &City::_onVillagerAssigned);
    hear(CityEvent::VILLAGER_UNASSIGN, &City::_onVillagerUnassigned);
    hear(CityEvent::VILLAGER_SWAP, &City::_onVillagerSwapped);
    hear(CityEvent::SCAVENGE_STARTED, &City::_onScavengeStarted);
    hear(CityEvent::SCAVENGE_COLLECTED, &City::_onScavengeCollected);
    hear(CityEvent::VILLAGER_REVIVED, &City::_onVillagerRevived);
    hear(CityEvent::VILLAGER_HIRED, &City::_onVillagerHired);
    hear(CityEvent::UNIT_UPGRADED, &City::_onUnitUpgraded);
    hear(CityEvent::UNIT_UPGRADE_STARTED, &City::_onUnitUpgradeStarted);
    hear(CityEvent::UNIT_REMOVED, &City::_onUnitRemoved);
}

// ---- every frame

void City::update() {
    showDelayedObjects();
    const float dt = engine::Clock::frameTime();
    stepHoldToMove(dt);
    stepEffects(dt);
    stepPendingTap();
    stepUnits(dt);
    // Repeats the last drag in each frame while _transitionFull is set, even if the finger sends
    // no new drag event.
    if (_transitionFull && _selectedUnit) dragUnit(_lastDrag);
    sequenceOwner->update(dt);
    cityIcons->update(dt);
    // Comes before the updates of the two planes, so that they already have this frame's circle.
    updateSelectionCircle();
    _regionPlane->onUpdate();
    _moveUnitPlane->onUpdate();
    fadeHighlights(dt);
}

// Counts down a hold and acts once, in the frame that crosses zero: with 0.02 left and a frame of
// 0.03 it fires, and the reset to 0 makes the next call return at once.
void City::stepHoldToMove(float dt) {
    if (_moveTimer <= 0) return;
    _moveTimer -= dt;
    if (_moveTimer > 0) return;
    _moveTimer = 0;
    if (!_moveTarget) return;
    if (_context->hasBlockMode()) return onMoveRefused();
    // A reference of its own, as the calls below may change _moveTarget.
    const CityUnitRef target = _moveTarget;
    _lockCameraMove(target);
    // A unit that is already being moved is not started again; the hold then only turns on
    // dragging.
    if (!_moveMode || _selectedUnit != target) beginMoveUnit(*target, false, false, false);
    _dragToMove = true;
}

void City::stepEffects(float dt) {
    std::erase_if(_activeEffects, [dt](const auto& effect) { return !effect || !effect->updateActive(dt); });
}

// No second tap has followed.
void City::stepPendingTap() {
    // With no double tap interval set, no tap is ever held back here. With 300 ms, a tap at 1000
    // still waits at 1300 and is carried out from 1301 on.
    if (cityDefs().doubleTapZoomMS <= 0 || !_lastTapUnit || _lastTapTime <= 0) return;
    if (ServerClock::getOffsetNowMS() - _lastTapTime <= cityDefs().doubleTapZoomMS) return;
    const CityUnitRef unit = _lastTapUnit;
    // Cleared before the selection changes, so the same tap is not carried out again in the next
    // frame; the unit was copied beforehand for that reason.
    setPendingTap(nullptr);
    if (unit == _selectedUnit)
        deselectUnit();
    else
        selectUnit(unit);
}

// Units may come and go while others are updated.
void City::stepUnits(float dt) {
    for (auto* list : {&units, &tempUnits}) {
        // Uses an index and reads the size anew each time, because an iterator would break when a
        // unit is added or removed during onUpdate. The copied reference likewise does not depend
        // on the list.
        for (std::size_t i = 0; i < list->size(); ++i) {
            const CityUnitRef unit = (*list)[i];
            if (unit) unit->onUpdate(dt);
        }
    }
    // Runs backwards, so that a unit which removes itself shifts only those already updated. The
    // check inside covers the case that several vanish at once.
    for (std::size_t i = destroyingUnits.size(); i-- > 0;) {
        if (i >= destroyingUnits.size()) continue;
        const CityUnitRef unit = destroyingUnits[i];
        if (unit) unit->onUpdate(dt);
    }
    if (_ragdollUnit && _ragdollUnit->enabled) _ragdollUnit->onUpdate(dt);
}

void City::updateSelectionCircle() {
    if (!_selectedUnit) return;
    const float width = float(_selectedUnit->unitDef->gridWidth) * 0.5f,
                length = float(_selectedUnit->unitDef->gridLength) * 0.5f;
    // The centre is the unit's corner plus half its size, and the radius is half the diagonal, so
    // the circle reaches the corners. A unit of 3 by 4 at (4, 2) gives the centre (5.5, 4) and a
    // radius of 2.5.
    const engine::Vector4 circle{float(_selectedUnit->x) + width, float(_selectedUnit->z) + length,
                                 std::hypot(width, length), 0};
    _regionPlane->setSelection(circle);
    _moveUnitPlane->setSelection(circle);
}

void City::fadeHighlights(float dt) {
    if (_assignFadeAlpha == _assignFadeTargetAlpha) return;
    // A full fade takes a third of a second: frames of 0.05 s add 0.15 each and arrive with the
    // seventh. The comparisons with == rely on the value landing exactly on its target.
    _assignFadeAlpha = engine::moveTowards(_assignFadeAlpha, _assignFadeTargetAlpha, kHighlightFade * dt);
    const bool isThere = _assignFadeAlpha == _assignFadeTargetAlpha;
    for (const auto& building : _highlightBuildings) {
        if (!building || building == _selectedUnit) continue; // whose ground has a colour of its own
        building->setGridAlpha(_assignFadeAlpha);
        // Grids are hidden only at the end of the fade; doing it sooner would cut the fade off.
        if (isThere && _assignFadeHide) building->hideGrid();
    }
}

void City::setEnabled(bool enabled) {
    // Units of other regions are left as they are; only those of the current one are told.
    eachUnit([&](CityUnit& unit) {
        if (unit.region == _regionIdx) enabled ? unit.onEnable() : unit.onDisable();
    });
    cityRoot->setActive(enabled);
}

// ---- its end

void City::destroy() {
    // The flag makes a second call harmless, such as the one from the destructor after an explicit
    // destroy.
    if (std::exchange(_isDestroyed, true) || !ResourceManager::instance()) return; // or the whole game is at its end
    ParticleManager::instance()->clearAllEffects();
    _standardGrids.clear();
    _customGrids.clear();
    for (auto* list : {&units, &tempUnits})
        while (!list->empty()) {
            const CityUnitRef last = list->back();
            if (last) last->destroy(true);
            // destroy may already have taken the unit off the list. Popping only if it is still
            // last avoids dropping its neighbour, and also removes empty entries, so the loop
            // ends.
            if (!list->empty() && list->back() == last) list->pop_back();
        }
    // Comes after the lists above, so a unit that their destruction moves here is finished as
    // well. Each is taken off before finishDestroy.
    while (!destroyingUnits.empty()) {
        const CityUnitRef last = destroyingUnits.back();
        destroyingUnits.pop_back();
        if (last) last->finishDestroy();
    }
    if (_ragdollUnit) {
        _ragdollUnit->cleanupClone();
        _ragdollUnit->destroy(true);
    }
    ResourceManager& resources = *ResourceManager::instance();
    for (const auto& [object, copy] : _staticObjects) {
        // Not every entry has a copy in the scene yet, but its resource is released either way.
        if (copy) resources.destroyGameObject(*copy);
        resources.unloadResource(object->path);
    }
    if (_context) _unloadDelayedResources();
    _staticObjects.clear();
    _clearBuildingHighlight();
    _regionPlane->destroy();
    _moveUnitPlane->destroy();
    sequenceOwner.reset();
    if (villagerMeshGen) villagerMeshGen->destroy();
    villagerMeshGen.reset();
    cityIcons->destroy();
    cityIcons.reset();
    // These are the three names loaded by the constructor and the two loaded by makePlane; a name
    // added there belongs here too.
    for (const char* name : {kUnlitMaterial, kHighlight, kArrow, kGridMaterial, kMoveMaterial})
        resources.unloadResource(name);
    cityRoot->destroy();
    // Without a context initCity has not run, and nothing below was ever hooked up.
    if (!_context) return;
    // Has to happen while _context is still held, as the listeners are removed from it.
    listen(false);
    _context.reset();
    // Input and camera may be gone before the city at shutdown, hence the checks.
    if (InputHandler* input = InputHandler::instance()) {
        input->onTap.remove(this, &City::_onTapGesture);
        input->onDrag.remove(this, &City::_onDragGesture);
    }
    if (GameCamera* camera = GameCamera::instance())
        camera->onPanTargetScaleChanged.remove(this, &City::_panTargetScaleChanged);
    _unloadInitialResources();
}

} // namespace ZOL
