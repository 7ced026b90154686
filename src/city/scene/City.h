// The city that the player sees: its ground, buildings and people, and what his fingers do to them. The city screen
// makes it, loads it item by item and updates it; the state of the city (CityContext) tells it what has changed.
//     City city;  city.initCamera();  city.initCity(context);  while (!city.isLoaded()) city.loadNextItem();
//     ... every frame: city.update();
#pragma once

#include "city/scene/CityFigures.h"
#include "city/scene/CityGrid.h"
#include "city/scene/CityGridMesh.h"
#include "city/scene/CityPathFinder.h"
#include "city/scene/CityPlane.h"
#include "city/scene/CitySequence.h"
#include "city/scene/VillagerUnit.h"
#include "city/state/CityEvent.h"
#include "core/Listeners.h"
#include "core/Promise.h"
#include "platform/gestures/Gesture.h"
#include "render/scene/TransformLink.h"

#include <array>
#include <deque>
#include <map>
#include <memory>

namespace ZOL {

class BuildingUnit;
class CityContext;
class CityEffect;
class CityStaticObject;
class CityWorkerIcons;
class GameCamera;
class GateUnit;
class VillagerMeshGen;

class City {
public:
    // What can be seen of it: the city, or the map around it.
    enum Region { kRegion_City, kRegion_Map, kRegion_Size };

    City();
    ~City();
    City(const City&) = delete;

    // ---- its life (City.cpp)
    void initCity(const std::shared_ptr<CityContext>& context);
    void update();
    void destroy();
    void showCity(bool show) { cityRoot->setActive(show); }
    void setEnabled(bool enabled); // its units too
    CityContext* getContext() const { return _context.get(); }
    engine::SceneObject* _makeChildObject(const std::string& name);

    // ---- loading (CityLoading.cpp)
    bool loadNextItem(); // false: there was nothing left
    bool isLoaded() const { return _loadItems.empty(); }
    void packVillagerTextures();
    void startAsyncPreloading(); // what may come after the city is shown
    std::shared_ptr<const GridData> loadCustomGridData(const std::string& gridName); // null, with an error, if missing
    std::unique_ptr<CityGridMesh> loadStandardGrid(int width, int length);
    void setupVillagerMeshes(engine::SceneObject& model); // of models that are put together from parts

    // ---- units (CityRegistry.cpp)
    // Without an id, only the caller knows the unit. `attach`: it belongs to the layout.
    CityUnit* createUnit(const CityUnitDef* unitDef, int gridX, int gridZ, int region, const Vector3& rotation,
                         const SGuid& unitGUID, const CityUnitData& createData, bool preview, bool attach);
    void attachUnit(CityUnit& unit, bool applyDef);
    void onUnitRemoved(CityUnit* unit); // called by the unit: its destruction begins
    void onUnitDestroyed(CityUnit* unit);
    CityUnit* getUnit(const SGuid& unitGUID) const;
    CityUnit* getUnit(const std::string& serverGuid) const;
    template<class T>
    T* getUnitOfType(const SGuid& unitGUID) const {
        return dynamic_cast<T*>(getUnit(unitGUID));
    }
    CityUnit* getUnitByType(std::string_view type, bool temporary) const;
    std::vector<CityUnit*> getUnitsByType(std::string_view type, bool temporary) const;
    CityUnit* getUnitBySubType(std::string_view subType, bool temporary) const;
    template<class T>
    T* getUnitByClass(bool temporary) const {
        for (const CityUnitRef& unit : temporary ? tempUnits : units)
            if (T* found = dynamic_cast<T*>(unit.get())) return found;
        return nullptr;
    }
    template<class T>
    std::vector<T*> getUnitsByClass(bool temporary) const {
        std::vector<T*> found;
        for (const CityUnitRef& unit : temporary ? tempUnits : units)
            if (T* match = dynamic_cast<T*>(unit.get())) found.push_back(match);
        return found;
    }
    BuildingUnit* getScavengingBuilding() const;
    GateUnit* getGateUnit() const;
    void clearZombieUnits();

    // ---- people (CityPopulation.cpp)
    CityUnit* addVillager(const VillagerPtr& villager, bool attach, int region);
    CityUnit* addZombie(const ActivityPtr& activity, int zombieIndex, bool tutorial, bool initial);
    void activateNpcs(const CityUnit& unit); // who stand at a building that has been placed
    bool playRaid(VillagerUnit& unit);       // what a lost fight makes him do; false: nothing
    void _dbgDismissAll();

