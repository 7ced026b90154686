/*
 * Fills C++ records from JSON by their descriptions and reads, writes and addresses their members
 * by name. The types at the top each carry one feature, and Unit gathers most of them as members.
 * The fixture registers the classes that data may name, then read() decodes a text into its one
 * unit. Repeated reads within a test therefore build on each other, which several tests use to see
 * what is kept and what is replaced.
 */
#include "core/Reflect.h"
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/SFix.h"

#include <gmock/gmock.h>

using namespace QuenCore;
using testing::ElementsAre;
using testing::HasSubstr;
using ZOL::SFix;

namespace {

// The gap before 4 leaves 3 without a name, and 1 and 4 are separate bits that can be combined to
// 5.
enum class Ability { None, ZoomFocus, FireDamage = 4 };
const EnumTable& enumOf(Ability);
DESCRIBE_ENUM(Ability, NAME(None), NAME(ZoomFocus), NAME(FireDamage));

// The answers of check() tell the tests which class was created: false here, true for a LowHealth
// with its default of 0.5, false for one read with 0.1.
struct Condition : reflect::Polymorphic {
    virtual bool check() const { return false; }
    REFLECTED_VIRTUAL(Condition);
};
DESCRIBE(Condition);
struct LowHealth : Condition {
    float below = 0.5f;
    bool check() const override { return below > 0.3f; }
    REFLECTED_VIRTUAL(LowHealth);
};
DESCRIBE_DERIVED(LowHealth, Condition, FIELD(below));

// Tests a fresh T, so data read into this object cannot change the answer. Not<LowHealth> is false
// because the default LowHealth is true.
template<class T>
struct Not : Condition {
    bool check() const override { return !T().check(); }
    REFLECTED_VIRTUAL(Not);
};
template<class T>
const reflect::Record& Not<T>::record() {
    // The wrapper has no fields of its own and borrows the description of its base.
    return Condition::record();
}

struct Price {
    std::int32_t gold = 0;
    // The factor of 10 shows who did the reading: filling the described field directly would leave
    // 3 as 3, this method makes it 30.
    void reflectJson(const ASObject& json) { gold = json.getInteger("gold", 0) * 10; }
    REFLECTED(Price);
};
DESCRIBE(Price, FIELD(gold));

struct Look {
    std::string model;
    REFLECTED(Look);
};
// Lets a plain string stand for the whole record: "look": "tank" sets model.
DESCRIBE_FROM_STRING(Look, model, FIELD(model));

struct Level {
    std::string id;
    ObjectRef origin;
    float hp = 1;
    std::int32_t dmg = 2;
    std::optional<float> bonus;
    REFLECTED(Level);
};
// The two keys with # are not looked up in the JSON object itself. "#id" receives the key under
// which the record was found, "#orig" the object it was read from. When written, both members use
// their plain names.
DESCRIBE(Level, FIELD(id, Key("#id")), FIELD(origin, Key("#orig")), FIELD(hp), FIELD(dmg), FIELD(bonus));

class Unit {
public:
    std::int32_t maxHp = 0;
    std::int64_t xp = 0;
    bool isBoss = false;
    double exact = 0;
    Fix64 speed;
    FPVec3 offset;
    ColorRGBA colour;
    SFix armour;
    Ability ability = Ability::None;
    Price price;
    std::vector<Price> prices;
    Look look;
    std::vector<Level> levels;
    ASMap<std::string, Level> byName, byId;
    std::map<std::string, std::shared_ptr<Level>> shared;
    std::vector<std::string> tags, slots;
    Level low, plain;
    std::vector<std::shared_ptr<Condition>> conditions, strict;
    std::shared_ptr<Condition> first;
    Value anything;
    ObjectRef object = ASObject::make({{"kept", 1}});
    ArrayRef array;
    std::vector<bool> bits;
    std::int32_t hookSaw = 0;

