#include "platform/navigation/TriangleNode.h"

#include "platform/navigation/Closest.h"

namespace navigation {

using engine::Vector3;

TriangleNode::TriangleNode(NavGraph& graph, std::uint32_t number, const std::array<IntPoint, kCorners>& corners)
    : NavNode(graph, number), corners_(corners) {
    const auto middle = [&](std::int32_t IntPoint::*axis) {
        const std::int64_t sum = std::int64_t(corners[0].*axis) + corners[1].*axis + corners[2].*axis;
        return std::int32_t(sum / kCorners);
    };
    position = {middle(&IntPoint::x), middle(&IntPoint::y), middle(&IntPoint::z)};
}

int TriangleNode::sharedEdge(const NavNode& other) const {
    for (int edge = 0; edge < kCorners; edge++) {
        if (across_[size_t(edge)] == &other) return edge;
    }
    return -1;
}

void TriangleNode::join(int edge, TriangleNode& other) {
    across_[size_t(edge)] = &other;
    connections.push_back({&other, (other.position - position).costLength()});
}

bool TriangleNode::ContainsPoint(IntPoint point) const {
    const auto isRight = [&](int edge) { return navigation::area(vertex(edge), vertex(after(edge)), point) <= 0; };
    return isRight(0) && isRight(1) && isRight(2);
}

Vector3 TriangleNode::closestPoint(const Vector3& point) const {
    return closestOnTriangle(point, corner(0), corner(1), corner(2));
}

Vector3 TriangleNode::ClosestPointOnNodeXZ(const Vector3& point) const {
    const auto flat = [](Vector3 p) { return Vector3{p.x, 0, p.z}; };
    const Vector3 closest = closestOnTriangle(flat(point), flat(corner(0)), flat(corner(1)), flat(corner(2)));
    return {closest.x, point.y, closest.z};
}

bool TriangleNode::portal(const NavNode& next, std::vector<Vector3>& left, std::vector<Vector3>& right) const {
    const int edge = sharedEdge(next);
    if (edge < 0) return false;
    left.push_back(corner(edge));
    right.push_back(corner(after(edge)));
    return true;
}

} // namespace navigation
