// The air above a level, as a box of cells. Each free cell is a node, and leads to the free cells around it but for
// those right above and below.
//
// Levels bring theirs in their navigation file; `scan` makes one.
#pragma once

#include "core/Bytes.h"
#include "platform/navigation/NavSystem.h"

namespace ZOL {

class VoxelNode : public navigation::PointNode {
public:
    using PointNode::PointNode;

    // Kept with the node; nothing looks for its way by them. The first is one of four directions, each value a byte.
    static constexpr std::uint8_t NoConnection = 255;
    std::uint8_t GetConnectionValue(int dir) const { return std::uint8_t(gridConnections >> (8 * (dir & 3))); }
    bool GetConnection(int dir) const { return GetConnectionValue(dir) != NoConnection; }
    void SetConnectionValue(int dir, std::uint8_t value);
    void ResetAllGridConnections() { gridConnections = ~0u; }
    bool HasAnyGridConnections() const { return gridConnections != ~0u; }

    bool WalkableErosion() const { return gridFlags & GridFlagsWalkableErosionMask; }
    bool TmpWalkable() const { return gridFlags & GridFlagsWalkableTmpMask; }

    std::uint16_t gridFlags = 0;
    std::uint32_t gridConnections = 0;

private:
    static constexpr int GridFlagsWalkableErosionMask = 256, GridFlagsWalkableTmpMask = 512;
};

class VoxelGraph : public navigation::NavGraph {
public:
    // The box, and the edge of a cell: as many cells as fit into it.
    struct Box {
        engine::Vector3 center, size{5, 5, 5}; // metres
        engine::Quaternion rotation;
        float nodeSize = 5;
    };
    explicit VoxelGraph(const Box& box);

    // For NavSystem::load. Settings: "center", "size", "rotation" (degrees) as [x, y, z], "nodeSize".
    static const navigation::GraphKind kKind;

    // Looks at the scene's colliders. False, with a line in the log, when a side has too many cells.
    bool scan(std::uint32_t firstNumber);

    int width() const { return width_; }           // cells along x
    int height() const { return height_; }         // y
    int depth() const { return depth_; }           // z
    VoxelNode* getNode(int x, int y, int z) const; // null outside, and where none is

    // The nodes as navigation files have them: little-endian. Their connections are the file's own business.
    QuenCore::Bytes SerializeExtraInfo() const;
    void DeserializeExtraInfo(QuenCore::ByteView record, std::uint32_t firstNumber); // a FormatError for a broken one

    int CountNodes() const override;
    void GetNodes(QuenCore::FunctionRef<bool(navigation::NavNode&)> visit) const override;
    navigation::NearestNode GetNearest(const engine::Vector3& point,
                                       const navigation::NavConstraint& constraint) const override;

private:
    engine::Vector3 centerOf(int x, int y, int z) const;
    void addConnection(VoxelNode& startNode, int x, int y, int z) const;

    Box box_;
    int width_, height_, depth_;
    std::vector<std::unique_ptr<VoxelNode>> nodes; // x by x, then row by row upwards, then layer by layer ahead
};

} // namespace ZOL
