// New buildings: a preview that the player moves where he wants it, then the price, then the city has it.
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/state/CityContext.h"
#include "client/Shell.h"
#include "core/Log.h"
#include "net/UserManager.h"
#include "quests/TutorialManager.h"
#include "render/camera/GameCamera.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

namespace {

constexpr float kPanTime = 0.2f; // s

const CityDefs& defs() { return *CityDefs::instance(); }

void onBuildAnswered(GatewayCall&, const Value& result) {
    Log::Info("Build unit success: " + result.ToString());
    if (result.isObject() && result.object()->hasOwnProperty("fail"))
        Shell::onFatalError({.message = result.object()->get("fail").ToString()});
}

} // namespace

CityUnit* City::buildUnit(std::vector<SGuid>& guids, const CityUnitDef& unitDef, int gridX, int gridZ,
                          bool ignoreInvalid) {
    const char* refusal = _context->cityData.maxVillagerCount < unitDef.reqVillagers   ? "Not enough villagers"
                          : defs().buildersEnabled && _context->getFreeBuilders() <= 0 ? "No builders available"
                          : _context->atMaxBuildings(unitDef) ? "At max count for building type"
                                                              : nullptr;
    if (refusal) {
        Log::Info(refusal);
        return nullptr;
    }
    CityUnit* unit =
        createUnit(&unitDef, gridX, gridZ, kRegion_City, {}, SGuid::newSGuid(SGuid::kTypeUnit), {}, true, false);
    if (!unit) return nullptr;
    if (!ignoreInvalid && !gridPositionEmpty(*unit)) {
        const CityFootprint footprint{unit->x, unit->z, unitDef.gridWidth, unitDef.gridLength};
        if (const auto free = grid.findClosestValidPosition(footprint, defs().buildFreeSpaceCheckRadius))
            unit->setPosition(free->x, free->z);
    }
    guids.push_back(unit->unitGUID);
    GameCamera& camera = *GameCamera::instance();
    unit->setScale(Vector3::one * camera.getPanTargetScale());
    if (const auto* building = dynamic_cast<const BuildingUnit*>(unit)) markBuilding(*building, true);
    beginMoveUnit(*unit, true, true, false);
    camera.panToPosition({unit->worldPosition.x, unit->worldPosition.z}, kPanTime, {}, true);
    return unit;
}

bool City::canAffordUnit(const CityUnit& buildUnit) const {
    return CostSet::isEmpty(buildUnit.unitDef->cost) ||
           _context->canAffordCostSet(_context->getUnitBuildCost(*buildUnit.unitDef));
}

// The player may be asked to buy what is missing, so the preview can be gone, or its place taken, when he has paid.
PromisePtr City::placeUnit(CityUnit& buildUnit, const std::vector<SGuid>& guids) {
    const CityUnitRef unit = &buildUnit;
    const CostSet cost =
        CostSet::isEmpty(buildUnit.unitDef->cost) ? CostSet() : _context->getUnitBuildCost(*buildUnit.unitDef);
    return _context->buy(
        cost, [this, unit]() -> Value { return unit && canPlaceUnitAtPos(*unit) ? Value() : Value("place taken"); },
        [this, unit, guids] {
            settle(*unit, guids);
            return true;
        });
}

void City::settle(CityUnit& unit, const std::vector<SGuid>& paidGuids) {
    const CityUnitDef& def = *unit.unitDef;
    std::vector<SGuid> guids = paidGuids;
    const std::int64_t time = Gateway::instance()->getOffsetNowFrame();
    unit.preview = false;
    attachUnit(unit, true);
    const ObjectRef resourceResponse = ASObject::make();
    _context->createBuildUnitActivities(&guids, unit.unitGUID, def, time, resourceResponse.get());
    if (!def.freeFirstBuildCookie.empty() && !UserManager::user->hasCookie(def.freeFirstBuildCookie)) {
        Log::InfoFormat("Free unit build (cookie {0})", def.freeFirstBuildCookie);
        UserManager::user->addCookie(def.freeFirstBuildCookie); // so does the server
    }
    _context->gatewayCall(
        "city/addBuilding2",
        {{"userID", UserManager::user->userID()},
         {"unitType", def.type},
         {"x", unit.x},
         {"z", unit.z},
         {"v", unit.variation},
         {"res", resourceResponse},
         {"time", time}},
        onBuildAnswered,
        [](GatewayCall&, const Value& result) { Log::Info("Failed to build unit: " + result.ToString()); }, guids);
    unit.onUnitBuilt();
    _context->dispatchEvent(CityUnitEvent(
        def.buildTime <= 0 ? CityEvent::UNIT_BUILD_COMPLETE : CityEvent::UNIT_BUILD_STARTED, unit.cityDef));
    TutorialManager::sendInterest("buildingPlace", ASObject::make({{"target", def.type}}));
    startModularTutorial(def);
    activateNpcs(unit);
    endMoveUnit(false, true);
}

// With the first building of its kind.
void City::startModularTutorial(const CityUnitDef& def) const {
    if (!def.modularTutorial.empty() && _context->cityDef.findUnits(def.type).size() == 1)
        TutorialManager::instance()->startTutorial(def.modularTutorial, true);
}

PromisePtr City::buildTemporaryUnit(CityUnit& unit) {
    const DeferredPtr done = Deferred::create();
    if (defs().buildersEnabled && _context->getFreeBuilders() <= 0) {
        Log::Info("No builders available");
        done->reject();
        return done;
    }
    _context->cityCreateTemporaryUnit(unit.unitGUID, *unit.unitDef)
        ->then(
            [this, done, held = CityUnitRef(&unit)] {
                if (!held) return void(done->reject());
                attachUnit(*held, true);
                held->initUnitModels();
                TutorialManager::sendInterest("buildingReconstructed",
                                              ASObject::make({{"target", held->unitDef->type}}));
                startModularTutorial(*held->unitDef);
                done->resolve();
            },
            [done] { done->reject(); });
    return done;
}

} // namespace ZOL
