// What hits leave on a unit for a while: changes of its speeds, chances of critical hits, damage at intervals.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/ParticleState.h"
#include "battle/sim/VerifyRecord.h"
#include "defs/BattleTiming.h"

namespace ZOLBattle {

namespace {

// Only the strongest slowing and the strongest hastening count.
template<std::size_t kMax>
Fix64 combinedSpeed(const StatMults<kMax>& mults, Fix64 least) {
    Fix64 low, high;
    for (const StatMult& m : mults) {
        low = Fix64::Min(low, m._mult);
        high = Fix64::Max(high, m._mult);
    }
    return Fix64::Max(Fix64::One + (low + high), least);
}

} // namespace

// ---- speeds and critical hits

// What the class makes of an effect that slows; false when it is immune.
bool BattleUnit::shapeDebuff(const BattleState& bstate, Fix64& mult, Fix64 statTime, std::int64_t& endFrame) const {
    if (mult >= Fix64::Zero) return true;
    const Fix64 multMod = _unitClass->debuffMultMod, timeMod = _unitClass->debuffTimeMod;
    if (multMod == Fix64::Zero || timeMod == Fix64::Zero) return false;
    if (multMod != Fix64::One) mult *= multMod;
    if (timeMod != Fix64::One)
        endFrame = bstate._curFrame + static_cast<std::int64_t>(statTime * timeMod * BattleTiming::kRFrameTime);
    return true;
}

void BattleUnit::addAttackSpdMult(BattleState& bstate, std::int32_t attackerID, Fix64 mult, Fix64 statTime,
                                  std::int64_t endFrame, std::uint32_t multFlags) {
    if (_curStun || !shapeDebuff(bstate, mult, statTime, endFrame)) return;
    _attackSpdMults.add(attackerID, Fix64::Zero, mult, endFrame, multFlags);
}

void BattleUnit::addMoveSpdMult(BattleState& bstate, std::int32_t attackerID, Fix64 mult, Fix64 statTime,
                                std::int64_t endFrame, std::uint32_t multFlags) {
    if (_curStun || !_unitClass->dynamicUnit || !shapeDebuff(bstate, mult, statTime, endFrame)) return;
    const bool refreshed = _moveSpdMults.add(attackerID, Fix64::Zero, mult, endFrame, multFlags);
    if (!refreshed && (multFlags & StatMult::Flag_Stun)) resetCharge(bstate); // even when there was no place for it
}

void BattleUnit::addCritChanceBonus(BattleState& /*bstate*/, std::int32_t attackerID, Fix64 bonus,
                                    std::int64_t endFrame) {
    _critChanceBonuses.add(attackerID, bonus, Fix64::Zero, endFrame, 0);
}

void BattleUnit::setNextCrit(Fix64 mult) {
    _flags |= Flag_NextCrit;
    _nextCritMult = Fix64::Max(_nextCritMult, mult);
}

// A combined value whose list was empty keeps what it was: readers look at the list first.
void BattleUnit::_updateStatMults(BattleState& bstate) {
    const std::int64_t now = bstate._curFrame;
    _curStun = false;
    if (!_moveSpdMults.empty()) {
        _moveSpdMults.expire(now);
        for (const StatMult& m : _moveSpdMults) _curStun |= (m._flags & StatMult::Flag_Stun) != 0;
        _curMoveSpdMult = combinedSpeed(_moveSpdMults, _unitClass->minMoveSpd);
    }
    if (!_attackSpdMults.empty()) {
        _attackSpdMults.expire(now);
        _curAttackSpdMult = combinedSpeed(_attackSpdMults, _unitClass->minAtkSpd);
    }
    if (!_critChanceBonuses.empty()) {
        _critChanceBonuses.expire(now);
        _curCritChanceBonus = Fix64::Zero;
        for (const StatMult& m : _critChanceBonuses) _curCritChanceBonus += m._abs;
    }
    if (_curStun)
        _createStunEffect(bstate);
    else
        _removeStunEffect(bstate);
}

Fix64 BattleUnit::calcModAttackSpdFrameMult() const {
    if (_attackSpdMults.empty()) return Fix64::One;
    return _curStun ? Fix64::Zero : _curAttackSpdMult;
}

Fix64 BattleUnit::calcModMoveSpd(Fix64 moveSpd) const {
    if (_curStun) return Fix64::Zero;
    return _moveSpdMults.empty() ? moveSpd : moveSpd * _curMoveSpdMult;
}

void BattleUnit::_createStunEffect(BattleState& bstate) {
    const EffectRef& effect = _unitClass->stunEffect;
    if (!effect || _stunFX >= 1) return;
    const std::int32_t onBone = effect->bone.isNull() ? 0 : ParticleElem::kFlag_UseUnitBone;
    _stunFX = bstate.addParticleElem(effect, *this, ParticleElem::kFlag_ManualLifetime | onBone);
}

void BattleUnit::_removeStunEffect(BattleState& bstate) {
    if (_stunFX > 0) bstate._particleState->removeElem(_stunFX);
    _stunFX = 0;
}

// ---- damage at intervals

bool BattleUnit::addAutoAttack(BattleState& bstate, std::int32_t attackerUnitID, std::uint32_t attackerFlags, Fix64 dmg,
                               Fix64 duration, Fix64 attackDelay, const EffectRef& fx) {
    if (!_unitClass->dynamicUnit) return false;
    for (AutoAttack& attack : _autoAttacks) {
        if (attack._attackerUnitID != attackerUnitID) continue;
        attack._duration = duration;
        return true;
    }
    _autoAttacks.emplace_back().init(bstate, *this, attackerUnitID, attackerFlags, dmg, duration, attackDelay, fx);
    return true;
}

void BattleUnit::_updateAutoAttacks(BattleState& bstate) {
    for (std::size_t i = _autoAttacks.size(); i-- > 0 && !(_flags & Flag_Dead);) {
        if (!_autoAttacks[i].update(bstate, *this)) continue;
        _autoAttacks[i].deinit(bstate);
        _autoAttacks.erase(_autoAttacks.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

void BattleUnit::_deinitAutoAttacks(BattleState& bstate) {
    for (AutoAttack& attack : _autoAttacks) attack.deinit(bstate);
    _autoAttacks.clear();
}

void BattleUnit::AutoAttack::init(BattleState& bstate, const BattleUnit& me, std::int32_t attackerUnitID,
                                  std::uint32_t attackerFlags, Fix64 dmg, Fix64 duration, Fix64 attackDelay,
                                  const EffectRef& fx) {
    _attackerUnitID = attackerUnitID;
    _attackerFlags = attackerFlags;
    _dmg = dmg;
    _duration = duration;
    _attackDelay = attackDelay;
    _curDelay = Fix64::Zero;
    if (fx) _fxID = bstate.addParticleElem(fx, me, ParticleElem::kFlag_ManualLifetime);
}

bool BattleUnit::AutoAttack::update(BattleState& bstate, BattleUnit& me) {
    _duration -= BattleTiming::kFrameTime;
    if (_duration <= Fix64::Zero) return true;
    _curDelay -= BattleTiming::kFrameTime;
    if (_curDelay <= Fix64::Zero) {
        _curDelay = _attackDelay;
        me.doDamage(bstate, bstate._unitFactory->getUnit(_attackerUnitID), _attackerUnitID, _attackerFlags, _dmg, false,
                    nullptr, false);
    }
    if (ParticleElem* elem = _fxID > 0 ? bstate._particleState->getElem(_fxID) : nullptr) {
        elem->_pos = me._pos;
        elem->_dirty = true;
    }
    return false;
}

void BattleUnit::AutoAttack::deinit(BattleState& bstate) {
    if (_fxID > 0) bstate._particleState->removeElem(_fxID);
    _fxID = 0;
}

void BattleUnit::AutoAttack::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const AutoAttack* u, bool write) {
    VerifyRecord(b1, b2, u, write)
        .fields<&AutoAttack::_attackerUnitID, &AutoAttack::_attackerFlags, &AutoAttack::_dmg, &AutoAttack::_duration,
                &AutoAttack::_attackDelay, &AutoAttack::_curDelay, &AutoAttack::_fxID>();
}

} // namespace ZOLBattle
