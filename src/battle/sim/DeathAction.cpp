/*
 * Carries out what a unit's class has in store for the time after its death. update waits for the
 * start frame, then runs the blast, the spawn and the effect that the definition asks for in a
 * single call. They work from values stored in the action, so the dead unit itself is not looked
 * up here.
 */
#include "battle/sim/DeathAction.h"

#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/VerifyRecord.h"
#include "core/Log.h"

namespace ZOLBattle {

bool DeathAction::update(BattleState& bstate) {
    if (bstate._curFrame < _startFrame) return false;
    // The blast goes first, so the unit spawned below does not exist yet when the targets are
    // looked for.
    if (_deathDef->_flags & DeathActionDef::kFlag_TypeDamage) blast(bstate);
    if (_deathDef->_flags & DeathActionDef::kFlag_TypeSpawn) spawn(bstate);
    if (_deathDef->_fx) bstate.addParticleElem(_deathDef->_fx, _pos, 0);
    return true;
}

void DeathAction::blast(BattleState& bstate) const {
    if (_deathDef->_aoeType != UnitClass::kAOEType_AOE) return;
    std::unique_ptr<KnockBack> knockBack;
    if (_deathDef->_knockBack) knockBack = bstate.createKnockBack(_dmg, _pos, *_deathDef->_knockBack);
    const AttackUtil::Hit hit{
        .attackerID = _parentUnitID,
        .attackerClass = _parentUnitClass.get(),
        .attackerFlags = _parentAttackerFlags,
        .dmg = _dmg,
        .armorPen = _deathDef->_armorPen,
        .knockBack = knockBack.get(),
    };
    AttackUtil::doAOE(bstate, hit, BattleUnit::getEnemyFlags(_parentAttackerFlags), _pos, _deathDef->_aoeRadius);
    // The hit holds only a bare pointer to the record, so the record can go back to the pool only
    // after doAOE has returned.
    bstate.freeKnockBackParam(std::move(knockBack));
}

void DeathAction::spawn(BattleState& bstate) const {
    const auto id = UnitClassIdentifier::buildFromLegacyId(_deathDef->_spawnTypeID);
    const auto uc = bstate.getRBandModUnitDef_DontCallOutsideSim(id, _parentAttackerFlags, false);
    if (!uc) {
        Log::Error("missing unit type: " + id.ToString());
        return;
    }
    bstate.createUnits(-1, -1, _parentAttackerFlags, _pos, _visRot / 2, _visRot, uc, 1, {}, true, {});
}

void DeathAction::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const DeathAction* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.fields<&DeathAction::_startFrame, &DeathAction::_parentUnitID, &DeathAction::_parentAttackerFlags>();
    // The class is written as its identifier. Its place between the fields is part of the byte
    // order.
    UnitClassIdentifier::WriteVerifyBytes(b1, b2, verify.v ? &verify.v->_parentUnitClass->id : nullptr, write);
    verify.fields<&DeathAction::_pos, &DeathAction::_visRot, &DeathAction::_dmg>();
}

} // namespace ZOLBattle
