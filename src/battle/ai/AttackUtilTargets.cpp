// Whom a unit attacks, and whether it can from where it stands.
#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/units/AttackModule.h"

#include <cstdlib>
#include <limits>

namespace ZOLBattle {

namespace {

constexpr std::int32_t kFarZone = std::numeric_limits<std::int32_t>::max();

// To the nearest of the zones in which the unit stands.
std::int32_t zoneDistance(const BattleUnit& u, std::int32_t zone) {
    std::int32_t nearest = kFarZone;
    for (std::int32_t i = 0; i < u._numZones; ++i)
        nearest = std::min(nearest, std::abs(u._pathZones[static_cast<std::size_t>(i)] - zone));
    return nearest;
}

// A search from one place, and who may be found.
struct Search {
    std::uint32_t enemies, prefTargets, excludeTargets;
    bool checkNonTargetable;
    FPVec3 pos;
    Fix64 deadRadius;

    bool allows(const BattleUnit& u) const {
        return !(checkNonTargetable && u.checkAnyFlag(BattleUnit::Flag_NonTargetable)) &&
               !(u._unitClass->catFlags & excludeTargets) && u.checkAnyFlag(enemies);
    }
    bool prefers(const BattleUnit& u) const { return allows(u) && (u._unitClass->catFlags & prefTargets); }
    bool tooNear(const BattleUnit& u, Fix64 distanceSq) const {
        return deadRadius > Fix64::Zero &&
               distanceSq < Fix64::Sq(Fix64::Max(deadRadius - u._unitClass->radius, Fix64::Zero));
    }
};

// The nearest so far. Of two at the same distance the first one stays.
struct Best {
    BattleUnit* unit = nullptr;
    Fix64 distanceSq = Fix64::MaxValue;
    std::int32_t zone = kFarZone;
};

void searchUnits(BattleState& bstate, const BattleUnitFactory& factory, const Search& search, Fix64 visRadius,
                 Best& best) {
    for (BattleUnit* u : factory._unitHash->findUnits(search.pos, visRadius)) {
        if (!bstate._tmpHashIntSet.add(u->_idkey) || !search.prefers(*u)) continue;
        const Fix64 d = FPVec3::DistanceSq2D(u->_pos, search.pos);
        if (d < best.distanceSq && d <= Fix64::Sq(visRadius + u->_unitClass->radius) && !search.tooNear(*u, d))
            best = {u, d};
    }
}

// However far they are; a nearer zone comes before a shorter way. What belongs to nobody isn't worth a journey.
void searchStructures(const BattleUnitFactory& factory, const Search& search, Fix64 visRadius, std::int32_t myPathZone,
                      Best& best) {
    for (BattleUnit* s : factory.getStructures()) {
        if (!search.allows(*s)) continue;
        const Fix64 d = FPVec3::DistanceSq2D(s->_pos, search.pos);
        if (search.tooNear(*s, d)) continue;
        if (s->checkAnyFlag(BattleUnit::Flag_Neutral) && d > Fix64::Sq(visRadius + s->_unitClass->radius)) continue;
        const std::int32_t zone = myPathZone < 0 ? kFarZone : zoneDistance(*s, myPathZone);
        if (zone < best.zone || (zone == best.zone && d < best.distanceSq)) best = {s, d, zone};
    }
}

// However far they are. A unit must be both nearer and in a zone as near as those before it, so their order matters.
void searchAllUnits(const BattleUnitFactory& factory, const Search& search, std::int32_t myPathZone, Best& best) {
    for (const auto& u : factory.getUnits()) {
        if (!search.prefers(*u)) continue;
        const Fix64 d = FPVec3::DistanceSq2D(u->_pos, search.pos);
        if (d >= best.distanceSq || search.tooNear(*u, d)) continue;
        const std::int32_t zone = myPathZone < 0 ? kFarZone : zoneDistance(*u, myPathZone);
        if (zone <= best.zone) best = {u.get(), d, zone};
    }
}

} // namespace

BattleUnit* AttackUtil::findClosestAttackTarget(BattleState& bstate, const BattleUnitFactory& unitFactory,
                                                std::uint32_t myAttackerFlag, std::int32_t myPathZone,
                                                std::uint32_t prefTargets, std::uint32_t excludeTargets,
                                                Fix64 visRadius, Fix64 deadRadius, const FPVec3& checkPos,
                                                bool dynamicUnits, bool structures, bool searchUnitsOnNone,
                                                bool checkNonTargetable) {
    const Search search{BattleUnit::getEnemyFlags(myAttackerFlag),
                        prefTargets,
                        excludeTargets,
                        checkNonTargetable,
                        checkPos,
                        deadRadius};
    Best unit, structure;
    bstate._tmpHashIntSet.clear();
    if (dynamicUnits) searchUnits(bstate, unitFactory, search, visRadius, unit);
    if (structures) searchStructures(unitFactory, search, visRadius, myPathZone, structure);
    if (!unit.unit && !structure.unit && searchUnitsOnNone) searchAllUnits(unitFactory, search, myPathZone, unit);
    return unit.distanceSq < structure.distanceSq ? unit.unit : structure.unit;
}

bool AttackUtil::checkSwitchTarget(const UnitClass& myClass, const FPVec3& myPos, const BattleUnit& newtarget) {
    return myClass.switchRangeSq == Fix64::Zero || FPVec3::DistanceSq2D(newtarget._pos, myPos) <= myClass.switchRangeSq;
}

BattleUnit* AttackUtil::findClosestFlare(BattleState& /*bstate*/, const BattleUnitFactory& unitFactory,
                                         std::uint32_t myAttackerFlag, const FPVec3& checkPos, std::int32_t ignoreID) {
    Best best;
    for (BattleUnit* flare : unitFactory.getFlares()) {
        if (!flare || flare->_idkey == ignoreID || flare->getAttackerFlags() != myAttackerFlag) continue;
        const Fix64 d = FPVec3::DistanceSq2D(flare->_pos, checkPos);
        if (d < best.distanceSq) best = {flare, d};
    }
    return best.unit;
}

bool AttackUtil::_checkAttackCollision(const BattleState& bstate, const BattleUnit& myUnit, const BattleUnit* u,
                                       Fix64 radiusExt, const FPVec3& targetPos, Fix64 targetRadius, bool checkHeight,
                                       bool updateAttackingTarget, bool& attackingTarget, bool LOScheck,
                                       LOSResultCache& losCache) {
    const UnitClass& myClass = *myUnit._unitClass;
    if (checkHeight && u && !((u->_flags | myUnit._flags) & BattleUnit::Flag_Flyer) &&
        std::abs(u->_curTerHeight - myUnit._curTerHeight) > bstate._maxAttackHeight)
        return false;

    const Fix64 d = FPVec3::DistanceSq2D(targetPos, myUnit._pos);
    bool inReach = d <= Fix64::Sq(radiusExt + targetRadius + myClass.radius);
    if (inReach && u && u->_unitClass->nonUniformFootprint)
        inReach = collideCircleAABB2D(myUnit._pos, radiusExt + myClass.radius, targetPos, u->_rotFootprintHalfW,
                                      u->_rotFootprintHalfH);
    if (inReach && myClass.hasDeadZone)
        inReach = d >= Fix64::Sq(Fix64::Max(myClass.deadRange - targetRadius, Fix64::Zero));
    if (updateAttackingTarget) attackingTarget = inReach;
    // What flies is seen over everything, also while it hovers over what blocks the sight.
    if (!inReach || !LOScheck || myClass.LOSignore || (u && u->checkAnyFlag(BattleUnit::Flag_Flyer))) return inReach;
    return !intersectCells(myUnit._pos, targetPos, bstate, myClass.LOSlev, losCache);
}

// ---- line of sight

namespace {

// One axis of a walk along a straight line from cell to cell.
struct AxisWalk {
    std::int32_t cell, end;
    std::int32_t step = 0; // 0: the line doesn't move along this axis
    Fix64 delta, next;     // where the line crosses into cells, as parts of its length

