/*
 * Keeps a box of cells as navigation nodes and finds the nearest one to a point. The nodes come
 * either from scan, which tests the scene's colliders and links free cells, or from
 * DeserializeExtraInfo, which reads a record laid out as SerializeExtraInfo writes it. Both fill
 * the same list, where a node's place follows from its cell's x, y and z, and both number the
 * nodes upwards from firstNumber. A record may leave slots empty, so the code that walks the list
 * skips null entries. kKind builds a graph from settings and such a record.
 */
#include "shooter/paths/VoxelGraph.h"

#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Vec3.h"
#include "platform/engine/physics/Physics.h"

namespace ZOL {

using namespace QuenCore;
using engine::Vector3;
using navigation::NavNode;

// Replaces one byte and leaves the other three alone. Direction 1 has shift 8: with all bits set
// before, the value 0x12 gives 0xFFFF12FF. Only the two lowest bits of dir count, so 5 means 1.
void VoxelNode::SetConnectionValue(int dir, std::uint8_t value) {
    const int shift = 8 * (dir & 3);
    gridConnections = (gridConnections & ~(0xFFu << shift)) | std::uint32_t(value) << shift;
}

namespace {

int cellsIn(float length, float cell) {
    constexpr float kRounding = 1e-4f; // 2.9999 are 3
    // A length of 14 with cells of 5 gives 2.8 and so 2 cells. A cell size of zero or less gives
    // none, which also keeps the division away from zero.
    return cell > 0 ? std::max(Round::down<int>(length / cell + kRounding), 0) : 0;
}

} // namespace

VoxelGraph::VoxelGraph(const Box& box)
    : box_(box), width_(cellsIn(box.size.x, box.nodeSize)), height_(cellsIn(box.size.y, box.nodeSize)),
      depth_(cellsIn(box.size.z, box.nodeSize)) {}

// Cells are laid out around the box's centre, so a remainder that holds no whole cell is split
// evenly between both sides. With 3 cells of 5 along x, cell 0 lies at (0.5 - 1.5) * 5 = -5 from
// the centre, before the rotation.
Vector3 VoxelGraph::centerOf(int x, int y, int z) const {
    const Vector3 cell{float(x) + 0.5f, float(y) + 0.5f, float(z) + 0.5f};
    const Vector3 middle{float(width_) / 2, float(height_) / 2, float(depth_) / 2};
    return box_.center + box_.rotation * ((cell - middle) * box_.nodeSize);
}

VoxelNode* VoxelGraph::getNode(int x, int y, int z) const {
    if (x < 0 || y < 0 || z < 0 || x >= width_ || y >= height_ || z >= depth_) return nullptr;
    // With a width of 4 and a height of 3, cell (1, 2, 1) is at (1 * 3 + 2) * 4 + 1 = 21. The size
    // is checked as well, since a record may hold fewer nodes than the box has cells.
    const auto index = std::size_t((z * height_ + y) * width_ + x);
    return index < nodes.size() ? nodes[index].get() : nullptr;
}

// --- Making it

namespace {

constexpr float kNodeRadiusCheck = 2.5f, kDownDistCheck = 5;

bool touchesAnything(const Vector3& place) {
    // Room for one hit is enough, as only its presence matters.
    engine::Ref<engine::Collider> hit[1];
    return engine::Physics::touchSphere(place, kNodeRadiusCheck, hit) > 0;
}

// A free place isn't below height 0, has no collider within 2.5 of it and none within 5 straight
// down.
bool isFree(const Vector3& place) {
    return place.y >= 0 && !touchesAnything(place) &&
           !engine::Physics::hitsAnything({place, -Vector3::up}, kDownDistCheck);
}

struct Offset {
    int x, y, z;
};
constexpr Offset kNeighbours[] = {
    {1, 0, 0},  {-1, 0, 0}, {0, 0, 1},  {0, 0, -1},  {1, 1, 0},   {-1, 1, 0},  {1, -1, 0},
    {0, 1, 1},  {0, -1, 1}, {0, 1, -1}, {1, 0, 1},   {-1, 0, 1},  {1, 0, -1},  {1, 1, 1},
    {-1, 1, 1}, {1, -1, 1}, {1, 1, -1}, {-1, 1, -1}, {1, -1, -1}, {-1, -1, 1}, {-1, -1, -1},
};

} // namespace

bool VoxelGraph::scan(std::uint32_t firstNumber) {
    constexpr int kMostCells = 1024;
    // Tested before the list is cleared, so a refused scan leaves the old nodes as they were.
    if (std::max({width_, height_, depth_}) > kMostCells) {
        Log::Error("One of the grid's sides is longer than 1024 nodes");
        return false;
    }
    nodes.clear();
    const auto visitCells = [this](auto&& visit) {
        for (int z = 0; z < depth_; z++)
            for (int y = 0; y < height_; y++)
                for (int x = 0; x < width_; x++) visit(x, y, z);
    };
    // Visits x fastest, then y, then z, which is the order that getNode's index relies on.
    visitCells([&](int x, int y, int z) {
        const Vector3 place = centerOf(x, y, z);
        nodes.push_back(std::make_unique<VoxelNode>(*this, firstNumber + std::uint32_t(nodes.size())));
        nodes.back()->position = navigation::IntPoint(place);
        nodes.back()->walkable = isFree(place);
    });
    // Needs a pass of its own: a connection may lead to a cell that comes later in the list, and
    // whether that one is walkable must be known by then.
    visitCells([&](int x, int y, int z) {
        VoxelNode& node = *getNode(x, y, z);
        if (!node.walkable) return;
        for (const Offset& offset : kNeighbours) addConnection(node, x + offset.x, y + offset.y, z + offset.z);
    });
    return true;
}

// One way only. A ball must fit through all the way: it is tried in small steps.
void VoxelGraph::addConnection(VoxelNode& startNode, int x, int y, int z) const {
    VoxelNode* to = getNode(x, y, z);
    if (!to || !to->walkable) return;
    const Vector3 start(startNode.position), way = Vector3(to->position) - start;
    // Steps are at most a quarter of the radius long, 0.625. Cells 5 apart give 5 / 0.625 + 1 = 9
    // steps and 8 places to try between them; the two ends were tested when the nodes were made.
    const int steps = int(way.length() / (kNodeRadiusCheck / 4)) + 1;
    for (int i = 1; i < steps; i++) {
        if (touchesAnything(start + way * (float(i) / float(steps)))) return;
    }
    startNode.connections.push_back({to, 1});
}

// --- Nodes in a navigation file

namespace {

constexpr std::int32_t kNoNode = -1;

// Lowest byte first: 0x1234 with size 2 becomes 0x34, 0x12. Reader::take is the counterpart and
// must be given the same sizes.
void put(Bytes& bytes, std::uint32_t number, int size = 4) {
    for (int i = 0; i < size; i++) bytes.push_back(std::uint8_t(number >> (8 * i)));
}

class Reader {
public:
    explicit Reader(ByteView bytes) : rest_(bytes) {}

