/*
 * Marks nodes as gone and keeps the point nodes at the ends of links, where a removed node stays
 * in memory and counting, visiting and the nearest search pass over it by its destroyed mark.
 */
#include "platform/navigation/NavGraph.h"

namespace navigation {

void NavGraph::onRemoved() {
    GetNodes([](NavNode& node) {
        markDestroyed(node);
        return true;
    });
}

PointNode* PointGraph::add(IntPoint position, std::uint32_t number) {
    // Owned one by one, so a node's address stays the same when the vector grows.
    nodes_.push_back(std::make_unique<PointNode>(*this, number));
    nodes_.back()->position = position;
    return nodes_.back().get();
}

void PointGraph::remove(PointNode& node) {
    node.connections.clear();
    node.ofLink = nullptr;
    markDestroyed(node);
}

int PointGraph::CountNodes() const {
    return int(std::ranges::count_if(nodes_, [](const auto& node) { return !node->isDestroyed(); }));
}

void PointGraph::GetNodes(QuenCore::FunctionRef<bool(NavNode&)> visit) const {
    for (const auto& node : nodes_) {
        if (!node->isDestroyed() && !visit(*node)) return;
    }
}

NearestNode PointGraph::GetNearest(const engine::Vector3& point, const NavConstraint& constraint) const {
    NearestNode best;
    float least = std::numeric_limits<float>::infinity();
    GetNodes([&](NavNode& node) {
        const auto place = engine::Vector3(node.position);
        const float distance = (place - point).lengthSquared();
        // The strict comparison keeps the first of equals; without an accepted node the result
        // stays empty.
        if (distance < least && constraint.accepts(node)) {
            least = distance;
            best = {&node, place};
        }
        return true;
    });
    return best;
}

} // namespace navigation
