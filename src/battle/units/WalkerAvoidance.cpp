// How walkers keep apart from each other, from structures and from blocked cells. Two corrections come of it: a push
// out of what the unit overlaps, and an impulse around what lies ahead.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/units/Walker.h"
#include "defs/BattleTiming.h"

#include <algorithm>
#include <optional>

namespace ZOLBattle {

struct Walker::Pushes {
    const FPVec3& curPos;
    const FPVec3 velDir;
    const Fix64 radius;
    const Fix64 reach; // how far the unit looks, in whole cells
    FPVec3 impulse;
    FPVec3 units, blocks; // pushes
    std::int32_t count = 0;
    bool goalInCollision = false;
};

// Another unit, as this one sees it.
struct Walker::Neighbour {
    Neighbour(const Pushes& sums, const BattleUnit& u, const FPVec3* goalPos)
        : unit(u), d(sums.curPos.x - u._pos.x, Fix64::Zero, sums.curPos.z - u._pos.z), lenSq(d.MagnitudeSq()),
          sumR(u._unitClass->radius + sums.radius), goal(goalPos) {}

    // Whether it may push this one or be in its way.
    bool matters(const Pushes& sums) {
        const Fix64 extRSq = Fix64::Sq(sumR + softAvoidRadius);
        if (lenSq >= extRSq) return false;
        if (goal && FPVec3::DistanceSq2D(unit._pos, *goal) >= extRSq) goal = nullptr;
        // Most neighbours are neither touched nor ahead. Rounding can't change that where it is clear enough.
        constexpr Fix64 kClearly = Fix64::FromRaw(1 << 16);
        return goal || lenSq <= Fix64::Sq(sumR) + kClearly || FPVec3::Dot(d, sums.velDir) <= kClearly;
    }

