// A unit's life, its place on the battlefield and what it passes on to its modules.
#include "battle/sim/BattleUnit.h"

#include "battle/ai/AIModule.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/units/AttackModule.h"
#include "battle/units/SeekModule.h"
#include "battle/units/UnitModuleType.h"
#include "core/MathUtil.h"

namespace ZOLBattle {

namespace {

// A new module of the kind that the class names for the slot, or null.
template<class Module>
std::unique_ptr<Module> makeModule(const UnitClass& uc, std::size_t slot,
                                   std::unique_ptr<Module> (*UnitModuleType::*make)()) {
    // Null is a normal result: the class may name no type for the slot, or the type may have no
    // maker of this kind. Callers test the pointer before they use it.
    const auto* type = static_cast<const UnitModuleType*>(uc.moduleTypes[slot]);
    return type && type->*make ? (type->*make)() : nullptr;
}

} // namespace

// Both are defined here because the header only declares the module classes, and the unique_ptr
// members need the full types to destroy them.
BattleUnit::BattleUnit() = default;
BattleUnit::~BattleUnit() = default;

// The order counts: class and flags are set before setPos, which reads them to tell flyers from
// ground units and to decide on registration. The modules come last and start from a unit that
// already has its place.
void BattleUnit::init(BattleState& bstate, std::int32_t idkey, std::int32_t squadID, std::int32_t cardInstanceID,
                      std::int32_t deployRot, std::int32_t initVisRot, std::uint32_t unitFlags,
                      std::shared_ptr<const UnitClass> uc, const FPVec3& pos, const ObjectRef& initParams) {
    _unitClass = std::move(uc);
    const UnitClass& unitClass = *_unitClass;
    _createFrame = std::max<std::int64_t>(0, bstate._curFrame);
    _cardInstanceID = cardInstanceID;
    _idkey = idkey;
    _squadID = squadID;
    _initParams = initParams;
    _deployRot = deployRot;
    _initVisRot = initVisRot;
    if (unitClass.footprintW > 0) {
        // Bit 1 of the rotation swaps the sides: a footprint of 3 by 2 has the halves 1.5 and 1
        // for rotation 0, but 1 and 1.5 for rotation 2.
        const bool turned = initVisRot & 2;
        _rotFootprintHalfW = Fix64(turned ? unitClass.footprintH : unitClass.footprintW) * Fix64::Half;
        _rotFootprintHalfH = Fix64(turned ? unitClass.footprintW : unitClass.footprintH) * Fix64::Half;
    }

    // The side bits are repeated six places higher to remember the first side: Flag_Opponent, 2,
    // becomes 2 << 6 = 128, Flag_OrigOpponent. The mask drops the other flags that were shifted
    // along.
    _flags = unitFlags | ((unitFlags << Flag_OrigAttackSideShift) & Flag_OrigAttackSideMask);
    if (unitClass.catFlags & UnitClass::kCatFlag_Air) _flags |= Flag_Flyer;
    _health = _curMaxHealth = unitClass.fpHealth;
    if (unitClass.dmgScrapDrop >= 1) _lastScrapDropHealth = unitClass.fpHealth;
    _shield = _maxShield = unitClass.shield;

    // addToField writes entry 0 for these classes, so it must exist before the call of setPos
    // below.
    if (unitClass.catFlags & UnitClass::kCatFlagMask_UnitHashable) _pathZones.assign(1, 0);
    // The height in `pos` is ignored: it comes from the class when that has a fly height above 0,
    // otherwise from the terrain.
    const Fix64 height = unitClass.flyHeight > Fix64::Zero
                             ? unitClass.flyHeight
                             : bstate.getTerrainHeightWorldInterp(pos.x, pos.z, static_cast<std::int32_t>(pos.x),
                                                                  static_cast<std::int32_t>(pos.z));
    setPos(bstate, {pos.x, height, pos.z});
    _facing = isAttacker(_flags) ? FPVec3::PosZ : FPVec3::NegZ;
    _visData.emplace();
    addModules(bstate);
}

// Each module is stored before its init runs, and the AI comes last, so the seeker and attack
// module are in place by then if the class has them.
void BattleUnit::addModules(BattleState& bstate) {
    _seeker = makeModule(*_unitClass, UnitClass::kModule_Seek, &UnitModuleType::makeSeek);
    if (_seeker) {
        const bool initOutWorld = !bstate._syncPVP && !bstate._asyncPVP && !isAttacker(_flags);
        _seeker->init(*this, initOutWorld);
        _seeker->ejectCollision(bstate);
    }
    _attackModule = makeModule(*_unitClass, UnitClass::kModule_Attack, &UnitModuleType::makeAttack);
    if (_attackModule) _attackModule->init(*this);
    _ai = makeModule(*_unitClass, UnitClass::kModule_AI, &UnitModuleType::makeAI);
    if (_ai) _ai->init(bstate, *this);
}

// With `dying` the unit leaves the grid, hash, structures and names, but keeps its modules and
// visual data, because updateDying still works with them. Without it those are released too.
void BattleUnit::deinit(BattleState& bstate, BattleUnitFactory& unitFactory, bool dying) {
    if (!dying) _visData.reset();
    removeFromGrid(bstate);
    unitFactory._unitHash->removeUnit(*this);
    if (_unitClass->catFlags & UnitClass::kCatFlag_Structure) unitFactory.removeStructure(*this);
    if (!dying) {
        if (_seeker) _seeker->deinit();
        _seeker.reset();
        if (_attackModule) _attackModule->deinit(bstate);
        _attackModule.reset();
        // The seeker and the attack module are already null when the AI is shut down, so its
        // deinit can't count on them.
        if (_ai) _ai->deinit(bstate);
        _ai.reset();
    }
    if (!_name.isNull()) unitFactory.removeUnitName(_name, *this);
    _removeStunEffect(bstate);
    _removeShieldEffect(bstate);
    _deinitAutoAttacks(bstate);
}

// Needs _visData, which deinit clears for a unit that is gone. The stat multipliers are combined
// last, so the AI and the auto attacks still work with the values from before this update.
void BattleUnit::onAIUpdate(BattleState& bstate) {
    _visData->preUpdate();
    if (_ai) _ai->update(bstate);
    _updateAutoAttacks(bstate);
    if (_shieldEffectID > 0) _updateShieldEffect(bstate);
    _updateStatMults(bstate);
}

void BattleUnit::onMovementUpdate(BattleState& bstate) {
    if (!_seeker) return;
    // This must be a copy, as the seeker moves the unit. The difference covers only the seeker's
    // own step: from x 4 to 4.25 it is 0.25, and a setPos at another time doesn't show in it.
    const FPVec3 before = _pos;
    _seeker->update(bstate);
    _deltaPos = _pos;
    _deltaPos.Sub(before);
}

void BattleUnit::updateDying(BattleState& bstate) {
    _visData->preUpdate();
    if (_ai) _ai->updateDying(bstate);
}

void BattleUnit::setName(std::string_view n, BattleUnitFactory& unitFactory) {
    // The name is kept only if the factory took it, so deinit asks to remove only a name that this
    // unit registered.
    if (unitFactory.addUnitName(n, *this)) _name = n;
}

// ---- place

void BattleUnit::setPos(BattleState& bstate, const FPVec3& p) {
    // This comes before _pos changes, because the removal uses the old position to find what to
    // clear.
    removeFromGrid(bstate);
    const auto cx = static_cast<std::int32_t>(p.x);
    const auto cz = static_cast<std::int32_t>(p.z);
    // The clamped cell serves the grid lookups only; _pos may lie outside. On a grid 40 wide, x
    // 42.5 gives cx 42 but gx 39.
    const std::int32_t gx = MathUtil::Clamp(cx, 0, bstate._gridSizeX - 1);
    const std::int32_t gz = MathUtil::Clamp(cz, 0, bstate._gridSizeY - 1);

    if (_flags & Flag_Flyer) {
        _pos = p;
        _baseHeight = p.y;
    } else {
        // Compared before _pos is overwritten. Off the ramps the height is looked up per cell, so
        // a move from x 3.2 to 3.9 within one cell keeps it; on a ramp it is interpolated at each
        // call.
        const bool newCell = cx != static_cast<std::int32_t>(_pos.x) || cz != static_cast<std::int32_t>(_pos.z);
        _pos.x = p.x;
        _pos.z = p.z;
        if (bstate._squadGrid(gx, gz).flags & GridNode::kGridFlagMask_Ramp) {
            _baseHeight = bstate.getTerrainHeightWorldInterp(p.x, p.z, cx, cz);
            _curTerHeight = bstate._terHeight(gx, gz);
            _flags |= Flag_OnRamp;
        } else {
            // A unit that is new in cell (0, 0) keeps height 0.
            if (newCell) {
                _baseHeight = bstate.getTerrainHeightWorld(cx, cz);
                _curTerHeight = bstate._terHeight(gx, gz);
            }
            _flags &= ~Flag_OnRamp;
        }
        // The ground height stays apart from the jump, so _baseHeight doesn't rise with it. During
        // init there is no seeker yet.
        _pos.y = _seeker ? _baseHeight + _seeker->getJumpHeight() : _baseHeight;
    }
    // Units that are pending or dead were taken off the grid above and are not put back. Their
    // path zone also keeps its last value.
    if (!(_flags & (Flag_PendingDeploy | Flag_Dead))) addToField(bstate, gx, gz);
}

// Structures and walls are on the grid; all others are found by the hash.
void BattleUnit::addToField(BattleState& bstate, std::int32_t gx, std::int32_t gz) {
    if (_unitClass->gridBlockable) {
        bstate.addUnitToGrid(*this, _pos);
        _addedToGrid = true;
        return;
    }
    // There is no return here, since a unit with deploy zones can be in the hash as well. The flag
    // is shared with the blocking cells; removeFromGrid tells the two apart by the class.
    if (!_unitClass->deployZones.empty()) {
        bstate.addUnitDeployZone(*this, _pos);
        _addedToGrid = true;
    }
    if (_unitClass->catFlags & UnitClass::kCatFlagMask_UnitHashable) {
        bstate._unitFactory->_unitHash->updateUnit(*this);
        // The zone is stored for calcPathZone and must fit in 8 bits.
        _pathZones[0] = static_cast<std::uint8_t>(bstate.getPathZone(gx, gz));
        _numZones = 1;
    }
}

void BattleUnit::removeFromGrid(BattleState& bstate) {
    // Callers needn't know whether the unit is registered. The hash is left alone, so deinit
    // removes the unit there itself.
    if (!_addedToGrid) return;
    if (_unitClass->gridBlockable)
        bstate.removeUnitFromGrid(*this, _pos);
    else
        bstate.removeUnitDeployZone(*this, _pos);
    _addedToGrid = false;
}

bool BattleUnit::isScored() const {
    return (_unitClass->catFlags & UnitClass::kCatFlag_Structure) && _cardInstanceID < 0;
}

void BattleUnit::setNonTargetable(BattleState& bstate, bool set) {
    _flags = set ? _flags | Flag_NonTargetable : _flags & ~Flag_NonTargetable;
    if (!_unitClass->gridBlockable) return;
    removeFromGrid(bstate); // the cells' marks follow the flag
    bstate.addUnitToGrid(*this, _pos);
    _addedToGrid = true;
}

void BattleUnit::setPendingDeploy(BattleState& bstate, bool set) {
    _flags = set ? _flags | Flag_PendingDeploy : _flags & ~Flag_PendingDeploy;
    // A copy is passed because setPos takes a reference and writes _pos while it still reads its
    // parameter.
    setPos(bstate, FPVec3(_pos)); // the grid follows the flag; the hash keeps the unit
}

bool BattleUnit::enemiesDropped(const BattleState& bstate) const {
    constexpr std::int32_t kAttackers = BattleEvents::kUnitEvent_AttackUnitsDropped;
    constexpr std::int32_t kOpponents = BattleEvents::kUnitEvent_OpUnitsDropped;
    // Each side looks for drops of the other; a unit that is neither attacker nor opponent reacts
    // to both.
    const std::int32_t events = isAttacker(_flags)   ? kOpponents
                                : isOpponent(_flags) ? kAttackers
                                                     : kAttackers | kOpponents;
    return bstate._events.unitEventFlags & events;
}

void BattleUnit::faceTarget(const BattleUnit& target) {
    FPVec3 direction = target._pos;
    direction.Sub(_pos);
    // Two units at the same point give no direction, and the old facing stays. The height
    // difference is part of the direction, so a higher target tilts the facing upwards.
    if (direction.Normalize() > Fix64::Zero) _facing = direction;
}

std::int32_t BattleUnit::calcPathZone(const BattleState& bstate) const {
    // The stored zone dates from the last addToField. Units that never got one, such as those that
    // block the grid, are looked up by position at each call.
    if (_numZones > 0) return _pathZones[0];
    return bstate.getPathZone(static_cast<std::int32_t>(_pos.x), static_cast<std::int32_t>(_pos.z));
}

// ---- modules

bool BattleUnit::setCommand(BattleState& bstate, AICommand::Types cmd, const Value& cmdData) {
    return _ai && _ai->setCommand(bstate, cmd, cmdData);
}

Value BattleUnit::queryUnit(Query queryType, const Value& queryData) {
    // Only EscortComplete reaches the AI; other queries, and units without an AI, get a null
    // value.
    return _ai && queryType == Query::EscortComplete ? _ai->query(queryType, queryData) : Value();
}

void BattleUnit::resetCharge(BattleState& bstate) {
    if (_ai) _ai->resetCharge(bstate);
}

Fix64 BattleUnit::getAmmoRecharge(std::int32_t& ammo) const {
    // The attack module answers alone when there is one; the AI is asked only without it.
    if (_attackModule) return _attackModule->getAmmoRecharge(ammo);
    if (_ai) return _ai->getAmmoRecharge(ammo);
    ammo = -1;
    return Fix64::NegOne;
}

Fix64 BattleUnit::dbgCalcCurAtkDelay(Fix64& maxDelay) const {
    if (_attackModule) return _attackModule->dbgCalcCurAtkDelay(maxDelay);
    // The assignment is also the result, so both the delay and its maximum are zero.
    return maxDelay = Fix64::Zero;
}

std::int32_t BattleUnit::debugGetPatrolSetID() const { return _ai ? _ai->debugGetPatrolSetID() : -1; }

std::int32_t BattleUnit::debugGetDmgDir() const { return _ai ? _ai->debugGetDamageDir() : 0; }

BattleUnit::DeathCause BattleUnit::getDeathCauseID(std::string_view c) {
    // The match is exact, and the remaining causes have no text here: "defeat" gives Default, not
    // Defeat.
    if (c == "escortrescued") return DeathCause::EscortRescued;
    if (c == "outofammo") return DeathCause::OutOfAmmo;
    return DeathCause::Default;
}

} // namespace ZOLBattle
