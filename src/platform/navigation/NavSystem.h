// The places that somebody can go to, and how they hang together. One lives at a time, for as long as a mission does.
//     NavSystem ground;
//     if (ground.load(bytes)) mesh = ground.firstGraph<TriangleGraph>();
//     ... make all links, then:
//     ground.floodFill();
#pragma once

#include "core/Bytes.h"
#include "platform/navigation/NavGraph.h"
#include "platform/navigation/NavPath.h"

#include <memory>
#include <vector>

namespace navigation {

class NavSystem {
public:
    NavSystem();
    ~NavSystem();
    NavSystem(const NavSystem&) = delete;

    static NavSystem* active(); // the newest; none without one

    // Replaces all graphs by those of a binary glTF file: its meshes are the ground. What can't be read leaves none,
    // and a line in the log.
    bool load(QuenCore::ByteView file);
    bool isScanning() const { return false; }

    void add(std::shared_ptr<NavGraph> graph);
    void clear();
    const std::vector<std::shared_ptr<NavGraph>>& graphs() const { return graphs_; }
    template<class T>
    T* firstGraph() const {
        for (const auto& graph : graphs_) {
            if (T* found = dynamic_cast<T*>(graph.get())) return found;
        }
        return nullptr;
    }

    // Among all graphs that the constraint allows.
    NearestNode nearest(const engine::Vector3& point, const NavConstraint& constraint = {}) const;

    // After all links: which nodes are connected at all. See NavNode::area.
    void floodFill();

    // For graphs and searches
    std::uint32_t nodeNumbers() const { return nodeNumbers_; } // all are below it
    std::uint32_t takeNumbers(std::uint32_t count);
    PathSearch& search() { return search_; }

private:
    std::vector<std::shared_ptr<NavGraph>> graphs_; // by index
    std::uint32_t nodeNumbers_ = 0;
    PathSearch search_;
    NavSystem* previous_;
};

} // namespace navigation
