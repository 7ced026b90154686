// Nodes of one kind. Which graphs and nodes a look-up may use is told by a NavConstraint.
#pragma once

#include "platform/navigation/NavNode.h"

#include "core/FunctionRef.h"

#include <memory>
#include <optional>

namespace navigation {

class NavSystem;

struct NavConstraint {
    std::uint32_t graphMask = ~0u; // bit i: graph i; 0 finds nothing
    std::uint32_t tagMask = ~0u;   // bit i: nodes of tag i
    bool walkable = true;          // only those

    bool accepts(const NavNode& node) const { return (tagMask >> (node.tag & 31) & 1) && (node.walkable || !walkable); }
};

struct NearestNode {
    NavNode* node = nullptr;
    engine::Vector3 point; // moved onto the node

    explicit operator bool() const { return node; }
};

class NavGraph : public std::enable_shared_from_this<NavGraph> {
public:
    virtual ~NavGraph() = default;

    std::uint32_t index() const { return index_; }
    std::uint32_t mask() const { return 1u << (index_ & 31); }

    virtual int CountNodes() const = 0;
    virtual void GetNodes(QuenCore::FunctionRef<bool(NavNode&)> visit) const = 0; // until it says false

    // However far away; the first of several that are equally near.
    virtual NearestNode GetNearest(const engine::Vector3& point, const NavConstraint& constraint) const = 0;

protected:
    static void markDestroyed(NavNode& node) { node.destroyed_ = true; }

private:
    friend class NavSystem;

    // Its nodes test as gone from now on.
    virtual void onRemoved();

    std::uint32_t index_ = 0;
};

// The ends of links. They leave with their link.
class PointGraph : public NavGraph {
public:
    PointNode* add(IntPoint position, std::uint32_t number);
    void remove(PointNode& node);

    int CountNodes() const override;
    void GetNodes(QuenCore::FunctionRef<bool(NavNode&)> visit) const override;
    NearestNode GetNearest(const engine::Vector3& point, const NavConstraint& constraint) const override;

private:
    std::vector<std::unique_ptr<PointNode>> nodes_; // those that have left, too: somebody may still refer to them
};

} // namespace navigation
