#include "core/Util.h"

#include "core/ASMap.h"
#include "core/ColorRGBA.h"
#include "core/Errors.h"
#include "core/KVR.h"

#include <gmock/gmock.h>

#include <map>

using namespace QuenCore;
using testing::ElementsAre;

TEST(Util, CompareVals) {
    const Value null{}, object = ASObject::make({{"k", 1}}), array = ASArray::make({"k"});
    const Value map = Value::box(std::map<std::string, Value>{{"k", 1}});
    const Value typed = Value::box(std::make_shared<ASMap<std::string, int>>(ASMap<std::string, int>{{"k", 1}}));
    const std::int64_t long5 = 5;
    const struct {
        const char* condition;
        Value val1, val2;
        bool result;
    } cases[] = {
        {"eq", 5, 5, true},
        {"==", "a", "a", true},
        {"'==", "a", "A", false},
        {"eq", 5, 5.0f, false},
        {"eq", 5, long5, false},
        {"ne", 5, long5, true},
        {"!=", object, object, false},
        {"in", "abcd", "bc", true},
        {"in", 1234, 23, true},
        {"in", "abcd", "BC", false},
        {"ni", "abcd", "x", true},
        {"ge", "10", "9", true},
        {"gt", 5, 5.0f, false},
        {">=", 5, 5.0f, true},
        {"lt", "b", "a", false},
        {"<", "10", "9a", true}, // as texts
        {"le", "a", "A", true},  // in collation order
        {"containsKey", object, "k", true},
        {"containsKey", object, "x", false},
        {"containsKey", array, "k", false},
        {"containsKey", map, "k", true},
        {"notContainsKey", map, "x", true},
        {"containsKey", typed, "k", true},
        {"containsKey", typed, "x", false},
        {"notContainsKey", typed, "x", true},
        {"notContainsKey", typed, "k", false},
        {"containsKey", object, null, false},
        {"notContainsKey", object, "x", true},
        {"notContainsKey", object, "k", false},
        {"notContainsKey", array, "x", false},
        {"notContainsKey", object, null, false},
        {"EQ", 5, 5, false},
        {"", 5, 5, false},
        // a missing value
        {"eq", null, null, true},
        {"eq", null, 0, false},
        {"ne", null, 0, true},
        {"in", null, "", false},
        {"ni", "a", null, true},
        {"ge", null, null, false},
        {"le", null, 5, false},
        {"lt", 5, null, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Util::compareVals(c.condition, c.val1, c.val2), c.result)
            << c.val1.ToString() << " " << c.condition << " " << c.val2.ToString();
    }
}

TEST(Util, CopiesAndMergesDynamicData) {
    const ObjectRef inner = ASObject::make({{"n", 1}}), outer = ASObject::make({{"inner", inner}, {"a", 1}});
    const ObjectRef copy = Util::cloneJsonObject(outer).object();
    copy->get("inner").object()->put("n", 2);
    EXPECT_EQ(inner->get("n"), Value(1));
    EXPECT_EQ(Util::cloneJsonObject("text"), Value("text"));

    const ObjectRef target = ASObject::make({{"a", 0}, {"kept", true}});
    EXPECT_EQ(Util::mergeDictionary(target, outer), target);
    EXPECT_EQ(target->get("inner").object(), inner.get()) << "shared, not copied";
    EXPECT_THAT(target->keys(), ElementsAre("a", "kept", "inner"));
    EXPECT_EQ(Util::mergeDictionary(target, target)->size(), 3);
    EXPECT_THROW(Util::mergeDictionary(target, nullptr), NullReferenceError);
}

TEST(Util, ConvertsPlainContainers) {
    const ArrayRef array = ASArray::make({1, 2});
    EXPECT_EQ(Util::convertToArray(array), array);
    EXPECT_EQ(Util::convertToArray(nullptr)->length(), 0);
    EXPECT_EQ(Util::convertToArray(7)->get(0), Value(7));
    const Value list = Value::box(std::vector<Value>{1, "b"});
    EXPECT_EQ(Util::convertToArray(list)->length(), 2);

    const Value map = Value::box(std::map<std::string, Value>{{"list", list}, {"n", 1}});
    const ObjectRef object = Util::ConvertToAS(map).object();
    ASSERT_TRUE(object);
    EXPECT_EQ(object->get("list").array()->get(1), Value("b"));
    EXPECT_EQ(Util::ConvertToAS(array), Value(array));
}

TEST(Util, ReadsGuidsAndLists) {
    const auto halves = Util::uuidToLong2("0123ABCD-4567-89ab-cdef-0123456789AB");
    ASSERT_TRUE(halves);
    EXPECT_EQ((*halves)[0], 0xCDEF0123456789ABu);
    EXPECT_EQ((*halves)[1], 0x0123ABCD456789ABu);
    EXPECT_FALSE(Util::uuidToLong2("0123abcd-4567-89ab-cdef-0123456789a"));
    EXPECT_FALSE(Util::uuidToLong2("0123abcd-4567-89ab-cdef-0123456789ag"));

    EXPECT_THAT(Util::ToArray<int>(" 1, -2 ,3", ','), ElementsAre(1, -2, 3));
    EXPECT_THAT(Util::ToArray<bool>("True;false", ';'), ElementsAre(true, false));
    EXPECT_THAT(Util::ToArray<std::string>("a,,b ", ','), ElementsAre("a", "", "b"));
    EXPECT_TRUE(Util::ToArray<int>("", ',').empty());
    EXPECT_THROW(Util::ToArray<int>("1,x", ','), FormatError);
    EXPECT_EQ(Util::ByteArrayToString(Util::StringToByteArray("é\xFF")), "é\uFFFD");
}

TEST(Util, MakesUrlsThatNoCacheKnows) {
    EXPECT_THAT(Util::makeNoCacheUrl("http://host/toc.jsn"), testing::MatchesRegex("http://host/toc.jsn\\?nc=[0-9]+"));
    EXPECT_THAT(Util::makeNoCacheUrl("http://host/a?b=1"), testing::MatchesRegex("http://host/a\\?b=1&nc=[0-9]+"));
    EXPECT_LT(std::stoi(Util::makeNoCacheString().substr(3)), 3'600'000);
}

TEST(ColorRGBA, ReadsUpToFourNumbers) {
    const auto parse = [](std::initializer_list<Value> values) {
        return ColorRGBA::parseObj(ASArray::make(values).get());
    };
    EXPECT_EQ(ColorRGBA::parseObj(nullptr), ColorRGBA::white);
    EXPECT_EQ(parse({}), ColorRGBA::white);
    EXPECT_EQ(parse({0.5f}), (ColorRGBA{0.5f, 1, 1, 1}));
    EXPECT_EQ(parse({0, 0, 0, 0.5f, 9}), (ColorRGBA{0, 0, 0, 0.5f}));
    EXPECT_EQ(parse({true, "0.25", nullptr}), (ColorRGBA{1, 0.25f, 0, 1}));
    EXPECT_THROW(parse({"red"}), FormatError);
}

TEST(KVR, IsOneTableForTheProcess) {
    EXPECT_TRUE(KVR::envVars().get("nobody set this").isNull());
    KVR::envVars().put("test", "value");
    EXPECT_EQ(KVR::envVars().get("test"), Value("value"));
    KVR::envVars().delete_("test");
}