    // ---- camera and regions (CityCamera.cpp)
    void initCamera();
    void setRegion(int newRegion);
    int getRegionIdx() const { return _regionIdx; }
    void transitionAssignView();
    void transitionMoveView();
    void restoreCamera();

    // ---- selection and moving (CityTouch.cpp, CityMoving.cpp)
    CityUnit* selectedUnit() const { return _selectedUnit; }
    void selectUnit(CityUnit* unit);
    void deselectUnit(bool ignoreReselect = true);
    void show(const SGuid& unit); // chooses it in the middle of the screen
    bool preSelectUnit(CityUnit& unit) { return !_blockUnitSelection && unit.onPreSelect(); }
    void setFocusUnit(CityUnit* unit); // the only one that can be tapped; null: all
    void setBlockUnitSelection(bool block) { _blockUnitSelection = block; }
    void setBlockUnitMovement(bool block) { _blockUnitMovement = block; }
    void setBlockInteraction(bool block);
    bool isMoving() const { return _moveMode; }
    bool isManualMove() const { return _manualMove; }
    bool isStickyMove() const { return _stickyMove; }
    CityUnit* getMoveTarget() const { return _moveTarget; }
    bool isHoldingMove() const;
    float getHoldMoveProgress() const;
    void beginMoveUnit(CityUnit& unit, bool manualMove, bool stickyMove, bool placeOnClick);
    void endMoveUnit(bool ignoreCollision, bool ignoreReselect);
    void cancelMoveUnit(bool ignoreReselect);
    void switchMoveUnit(CityUnit& newUnit);
    bool _canMoveUnit(const CityUnit* cityUnit) const;
    bool isInBoundsForHire(const VillagerUnit& villagerUnit) const;
    BuildingUnit* buildingUnder(const VillagerUnit& dragged) const; // where he would be put; null: on free ground
    bool gridPositionEmpty(const CityUnit& unit, CityUnit** collision = nullptr) const;
    bool gridPositionEmpty(int x1, int z1, int x2, int z2, CityUnit** collision, const SGuid& ignoreUnit) const;
    bool hasRoomFor(const CityUnitDef& def) const; // anywhere
    void markBuilding(const BuildingUnit& building, bool isThere);
    CityUnit* getUnitAtScreen(engine::Vector2 screen, gestures::Gesture::State state, int filterGroup,
                              bool prioritizeSelected);
    CityUnit* getClosestMoveUnit(const Vector3& pos, float radius, int filterGroup) const;
    CityUnit* getClosestUnit(const Vector3& pos, float radius, int filterGroup) const;
    VillagerPtr getBuildingVillagerReplacement(const BuildingUnit& buildUnit) const; // null: there is room

    // ---- placing buildings (CityPlacing.cpp)
    // A preview that the player moves where he wants it; null: not now. `guids` gets the ids that are made.
    CityUnit* buildUnit(std::vector<SGuid>& guids, const CityUnitDef& unitDef, int gridX, int gridZ,
                        bool ignoreInvalid);
    bool canPlaceUnitAtPos(const CityUnit& buildUnit) const { return gridPositionEmpty(buildUnit); }
    bool canAffordUnit(const CityUnit& buildUnit) const;
    PromisePtr placeUnit(CityUnit& buildUnit, const std::vector<SGuid>& guids);
    PromisePtr buildTemporaryUnit(CityUnit& unit);

    // ---- told to the screen
    Listeners<> onWorldInteract;
    Listeners<CityUnit*> onUnitSelected, onUnitDeselected;
    Listeners<CityUnit*, const VillagerPtr&, bool> onVillagerDragAssign; // and whether he works there now
    Listeners<> onMoveRefused;                        // he has held something while the whole city stands still
    Listeners<CityUnit*, bool, bool> onMoveUnitBegin; // by the build panel; until it is confirmed
    Listeners<CityUnit*, bool> onMoveUnitPosition;    // whether the place is free
    Listeners<CityUnit*, bool> onMoveUnitEnd;         // whether it stands elsewhere now
    Listeners<int> onChangedRegion;

