#include "battle/ai/SpawnerAI.h"

#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/AttackModule.h"

namespace ZOLBattle {

void SpawnerAI::init(BattleState& bstate, BattleUnit& parent) {
    DeployedAI::init(bstate, parent);
    _spawnGroups.init(myClass().spawnerParams.value());
}

void SpawnerAI::update(BattleState& bstate) {
    _spawnGroups.updateSpawn(bstate, *_parentUnit);
    DeployedAI::update(bstate);
    if (myClass().dieOnNoAmmo && _parentUnit->_attackModule && _parentUnit->_attackModule->getAmmo() == 0)
        _parentUnit->_setDead(bstate, 0, BattleUnit::DeathCause::OutOfAmmo);
}

void SpawnerAI::onDeployEnd(BattleState& bstate) {
    _spawnGroups.setupSpawnGroup();
    _state = kAttack;
    _setTarget(bstate, nullptr);
}

void SpawnerAI::_setTarget(BattleState& bstate, BattleUnit* u) {
    AttackModule* module = _parentUnit->_attackModule.get();
    if (!module) return;
    if (!u) {
        _targetID = 0;
        module->clearTarget(bstate, false);
    } else if (u->_idkey != _targetID) {
        _refreshFrames = kTargetRefreshFrames;
        _targetID = u->_idkey;
        module->setTarget(bstate, *u);
    }
}

void SpawnerAI::act(BattleState& bstate) {
    BattleUnit& unit = *_parentUnit;
    if (!unit._attackModule) return;
    const BattleUnitFactory& factory = *bstate._unitFactory;
    unit._visData->setAnim(UnitClass::Anim::Idle, bstate._curFrame, 0);
    if (_targetID > 0) {
        _refreshFrames--;
        const BattleUnit* target = factory.getUnit(_targetID);
        if (!target || target->checkAnyFlag(BattleUnit::Flag_Dead)) _setTarget(bstate, nullptr);
    }
    if (_targetID < 1 || _refreshFrames < 1 || unit.enemiesDropped(bstate)) {
        const UnitClass& uc = myClass();
        _refreshFrames = kTargetRefreshFrames;
        BattleUnit* found = AttackUtil::findClosestAttackTarget(bstate, factory, unit.getAttackerFlags(), -1,
                                                                uc.prefFlags, uc.exclFlags, uc.visRange, uc.deadRange,
                                                                unit._pos, true, true, false, true);
        if (found || _targetID < 1) _setTarget(bstate, found);
    }
    unit._attackModule->update(bstate, true);
}

Fix64 SpawnerAI::getAmmoRecharge(std::int32_t& ammo) const {
    ammo = -1;
    return _spawnGroups._spawnAmmo == 0 ? _spawnGroups._spawnAmmoRecharge : Fix64::NegOne;
}

void SpawnerAI::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SpawnerAI* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.value(verify.v ? verify.v->_parentUnit->_idkey : 0);
    verify.fields(&SpawnerAI::_state, &SpawnerAI::_timer, &SpawnerAI::_timer2);
    verify.record(&SpawnerAI::_spawnGroups);
    verify.fields(&SpawnerAI::_targetID, &SpawnerAI::_refreshFrames);
}

} // namespace ZOLBattle
