/*
 * Moves a flying unit in a straight line to its goal, with no path to look up, and keeps it clear
 * of other flyers. Each frame finds the goal, takes a step, and then asks the neighbours for two
 * things: a push that applies at once, and an impulse that is stored and added in the next frame.
 * The result is kept inside the field before the unit is moved.
 */
#include "battle/units/Flyer.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

// Speed and mass are copied from the unit class, so this must run before the first frame.
void Flyer::init(BattleUnit& parent, bool /*initOutWorld*/) {
    _parentUnit = &parent;
    _baseSpeed = parent._unitClass->fpMoveSpeed;
    _mass = parent._unitClass->mass;
}

std::unique_ptr<SeekModule> Flyer::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<Flyer>(*this);
    copy->_parentUnit = &parent;
    return copy;
}

// ---- the goal

void Flyer::clearTarget(BattleState&) {
    _targetID = -1;
    _hasTargetPos = false;
}

bool Flyer::seekTarget(BattleState& bstate, BattleUnit& target, bool genTargetOffset) {
    // Compared before the id is overwritten. The offset is renewed only for a new target, so
    // repeated calls for the same unit do not make the flyer waver.
    if (genTargetOffset && target._idkey != _targetID)
        _targetOffset = newTargetOffset(bstate, _parentUnit->_pos, target);
    _targetID = target._idkey;
    _hasTargetPos = false;
    return true;
}

bool Flyer::seekTarget(BattleState&, const FPVec3& targetPos) {
    _targetID = -1;
    _hasTargetPos = true;
    _targetPos = targetPos;
    return true;
}

// A unit goes before a place. When the unit is gone the goal is forgotten altogether, and the
// flyer stays where it is apart from being pushed.
bool Flyer::findGoal(const BattleState& bstate, FPVec3& goal) {
    if (_targetID < 1) {
        goal = _targetPos;
        return _hasTargetPos;
    }
    if (const BattleUnit* target = bstate._unitFactory->getUnit(_targetID)) {
        goal = goalAt(bstate, *target);
        return true;
    }
    _targetID = -1;
    _hasTargetPos = false;
    return false;
}

// ---- frames

void Flyer::update(BattleState& bstate) {
    if (!_allowUpdate) return;
    _spd = Fix64::Zero;
    const Fix64 step = maxStep();
    const FPVec3 start = _parentUnit->_pos;
    FPVec3 cur = start;
    FPVec3 goal;
    const bool hasGoal = findGoal(bstate, goal);
    _pushed = false;
    if (hasGoal && _allowSeek) {
        // This is the impulse of the frame before; it is replaced below whether or not it was
        // used.
        cur.Add(_impulse);
        fly(cur, goal, step);
    }
    // Also done without a goal, so that waiting flyers move apart too.
    const Avoidance avoidance = _getSoftAvoidImpulse(bstate, cur, step);
    cur.Add(avoidance.push);
    _impulse = avoidance.impulse;
    clampToField(bstate, cur);
    if (cur != start) _parentUnit->setPos(bstate, cur);
}

void Flyer::fly(FPVec3& cur, const FPVec3& goal, Fix64 maxStep) {
    const FPVec3 start = _parentUnit->_pos;
    FPVec3 d(goal.x - cur.x, Fix64::Zero, goal.z - cur.z);
    const Fix64 dist = d.Normalize();
    if (dist <= Fix64::Zero) return;
    // The last step is cut to the distance left: with 0.05 to go and a step of 0.2, the unit moves
    // 0.05 and does not overshoot.
    _spd = Fix64::Min(maxStep, dist);
    d.Mul(_spd);
    cur.Add(d);
    // Measured from the start of the frame, impulse included, so the unit looks where it really
    // goes.
    FPVec3 facing(cur.x - start.x, Fix64::Zero, cur.z - start.z);
    if (facing.Normalize2D() > Fix64::Zero) _parentUnit->setFacing(facing);
}

// Applies the push alone, once; the impulse is dropped.
void Flyer::initSoftAvoid(BattleState& bstate) {
    FPVec3 cur = _parentUnit->_pos;
    cur.Add(_getSoftAvoidImpulse(bstate, cur, maxStep()).push);
    clampToField(bstate, cur);
    _parentUnit->setPos(bstate, cur);
}

