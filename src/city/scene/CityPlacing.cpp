// New buildings: a preview that the player moves where he wants it, then the price, then the city has it.
#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/state/CityContext.h"
#include "client/Shell.h"
#include "core/Log.h"
#include "defs/TutorialInterests.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"
#include "render/camera/GameCamera.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using namespace QuenCore;

namespace {

constexpr float kPanTime = 0.2f;    // s
constexpr float kWallHeight = 2.5f; // around the ground on which one may build

void onBuildAnswered(GatewayCall&, const Value& result) {
    Log::Info("Build unit success: " + result.ToString());
    if (result.isObject() && result.object()->hasOwnProperty("fail"))
        Shell::onFatalError({.message = result.object()->get("fail").ToString()});
}

// How far something so high hides the ground behind it from the player.
Vector3 reachOf(float height) {
    const Vector3 view = GameCamera::instance()->getRayAtViewportPoint({0.5f, 0.5f, 0}).direction;
    return view.y < 0 ? view * (height / -view.y) : Vector3();
}

// Whether the first one, there, hides the other in the player's eyes: what it covers is its footprint, drawn out over
// the ground away from the camera.
bool covers(const CityUnit& front, CityGrid::Tile at, const CityUnit& back, CityGrid::Tile backAt) {
    if (!front.unitCollider) return false;
    const Vector3 reach = reachOf(front.colliderSize.y);
    const int steps = int(std::ceil(std::hypot(reach.x, reach.z)));
    const auto meets = [](float start, int size, int otherStart, int otherSize) {
        return start < float(otherStart + otherSize) && float(otherStart) < start + float(size);
    };
    for (int step = 1; step <= steps; ++step) {
        const float part = float(step) / float(steps);
        if (meets(float(at.x) + reach.x * part, front.unitDef->gridWidth, backAt.x, back.unitDef->gridWidth) &&
            meets(float(at.z) + reach.z * part, front.unitDef->gridLength, backAt.z, back.unitDef->gridLength))
            return true;
    }
    return false;
}

} // namespace

CityUnit* City::buildUnit(std::vector<SGuid>& guids, const CityUnitDef& unitDef, int gridX, int gridZ,
                          bool ignoreInvalid) {
    const char* refusal = _context->cityData.maxVillagerCount < unitDef.reqVillagers       ? "Not enough villagers"
                          : cityDefs().buildersEnabled && _context->getFreeBuilders() <= 0 ? "No builders available"
                          : _context->atMaxBuildings(unitDef) ? "At max count for building type"
                                                              : nullptr;
    if (refusal) {
        Log::Info(refusal);
        return nullptr;
    }
    CityUnit* unit =
        createUnit(&unitDef, gridX, gridZ, kRegion_City, {}, SGuid::newSGuid(SGuid::kTypeUnit), {}, true, false);
    if (!unit) return nullptr;
    if (!ignoreInvalid) moveToFreePlace(*unit);
    guids.push_back(unit->unitGUID);
    if (const auto* building = dynamic_cast<const BuildingUnit*>(unit)) markBuilding(*building, true);
    beginMoveUnit(*unit, true, true, false);
    camera().panToPosition({unit->worldPosition.x, unit->worldPosition.z}, kPanTime, {}, true);
    return unit;
}

// Best where it and the others leave each other in sight, else where it hides none of them, else anywhere.
void City::moveToFreePlace(CityUnit& unit) {
    using Tile = CityGrid::Tile;
    const auto isClear = [&](const auto& hides) {
        return std::ranges::none_of(buildings, [&](const auto& other) {
            return other && other != &unit && !other->unitDef->nonInteractable && hides(*other);
        });
    };
    const auto hidesNone = [&](Tile tile) {
        return isClear([&](const CityUnit& other) { return covers(unit, tile, other, {other.x, other.z}); });
    };
    const auto isBehindWall = [&, reach = reachOf(kWallHeight)](Tile tile) {
        const Vector3 corner{float(tile.x), 0, float(tile.z)},
            size{float(unit.unitDef->gridWidth), 0, float(unit.unitDef->gridLength)};
        return grid.getDistanceToVisBounds(corner - reach) > 0 ||
               grid.getDistanceToVisBounds(corner + size - reach) > 0;
    };
    const auto isSeen = [&](Tile tile) {
        return !isBehindWall(tile) && isClear([&](const CityUnit& other) {
            return covers(other, {other.x, other.z}, unit, tile);
        });
    };
    const std::function<bool(Tile)> wishes[] = {[&](Tile tile) { return hidesNone(tile) && isSeen(tile); }, hidesNone,
                                                [](Tile) { return true; }};
    const CityFootprint footprint{unit.x, unit.z, unit.unitDef->gridWidth, unit.unitDef->gridLength};
    const bool isFree = gridPositionEmpty(unit);
    for (const auto& suits : wishes) {
        if (isFree && suits({unit.x, unit.z})) return;
        if (const auto place = grid.findClosestValidPosition(footprint, cityDefs().buildFreeSpaceCheckRadius, suits))
            return unit.setPosition(place->x, place->z);
    }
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
    const std::int64_t time = ServerClock::getOffsetNowFrame();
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
        {{"unitType", def.type},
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
    TutorialManager::sendInterest(TutorialInterests::kBuildingPlace, ASObject::make({{"target", def.type}}));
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
    if (cityDefs().buildersEnabled && _context->getFreeBuilders() <= 0) {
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
                TutorialManager::sendInterest(TutorialInterests::kBuildingReconstructed,
                                              ASObject::make({{"target", held->unitDef->type}}));
                startModularTutorial(*held->unitDef);
                done->resolve();
            },
            [done] { done->reject(); });
    return done;
}

} // namespace ZOL
