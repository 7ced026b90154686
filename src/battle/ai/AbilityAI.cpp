#include "battle/ai/AbilityAI.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/ParticleState.h"
#include "battle/sim/UIState.h"
#include "battle/sim/UnitHash.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/ProjectileFactory.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/BattleTiming.h"

namespace ZOLBattle {

// ---- life

void AbilityAI::init(BattleState& bstate, BattleUnit& parent) {
    _parentUnit = &parent;
    _abilityType = myClass().abilityType;
    _hasSalvo = myClass().salvo > 0;
    if (const ObjectRef& params = parent._initParams) {
        _reactivateParentID = params->getInteger("parentReactivateID", 0);
        if (Convert::toBool(params->get("projSpell"))) { // what a projectile carried
            _abilityType = UnitClass::kAbilityType_Spell;
            _hasSalvo = false;
            parent._visData->_noModel = true;
        }
    }
    if (_abilityType == UnitClass::kAbilityType_None || _abilityType == UnitClass::kAbilityType_Flare) return;

    _targetPos = parent._pos;
    const bool placed = _setupReactivation(bstate);
    const bool flies =
        _abilityType == UnitClass::kAbilityType_Projectile || _abilityType == UnitClass::kAbilityType_ProjSpell;
    if (placed || !flies) return;
    const BattleDefs& defs = *bstate._dataSet->battleDefs;
    const Fix64 z = BattleUnit::isAttacker(parent._flags) ? -defs.projLaunchAtkY
                                                          : bstate._fpGridSizeY + defs.projLaunchOpY - Fix64::One;
    parent.setPos(bstate, {bstate._fpGridSizeX * Fix64::Half, Fix64::Zero, z});
}

// An ability of another unit's card starts from that unit, or points away from it. Whether the unit has been placed.
bool AbilityAI::_setupReactivation(BattleState& bstate) {
    const BattleUnit* parent = _reactivateParentID > 0 ? bstate._unitFactory->getUnit(_reactivateParentID) : nullptr;
    if (!parent) return false;
    const std::int32_t aoeType = myClass().mainAttack().aoeType;
    if (aoeType == UnitClass::kAOEType_Capsule || aoeType == UnitClass::kAOEType_Line) {
        FPVec3 away = _targetPos;
        away.Sub2D(parent->_pos);
        away.Normalize2D();
        _targetPos.Add(away); // the height doubles: peers compute it so
    } else {
        _parentUnit->setPos(bstate, {parent->_pos.x, parent->_pos.y + Fix64::One, parent->_pos.z});
    }
    return true;
}

void AbilityAI::deinit(BattleState& bstate) {
    if (_effectID > 0) bstate._particleState->removeElem(_effectID);
    _effectID = 0;
    _unlinkFlare(bstate);
}

void AbilityAI::die(BattleState& bstate) { _parentUnit->_setDead(bstate, 0, BattleUnit::DeathCause::Self); }

std::unique_ptr<AIModule> AbilityAI::clone(BattleUnit& parent) const {
    auto copy = std::make_unique<AbilityAI>(*this);
    copy->_parentUnit = &parent;
    return copy;
}

const UnitClass& AbilityAI::myClass() const { return *_parentUnit->_unitClass; }

// ---- states

void AbilityAI::deploy(BattleState& bstate, const AICommand::DeployParams& params) {
    _unlinkFlare(bstate); // it may have begun already
    DeployedAI::deploy(bstate, params);
}

void AbilityAI::update(BattleState& bstate) {
    if (!updateDeploy(bstate) && _state == State::Attack) _updateAttack(bstate);
}

void AbilityAI::onDeployEnd(BattleState& bstate) {
    _state = State::Attack;
    switch (_abilityType) {
    case UnitClass::kAbilityType_Projectile:
    case UnitClass::kAbilityType_ProjSpell:
        _attackDelay = _salvoDelay = myClass().initAttackDelay;
        _salvoCount = myClass().salvo;
        break;
    case UnitClass::kAbilityType_Flare: _initAttackFlare(bstate); break;
    case UnitClass::kAbilityType_Spell:
    case UnitClass::kAbilityType_Shield:
        _initSpellAttackTimers();
        _initSpellEffect(bstate);
        break;
    default: break;
    }
}

void AbilityAI::_updateAttack(BattleState& bstate) {
    switch (_abilityType) {
    case UnitClass::kAbilityType_Projectile:
    case UnitClass::kAbilityType_ProjSpell: _updateAttackProjectile(bstate); break;
    case UnitClass::kAbilityType_Flare: _updateAttackFlare(bstate); break;
    case UnitClass::kAbilityType_Spell:
    case UnitClass::kAbilityType_Shield: _updateAttackSpell(bstate); break;
    default: break;
    }
}

// Only abilities of another unit's card gain from standing higher.
AttackUtil::Hit AbilityAI::checksElevation(AttackUtil::Hit hit) const {
    hit.checkElevBonus = _reactivateParentID > 0;
    return hit;
}

// ---- projectiles

static bool countDown(Fix64& timer) {
    timer -= BattleTiming::kFrameTime;
    return timer <= Fix64::Zero;
}

void AbilityAI::_updateAttackProjectile(BattleState& bstate) {
    const UnitClass& uc = myClass();
    BattleUnit& unit = *_parentUnit;
    const bool due = countDown(_attackDelay);
    bool isLast = true;
    if (_hasSalvo) {
        if (!countDown(_salvoDelay)) return;
        _salvoDelay = uc.salvoDelay;
        isLast = --_salvoCount < 1;
    } else if (!due) {
        return;
    }
    if (uc.projParams) {
        bool isCrit = false;
        const Fix64 dmg = unit.calcCurDamage(bstate, uc.mainAttack().fpAttack, true, isCrit);
        bstate._projFactory->addProjectile(bstate, bstate._curFrame, unit._pos, _targetPos, dmg, unit._unitClass,
                                           unit.getAttackerFlags(), unit._idkey, 0, true, uc.hasContextAttack,
                                           _reactivateParentID > 0, _abilityType != UnitClass::kAbilityType_ProjSpell);
    }
    _updateGiveCrit(bstate);
    if (isLast) die(bstate);
}

// ---- flares

// Marks the structure on which it was placed.
void AbilityAI::_initAttackFlare(BattleState& bstate) {
    if (_linkedFlare) return;
    BattleUnit& unit = *_parentUnit;
    _linkedFlare = true;
    bstate._unitFactory->_linkFlareUnit(unit);
    const auto x = static_cast<std::int32_t>(unit._pos.x), z = static_cast<std::int32_t>(unit._pos.z);
    if (!bstate._squadGrid.contains(x, z)) return;
    const BattleUnit* marked =
        bstate._unitFactory->getUnit(bstate._squadGrid(x, z).flags & GridNode::kGridFlagMask_UnitID);
    if (!marked) return;
    _targetID = marked->_idkey;
    FPVec3 offset = marked->_pos;
    offset.Sub(unit._pos);
    offset.y += Fix64::Three;
    bstate._uiState->_addUIElem(UIElem::Type::Default, 0, "FlareTarget", {}, {}, {}, {}, unit._idkey, offset,
                                Fix64::Half, bstate._curFrame, ParticleElem::kMaxFrame);
}

void AbilityAI::_updateAttackFlare(BattleState& bstate) {
    const EffectRef& effect = myClass().mainAttack().effectFire;
    if (effect && _effectID < 1)
        _effectID = bstate.addParticleElem(effect, *_parentUnit, ParticleElem::kFlag_ManualLifetime);
    if (_targetID > 0) {
        const BattleUnit* marked = bstate._unitFactory->getUnit(_targetID);
        if (!marked || marked->checkAnyFlag(BattleUnit::Flag_Dead)) {
            _targetID = 0;
            die(bstate);
            return;
        }
    }
    if (myClass().hpDecay > Fix64::Zero) _parentUnit->updateHPDecay(bstate);
}

void AbilityAI::_unlinkFlare(BattleState& bstate) {
    if (!_linkedFlare) return;
    bstate._unitFactory->_unlinkFlareUnit(*_parentUnit);
    _linkedFlare = false;
    _targetID = 0;
}

// ---- spells and shields

void AbilityAI::_initSpellAttackTimers() {
    const bool cameByProjectile = myClass().abilityType == UnitClass::kAbilityType_ProjSpell; // acts at once
    _attackDelay = _salvoDelay = cameByProjectile ? Fix64::Zero : myClass().initAttackDelay;
    _salvoCount = cameByProjectile ? 0 : myClass().salvo;
}

// Whether to act in this frame.
bool AbilityAI::_updateSpellAttackTimers() {
    constexpr Fix64 kShortest = Fix64::Half * Fix64::Half;
    const UnitClass& uc = myClass();
    const bool due = countDown(_attackDelay);
    if (due) _attackDelay = Fix64::Max(kShortest, uc.mainAttackSpd);
    if (!_hasSalvo) return due;
    _salvoDelay -= BattleTiming::kFrameTime;
    if (due) {
        _salvoDelay = Fix64::Zero;
        _salvoCount = uc.salvo;
    }
    if (_salvoCount <= 0 || _salvoDelay > Fix64::Zero) return false;
    _salvoCount--;
    _salvoDelay = uc.salvoDelay;
    return true;
}

void AbilityAI::_initSpellEffect(BattleState& bstate) {
    const AttackDef& attack = myClass().mainAttack();
    if (!attack.effectFire || _effectID >= 1) return;
    _effectID = bstate.addParticleElem(attack.effectFire, _targetPos, ParticleElem::kFlag_ManualLifetime);
    ParticleElem* elem = bstate._particleState->getElem(_effectID);
    if (!elem || attack.effectFire->baseSize <= Fix64::Zero) return;
    elem->_flags |= ParticleElem::kFlag_HasStartSize;
    elem->_startSize = attack.effectFire->baseSize *
                       (myClass().hasContextAttack ? myClass().contextAtkDefs.front().radius : attack.aoeRadius);
}

void AbilityAI::_endSpellEffect(BattleState& bstate) {
    ParticleElem* elem = _effectID >= 1 ? bstate._particleState->getElem(_effectID) : nullptr;
    if (elem) {
        elem->_dirty = true;
        elem->_endFrame = bstate._curFrame + BattleTiming::timeToFrames(elem->_def->lifetime);
    }
    _effectID = 0;
}

void AbilityAI::_updateAttackSpell(BattleState& bstate) {
    if (_updateSpellAttackTimers()) {
        const std::uint32_t side = _parentUnit->getAttackerFlags();
        const std::uint32_t enemyFlags = myClass().friendly ? side : BattleUnit::getEnemyFlags(side);
        doContextAttack(bstate, enemyFlags);
        if (_abilityType == UnitClass::kAbilityType_Shield)
            doShieldAbility(bstate, enemyFlags);
        else
            doSpellAttack(bstate, enemyFlags);
        doSpawnAbility(bstate);
        if (myClass().hpDecay == Fix64::Zero) {
            _endSpellEffect(bstate);
            die(bstate);
            return;
        }
    }
    _parentUnit->updateHPDecay(bstate);
}

void AbilityAI::doContextAttack(BattleState& bstate, std::uint32_t enemyFlags) {
    const UnitClass& uc = myClass();
    if (!uc.hasContextAttack || _contextAttackDone) return;
    std::unique_ptr<KnockBack> knockBack;
    if (const auto& def = uc.mainAttack().knockBack)
        knockBack = bstate.createKnockBackCheckCharge(uc.contextAtkDefs.front().damage, _parentUnit->_pos, uc, *def);
    AttackUtil::Hit hit = checksElevation(AttackUtil::hitOf(*_parentUnit));
    hit.knockBack = knockBack.get();
    AttackUtil::doContextAttack(bstate, hit, enemyFlags, _targetPos);
    _updateGiveCrit(bstate);
    bstate.freeKnockBackParam(std::move(knockBack));
    _contextAttackDone = true;
}

void AbilityAI::doSpellAttack(BattleState& bstate, std::uint32_t enemyFlags) {
    const UnitClass& uc = myClass();
    const AttackDef& attack = uc.mainAttack();
    BattleUnit& unit = *_parentUnit;
    AttackUtil::Hit hit = checksElevation(AttackUtil::mainHitOf(bstate, unit));
    std::unique_ptr<KnockBack> knockBack;
    if (attack.knockBack) knockBack = bstate.createKnockBackCheckCharge(hit.dmg, _targetPos, uc, *attack.knockBack);
    hit.knockBack = knockBack.get();
    switch (attack.aoeType) {
    case UnitClass::kAOEType_AOE: AttackUtil::doAOE(bstate, hit, enemyFlags, _targetPos, attack.aoeRadius); break;
    case UnitClass::kAOEType_Capsule:
    case UnitClass::kAOEType_Line:
        AttackUtil::doCapsuleAOE(bstate, hit, enemyFlags, attack.aoeType == UnitClass::kAOEType_Capsule,
                                 AttackUtil::calcCapsuleParams(unit, uc, AttackDef::kAtkIdx_Main, &_targetPos));
        break;
    case UnitClass::kAOEType_Cone:
        if (attack.aoeCone) AttackUtil::doConeAOE(bstate, hit, enemyFlags, _targetPos, unit._facing, *attack.aoeCone);
        break;
    default: break;
    }
    _updateGiveCrit(bstate);
    bstate.freeKnockBackParam(std::move(knockBack));
}

void AbilityAI::doShieldAbility(BattleState& bstate, std::uint32_t enemyFlags) const {
    constexpr std::int32_t kMostTargets = 1000;
    const UnitClass& uc = myClass();
    const AttackDef& attack = uc.mainAttack();
    if (attack.aoeType != UnitClass::kAOEType_AOE) return;
    std::vector<std::int32_t> nobody;
    for (BattleUnit* u :
         AttackUtil::findContextTargets(bstate, uc, _targetPos, UnitClass::kContextSort_None, attack.aoeRadius,
                                        kMostTargets, enemyFlags, uc.prefFlags, uc.exclFlags, nobody))
        u->addTempShield(attack.fpAttack, bstate);
}

void AbilityAI::doSpawnAbility(BattleState& bstate) {
    if (_spawned) return;
    _spawned = true;
    const AttackDef& attack = myClass().mainAttack();
    if (attack.aoeSpawnCnt > 0)
        spawnUnits(bstate, *_parentUnit, attack.aoeSpawn, _parentUnit->_pos, attack.aoeRadius, attack.aoeSpawnCnt);
}

// The cells within the radius, row by row, as places in a square of `size` cells a side. Never none.
static std::vector<std::int32_t> cellsOfCircle(Fix64 radius, std::int32_t size) {
    const Fix64 start = Fix64::Half - radius;
    std::vector<std::int32_t> cells;
    for (std::int32_t i = 0; i < size; ++i) {
        for (std::int32_t j = 0; j < size; ++j) {
            if (Fix64::Sq(start + Fix64(i)) + Fix64::Sq(start + Fix64(j)) <= Fix64::Sq(radius))
                cells.push_back(i * size + j);
        }
    }
    if (cells.empty()) cells.push_back(0);
    return cells;
}

// Spreads them evenly over the circle; the two sides fill it in opposite directions.
bool AbilityAI::spawnUnits(BattleState& bstate, const BattleUnit& parentUnit, std::string_view unitTypeID,
                           const FPVec3& center, Fix64 radius, std::int32_t count) {
    const auto id = UnitClassIdentifier::buildFromLegacyId(unitTypeID);
    const std::uint32_t side = parentUnit.getAttackerFlags();
    const auto uc = bstate.getRBandModUnitDef_DontCallOutsideSim(id, side, false);
    if (!uc) {
        Log::Error("invalid unit type for ability spawn: " + id.ToString());
        return false;
    }
    const std::int32_t size = std::max(1, static_cast<std::int32_t>(Fix64::Ceiling(Fix64::Two * radius)));
    const std::vector<std::int32_t> cells = cellsOfCircle(radius, size);
    const Fix64 start = Fix64::Half - radius;
    const bool isAttacker = BattleUnit::isAttacker(side);
    const auto mirrored = [&](std::int32_t place) { return Fix64(isAttacker ? place : size - 1 - place); };
    const Fix64 step =
        Fix64(static_cast<std::int32_t>(cells.size())) / Fix64::Max(Fix64::One, Fix64(count - 1) + Fix64(0.1f));
    std::size_t cell = 0;
    Fix64 sum;
    for (std::int32_t i = 0; i < count; ++i) {
        const FPVec3 pos(Fix64(static_cast<std::int32_t>(center.x)) + start + mirrored(cells[cell] % size), center.y,
                         Fix64(static_cast<std::int32_t>(center.z)) + start + mirrored(cells[cell] / size));
        bstate.createUnits(-1, -1, side, pos,
                           isAttacker ? BattleUnitFactory::kDeployRotType::Z : BattleUnitFactory::kDeployRotType::NZ,
                           isAttacker ? BattleUnitFactory::kVisRotType::Z : BattleUnitFactory::kVisRotType::NZ, uc, 1,
                           {}, true, {});
        sum += step;
        const auto whole = static_cast<std::int32_t>(sum);
        cell = (cell + static_cast<std::size_t>(whole)) % cells.size();
        sum -= Fix64(whole);
    }
    return true;
}

// Around each unit that profits from abilities, the next hits are critical. Whole blocks of the hash count.
void AbilityAI::_updateGiveCrit(BattleState& bstate) {
    if (_critGiven) return;
    _critGiven = true;
    const std::uint32_t side = _parentUnit->getAttackerFlags();
    for (const BattleUnit* giver : bstate._unitFactory->getGiveCritUnits()) {
        if (giver->getAttackerFlags() != side) continue;
        const UnitClass& uc = *giver->_unitClass;
        for (BattleUnit* u : bstate._unitFactory->_unitHash->findUnitsUnique(giver->_pos, uc.critAfterSpellRange)) {
            if (u->getAttackerFlags() == side) u->setNextCrit(uc.critAfterSpellMult);
        }
    }
}

void AbilityAI::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const AbilityAI* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.value(verify.v ? verify.v->_parentUnit->_idkey : 0);
    verify.fields<&AbilityAI::_abilityType, &AbilityAI::_targetPos, &AbilityAI::_targetID, &AbilityAI::_uiElemID,
                  &AbilityAI::_state, &AbilityAI::_timer, &AbilityAI::_timer2, &AbilityAI::_linkedFlare,
                  &AbilityAI::_critGiven, &AbilityAI::_contextAttackDone, &AbilityAI::_spawned, &AbilityAI::_effectID,
                  &AbilityAI::_attackDelay, &AbilityAI::_hasSalvo, &AbilityAI::_salvoDelay, &AbilityAI::_salvoCount>();
}

} // namespace ZOLBattle
