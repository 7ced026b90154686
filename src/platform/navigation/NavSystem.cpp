/*
 * Builds the graphs from a binary glTF file, finds the nearest node among them and tells which
 * nodes are connected. Loading turns the meshes into triangles, then adds graphs of the kinds that
 * the caller knows, with their ways; a QuenCore::Error during this leaves no graph. Node numbers
 * run through all graphs and index both the records of searches and the groups of floodFill, whose
 * result holds until connections change. Systems form a chain, of which the newest is active.
 */
#include "platform/navigation/NavSystem.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/resources/AssetStore.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"
#include "platform/engine/templates/GltfFile.h"
#include "platform/navigation/TriangleGraph.h"

#include <numeric>

namespace navigation {

using engine::Vector3;

namespace {

NavSystem* newest = nullptr;

std::vector<IntPoint> readGround(QuenCore::ByteView file) {
    const auto store = std::make_shared<engine::AssetStore>(
        std::make_unique<engine::MemoryFiles>("ground.glb", QuenCore::Bytes(file.begin(), file.end())),
        engine::AssetStore::Names::Whole);
    const auto ground = engine::Resources::as<engine::Template>(store->load("ground.glb"));
    if (!ground) throw QuenCore::FormatError("it is no glTF file");

    std::vector<IntPoint> corners;
    for (const engine::MeshHolder* holder : ground->root()->getAllBelow<engine::MeshHolder>()) {
        if (!holder->mesh) continue;
        const engine::Matrix& place = holder->object()->toWorld();
        for (int i = 0; i < holder->mesh->subMeshCount(); i++) {
            for (const std::uint32_t vertex : holder->mesh->triangles(i)) {
                corners.emplace_back(place.point(holder->mesh->vertices()[vertex]));
            }
        }
    }
    return corners;
}

void readWays(const NavGraph& graph, std::uint32_t firstNumber, QuenCore::ByteView ways) {
    std::vector<NavNode*> nodes;
    graph.GetNodes([&](NavNode& node) {
        // The index is the number less firstNumber: with 100 as the first, node 103 goes to 3.
        // Gaps stay null and are refused below.
        nodes.resize(node.number() - firstNumber + 1);
        nodes.back() = &node;
        return true;
    });
    // A record has 12 bytes; of 30, two records are read and the last 6 bytes ignored.
    for (size_t i = 0; i + 12 <= ways.size(); i += 12) {
        const auto number = [&](size_t at) {
            // The top byte is widened first, since 128 or more shifted by 24 would not fit an int.
            return ways[i + at] | ways[i + at + 1] << 8 | ways[i + at + 2] << 16 |
                   std::uint32_t(ways[i + at + 3]) << 24;
        };
        const auto nodeAt = [&](std::uint32_t index) {
            if (index >= nodes.size() || !nodes[index]) throw QuenCore::FormatError("a way leads to no node");
            return nodes[index];
        };
        nodeAt(number(0))->connections.push_back({nodeAt(number(4)), number(8)});
    }
}

} // namespace

NavSystem::NavSystem() : previous_(newest) { newest = this; }

NavSystem::~NavSystem() {
    clear();
    // Looks for the pointer that leads here, so a system in the middle of the chain can go as
    // well: of A, B and C, when B ends, C's previous_ becomes A.
    for (NavSystem** system = &newest; *system; system = &(*system)->previous_) {
        if (*system != this) continue;
        *system = previous_;
        break;
    }
}

NavSystem* NavSystem::active() { return newest; }

bool NavSystem::load(QuenCore::ByteView file, std::span<const GraphKind> kinds) {
    clear();
    try {
        const auto ground = std::make_shared<TriangleGraph>(readGround(file), nodeNumbers_);
        if (ground->CountNodes() == 0) throw QuenCore::FormatError("it has no ground to walk on");
        // The graph has numbered its nodes from nodeNumbers_ up; this reserves them before
        // anything else is numbered.
        takeNumbers(std::uint32_t(ground->CountNodes()));
        add(ground);
        if (!kinds.empty()) readOthers(file, kinds);
        return true;
    } catch (const QuenCore::Error& error) {
        // The ground is already added when readOthers throws, so it has to go too.
        clear();
        QuenCore::Log::Error("Can't read the navigation file: " + error.text());
        return false;
    }
}

void NavSystem::readOthers(QuenCore::ByteView file, std::span<const GraphKind> kinds) {
    const engine::GltfFile gltf(file);
    if (gltf.model().scenes.empty()) return;
    const auto extras = engine::GltfFile::extrasOf(gltf.model().scenes.front().extras_json_string);
    const QuenCore::Value& list = extras->get("graphs");
    if (!list.isArray()) return;
    for (const QuenCore::Value& entry : *list.array()) {
        const QuenCore::ASObject& settings = *entry.object();
        const auto kind = std::ranges::find(kinds, settings.get("kind").ToString(), &GraphKind::name);
        if (kind == kinds.end()) continue;
        const auto view = [&](std::string_view key) {
            return gltf.viewed(QuenCore::Convert::toInt32(settings.get(key)));
        };
        // Kept, because the visit below raises nodeNumbers_, while readWays counts from the old
        // value.
        const std::uint32_t first = nodeNumbers_;
        const std::shared_ptr<NavGraph> graph = kind->read(settings, view("nodes"), first);
        graph->GetNodes([this](const NavNode& node) {
            nodeNumbers_ = std::max(nodeNumbers_, node.number() + 1);
            return true;
        });
        readWays(*graph, first, view("ways"));
        add(graph);
    }
}

void NavSystem::add(std::shared_ptr<NavGraph> graph) {
    graph->index_ = std::uint32_t(graphs_.size());
    graphs_.push_back(std::move(graph));
}

void NavSystem::clear() {
    // Marks the nodes first, since somebody may hold a graph beyond this. nodeNumbers_ runs on, so
    // the old numbers aren't given out again.
    for (const auto& graph : graphs_) graph->onRemoved();
    graphs_.clear();
}

// Returns the first of the numbers taken: at 40, taking 3 gives 40 and leaves 43.
std::uint32_t NavSystem::takeNumbers(std::uint32_t count) { return std::exchange(nodeNumbers_, nodeNumbers_ + count); }

NearestNode NavSystem::GetNearest(const Vector3& point, const NavConstraint& constraint) const {
    NearestNode best;
    for (const auto& graph : graphs_) {
        if (!(constraint.graphMask & graph->mask())) continue;
        const NearestNode found = graph->GetNearest(point, constraint);
        if (!found) continue;
        if (!best || (found.point - point).lengthSquared() < (best.point - point).lengthSquared()) best = found;
    }
    return best;
}

// --- Which nodes are connected

namespace {

// Sets of connected nodes. A node points towards the leader of its set, the lowest number in it,
// which points to itself.
class Groups {
public:
    explicit Groups(size_t count) : leader_(count) { std::iota(leader_.begin(), leader_.end(), 0u); }

