// What a hit does to a unit, from the attacker's side to the target's, and how units die.
#include "battle/ai/AIModule.h"
#include "battle/sim/BattleItem.h"
#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/ParticleState.h"
#include "battle/units/AttackModule.h"
#include "battle/units/SeekModule.h"

namespace ZOLBattle {

// ---- the attacker's side

Fix64 BattleUnit::calcCurDamage(BattleState& bstate, Fix64 dmg) {
    bool isCrit = false;
    return calcCurDamage(bstate, dmg, false, isCrit);
}

Fix64 BattleUnit::calcCurDamage(BattleState& bstate, Fix64 dmg, bool checkCrit, bool& isCrit) {
    isCrit = false;
    if (_unitClass->hasShieldChargeBonus) dmg = _calcShieldChargeAtkMod(dmg);
    if (_dmgMultFlags != 0) dmg *= _curDmgMult;
    if (!checkCrit) return dmg;

    if (_flags & Flag_NextCrit) {
        dmg *= _nextCritMult;
        _flags &= ~Flag_NextCrit;
        _nextCritMult = Fix64::One;
        isCrit = true;
    }
    if (!_unitClass->hasBaseCritChance && _curCritChanceBonus <= Fix64::Zero) return dmg;
    // The draw alone tells whether the hit counts as critical, also after a granted one.
    isCrit = bstate._random.nextFPFloat() <= _unitClass->critChance + _curCritChanceBonus;
    return isCrit ? dmg * _unitClass->critMult : dmg;
}

// Raises what charging added to the main attack, the more the fuller the shield is.
Fix64 BattleUnit::_calcShieldChargeAtkMod(Fix64 dmg) const {
    if (_shield <= Fix64::Zero) return dmg;
    const Fix64 base = _unitClass->mainAttack().fpAttack;
    // A temporary shield on a class without one counts as full.
    const Fix64 ratio = _unitClass->shield == Fix64::Zero
                            ? Fix64::One
                            : Fix64::Clamp(_shield / _unitClass->shield, Fix64::Zero, Fix64::One);
    return base + (dmg - base) * (Fix64::One + _unitClass->shieldChargeBonusMult * ratio);
}

void BattleUnit::_recalcCurDmgMult() {
    _curDmgMult = _dmgMultFlags & kDamageMultFlag_DeathCount ? _deathCountDmgMult : Fix64::One;
}

// ---- between the two classes

Fix64 BattleUnit::calcModifiedDamage(const UnitClass* uc, const UnitClass& targetClass, Fix64 dmgHealthRatio,
                                     Fix64 dmg) {
    const bool takesHealth = dmgHealthRatio != Fix64::Zero;
    const auto apply = [&](const std::optional<UnitDamageMod>& mods, std::uint32_t catFlags) {
        if (!mods || !(mods->validCatTypeMask & catFlags)) return;
        for (std::size_t i = 0; i < mods->damageModCatTypes.size(); ++i) {
            if (!(mods->damageModCatTypes[i] & catFlags)) continue;
            dmg *= mods->fpDamageModMult[i];
            if (takesHealth) dmgHealthRatio *= mods->fpDamageModMult[i];
            return;
        }
    };
    if (uc) {
        apply(targetClass.resistDmgMods, uc->catFlags);
        apply(uc->damageMods, targetClass.catFlags);
    }
    return takesHealth ? dmg + dmgHealthRatio * targetClass.fpHealth : dmg;
}

// ---- the target's side

void BattleUnit::doDamage(BattleState& bstate, BattleUnit* attacker, std::int32_t attackerID,
                          std::uint32_t attackerFlags, Fix64 atkDmg, bool atkrArmorPen, const KnockBack* knockBack,
                          bool checkElevBonus) {
    if (_flags & (Flag_Dead | Flag_PendingDeath | Flag_PendingDeploy)) return;
    Fix64 dmg = atkDmg;
    if (!atkrArmorPen) dmg *= _unitClass->armor;
    if (attacker && checkElevBonus && !((_flags | attacker->_flags) & Flag_Flyer) &&
        attacker->_curTerHeight > _curTerHeight)
        dmg *= bstate._elevationBonusAtkMult;
    _damagedFrame = bstate._curFrame;

    if (_shield > Fix64::Zero && dmg > Fix64::Zero)
        hitShield(bstate, dmg);
    else
        hitHealth(bstate, attackerFlags, dmg);
    if (_ai) _ai->onDamaged(bstate, attacker, dmg, atkrArmorPen, knockBack);
    if (atkDmg > Fix64::Zero) _visData->onDamaged();

    if (!bstate._stats._enabled) return;
    if (attackerFlags & Flag_Attacker)
        bstate._totalDamageAtk += dmg;
    else if (attackerFlags & Flag_Opponent)
        bstate._totalDamageOp += dmg;
    if (attackerID < 1) return;
    const ObjectRef& records = bstate._stats.getCachedStat(BattleStats::StatType::UnitStats);
    if (ASObject* record = records->get(std::to_string(attackerID)).object()) {
        bstate._stats.incrStat(*record, "dg", dmg);
        if (_health <= Fix64::Zero) bstate._stats.incrStat(*record, "k", std::int64_t{1});
    }
}

// What the shield can't take is lost.
void BattleUnit::hitShield(BattleState& bstate, Fix64 dmg) {
    _shield -= dmg;
    if (_shield > Fix64::Zero) return;
    _shield = Fix64::Zero;
    _removeShieldEffect(bstate);
    _generateScrap(bstate, _unitClass->shieldScrapDrop);
}

void BattleUnit::hitHealth(BattleState& bstate, std::uint32_t attackerFlags, Fix64 dmg) {
    _health -= dmg;
    if (_health <= Fix64::Zero) {
        _health = Fix64::Zero;
        _setDead(bstate, attackerFlags, DeathCause::Default);
        return;
    }
    _health = Fix64::Min(_health, _curMaxHealth);

    const UnitClass& uc = *_unitClass;
    if (uc.dmgScrapDrop <= 0) return;
    std::int32_t drops = 0;
    while (_lastScrapDropHealth - _health >= uc.dmgScrapDropThresh) {
        drops += uc.dmgScrapDrop;
        if (uc.dmgScrapDropOnce) {
            _lastScrapDropHealth = Fix64::Zero; // never again
            break;
        }
        _lastScrapDropHealth -= uc.dmgScrapDropThresh;
    }
    _generateScrap(bstate, drops);
}

void BattleUnit::updateHPDecay(BattleState& bstate) {
    if (_health <= Fix64::Zero) return;
    _health -= _unitClass->hpDecay;
    if (_health > Fix64::Zero) return;
    _health = Fix64::Zero;
    _setDead(bstate, 0, DeathCause::Default);
}

// ---- shield

void BattleUnit::addShield(Fix64 v, BattleState& bstate) {
    _shield = Fix64::Min(_shield + v, _maxShield);
    _createShieldEffect(bstate);
}

void BattleUnit::addTempShield(Fix64 v, BattleState& bstate) {
    if (!_unitClass->dynamicUnit) return;
    if (_unitClass->shield <= Fix64::Zero) _maxShield = Fix64::Max(_maxShield, v);
    addShield(v, bstate);
}

void BattleUnit::_createShieldEffect(BattleState& bstate) {
    if (!_unitClass->shieldEffect || _shieldEffectID >= 1) return;
    _shieldEffectID = bstate.addParticleElem(_unitClass->shieldEffect, *this, ParticleElem::kFlag_ManualLifetime);
}

void BattleUnit::_removeShieldEffect(BattleState& bstate) {
    if (_shieldEffectID > 0) bstate._particleState->removeElem(_shieldEffectID);
    _shieldEffectID = 0;
}

void BattleUnit::_updateShieldEffect(BattleState& bstate) {
    ParticleElem* elem = bstate._particleState->getElem(_shieldEffectID);
    if (!elem) return;
    elem->_pos = _pos;
    elem->_enabled = elem->_dirty = true;
}

// ---- scrap

// Each piece draws two random numbers.
void BattleUnit::_generateScrap(BattleState& bstate, std::int32_t count) {
    const std::int32_t side = isAttacker(_flags)   ? BattleItem::ItemFlag_Attacker
                              : isOpponent(_flags) ? BattleItem::ItemFlag_Opponent
                                                   : BattleItem::ItemFlag_Neutral;
    for (; count > 0; --count) {
        FPVec3 place = _pos;
        place.x += bstate._random.nextFPFloat() - Fix64::Half;
        place.z += bstate._random.nextFPFloat() - Fix64::Half;
        bstate._itemFactory->spawnItem(bstate, _unitClass->scrapDropTypeID, place, side, _idkey);
    }
}

void BattleUnit::addScrap(BattleState& bstate) {
    if (_unitClass->scrapShieldInc > Fix64::Zero)
        addShield(_unitClass->scrapShieldInc, bstate);
    else if (_scrap < _unitClass->scrapMax)
        _scrap++;
}

// ---- death

void BattleUnit::_setDead(BattleState& /*bstate*/, std::uint32_t attackerFlags, DeathCause deathCause) {
    if (_flags & (Flag_Dead | Flag_PendingDeath)) return;
    _flags |= Flag_PendingDeath;
    _deathCause = deathCause;
    _killerFlags = attackerFlags;
}

void BattleUnit::_applyPendingDeath(BattleState& bstate) {
    _flags = (_flags & ~Flag_PendingDeath) | Flag_Dead;
    if (_seeker) _seeker->onDeath();
    if (_attackModule) _attackModule->onDeath(bstate);
    if (_ai) _ai->onDeath(bstate);
    if (_groupParentID > 0) {
        if (BattleUnit* parent = bstate._unitFactory->getUnit(_groupParentID)) parent->onChildDied(*this);
    }
    bstate.onUnitDied(*this, _killerFlags);
    _generateScrap(bstate, _unitClass->deathScrapDrop);
    if (_unitClass->effectDeath) bstate.addParticleElem(_unitClass->effectDeath, *this, 0);
    _removeShieldEffect(bstate);
    _deinitAutoAttacks(bstate);
    bstate._unitFactory->addDeathAction(bstate, *this);
}

void BattleUnit::_setDying(BattleState& bstate, bool dying) {
    if (!dying) {
        _flags &= ~Flag_Dying;
        return;
    }
    if (_killedFrame == 0) _killedFrame = bstate._curFrame;
    _flags |= Flag_Dying;
}

void BattleUnit::onChildDied(BattleUnit& childUnit) {
    if (_ai) _ai->onChildDeath(childUnit);
}

void BattleUnit::onDeathCountChanged(std::int32_t /*newCount*/, Fix64 fpNewCount) {
    const UnitClass& uc = *_unitClass;
    // Both grow by the health boost; the damage boost only tells that damage grows at all.
    const Fix64 boost = Fix64::One + fpNewCount * uc.deathHealthBoostMult;
    if (uc.deathHealthBoostMult > Fix64::Zero && _curHealthMult < uc.deathHealthBoostMultMax) {
        _health /= _curHealthMult;
        _curHealthMult = Fix64::Min(boost, uc.deathHealthBoostMultMax);
        _health *= _curHealthMult;
        _curMaxHealth = uc.fpHealth * _curHealthMult;
    }
    if (uc.deathDmgBoostMult > Fix64::Zero && _deathCountDmgMult < uc.deathDmgBoostMultMax) {
        _dmgMultFlags |= kDamageMultFlag_DeathCount;
        _deathCountDmgMult = Fix64::Min(boost, uc.deathDmgBoostMultMax);
        _recalcCurDmgMult();
    }
}

} // namespace ZOLBattle