    std::int32_t level() const { return level_; }
    // Doubling makes the setter visible: a read of 4 shows up as 8, so the value did not go
    // straight into the field.
    void setLevel(std::int32_t level) { level_ = level * 2; }
    // Copies maxHp to prove that the hook runs after the fields are filled. hookSaw itself is left
    // out of the description, so looking it up by name finds nothing.
    void deserialised() { hookSaw = maxHp; }

private:
    std::int32_t level_ = 0;

public:
    REFLECTED(Unit);
};
// The attributes decide where a member gets its data. FromArray turns a list into a map by the
// given field, FromKeys takes an object's keys, MultiKey gathers keys that share a prefix, and
// Flattened and Keys fill a nested record from the keys of the outer object. DynamicType names the
// key that holds the class; its flag says whether unknown classes are skipped or refused.
DESCRIBE(Unit, FIELD(maxHp, Key("hp")), FIELD(xp), FIELD(isBoss), FIELD(exact), FIELD(speed), FIELD(offset),
         FIELD(colour), FIELD(armour), FIELD(ability), FIELD(price), FIELD(prices), FIELD(look), FIELD(levels),
         FIELD(byName), FIELD(byId, FromArray("name")), FIELD(shared), FIELD(tags, FromKeys()),
         FIELD(slots, MultiKey("slot_")), FIELD(low, Flattened("_min")), FIELD(plain, Keys("dmg")),
         FIELD(conditions, DynamicType<Condition>("is", true)), FIELD(strict, DynamicType<Condition>("is", false)),
         FIELD(first, DynamicType<Condition>("is", true)), FIELD(anything), FIELD(object), FIELD(array), FIELD(bits),
         PROPERTY(level, level, setLevel));

struct Renamed {
    std::int32_t first = 0, second = 0;
    REFLECTED(Renamed);
};
// The key of the first member is the name of the second one, so a lookup that tried names before
// keys would fill the wrong member.
DESCRIBE(Renamed, FIELD(first, Key("second")), FIELD(second, Key("third")));

struct Inner {
    Level level;
    std::int32_t dmg = 0;
    REFLECTED(Inner);
};
DESCRIBE(Inner, FIELD(level, Flattened()), FIELD(dmg));
struct Outer {
    Inner low;
    REFLECTED(Outer);
};
// The false makes "min_" a prefix, whereas "_min" in Unit is a suffix. It must also reach the
// record that Inner flattens in turn.
DESCRIBE(Outer, FIELD(low, Flattened("min_", false)));

struct Twice {
    std::int32_t a = 0, b = 0;
    REFLECTED(Twice);
};
// Two members claim one key. Reading is refused even for data that does not contain it.
DESCRIBE(Twice, FIELD(a, Key("c")), FIELD(b, Key("c")));

struct WrongPointer {
    std::shared_ptr<LowHealth> condition;
    REFLECTED(WrongPointer);
};
// The registered classes only promise to be a Condition, which a pointer to LowHealth cannot hold
// in general, so reading is refused.
DESCRIBE(WrongPointer, FIELD(condition, DynamicType<Condition>("is", true)));

SFix toSFix(const Value& value) { return SFix(Convert::toFloat(value)); }

class Reflect : public testing::Test {
protected:
    // Runs once before the first test of the suite. The names registered here are the ones the
    // data use, so "!LowHealth" is simply a name for the negated class.
    static void SetUpTestSuite() {
        Json::registerDynamicType<Condition, LowHealth>("LowHealth");
        Json::registerDynamicType<Condition, Not<LowHealth>>("!LowHealth");
        Json::RegisterCustomTypeReflection<toSFix>();
    }
    // The text has to be a JSON object, since the decoded pointer is dereferenced unchecked. The
    // decoded value lives until the read is finished.
    Unit& read(std::string_view json) { return Json::reflectJson(*Json::decode(json).object(), unit); }
    Unit unit;
};

} // namespace

TEST_F(Reflect, PlainValuesConvertToTheMembersKind) {
    // A member's own name works in spite of its Key and in any case, so "MAXHP" reaches maxHp.
    // Fractions are cut for integers, enum names tolerate an underscore, and unknown keys are
    // ignored.
    read(R"({"MAXHP": 2.5, "xp": 3, "isboss": 1, "exact": 1.5, "speed": 0.1, "armour": "0.5", "ability": "FIRE_damage",
             "unknown": 1, "level": 4, "anything": [1], "look": "tank"})");
    EXPECT_EQ(unit.maxHp, 2);
    EXPECT_EQ(unit.xp, 3);
    EXPECT_TRUE(unit.isBoss);
    EXPECT_EQ(unit.exact, 1.5);
    // The value passes through single precision: 0.1f times 2^32 is 429496736, where the exact
    // product would be 429496729.6.
    EXPECT_EQ(unit.speed.RawValue(), 429496736);
    EXPECT_EQ(unit.armour, SFix(0.5f));
    EXPECT_EQ(unit.ability, Ability::FireDamage);
    EXPECT_EQ(unit.level(), 8);
    EXPECT_EQ(unit.anything.array()->length(), 1);
    EXPECT_EQ(unit.look.model, "tank");
    EXPECT_EQ(unit.hookSaw, 2);

    read(R"({"hp": 7, "HP": 9, "xp": null})"); // a key given by name has one case
    EXPECT_EQ(unit.maxHp, 7);
    // A null leaves the member as it was.
    EXPECT_EQ(unit.xp, 3);
}

