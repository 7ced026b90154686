// Attacking: an ordinary unit goes for the nearest enemy, hits what is in the way and looks around now and then.
#include "battle/ai/AttackUtil.h"
#include "battle/ai/BasicAI.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/units/AttackModule.h"
#include "battle/units/SeekModule.h"

namespace ZOLBattle {

// ---- targets

void BasicAI::onTargetChanged(BattleState& bstate) {
    if (!myClass().keepChargeUntilAtk) resetCharge(bstate);
}

void BasicAI::_setTarget(BattleState& bstate, BattleUnit* u) {
    BattleUnit& unit = *_parentUnit;
    if (u && u->_idkey == _data._targetID) return;
    _data._wallTargetID = 0;
    if (u) {
        _data._refreshFrames = kTargetRefreshFrames;
        _data._moveDelay = myClass().moveDelay;
        _data._targetID = u->_idkey;
        if (unit._seeker) unit._seeker->seekTarget(bstate, *u, true);
        if (unit._attackModule) unit._attackModule->setTarget(bstate, *u);
    } else {
        _data._targetID = 0;
        if (unit._seeker) unit._seeker->clearTarget(bstate);
        if (unit._attackModule) unit._attackModule->clearTarget(bstate, true);
    }
    onTargetChanged(bstate);
}

// Null ends the attack on the wall and turns to what the unit was after: its target, or with `checkFlare` its flare.
void BasicAI::_setWallTarget(BattleState& bstate, BattleUnit* u, bool checkFlare) {
    AttackModule* module = _parentUnit->_attackModule.get();
    if (u) {
        const bool hasGoal = _data._targetID >= 1 || (checkFlare && _data._flareID >= 1);
        if (u->_idkey == _data._wallTargetID || !hasGoal) return;
        _data._wallTargetID = u->_idkey;
        _data._refreshFrames = kTargetRefreshFrames;
        _data._moveDelay = myClass().moveDelay;
        if (module) module->setTarget(bstate, *u);
    } else {
        if (_data._wallTargetID < 1) return;
        _data._wallTargetID = 0;
        const std::int32_t goal = checkFlare ? _data._flareID : _data._targetID;
        if (goal > 0) {
            _data._refreshFrames = kTargetRefreshFrames;
            _data._moveDelay = myClass().moveDelay;
            BattleUnit* back = bstate._unitFactory->getUnit(goal);
            if (module && back)
                module->setTarget(bstate, *back);
            else if (module)
                module->clearTarget(bstate, false);
        }
    }
    onTargetChanged(bstate);
}

void BasicAI::_clearAtkTarget(BattleState& bstate, bool finishAttack) {
    _data._targetID = _data._wallTargetID = 0;
    if (_parentUnit->_attackModule) _parentUnit->_attackModule->clearTarget(bstate, finishAttack);
    if (_parentUnit->_seeker) _parentUnit->_seeker->clearTarget(bstate);
    onTargetChanged(bstate);
}

bool BasicAI::isHitting(const BattleUnit& target) const {
    const AttackModule* module = _parentUnit->_attackModule.get();
    return module && module->getCurTargetID() == target._idkey && module->isAttackingTarget();
}

// ---- the state

void BasicAI::_initAttackState(BattleState& bstate) {
    setAnim(bstate, Anim::Idle);
    _setTarget(bstate, nullptr);
}

void BasicAI::_updateAttack(BattleState& bstate) {
    AttackModule& module = *_parentUnit->_attackModule;
    setAnim(bstate, Anim::Idle);
    Pursuit pursuit = checkTarget(bstate);
    const bool due = _data._refreshFrames <= 0;
    if (!pursuit.engaged && _data._refreshFrames >= 1 && _parentUnit->enemiesDropped(bstate)) {
        _data._forceTargetRefresh = true;
        _data._refreshFrames = kTargetRefreshFrames;
    }
    const bool finishing = module.isFinishingAttack();
    if (due && !finishing) {
        _data._forceTargetRefresh = false;
        _data._refreshFrames = kTargetRefreshFrames;
        if (followFlare(bstate)) return;
        searchTarget(bstate, pursuit);
    }
    if (!pursuit.target) return;

    const bool checkExitRange = module.isAttackingTarget() && myClass().stopInExitRange;
    bool inRange = module.isInRange(bstate, *pursuit.target, checkExitRange, false, true);
    if (!inRange && !finishing && _parentUnit->_seeker) {
        BattleUnit* wall = _parentUnit->_seeker->getNextWallTarget(*bstate._unitFactory);
        inRange = wall && canReach(bstate, *wall);
        _setWallTarget(bstate, inRange ? wall : nullptr, false);
        if (pursuit.lost) _data._moveDelay = Fix64::Zero;
    } else if (!finishing) {
        _setWallTarget(bstate, nullptr, false); // no longer in the way
    }
    moveUnless(bstate, inRange);
    attack(bstate);
}

// Counts down to the next search, except while the unit hits its target.
BasicAI::Pursuit BasicAI::checkTarget(BattleState& bstate) {
    Pursuit pursuit;
    if (_data._targetID >= 1) {
        pursuit.target = bstate._unitFactory->getUnit(_data._targetID);
        if (pursuit.target && !pursuit.target->checkAnyFlag(BattleUnit::Flag_Dead)) {
            pursuit.engaged = isHitting(*pursuit.target) && (_parentUnit->_seeker || canReach(bstate, *pursuit.target));
        } else {
            const bool wasAttacking = _parentUnit->_attackModule->isAttackingTarget();
            _setTarget(bstate, nullptr);
            if (!wasAttacking) {
                _data._refreshFrames = 0;
                pursuit.lost = true;
            }
        }
    }
    if (!pursuit.engaged || _data._forceTargetRefresh) _data._refreshFrames--;
    return pursuit;
}

bool BasicAI::followFlare(BattleState& bstate) {
    if (!myClass().dynamicUnit || _data._flareID >= 1 || _data._escortUnit) return false;
    const BattleUnit* flare = AttackUtil::findClosestFlare(
        bstate, *bstate._unitFactory, _parentUnit->getAttackerFlags(), _parentUnit->_pos, _data._prevFlareID);
    if (!flare) return false;
    _data._flareID = flare->_idkey;
    _setState(bstate, State::FlareAttack);
    return true;
}

void BasicAI::searchTarget(BattleState& bstate, Pursuit& pursuit) {
    const UnitClass& uc = myClass();
    const std::uint32_t side = _parentUnit->getAttackerFlags();
    const bool searchUnitsOnNone = !(uc.catFlags & UnitClass::kCatFlag_Structure) && !BattleUnit::isNeutral(side);
    BattleUnit* found = AttackUtil::findClosestAttackTarget(bstate, *bstate._unitFactory, side, searchZone(bstate),
                                                            uc.prefFlags, uc.exclFlags, uc.visRange, uc.deadRange,
                                                            _parentUnit->_pos, true, true, searchUnitsOnNone, true);
    // Who can't walk doesn't wait for somebody behind a house while he sees others.
    BattleUnit* reached = _parentUnit->_seeker ? nullptr : nearestInReach(bstate);
    if (reached) found = reached;
    if (reached && pursuit.target && !canReach(bstate, *pursuit.target)) _setTarget(bstate, nullptr);
    if (_data._targetID < 1) {
        _setTarget(bstate, found);
        if (pursuit.lost) _data._moveDelay = Fix64::Zero;
        pursuit.target = found;
    } else if (found && !keepsTarget(*pursuit.target, *found, pursuit.engaged)) {
        _setTarget(bstate, found);
        if (pursuit.lost || !pursuit.engaged) _data._moveDelay = Fix64::Zero;
        pursuit.target = found;
    }
}

BattleUnit* BasicAI::nearestInReach(BattleState& bstate) const {
    const UnitClass& uc = myClass();
    const std::uint32_t enemies = BattleUnit::getEnemyFlags(_parentUnit->getAttackerFlags());
    BattleUnit* nearest = nullptr;
    Fix64 best = Fix64::MaxValue;
    const auto consider = [&](BattleUnit& u) {
        const std::uint32_t kind = u._unitClass->catFlags;
        if (!u.checkAnyFlag(enemies) || u.checkAnyFlag(BattleUnit::Flag_NonTargetable)) return;
        if (kind & uc.exclFlags || !(kind & uc.prefFlags)) return;
        const Fix64 distance = FPVec3::DistanceSq2D(u._pos, _parentUnit->_pos);
        if (distance >= best || !canReach(bstate, u)) return;
        nearest = &u;
        best = distance;
    };
    for (BattleUnit* u : bstate._unitFactory->_unitHash->findUnitsUnique(_parentUnit->_pos, uc.atkRange + uc.radius))
        consider(*u);
    for (BattleUnit* s : bstate._unitFactory->getStructures()) consider(*s);
    return nearest;
}

bool BasicAI::keepsTarget(const BattleUnit& old, const BattleUnit& found, bool engaged) const {
    const auto isStructure = [](const BattleUnit& u) {
        return (u._unitClass->catFlags & UnitClass::kCatFlag_Structure) != 0;
    };
    const auto sharesZone = [](const BattleUnit& a, const BattleUnit& b) {
        const auto zonesOf = [](const BattleUnit& u) {
            return std::span(u._pathZones).first(static_cast<std::size_t>(u._numZones));
        };
        return std::ranges::find_first_of(zonesOf(a), zonesOf(b)) != zonesOf(a).end();
    };
    if (isStructure(old) && engaged) return true;
    if (isStructure(old) && isStructure(found) && !sharesZone(old, found)) return true;
    if (myClass().dynamicUnit && !_parentUnit->checkAnyFlag(BattleUnit::Flag_OnRamp) &&
        _parentUnit->_curTerHeight != found._curTerHeight)
        return true;
    const FPVec3& pos = _parentUnit->_pos;
    return FPVec3::DistanceSq2D(pos, found._pos) >= FPVec3::DistanceSq2D(pos, old._pos);
}

} // namespace ZOLBattle
