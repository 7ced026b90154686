/*
 * Sends the people of a scene to places and turns them, as a set of step classes with const
 * methods, so what changes lies in the CitySequenceInstance, in the units and in the point infos
 * of the owner's target building. Steps that need a point for themselves test it in
 * canStartSequence, write their scene into it in startSequence and clear it in finishSequence. In
 * between, trigger gives the units their orders and update tells whether the step is over: walks
 * look at whether units still have a target, the others run down a duration. Turns are seeks as
 * well, to the place where the unit already stands but with a new facing.
 */
#include "city/scene/SequenceWalks.h"

#include "city/scene/BuildingUnit.h"
#include "city/scene/City.h"
#include "city/scene/VillagerUnit.h"
#include "core/Log.h"
#include "core/Reflect.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ZOL {

using namespace QuenCore;
using PathType = DynamicUnit::PathType;

// The reflection knows just the fields listed here, so a field added to a class in the header has
// to be added here too. A derived step names its direct base and lists its own fields alone:
// CitySequenceActionWalkToPoint has target through CitySequenceActionWalkToSharedPoint.
DESCRIBE(CitySequenceAction, FIELD(unitNum), FIELD(durationMin), FIELD(durationMax), FIELD(conditions));
DESCRIBE_DERIVED(CitySequenceActionWait, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionWaitForStop, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionWalk, CitySequenceAction, FIELD(pathType), FIELD(walkType), FIELD(wait));
DESCRIBE_DERIVED(CitySequenceActionWalkToSharedPoint, CitySequenceActionWalk, FIELD(target));
DESCRIBE_DERIVED(CitySequenceActionWalkToPoint, CitySequenceActionWalkToSharedPoint);
DESCRIBE_DERIVED(CitySequenceActionClaimPoint, CitySequenceAction, FIELD(target));
DESCRIBE_DERIVED(CitySequenceActionMoveToPoint, CitySequenceAction, FIELD(target));
DESCRIBE_DERIVED(CitySequenceActionWalkToBuildingPathSpot, CitySequenceActionWalk);
DESCRIBE_DERIVED(CitySequenceActionWalkToRoad, CitySequenceActionWalk);
DESCRIBE_DERIVED(CitySequenceActionWalkToSpawn, CitySequenceActionWalk);
DESCRIBE_DERIVED(CitySequenceActionWalkToZombieSpawn, CitySequenceActionWalk);
DESCRIBE_DERIVED(CitySequenceActionWalkToFreeSpot, CitySequenceActionWalk);
DESCRIBE_DERIVED(CitySequenceActionTurnToCamera, CitySequenceAction);
DESCRIBE_DERIVED(CitySequenceActionTurnToUnit, CitySequenceAction, FIELD(wait), FIELD(coneAngle));
DESCRIBE_DERIVED(CitySequenceActionRotateToUnit, CitySequenceActionTurnToUnit);
DESCRIBE_DERIVED(CitySequenceActionTurnToNearestUnitType, CitySequenceActionTurnToUnit, FIELD(unitType));
DESCRIBE_DERIVED(CitySequenceActionRotateToNearestUnitType, CitySequenceActionTurnToNearestUnitType);

// ---- all steps

bool CitySequenceAction::update(CitySequenceOwner& owner, CitySequenceInstance& instance, float timeDelta) const {
    // The duration shrinks faster when the owner's animations run faster. With 4 left, a
    // multiplier of 2 and a timeDelta of 0.5, each call takes off 1, and the fourth returns true.
    // The remainder lives in the instance because the step itself is const.
    instance.currentDurationLeft -= owner.animSpeedMultiplier * timeDelta;
    return instance.currentDurationLeft <= 0;
}

std::vector<DynamicUnit*> CitySequenceAction::units(const CitySequenceInstance& instance) const {
    std::vector<DynamicUnit*> chosen;
    eachUnit(instance, [&](DynamicUnit& unit) { chosen.push_back(&unit); });
    return chosen;
}

// Two names are recognised, and whatever else is written in the data gives Interior without a
// message.
PathType CitySequenceActionUtil::getPathType(std::string_view type) {
    return type == "Direct" ? PathType::Direct : type == "Normal" ? PathType::Normal : PathType::Interior;
}

