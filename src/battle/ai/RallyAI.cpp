#include "battle/ai/RallyAI.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/sim/VerifyRecord.h"
#include "core/ASObject.h"
#include "core/Sort.h"

namespace ZOLBattle {

void RallyAI::init(BattleState& bstate, BattleUnit& parent) {
    DeployedAI::init(bstate, parent);
    if (parent._initParams) _rallyCapacity = parent._initParams->getInteger(BattleUnit::kInitParam_RallyCapacity, 0);
}

void RallyAI::onDeployEnd(BattleState& /*bstate*/) {
    if (_rallyCapacity > 1)
        startRallying();
    else
        _state = kIdle;
}

void RallyAI::act(BattleState& bstate) {
    if (_state == kRallying)
        _updateRallyingState(bstate);
    else
        _updateRallyDepart(bstate);
}

void RallyAI::startRallying() {
    _state = kRallying;
    _curUnitIDs.clear();
    _timer = Fix64::Zero;
}

void RallyAI::_updateRallyingState(BattleState& bstate) {
    constexpr Fix64 kTriggerCheckTime = Fix64::Half;
    if (!countDown(_timer)) return;
    _timer = kTriggerCheckTime;
    const auto capacity = static_cast<std::size_t>(_rallyCapacity);
    const std::vector<BattleUnit*> candidates = findCandidates(bstate);
    const Value command = candidates.empty() ? Value() : ASObject::make({{"ru", Value::box(_parentUnit)}});
    for (BattleUnit* u : candidates) {
        if (!u->setCommand(bstate, AICommand::Types::Rally, command)) continue;
        _curUnitIDs.push_back(u->_idkey);
        if (_curUnitIDs.size() >= capacity) break;
    }
    if (_curUnitIDs.size() < capacity) return;
    _state = kRallyDepart;
    _timer = Fix64::Zero;
}

// Living units of the side in front of the rally point, the nearest first.
std::vector<BattleUnit*> RallyAI::findCandidates(BattleState& bstate) const {
    const BattleUnit& me = *_parentUnit;
    std::vector<BattleUnit*> candidates;
    IdSet& seen = bstate._tmpHashIntSet;
    seen.clear();
    for (const std::int32_t id : _curUnitIDs) seen.add(id);
    for (BattleUnit* u : bstate._unitFactory->_unitHash->findUnits(me._pos, myClass().visRange)) {
        constexpr std::uint32_t kSideAndDeath = BattleUnit::Flag_AttackSideMask | BattleUnit::Flag_Dead;
        if ((u->_flags & kSideAndDeath) != me.getAttackerFlags() || !seen.add(u->_idkey)) continue;
        FPVec3 way = u->_pos;
        way.Sub2D(me._pos);
        if (FPVec3::Dot2D(way, me._facing) < Fix64::Zero) continue;
        u->_tmpVal = way.MagnitudeSq2D();
        candidates.push_back(u);
    }
    stableSort(candidates, [](const BattleUnit* a, const BattleUnit* b) {
        return a->_tmpVal != b->_tmpVal ? compareValues(a->_tmpVal, b->_tmpVal) : compareValues(b->_idkey, a->_idkey);
    });
    return candidates;
}

// Who has found something else to do on the way is let go.
void RallyAI::_updateRallyDepart(BattleState& bstate) {
    const BattleUnitFactory& factory = *bstate._unitFactory;
    bool allThere = true;
    std::erase_if(_curUnitIDs, [&](std::int32_t id) {
        BattleUnit* u = factory.getUnit(id);
        if (!u) return true;
        const Fix64 reach = myClass().atkRange + u->_unitClass->radius;
        if (FPVec3::DistanceSq2D(_parentUnit->_pos, u->_pos) <= Fix64::Sq(reach)) return false;
        allThere = false;
        if (!u->_ai || u->_ai->getCurTargetUnitID() == _parentUnit->_idkey) return false;
        u->setCommand(bstate, AICommand::Types::Attack);
        return true;
    });
    if (!allThere) return;
    for (const std::int32_t id : _curUnitIDs) factory.getUnit(id)->setCommand(bstate, AICommand::Types::Attack);
    startRallying();
}

void RallyAI::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const RallyAI* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.value(verify.v ? verify.v->_parentUnit->_idkey : 0);
    verify.fields(&RallyAI::_state, &RallyAI::_timer, &RallyAI::_timer2, &RallyAI::_rallyCapacity);
    verify.values(&RallyAI::_curUnitIDs);
}

} // namespace ZOLBattle
