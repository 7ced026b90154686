/*
 * Drives a gate through deployment, its working states and dying. A plain gate alternates between
 * Closed and Open, depending on a search for friendly units near it. A damage gate goes to one of
 * its two damage states instead and is linked with the unit factory from init until it dies or is
 * removed. update picks the work by _state, and _timer serves both the search interval and the
 * time of dying.
 */
#include "battle/ai/GateAI.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/sim/VerifyRecord.h"

#include <array>

namespace ZOLBattle {

std::string GateAI::ToString() const {
    // Indexed by the number of the state, so the order must follow GateState; at() throws for a
    // number outside the table.
    static constexpr std::array<const char*, 9> kNames = {
        "None", "PendingDeploy", "Deploy", "Closed", "Open", "DamageGateClosed", "DamageGateOpen", "Dying", "Dead"};
    return std::string("Gate ") + kNames.at(static_cast<std::size_t>(_state));
}

void GateAI::init(BattleState& bstate, BattleUnit& parent) {
    _parentUnit = &parent;
    _state = State::None;
    setAnim(bstate, UnitClass::Anim::Open);
    if (!parent._unitClass->isDamageGate) return;
    if (parent._initParams) {
        _dmgDir = parent._initParams->getInteger(BattleUnit::kInitParam_GateDmgDir, 0);
        _startDmgState = parent._initParams->getInteger(BattleUnit::kInitParam_GateStartState, 0);
    }
    bstate._unitFactory->_linkDamageGate(parent);
    // Remembered so that leaveDamageGates unlinks the gate once, even if both onDeath and deinit
    // call it.
    _linkedDamageGate = true;
}

std::unique_ptr<AIModule> GateAI::clone(BattleUnit& parent) const {
    // The copy takes over all values, but must point to its own unit instead of the one it was
    // copied from.
    auto copy = std::make_unique<GateAI>(*this);
    copy->_parentUnit = &parent;
    return copy;
}

// ---- deployment

void GateAI::deploy(BattleState& bstate, const AICommand::DeployParams& params) {
    if (params.skipDeploy)
        onDeployEnd(bstate);
    else
        startPendingDeploy(bstate, params.addDeployDelay); // also without a delay
}

void GateAI::onDeployEnd(BattleState& bstate) {
    // This choice lasts: a damage gate never reaches Closed or Open, so it never searches for
    // friends.
    if (_parentUnit->_unitClass->isDamageGate)
        setDamage(bstate, _startDmgState != 0);
    else
        setOpen(bstate, false);
}

void GateAI::update(BattleState& bstate) {
    if (updateDeploy(bstate)) return;
    switch (_state) {
    case State::Closed:
    case State::Open: updateOpenClosed(bstate); break;
    case State::DamageGateOpen: _updateDamageGateOpen(bstate); break;
    case State::Dying:
        if (!timerEnds()) break;
        _state = State::Dead;
        _parentUnit->_setDying(bstate, false);
        break;
    default: break;
    }
}

void GateAI::onDeath(BattleState& bstate) {
    const Fix64 deathTime = _parentUnit->_unitClass->deathTime;
    const bool dying = deathTime > Fix64::Zero;
    if (dying) _timer = deathTime;
    // Without a death time the gate skips Dying and is Dead at once. The state changes before
    // leaveDamageGates, so isDamageGateActive already says no while the avoid zone is updated.
    _state = dying ? State::Dying : State::Dead;
    _parentUnit->_setDying(bstate, dying);
    leaveDamageGates(bstate);
}

// ---- opening for friends

void GateAI::setOpen(BattleState& bstate, bool open) {
    _state = open ? State::Open : State::Closed;
    // Lets the first search after deployment run without waiting for the interval.
    _timer = Fix64::Zero;
    setAnim(bstate, open ? UnitClass::Anim::Open : UnitClass::Anim::Close);
}

void GateAI::updateOpenClosed(BattleState& bstate) {
    static constexpr Fix64 kTriggerCheckTime = Fix64::Half;
    if (!timerEnds()) return;
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    const Closest closest =
        findClosestTriggerTargets(bstate, _parentUnit->getAttackerFlags(), unitClass.prefFlags, unitClass.exclFlags,
                                  unitClass.trigRange, unitClass.visActiveRange, _parentUnit->_pos);
    const bool open = closest.friendly != nullptr;
    // Switches only on a change, so the animation isn't set again by every search.
    if (open != (_state == State::Open)) setOpen(bstate, open);
    // Must come after setOpen, which sets the timer to zero; the other way round, a switch would
    // lose the half second before the next search.
    _timer = kTriggerCheckTime;
}

GateAI::Closest GateAI::findClosestTriggerTargets(BattleState& bstate, std::uint32_t myAttackerFlag,
                                                  std::uint32_t prefTargets, std::uint32_t excludeTargets,
                                                  Fix64 visRadiusFriendly, Fix64 visRadiusEnemy,
                                                  const FPVec3& checkPos) {
    Closest closest;
    Fix64 friendlyDistSq = Fix64::MaxValue, enemyDistSq = Fix64::MaxValue;
    // One search with the larger radius covers both sides; the exact reach for each side is
    // checked in the loop.
    const Fix64 radius = Fix64::Max(visRadiusFriendly, visRadiusEnemy);
    for (BattleUnit* unit : bstate._unitFactory->_unitHash->findUnitsUnique(checkPos, radius)) {
        const UnitClass& unitClass = *unit->_unitClass;
        // A unit needs at least one preferred category and no excluded one, so empty prefTargets
        // match nothing.
        if (!(prefTargets & unitClass.catFlags) || (excludeTargets & unitClass.catFlags)) continue;
        const bool friendly = unit->getAttackerFlags() == myAttackerFlag;
        // The unit's own radius counts, so its edge is enough: with a radius of 3 and a unit
        // radius of 0.5, a distance of 3.2 passes, as 10.24 is not above 12.25.
        const Fix64 reach = (friendly ? visRadiusFriendly : visRadiusEnemy) + unitClass.radius;
        const Fix64 distSq = FPVec3::DistanceSq2D(unit->_pos, checkPos);
        Fix64& bestDistSq = friendly ? friendlyDistSq : enemyDistSq;
        // A unit exactly at the reach still counts; of two equally near units, the one found first
        // stays.
        if (distSq >= bestDistSq || distSq > Fix64::Sq(reach)) continue;
        bestDistSq = distSq;
        (friendly ? closest.friendly : closest.enemy) = unit;
    }
    return closest;
}

void GateAI::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const GateAI* v, bool write) {
    using G = GateAI;
    const VerifyRecord verify(b1, b2, v, write);
    // Without an object the parent id is written as 0, so v is not followed when it is null.
    verify.value(verify.v ? v->_parentUnit->_idkey : 0);
    verify.fields<&G::_state, &G::_timer, &G::_timer2, &G::_triggered, &G::_dmgDir, &G::_dmgFxID, &G::_startDmgState,
                  &G::_linkedDamageGate, &G::_attackDelay, &G::_hasSalvo, &G::_salvoDelay, &G::_salvoCount>();
}

} // namespace ZOLBattle
