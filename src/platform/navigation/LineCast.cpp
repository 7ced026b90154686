// Follows a straight way from triangle to triangle. All decisions are made in whole numbers, so that ways along edges
// and through corners, which are frequent, are decided exactly.
#include "platform/navigation/TriangleGraph.h"

#include "core/Scratch.h"

namespace navigation {

using engine::Vector3;

namespace {

constexpr std::int32_t kTouch = 2; // as far as rounding may put a place on the border beyond it

class StraightWay {
public:
    StraightWay(IntPoint from, IntPoint to, std::vector<NavNode*>& crossed) : from_(from), to_(to), crossed_(crossed) {}

    // Where the way leaves the mesh, if it does.
    std::optional<Vector3> leavesFrom(TriangleNode& start) {
        moveOnto(start, from_);
        for (int bends = 0;; bends++) {
            const Exit exit = follow(start);
            if (!exit.isBlocked || (IntPoint(exit.place) - to_).length() <= kTouch) return std::nullopt;
            // Does it end on the border, but for rounding? Try again to a place just inside.
            if (exit.edge < 0 || bends == 4 || !isAtBorder(*exit.node, exit.edge)) return exit.place;
        }
    }

private:
    struct Exit {
        bool isBlocked = false;
        TriangleNode* node = nullptr;
        int edge = -1; // none: at a corner
        Vector3 place;
    };

    // Above 0: to the left of the way.
    std::int64_t side(IntPoint p) const { return area(from_, to_, p); }
    std::int64_t ahead(IntPoint p) const {
        return std::int64_t(to_.x - from_.x) * (p.x - from_.x) + std::int64_t(to_.z - from_.z) * (p.z - from_.z);
    }

    Exit follow(TriangleNode& start) {
        crossed_.clear();
        crossed_.push_back(&start);
        for (TriangleNode* node = &start; !node->ContainsPoint(to_);) {
            if (const int edge = edgeAhead(*node); edge >= 0) {
                TriangleNode* next = node->neighbour(edge);
                if (!next) return {true, node, edge, crossing(*node, edge)};
                crossed_.push_back(next);
                node = next;
            } else {
                const int corner = cornerAhead(*node);
                TriangleNode* next = corner < 0 ? nullptr : goRound(*node, corner);
                if (!next) return {true, node, -1, corner < 0 ? Vector3(from_) : node->corner(corner)};
                node = next;
            }
        }
        return {};
    }

    // The edge through which the way leaves, between its corners.
    int edgeAhead(const TriangleNode& node) const {
        for (int i = 0; i < 3; i++) {
            if (side(node.vertex(i)) > 0 && side(node.vertex(node.after(i))) < 0) return i;
        }
        return -1;
    }

    // The corner through which it leaves: the last of those that lie on it.
    int cornerAhead(const TriangleNode& node) const {
        int last = -1;
        for (int i = 0; i < 3; i++) {
            if (side(node.vertex(i)) != 0) continue;
            if (last < 0 || ahead(node.vertex(i)) > ahead(node.vertex(last))) last = i;
        }
        return last;
    }

    // Round the corner to the triangle in which the way goes on, first to one side, then to the other.
    TriangleNode* goRound(TriangleNode& from, int corner) {
        const IntPoint pivot = from.vertex(corner);
        const size_t before = crossed_.size();
        for (const bool isClockwise : {false, true}) {
            TriangleNode* node = &from;
            int at = corner;
            while (true) {
                node = node->neighbour(isClockwise ? node->after(node->after(at)) : at);
                if (!node || node == &from) break;
                crossed_.push_back(node);
                at = 0;
                while (at < 2 && !(node->vertex(at) == pivot)) at++;
                const std::int64_t left = side(node->vertex(node->after(at)));
                const std::int64_t right = side(node->vertex(node->after(node->after(at))));
                if ((left >= 0 && right <= 0) || node->ContainsPoint(to_)) return node;
            }
            crossed_.resize(before);
        }
        return nullptr;
    }

    Vector3 crossing(const TriangleNode& node, int edge) const {
        const IntPoint a = node.vertex(edge), b = node.vertex(node.after(edge));
        const double left = double(side(a)), right = double(side(b));
        const double share = left / (left - right);
        return {float((a.x + (b.x - a.x) * share) / IntPoint::kPerMetre),
                float((a.y + (b.y - a.y) * share) / IntPoint::kPerMetre),
                float((a.z + (b.z - a.z) * share) / IntPoint::kPerMetre)};
    }

    // Whether the end lies on the line of the edge. If so, it is moved to the mesh's side of it.
    bool isAtBorder(const TriangleNode& node, int edge) {
        const IntPoint a = node.vertex(edge), b = node.vertex(node.after(edge));
        const double length = std::hypot(double(b.x - a.x), double(b.z - a.z));
        if (double(area(a, b, to_)) > kTouch * length) return false;
        const auto inward = [&](double share) { return std::int32_t(std::lround(2 * kTouch * share)); };
        to_.x += inward((b.z - a.z) / length);
        to_.z -= inward((b.x - a.x) / length);
        return true;
    }

    static void moveOnto(const TriangleNode& node, IntPoint& place) {
        if (node.ContainsPoint(place)) return;
        const IntPoint closest(node.ClosestPointOnNodeXZ(Vector3(place)));
        place = closest;
        // What was rounded may still lie beside it.
        for (int part = 1024; !node.ContainsPoint(place) && part > 0; part /= 2) {
            const auto towards = [&](std::int32_t from, std::int32_t to) { return from + (to - from) / part; };
            place.x = towards(closest.x, node.position.x);
            place.z = towards(closest.z, node.position.z);
        }
    }

    IntPoint from_, to_;
    std::vector<NavNode*>& crossed_;
};

} // namespace

bool TriangleGraph::lineCast(const Vector3& from, const Vector3& to, const TriangleNode& start,
                             std::vector<NavNode*>* crossed) const {
    QuenCore::Scratch<NavNode*> nodes;
    const bool isBlocked =
        StraightWay(IntPoint(from), IntPoint(to), *nodes).leavesFrom(const_cast<TriangleNode&>(start)).has_value();
    if (crossed) crossed->insert(crossed->end(), nodes->begin(), nodes->end());
    return isBlocked;
}

std::optional<Vector3> TriangleGraph::blockedAt(const Vector3& from, const Vector3& to) const {
    const NearestNode start = GetNearest(from, {});
    if (!start) return std::nullopt;
    QuenCore::Scratch<NavNode*> nodes;
    return StraightWay(IntPoint(from), IntPoint(to), *nodes).leavesFrom(*start.node->triangle());
}

} // namespace navigation
