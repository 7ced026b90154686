#include "battle/units/Weapon.h"

#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleUnit.h"
#include "defs/BattleTiming.h"

namespace ZOLBattle {

void Weapon::init(BattleUnit& parent) {
    const UnitClass& unitClass = *parent._unitClass;
    _parentUnit = &parent;
    const bool unlimited = unitClass.ammoCap == 0 || (unitClass.ammoCharge <= Fix64::Zero && !unitClass.dieOnNoAmmo);
    _ammo = unlimited ? -1 : unitClass.ammoCap;
    _hasSalvo = unitClass.salvo > 0;
    _mainAtkDmg = unitClass.mainAttack().fpAttack;
}

// ---- ammunition

Fix64 Weapon::frameStep() const { return BattleTiming::kFrameTime * _parentUnit->calcModAttackSpdFrameMult(); }

bool Weapon::isRecharging() {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    if (_ammo != 0 || unitClass.dieOnNoAmmo) return false;
    _ammoRecharge += frameStep();
    if (_ammoRecharge >= unitClass.ammoCharge) {
        _ammo = unitClass.ammoCap;
        _ammoRecharge = Fix64::Zero;
    }
    return true;
}

void Weapon::useAmmo() {
    if (_ammo > 0) _ammo--;
}

Fix64 Weapon::getAmmoRecharge(std::int32_t& ammo) const {
    ammo = _ammo;
    return _ammo != 0 ? Fix64::NegOne : _ammoRecharge;
}

// ---- range

bool Weapon::reaches(BattleState& bstate, const BattleUnit* u, const FPVec3& targetPos, Fix64 targetRadius,
                     bool checkHeight, bool checkExitRange, bool updateExitRange, bool LOScheck) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    const bool staysEngaged = _attackingTarget && checkExitRange;
    const Fix64 exitRange = unitClass.hasAOEAttackRange ? unitClass.maxAOERange : unitClass.exitRange;
    return AttackUtil::_checkAttackCollision(bstate, *_parentUnit, u, staysEngaged ? exitRange : unitClass.atkRange,
                                             targetPos, targetRadius, checkHeight, staysEngaged && updateExitRange,
                                             _attackingTarget, LOScheck, _LOScache);
}

// ---- delays

std::int32_t Weapon::shotsOfSalvo() const {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    return static_cast<std::int32_t>(unitClass.attacks.size()) + unitClass.salvo - 1;
}

void Weapon::restartCycle() {
    _attackNum = -1;
    _firstAttack = true;
    _maxAtkDelay = _attackDelay = _salvoDelay = _parentUnit->_unitClass->initAttackDelay;
    _salvoCount = shotsOfSalvo();
}

bool Weapon::salvoShotDue(Fix64 step, bool& spent) {
    const UnitClass& unitClass = *_parentUnit->_unitClass;
    _salvoDelay -= step;
    if (_attackDelay <= Fix64::Zero) { // the next salvo
        _maxAtkDelay = _attackDelay = unitClass.totalAttackSpd;
        _salvoDelay = Fix64::Zero;
        _salvoCount = shotsOfSalvo();
    }
    if (_salvoDelay > Fix64::Zero) return false;
    spent = _salvoCount < 1;
    if (spent) return false;
    _attackNum = _salvoCount == shotsOfSalvo() ? 0 : _attackNum + 1;
    _salvoCount--;
    const auto shot = static_cast<std::size_t>(_attackNum);
    const bool ownDelay = shot + 1 < unitClass.attacks.size() && shot < unitClass.attackSpds.size();
    _salvoDelay = ownDelay ? unitClass.attackSpds[shot] : unitClass.salvoDelay;
    return true;
}

bool Weapon::singleShotDue() {
    if (_attackDelay > Fix64::Zero) return false;
    const std::vector<Fix64>& delays = _parentUnit->_unitClass->attackSpds;
    _attackNum++;
    _maxAtkDelay = _attackDelay = delays[static_cast<std::size_t>(_attackNum) % delays.size()];
    return true;
}

Fix64 Weapon::dbgCalcCurAtkDelay(Fix64& maxDelay) const {
    maxDelay = _attackingTarget ? _maxAtkDelay : Fix64::Zero;
    return _attackDelay;
}

} // namespace ZOLBattle
