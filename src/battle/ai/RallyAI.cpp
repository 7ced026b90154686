/*
 * Gathers friendly units around a rally unit and sends them off to attack as a group. In Rallying
 * it searches every half second and lists the units that accept its command, until _rallyCapacity
 * is reached. In RallyDepart it waits until the listed units are close, orders them to attack and
 * starts gathering again. The list holds ids rather than pointers, so a unit that is gone shows up
 * as a failed lookup.
 */
#include "battle/ai/RallyAI.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/sim/VerifyRecord.h"
#include "core/Sort.h"

namespace ZOLBattle {

void RallyAI::init(BattleState&, BattleUnit& parent) {
    _parentUnit = &parent;
    _state = State::Idle;
    if (parent._initParams) _rallyCapacity = parent._initParams->getInteger(BattleUnit::kInitParam_RallyCapacity, 0);
}

std::unique_ptr<AIModule> RallyAI::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<RallyAI>(*this);
    copy->_parentUnit = &parent;
    return copy;
}

void RallyAI::onDeployEnd(BattleState&) {
    // A group of one needs no gathering, so a capacity of 1 or less leaves the unit idle.
    if (_rallyCapacity > 1)
        _initRallyingState();
    else
        _state = State::Idle;
}

void RallyAI::update(BattleState& bstate) {
    if (updateDeploy(bstate)) return;
    if (_state == State::Rallying)
        _updateRallyingState(bstate);
    else if (_state == State::RallyDepart)
        _updateRallyDepart(bstate);
}

// ---- gathering

void RallyAI::_initRallyingState() {
    _state = State::Rallying;
    _curUnitIDs.clear();
    // Lets the first search run without waiting for the interval.
    _timer = Fix64::Zero;
}

void RallyAI::_updateRallyingState(BattleState& bstate) {
    if (!timerEnds()) return;
    _timer = Fix64::Half; // until the next search
    const std::vector<BattleUnit*> candidates = findCandidates(bstate);
    if (!candidates.empty()) {
        const Value command = ASObject::make({{"ru", Value::box(_parentUnit)}});
        for (BattleUnit* unit : candidates) {
            // A unit that refuses isn't listed, so the next search can ask it again.
            if (!unit->setCommand(bstate, AICommand::Types::Rally, command)) continue;
            _curUnitIDs.push_back(unit->_idkey);
            if (static_cast<std::int32_t>(_curUnitIDs.size()) >= _rallyCapacity) break;
        }
    }
    // An incomplete group is kept, and later searches only fill the places left.
    if (static_cast<std::int32_t>(_curUnitIDs.size()) < _rallyCapacity) return;
    _state = State::RallyDepart;
    _timer = Fix64::Zero;
}

std::vector<BattleUnit*> RallyAI::findCandidates(BattleState& bstate) const {
    static constexpr std::uint32_t kSideAndDead = BattleUnit::Flag_AttackSideMask | BattleUnit::Flag_Dead;
    const FPVec3& pos = _parentUnit->_pos;
    // A shared scratch set of the battle state, so it is cleared first and nothing else may use it
    // until the loop is done.
    IdSet& seen = bstate._tmpHashIntSet;
    seen.clear();
    // Units already on the list count as seen and are not asked twice.
    for (const std::int32_t id : _curUnitIDs) seen.add(id);
    std::vector<BattleUnit*> candidates;
    for (BattleUnit* unit : bstate._unitFactory->_unitHash->findUnits(pos, _parentUnit->_unitClass->visRange)) {
        // One comparison checks both side and life, as a set dead flag makes the values differ.
        // Adding the id fails for a listed unit or one the search returns again.
        if ((unit->_flags & kSideAndDead) != _parentUnit->getAttackerFlags() || !seen.add(unit->_idkey)) continue;
        const FPVec3 d(unit->_pos.x - pos.x, Fix64::Zero, unit->_pos.z - pos.z);
        // A unit exactly beside it gives zero and stays. With facing (0, 0, 1), an offset of x 3
        // and z −1 gives −1 and is left out.
        if (FPVec3::Dot2D(d, _parentUnit->_facing) < Fix64::Zero) continue; // behind it
        unit->_tmpVal = d.MagnitudeSq2D();
        candidates.push_back(unit);
    }
    stableSort(candidates, [](const BattleUnit* a, const BattleUnit* b) {
        const auto byDistance = a->_tmpVal.CompareTo(b->_tmpVal);
        // The ids are compared in reverse, so of two equally distant units with ids 7 and 9, 9
        // comes first. That keeps the order independent of the search's order.
        return byDistance != 0 ? byDistance : compareValues(b->_idkey, a->_idkey);
    });
    return candidates;
}

// ---- waiting for all

void RallyAI::_updateRallyDepart(BattleState& bstate) {
    bool allHere = true;
    // i moves on only when nothing is erased, because erasing shifts the next id into the same
    // place.
    for (std::size_t i = 0; i < _curUnitIDs.size();) {
        BattleUnit* unit = bstate._unitFactory->getUnit(_curUnitIDs[i]);
        bool drop = !unit;
        if (unit) {
            const Fix64 reach = _parentUnit->_unitClass->atkRange + unit->_unitClass->radius;
            if (FPVec3::DistanceSq2D(_parentUnit->_pos, unit->_pos) > Fix64::Sq(reach)) {
                // Holds even if the unit is dropped below, so the group leaves in a later frame at
                // the earliest.
                allHere = false;
                drop = unit->_ai && unit->_ai->getCurTargetUnitID() != _parentUnit->_idkey; // it has turned away
                if (drop) unit->setCommand(bstate, AICommand::Types::Attack);
            }
        }
        if (drop)
            _curUnitIDs.erase(_curUnitIDs.begin() + static_cast<std::ptrdiff_t>(i));
        else
            ++i;
    }
    // Dropped units aren't replaced: if one of four is gone, the other three leave without it. An
    // empty list also passes and gathering starts anew.
    if (!allHere) return;
    for (const std::int32_t id : _curUnitIDs) {
        if (BattleUnit* unit = bstate._unitFactory->getUnit(id)) unit->setCommand(bstate, AICommand::Types::Attack);
    }
    _initRallyingState();
}

void RallyAI::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const RallyAI* v, bool write) {
    using R = RallyAI;
    const VerifyRecord verify(b1, b2, v, write);
    verify.value(verify.v ? v->_parentUnit->_idkey : 0);
    verify.fields<&R::_state, &R::_timer, &R::_timer2, &R::_rallyCapacity>();
    verify.values<&R::_curUnitIDs>();
}

} // namespace ZOLBattle
