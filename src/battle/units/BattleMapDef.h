// The map of a wave, cell by cell: blockers, ramps, walls, path hints and zones, heights, and where each side deploys.
#pragma once

#include "core/ASObject.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace ZOLBattle {

class BattleMapDef {
public:
    using Layer = std::vector<std::uint8_t>; // a byte per cell, row after row

    static constexpr std::int32_t kMaxPathZones = 32;
    static constexpr std::int32_t kMaxDeployAreas = 7;
    static constexpr std::int32_t kMaxAreaHints = 7;
    static constexpr std::int32_t kGridFlags2Shift = 8; // how far the second flag layer lies above the first
    static constexpr std::int32_t kAreaHintExtX = 8, kAreaHintExtY = 8;
    static constexpr std::int32_t kMaxSide = 256;
    static constexpr std::int32_t kMaxCells = 32768; // cells are numbered in 16 bits

    // A RangeError for a size that no battlefield can have.
    static void checkGridSize(std::int32_t w, std::int32_t h);
    // Gives the coordinate. A RangeError far from any battlefield, where distances would overflow.
    static Fix64 checkCoordinate(Fix64 value);

    void decodeObj(const ASObject& o);
    ObjectRef encodeObj() const;
    std::unique_ptr<BattleMapDef> clone() const { return std::make_unique<BattleMapDef>(*this); }

    // Keeps what lies in both sizes.
    void setGridSize(std::int32_t w, std::int32_t h);
    // `flag` as in a cell's flags. A cell is either a blocker or a ramp: painting one removes the other.
    void setGridFlag(std::int32_t idx, std::int32_t flag);
    void clearGridFlag(std::int32_t idx, std::int32_t flag);
    void clearPathZone(std::int32_t zone);
    std::int32_t calcCurMaxZone() const;
    std::vector<std::int32_t> calcZoneList() const;                                // in the order of their first cells
    void reorderPathZones(const std::map<std::int32_t, std::int32_t>& reorderMap); // zones without an entry become 0
    void rotate180();
    // Whether the cell can have a hint. The first hint outside the grid gives the layer its margin.
    bool _updateAreaHint(bool set, std::int32_t x, std::int32_t y, std::int32_t areaHintID);

    std::int32_t _mapW = 0, _mapH = 0;
    Layer _pathZones;
    Layer _gridFlags;  // bits 16 to 23 of a cell's flags
    Layer _gridFlags2; // bits 24 to 31
    Layer _terHeight;
    Layer _deployAreasAtk, _deployAreasOp; // a bit per area
    Layer _areaHints;                      // a bit per hint; with the margin on every side
    std::int32_t _areaHintExtX = 0, _areaHintExtY = 0;
    Text _mapEnvID; // the scenery

private:
    std::size_t cells() const { return static_cast<std::size_t>(_mapW) * static_cast<std::size_t>(_mapH); }
    std::int32_t hintsW() const { return _mapW + 2 * _areaHintExtX; }
    std::int32_t hintsH() const { return _mapH + 2 * _areaHintExtY; }
    void _extendAreaHints();
};

} // namespace ZOLBattle