    std::uint32_t take(int size = 4) {
        // Checked before a byte is read, so a short record ends in a FormatError and not in a read
        // past its end.
        if (rest_.size() < std::size_t(size)) throw FormatError("the voxels' record is cut off");
        std::uint32_t number = 0;
        for (int i = 0; i < size; i++) number |= std::uint32_t(rest_[std::size_t(i)]) << (8 * i);
        rest_ = rest_.subspan(std::size_t(size));
        return number;
    }
    std::size_t left() const { return rest_.size(); }

private:
    ByteView rest_;
};

} // namespace

// Writes the count, or -1 for an empty list, then an entry for each slot. A missing node takes
// just its 4-byte marker of -1; a present one takes 42 bytes, marker included.
Bytes VoxelGraph::SerializeExtraInfo() const {
    Bytes record;
    put(record, nodes.empty() ? std::uint32_t(kNoNode) : std::uint32_t(nodes.size()));
    for (const auto& node : nodes) {
        put(record, node ? 0 : std::uint32_t(kNoNode));
        if (!node) continue;
        put(record, node->penalty);
        // Bit 0 tells whether the node is walkable, the top byte holds the graph's index. Reading
        // uses only the bit.
        put(record, std::uint32_t(node->walkable) | index() << 24);
        // The position is written twice, and the reader takes both.
        for (int i = 0; i < 2; i++)
            for (const std::int32_t part : {node->position.x, node->position.y, node->position.z})
                put(record, std::uint32_t(part));
        put(record, node->gridFlags, 2);
        put(record, node->gridConnections);
    }
    return record;
}

void VoxelGraph::DeserializeExtraInfo(ByteView record, std::uint32_t firstNumber) {
    nodes.clear();
    Reader reader(record);
    const auto count = std::int32_t(reader.take());
    if (count == kNoNode) return;
    // Each entry takes at least 4 bytes, so a larger count can't be true. This stops a broken
    // record before memory is reserved for it.
    if (count < 0 || std::size_t(count) > reader.left() / 4) throw FormatError("the voxels' record is broken");
    nodes.reserve(std::size_t(count));
    for (std::int32_t i = 0; i < count; i++) {
        nodes.emplace_back();
        // The slot stays null but keeps its place, so later nodes get the right index and number.
        if (std::int32_t(reader.take()) == kNoNode) continue;
        nodes.back() = std::make_unique<VoxelNode>(*this, firstNumber + std::uint32_t(i));
        VoxelNode& node = *nodes.back();
        node.penalty = reader.take();
        node.walkable = reader.take() & 1;
        for (int k = 0; k < 2; k++) { // the second one counts
            node.position.x = std::int32_t(reader.take());
            node.position.y = std::int32_t(reader.take());
            node.position.z = std::int32_t(reader.take());
        }
        node.gridFlags = std::uint16_t(reader.take(2));
        node.gridConnections = reader.take();
    }
}

const navigation::GraphKind VoxelGraph::kKind{
    "Voxels", [](const ASObject& settings, ByteView record, std::uint32_t firstNumber) {
        const auto vector = [&](std::string_view key) {
            const Vec3 read = Vec3::newFromFloatASArray(settings.get(key).array());
            return Vector3{read.x, read.y, read.z};
        };
        const auto graph = std::make_shared<VoxelGraph>(Box{.center = vector("center"),
                                                            .size = vector("size"),
                                                            .rotation = engine::Quaternion::euler(vector("rotation")),
                                                            .nodeSize = Convert::toFloat(settings.get("nodeSize"))});
        graph->DeserializeExtraInfo(record, firstNumber);
        return std::shared_ptr<navigation::NavGraph>(graph);
    }};

// --- Questions

int VoxelGraph::CountNodes() const {
    return int(std::ranges::count_if(nodes, [](const auto& node) { return node != nullptr; }));
}

// Stops as soon as visit returns false.
void VoxelGraph::GetNodes(FunctionRef<bool(NavNode&)> visit) const {
    for (const auto& node : nodes) {
        if (node && !visit(*node)) return;
    }
}

navigation::NearestNode VoxelGraph::GetNearest(const Vector3& point,
                                               const navigation::NavConstraint& constraint) const {
    navigation::NearestNode best;
    float least = std::numeric_limits<float>::infinity();
    for (const auto& node : nodes) {
        if (!node) continue;
        const Vector3 place(node->position);
        const float distance = (place - point).lengthSquared();
        // The distance is compared first, so the constraint is asked only about nodes that would
        // win. Of equally near nodes the first in the list stays.
        if (distance >= least || !constraint.accepts(*node)) continue;
        least = distance;
        best = {node.get(), place};
    }
    // An empty graph has nothing to find and stays silent.
    if (!best && !nodes.empty()) Log::Error("Failed node search");
    return best;
}

} // namespace ZOL
