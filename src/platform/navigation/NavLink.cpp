/*
 * Ties a link into the ground by a chain of connections from the nearest triangle through the
 * link's two point nodes to the triangle at the other end, and takes that chain apart before a new
 * one is made or the link dies.
 */
#include "platform/navigation/NavLink.h"

#include "platform/navigation/NavSystem.h"
#include "platform/navigation/TriangleGraph.h"

namespace navigation {

void NavLink::connect() {
    disconnect();
    NavSystem* system = NavSystem::active();
    auto* ground = system ? system->firstGraph<TriangleGraph>() : nullptr;
    if (!ground) return;
    // Held so that the nodes in beside_ outlive the graph's removal from the system.
    ground_ = ground->shared_from_this();

    if (!system->firstGraph<PointGraph>()) system->add(std::make_shared<PointGraph>());
    points_ = std::static_pointer_cast<PointGraph>(system->firstGraph<PointGraph>()->shared_from_this());
    startNode_ = points_->add(IntPoint(start), system->takeNumbers(1));
    endNode_ = points_->add(IntPoint(end), system->takeNumbers(1));
    startNode_->ofLink = endNode_->ofLink = this;

    beside_[0] = ground->GetNearest(start, {}).node;
    beside_[1] = ground->GetNearest(end, {}).node;
    NavNode* const way[] = {beside_[0], startNode_, endNode_, beside_[1]};
    for (int i = 0; i < 3; i++) {
        const std::uint32_t cost = (way[i + 1]->position - way[i]->position).costLength();
        way[i]->connections.push_back({way[i + 1], cost});
        if (!oneWay) way[i + 1]->connections.push_back({way[i], cost});
    }
    length_ = float((endNode_->position - startNode_->position).costLength());
    onNodeLinksSet();
}

void NavLink::disconnect() {
    if (!points_) return;
    for (NavNode* node : beside_) {
        // Has to come before the removal below, which clears ofLink: after that link() no longer
        // matches, and the ground would keep its ways to the dead nodes.
        std::erase_if(node->connections, [this](const NavConnection& way) { return way.node->link() == this; });
    }
    points_->remove(*startNode_);
    points_->remove(*endNode_);
    startNode_ = endNode_ = nullptr;
    points_ = nullptr;
    ground_ = nullptr;
}

} // namespace navigation