    // ---- its units. A unit with an id is either placed or temporary.
    std::vector<CityUnitRef> units, tempUnits, destroyingUnits;
    std::map<SGuid, CityUnitRef> guidToUnit, tempGuidToUnit;
    std::vector<engine::Ref<BuildingUnit>> buildings;
    std::vector<engine::Ref<VillagerUnit>> villagers;
    std::vector<engine::Ref<NpcUnit>> npcUnits;

    CityGrid grid;
    CityPathFinder pathFinder;
    std::unique_ptr<VillagerMeshGen> villagerMeshGen;
    std::unique_ptr<CitySequenceOwner> sequenceOwner;
    std::shared_ptr<CityWorkerIcons> cityIcons; // cards give their portraits back even after the city is gone
    engine::Ref<engine::SceneObject> cityRoot, unitsRoot, staticRoot;

private:
    using LoadItem = std::function<void()>;

    // City.cpp
    void makeHighlights();
    std::unique_ptr<CityPlane> makePlane(const char* name, const char* material);
    void listen(bool isOn);
    void stepHoldToMove(float dt);
    void stepEffects(float dt);
    void stepPendingTap();
    void stepUnits(float dt);
    void updateSelectionCircle();
    void fadeHighlights(float dt);

    // CityLoading.cpp
    void queueLoadItems();
    void queueForcedUnits();
    void loadGrid();
    void loadBuilding(const CityUnitPtr& record, bool temporary);
    void loadStaticObject(const CityStaticObject& object);
    void addStaticObject(const CityStaticObject& object, const engine::Template& source);
    void showDelayedObjects();
    void finishLoad();
    std::string _getGridName() const;
    void _preloadInitialResources();
    void _unloadInitialResources();
    template<class Use>
    void eachDelayedEffect(const Use& use) const;
    void _preloadDelayedResources();
    void _unloadDelayedResources();

    // CityRegistry.cpp
    void listByKind(CityUnit& unit);
    template<class Use>
    void eachUnit(const Use& use) {
        for (const auto* list : {&units, &tempUnits})
            for (const CityUnitRef& unit : std::vector(*list))
                if (unit) use(*unit);
    }

    // CityPopulation.cpp
    void _initVillagers();
    void _initNpcs();
    bool initNpc(NpcUnit& npcUnit, const NpcDef& spawnDef); // false: he isn't there yet
    void standAt(CityUnit& figure, BuildingUnit& building, const std::string& point);

    // CityCamera.cpp
    static GameCamera& camera();
    void _onRegionChanged();
    void _panTargetScaleChanged(float targetScale);
    int regionAt(float zoom) const;
    void tellRegion(int newRegion);
    void updateStaticObjects();
    void _lockCameraMove(const CityUnit* unit);
    void _resetCamera();
    void closeUp(float rotationX, float zoom);

    // CityTouch.cpp
    void _onTapGesture(gestures::TapGesture& gesture);
    void tapBegins(engine::Vector2 point);
    void tapEnds(engine::Vector2 point);
    void tapUnit(CityUnit& unit);
    void doubleTap(CityUnit& unit);
    void setPendingTap(CityUnit* unit);
    void _onDragGesture(gestures::DragGesture& gesture);
    CityUnit* unitOf(const engine::SceneObject& hit, int filterGroup) const;

    // CityMoving.cpp
    void dragUnit(engine::Vector2 screen);
    void dragBuilding(BuildingUnit& building, const Vector3& delta);
    void _onMoveDragComplete();
    void dropVillager(VillagerUnit& dragged);
    bool hireDropped(VillagerUnit& dragged);
    bool _onVillagerDropped(BuildingUnit& unit, const VillagerPtr& assigned, const VillagerPtr& replaced);
    bool _canChangeToDragUnit(const CityUnit* oldUnit, const CityUnit& newUnit) const;
    void stopMoving();
    void takeBackFromFinger();
    void returnToOrigin(CityUnit& unit);
    void _updateMovePlane(CityUnit& unit);
    void _assignBuildArrows(CityUnit& unit);
    void _unassignBuildArrows();
    void highlight(const engine::Color& color, bool (*belongs)(const BuildingUnit& building));
    void _clearBuildingHighlight();
    void fadeHighlightsOut();

    // CityPlacing.cpp
    void moveToFreePlace(CityUnit& unit);
    void settle(CityUnit& unit, const std::vector<SGuid>& guids);
    void startModularTutorial(const CityUnitDef& def) const;

