// The places that somebody can go to, and how they hang together. One lives at a time, for as long as a mission does.
//     NavSystem ground;
//     if (ground.load(bytes)) mesh = ground.firstGraph<TriangleGraph>();
//     ... make all links, then:
//     ground.floodFill();
#pragma once

#include "core/ASObject.h"
#include "core/Bytes.h"
#include "platform/navigation/NavGraph.h"
#include "platform/navigation/NavPath.h"

#include <memory>
#include <span>
#include <vector>

namespace navigation {

// What else than the ground a file may hold. Its scene lists these graphs in its "extras", with settings of their own:
//     "graphs": [{"kind": "Voxels", "nodes": 4, "ways": 5, ...}]
// The numbers are buffer views: of the nodes as their kind writes them, and of the ways between them, each as three
// whole numbers of 4 bytes, little-endian: from which node, to which, and the cost.
struct GraphKind {
    std::string_view name;
    // The n-th node gets the first number and n. A FormatError for a broken record.
    std::shared_ptr<NavGraph> (*read)(const QuenCore::ASObject& settings, QuenCore::ByteView nodes,
                                      std::uint32_t firstNumber);
};

class NavSystem {
public:
    NavSystem();
    ~NavSystem();
    NavSystem(const NavSystem&) = delete;

    static NavSystem* active(); // the newest; none without one

    // Replaces all graphs by those of a binary glTF file: its meshes are the ground. What can't be read leaves none,
    // and a line in the log.
    bool load(QuenCore::ByteView file, std::span<const GraphKind> kinds = {});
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
    NearestNode GetNearest(const engine::Vector3& point, const NavConstraint& constraint = {}) const;

    // After all links: which nodes are connected at all. See NavNode::area.
    void floodFill();

    // For graphs and searches
    std::uint32_t nodeNumbers() const { return nodeNumbers_; } // all are below it
    std::uint32_t takeNumbers(std::uint32_t count);
    PathSearch& search() { return search_; }

private:
    void readOthers(QuenCore::ByteView file, std::span<const GraphKind> kinds);

    std::vector<std::shared_ptr<NavGraph>> graphs_; // by index
    std::uint32_t nodeNumbers_ = 0;
    PathSearch search_;
    NavSystem* previous_;
};

} // namespace navigation
