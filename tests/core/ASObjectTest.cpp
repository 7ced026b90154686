#include "core/ASObject.h"

#include "core/ASArray.h"
#include "core/Errors.h"

#include <gmock/gmock.h>

using namespace QuenCore;
using testing::ElementsAre;

namespace {

constexpr std::string_view kNullKey;

std::vector<std::string> keys(const ObjectRef& object) {
    std::vector<std::string> keys;
    for (const auto& [key, value] : *object) keys.emplace_back(key);
    return keys;
}

} // namespace

TEST(ASObject, TellsAbsentFromNull) {
    const ObjectRef object = ASObject::make({{"null", nullptr}, {"five", 5}, {"text", "x"}, {"half", 0.5f}});
    EXPECT_TRUE(object->get("absent").isNull());
    EXPECT_TRUE(object->get(kNullKey).isNull());
    EXPECT_TRUE(object->hasOwnProperty("null"));
    EXPECT_EQ(object->getInteger("null", 7), 0);
    EXPECT_EQ(object->getInteger("absent", 7), 7);
    EXPECT_EQ(object->getDouble("absent", 0.1f), static_cast<double>(0.1f));
    EXPECT_EQ(object->tryGet("absent", Text("x")), "x");
    EXPECT_TRUE(object->tryGet("null", Text("x")).isNull());
    EXPECT_THROW(object->tryGet("null", 7), CastError);
    EXPECT_THROW(object->tryGet("five", std::int64_t{7}), CastError);
    EXPECT_THROW(object->tryGet("five", 7.0f), CastError);
    EXPECT_EQ(object->tryGet("half", 7.0f), 0.5f);
}

TEST(ASObject, RefusesNullAndDoubledKeys) {
    const ObjectRef object = ASObject::make({{"a", 1}});
    EXPECT_THROW(object->put(kNullKey, 1), ArgumentError);
    EXPECT_THROW(object->hasOwnProperty(kNullKey), ArgumentError);
    EXPECT_THROW(object->delete_(kNullKey), ArgumentError);
    EXPECT_THROW(object->getFloat(kNullKey, 1), ArgumentError);
    EXPECT_THROW(object->tryGet(kNullKey, 1), ArgumentError);
    EXPECT_THROW(object->add("a", 2), ArgumentError);
    EXPECT_EQ(object->get("a"), Value(1));
}

TEST(ASObject, KeepsTheOrderOfItsKeys) {
    const ObjectRef object = ASObject::make({{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}});
    object->delete_("b");
    object->delete_("c");
    object->put("a", 5);
    EXPECT_EQ(object->size(), 2);
    const ObjectRef clone = object->shallowClone();
    for (const char* key : {"e", "f", "g"}) {
        object->put(key, 0);
        clone->put(key, 0);
    }
    EXPECT_THAT(keys(object), ElementsAre("a", "f", "e", "d", "g")); // the place freed last is taken first
    EXPECT_THAT(keys(clone), ElementsAre("a", "d", "e", "f", "g"));
    object->clear();
    object->put("b", 1);
    EXPECT_THAT(keys(object), ElementsAre("b"));
}

TEST(ASObject, FindsEachOfManyKeys) {
    const ObjectRef object = ASObject::make();
    for (int round = 0; round < 3; round++) {
        for (int i = 0; i < 1000; i++) object->put(std::to_string(i), i + round);
        for (int i = 0; i < 1000; i += 2) EXPECT_TRUE(object->delete_(std::to_string(i)));
        EXPECT_EQ(object->size(), 500);
        for (int i = 0; i < 1000; i++) ASSERT_EQ(object->getInteger(std::to_string(i), -1), i % 2 ? i + round : -1);
    }
}

TEST(ASObject, NoticesAChangeWhileItIsWalked) {
    const ObjectRef object = ASObject::make({{"a", 1}, {"b", 2}});
    const auto walkAnd = [&](auto change) {
        for (const auto& [key, value] : *object) change(key);
    };
    EXPECT_THROW(walkAnd([&](auto key) { object->put(key, 3); }), InvalidOperationError);
    EXPECT_THROW(walkAnd([&](auto) { object->put("c", 3); }), InvalidOperationError);
    EXPECT_THROW(walkAnd([&](auto) { object->delete_("c"); }), InvalidOperationError);
    for (const std::string_view key : object->keys()) object->delete_(key);
    EXPECT_EQ(object->size(), 0);
}

TEST(ASObject, DeepCopiesShareNoContainers) {
    const ObjectRef object = ASObject::make({{"o", ASObject::make({{"x", 1}})}, {"a", ASArray::make({1})}});
    const ObjectRef copy = object->copyDeep(), clone = object->shallowClone();
    copy->get("o").object()->put("x", 2);
    copy->get("a").array()->push(2);
    EXPECT_EQ(object->get("o").object()->get("x"), Value(1));
    EXPECT_EQ(object->get("a").array()->length(), 1);
    EXPECT_EQ(clone->get("o"), object->get("o"));
}

TEST(ASObject, HasATextForLogs) {
    EXPECT_EQ(ASObject::make({{"a", 1}, {"b", nullptr}})->ToString(), "(QuenCore.ASObject) : a : 1, b : , ");
    EXPECT_EQ(
        ASObject::make({{"o", ASObject::make()}, {"l", ASArray::make({1})}, {"t", true}, {"f", 1.5f}})->ToString(),
        "(QuenCore.ASObject) : o : (QuenCore.ASObject) : , l : QuenCore.ASArray, t : True, f : 1.5, ");
}

// An object may go with the value that it is told to give up.
TEST(ASObject, MayHoldTheLastShareOfItself) {
    for (const int way : {0, 1, 2}) {
        ASObject* object = ASObject::make().detach();
        object->put("self", ObjectRef::adopt(object));
        if (way == 0) object->put("self", nullptr);
        if (way == 1) object->delete_("self");
        if (way == 2) object->clear();
    }
}