// The distance is drawn evenly, not the area, so points crowd towards the middle: with a radius of
// 4, half of them lie within 2, which is only a quarter of the circle. The height stays that of
// the point.
Vector3 CitySequenceActionUtil::getRandomPointInArea(const BuildingPoint& pt) {
    const float angle = Chance::shared().real(0, 2 * engine::kPi), distance = Chance::shared().real(0, pt.radius);
    return pt.object()->position() + Vector3{distance * std::cos(angle), 0, distance * std::sin(angle)};
}

// ---- walking

bool CitySequenceActionWalk::update(CitySequenceOwner& owner, CitySequenceInstance& instance, float) const {
    // The units keep walking after this, but their speed is no longer refreshed by this step.
    if (wait == "None") return true;
    bool isDone = true;
    // A unit counts as arrived once it has no target. For those still under way the speed is set
    // again on each call, so a change of the owner's walkSpeedMultiplier takes effect in mid-walk.
    // The duration of the step plays no part here, and a scene without units is done at once.
    eachUnit(instance, [&](DynamicUnit& unit) {
        if (!unit.hasTarget()) return;
        unit.setWalkSpeed(walkType, owner.walkSpeedMultiplier);
        isDone = false;
    });
    return isDone;
}

// Lets the scene begin when the point can be had. The second look, with getPoint, changes nothing
// in the answer: it tells a point that is taken, which is ordinary and stays silent, from one that
// the building lacks, which is logged as an error in the data.
bool CitySequenceActionWalkToSharedPoint::canStartSequence(const CitySequenceOwner& owner,
                                                           const CitySequenceDef& def) const {
    if (target.empty()) return true;
    if (!owner.target()) {
        Log::WarnFormat("No target building for sequence {0}", def.name);
        return false;
    }
    if (owner.target()->getFreePoint(target, 0)) return true;
    if (!owner.target()->getPoint(target, 0)) // else somebody has it
        Log::WarnFormat("Target building missing point {0} for sequence {1}", target, def.name);
    return false;
}

void CitySequenceActionWalkToSharedPoint::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    BuildingPoint* point = owner.findPoint(target, 0);
    if (!point) return;
    // A point with a radius above 1 is an area, and as the draw is made inside the loop, each unit
    // gets its own place in it. At a smaller radius they all go to the point itself, by way of the
    // target building.
    eachUnit(instance, [&](DynamicUnit& unit) {
        if (point->radius > 1)
            unit.queueSeek(CitySequenceActionUtil::getRandomPointInArea(*point), walkType, {}, path(), 1);
        else
            unit.queueSeek(*owner.target(), walkType, *point, {}, path());
        unit.setWalkSpeed(walkType, owner.walkSpeedMultiplier);
    });
}

namespace {

// Writes the scene into the point, or nullptr to give it back. It doesn't look at who is entered
// there, so the scene must have passed canStartSequence before it claims. Without a target
// building or such a point it does nothing.
void claim(const CitySequenceOwner& owner, const std::string& point, const CitySequenceDef* def) {
    if (BuildingPointInfo* info = owner.target() ? owner.target()->getPointInfo(point, 0) : nullptr)
        info->currentSequence = def;
}

} // namespace

// The point keeps a bare pointer to the scene's definition, so finishSequence has to follow, or
// the entry stays behind after the scene.
void CitySequenceActionWalkToPoint::startSequence(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    claim(owner, target, instance.def.get());
}
void CitySequenceActionWalkToPoint::finishSequence(CitySequenceOwner& owner, CitySequenceInstance&) const {
    claim(owner, target, nullptr);
}

// Unlike the walk to a shared point, this says nothing in the log, whether the point is taken,
// missing or without a building.
bool CitySequenceActionClaimPoint::canStartSequence(const CitySequenceOwner& owner, const CitySequenceDef&) const {
    return target.empty() || (owner.target() && owner.target()->getFreePoint(target, 0));
}
void CitySequenceActionClaimPoint::startSequence(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    claim(owner, target, instance.def.get());
}
void CitySequenceActionClaimPoint::finishSequence(CitySequenceOwner& owner, CitySequenceInstance&) const {
    claim(owner, target, nullptr);
}

