// One cell of the battlefield: what stands on it and how it can be walked, seen across and deployed on. Everything that
// a path search notes about a cell belongs to the path finder.
#pragma once

#include <cstdint>

namespace ZOLBattle {

class GridNode {
public:
    // ---- flags, from bit 0
    static constexpr std::int32_t kGridFlagMask_UnitID = 0xFFFF; // the structure, wall or gate on the cell; 0 for none
    // How high the cell blocks: 1 can't be walked, 2 to 4 block sight up to 1 to 3 levels above the terrain too.
    static constexpr std::int32_t kGridFlag_Blocker1 = 0x10000;
    static constexpr std::int32_t kGridFlag_Blocker2 = 0x20000;
    static constexpr std::int32_t kGridFlag_Blocker3 = 0x40000;
    static constexpr std::int32_t kGridFlag_Unwalkable = 0x10000;
    static constexpr std::int32_t kGridFlag_LOS1 = 0x20000;
    static constexpr std::int32_t kGridFlag_LOS2 = 0x30000;
    static constexpr std::int32_t kGridFlag_LOS3 = 0x40000;
    static constexpr std::int32_t kGridFlagMask_BlockedLOSUnwalk = 0x70000;
    // Preferred by routes of a side.
    static constexpr std::int32_t kGridFlag_PathHintAtk = 0x100000;
    static constexpr std::int32_t kGridFlag_PathHintOp = 0x200000;
    static constexpr std::int32_t kGridFlag_RampBlocker = 0x400000; // beside a ramp, across its slope
    static constexpr std::int32_t kGridFlag_NonTargetWall = 0x800000;
    // A ramp rises by one terrain level toward its direction.
    static constexpr std::int32_t kGridFlag_RampDir1 = 0x1000000;
    static constexpr std::int32_t kGridFlag_RampDir2 = 0x2000000;
    static constexpr std::int32_t kGridFlag_RampDir3 = 0x4000000;
    static constexpr std::int32_t kGridFlag_RampPosX = 0x1000000;
    static constexpr std::int32_t kGridFlag_RampNegX = 0x2000000;
    static constexpr std::int32_t kGridFlag_RampPosY = 0x3000000;
    static constexpr std::int32_t kGridFlag_RampNegY = 0x4000000;
    static constexpr std::int32_t kGridFlagMask_Ramp = 0x7000000;
    // A side's territory, where the other side may not deploy.
    static constexpr std::int32_t kGridFlag_DeployAtk = 0x8000000;
    static constexpr std::int32_t kGridFlag_DeployOp = 0x10000000;
    static constexpr std::int32_t kGridFlagMask_DeployMask = 0x18000000;
    static constexpr std::int32_t kGridFlag_Wall1 = 0x20000000;
    static constexpr std::int32_t kGridFlag_Wall2 = 0x40000000;
    static constexpr std::int32_t kGridFlag_WallNeutral = 0x20000000;
    static constexpr std::int32_t kGridFlag_WallAtk = 0x40000000;
    static constexpr std::int32_t kGridFlag_WallOp = 0x60000000;
    static constexpr std::int32_t kGridFlagMask_Walls = 0x60000000;
    static constexpr std::int32_t kGridFlag_Gate = INT32_MIN; // tested by the sign of the flags

    static constexpr std::int32_t kGridFlagMask_Blocked = 0x47FFFF;    // nothing can stand or be placed here
    static constexpr std::int32_t kGridFlagMaskCollision = 0x6747FFFF; // what a walker bumps into on its own cell

    // ---- flags2: units of a side avoid the cell, which a gate of the other side damages
    static constexpr std::int32_t kGridFlag2_AvoidAtk = 1;
    static constexpr std::int32_t kGridFlag2_AvoidOp = 2;
    static constexpr std::int32_t kGridFlag2Mask_Avoid = 3;

    static constexpr std::int32_t kSaveFlagBitShift = 16; // maps store the upper half of the flags
    static constexpr std::int32_t kBlockerFlagBitShift = 16;
    static constexpr std::int32_t kRampFlagBitShift = 24;
    static constexpr std::int32_t kWallBitShift = 29;
    static constexpr std::int32_t kMaxBlockHeight = 3;
    static constexpr std::int32_t kMaxTerrainHeight = 3;
    static constexpr std::int32_t kMaxRampDir = 3;

    // Of masked flags. 0 can't be walked, 1 to 3 are the levels of blocked sight, −1 doesn't block.
    static constexpr std::int32_t getBlockerType(std::int32_t maskedBlockerFlags) {
        return (maskedBlockerFlags >> kBlockerFlagBitShift) - 1;
    }
    // 0 to 3 for +x, −x, +y, −y; −1 without a ramp.
    static constexpr std::int32_t getRampType(std::int32_t maskedRampFlags) {
        return (maskedRampFlags >> kRampFlagBitShift) - 1;
    }

    std::int32_t flags = 0;
    std::int32_t flags2 = 0;
};

} // namespace ZOLBattle
