#include "battle/ai/SpawnerAI.h"

#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/AttackModule.h"

namespace ZOLBattle {

void SpawnerAI::init(BattleState&, BattleUnit& parent) {
    if (!parent._unitClass->spawnerParams)
        throw KeyNotFoundError(parent._unitClass->ToString() + " has nothing to spawn");
    _parentUnit = &parent;
    _state = State::Idle;
    _spawnGroups = {};
    _spawnGroups.init(*parent._unitClass->spawnerParams);
}

std::unique_ptr<AIModule> SpawnerAI::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<SpawnerAI>(*this);
    copy->_parentUnit = &parent;
    return copy;
}

Fix64 SpawnerAI::getAmmoRecharge(std::int32_t& ammo) const {
    ammo = -1;
    return _spawnGroups._spawnAmmo != 0 ? Fix64::NegOne : _spawnGroups._spawnAmmoRecharge;
}

void SpawnerAI::onDeployEnd(BattleState& bstate) {
    _spawnGroups.setupSpawnGroup();
    _state = State::Attack;
    _setTarget(bstate, nullptr);
}

void SpawnerAI::update(BattleState& bstate) {
    _spawnGroups.updateSpawn(bstate, *_parentUnit);
    if (!updateDeploy(bstate) && _state == State::Attack) _updateAttackState(bstate);
    const AttackModule* weapon = _parentUnit->_attackModule.get();
    if (_parentUnit->_unitClass->dieOnNoAmmo && weapon && weapon->getAmmo() == 0)
        _parentUnit->_setDead(bstate, 0, BattleUnit::DeathCause::OutOfAmmo);
}

// ---- attack

void SpawnerAI::_setTarget(BattleState& bstate, BattleUnit* u) {
    AttackModule* weapon = _parentUnit->_attackModule.get();
    if (!weapon) return;
    if (!u) {
        _targetID = 0;
        weapon->clearTarget(bstate, false);
    } else if (u->_idkey != _targetID) {
        _refreshFrames = kTargetRefreshFrames;
        _targetID = u->_idkey;
        weapon->setTarget(bstate, *u);
    }
}

// From time to time, and at once when the other side has placed units.
bool SpawnerAI::searchIsDue(const BattleState& bstate) const {
    return _refreshFrames < 1 || _targetID < 1 || _parentUnit->enemiesDropped(bstate);
}

void SpawnerAI::_updateAttackState(BattleState& bstate) {
    AttackModule* weapon = _parentUnit->_attackModule.get();
    if (!weapon) return;
    setAnim(bstate, UnitClass::Anim::Idle);
    if (_targetID > 0) {
        _refreshFrames--;
        const BattleUnit* target = bstate._unitFactory->getUnit(_targetID);
        if (!target || target->checkFlags(BattleUnit::Flag_Dead)) _setTarget(bstate, nullptr);
    }
    if (searchIsDue(bstate)) {
        const UnitClass& unitClass = *_parentUnit->_unitClass;
        _refreshFrames = kTargetRefreshFrames;
        BattleUnit* found = AttackUtil::findClosestAttackTarget(
            bstate, *bstate._unitFactory, _parentUnit->getAttackerFlags(), -1, unitClass.prefFlags, unitClass.exclFlags,
            unitClass.visRange, unitClass.deadRange, _parentUnit->_pos, true, true, false, true);
        if (found || _targetID < 1) _setTarget(bstate, found);
    }
    weapon->update(bstate, true);
}

void SpawnerAI::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SpawnerAI* v, bool write) {
    using S = SpawnerAI;
    const VerifyRecord verify(b1, b2, v, write);
    verify.value(verify.v ? v->_parentUnit->_idkey : 0);
    verify.fields<&S::_state, &S::_timer, &S::_timer2>();
    verify.record<&S::_spawnGroups>();
    verify.fields<&S::_targetID, &S::_refreshFrames>();
}

} // namespace ZOLBattle
