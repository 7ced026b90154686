// Where each side may deploy, and the cells that units avoid because a gate damages them.
#include "battle/ai/GateAI.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "defs/BattleScenario.h"
#include "defs/UnitClass.h"

#include <algorithm>

namespace ZOLBattle {

static constexpr std::uint32_t kSides = BattleUnit::Flag_AttackSideMask;

// ---- questions

bool BattleState::canDeploy(std::int32_t x, std::int32_t y, bool isAttacker) const {
    std::int32_t clippedX = 0, clippedY = 0;
    bool clipped = false;
    return canDeploy(x, y, isAttacker, false, clippedX, clippedY, clipped);
}

// The nearest cell is looked for toward the side's own end of the field only.
bool BattleState::canDeploy(std::int32_t x, std::int32_t y, bool isAttacker, bool autoExtend, std::int32_t& clippedX,
                            std::int32_t& clippedY, bool& clipped) const {
    const std::int32_t mask =
        GridNode::kGridFlagMask_Blocked | (isAttacker ? GridNode::kGridFlag_DeployOp : GridNode::kGridFlag_DeployAtk);
    if (!_squadGrid.contains(x, y)) {
        if (!autoExtend || _squadGrid.empty()) return false;
        clipped = true;
    }
    clippedX = x = std::clamp(x, 0, _gridSizeX - 1);
    clippedY = y = std::clamp(y, 0, _gridSizeY - 1);
    if (!(_squadGrid(x, y).flags & mask)) return true;
    if (!autoExtend) return false;

    Fix64 best = Fix64::MaxValue;
    const std::int32_t step = isAttacker ? -1 : 1;
    for (std::int32_t column = 0; column < _gridSizeX; ++column) {
        std::int32_t row = y;
        while (row >= 0 && row < _gridSizeY && _squadGrid(column, row).flags & mask) row += step;
        if (row < 0 || row >= _gridSizeY) continue;
        const Fix64 distSq = FPVec2::DistanceSq({Fix64(column), Fix64(row)}, {Fix64(x), Fix64(y)});
        if (distSq >= best) continue;
        best = distSq;
        clippedX = column;
        clippedY = row;
        clipped = true;
    }
    return best != Fix64::MaxValue;
}

// ---- the territory around units

void BattleState::addUnitDeployZone(const BattleUnit& u, const FPVec3& pos) {
    _updateDeployZone(false, u._idkey, u._deployRot, pos, u._flags & kSides, *u._unitClass, true);
}

void BattleState::removeUnitDeployZone(const BattleUnit& u, const FPVec3& pos) {
    _updateDeployZone(true, u._idkey, u._deployRot, pos, u._flags & kSides, *u._unitClass, true);
}

void BattleState::_updateDeployZone(bool clear, std::int32_t unitID, std::int32_t deployRot, const FPVec3& pos,
                                    std::uint32_t attackerFlags, const UnitClass& uc, bool refreshNeighbors) {
    if (uc.deployZones.empty() || _disableDeployZoneUpdate || attackerFlags & BattleUnit::Flag_Neutral) return;
    if (_curScenario && _curScenario->disableUnitDeployZones) return;
    const bool attacker = attackerFlags & BattleUnit::Flag_Attacker;
    (attacker ? _deployZoneAtkDirtyFrame : _deployZoneOpDirtyFrame) = _curFrame + 1;
    const std::int32_t flag = attacker ? GridNode::kGridFlag_DeployAtk : GridNode::kGridFlag_DeployOp;
    const Grid<std::uint8_t>& areas = attacker ? _deployAtkAreas : _deployOpAreas;

    const UnitDeployZone& zone = uc.deployZones.at(static_cast<std::size_t>(deployRot));
    const std::int32_t left = static_cast<std::int32_t>(pos.x) - zone.deployZoneOffX;
    const std::int32_t bottom = static_cast<std::int32_t>(pos.z) - zone.deployZoneOffZ;
    std::int32_t x0 = left, y0 = bottom, x1 = left + zone.deployZoneW, y1 = bottom + zone.deployZoneH;
    _clipCoordsInclusive(x0, y0, x1, y1);
    for (std::int32_t y = y0; y < y1; ++y) {
        for (std::int32_t x = x0; x < x1; ++x) {
            if (!_squadGrid.contains(x, y)) continue; // when the wave changes, the grid still has its old size
            std::int32_t& flags = _squadGrid(x, y).flags;
            if (clear)
                flags = areas(x, y) != 0 ? flags | flag : flags & ~flag;
            else if (zone.deployZone.getBit((y - bottom) * zone.deployZoneW + x - left))
                flags |= flag;
        }
    }
    if (clear && refreshNeighbors) applyUnitDeployZones(attacker, unitID);
}

// Of all units of a side but one.
void BattleState::applyUnitDeployZones(bool attacker, std::int32_t exceptID) {
    for (const auto& unit : _unitFactory->getUnits()) {
        if (unit->_idkey == exceptID || unit->checkFlags(BattleUnit::Flag_Attacker) != attacker) continue;
        _updateDeployZone(false, unit->_idkey, unit->_deployRot, unit->_pos, unit->_flags & kSides, *unit->_unitClass,
                          false);
    }
}

// ---- the map's own areas

void BattleState::clearDeployArea(bool atkArea, std::int32_t areaID) {
    if (areaID < 0) return;
    (atkArea ? _deployZoneAtkDirtyFrame : _deployZoneOpDirtyFrame) = _curFrame + 1;
    const std::int32_t flag = atkArea ? GridNode::kGridFlag_DeployAtk : GridNode::kGridFlag_DeployOp;
    Grid<std::uint8_t>& areas = atkArea ? _deployAtkAreas : _deployOpAreas;
    const std::uint32_t bit = 1u << (areaID & 31);
    bool changed = false;
    for (std::int32_t y = 0; y < _gridSizeY; ++y) {
        for (std::int32_t x = 0; x < _gridSizeX; ++x) {
            std::uint8_t& cell = areas(x, y);
            if (!(cell & bit)) continue;
            cell = static_cast<std::uint8_t>(cell & ~bit);
            if (cell != 0) continue;
            _squadGrid(x, y).flags &= ~flag;
            changed = true;
        }
    }
    if (changed) applyUnitDeployZones(atkArea, 0);
}

void BattleState::_refreshEntireDeployZone() {
    if (_squadGrid.empty()) return;
    for (std::int32_t y = 0; y < _gridSizeY; ++y) {
        for (std::int32_t x = 0; x < _gridSizeX; ++x) {
            std::int32_t& flags = _squadGrid(x, y).flags;
            flags &= ~GridNode::kGridFlagMask_DeployMask;
            if (_deployAtkAreas(x, y) != 0) flags |= GridNode::kGridFlag_DeployAtk;
            if (_deployOpAreas(x, y) != 0) flags |= GridNode::kGridFlag_DeployOp;
        }
    }
    applyUnitDeployZones(true, 0);
    applyUnitDeployZones(false, 0);
    _deployZoneAtkDirtyFrame = _deployZoneOpDirtyFrame = _curFrame + 1;
}

// ---- gates that damage

void BattleState::updateAvoidZone(bool /*clear*/, const BattleUnit& /*u*/) {
    _avoidZoneDirty = true;
    _events.addUnitEvent(BattleEvents::kUnitEvent_DamageGateChanged);
}

void BattleState::_refreshEntireAvoidZone() {
    if (!_avoidZoneDirty || _squadGrid.empty()) return;
    for (GridNode& cell : _squadGrid) cell.flags2 &= ~GridNode::kGridFlag2Mask_Avoid;
    for (const BattleUnit* unit : _unitFactory->getDamageGateUnits()) {
        if (!unit || !unit->_ai || unit->_ai->getTypeID() != AIModuleUtil::kTypeID_GateAI) continue;
        const auto& gate = static_cast<const GateAI&>(*unit->_ai);
        std::int32_t x0 = 0, y0 = 0, x1 = 0, y1 = 0;
        if (!gate.isDamageGateActive() || !gate.getDamageAvoidBounds(x0, y0, x1, y1)) continue;
        _clipCoordsExclusive(x0, y0, x1, y1); // so the last column and row are never avoided
        const std::int32_t avoid = unit->checkFlags(BattleUnit::Flag_Neutral)    ? GridNode::kGridFlag2Mask_Avoid
                                   : unit->checkFlags(BattleUnit::Flag_Attacker) ? GridNode::kGridFlag2_AvoidOp
                                                                                 : GridNode::kGridFlag2_AvoidAtk;
        for (std::int32_t y = y0; y < y1; ++y) {
            for (std::int32_t x = x0; x < x1; ++x) _squadGrid(x, y).flags2 |= avoid;
        }
    }
    _avoidZoneDirty = false;
}

} // namespace ZOLBattle
