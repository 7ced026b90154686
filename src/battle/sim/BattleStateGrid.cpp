// What stands on the cells, and how high they lie.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/units/BattleMapDef.h"
#include "battle/units/BattleWaveDef.h"
#include "defs/BattleScenario.h"
#include "defs/UnitClass.h"

#include <algorithm>

namespace ZOLBattle {

namespace {

constexpr std::int32_t kKeptByUnits = 0x1FF80000; // hints, ramps, deploy marks: what a unit leaves alone on its cells
constexpr std::int32_t kBlockerAndRamp = GridNode::kGridFlagMask_BlockedLOSUnwalk | GridNode::kGridFlagMask_Ramp;

std::int32_t blockerLevel(const UnitClass& uc) {
    return (std::min(uc.LOSself, 6) + 1) << GridNode::kBlockerFlagBitShift;
}

// What a unit writes into its cells besides its id.
std::int32_t gridFlagsOf(const BattleUnit& u) {
    const UnitClass& uc = *u._unitClass;
    if (!(uc.catFlags & UnitClass::kCatFlag_Wall)) return uc.LOSself >= 1 ? blockerLevel(uc) : 0;
    if (uc.isDamageGate && uc.dmgGateBlocker) return GridNode::kGridFlag_Unwalkable | blockerLevel(uc);
    std::int32_t flags = blockerLevel(uc);
    if (uc.isGate) flags |= GridNode::kGridFlag_Gate;
    flags |= u.checkFlags(BattleUnit::Flag_Neutral)    ? GridNode::kGridFlag_WallNeutral
             : u.checkFlags(BattleUnit::Flag_Attacker) ? GridNode::kGridFlag_WallAtk
                                                       : GridNode::kGridFlag_WallOp;
    if (u.checkFlags(BattleUnit::Flag_NonTargetable)) flags |= GridNode::kGridFlag_NonTargetWall;
    return flags;
}

} // namespace

// Calls visit(x, y) for the cells under a footprint, row by row, until it gives true; whether it did. The arrays may
// still have the size of the wave before.
template<class Visit>
bool BattleState::anyFootprintCell(const FPVec3& pos, std::int32_t w, std::int32_t h, const Visit& visit) const {
    std::int32_t x0 = static_cast<std::int32_t>(pos.x) - (w >> 1), y0 = static_cast<std::int32_t>(pos.z) - (h >> 1);
    std::int32_t x1 = x0 + w, y1 = y0 + h;
    _clipCoordsInclusive(x0, y0, x1, y1);
    for (std::int32_t y = y0; y < std::min(y1, _squadGrid.sizeY()); ++y) {
        for (std::int32_t x = x0; x < std::min(x1, _squadGrid.sizeX()); ++x) {
            if (visit(x, y)) return true;
        }
    }
    return false;
}

// ---- units on cells

void BattleState::addUnitToGrid(BattleUnit& u, const FPVec3& pos) {
    const UnitClass& uc = *u._unitClass;
    if (!uc.gridBlockable) return;
    _updateSquadGridUnit(pos, uc.footprintW, uc.footprintH, u._initVisRot, u._idkey, u);
    addUnitDeployZone(u, pos);
}

void BattleState::removeUnitFromGrid(BattleUnit& u, const FPVec3& pos) {
    const UnitClass& uc = *u._unitClass;
    if (!uc.gridBlockable) return;
    u._numZones = 0;
    _updateSquadGridUnit(pos, uc.footprintW, uc.footprintH, u._initVisRot, 0, u);
    removeUnitDeployZone(u, pos);
}

void BattleState::_updateSquadGridUnit(const FPVec3& pos, std::int32_t footprintW, std::int32_t footprintH,
                                       std::int32_t visRot, std::int32_t id, BattleUnit& u) {
    if (visRot & 2) std::swap(footprintW, footprintH);
    const std::int32_t value = id == 0 ? 0 : id | gridFlagsOf(u);
    std::uint32_t zones = 0;
    anyFootprintCell(pos, footprintW, footprintH, [&](std::int32_t x, std::int32_t y) {
        std::int32_t& flags = _squadGrid(x, y).flags;
        flags = (flags & kKeptByUnits) | value;
        if (_pathZones(x, y) < BattleMapDef::kMaxPathZones) zones |= 1u << _pathZones(x, y);
        return false;
    });
    if (id < 1) return;

    // The lowest zones, as many as a unit can note.
    if (u._pathZones.empty()) u._pathZones.resize(BattleUnit::kMaxZones);
    u._numZones = 0;
    for (std::uint8_t zone = 0; zone < BattleMapDef::kMaxPathZones && u._numZones < BattleUnit::kMaxZones; ++zone) {
        if (!(zones >> zone & 1)) continue;
        const auto place = static_cast<std::size_t>(u._numZones++);
        if (place >= u._pathZones.size()) u._pathZones.resize(BattleUnit::kMaxZones);
        u._pathZones[place] = zone;
    }
}

void BattleState::_clipCoordsInclusive(std::int32_t& sx, std::int32_t& sy, std::int32_t& ex, std::int32_t& ey) const {
    sx = std::clamp(sx, 0, _gridSizeX);
    sy = std::clamp(sy, 0, _gridSizeY);
    ex = std::clamp(ex, 0, _gridSizeX);
    ey = std::clamp(ey, 0, _gridSizeY);
}

void BattleState::_clipCoordsExclusive(std::int32_t& sx, std::int32_t& sy, std::int32_t& ex, std::int32_t& ey) const {
    sx = std::clamp(sx, 0, _gridSizeX - 1);
    sy = std::clamp(sy, 0, _gridSizeY - 1);
    ex = std::clamp(ex, 0, _gridSizeX - 1);
    ey = std::clamp(ey, 0, _gridSizeY - 1);
}

// ---- who is there

bool BattleState::gridNodeHasUnit(std::int32_t x, std::int32_t y) const {
    return _squadGrid.contains(x, y) && _squadGrid(x, y).flags & GridNode::kGridFlagMask_UnitID;
}

bool BattleState::isGridUnitOccupied(const FPVec3& pos, std::int32_t footprintW, std::int32_t ignoreUnitID) const {
    return anyFootprintCell(pos, footprintW, footprintW, [&](std::int32_t x, std::int32_t y) {
        const std::int32_t flags = _squadGrid(x, y).flags;
        return flags & GridNode::kGridFlagMask_Blocked && (flags & GridNode::kGridFlagMask_UnitID) != ignoreUnitID;
    });
}

bool BattleState::isGridSquadOccupied(const FPVec3& pos, std::int32_t footprintW, std::int32_t footprintH,
                                      std::int32_t ignoreSquadID) const {
    return anyFootprintCell(pos, footprintW, footprintH, [&](std::int32_t x, std::int32_t y) {
        const std::int32_t flags = _squadGrid(x, y).flags;
        if (!(flags & GridNode::kGridFlagMask_Blocked)) return false;
        const BattleUnit* unit = _unitFactory->getUnit(flags & GridNode::kGridFlagMask_UnitID);
        return (unit ? unit->_squadID : -1) != ignoreSquadID;
    });
}

std::int32_t BattleState::findGridUnit(const FPVec2& pos, std::int32_t radiusBlocks) const {
    std::int32_t closest = 0;
    Fix64 best = Fix64::MaxValue;
    const std::int32_t size = 2 * radiusBlocks;
    anyFootprintCell(FPVec3(pos), size, size, [&](std::int32_t x, std::int32_t y) {
        const std::int32_t id = _squadGrid(x, y).flags & GridNode::kGridFlagMask_UnitID;
        if (id == 0) return false;
        const Fix64 distSq = FPVec2::DistanceSq(pos, {Fix64(x) + Fix64::Half, Fix64(y) + Fix64::Half});
        if (distSq < best) {
            best = distSq;
            closest = id;
        }
        return false;
    });
    return closest;
}

// ---- terrain

Fix64 BattleState::heightOf(std::int32_t x, std::int32_t z) const {
    return _terrainHeightDist[std::min<std::size_t>(_terHeight(x, z), GridNode::kMaxTerrainHeight)];
}

Fix64 BattleState::getTerrainHeightWorld(std::int32_t x, std::int32_t z) const {
    return heightOf(std::clamp(x, 0, _gridSizeX - 1), std::clamp(z, 0, _gridSizeY - 1));
}

std::int32_t BattleState::getTerrainRampType(std::int32_t x, std::int32_t z) const {
    const GridNode& cell = _squadGrid(std::clamp(x, 0, _gridSizeX - 1), std::clamp(z, 0, _gridSizeY - 1));
    return GridNode::getRampType(cell.flags & GridNode::kGridFlagMask_Ramp);
}

// A ramp rises evenly from its own level to that of the neighbour in its direction.
Fix64 BattleState::getTerrainHeightWorldInterp(Fix64 fpX, Fix64 fpZ, std::int32_t x, std::int32_t z) const {
    const std::int32_t a = std::clamp(x, 0, _gridSizeX - 1), b = std::clamp(z, 0, _gridSizeY - 1);
    const Fix64 height = heightOf(a, b);
    const auto toward = [&](std::int32_t toX, std::int32_t toZ, Fix64 share) {
        return height + (getTerrainHeightWorld(toX, toZ) - height) * share;
    };
    switch (_squadGrid(a, b).flags & GridNode::kGridFlagMask_Ramp) {
    case GridNode::kGridFlag_RampPosX: return toward(x + 1, b, fpX - Fix64(a));
    case GridNode::kGridFlag_RampNegX: return toward(x - 1, b, Fix64::One - (fpX - Fix64(a)));
    case GridNode::kGridFlag_RampPosY: return toward(a, z + 1, fpZ - Fix64(b));
    case GridNode::kGridFlag_RampNegY: return toward(a, z - 1, Fix64::One - (fpZ - Fix64(b)));
    default: return height;
    }
}

Text BattleState::getVisualMapEnvID() const {
    if (!_curWaveDef) return {};
    if (_curScenario && !_curScenario->visualMap.empty()) {
        const auto& maps = _curScenario->visualMap;
        return maps[std::min(static_cast<std::size_t>(_randVisMapIdx), maps.size() - 1)];
    }
    return _curWaveDef->_mapDef ? _curWaveDef->_mapDef->_mapEnvID : Text();
}

// ---- the editor's brushes

bool BattleState::clearPathZone(std::int32_t pathZone) {
    for (std::uint8_t& cell : _pathZones) {
        if (cell == pathZone) cell = 0;
    }
    return true;
}

bool BattleState::editorUpdateDeployArea(std::int32_t x, std::int32_t y, std::int32_t deployAtkAreaID,
                                         std::int32_t deployOpAreaID, bool set) {
    const std::int32_t areaID = deployAtkAreaID >= 0 ? deployAtkAreaID : deployOpAreaID;
    if (!_squadGrid.contains(x, y) || areaID < 0) return false;
    std::uint8_t& cell = (deployAtkAreaID >= 0 ? _deployAtkAreas : _deployOpAreas)(x, y);
    const std::uint32_t bit = 1u << (areaID & 31);
    cell = static_cast<std::uint8_t>(set ? cell | bit : cell & ~bit);
    return true;
}

bool BattleState::editorTrySetGridFlag(std::int32_t x, std::int32_t y, std::int32_t gridFlag, std::int32_t pathZone,
                                       std::int32_t terHeight, bool ignoreUnit) {
    if (!_squadGrid.contains(x, y)) return false;
    if (terHeight >= 0) {
        _terHeight(x, y) = static_cast<std::uint8_t>(terHeight);
    } else if (pathZone >= 0) {
        _pathZones(x, y) = static_cast<std::uint8_t>(pathZone);
    } else {
        if (!ignoreUnit && gridNodeHasUnit(x, y)) return false;
        std::int32_t& flags = _squadGrid(x, y).flags;
        if (gridFlag & kBlockerAndRamp) flags &= ~kBlockerAndRamp; // a cell is one or the other
        flags |= gridFlag;
    }
    return true;
}

bool BattleState::editorTryClearGridFlag(std::int32_t x, std::int32_t y, std::int32_t gridFlag, std::int32_t pathZone,
                                         std::int32_t terHeight, bool ignoreUnit) {
    if (terHeight >= 0) return editorTrySetGridFlag(x, y, 0, -1, 0, ignoreUnit);
    if (pathZone >= 0) return editorTrySetGridFlag(x, y, 0, 0, -1, ignoreUnit);
    if (!_squadGrid.contains(x, y) || (!ignoreUnit && gridNodeHasUnit(x, y))) return false;
    _squadGrid(x, y).flags &= ~(gridFlag & kBlockerAndRamp ? kBlockerAndRamp : gridFlag);
    return true;
}

} // namespace ZOLBattle