TEST_F(Reflect, RecordsAndMapsAreFilledInPlaceAndListsReplaced) {
    read(
        R"({"levels": [{"hp": 5}, {"dmg": 6}], "byName": {"a": {"hp": 3}}, "object": {"more": 2}, "bits": [true, 0]})");
    // An object given for a list appends its records instead of replacing the list: two levels
    // plus "x" make three, and the number under "y" is skipped. Likewise "z" does not enter the
    // array.
    read(R"({"levels": {"x": {"hp": 8}, "y": 3}, "byName": {"b": {"bonus": 0.5}}, "shared": {"s": {"hp": 4}},
             "array": {"x": {"a": 1}, "y": [2], "z": 3}})");
    ASSERT_EQ(unit.levels.size(), 3u);
    EXPECT_EQ(unit.levels[1].hp, 1);
    EXPECT_EQ(unit.levels[1].dmg, 6);
    EXPECT_EQ(unit.levels[2].id, "x");
    EXPECT_EQ(unit.levels[2].origin->getInteger("hp", 0), 8);
    EXPECT_EQ(unit.byName.size(), 2);
    EXPECT_EQ(unit.byName["b"].bonus, 0.5f);
    EXPECT_EQ(unit.shared.at("s")->id, "s");
    // The entry from the constructor and the one from the first read are both still there, as
    // objects are merged.
    EXPECT_EQ(unit.object->size(), 2);
    EXPECT_EQ(Json::encode(unit.array), R"([{"a":1},[2]])");
    EXPECT_EQ(unit.bits, (std::vector{true, false}));

    // A JSON array, in contrast, replaces the earlier list, so three levels become one.
    read(R"({"levels": [{"hp": 9}], "object": []})");
    EXPECT_EQ(unit.levels.size(), 1u);
    EXPECT_EQ(unit.object->size(), 0); // an object that was written as an empty list
}

TEST_F(Reflect, VectorsAndColoursTakeArraysOrTheirFields) {
    read(R"({"offset": [1, 2.5, -1], "colour": [0.5]})");
    EXPECT_EQ(unit.offset, FPVec3(1.0f, 2.5f, -1.0f));
    // The short array sets only the first component; the others stay at 1.
    EXPECT_EQ(unit.colour, (ColorRGBA{0.5f, 1, 1, 1}));
    // With named fields only those present change, so the x and z of the previous read are kept.
    read(R"({"offset": {"y": 3}, "colour": {"g": 0}})");
    EXPECT_EQ(unit.offset, FPVec3(1.0f, 3.0f, -1.0f));
    EXPECT_EQ(unit.colour, (ColorRGBA{0.5f, 0, 1, 1}));
}

TEST_F(Reflect, AttributesGatherAndSpreadKeys) {
    read(R"({"slot_1": "x", "hp": 9, "slot_2": "y", "tags": {"t1": 1, "t2": 2}, "hp_min": 3, "dmg_min": 4, "dmg": 5,
             "byId": [{"name": "q", "hp": 1}, {"name": "q", "hp": 2}]})");
    EXPECT_THAT(unit.slots, ElementsAre("x", "y"));
    EXPECT_THAT(unit.tags, ElementsAre("t1", "t2"));
    EXPECT_EQ(unit.maxHp, 9);
    EXPECT_EQ(unit.low.hp, 3);
    EXPECT_EQ(unit.low.dmg, 4);
    EXPECT_EQ(unit.plain.dmg, 5);
    // Keys("dmg") lets only dmg through; the "hp" of 9 belongs to maxHp and must not leak into
    // this record.
    EXPECT_EQ(unit.plain.hp, 1);
    EXPECT_EQ(unit.byId.size(), 1);
    // Both entries are named "q": the map keeps one, with the hp of the later.
    EXPECT_EQ(unit.byId["q"].hp, 2);
    read("{}");
    // A gathered list is rebuilt on each read, so it ends up empty when no key matches, unlike an
    // ordinary member whose key is absent.
    EXPECT_TRUE(unit.slots.empty());
}

