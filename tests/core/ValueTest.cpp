#include "core/Convert.h"
#include "core/Errors.h"
#include "core/Json.h"

#include <gtest/gtest.h>

using namespace QuenCore;

TEST(Value, KeepsItsExactKind) {
    EXPECT_EQ(Value(5), Value(std::int32_t{5}));
    EXPECT_NE(Value(5), Value(std::int64_t{5}));
    EXPECT_NE(Value(5), Value(5.0f));
    EXPECT_NE(Value(""), Value(nullptr));
    EXPECT_EQ(Value(std::string(100, 'x')), Value(Text(std::string(100, 'x'))));
    EXPECT_NE(Value(ASObject::make()), Value(ASObject::make()));
    EXPECT_THROW(Value(5).as<std::int64_t>(), CastError);
    EXPECT_EQ(Value(nullptr).as<ObjectRef>(), nullptr);
}

TEST(Json, ReadsExactKindsInOrder) {
    const ObjectRef root =
        Json::decode(R"({"a":1,"b":2147483648,"c":1.5,"d":"text","e":true,"f":null,'g':[1,{}]} rest)").object();
    EXPECT_EQ(root->get("a"), Value(1));
    EXPECT_EQ(root->get("b"), Value(std::int64_t{2147483648}));
    EXPECT_EQ(root->get("c"), Value(1.5f));
    EXPECT_EQ(Json::encode(root), R"({"a":1,"b":2147483648,"c":1.5,"d":"text","e":true,"f":null,"g":[1,{}]})");
}
