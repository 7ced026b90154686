#include "battle/sim/BattleUnitFactory.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/UnitHash.h"
#include "battle/units/SeekModule.h"

namespace ZOLBattle {

const std::array<FPVec3, 4> BattleUnitFactory::kDmgDir = {FPVec3::PosZ, FPVec3::NegX, FPVec3::NegZ, FPVec3::PosX};
const std::array<FPVec3, 8> BattleUnitFactory::kVisRotDir = [] {
    constexpr Fix64 r = Fix64::OneOnSqrtTwo;
    return std::array<FPVec3, 8>{FPVec3::PosZ, {-r, {}, r}, FPVec3::NegX, {-r, {}, -r},
                                 FPVec3::NegZ, {r, {}, -r}, FPVec3::PosX, {r, {}, r}};
}();

BattleUnitFactory::BattleUnitFactory() = default;
BattleUnitFactory::~BattleUnitFactory() = default;

void BattleUnitFactory::init(BattleState& bstate) {
    _nextID = 1;
    destroyAllUnits(bstate);
    _unitMap.clear();
    _structures.clear();
    if (!_unitHash) _unitHash = std::make_unique<UnitHash>();
    _unitHash->init(bstate._gridSizeX, bstate._gridSizeY);
    _flares.clear();
    _deathCountModUnits.clear();
    _giveCritUnits.clear();
    _damageGates.clear();
    _mainStructureCountAtk = _mainStructureCountOp = 0;
    _deathActions.clear();
    _dbgReplayUnitTypeIdxMap.clear();
    _dbgReplayUnitsAdded.clear();
    _dbgReplayUnitsRemoved.clear();
}

// ---- new units

FPVec3 BattleUnitFactory::getPlacePos(const UnitClass& c, std::int32_t x, std::int32_t z, std::int32_t visRot) {
    const bool turned = visRot & 2;
    const std::int32_t sizeX = turned ? c.footprintH : c.footprintW;
    const std::int32_t sizeZ = turned ? c.footprintW : c.footprintH;
    const bool point = sizeX == 0 && sizeZ == 0;
    FPVec3 pos(Fix64(x), Fix64::Zero, Fix64(z));
    if (point || sizeX % 2 != 0) pos.x += Fix64::Half;
    if (point || sizeZ % 2 != 0) pos.z += Fix64::Half;
    return pos;
}

// What is two cells wide stands on one of the corners of its cell: on the first around which nothing else stands.
static FPVec3 cornerWithRoom(const BattleState& bstate, const FPVec3& first) {
    for (const auto& [x, z] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        const FPVec3 corner(first.x + Fix64(x), first.y, first.z + Fix64(z));
        const bool inside = corner.x >= Fix64::One && corner.z >= Fix64::One && corner.x < bstate._fpGridSizeX &&
                            corner.z < bstate._fpGridSizeY;
        if (inside && !bstate.isGridUnitOccupied(corner, 2, -1)) return corner;
    }
    return first;
}

FPVec3 BattleUnitFactory::spawnPos(BattleState& bstate, const UnitClass& unitDef, std::int32_t sX, std::int32_t sZ,
                                   std::int32_t visRot, bool randSpawnPos) {
    FPVec3 pos = getPlacePos(unitDef, sX, sZ, visRot);
    if (unitDef.gridBlockable && unitDef.footprintW == 2 && unitDef.footprintH == 2) pos = cornerWithRoom(bstate, pos);
    if (randSpawnPos && unitDef.deployRadius > Fix64::Zero) {
        pos.x += (bstate._random.nextFPFloat() - Fix64::Half) * unitDef.deployRadius;
        pos.z += (bstate._random.nextFPFloat() - Fix64::Half) * unitDef.deployRadius;
    }
    return pos;
}

void BattleUnitFactory::turnNewUnit(BattleState& bstate, BattleUnit& u, std::int32_t visRot, bool randVisRot) {
    if (randVisRot) {
        FPVec3 facing;
        facing.x = bstate._random.nextFPFloat() - Fix64::Half;
        facing.z = bstate._random.nextFPFloat() - Fix64::Half;
        if (facing.Normalize2D() > Fix64::Zero) u._facing = facing;
    } else if (visRot >= 0) {
        u._facing = kVisRotDir.at(static_cast<std::size_t>(visRot));
    }
    const Fix64 jitter = u._unitClass->deployRandVisJitter;
    if (jitter > Fix64::Zero)
        u._facing.rotate2DSlow((bstate._random.nextFPFloat() - Fix64::Half) * jitter * Fix64::Two);
}

void BattleUnitFactory::enlist(std::unique_ptr<BattleUnit> unit) {
    BattleUnit& u = *unit;
    const UnitClass& uc = *u._unitClass;
    _units.push_back(std::move(unit));
    const auto place = static_cast<std::size_t>(u._idkey);
    _unitMap.resize(std::max(_unitMap.size(), place + 1));
    _unitMap[place] = &u;
    if (uc.catFlags & UnitClass::kCatFlag_Structure) {
        _structures.push_back(&u);
        for (BattleUnit* neighbour : _unitHash->findUnitsUnique(u._pos, uc.radius)) {
            if (neighbour->_seeker) neighbour->_seeker->onPushed(); // walkers make room
        }
    }
    if (uc.hasDeathCountStatMod) _deathCountModUnits.push_back(&u);
    if (uc.critAfterSpell) _giveCritUnits.push_back(&u);
}

BattleUnit& BattleUnitFactory::spawnUnit(BattleState& bstate, const std::shared_ptr<const UnitClass>& unitDef,
                                         std::int32_t squadID, std::int32_t cardInstanceID, std::int32_t deployRot,
                                         std::int32_t visRot, std::uint32_t unitFlags, std::int32_t sX, std::int32_t sZ,
                                         bool randSpawnPos, std::string_view name, bool skipDeploy,
                                         Fix64 addDeployDelay, bool randVisRot, const ObjectRef& initParams) {
    const FPVec3 pos = spawnPos(bstate, *unitDef, sX, sZ, visRot, randSpawnPos);
    auto unit = std::make_unique<BattleUnit>();
    BattleUnit& u = *unit;
    // Nobody finds the unit by its id yet, though it is on the field already.
    u.init(bstate, _nextID++, squadID, cardInstanceID, deployRot, visRot, unitFlags, unitDef, pos, initParams);
    turnNewUnit(bstate, u, visRot, randVisRot);
    enlist(std::move(unit));
    if (name.data()) u.setName(name, *this);
    u.setCommand(bstate, AICommand::Types::Deploy, Value::box(AICommand::DeployParams{skipDeploy, addDeployDelay}));
    countMainStructure(u, 1);
    bstate.onUnitCreated(u);
    recordAdded(bstate, u);
    return u;
}

void BattleUnitFactory::countMainStructure(const BattleUnit& u, std::int32_t change) {
    if (!u._unitClass->mainStructure) return;
    if (BattleUnit::isOrigAttacker(u._flags))
        _mainStructureCountAtk += change;
    else if (BattleUnit::isOrigOpponent(u._flags))
        _mainStructureCountOp += change;
}

// ---- frames

void BattleUnitFactory::doFrame(BattleState& bstate) {
    for (const auto& u : _dyingUnits) u->updateDying(bstate);
    // Units that are created on the way take part.
    for (std::size_t i = 0; i < _units.size(); ++i) _units[i]->onAIUpdate(bstate);
    for (std::size_t i = 0; i < _units.size(); ++i) _units[i]->onMovementUpdate(bstate);
    for (std::size_t i = _deathActions.size(); i-- > 0;) {
        if (_deathActions[i].update(bstate))
            _deathActions.erase(_deathActions.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

void BattleUnitFactory::postFrame(BattleState& bstate) {
    for (std::size_t i = _units.size(); i-- > 0;) {
        BattleUnit& u = *_units[i];
        if (u._flags & BattleUnit::Flag_PendingDeath) u._applyPendingDeath(bstate);
        if (u._flags & BattleUnit::Flag_Dying)
            _markUnitDying(bstate, i, false);
        else if (u._flags & BattleUnit::Flag_Dead)
            _markUnitDying(bstate, i, true);
    }
    for (std::size_t i = _dyingUnits.size(); i-- > 0;) {
        if (!(_dyingUnits[i]->_flags & BattleUnit::Flag_Dying)) _destroyDyingUnit(bstate, i);
    }
    if (bstate._events.unitEventFlags & BattleEvents::kUnitEvent_DeathCountChanged) {
        for (BattleUnit* u : _deathCountModUnits) u->onDeathCountChanged(bstate._deathCount, bstate._fpDeathCount);
    }
}

void BattleUnitFactory::_markUnitDying(BattleState& bstate, std::size_t unitListIdx, bool dead) {
    BattleUnit& u = *_units[unitListIdx];
    countMainStructure(u, -1);
    unlink(_deathCountModUnits, u);
    unlink(_giveCritUnits, u);
    _unitMap[static_cast<std::size_t>(u._idkey)] = nullptr;
    u.deinit(bstate, *this, !dead);
    if (dead)
        recordRemoved(bstate, u);
    else
        _dyingUnits.push_back(std::move(_units[unitListIdx]));
    _units.erase(_units.begin() + static_cast<std::ptrdiff_t>(unitListIdx));
}

void BattleUnitFactory::_destroyDyingUnit(BattleState& bstate, std::size_t unitListIdx) {
    BattleUnit& u = *_dyingUnits[unitListIdx];
    u.deinit(bstate, *this, false);
    recordRemoved(bstate, u);
    _dyingUnits.erase(_dyingUnits.begin() + static_cast<std::ptrdiff_t>(unitListIdx));
}

void BattleUnitFactory::destroyAllUnits(BattleState& bstate) {
    for (std::size_t i = _units.size(); i-- > 0;) _markUnitDying(bstate, i, true);
    for (std::size_t i = _dyingUnits.size(); i-- > 0;) _destroyDyingUnit(bstate, i);
}

void BattleUnitFactory::addDeathAction(BattleState& bstate, BattleUnit& parentUnit) {
    const auto& def = parentUnit._unitClass->deathAction;
    if (!def) return;
    DeathAction& action = _deathActions.emplace_back();
    action._deathDef = &*def;
    action._startFrame = bstate._curFrame + def->_delayFrames;
    action._parentUnitID = parentUnit._idkey;
    action._parentAttackerFlags = parentUnit.getAttackerFlags();
    action._parentUnitClass = parentUnit._unitClass;
    action._pos = parentUnit._pos;
    action._visRot = BattleUnit::isAttacker(parentUnit._flags) ? kVisRotType::Z : kVisRotType::NZ;
    action._dmg = parentUnit.calcCurDamage(bstate, def->_attackDmg);
}

// ---- lists

BattleUnit* BattleUnitFactory::getUnitByName(std::string_view n) const { return _unitNameMap[n]; }

bool BattleUnitFactory::addUnitName(std::string_view name, BattleUnit& u) {
    if (!name.data() || _unitNameMap.find(name)) return false;
    _unitNameMap.put(std::string(name), &u);
    return true;
}

void BattleUnitFactory::removeUnitName(std::string_view name, const BattleUnit& u) {
    const BattleUnit* holder = getUnitByName(name);
    if (holder && holder->_idkey == u._idkey) _unitNameMap.delete_(name);
}

void BattleUnitFactory::unlink(UnitList& list, const BattleUnit& u) {
    std::erase_if(list, [&](const BattleUnit* entry) { return entry && entry->_idkey == u._idkey; });
}

BattleUnitFactory::UnitList BattleUnitFactory::getWaveTransferUnits() const {
    UnitList staying;
    for (const auto& u : _units) {
        if (BattleUnit::isOrigAttacker(u->_flags) && (u->_unitClass->catFlags & UnitClass::kCatFlag_Structure))
            staying.push_back(u.get());
    }
    return staying;
}

} // namespace ZOLBattle
