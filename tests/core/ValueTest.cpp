#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Fix64.h"
#include "core/Json.h"

#include <gtest/gtest.h>

#include <limits>
#include <thread>

using namespace QuenCore;

TEST(Value, KeepsItsExactKind) {
    const std::string text(100, 'x');
    const Value values[] = {nullptr,
                            true,
                            5,
                            std::int64_t{5},
                            5u,
                            5.0f,
                            5.0,
                            "5",
                            "",
                            text,
                            ASObject::make(),
                            ASObject::make(),
                            ASArray::make(),
                            Value::box(Fix64(5)),
                            Value::box(std::int16_t{5})};
    for (const Value& a : values)
        for (const Value& b : values) EXPECT_EQ(a == b, &a == &b) << a.kindName() << ' ' << b.kindName();
    EXPECT_EQ(Value(text), Value(Text(text)));
    EXPECT_EQ(Value::box(Fix64(5)), Value::box(Fix64(5)));
    EXPECT_THROW(Value(5).as<std::int64_t>(), CastError);
    EXPECT_THROW(Value("x").object(), CastError);
    EXPECT_EQ(Value().as<ObjectRef>(), nullptr);
    EXPECT_TRUE(Value().as<Text>().isNull());
}

TEST(Value, GivesSharedRecordsAsTheirBases) {
    struct Named {
        std::string name;
    };
    struct Counted {
        int count = 0;
    };
    struct Stock : Counted, Named {};
    const auto stock = std::make_shared<Stock>();
    stock->name = "wood";
    const Value value = Value::box(stock);
    EXPECT_EQ(value.as<std::shared_ptr<Stock>>(), stock);
    EXPECT_EQ(value.as<std::shared_ptr<Named>>()->name, "wood");
    EXPECT_TRUE(value.is<std::shared_ptr<Counted>>());
    EXPECT_FALSE(value.is<std::shared_ptr<Text>>());
    EXPECT_THROW(value.as<std::shared_ptr<Text>>(), CastError);
    EXPECT_TRUE(Value::box(std::shared_ptr<Stock>()).isNull());
    EXPECT_EQ(Value().as<std::shared_ptr<Stock>>(), nullptr);
}

// Every kind as a 32-bit integer, as a float and as a truth; "!" and the name of an error where it doesn't convert.
TEST(Convert, FollowsTheTable) {
    const struct {
        Value value;
        const char *integer, *real, *truth;
    } cases[] = {
        {nullptr, "0", "0", "False"},
        {true, "1", "1", "True"},
        {-7, "-7", "-7", "True"},
        {std::int64_t{1} << 32, "!OverflowError", "4.294967E+09", "True"},
        {4294967295u, "!OverflowError", "4.294967E+09", "True"},
        {2.5f, "2", "2.5", "True"},
        {3.5f, "4", "3.5", "True"},
        {-0.5, "0", "-0.5", "True"},
        {1e300, "!OverflowError", "Infinity", "True"},
        {std::numeric_limits<float>::quiet_NaN(), "!OverflowError", "NaN", "True"},
        {" 12 ", "12", "12", "!FormatError"},
        {"12.5", "!FormatError", "12.5", "!FormatError"},
        {"-1,234.5e1", "!FormatError", "-12345", "!FormatError"},
        {"99999999999", "!OverflowError", "1E+11", "!FormatError"},
        {"+7", "7", "7", "!FormatError"},
        {"+-7", "!FormatError", "!FormatError", "!FormatError"},
        {"", "!FormatError", "!FormatError", "!FormatError"},
        {"1e", "!FormatError", "!FormatError", "!FormatError"},
        {"True", "!FormatError", "!FormatError", "True"},
        {ASObject::make(), "!CastError", "!CastError", "!CastError"},
        {Value::box(Fix64(1)), "!CastError", "!CastError", "!CastError"},
    };
    const auto outcome = [](auto convert, const Value& value) {
        try {
            return Value(convert(value)).ToString();
        } catch (const Error& error) {
            return "!" + std::string(error.className());
        }
    };
    for (const auto& [value, integer, real, truth] : cases) {
        EXPECT_EQ(outcome(Convert::toInt32, value), integer) << value.ToString();
        EXPECT_EQ(outcome(Convert::toFloat, value), real) << value.ToString();
        EXPECT_EQ(outcome(Convert::toBool, value), truth) << value.ToString();
    }
    // No detour through floating point.
    EXPECT_EQ(Convert::toInt64(std::int64_t{9007199254740993}), 9007199254740993);
    EXPECT_THROW(Convert::toUInt32(-1), OverflowError);
}

// Neither freeing nor copying may use up the stack.
TEST(Value, EndlessNestingIsNoCrash) {
    Value tree;
    for (int i = 0; i < 300'001; i++)
        tree = i % 2 ? Value(ASArray::make({tree})) : Value(ASObject::make({{"a", tree}}));
    EXPECT_THROW(tree.copyDeep(), InvalidOperationError);
    EXPECT_THROW(Json::encode(tree), InvalidOperationError);
    tree = {};
}

TEST(Value, MayBeSharedByThreads) {
    const Value shared = ASArray::make({std::string(100, 'x'), ASObject::make({{"key", 1}})});
    const auto copyAndDrop = [shared] {
        for (int i = 0; i < 10'000; i++) {
            const Value copy = shared;
            const Value text = copy.array()->get(0);
            ASObject::make()->put("key" + std::to_string(i), text);
        }
    };
    std::thread other(copyAndDrop);
    copyAndDrop();
    other.join();
    EXPECT_EQ(shared.array()->get(0).text().size(), 100u);
}
