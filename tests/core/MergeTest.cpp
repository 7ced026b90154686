/*
 * Checks how objects are laid over each other and how changes to stats are applied, from whole
 * trees down to two single values. The destination is changed in place, and most cases compare it
 * as JSON text. There a number that was calculated shows as a fraction, such as 150.0, while one
 * taken over unchanged keeps its form, such as 5. Kinds that don't fit together raise CastError.
 */
#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Errors.h"
#include "core/Fix64.h"
#include "core/Json.h"

#include <gtest/gtest.h>

using namespace QuenCore;

namespace {

ObjectRef object(std::string_view json) { return Json::decode(json).object(); }

} // namespace

TEST(Merge, LaysOneObjectOverAnother) {
    // Keys already present keep their place and new ones go to the end. Objects on both sides are
    // merged, the number n gives way to an object, and null leaves kept as it was. The reverse, a
    // number over an object, throws below.
    const ObjectRef dest = object(R"({"a":1,"o":{"x":1},"n":5,"kept":{"x":1}})");
    const ObjectRef source = object(R"({"a":2,"o":{"y":2},"l":[1],"n":{"x":1},"kept":null})");
    dest->mergeWith(source.get());
    EXPECT_EQ(Json::encode(dest), R"({"a":2,"o":{"x":1,"y":2},"n":{"x":1},"kept":{"x":1},"l":[1]})");
    EXPECT_EQ(dest->get("l"), source->get("l")); // shared
    EXPECT_THROW(dest->mergeWith(object(R"({"o":5})").get()), CastError);
    ASObject::mergeMap(nullptr, source.get());
    ASObject::mergeMap(dest.get(), nullptr);

    const ObjectRef sum = object(R"({"a":1,"o":{"x":1}})");
    // The receiver is the source here and sum the destination. The first function combines values
    // present on both sides, also inside o; the second supplies those missing from the
    // destination, so b becomes null instead of 7.
    object(R"({"a":2,"b":7,"o":{"x":2}})")->mergeInto(sum.get(), ASObject::combineAdditive, [](const Value&) {
        return Value();
    });
    EXPECT_EQ(Json::encode(sum), R"({"a":3.0,"o":{"x":3.0},"b":null})");
}

TEST(Merge, ChangesStats) {
    const auto merged = [](auto merge, std::string_view base, std::string_view change) {
        const ObjectRef record = object(base);
        merge(record.get(), object(change).get());
        return Json::encode(record);
    };
    // For a key missing from the base, add takes the change over, while scale starts from 0: dmg
    // becomes 5 in one and 0 in the other. For hp, 100 scaled by 0.5 is 100 + 50 = 150.
    const auto add = ASObject::mergeStatsRelative, scale = ASObject::mergeStatsPercentage;
    EXPECT_EQ(merged(add, R"({"hp":100})", R"({"hp":50,"dmg":5})"), R"({"hp":150.0,"dmg":5})");
    EXPECT_EQ(merged(scale, R"({"hp":100})", R"({"hp":0.5,"dmg":0.2,"o":{"x":1}})"), R"({"hp":150.0,"dmg":0,"o":0})");
    EXPECT_EQ(merged(ASObject::mergeStatsAbsolute, R"({"o":{"a":1}})", R"({"o":{"b":2}})"), R"({"o":{"b":2}})");
    // Arrays are added element by element, and the third element, missing from the base, is taken
    // over as 1.
    EXPECT_EQ(merged(add, R"({"o":{"a":1,"b":[1,2]}})", R"({"o":{"a":1,"b":[1,1,1]}})"),
              R"({"o":{"a":2.0,"b":[2.0,3.0,1]}})");
    EXPECT_THROW(merged(add, R"({"o":1})", R"({"o":{}})"), CastError);
    EXPECT_THROW(merged(add, R"({"o":{}})", R"({"o":1})"), CastError);
    EXPECT_THROW(merged(add, R"({"o":"x"})", R"({"o":1})"), FormatError);
    add(nullptr, ASObject::make().get());
}

TEST(Merge, PatchesTheElementsThatAFilterSelects) {
    // Wraps the filter in a patch that adds 5 to hp, applies it to the units and returns them as
    // text.
    const auto patched = [](std::string_view units, std::string_view filter) {
        const ObjectRef record = object(R"({"units":)" + std::string(units) + "}");
        const ObjectRef patch =
            object(R"({"units":{"*filter*":)" + std::string(filter) + R"(,"*filtered*":{"hp":5}}})");
        ASObject::mergeStatsRelative(record.get(), patch.get());
        return Json::encode(record->get("units"));
    };
    constexpr auto kUnits = R"([{"type":1,"hp":1},null,{"type":2,"hp":1},{"hp":1}])";
    // Only elements that have every key of the filter with an equal value are changed, so the one
    // without a type stays. The empty filter selects every object but still passes over null.
    EXPECT_EQ(patched(kUnits, R"({"type":1})"), R"([{"type":1,"hp":6.0},null,{"type":2,"hp":1},{"hp":1}])");
    EXPECT_EQ(patched(kUnits, "{}"), R"([{"type":1,"hp":6.0},null,{"type":2,"hp":6.0},{"hp":6.0}])");
    // The float 1.0 doesn't match the integer 1, so nothing changes.
    EXPECT_EQ(patched(kUnits, R"({"type":1.0})"), kUnits);
    EXPECT_EQ(patched("7", "{}"), "7");

    const ObjectRef record = ASObject::make();
    ASObject::mergeStatsRelative(record.get(), object(R"({"units":{"*filter*":{},"*filtered*":{}}})").get());
    EXPECT_EQ(record->size(), 0); // a filter is no data
}

TEST(Merge, CombinesValues) {
    const auto both = [](auto combine, std::string_view json) {
        const ArrayRef pair = Json::decode(json).array();
        return Json::encode(combine(pair->get(0), pair->get(1)));
    };
    // The longer array sets the length, whichever side it is on, and elements without a partner
    // are kept.
    EXPECT_EQ(both(ASObject::combineAdditive, "[[1,2,3],[10,20]]"), "[11.0,22.0,3]");
    EXPECT_EQ(both(ASObject::combineAdditive, "[[1],[10,20]]"), "[11.0,20]");
    EXPECT_EQ(both(ASObject::combineAdditive, "[null,\"2\"]"), "2.0");
    EXPECT_THROW(both(ASObject::combineAdditive, "[[1],2]"), CastError);
    EXPECT_EQ(both(ASObject::combinePercentage, "[[100],[0.5,0.5]]"), "[150.0,0]");
    // The kind is checked directly because the text would not tell: a Fix64 of zero is written as
    // 0, just like an integer.
    EXPECT_TRUE(ASObject::combinePercentage(ASArray::make(), ASArray::make({1})).array()->get(0).is<Fix64>());

    const struct {
        // The amount grows by the part and is then rounded: 7 * 1.15 = 8.05 gives 8 and 10 * 1.125
        // = 11.25 gives 11. The half in 2.5 goes down to 2.
        Value amount, part;
        double result;
    } rounded[] = {{250, 0.1f, 275}, {7, 0.15f, 8}, {-7, 0.15f, -8}, {10, 0.125f, 11}, {2.5f, 0, 2}};
    for (const auto& [amount, part, result] : rounded)
        EXPECT_EQ(ASObject::combineRoundedPercentage(amount, part), Value(result));
}