void Flyer::ejectCollision(BattleState& bstate) {
    const FPVec3 pos = _parentUnit->_pos;
    const auto cx = static_cast<std::int32_t>(pos.x), cz = static_cast<std::int32_t>(pos.z);
    if (cx >= 0 && cz >= 0 && cx < bstate._gridSizeX && cz < bstate._gridSizeY) return;
    // Goes to the whole coordinates of the nearest cell inside: on a grid 10 wide, x 12.5 becomes
    // 9. The height is kept.
    _parentUnit->setPos(bstate, {Fix64(std::clamp(cx, 0, bstate._gridSizeX - 1)), pos.y,
                                 Fix64(std::clamp(cz, 0, bstate._gridSizeY - 1))});
}

// ---- other flyers

Flyer::Avoidance Flyer::_getSoftAvoidImpulse(BattleState& bstate, const FPVec3& curPos,
                                             Fix64 curMaxSpeedPerFrame) const {
    Avoidance sum;
    // Rounded up to whole cells and at least one: a radius of 0.5 searches 2 cells around.
    const Fix64 range = Fix64::Max(Fix64::One, Fix64::Ceiling(_parentUnit->_unitClass->radius + Fix64::One));
    const Fix64 rangeSq = Fix64::Sq(range);
    std::int32_t count = 0;
    bstate._tmpHashIntSet.clear();
    for (const BattleUnit* u : bstate._unitFactory->_unitHash->findUnitsByMoveType(curPos, range, true)) {
        if (u == _parentUnit || FPVec3::DistanceSq2D(u->_pos, curPos) >= rangeSq) continue;
        // A unit that has already added to the impulse is not counted again, should the search
        // return it twice. The set belongs to the battle state, hence the clearing above.
        if (bstate._tmpHashIntSet.contains(u->_idkey) || !_avoidUnit(*u, curPos, sum)) continue;
        bstate._tmpHashIntSet.add(u->_idkey);
        count++;
    }
    if (count > 0) {
        // The impulse is an average, so a crowd does not steer harder just by its number. The push
        // below is a plain sum over all overlaps.
        sum.impulse.Mul(curMaxSpeedPerFrame / Fix64(count));
        sum.impulse.Mul(Fix64::HalfSq);
    }
    sum.push.Mul(Fix64::HalfSq);
    return sum;
}

// The result tells only whether the impulse was added to; an overlapping unit may have added to
// the push even when it is false. Two radii of 0.5 at distance 0.8 overlap by 0.2, which is capped
// and weighted by mass.
bool Flyer::_avoidUnit(const BattleUnit& u, const FPVec3& curPos, Avoidance& sum) const {
    const Fix64 sumR = u._unitClass->radius + _parentUnit->_unitClass->radius;
    const Fix64 avoidR = sumR + softAvoidRadius;
    FPVec3 diff(curPos.x - u._pos.x, Fix64::Zero, curPos.z - u._pos.z);
    const Fix64 distSq = diff.MagnitudeSq();
    // Units on exactly the same spot give no direction to move in and are skipped.
    if (distSq <= Fix64::Zero || distSq >= Fix64::Sq(avoidR)) return false;
    const Fix64 dist = diff.Normalize();
    const Fix64 uMass = u._unitClass->mass;
    const Fix64 ratio = massRatio(uMass);
    if (dist < sumR) {
        if (uMass != _mass && u._seeker) u._seeker->onPushed();
        sum.push.MulAdd(diff, Fix64::Min(Fix64::HalfSq, sumR - dist) * ratio);
    }
    // diff points from the other unit to this one, so a product below 0 means that the other is
    // ahead. Facing along x with the other at greater x gives −1. Units behind or level cause no
    // side step.
    const Fix64 dot = FPVec3::Dot(diff, _parentUnit->_facing);
    if (dot >= Fix64::Zero) return false;
    addSideStep(sum.impulse, diff, _parentUnit->_facing, dot, (avoidR - dist) * ratio);
    return true;
}

void Flyer::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Flyer* v, bool write) {
    using F = Flyer;
    const VerifyRecord verify(b1, b2, v, write);
    // Without a flyer the parent's id counts as 0.
    verify.value(verify.v ? v->_parentUnit->_idkey : 0);
    verify.fields<&F::_isRanged, &F::_targetPos, &F::_targetOffset, &F::_hasTargetPos, &F::_targetID, &F::_baseSpeed,
                  &F::_pushed, &F::_allowSeek, &F::_allowUpdate, &F::_impulse, &F::_spd, &F::_mass>();
}

} // namespace ZOLBattle
