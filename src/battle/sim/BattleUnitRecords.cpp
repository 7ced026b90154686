// A unit's copy, its place in the verify stream and its summaries.
#include "battle/ai/AIModule.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/AttackModule.h"
#include "battle/units/SeekModule.h"
#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/NumberText.h"

namespace ZOLBattle {

// Plain fields are assigned from the lists below, and the modules are cloned for the new unit. A
// field that is added to the class must be added to a list here too, or the copy keeps its
// default.
std::unique_ptr<BattleUnit> BattleUnit::clone() const {
    auto copy = std::make_unique<BattleUnit>();
    BattleUnit& u = *copy;
    // Takes pointers to members and assigns them one after the other from this unit to the copy.
    const auto same = [&](auto... field) { ((u.*field = this->*field), ...); };
    using U = BattleUnit;
    same(&U::_pos, &U::_flags, &U::_idkey, &U::_unitClass, &U::_facing, &U::_pathZones, &U::_numZones,
         &U::_curTerHeight);
    same(&U::_health, &U::_curMaxHealth, &U::_curHealthMult, &U::_shield, &U::_maxShield, &U::_killedFrame,
         &U::_damagedFrame, &U::_lastScrapDropHealth, &U::_scrap, &U::_dmgMultFlags, &U::_curDmgMult,
         &U::_deathCountDmgMult, &U::_killerFlags, &U::_deathCause);
    same(&U::_deltaPos, &U::_baseHeight, &U::_addedToGrid, &U::_curStun, &U::_moveSpdMults, &U::_curMoveSpdMult,
         &U::_attackSpdMults, &U::_curAttackSpdMult, &U::_critChanceBonuses, &U::_curCritChanceBonus, &U::_nextCritMult,
         &U::_autoAttacks);
    // The shield's effect, but not the stun's: the copy makes its own.
    same(&U::_name, &U::_groupParentID, &U::_squadID, &U::_cardInstanceID, &U::_createFrame, &U::_deployRot,
         &U::_initVisRot, &U::_rotFootprintHalfW, &U::_rotFootprintHalfH, &U::_initParams, &U::_shieldEffectID,
         &U::_visData, &U::_dbgReplayPrevUnitFrame);
    // The modules come last, when the copy's fields are filled, and get the copy as their unit
    // rather than this one. A module that is missing here stays null in the copy.
    if (_seeker) u._seeker = _seeker->clone(u);
    if (_attackModule) u._attackModule = _attackModule->clone(u);
    if (_ai) u._ai = _ai->clone(u);
    return copy;
}

// Writes the unit in a fixed order of calls, which is the layout of the stream; a null unit gives
// empty values in the same places. The fields _initParams, _visData and _dbgReplayPrevUnitFrame
// are copied by clone() but have no place here, so a difference in them does not show in a
// comparison.
void BattleUnit::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleUnit* given, bool write) {
    const VerifyRecord verify(b1, b2, given, write);
    const BattleUnit* u = verify.v;
    // Writes the number of entries in use and then just those; what lies in the array behind the
    // count stays out.
    const auto mults = [&](const auto* list) {
        verify.list(list ? list->count : 0, [&](std::size_t i) {
            StatMult::WriteVerifyBytes(b1, b2, list ? &list->entries[i] : nullptr, write);
        });
    };
    constexpr Fix64 kNoAbsMod = Fix64::Zero; // a value that the stream has, though nothing sets it

    // The class is represented by its identifier, not by its contents.
    UnitClassIdentifier::WriteVerifyBytes(b1, b2, u ? &u->_unitClass->id : nullptr, write);
    verify.fields<&BattleUnit::_idkey, &BattleUnit::_groupParentID, &BattleUnit::_name, &BattleUnit::_squadID,
                  &BattleUnit::_flags, &BattleUnit::_createFrame, &BattleUnit::_cardInstanceID>();
    b1.WriteVerifyByteArray(b2, u ? ByteView(u->_pathZones) : ByteView(), write);
    verify.fields<&BattleUnit::_numZones>();

    // These are static calls because the unit may lack a module: they then get a null pointer and
    // still take their place in the stream.
    SeekModuleUtil::WriteVerifyBytes(b1, b2, u ? u->_seeker.get() : nullptr, write);
    AttackModuleUtil::WriteVerifyBytes(b1, b2, u ? u->_attackModule.get() : nullptr, write);
    AIModuleUtil::WriteVerifyBytes(b1, b2, u ? u->_ai.get() : nullptr, write);

    verify.fields<&BattleUnit::_health, &BattleUnit::_curMaxHealth, &BattleUnit::_curHealthMult, &BattleUnit::_shield,
                  &BattleUnit::_maxShield, &BattleUnit::_shieldEffectID, &BattleUnit::_lastScrapDropHealth,
                  &BattleUnit::_scrap, &BattleUnit::_dmgMultFlags, &BattleUnit::_curDmgMult,
                  &BattleUnit::_deathCountDmgMult>();
    verify.fields<&BattleUnit::_addedToGrid, &BattleUnit::_deployRot, &BattleUnit::_initVisRot, &BattleUnit::_pos,
                  &BattleUnit::_baseHeight, &BattleUnit::_curTerHeight, &BattleUnit::_facing, &BattleUnit::_deltaPos,
                  &BattleUnit::_rotFootprintHalfW, &BattleUnit::_rotFootprintHalfH>();

    // Both speeds have the same layout: the current multiplier, the constant zero, then the list
    // it belongs with. The crit bonuses further down have no such zero.
    verify.fields<&BattleUnit::_curMoveSpdMult>();
    verify.value(kNoAbsMod);
    mults(u ? &u->_moveSpdMults : nullptr);
    verify.fields<&BattleUnit::_curAttackSpdMult>();
    verify.value(kNoAbsMod);
    mults(u ? &u->_attackSpdMults : nullptr);
    verify.records<&BattleUnit::_autoAttacks>();
    verify.fields<&BattleUnit::_curStun, &BattleUnit::_deathCause, &BattleUnit::_killerFlags,
                  &BattleUnit::_nextCritMult, &BattleUnit::_curCritChanceBonus>();
    mults(u ? &u->_critChanceBonuses : nullptr);
    verify.fields<&BattleUnit::_killedFrame, &BattleUnit::_damagedFrame>();
}

// A short summary, not enough to restore the unit. The class must be set, as its identifier is
// read without a test. Shield and scrap appear only above 0: a unit with no shield and 3 scrap
// gets "sc" but no "s".
ObjectRef BattleUnit::serialize() const {
    ObjectRef o = ASObject::make(
        {{"i", _idkey}, {"c", Value::box(_unitClass->id)}, {"p", _pos.toRawASArray()}, {"h", Value::box(_health)}});
    if (_shield > Fix64::Zero) o->put("s", Value::box(_shield));
    if (_scrap > 0) o->put("sc", _scrap);
    return o;
}

// Works for a unit without class or AI as well: with the id 7 it gives "null #7 - ".
std::string BattleUnit::ToString() const {
    return NumberText::fillWith("{0} #{1} - {2}", _unitClass ? _unitClass->ToString() : "null", _idkey,
                                _ai ? _ai->ToString() : "");
}

} // namespace ZOLBattle
