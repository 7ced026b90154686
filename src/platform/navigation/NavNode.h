// A place in a graph, and where one gets from there. The graph owns it; `isDestroyed` tells that its graph has been
// replaced, or its link taken away. Whoever keeps a node for longer keeps its graph (NavGraph::shared_from_this).
#pragma once

#include "platform/navigation/IntPoint.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace navigation {

class NavGraph;
class NavLink;
class NavNode;
class NavPath;
class PathRecord;
class TriangleNode;

struct NavConnection {
    NavNode* node;
    std::uint32_t cost;
};

class NavNode {
public:
    NavNode(NavGraph& graph, std::uint32_t number) : graph_(&graph), number_(number) {}
    virtual ~NavNode() = default;
    NavNode(const NavNode&) = delete;

    NavGraph& graph() const { return *graph_; }
    std::uint32_t number() const { return number_; } // among all nodes of the system
    bool isDestroyed() const { return destroyed_; }
    virtual TriangleNode* triangle() { return nullptr; } // itself, if it is one
    virtual NavLink* link() const { return nullptr; }    // whose end it is

    // For a search that has come here: looks at all that can be reached at once.
    virtual void open(NavPath& path, PathRecord& own) = 0;

    // Stops at the most that there is.
    void addPenalty(std::uint32_t more) {
        penalty += std::min(more, std::numeric_limits<std::uint32_t>::max() - penalty);
    }

    IntPoint position;
    std::uint32_t penalty = 0;
    std::uint32_t tag = 0; // 0 to 31; 0 is ground
    bool walkable = true;

    // One way each. Their order is the order in which they are tried.
    std::vector<NavConnection> connections;
    bool leadsTo(const NavNode& other) const {
        return std::ranges::any_of(connections, [&](const NavConnection& way) { return way.node == &other; });
    }

    // What the last flood fill found: equal for nodes that are connected in whatever direction, and through connections
    // that exist both ways.
    std::uint32_t area = 0, originArea = 0;

private:
    friend class NavGraph;

    NavGraph* graph_;
    std::uint32_t number_;
    bool destroyed_ = false;
};

// A single place: the end of a link, a piece of the air.
class PointNode : public NavNode {
public:
    using NavNode::NavNode;

    NavLink* link() const override { return ofLink; }
    void open(NavPath& path, PathRecord& own) override;

    NavLink* ofLink = nullptr;
};

} // namespace navigation
