#include "core/ASArray.h"

#include "core/ASObject.h"
#include "core/Errors.h"
#include "core/Json.h"

#include <gmock/gmock.h>

using namespace QuenCore;
using testing::ElementsAre;

namespace {

std::string text(const ArrayRef& array) { return Json::encode(array); }

} // namespace

TEST(ASArray, GrowsWhereItIsWrittenAndNotWhereItIsRead) {
    const ArrayRef array = ASArray::make();
    array->put(2, "x");
    EXPECT_EQ(text(array), R"([null,null,"x"])");
    EXPECT_THROW(array->get(3), RangeError);
    EXPECT_THROW(array->get(-1), RangeError);
    EXPECT_THROW(array->put(-1, 0), RangeError);
    EXPECT_EQ(array->push(1), 4);
    EXPECT_EQ(array->pop(), Value(1));
    EXPECT_THROW(ASArray::make()->pop(), IndexError);
}

TEST(ASArray, ReplacesRanges) {
    const auto spliced = [](std::int32_t start, std::int32_t count, std::initializer_list<Value> values) {
        const ArrayRef array = ASArray::make({0, 1, 2, 3});
        array->splice(start, count, std::span(values.begin(), values.size()));
        return text(array);
    };
    EXPECT_EQ(spliced(1, 2, {}), "[0,3]");
    EXPECT_EQ(spliced(1, 2, {"a", "b", "c"}), R"([0,"a","b","c",3])");
    EXPECT_EQ(spliced(4, 0, {4}), "[0,1,2,3,4]");
    EXPECT_EQ(spliced(0, 4, {}), "[]");
    EXPECT_THROW(spliced(5, 0, {}), RangeError);
    EXPECT_THROW(spliced(3, 2, {}), RangeError);
    EXPECT_THROW(spliced(3, -1, {}), RangeError);

    const ArrayRef array = ASArray::make({1, 2});
    EXPECT_EQ(array->concat(array), array);
    EXPECT_EQ(text(array), "[1,2,1,2]");
    EXPECT_THROW(array->concat(nullptr), ArgumentError);
}

TEST(ASArray, SearchesByKindAndValue) {
    const ArrayRef nested = ASArray::make();
    const ArrayRef array = ASArray::make({"a", 1, std::int64_t{1}, nullptr, nested, "a"});
    EXPECT_EQ(array->indexOf(std::int64_t{1}), 2);
    EXPECT_EQ(array->indexOf(1.0f), -1);
    EXPECT_EQ(array->indexOf(nullptr), 3);
    EXPECT_EQ(array->indexOf(nested), 4);
    EXPECT_FALSE(array->contains(ASArray::make()));
    EXPECT_EQ(array->lastIndexOf("a"), 5);
    EXPECT_EQ(array->lastIndexOf("a", 4), 0);
    EXPECT_THROW(array->lastIndexOf("a", 6), RangeError);
    EXPECT_TRUE(array->remove("a"));
    EXPECT_EQ(array->indexOf("a"), 4);
}

TEST(ASArray, SortsObjectsByAKey) {
    const auto sorted = [](std::string_view json, std::uint32_t flags) {
        const ArrayRef array = Json::decode(json).array();
        array->sortOn("k", flags);
        return text(array);
    };
    constexpr auto kNumbers = R"([{"k":3},{"k":"1"},{}])", kTexts = R"([{"k":"b"},{"k":"B"},{"k":"a"},{"k":10},{}])";
    EXPECT_EQ(sorted(kNumbers, ASArray::SORTFLAG_NUMERIC), R"([{},{"k":"1"},{"k":3}])");
    EXPECT_EQ(sorted(kNumbers, ASArray::SORTFLAG_NUMERIC | ASArray::SORTFLAG_DESCENDING), R"([{"k":3},{"k":"1"},{}])");
    EXPECT_EQ(sorted(kTexts, 0), R"([{},{"k":10},{"k":"a"},{"k":"b"},{"k":"B"}])");
    EXPECT_THROW(sorted("[{},null]", 0), CastError);
    EXPECT_THROW(sorted(R"([{"k":{}},{}])", 0), CastError);

    const ArrayRef array = ASArray::make({3, 1, 2});
    EXPECT_THROW(array->sort([&](const Value&, const Value&) { return array->push(0); }), InvalidOperationError);
}

TEST(ASArray, ConvertsItsElements) {
    const ArrayRef array = ASArray::make({1, 2.5f, "3", true});
    EXPECT_THAT(array->toList<std::int32_t>(), ElementsAre(1, 2, 3, 1));
    EXPECT_THAT(array->toList<float>(), ElementsAre(1, 2.5f, 3, 1));
    EXPECT_THAT(array->toList<std::string>(), ElementsAre("1", "2.5", "3", "True"));
    EXPECT_THROW(ASArray::make({nullptr})->toList<std::int32_t>(), CastError);
    EXPECT_THROW(ASArray::make({array})->toList<std::string>(), CastError);
    EXPECT_TRUE(ASArray::make({nullptr})->toList<Text>()[0].isNull());

    const auto odd = [](const Value&, std::int32_t index, const ASArray&) { return index % 2 == 1; };
    EXPECT_EQ(text(array->filter(odd)), R"([2.5,true])");
}
