#include "client/ReflectionHelper.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;

namespace {

struct Place {
    float x = 0, y = 0;
    REFLECTED(Place);
};
struct Squad {
    Place pos;
    std::vector<std::string> items;
    REFLECTED(Squad);
};
DESCRIBE(Place, FIELD(x), FIELD(y));
DESCRIBE(Squad, FIELD(pos), FIELD(items));

} // namespace

TEST(ReflectionHelper, FollowsThePathsOfEditors) {
    EXPECT_EQ(ReflectionHelper::GetMemberName(&Squad::items), "items");

    Squad a{.pos = {1, 2}, .items = {"axe", "rope", "lamp"}}, b{.items = {"axe"}};
    const std::vector<Squad*> both{&a, &b};
    using ReflectionHelper::GetNestedObjects;
    EXPECT_THAT(GetNestedObjects(both, "pos.y"), ElementsAre(Value(2.0f), Value(0.0f)));
    const auto second = GetNestedObjects(both, "items.Array.data[1]");
    EXPECT_EQ(second[0], Value("rope"));
    EXPECT_EQ(second[1].array()->length(), 1); // too short: the list itself

    ReflectionHelper::SetValuesByReflection(both, "pos.x", Value(5));
    EXPECT_EQ(a.pos.x + b.pos.x, 10);
    ReflectionHelper::SetValuesByReflection(both, "items.Array.data[0]", {Value("saw"), Value("spade")});
    EXPECT_EQ(a.items[0] + b.items[0], "sawspade");

    EXPECT_THROW(GetNestedObjects(both, "pos.z"), ReflectionHelperException);
    EXPECT_THROW(GetNestedObjects(both, "pos.Array.data[0]"), InvalidOperationError);
    EXPECT_THROW(GetNestedObjects(both, "items.Array.data[x]"), FormatError);
    EXPECT_THROW(ReflectionHelper::SetValuesByReflection(both, "size", Value(1)), ReflectionHelperException);
}