TEST_F(Reflect, KeysLeadToOneMemberEach) {
    Renamed renamed;
    const Value json = Json::decode(R"({"second": 1, "third": 2})");
    Json::reflectJson(*json.object(), renamed);
    EXPECT_EQ(renamed.first, 1);
    EXPECT_EQ(renamed.second, 2);
    const ObjectRef other = ASObject::make({{"third", "first"}});
    // The extra argument would lead "third" to the first member, but the description already
    // assigns that key to the second.
    Json::reflectJson(ASObject::make({{"third", 5}}).get(), renamed, other.get());
    EXPECT_EQ(renamed.second, 5); // the Key comes first
    Twice twice;
    EXPECT_THROW(Json::reflectJson(*json.object(), twice), InvalidOperationError);
    WrongPointer wrong;
    EXPECT_THROW(Json::reflectJson(*json.object(), wrong), InvalidOperationError);

    Outer outer;
    Json::reflectJson(*Json::decode(R"({"min_dmg": 4, "min_hp": 5, "dmg": 6, "hp": 7})").object(), outer);
    // "min_dmg" serves both the dmg of Inner and that of its flattened level, while the keys
    // without the prefix are ignored.
    EXPECT_EQ(outer.low.dmg, 4);
    EXPECT_EQ(outer.low.level.dmg, 4);
    EXPECT_EQ(outer.low.level.hp, 5);
}

TEST_F(Reflect, DataChooseTheClass) {
    read(
        R"({"conditions": ["LowHealth", "Nope", {"is": "LowHealth", "below": 0.1}, "!LowHealth"], "first": "LowHealth"})");
    // "Nope" is skipped, so four entries give three objects. Index 1 is the LowHealth with 0.1 and
    // index 2 the negated class.
    ASSERT_EQ(unit.conditions.size(), 3u);
    EXPECT_TRUE(unit.conditions[0]->check());
    EXPECT_FALSE(unit.conditions[1]->check());
    EXPECT_FALSE(unit.conditions[2]->check());
    EXPECT_TRUE(unit.first->check());
    EXPECT_THROW(read(R"({"strict": ["Nope"]})"), ReflectionException);

    const auto held = unit.first;
    read(R"({"first": {"is": "LowHealth", "below": 0.1}})");
    // Data of the same class fill the existing object, so pointers held elsewhere stay valid and
    // see the new value.
    EXPECT_EQ(unit.first, held);
    EXPECT_FALSE(held->check());
}

TEST_F(Reflect, RecordsThatReadThemselvesDoSo) {
    read(R"({"price": {"gold": 3}, "prices": [{"gold": 4}]})");
    EXPECT_EQ(unit.price.gold, 30);
    EXPECT_EQ(unit.prices.at(0).gold, 40);
}

TEST_F(Reflect, ErrorsTellTheWay) {
    // Each row gives broken data, the path to the culprit and a part of the inner error. Note that
    // null is refused as a list element although it is ignored for a member, and that 4294967296
    // is 2^32, too large for 32 bits.
    const struct {
        const char* json;
        const char* path;
        const char* error;
    } cases[] = {
        {R"({"levels": [{}, {"hp": "two"}]})", ".levels[1].hp", "FormatError"},
        {R"({"byName": {"a": {"dmg": 4294967296}}})", ".byName.a.dmg", "OverflowError"},
        {R"({"tags": [5]})", ".tags[0]", "ArgumentError"},
        {R"({"levels": [null]})", ".levels[0]", "NullReferenceError"},
        {R"({"hp": [1]})", ".hp", "InvalidOperationError"},
        {R"({"ability": "no__name"})", ".ability", "ArgumentError"},
        {R"({"strict": ["Nope"]})", ".strict[0]", "No dynamic type registered for base type Condition with name Nope"},
    };
    for (const auto& [json, path, message] : cases) {
        try {
            read(json);
            // Reached only if the read did not throw, which would otherwise let the row pass
            // unnoticed.
            ADD_FAILURE() << json;
        } catch (const ReflectionException& error) {
            EXPECT_EQ(error.path, path);
            EXPECT_THAT(error.baseMessage, HasSubstr(message));
            EXPECT_THAT(error.what(), HasSubstr("Exception reflecting Unit" + error.path + " -> "));
        }
    }
}

