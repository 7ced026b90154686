// What moves an ordinary unit besides its will, and what goes on while it moves: knock-back, jumps, charging, the
// pulses of an attack around it, scrap on the ground.
#include "battle/ai/AttackUtil.h"
#include "battle/ai/BasicAI.h"
#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/ParticleState.h"
#include "battle/units/AttackModule.h"
#include "battle/units/SeekModule.h"
#include "defs/BattleTiming.h"

namespace ZOLBattle {

namespace {

std::int32_t onBoneOf(const EffectRef& effect) { return effect->bone.isNull() ? 0 : ParticleElem::kFlag_UseUnitBone; }

void remove(BattleState& bstate, std::int32_t& elemID) {
    if (elemID > 0) bstate._particleState->removeElem(elemID);
    elemID = 0;
}

} // namespace

// ---- charging: on the move, damage and speed grow

void BasicAI::_updateCharge(BattleState& bstate) {
    if (!myClass().canCharge) return;
    const SeekModule* seeker = _parentUnit->_seeker.get();
    const bool moving = seeker && _updatedSeeker && seeker->getSpeed() > Fix64::Zero;
    chargeDamage(moving);
    chargeSpeed(moving);
    showCharge(bstate);
}

void BasicAI::chargeDamage(bool moving) {
    const UnitClass& uc = myClass();
    AttackModule* module = _parentUnit->_attackModule.get();
    if (!module || uc.chargeDmgRate <= Fix64::Zero) return;
    if (moving && _data._curAtkDmg < uc.maxChargeDmg) {
        _data._curAtkDmg += uc.chargeDmgRate;
        _data._curInitAtkDmg += uc.chargeInitDmgRate;
        if (_data._curAtkDmg >= uc.maxChargeDmg) {
            _data._curAtkDmg = uc.maxChargeDmg;
            _data._curInitAtkDmg = uc.maxInitChargeDmg;
            module->setMainAtkDamage(_data._curAtkDmg, _data._curInitAtkDmg, true);
        } else if (uc.contCharge) {
            module->setMainAtkDamage(_data._curAtkDmg, _data._curInitAtkDmg,
                                     _data._curAtkDmg >= uc.contChargeDamageThresh);
        }
    } else if (!moving && !uc.keepChargeUntilAtk && _data._curAtkDmg != uc.mainAttack().fpAttack) {
        _data._curAtkDmg = uc.mainAttack().fpAttack;
        _data._curInitAtkDmg = uc.initAttackDmg;
        module->setMainAtkDamage(_data._curAtkDmg, _data._curInitAtkDmg, false);
    }
}

void BasicAI::chargeSpeed(bool moving) {
    const UnitClass& uc = myClass();
    SeekModule* seeker = _parentUnit->_seeker.get();
    if (!seeker || uc.chargeSpdRate <= Fix64::Zero) return;
    if (moving && _data._curMaxSpeed < uc.maxChargeSpd) {
        _data._curMaxSpeed = Fix64::Min(_data._curMaxSpeed + uc.chargeSpdRate, uc.maxChargeSpd);
        if (uc.contCharge || _data._curMaxSpeed == uc.maxChargeSpd) seeker->setMaxSpeed(_data._curMaxSpeed);
    } else if (!moving && !uc.keepChargeUntilAtk && _data._curMaxSpeed != uc.fpMoveSpeed) {
        _data._curMaxSpeed = uc.fpMoveSpeed;
        seeker->setMaxSpeed(_data._curMaxSpeed);
    }
}

void BasicAI::resetCharge(BattleState& /*bstate*/) {
    const UnitClass& uc = myClass();
    if (!uc.canCharge) return;
    if (_parentUnit->_attackModule && uc.chargeDmgRate > Fix64::Zero && _data._curAtkDmg != uc.mainAttack().fpAttack) {
        _data._curAtkDmg = uc.mainAttack().fpAttack;
        _data._curInitAtkDmg = uc.initAttackDmg;
        _parentUnit->_attackModule->setMainAtkDamage(_data._curAtkDmg, _data._curInitAtkDmg, false);
    }
    if (_parentUnit->_seeker && uc.chargeSpdRate > Fix64::Zero && _data._curMaxSpeed != uc.fpMoveSpeed) {
        _data._curMaxSpeed = uc.fpMoveSpeed;
        _parentUnit->_seeker->setMaxSpeed(_data._curMaxSpeed);
    }
}

void BasicAI::showCharge(BattleState& bstate) {
    const UnitClass& uc = myClass();
    const Fix64 baseDmg = uc.mainAttack().fpAttack;
    const bool full = _parentUnit->_attackModule && _parentUnit->_attackModule->isCharged();
    const bool show = full || _data._curAtkDmg == uc.maxChargeDmg || _data._curMaxSpeed == uc.maxChargeSpd;
    const auto shareOf = [](Fix64 value, Fix64 from, Fix64 to) { return Fix64::Two * (value - from) / (to - from); };

    Fix64 size = Fix64::One;
    std::int32_t flags = ParticleElem::kFlag_ManualLifetime;
    if (uc.contCharge) flags |= ParticleElem::kFlag_HasStartSize;
    if (uc.contCharge && _data._curAtkDmg != baseDmg) {
        size = shareOf(_data._curAtkDmg, baseDmg, uc.maxChargeDmg);
    } else if (uc.contCharge && _data._curMaxSpeed != uc.fpMoveSpeed) {
        size = shareOf(_data._curMaxSpeed, uc.fpMoveSpeed, uc.maxChargeSpd);
    } else if (!show) {
        _clearChargeVisEffect(bstate);
        return;
    }

    if (uc.chargeEffect) {
        if (_data._chargeEffectID <= 0)
            _data._chargeEffectID =
                bstate.addParticleElem(uc.chargeEffect, *_parentUnit, flags | onBoneOf(uc.chargeEffect));
        if (uc.chargeEffect->baseSize > Fix64::Zero) size *= uc.chargeEffect->baseSize;
    }
    const auto add = [&](std::int32_t& elemID, const EffectRef& effect) {
        if (effect && elemID <= 0)
            elemID =
                bstate.addParticleElem(effect, *_parentUnit, ParticleElem::kFlag_ManualLifetime | onBoneOf(effect));
    };
    add(_data._chargeEffectStaticID, uc.chargeEffectStatic);
    if (full) add(_data._chargeFullEffectID, uc.chargeEffectFull);
    _updateChargeVisEffect(bstate, size);
}

void BasicAI::_updateChargeVisEffect(BattleState& bstate, Fix64 size) const {
    for (const std::int32_t id : {_data._chargeEffectID, _data._chargeEffectStaticID, _data._chargeFullEffectID}) {
        ParticleElem* elem = id > 0 ? bstate._particleState->getElem(id) : nullptr;
        if (!elem) continue;
        elem->_enabled = true;
        if (!(elem->_flags & ParticleElem::kFlag_UseUnitBone)) {
            elem->_pos = _parentUnit->_pos;
            elem->_dirty = true;
        }
        if (id == _data._chargeEffectID) {
            elem->_startSize = size;
            elem->_dirty = true;
        }
    }
}

void BasicAI::_clearChargeVisEffect(BattleState& bstate) {
    remove(bstate, _data._chargeEffectID);
    remove(bstate, _data._chargeEffectStaticID);
    remove(bstate, _data._chargeFullEffectID);
}

// ---- an attack around the unit, in pulses

void BasicAI::_initAutoAttachAtk(BattleState& bstate) {
    if (_data._autoAttachAtkActive) return;
    const AttachAttackDef& def = *myClass().attachAttack;
    if (def.fx && _data._attachAtkFxID < 1) {
        _data._attachAtkFxID = bstate.addParticleElem(def.fx, *_parentUnit, ParticleElem::kFlag_ManualLifetime);
        ParticleElem* elem = bstate._particleState->getElem(_data._attachAtkFxID);
        if (elem && def.fx->baseSize > Fix64::Zero) {
            elem->_flags |= ParticleElem::kFlag_HasStartSize;
            elem->_startSize = def.fx->baseSize * def.radius;
        }
    }
    _data._attachAtkDelay = Fix64::Zero;
    _data._autoAttachAtkActive = true;
}

void BasicAI::_updateAutoAttachAtk(BattleState& bstate) {
    if (!countDown(_data._attachAtkDelay)) return;
    BattleUnit& unit = *_parentUnit;
    const AttachAttackDef& def = *myClass().attachAttack;
    _data._attachAtkDelay = def.applySpd;
    const std::uint32_t side = unit.getAttackerFlags();
    AttackUtil::Hit hit = AttackUtil::hitOf(unit);
    hit.dmg = unit.calcCurDamage(bstate, def.damage);
    hit.statBuf = &def.statBuf;
    AttackUtil::doAOE(bstate, hit, def.friendly ? side : BattleUnit::getEnemyFlags(side), unit._pos, def.radius);
}

void BasicAI::_deinitAutoAttachAtk(BattleState& bstate) {
    remove(bstate, _data._attachAtkFxID);
    _data._autoAttachAtkActive = false;
}

// ---- knock-back

void BasicAI::onDamaged(BattleState& bstate, BattleUnit* /*attacker*/, Fix64 atkDmg, bool /*atkrArmorPen*/,
                        const KnockBack* knockBack) {
    if (knockBack && atkDmg > Fix64::Zero) setKnockBack(bstate, *knockBack);
}

bool BasicAI::setKnockBack(BattleState& bstate, const KnockBack& knockBack) {
    SeekModule* seeker = _parentUnit->_seeker.get();
    if (myClass().noKnockBack || !seeker ||
        !isIn({State::Idle, State::Attack, State::CmdAttackDir, State::Rally, State::Patrol, State::PatrolPause,
               State::FlareAttack, State::PostFlarePause}) ||
        !seeker->setKnockBack(bstate, knockBack))
        return false;
    _setReturnState(_data._state, _data._state == State::Patrol); // a patrol looks for its way again
    _setState(bstate, State::KnockBack);
    return true;
}

void BasicAI::_initKnockBack(BattleState& bstate) {
    setAnim(bstate, Anim::KnockBack);
    _data._finishAttack = false;
    if (AttackModule* module = _parentUnit->_attackModule.get()) {
        module->onKnockBack(bstate);
        _data._finishAttack = module->isAttackingTarget();
    }
}

void BasicAI::_updateKnockBack(BattleState& bstate) {
    setAnim(bstate, Anim::KnockBack);
    if (_data._finishAttack) _updateKnockBackAttack(bstate);
    _parentUnit->_seeker->setUpdateFlags(bstate, true, false);
    if (!_parentUnit->_seeker->isKnockBack()) _setState(bstate, State::KnockBackRecover);
}

void BasicAI::_initKnockBackRecover(BattleState& bstate) {
    setAnim(bstate, Anim::KnockBack);
    _data._returnDelay = myClass().knockBackRecover;
}

void BasicAI::_updateKnockBackRecover(BattleState& bstate) {
    setAnim(bstate, Anim::KnockBack);
    if (_data._finishAttack) _updateKnockBackAttack(bstate);
    if (!countDown(_data._returnDelay)) return;
    if (!_data._finishAttack) _clearAtkTarget(bstate, false);
    _returnToState(bstate);
}

// A swing that had begun is finished.
void BasicAI::_updateKnockBackAttack(BattleState& bstate) {
    AttackModule& module = *_parentUnit->_attackModule;
    const bool struck = module.update(bstate, true);
    if (struck || !module.isAttackingTarget()) _data._finishAttack = false;
    _updatedAttack = true;
}

// ---- jumps

void BasicAI::_initJump(BattleState& /*bstate*/) {
    _data._timer = Fix64::Zero;
    _data._jumpLandDamage = true;
}

void BasicAI::_updateJump(BattleState& bstate) {
    _data._timer += BattleTiming::kFrameTime;
    allowMove(bstate, true);
    switch (_parentUnit->_seeker->getJumpState()) {
    case SeekModuleUtil::kJumpState_Up: setAnim(bstate, Anim::JumpStart); break;
    case SeekModuleUtil::kJumpState_Apex:
        if (_parentUnit->_visData->prevAnim() == Anim::JumpStart)
            _parentUnit->_visData->adjustEstJumpTime(static_cast<float>(_data._timer));
        setAnim(bstate, Anim::Jump);
        break;
    case SeekModuleUtil::kJumpState_Down: setAnim(bstate, Anim::JumpEnd); break;
    case SeekModuleUtil::kJumpState_LandPause: landJump(bstate); break;
    default: landJump(bstate); _returnToState(bstate);
    }
}

void BasicAI::landJump(BattleState& bstate) {
    if (!_data._jumpLandDamage) return;
    if (const auto& attack = myClass().jumpLandAOEAttack)
        AttackUtil::doAttackDef(bstate, *_parentUnit, *attack, nullptr);
    _data._jumpLandDamage = false;
}

// ---- scrap

void BasicAI::checkScrap(BattleState& bstate) {
    if (!myClass().collectScrap || !isIn({State::Idle, State::Attack, State::CmdAttackDir, State::Rally, State::Patrol,
                                          State::PatrolPause, State::FlareAttack, State::PostFlarePause}))
        return;
    const AttackModule* module = _parentUnit->_attackModule.get();
    if (!module || _data._targetID < 1 || !module->isAttackingTarget()) _checkScrapPickup(bstate, _data._state, true);
}

// Whether the unit stops for it.
bool BasicAI::_checkScrapPickup(BattleState& bstate, State returnState, bool allowDelayPickup) {
    const UnitClass& uc = myClass();
    const bool takesTime = uc.pickScrapDelay > Fix64::Zero;
    if (!uc.collectScrap || (takesTime && !allowDelayPickup)) return false;
    const BattleUnit& unit = *_parentUnit;
    BattleItem* item = bstate._itemFactory->findClosestItem(
        bstate, BattleItemDef::IType::Scrap, unit.getAttackerFlags(), unit._idkey, true, unit._pos, uc.scrapPickRadius);
    if (!item) return false;
    if (!takesTime) {
        item->pickup(bstate, unit._idkey);
        return false;
    }
    _setReturnState(returnState, false);
    _data._returnDelay = uc.pickScrapDelay;
    item->setPendingPickup(bstate, unit._idkey, uc.pickScrapDelay);
    _setState(bstate, State::PickupScrap);
    return true;
}

void BasicAI::_updatePickupScrap(BattleState& bstate) {
    setAnim(bstate, Anim::Idle);
    if (countDown(_data._returnDelay)) _returnToState(bstate);
}

} // namespace ZOLBattle