    // Shortens the chain while walking it: with 5 leading to 3 and 3 to 1, leader_[5] becomes 1.
    std::uint32_t of(std::uint32_t node) {
        while (leader_[node] != node) node = leader_[node] = leader_[leader_[node]];
        return node;
    }
    void join(std::uint32_t a, std::uint32_t b) { leader_[std::max(of(a), of(b))] = std::min(of(a), of(b)); }

private:
    std::vector<std::uint32_t> leader_;
};

} // namespace

void NavSystem::floodFill() {
    Groups anyWay(nodeNumbers_), bothWays(nodeNumbers_);
    const auto visitAll = [&](QuenCore::FunctionRef<bool(NavNode&)> visit) {
        for (const auto& graph : graphs_) graph->GetNodes(visit);
    };
    visitAll([&](NavNode& node) {
        for (const NavConnection& way : node.connections) {
            anyWay.join(node.number(), way.node->number());
            // A way without a way back joins its nodes in anyWay alone.
            if (way.node->leadsTo(node)) bothWays.join(node.number(), way.node->number());
        }
        return true;
    });
    // A second round, since a leader may change until the last connection is joined.
    visitAll([&](NavNode& node) {
        node.area = anyWay.of(node.number());
        node.originArea = bothWays.of(node.number());
        return true;
    });
}

} // namespace navigation