// Puts the units at the point at once, with its rotation and without a seek. There is no target to
// wait for, so the inherited update merely runs down the duration.
void CitySequenceActionMoveToPoint::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    const BuildingPoint* point = owner.findPoint(target, 0);
    if (!point) return;
    eachUnit(instance, [&](DynamicUnit& unit) {
        unit.setPosition(point->object()->position());
        unit.setRotation(point->object()->rotation());
    });
}

// Offers the building's tiles to a random choice with their distance from the unit as the weight,
// so a tile 9 away counts three times as much as one 3 away.
std::optional<Vector3> CitySequenceActionWalkToBuildingPathSpot::choose(CitySequenceOwner& owner,
                                                                        const Vector3& from) const {
    const BuildingUnit& building = *owner.building();
    CityGrid& grid = owner.city().grid;
    const auto plan = building.getGridData();
    RandomChoice<const CityNode*> choice(nullptr);
    for (int i = 0; i < building.unitDef->gridWidth; ++i) {
        for (int j = 0; j < building.unitDef->gridLength; ++j) {
            // With a plan only the tiles marked as Path are offered, without one the whole
            // footprint is.
            if (plan && !(plan->getData(i, j) & CityGridFlags::Path)) continue;
            // The plan counts from the building's corner but getNode from the grid's lowest
            // corner. With building.x at 12, grid.xMin at -20 and i at 1, the column is 1 + 12 +
            // 20 = 33.
            const CityNode* tile = grid.getNode(i + building.x - grid.xMin, j + building.z - grid.zMin);
            if (tile) choice.offer(tile, distance(from, tile->worldPos));
        }
    }
    if (!choice.isMade()) return {};
    return choice.chosen()->worldPos;
}

void CitySequenceActionWalkToBuildingPathSpot::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    if (!owner.building()) return;
    // The choice depends on where a unit stands, so it is made for each one anew and they may
    // part. A unit for which there is no spot gets no order.
    eachUnit(instance, [&](DynamicUnit& unit) {
        const auto spot = choose(owner, unit.localPosition);
        if (!spot) return;
        unit.queueSeek(*spot, walkType, {}, path());
        unit.setWalkSpeed(walkType, owner.walkSpeedMultiplier);
    });
}

void CitySequenceActionWalkToRoad::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    // Drawn once before the loop, so the whole group heads for the same tile. The step's pathType
    // isn't used, and the speed is first set by update, if the step waits.
    const CityNode* tile = owner.city().grid.getRandomPath();
    if (!tile) return;
    eachUnit(instance, [&](DynamicUnit& unit) { unit.queueSeek(tile->worldPos, walkType); });
}

void CitySequenceActionWalkToSpawn::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    const CityNode* tile = owner.city().grid.getRandomSpawn();
    if (!tile) return;
    // The way is fixed as Gate, whatever pathType the step has.
    eachUnit(instance, [&](DynamicUnit& unit) { unit.queueSeek(tile->worldPos, walkType, {}, PathType::Gate); });
}

void CitySequenceActionWalkToZombieSpawn::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    constexpr int kMostSteps = 8;
    CityGrid& grid = owner.city().grid;
    // Each unit is looked at by itself, as one may stand astray while another doesn't. Off the
    // grid or on a blocked tile there is nothing to start a connected search from, so the nearest
    // of zombieMoves is taken instead.
    eachUnit(instance, [&](DynamicUnit& unit) {
        const CityNode* under = grid.getWorldPosNode(unit.localPosition);
        const bool isAstray = !under || under->blocks(CityGridFlags::BlockZombiePathing);
        // Who is astray goes straight ahead: on the shortest way out, or he would walk through walls and houses.
        const auto away = [&](const CityNode* tile) { return distance(tile->worldPos, unit.localPosition); };
        const auto nearest = std::ranges::min_element(grid.zombieMoves, {}, away);
        // With zombieMoves empty, min_element gives its end, which must not be dereferenced; the
        // tile is then null and the unit gets no order.
        const CityNode* tile =
            !isAstray ? grid.getRandomConnectedTile(unit.localPosition, CityGridFlags::BlockZombiePathing, kMostSteps)
            : nearest != grid.zombieMoves.end() ? *nearest
                                                : nullptr;
        if (tile) unit.queueSeek(tile->worldPos, walkType, {}, isAstray ? PathType::Direct : PathType::ZombieWall);
    });
}