    // CityReactions.cpp
    void _onCatchupComplete(CityEvent& evt);
    void _onRubbleCleared(CityEvent& evt);
    void _onBlockModeStarted(CityBlockEvent& evt);
    void _onActivityUpdated(ActivityEvent& evt);
    void _onActivityComplete(ActivityEvent& evt);
    void _onActivityTaskStarted(ActivityEvent& evt);
    void _onActivityRushStarted(ActivityEvent& evt);
    void _onActivityRushCompleteSuccess(ActivityEvent& evt);
    void _onActivityRushCompleteFail(ActivityEvent& evt);
    void _onActivityZombieSpawned(ZombieActivityEvent& evt);
    void _onActivityZombieTut(ActivityEvent& evt);
    void _onDefendOutcomeBegin(DefendActivityEvent& evt);
    void _onDefendOutcomeEnd(DefendActivityEvent& evt);
    void startLooting();
    void _onReliefStart(ReliefActivityEvent& evt);
    void _onReliefEnd(ReliefActivityEvent& evt);
    void _onVillagerGone(VillagerEvent& evt);
    void _onVillagerLevelUp(VillagerEvent& evt);
    void _onVillagerAssigned(VillagerAssignEvent& evt);
    void _onVillagerUnassigned(VillagerAssignEvent& evt);
    void _onVillagerSwapped(VillagerSwapEvent& evt);
    void _onScavengeStarted(VillagerActivityEvent& evt);
    void _onScavengeCollected(VillagerActivityEvent& evt);
    void _onVillagerRevived(VillagerEvent& evt);
    void _onVillagerHired(VillagerEvent& evt);
    void _onUnitUpgraded(CityUnitEvent& evt);
    void _onUnitUpgradeStarted(CityUnitEvent& evt);
    void _onUnitRemoved(CityUnitEvent& evt);
    bool isVillagerCandidateForDefend(const VillagerUnit& villagerUnit) const;
    void _triggerReliefSequence(const Activity& activity, const ReliefEvent* rel, const char* seqtype);
    void _checkHideShowVillager(VillagerUnit& unit, const BuildingUnit* from, const BuildingUnit* to);
    BuildingUnit* buildingOf(const CityUnitPtr& entry) const;

    std::shared_ptr<CityContext> _context;
    bool _isDestroyed = false;
    std::vector<CityUnitRef> _unlisted; // units without an id

    std::deque<LoadItem> _loadItems;
    std::map<const CityStaticObject*, engine::Ref<engine::SceneObject>> _staticObjects;
    std::vector<const CityStaticObject*> _delayLoadObjects;
    std::map<std::pair<int, int>, std::unique_ptr<CityGridMesh>> _standardGrids; // by size
    std::map<std::string, std::shared_ptr<const GridData>> _customGrids;

    CityUnitRef _selectedUnit;
    bool _moveMode = false, _manualMove = false, _stickyMove = false, _placeOnClick = false, _dragToMove = false;
    std::unique_ptr<CityPlane> _regionPlane, _moveUnitPlane;
    std::vector<engine::Ref<BuildingUnit>> _highlightBuildings;
    engine::Ref<engine::SceneObject> _highlightObj;
    engine::Ref<TransformLink> _highlightLink;
    std::array<engine::Ref<engine::SceneObject>, 4> _buildArrow;
    engine::Ref<VillagerUnit> _ragdollUnit; // stands in for a villager under the finger
    CityUnitRef _moveTarget;                // pressed: moves when it is held long enough
    Vector3 _moveWorldOffset, _lastValidPos, _moveOriginPos;
    int _moveOriginX = 0, _moveOriginZ = 0;
    float _moveTimer = 0, _moveDuration = 0; // s
    bool _blockUnitMovement = false, _blockUnitSelection = false, _blockInteraction = false;
    CityUnitRef _focusUnit;
    bool _inFullView = false, _transitionFull = false; // close up; on its way there
    float _restoreZoom = 0, _restoreRotationX = 0;
    engine::Vector2 _lastDrag;
    bool _beganOverGui = false; // the tap
    int _finger = 0;            // that has begun it
    float _assignFadeAlpha = 0, _assignFadeTargetAlpha = 0;
    bool _assignFadeHide = false;
    int _regionIdx = kRegion_City;
    CityUnitRef _lastTapUnit; // a second tap may follow
    std::int64_t _lastTapTime = 0;
    std::vector<engine::Ref<CityEffect>> _activeEffects;
};

} // namespace ZOL
