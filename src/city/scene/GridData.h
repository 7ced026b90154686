// The ground plan of a city or of one building: what may stand, walk and appear on each tile.
#pragma once

#include "core/Bytes.h"

#include <cstdint>
#include <vector>

namespace ZOL {

// A tile is blocked for a walker when its flags and the walker's mask share a bit.
namespace CityGridFlags {
enum : std::uint8_t {
    None = 0,
    Blocked = 1,
    Building = 2, // covered by a building: walkers go round it, unless it is a Path too
    Path = 4,
    GatePath = 8,
    Spawn = 16, // where villagers appear
    ZombieSpawn = 32,
    KeepClear = 64, // nothing may be built here
    ZombieMove = 128,
    All = 255,

    BlockPathing = Blocked | GatePath | Spawn | ZombieSpawn | ZombieMove,
    BlockGatePathing = Blocked | ZombieSpawn | ZombieMove,
    BlockZombiePathing = Blocked | Path | GatePath | Spawn | ZombieSpawn,
    BlockAssign = BlockPathing | Path,
    BlockBuilding = All,
    BlockGrid = All,
};
}

struct GridData {
    std::int16_t x = 0, z = 0; // world tile of the first cell
    std::uint16_t width = 0, length = 0;
    std::int16_t visX = 0, visZ = 0; // the part that is shown and in which things may be dropped
    std::uint16_t visWidth = 0, visLength = 0;
    std::vector<std::uint8_t> data; // row by row along x

    // Outside the grid all flags are set.
    std::uint8_t getData(int cellX, int cellZ) const;
    std::uint8_t getGlobalData(int worldX, int worldZ) const { return getData(worldX - x, worldZ - z); }

    bool operator==(const GridData&) const = default;
};

// The files "city/grids/<name>.bin".
namespace GridUtility {
GridData decodeGrid(QuenCore::ByteView gridBytes); // throws when the file ends early
QuenCore::Bytes encodeGrid(const GridData& grid);
} // namespace GridUtility

} // namespace ZOL
