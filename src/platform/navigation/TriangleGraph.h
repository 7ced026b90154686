// The ground as a mesh of triangles. They lie in a grid too, so that the nearest one is found at once.
#pragma once

#include "platform/navigation/NavGraph.h"
#include "platform/navigation/TriangleNode.h"

#include <span>

namespace navigation {

class TriangleGraph : public NavGraph {
public:
    // Three corners for each triangle, in any order. Equal corners are one; what has no area on the ground is left out.
    TriangleGraph(std::span<const IntPoint> corners, std::uint32_t firstNumber);

    int CountNodes() const override { return int(nodes_.size()); }
    void GetNodes(QuenCore::FunctionRef<bool(NavNode&)> visit) const override;
    NearestNode GetNearest(const engine::Vector3& point, const NavConstraint& constraint) const override;

    // Whether the straight way on the ground leaves the mesh; to touch its border is allowed. A start beside its
    // triangle is moved onto it. `crossed` gets all triangles on the way, each sharing an edge with the next.
    bool lineCast(const engine::Vector3& from, const engine::Vector3& to, const TriangleNode& start,
                  std::vector<NavNode*>* crossed = nullptr) const;
    // From the nearest triangle: where the way is blocked, if it is.
    std::optional<engine::Vector3> blockedAt(const engine::Vector3& from, const engine::Vector3& to) const;

private:
    struct Corners {
        engine::Vector3 a, b, c;
    };

    void joinNeighbours();
    void fillGrid();

    std::vector<std::unique_ptr<TriangleNode>> nodes_;
    std::vector<Corners> corners_; // of the nodes, in metres

    // Cells of the ground, row by row; each has its triangles from `cells_[i]` to `cells_[i + 1]` of the list.
    float cell_ = 2; // metres
    float left_ = 0, near_ = 0;
    int columns_ = 0, rows_ = 0;
    std::vector<std::uint32_t> cells_, inCells_;
};

} // namespace navigation