    const BattleUnit& unit;
    FPVec3 d; // from there to here
    Fix64 lenSq;
    Fix64 sumR;
    const FPVec3* goal; // null when the other one isn't on it
    FPVec3 push;
};

Walker::Avoidance Walker::_getSoftAvoidImpulse(BattleState& bstate, const FPVec3& curPos, const FPVec3* goalPos,
                                               Fix64 curMaxSpeedPerFrame) {
    if (isJumping()) return {};
    const Fix64 radius = _parentUnit->_unitClass->radius;
    Pushes sums{curPos, _parentUnit->_facing, radius, Fix64::Max(Fix64::One, Fix64::Ceiling(radius + Fix64::One))};
    avoidUnits(bstate, goalPos, sums);
    avoidCells(bstate, sums);

    if (sums.count > 0) {
        sums.impulse.Mul(curMaxSpeedPerFrame / Fix64(sums.count));
        sums.impulse.Mul(Fix64::HalfSq);
    }
    sums.units.Mul2D(Fix64::HalfSq);
    // What works against the walls counts less, down to nothing straight into one.
    FPVec3 fromWalls = sums.blocks;
    if (fromWalls.Normalize2D() > Fix64::Zero) {
        for (FPVec3* correction : {&sums.units, &sums.impulse}) {
            FPVec3 direction = *correction;
            direction.Normalize();
            correction->Mul2D((FPVec3::Dot2D(fromWalls, direction) + Fix64::One) * Fix64::Half);
        }
    }
    FPVec3 push = sums.blocks;
    push.Add(sums.units);
    return {sums.impulse, push, sums.goalInCollision};
}

// ---- units

void Walker::avoidUnits(BattleState& bstate, const FPVec3* goalPos, Pushes& sums) {
    const UnitHash& hash = *bstate._unitFactory->_unitHash;
    const Fix64 reachSq = Fix64::Sq(sums.reach);
    hash.visitEach(sums.curPos, sums.reach, [&](const BattleUnit& u) {
        Neighbour near(sums, u, goalPos);
        if (near.lenSq >= reachSq || !near.matters(sums)) return;
        if (&u == _parentUnit || u.checkAnyFlag(BattleUnit::Flag_Flyer) || u._unitClass->nocollide) return;
        const bool steers = _avoidUnit(near, sums);
        sums.count += steers;
        if (near.push == FPVec3::Zero) return;
        // What isn't steered around pushes once for each block of the hash in which it is met.
        for (std::int32_t times = steers ? 1 : hash.timesFound(sums.curPos, sums.reach, u); times > 0; --times)
            sums.units.Add(near.push);
    });
}

// Whether the unit steers because of the other one. Works out its push too.
bool Walker::_avoidUnit(Neighbour& near, Pushes& sums) {
    static constexpr Fix64 kDodge = BattleTiming::kFrameTime * Fix64(120); // two seconds ahead
    const BattleUnit& u = near.unit;
    const Fix64 len = Fix64::Sqrt(near.lenSq);
    FPVec3 d(sums.velDir.z, Fix64::Zero, Fix64::Zero - sums.velDir.x); // for two on the same spot
    if (len > Fix64::Zero) {
        const Fix64 inverse = Fix64::One / len;
        d = {near.d.x * inverse, Fix64::Zero, near.d.z * inverse};
    }

    bool steers = false;
    if (near.goal && _spd > Fix64::Zero) { // around it, on the side where the goal is nearer
        const FPVec3 side(d.z, Fix64::Zero, Fix64::Zero - d.x);
        FPVec3 left = u._pos, right = u._pos;
        left.MulAdd2D(side, near.sumR);
        right.MulSub2D(side, near.sumR);
        if (FPVec3::DistanceSq2D(left, *near.goal) < FPVec3::DistanceSq2D(right, *near.goal))
            sums.impulse.MulAdd2D(side, kDodge);
        else
            sums.impulse.MulSub2D(side, kDodge);
        steers = true;
    }
    const Fix64 ratio = massRatio(u._unitClass->mass);
    if (len < near.sumR) {
        if (u._seeker) u._seeker->onPushed();
        near.push = d;
        near.push.Mul(Fix64::Min(near.sumR - len, Fix64::HalfSq) * ratio);
    }
    const Fix64 dot = FPVec3::Dot(d, sums.velDir);
    if (dot < Fix64::Zero) {
        addSideStep(sums.impulse, d, sums.velDir, dot, (near.sumR + softAvoidRadius - len) * ratio);
        steers = true;
    }
    sums.goalInCollision |= near.goal && steers;
    return steers;
}

// ---- the grid

void Walker::avoidCells(BattleState& bstate, Pushes& sums) {
    const auto cx = static_cast<std::int32_t>(sums.curPos.x), cz = static_cast<std::int32_t>(sums.curPos.z);
    const std::int32_t ownX = std::clamp(cx, 0, bstate._gridSizeX - 1);
    const std::int32_t ownZ = std::clamp(cz, 0, bstate._gridSizeY - 1);
    const std::int32_t ownFlags = bstate._squadGrid(ownX, ownZ).flags;
    const std::int32_t ownHeight = bstate._terHeight(ownX, ownZ);

    const std::int32_t standsOn = ownFlags & GridNode::kGridFlagMask_UnitID;
    const BattleUnit* under = standsOn != 0 ? bstate._unitFactory->getUnit(standsOn) : nullptr;
    if (under == _parentUnit) under = nullptr;
    if (under) {
        Neighbour near(sums, *under, nullptr);
        if (near.matters(sums)) _avoidUnit(near, sums);
        sums.units.Add(near.push);
        _pushed = true;
        sums.count++;
    }

    const std::int32_t ownWall = _parentUnit->checkFlags(BattleUnit::Flag_Attacker)   ? GridNode::kGridFlag_WallAtk
                                 : _parentUnit->checkFlags(BattleUnit::Flag_Opponent) ? GridNode::kGridFlag_WallOp
                                                                                      : 0;
    const auto blocks = [&](std::int32_t flags, std::int32_t height) {
        if (flags & GridNode::kGridFlag_Gate) return (flags & GridNode::kGridFlagMask_Walls) != ownWall;
        if (flags & GridNode::kGridFlagMask_Blocked) return true;
        return height != ownHeight && !((flags | ownFlags) & GridNode::kGridFlagMask_Ramp);
    };
    const auto reach = static_cast<std::int32_t>(sums.reach);
    std::int32_t sx = cx - reach, ex = cx + reach + 1, sz = cz - reach, ez = cz + reach + 1;
    bstate._clipCoordsInclusive(sx, sz, ex, ez);
    for (std::int32_t z = sz; z < ez; ++z) { // the order doesn't matter: these are sums
        for (std::int32_t x = sx; x < ex; ++x) {
            const std::int32_t flags = bstate._squadGrid(x, z).flags;
            if (!blocks(flags, bstate._terHeight(x, z))) continue;
            if (under && (flags & GridNode::kGridFlagMask_UnitID) == standsOn) continue;
            if (_avoidBlock({Fix64(x) + Fix64::Half, Fix64::Zero, Fix64(z) + Fix64::Half}, sums)) sums.count++;
        }
    }
}

bool Walker::_avoidBlock(const FPVec3& blockPos, Pushes& sums) {
    static constexpr Fix64 kSumR = Fix64(0.525f) + Fix64::Half;
    static constexpr Fix64 kExtR = kSumR + softAvoidRadius;
    FPVec3 d(sums.curPos.x - blockPos.x, Fix64::Zero, sums.curPos.z - blockPos.z);
    const Fix64 lenSq = d.MagnitudeSq();
    if (lenSq <= Fix64::Zero || lenSq >= Fix64::Sq(kExtR)) return false;
    const Fix64 len = d.Normalize();
    if (len < kSumR) sums.blocks.MulAdd(d, kSumR - len);
    const Fix64 dot = FPVec3::Dot(d, sums.velDir);
    if (dot >= Fix64::Zero) return false;
    addSideStep(sums.impulse, d, sums.velDir, dot, kExtR - len);
    return true;
}

// ---- entering the field

void Walker::initSoftAvoid(BattleState& bstate) {
    FPVec3 pos = _parentUnit->_pos;
    pos.Add(_getSoftAvoidImpulse(bstate, pos, &pos, maxStep()).push);
    _clampWorldEdge(bstate, pos);
    _parentUnit->setPos(bstate, pos);
}

void Walker::ejectCollision(BattleState& bstate) {
    static constexpr std::int32_t kMaxRings = 10;
    const std::int32_t lastX = bstate._gridSizeX - 1, lastZ = bstate._gridSizeY - 1;
    auto cx = static_cast<std::int32_t>(_parentUnit->_pos.x), cz = static_cast<std::int32_t>(_parentUnit->_pos.z);
    if (_initOutWorld) {
        if (!bstate._squadGrid.contains(cx, cz)) return;
        _initOutWorld = false;
    }
    cx = std::clamp(cx, 0, lastX);
    cz = std::clamp(cz, 0, lastZ);
    const auto isBlocked = [&](std::int32_t x, std::int32_t z) {
        return (bstate._squadGrid(x, z).flags & GridNode::kGridFlagMask_Blocked) != 0;
    };
    if (!isBlocked(cx, cz)) return;

    for (std::int32_t ring = 1; ring <= kMaxRings; ++ring) {
        std::optional<FPVec3> place; // the last free cell of the ring
        const auto look = [&](std::int32_t x, std::int32_t z) {
            x = std::clamp(x, 0, lastX);
            z = std::clamp(z, 0, lastZ);
            if (!isBlocked(x, z)) place = FPVec3(Fix64(x), Fix64::Zero, Fix64(z));
        };
        for (const std::int32_t z : {cz - ring, cz + ring}) {
            for (std::int32_t x = cx - ring; x <= cx + ring; ++x) look(x, z);
        }
        for (const std::int32_t x : {cx - ring, cx + ring}) {
            for (std::int32_t z = cz - ring + 1; z < cz + ring; ++z) look(x, z);
        }
        if (!place) continue;
        _parentUnit->setPos(bstate, *place);
        return;
    }
}

// A unit that comes from outside is held inside only once it has fully entered.
void Walker::_clampWorldEdge(const BattleState& bstate, FPVec3& pos) {
    if (_initOutWorld) {
        const FPVec3& unit = _parentUnit->_pos;
        const Fix64 r = _parentUnit->_unitClass->radius;
        if (unit.x < r || unit.z < r || unit.x > bstate._fpGridSizeX - r || unit.z > bstate._fpGridSizeY - r) return;
        _initOutWorld = false;
    }
    clampToField(bstate, pos);
}

} // namespace ZOLBattle