// Draws eight road tiles and keeps the one nearest to the first unit, which gives a place fairly
// close by without searching the grid. The others of the scene go to the same tile, however far
// they are from it.
void CitySequenceActionWalkToFreeSpot::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    constexpr int kDraws = 8;
    const DynamicUnit* first = instance.unit(0);
    if (!first) return;
    const CityNode* nearest = nullptr;
    for (int i = 0; i < kDraws; ++i) {
        const CityNode* tile = owner.city().grid.getRandomPath();
        if (!tile) return;
        if (!nearest ||
            distance(tile->worldPos, first->localPosition) < distance(nearest->worldPos, first->localPosition))
            nearest = tile;
    }
    eachUnit(instance, [&](DynamicUnit& unit) { unit.queueSeek(nearest->worldPos, walkType); });
}

// ---- turning

void CitySequenceActionTurnToCamera::trigger(CitySequenceOwner&, CitySequenceInstance& instance) const {
    eachUnit(instance, [&](DynamicUnit& unit) {
        unit.queueSeek(unit.localPosition, Quaternion::look({1, 0, -1}), DynamicUnit::kAnim_Walk);
    });
}

void CitySequenceActionTurnToUnit::trigger(CitySequenceOwner& owner, CitySequenceInstance& instance) const {
    eachUnit(instance, [&](DynamicUnit& unit) {
        const CityUnit* other = getTargetUnit(owner, instance, unit);
        if (!other) return;
        // The height is dropped so that nobody tilts when the other stands higher or lower. The
        // miss is drawn once for each unit when the step is triggered: a coneAngle of 10 gives
        // something between -10 and 10 degrees to either side.
        Vector3 direction = other->localPosition - unit.localPosition;
        direction.y = 0;
        if (coneAngle != 0)
            direction = Quaternion::aboutAxis(Chance::shared().real(-coneAngle, coneAngle), Vector3::up) * direction;
        unit.queueSeek(unit.localPosition, Quaternion::look(direction), getMoveType());
    });
}

bool CitySequenceActionTurnToUnit::update(CitySequenceOwner& owner, CitySequenceInstance& instance,
                                          float timeDelta) const {
    bool turns = false;
    if (wait == "WaitForTurn") eachUnit(instance, [&](const DynamicUnit& unit) { turns |= unit.hasTarget(); });
    // While somebody still turns, the base update isn't called and the duration stands still. At
    // normal speed a turn that takes 1 and a duration of 3 make 4 in all. Without "WaitForTurn"
    // both run together.
    return !turns && CitySequenceAction::update(owner, instance, timeDelta);
}

CityUnit* CitySequenceActionTurnToUnit::getTargetUnit(const CitySequenceOwner&, const CitySequenceInstance& instance,
                                                      const DynamicUnit& ourUnit) const {
    // A single unit has nobody to look at and keeps its facing. The first looks at the second and
    // everyone else at the first, so a third person would face the first too.
    if (instance.units.size() < 2) return nullptr;
    return instance.unit(instance.unit(0) == &ourUnit ? 1 : 0);
}

CityUnit* CitySequenceActionTurnToNearestUnitType::getTargetUnit(const CitySequenceOwner& owner,
                                                                 const CitySequenceInstance&,
                                                                 const DynamicUnit& ourUnit) const {
    // Searches the lasting and the temporary units of the city alike, not only those in the scene.
    // Squared distances give the same order without a root. At equal distance the earlier find
    // stays, and null comes back if no unit has the type.
    CityUnit* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const auto* list : {&owner.city().units, &owner.city().tempUnits}) {
        for (const CityUnitRef& unit : *list) {
            const float squared = (unit->localPosition - ourUnit.localPosition).lengthSquared();
            if (unit->unitDef->type != unitType || squared >= least) continue;
            least = squared;
            nearest = unit;
        }
    }
    return nearest;
}

} // namespace ZOL
