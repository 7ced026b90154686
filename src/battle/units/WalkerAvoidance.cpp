// How walkers keep apart from each other, from structures and from blocked cells. Two corrections come of it: a push
// out of what the unit overlaps, and an impulse around what lies ahead.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/units/Walker.h"
#include "defs/BattleTiming.h"

#include <algorithm>
#include <array>
#include <optional>

namespace ZOLBattle {

struct Walker::Pushes {
    const FPVec3& curPos;
    const FPVec3& goalPos;
    const FPVec3 velDir;
    const Fix64 reach; // how far the unit looks, in whole cells
    FPVec3 impulse;
    FPVec3 units, blocks; // pushes
    std::int32_t count = 0;
    bool goalInCollision = false;
};

Walker::Avoidance Walker::_getSoftAvoidImpulse(BattleState& bstate, const FPVec3& curPos, const FPVec3& goalPos,
                                               Fix64 curMaxSpeedPerFrame) {
    if (isJumping()) return {};
    const Fix64 reach = Fix64::Max(Fix64::One, Fix64::Ceiling(_parentUnit->_unitClass->radius + Fix64::One));
    Pushes sums{curPos, goalPos, _parentUnit->_facing, reach};
    bstate._tmpHashIntSet.clear();
    avoidUnits(bstate, sums);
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

// A unit in several blocks of the hash comes several times. One that this unit steers around counts once; the others
// push each time, and what they push is worked out once.
void Walker::avoidUnits(BattleState& bstate, Pushes& sums) {
    struct Known {
        const BattleUnit* unit;
        FPVec3 push;
    };
    std::array<Known, 16> known;
    std::size_t knownCount = 0;

    const Fix64 reachSq = Fix64::Sq(sums.reach);
    for (const BattleUnit* u : bstate._unitFactory->_unitHash->findUnitsByMoveType(sums.curPos, sums.reach, false)) {
        if (u == _parentUnit || u->_unitClass->nocollide) continue;
        if (FPVec3::DistanceSq2D(u->_pos, sums.curPos) >= reachSq) continue;
        if (bstate._tmpHashIntSet.contains(u->_idkey)) continue;
        const auto end = known.begin() + knownCount;
        const auto before = std::find_if(known.begin(), end, [&](const Known& k) { return k.unit == u; });
        if (before != end) {
            sums.units.Add(before->push);
            continue;
        }
        const FPVec3 unitsBefore = sums.units;
        if (_avoidUnit(*u, true, sums)) {
            bstate._tmpHashIntSet.add(u->_idkey);
            sums.count++;
        } else if (knownCount < known.size()) {
            known[knownCount] = {u, sums.units};
            known[knownCount++].push.Sub(unitsBefore);
        }
    }
}

// Whether the unit steers because of the other one.
bool Walker::_avoidUnit(const BattleUnit& u, bool checkGoalInCollision, Pushes& sums) {
    static constexpr Fix64 kDodge = BattleTiming::kFrameTime * Fix64(120); // two seconds ahead
    const Fix64 sumR = u._unitClass->radius + _parentUnit->_unitClass->radius;
    const Fix64 extR = sumR + softAvoidRadius;
    const Fix64 extRSq = Fix64::Sq(extR);
    FPVec3 d(sums.curPos.x - u._pos.x, Fix64::Zero, sums.curPos.z - u._pos.z);
    const Fix64 lenSq = d.MagnitudeSq();
    if (lenSq >= extRSq) return false;
    const bool goalTaken = checkGoalInCollision && FPVec3::DistanceSq2D(u._pos, sums.goalPos) < extRSq;
    // Most neighbours are neither touched nor ahead. Rounding can't change that where it is clear enough.
    constexpr Fix64 kClearly = Fix64::FromRaw(1 << 16);
    if (!goalTaken && lenSq > Fix64::Sq(sumR) + kClearly && FPVec3::Dot(d, sums.velDir) > kClearly) return false;

    const Fix64 len = d.Normalize();
    if (len <= Fix64::Zero) d = {sums.velDir.z, Fix64::Zero, Fix64::Zero - sums.velDir.x};

    bool steers = false;
    if (goalTaken && _spd > Fix64::Zero) { // around it, on the side where the goal is nearer
        const FPVec3 side(d.z, Fix64::Zero, Fix64::Zero - d.x);
        FPVec3 left = u._pos, right = u._pos;
        left.MulAdd2D(side, sumR);
        right.MulSub2D(side, sumR);
        if (FPVec3::DistanceSq2D(left, sums.goalPos) < FPVec3::DistanceSq2D(right, sums.goalPos))
            sums.impulse.MulAdd2D(side, kDodge);
        else
            sums.impulse.MulSub2D(side, kDodge);
        steers = true;
    }
    const Fix64 ratio = massRatio(u._unitClass->mass);
    if (len < sumR) {
        if (u._seeker) u._seeker->onPushed();
        sums.units.MulAdd(d, Fix64::Min(sumR - len, Fix64::HalfSq) * ratio);
    }
    const Fix64 dot = FPVec3::Dot(d, sums.velDir);
    if (dot < Fix64::Zero) {
        const Fix64 weight = (extR - len) * ratio;
        sums.impulse.MulAdd(sideStep(d, sums.velDir, dot), -dot * weight);
        steers = true;
    }
    sums.goalInCollision |= goalTaken && steers;
    return steers;
}

// ---- the grid

void Walker::avoidCells(BattleState& bstate, Pushes& sums) {
    const auto cx = static_cast<std::int32_t>(sums.curPos.x), cz = static_cast<std::int32_t>(sums.curPos.z);
    const std::int32_t ownX = std::clamp(cx, 0, bstate._gridSizeX - 1);
    const std::int32_t ownZ = std::clamp(cz, 0, bstate._gridSizeY - 1);
    const std::int32_t ownFlags = bstate._squadGrid(ownX, ownZ).flags;
    const std::int32_t ownHeight = bstate._terHeight(ownX, ownZ);

    IdSet& seen = bstate._tmpHashIntSet;
    const std::int32_t standsOn = ownFlags & GridNode::kGridFlagMask_UnitID;
    if (standsOn != 0 && !seen.contains(standsOn)) {
        const BattleUnit* u = bstate._unitFactory->getUnit(standsOn);
        if (u && u != _parentUnit) {
            _avoidUnit(*u, false, sums);
            _pushed = true;
            seen.add(standsOn);
            sums.count++;
        }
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
            const std::int32_t unit = flags & GridNode::kGridFlagMask_UnitID;
            if (unit != 0 && seen.contains(unit)) continue;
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
    sums.impulse.MulAdd(sideStep(d, sums.velDir, dot), -dot * (kExtR - len));
    return true;
}

// ---- entering the field

void Walker::initSoftAvoid(BattleState& bstate) {
    FPVec3 pos = _parentUnit->_pos;
    pos.Add(_getSoftAvoidImpulse(bstate, pos, pos, maxStep()).push);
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
