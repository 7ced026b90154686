// The air above a square with a house in it.
#include "core/Errors.h"
#include "platform/engine/physics/Collider.h"
#include "shooter/paths/QuenABPath.h"
#include "shooter/paths/VoxelGraph.h"
#include "tests/platform/engine/GltfWriter.h"
#include "tests/platform/engine/SceneFixture.h"

using namespace ZOL;
using engine::Vector3;

namespace {

class Air : public engine::EmptyScene {
protected:
    Air() {
        auto* house = engine::SceneObject::create("House");
        house->setPosition({0, 5, 0});
        house->add<engine::BoxCollider>()->setSize({4, 10, 4});
    }

    static bool leads(const VoxelNode* from, const VoxelNode* to) { return from->leadsTo(*to); }

    const VoxelGraph::Box box{.center = {0, 12.5f, 0}, .size = {25, 25, 25}};
};

void put(QuenCore::Bytes& bytes, std::uint32_t number) {
    for (int i = 0; i < 4; i++) bytes.push_back(std::uint8_t(number >> (8 * i)));
}

} // namespace

TEST_F(Air, IsFreeRoundTheHouse) {
    VoxelGraph air(box);
    ASSERT_TRUE(air.scan(0));
    EXPECT_EQ(air.CountNodes(), 125);
    EXPECT_FALSE(air.getNode(2, 0, 2)->walkable); // in the house
    EXPECT_FALSE(air.getNode(2, 2, 2)->walkable); // close above it
    EXPECT_TRUE(air.getNode(2, 3, 2)->walkable);
    EXPECT_TRUE(air.getNode(0, 0, 0)->walkable);
    EXPECT_EQ(air.getNode(5, 0, 0), nullptr);

    const auto at = [&](int x, int y, int z) { return air.getNode(x, y, z); };
    EXPECT_TRUE(leads(at(0, 0, 0), at(1, 0, 0)) && leads(at(1, 0, 0), at(0, 0, 0)));
    EXPECT_TRUE(leads(at(0, 0, 0), at(1, 1, 0)));
    EXPECT_FALSE(leads(at(1, 1, 0), at(0, 0, 0)));
    EXPECT_FALSE(leads(at(0, 0, 0), at(0, 1, 0))); // never straight up
    EXPECT_FALSE(leads(at(1, 0, 2), at(2, 0, 1))); // past the house's corner
}

// A level's file holds ground and air; who flies finds his way in the one alone, and what was flown is dearer.
TEST_F(Air, ComesWithTheLevel) {
    VoxelGraph scanned(box);
    scanned.scan(0);
    QuenCore::Bytes ways;
    scanned.GetNodes([&](navigation::NavNode& node) {
        for (const auto& way : node.connections)
            put(ways, node.number()), put(ways, way.node->number()), put(ways, way.cost);
        return true;
    });
    GltfWriter gltf;
    const int corners = gltf.floats("VEC3", {0, 0, 0, 9, 0, 0, 0, 0, 9}), order = gltf.shorts("SCALAR", {0, 1, 2});
    const int nodes = gltf.bytes(scanned.SerializeExtraInfo()), connections = gltf.bytes(ways);
    const std::string file =
        gltf.file(R"("scene": 0, "nodes": [{"mesh": 0}], "meshes": [{"primitives": [{"attributes": {"POSITION": )" +
                  std::to_string(corners) + R"(}, "indices": )" + std::to_string(order) +
                  R"(}]}], "scenes": [{"nodes": [0], "extras": {"graphs": [{"kind": "Voxels", "nodes": )" +
                  std::to_string(nodes) + R"(, "ways": )" + std::to_string(connections) +
                  R"(, "center": [0, 12.5, 0], "size": [25, 25, 25], "nodeSize": 5}]}}])");
    navigation::NavSystem system;
    ASSERT_TRUE(
        system.load({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()}, {&VoxelGraph::kKind, 1}));
    auto* air = system.firstGraph<VoxelGraph>();
    ASSERT_TRUE(air);
    EXPECT_EQ(air->SerializeExtraInfo().size(), scanned.SerializeExtraInfo().size());

    const auto search = [&] {
        auto path = QuenABPath::Construct({-10, 2, 0}, {10, 2, 0}, {}, nullptr);
        path->startEndConstraint.graphMask = air->mask();
        path->run();
        EXPECT_EQ(path->errorLog(), "");
        return std::vector(path->path);
    };
    const auto first = search();
    EXPECT_GE(first.size(), 5u);
    for (navigation::NavNode* node : first) {
        EXPECT_TRUE(node->walkable);
        if (node != first.front() && node != first.back()) node->addPenalty(10000);
    }
    EXPECT_NE(search(), first);

    // Cut off anywhere, or with a count that is too large, it is refused.
    const QuenCore::Bytes record = scanned.SerializeExtraInfo();
    for (const std::size_t size : {std::size_t(2), record.size() / 2, record.size() - 1})
        EXPECT_THROW(air->DeserializeExtraInfo(QuenCore::ByteView(record).first(size), 0), QuenCore::FormatError);
    EXPECT_THROW(air->DeserializeExtraInfo(QuenCore::Bytes{255, 255, 255, 127, 0, 0}, 0), QuenCore::FormatError);
}