    AxisWalk(Fix64 from, Fix64 to) : cell(static_cast<std::int32_t>(from)), end(static_cast<std::int32_t>(to)) {
        const Fix64 d = to - from;
        if (Fix64::Abs(d) <= Fix64::Epsilon) return;
        const Fix64 fraction = from - Fix64::Floor(from);
        step = d > Fix64::Zero ? 1 : -1;
        delta = Fix64::One / Fix64::Abs(d);
        next = delta * (step > 0 ? Fix64::One - fraction : fraction);
    }
    void advance() {
        next += delta;
        cell += step;
    }
    bool finished() const { return step == 0 || (step > 0 ? cell >= end : cell <= end); }
};

std::int32_t blockedFlags(const BattleState& bstate, std::int32_t x, std::int32_t z) {
    return bstate._squadGrid(x, z).flags & GridNode::kGridFlagMask_BlockedLOSUnwalk;
}

bool isSightBlocked(const BattleState& bstate, AxisWalk x, AxisWalk z, std::int32_t LOSabilityLev) {
    std::int32_t startLevel = 0;
    if (bstate._squadGrid.contains(x.cell, z.cell)) {
        startLevel = bstate._terHeight(x.cell, z.cell);
        if (const std::int32_t blocked = blockedFlags(bstate, x.cell, z.cell))
            startLevel += GridNode::getBlockerType(blocked);
    }
    if (x.step == 0 && z.step == 0) return false;
    do {
        const bool alongX = z.step == 0 || (x.step != 0 && x.next < z.next);
        (alongX ? x : z).advance();
        if (bstate._squadGrid.contains(x.cell, z.cell)) {
            const std::int32_t blocked = blockedFlags(bstate, x.cell, z.cell);
            if (blocked &&
                GridNode::getBlockerType(blocked) + bstate._terHeight(x.cell, z.cell) - startLevel > LOSabilityLev)
                return true;
        }
        if (x.cell == x.end && z.cell == z.end) return false;
    } while (!x.finished() || !z.finished());
    return false;
}

} // namespace

bool AttackUtil::intersectCells(const FPVec3& p1, const FPVec3& p2, const BattleState& bstate,
                                std::int32_t LOSabilityLev, LOSResultCache& resCache) {
    const auto cX = static_cast<std::int32_t>(p1.x), cZ = static_cast<std::int32_t>(p1.z);
    const auto eX = static_cast<std::int32_t>(p2.x), eZ = static_cast<std::int32_t>(p2.z);
    if (cX == eX && cZ == eZ) return false;
    if (!resCache.dirty && resCache.cX == cX && resCache.cZ == cZ && resCache.eX == eX && resCache.eZ == eZ)
        return resCache.result;
    const bool blocked = isSightBlocked(bstate, {p1.x, p2.x}, {p1.z, p2.z}, LOSabilityLev);
    resCache = {.cX = cX, .cZ = cZ, .eX = eX, .eZ = eZ, .result = blocked, .dirty = false};
    return blocked;
}

} // namespace ZOLBattle
