// A way that walking alone doesn't make: over a wall, off a roof. Derive from it to say who may take it, and what
// happens there.
#pragma once

#include "platform/navigation/NavGraph.h"

#include <memory>

namespace navigation {

class NavLink {
public:
    virtual ~NavLink() { disconnect(); }
    NavLink(const NavLink&) = delete;

    // Joins both ends to the nearest ground, now.
    void connect();

    engine::Vector3 start, end; // of the way
    bool oneWay = false;
    float costFactor = 1;

    PointNode* startNode() const { return startNode_; } // none until then, and without any ground
    PointNode* endNode() const { return endNode_; }
    float pointCostMagnitude() const { return length_; } // thousandths of a metre

protected:
    NavLink() = default;

    // Both nodes are in the graph.
    virtual void onNodeLinksSet() {}

private:
    void disconnect();

    std::shared_ptr<PointGraph> points_;
    std::shared_ptr<NavGraph> ground_;
    NavNode* beside_[2] = {}; // on the ground, at the start and at the end
    PointNode* startNode_ = nullptr;
    PointNode* endNode_ = nullptr;
    float length_ = 0;
};

} // namespace navigation
