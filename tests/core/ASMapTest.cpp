#include "core/ASMap.h"
#include "core/ASVector.h"

#include <gmock/gmock.h>

#include <memory>

using namespace QuenCore;
using testing::ElementsAre;

TEST(ASMap, ReadsDefaultsForAbsentKeys) {
    ASMap<std::string, std::int32_t> counts{{"wood", 5}};
    EXPECT_EQ(counts["wood"], 5);
    EXPECT_EQ(counts["iron"], 0);
    EXPECT_EQ(counts[std::string_view()], 0);
    EXPECT_EQ(counts.size(), 1);
    EXPECT_EQ(counts.tryGet("iron", 7), 7);
    EXPECT_THROW(counts.tryGet(std::string_view(), 7), ArgumentError);
    EXPECT_THROW(counts.add("wood", 1), ArgumentError);
    EXPECT_EQ(counts.ToString(), "(QuenCore.ASMap) : wood : 5, ");
    EXPECT_EQ((ASMap<std::int32_t, std::shared_ptr<int>>()[3]), nullptr);
    for (const auto& [key, value] : counts) value++;
    EXPECT_EQ(counts["wood"], 6);
    EXPECT_THROW(for (const auto& [key, value] : counts) counts.put("iron", value), InvalidOperationError);
}

// With few entries, and with many, which are found by an index.
TEST(ASMap, GivesFreedPlacesToNewKeys) {
    for (const std::int32_t more : {0, 1000}) {
        ASMap<std::int32_t, std::int32_t> map{{-1, 0}, {-2, 0}, {-3, 0}};
        for (std::int32_t key = 0; key < more; key++) map.put(key, key);
        map.delete_(-1);
        map.delete_(-3);
        const ASMap copy = map;
        map.put(-4, 4);
        map.put(-5, 5);
        map.put(-2, 2);
        const std::vector<std::int32_t> keys = map.keys();
        EXPECT_THAT(std::vector(keys.begin(), keys.begin() + 3), ElementsAre(-5, -2, -4));
        EXPECT_EQ(copy.keys().front(), -2);
        EXPECT_EQ(map[-2] + map[-4] + map[-5], 11);
        EXPECT_FALSE(map.hasOwnProperty(-3));
        for (std::int32_t key = 0; key < more; key++) ASSERT_EQ(map[key], key);
    }
}

TEST(ASVector, ReadsDefaultsPastItsEnd) {
    ASVector<std::int64_t> vector{1, 2};
    EXPECT_EQ(vector[2], 0);
    EXPECT_EQ(vector[100], 0);
    EXPECT_THROW(vector[-1], RangeError);
    vector.put(4, 5);
    EXPECT_THAT(vector, ElementsAre(1, 2, 0, 0, 5));
    EXPECT_EQ(vector.push(6, 7), 7);
    EXPECT_EQ(vector.shift(), 1);
    EXPECT_EQ(vector.pop(), 7);
    EXPECT_EQ(vector.lastIndexOf(0), 2);
    EXPECT_EQ(vector.lastIndexOf(0, 1), 1);
    EXPECT_EQ(&vector.concat(vector), &vector);
    EXPECT_THAT(vector, ElementsAre(2, 0, 0, 5, 6, 2, 0, 0, 5, 6));
    EXPECT_THROW(vector.splice(9, 2), RangeError);
    EXPECT_THROW(ASVector<int>().shift(), RangeError);
    EXPECT_THROW(ASVector<int>().pop(), IndexError);
    EXPECT_EQ((ASVector<std::string>{"a", "b"}.ToString()), "(QuenCore.ASVector) : [a,b]");
    EXPECT_THAT(toASVector<std::int64_t>(*ASArray::make({1, 2.5f, "7"})), ElementsAre(1, 2, 7));
}
