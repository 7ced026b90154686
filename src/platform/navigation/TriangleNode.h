// A piece of the ground that one can stand on. Its vertices go round it clockwise, seen from above; neighbours share
// two of them. "On the ground" leaves heights aside.
#pragma once

#include "platform/navigation/NavNode.h"

#include <array>

namespace navigation {

class TriangleNode : public NavNode {
public:
    static constexpr int kCorners = 3;

    TriangleNode(NavGraph& graph, std::uint32_t number, const std::array<IntPoint, kCorners>& corners);

    TriangleNode* triangle() override { return this; }

    IntPoint vertex(int i) const { return corners_[size_t(i)]; }
    engine::Vector3 corner(int i) const { return engine::Vector3(vertex(i)); }
    static constexpr int after(int corner) { return corner == kCorners - 1 ? 0 : corner + 1; }

    // Edge i runs from vertex i to the next. Beyond it: none where the mesh ends.
    TriangleNode* neighbour(int edge) const { return across_[size_t(edge)]; }
    int sharedEdge(const NavNode& other) const; // -1: none
    void join(int edge, TriangleNode& other);

    bool ContainsPoint(IntPoint point) const; // on the ground, the border included
    bool ContainsPoint(const engine::Vector3& point) const { return ContainsPoint(IntPoint(point)); }
    engine::Vector3 closestPoint(const engine::Vector3& point) const;
    engine::Vector3 ClosestPointOnNodeXZ(const engine::Vector3& point) const; // on the ground; keeps the height

    // The ends of the shared edge, as whoever crosses it sees them. False when there is none.
    bool portal(const NavNode& next, std::vector<engine::Vector3>& left, std::vector<engine::Vector3>& right) const;

    void open(NavPath& path, PathRecord& own) override;

private:
    std::array<IntPoint, kCorners> corners_;
    std::array<TriangleNode*, kCorners> across_{};
};

} // namespace navigation