TEST_F(Reflect, RecordsWriteTheirMembers) {
    read(R"({"price": {"gold": 1}})");
    Level level;
    level.id = "a";
    EXPECT_EQ(Json::encode(Value::box(level)), R"({"id":"a","origin":null,"hp":1.0,"dmg":2,"bonus":null})");
    // The pointer is to the base, yet the field of LowHealth is written, because the description
    // is found through the virtual record().
    EXPECT_EQ(Json::encode(Value::box(std::shared_ptr<Condition>(new LowHealth))), R"({"below":0.5})");
}

TEST_F(Reflect, MembersHaveNamesAndPaths) {
    read(
        R"({"hp": 5, "level": 2, "levels": [{"hp": 3}], "object": {"a": [1, 2]}, "ability": 1, "first": "LowHealth"})");
    // A path that leads nowhere gives an empty text and no error: an index past the end, an
    // unknown or undescribed name, or a step into a plain number.
    const struct {
        const char* path;
        const char* text;
    } cases[] = {
        {"maxhp", "5"},      {"level", "4"},           {"levels.0.hp", "3"},   {"levels.1.hp", ""},
        {"object.a.1", "2"}, {"ability", "ZoomFocus"}, {"first", "LowHealth"}, {"first.below", "0.5"},
        {"nothing", ""},     {"hookSaw", ""},          {"nothing.below", ""},  {"maxhp.below", ""},
    };
    for (const auto& [path, text] : cases) EXPECT_EQ(Json::getMemberValue(unit, path).ToString(), text) << path;
    EXPECT_EQ(Value::box(unit).boxed()->member("maxhp"), Value(5));

    EXPECT_TRUE(Json::setMemberValue(unit, "levels.0.hp", 2.5f));
    // Goes through the setter, so 3 is stored as 6.
    EXPECT_TRUE(Json::setMemberValue(unit, "level", 3));
    EXPECT_TRUE(Json::setMemberValue(unit, "first", nullptr));
    EXPECT_FALSE(Json::setMemberValue(unit, "levels.1.hp", 1));
    EXPECT_EQ(unit.levels[0].hp, 2.5f);
    EXPECT_EQ(unit.level(), 6);
    EXPECT_EQ(unit.first, nullptr);
}

TEST_F(Reflect, ForgottenMembersAreFound) {
    struct Gaps {
        std::string id;
        std::int64_t forgotten = 0;
        bool isOn = false;
        float share = 0;
        std::string last;
    };
    using reflect::TypeOf;
    using Self = Gaps;
    static constexpr reflect::Member members[] = {FIELD(id), FIELD(isOn), FIELD(share)};
    // Members are missed by the holes they leave in the layout, and the member before each hole is
    // reported: forgotten lies behind id, last behind share. The padding between isOn and share is
    // explained by alignment and not reported.
    EXPECT_EQ(reflect::undescribed({"Gaps", members}, sizeof(Gaps), alignof(Gaps)), "id, share");
    EXPECT_EQ(Json::undescribed<Level>(), "");
}

TEST(EnumTable, NamesBothWays) {
    const EnumTable& table = enumOf(Ability{});
    EXPECT_EQ(table.nameOf(Ability::FireDamage), "FireDamage");
    // A value without a name is written as its number.
    EXPECT_EQ(table.nameOf(Ability(3)), "3");
    // Stepping on from the last entry wraps round to the first.
    EXPECT_EQ(table.next(Ability::FireDamage), Ability::None);
    // Names in a list are combined as bits: 1 and 4 make 5.
    EXPECT_EQ(EnumTable::parse<Ability>("zoomfocus, FireDamage"), Ability(5));
    EXPECT_EQ(EnumTable::parse<Ability>("4"), Ability::FireDamage);
    // The table itself does not see past the underscore, although reading JSON does, so the
    // fallback is returned.
    EXPECT_EQ(EnumTable::parseOr("fire_damage", Ability::None), Ability::None);
    EXPECT_THROW(EnumTable::parse<Ability>("fire__damage"), ArgumentError);
}
