// Ways for groups, marked out in a scene.
#include "battle/view/NavPath.h"

#include "platform/engine/SceneObject.h"
#include "tests/render/World.h"

#include <gtest/gtest.h>

using engine::SceneObject, engine::Vector3;

namespace {

class NavPathTest : public ZOL::World {
protected:
    SceneObject* at(const char* name, SceneObject* parent, const Vector3& place) {
        SceneObject* object = SceneObject::create(name, parent);
        object->setPosition(place);
        return object;
    }

    SceneObject* const top = SceneObject::create("way");
    ZOL::NavPath& path = *top->add<ZOL::NavPath>();
};

} // namespace

TEST_F(NavPathTest, SpreadsAGroupOverItsEnd) {
    SceneObject* end = at("end", top, {10, 0, 0});
    end->setLocalScale({4, 1, 2});
    ZOL::NavGroup group = path.makeGroup();
    EXPECT_EQ(group._slotCountW, 4);
    EXPECT_EQ(group._slotCountH, 2);
    ASSERT_EQ(group._slots.size(), 8u);
    EXPECT_FLOAT_EQ(group._slots[0].x, 8.5f);
    EXPECT_FLOAT_EQ(group._slots[0].z, -0.5f);
    Vector3 place;
    for (int i = 0; i < 9; i++) EXPECT_EQ(group.allocateRandomSlot(place), i % 8);

    path.slotSeparation = 0;
    group = path.makeGroup();
    EXPECT_EQ(group.allocateRandomSlot(place), -1);
    EXPECT_FLOAT_EQ(place.x, 10);
}

TEST_F(NavPathTest, ReachesToBothSidesOfItsNodes) {
    SceneObject* nodes = SceneObject::create("nodes", top);
    at("a", nodes, {0, 0, 0})->setLocalScale({3, 1, 2});
    at("b", nodes, {0, 0, 5});
    const ZOL::NavGroup group = path.makeGroup();
    ASSERT_EQ(group._pathExtent.size(), 2u);
    EXPECT_FLOAT_EQ(std::abs(group._pathExtent[0].x), 1);
    EXPECT_FLOAT_EQ(group._pathExtentSize[0], 3);
    EXPECT_FLOAT_EQ(group._pathSpawnFwdExtent.z, 2);
    EXPECT_EQ(path._debugGetNodeNames(), (std::vector<std::string>{"a", "b"}));
}
