#include "client/Util.h"

#include <gmock/gmock.h>

using namespace ZOL;
using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;
using testing::ElementsAre;

TEST(VexoUtil, ReadsNumbersFromTexts) {
    EXPECT_EQ(VexoUtil::ToVector3("1, 2"), (Vector3{1, 2, 0}));
    EXPECT_EQ(VexoUtil::ToVector2(""), (Vector2{0, 0}));
    EXPECT_EQ(VexoUtil::ToColor("1,0,0"), (engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(VexoUtil::ToColor("0,0,0,0.5"), (engine::Color{0, 0, 0, 0.5f}));
    const auto o = QuenCore::ASObject::make({{"x", 3}, {"y", 4}});
    EXPECT_EQ(VexoUtil::ToVector3_XY_XZ(o.get()), (Vector3{3, 0, 4}));
    EXPECT_EQ(VexoUtil::parseLong(*o, "q/z", 7), 7);
}

TEST(VexoUtil, WalksTreesLastChildFirst) {
    SceneObject* root = SceneObject::create("root");
    SceneObject* first = SceneObject::create("a", root);
    SceneObject::create("a1", first);
    SceneObject::create("b", root);
    std::vector<std::string> names;
    for (const SceneObject* found : VexoUtil::findObjectsRecursive(root, [](SceneObject&) { return true; }))
        names.push_back(found->name);
    EXPECT_THAT(names, ElementsAre("root", "b", "a", "a1"));
    root->destroyNow();
}

TEST(GameUtil, KnowsWhatLiesInAPolygon) {
    const std::vector<Vector2> square{{0, 0}, {4, 0}, {4, 2}, {0, 2}};
    EXPECT_TRUE(GameUtil::isPointInPolygon(square, {1, 1}));
    EXPECT_FALSE(GameUtil::isPointInPolygon(square, {5, 1}));
    EXPECT_FALSE(GameUtil::isPointInPolygon({}, {0, 0}));
    const engine::Bounds box = GameUtil::calcBounds(square);
    EXPECT_EQ(box.center, (Vector3{2, 0, 1}));
    EXPECT_EQ(box.size(), (Vector3{4, 0, 2}));
}

TEST(GameUtil, FindsWhereALineMeetsASphere) {
    const Vector3 from{-2, 0, 0}, to{-1, 0, 0};
    const auto hits = GameUtil::lineCircleIntersect(from, to, {}, 1);
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].t, 1);
    EXPECT_EQ(hits[1].position, (Vector3{1, 0, 0}));
    EXPECT_EQ(GameUtil::lineCircleIntersect(from, to, {0, 1, 0}, 1).size(), 1u);
    EXPECT_TRUE(GameUtil::lineCircleIntersect(from, from, {}, 2).empty());
}
