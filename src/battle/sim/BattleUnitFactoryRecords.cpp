// Copies of all units, their place in the verify stream and what a debug replay notes of them.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

// Copies the living and dying units first and fills the id map; everything that refers to a unit
// is then looked up in the copy by id. A pointer taken straight from this factory would tie the
// copy to units that it does not own.
std::unique_ptr<BattleUnitFactory> BattleUnitFactory::clone() const {
    auto factory = std::make_unique<BattleUnitFactory>();
    BattleUnitFactory& copy = *factory;
    copy._nextID = _nextID;
    for (const auto& u : _units) copy._units.push_back(u->clone());
    for (const auto& u : _dyingUnits) copy._dyingUnits.push_back(u->clone());
    // The id is the index, so the copy's map needs the source's size before it is filled. Slots of
    // ids without a living unit stay null.
    copy._unitMap.resize(_unitMap.size());
    for (const auto& u : copy._units) copy._unitMap[static_cast<std::size_t>(u->_idkey)] = u.get();
    // The source's map points to the source's units, so the names are given anew to the copied
    // ones. A name whose unit is not found by id is passed over.
    for (const auto& [name, u] : _unitNameMap) {
        if (BattleUnit* namesake = copy.getUnit(u->_idkey)) namesake->setName(name, copy);
    }
    // Comes after the units and the id map, because the hash's clone is handed the new factory.
    if (_unitHash) copy._unitHash = _unitHash->clone(copy);

    // Who is dying has no entry by id: flares and gates may get null ones.
    const auto copiesOf = [&](const UnitList& list) {
        UnitList copies;
        // A null keeps its place, so the copied list has the length and the order of the source's.
        for (const BattleUnit* u : list) copies.push_back(u ? copy.getUnit(u->_idkey) : nullptr);
        return copies;
    };
    copy._structures = copiesOf(_structures);
    copy._flares = copiesOf(_flares);
    copy._deathCountModUnits = copiesOf(_deathCountModUnits);
    copy._giveCritUnits = copiesOf(_giveCritUnits);
    copy._damageGates = copiesOf(_damageGates);

    copy._mainStructureCountAtk = _mainStructureCountAtk;
    copy._mainStructureCountOp = _mainStructureCountOp;
    copy._deathActions = _deathActions;
    // The type indices go along with the records made so far, so that a copy goes on numbering
    // where this one stands.
    copy._dbgReplayUnitTypeIdxMap = _dbgReplayUnitTypeIdxMap;
    copy._dbgReplayUnitsAdded = _dbgReplayUnitsAdded;
    copy._dbgReplayUnitsRemoved = _dbgReplayUnitsRemoved;
    return factory;
}

// The order of the calls is the layout of the stream. Without a record the same calls run with
// empty lists and zero values.
void BattleUnitFactory::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleUnitFactory* given, bool write) {
    const VerifyRecord verify(b1, b2, given, write);
    const BattleUnitFactory* v = verify.v;
    // Units go into these lists by id, since addresses differ between two runs of the same battle.
    // A null entry goes as 0.
    const auto ids = [&](UnitList BattleUnitFactory::*field) {
        verify.list(v ? (v->*field).size() : 0, [&](std::size_t i) {
            const BattleUnit* u = v ? (v->*field)[i] : nullptr;
            verify.value(u ? u->_idkey : 0);
        });
    };
    verify.fields<&BattleUnitFactory::_nextID>();
    verify.records<&BattleUnitFactory::_units>();
    verify.records<&BattleUnitFactory::_dyingUnits>();
    ids(&BattleUnitFactory::_structures);
    verify.fields<&BattleUnitFactory::_mainStructureCountOp, &BattleUnitFactory::_mainStructureCountAtk>();
    ids(&BattleUnitFactory::_flares);
    ids(&BattleUnitFactory::_deathCountModUnits);
    ids(&BattleUnitFactory::_giveCritUnits);
    ids(&BattleUnitFactory::_damageGates);
    // The value that comes back from the stream call, not v itself, decides whether the hash
    // follows. That is why v is tested again inside.
    if (verify.value(v && v->_unitHash)) UnitHash::WriteVerifyBytes(b1, b2, v ? v->_unitHash.get() : nullptr, write);
    verify.records<&BattleUnitFactory::_deathActions>();
}

void BattleUnitFactory::recordAdded(const BattleState& bstate, const BattleUnit& u) {
    if (!bstate._dbgReplayRecord) return;
    ReplayNodeSet_Units::UnitAdd added;
    added.id = u._idkey;
    added.time = static_cast<std::int32_t>(bstate._curFrame);
    bool newType = false;
    // The class is noted by its index. Its full identifier goes along only when the call reports
    // the type as new.
    added.unitTypeIdx = getDebgReplayUnitTypeIdx(u._unitClass.get(), true, newType);
    if (newType) added.unitTypeIdent = u._unitClass->id;
    constexpr std::uint32_t kSides = ReplayNodeSet_Units::AddFlag_Attacker | ReplayNodeSet_Units::AddFlag_Op;
    // Only the two side bits pass the mask; the unit's other flags are dropped before the value is
    // narrowed to 16 bits.
    added.flags = static_cast<std::int16_t>(u._flags & kSides);
    _dbgReplayUnitsAdded.push_back(std::move(added));
}

void BattleUnitFactory::recordRemoved(const BattleState& bstate, const BattleUnit& u) {
    if (bstate._dbgReplayRecord)
        _dbgReplayUnitsRemoved.push_back({u._idkey, static_cast<std::int32_t>(bstate._curFrame)});
}

} // namespace ZOLBattle
