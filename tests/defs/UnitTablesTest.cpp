/*
 * Checks the tables behind units: how rows are read and inherited, how an identifier with
 * evolution, level, rarity and components selects and combines them, and how the built variants
 * are cached. The fixture loads one JSON set into UnitDefs, and the tests then ask for rows, raw
 * property objects or finished definitions. Building goes from buildUnitDef, which merges the
 * changes, to getUnitDef and getCardDef, which remember results and failures in a DataSet.
 * Identifiers are the cache keys, so their equality, hash and outer forms are tested on their own
 * first.
 */
#include "core/ByteArray.h"
#include "core/Errors.h"
#include "defs/CardDef.h"
#include "defs/RBandDef.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"
#include "tests/LogLines.h"
#include "tests/defs/Samples.h"

#include <gmock/gmock.h>

using namespace ZOLCore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Keeps the entries in the order they are listed, which the tests use to show where that order
// matters and where it doesn't.
std::shared_ptr<const UnitClassIdentifier::Components>
components(std::initializer_list<std::pair<std::string, std::int32_t>> entries) {
    return std::make_shared<UnitClassIdentifier::Components>(entries);
}

// Sets just the id and the lower stats, as much as comparing identifiers and building units need
// here.
std::shared_ptr<const RBandDef> band(const char* id, const char* stats) {
    auto made = std::make_shared<RBandDef>();
    made->id = id;
    made->statsMin = object(stats);
    return made;
}

// A tank that is a card with rows of every kind, and a wall that has none but its evolution.
constexpr const char* kUnits = R"({
  "common": {"values": {"maxEvos": 3, "maxRarity": 2, "pathJitterRadius": 0.5, "escortGoalThresh": 3,
                        "escortGoalThreshMin": 1}},
  "control": {
    "tank": {"isCard": true, "name": "tank", "baseStatID": "tankbase", "staticStatID": "fixed", "levelsID": "tanklevels",
             "raritiesID": "tankrarities", "components": ["gun"]},
    "wall": {"name": "wall", "baseStatID": "wallbase"},
    "lost": {"baseStatID": "nothing"},
    "bare": {},
    "odd": {"baseStatID": "wallbase", "staticStatID": ""}},
  "battleunits": {
    "tankbase": [{"health": 100, "spd": 1, "mass": 2, "troops": ["tank"], "tcnt": [1], "maxLevel": 1,
                  "guns": [{"t": "main", "dmg": 10}, {"t": "side", "dmg": 10}], "trailer": {"guns": [{"t": "main", "dmg": 10}]},
                  "rankUpCost": {"items": {"x": 1}}},
                 {"health": 150, "maxLevel": 7, "rankUpCost": {"items": {"y": 2}}}, null, {"health": 999}],
    "wallbase": [{"health": 10, "rankUpCost": {"items": {"x": 1}}}]},
  "static": {"fixed": {"armor": 0.25, "mass": 9}},
  "levels": {"tanklevels": [
    {"xp": 100},
    {"xp": 300, "stats": {"percentage": {"health": 0.2, "guns": {"*filter*": {"t": "main"}, "*filtered*": {"dmg": 0.5}},
                                         "tails": {"*filter*": {"t": "main"}, "*filtered*": {"dmg": 0.5}},
                                         "trailer": {"guns": {"*filter*": {"t": "main"}, "*filtered*": {"dmg": 0.5}}}},
                          "relative": {"spd": 2}, "absolute": {"radius": 5}}},
    {"xp": 600}]},
  "rarities": {"tankrarities": [{}, {"stats": {"percentage": {
    "health": 0.1, "guns": {"*filter*": {"t": "main"}, "*filtered*": {"dmg": 0.1}},
    "trailer": {"guns": {"*filter*": {"t": "main"}, "*filtered*": {"dmg": 0.1}}}}}}, {}]},
  "components": {"gun": [{"id": "other", "level": 7}, {"stats": {"absolute": {"radius": 7}}}],
                 "armor": [{"stats": {"absolute": {"radius": 6}}}], "skipped": 5,
                 "barrel": [{"stats": {"percentage": {"guns": {"*filter*": {"t": "side"}, "*filtered*": {"dmg": 1}}}}}]}})";

// GoogleTest makes a new fixture for each TEST_F, so caches and collected log lines don't carry
// over. The log is a member declared before defs and is already listening while the constructor
// loads the tables.
class UnitTables : public testing::Test {
protected:
    UnitTables() { defs.setFromJSONObject(*object(kUnits)); }

    // The order is evolution, level, rarity, as in the identifier's constructor; all three are
    // plain numbers and easy to swap.
    UnitClassIdentifier tank(std::int32_t evolution, std::int32_t level, std::int32_t rarity,
                             std::shared_ptr<const UnitClassIdentifier::Components> parts = {}) {
        return UnitClassIdentifier("tank", evolution, level, rarity, std::move(parts));
    }

    LogLines log;
    UnitDefs defs;
    DataSet data;
};

} // namespace

TEST(UnitClassIdentifier, ReadsLegacyIds) {
    // Numbers that are left out count as 0, and the evolution comes before the level.
    const struct {
        const char* id;
        const char* type;
        std::int32_t evolution, level;
    } cases[] = {{"tank", "tank", 0, 0}, {"tank_2", "tank", 2, 0}, {"tank_2_7", "tank", 2, 7}, {"", "", 0, 0}};
    for (const auto& [id, type, evolution, level] : cases) {
        const auto read = UnitClassIdentifier::buildFromLegacyId(id);
        EXPECT_TRUE(read == UnitClassIdentifier(type, evolution, level)) << id;
    }
    // A part that isn't a number throws, but too many parts are only logged: the type is kept and
    // all numbers fall back to 0.
    EXPECT_THROW(UnitClassIdentifier::buildFromLegacyId("tank_x"), FormatError);
    LogLines log;
    EXPECT_EQ(UnitClassIdentifier::buildFromLegacyId("a_1_2_3").ToString(), "a_0_0_0");
    EXPECT_THAT(log.errors, ElementsAre("invalid unit type a_1_2_3"));
}

TEST(UnitClassIdentifier, EqualOnesHashAlike) {
    // Evolution 1 with level 12 is chosen to meet evolution 12 with level 1 further down: both run
    // together as "112", so a comparison of joined digits would confuse them.
    const UnitClassIdentifier plain("tank", 1, 12, 2);
    const auto with = [](auto parts, std::shared_ptr<const RBandDef> mod = {}, std::int64_t raw = 0) {
        return UnitClassIdentifier("tank", 1, 12, 2, std::move(parts), std::move(mod), raw);
    };
    const UnitClassIdentifier gunFirst = with(components({{"gun", 1}, {"armor", 3}}));
    // No components and an empty list are the same, and so are lists in a different order. A
    // modification is compared by its id and raw value, not by its stats. A type that isn't text
    // is read as no type. Pairs that compare equal must hash alike, or the caches would miss them.
    const std::pair<UnitClassIdentifier, UnitClassIdentifier> equal[] = {
        {plain, with(components({}))},
        {gunFirst, with(components({{"armor", 3}, {"gun", 1}}))},
        {with(components({}), band("b", "{}"), 5), with(components({}), band("b", R"({"relative": {}})"), 5)},
        {UnitClassIdentifier(), UnitClassIdentifier(*object(R"({"t": 5})"))},
    };
    for (const auto& [a, b] : equal) {
        EXPECT_TRUE(a == b) << a.ToString();
        EXPECT_EQ(a.GetHashCode(), b.GetHashCode()) << a.ToString();
    }
    const UnitClassIdentifier others[] = {
        gunFirst,
        with(components({{"gun", 1}, {"armor", 2}})),
        with(components({{"gun", 1}, {"wheel", 3}})),
        with(components({}), band("b", "{}"), 5),
        with(components({}), band("c", "{}"), 5),
        with(components({}), band("b", "{}"), 6),
        UnitClassIdentifier("tank", 12, 1, 2),
    };
    for (const UnitClassIdentifier& a : others) {
        // Each identifier may equal only itself, so comparing addresses gives the expected answer
        // for every pair, in both directions.
        for (const UnitClassIdentifier& b : others) EXPECT_EQ(a == b, &a == &b);
    }
}

TEST(UnitClassIdentifier, HasFourOuterForms) {
    const UnitClassIdentifier id("tank", 1, 300, 2, components({{"gun", 1}, {"armor", 3}}), band("b", "{}"), 77);
    // The text puts the level before the evolution, the reverse of a legacy id, so it can't be
    // read back as one.
    EXPECT_EQ(id.ToString(), "tank_300_1_2");
    std::string digest;
    // The digest is appended to what the string already holds. Components are sorted by name,
    // armor before gun, so that equal identifiers give equal digests; the flag adds the raw value
    // 77 at the end.
    id.buildVerifyHashData(digest, false);
    EXPECT_EQ(digest, "tank13002armor3gun1");
    id.buildVerifyHashData(digest, true);
    EXPECT_EQ(digest, "tank13002armor3gun1tank13002armor3gun177");

    // The object keeps the components in their given order and leaves out the modification, so
    // what is read back equals the identifier without one. A missing "c" is fine, but a null one
    // throws.
    EXPECT_EQ(Json::encode(id.encodeObj()), R"({"t":"tank","e":1,"l":300,"r":2,"c":{"gun":1,"armor":3}})");
    EXPECT_TRUE(UnitClassIdentifier(*id.encodeObj()) == UnitClassIdentifier("tank", 1, 300, 2, id.components));
    EXPECT_FALSE(UnitClassIdentifier("tank").encodeObj()->hasOwnProperty("c"));
    EXPECT_ANY_THROW(UnitClassIdentifier(*object(R"({"t": "a", "c": null})")));

    ByteArray bytes;
    id.encode(bytes);
    bytes.setPosition(0);
    // A level of 300 doesn't fit and comes back as 300 - 256 = 44. The modification isn't written
    // here either.
    EXPECT_TRUE(UnitClassIdentifier(bytes) == UnitClassIdentifier("tank", 1, 44, 2, id.components)); // one byte each

    ByteArray first, second;
    UnitClassIdentifier::WriteVerifyBytes(first, nullptr, &id, true);
    UnitClassIdentifier::WriteVerifyBytes(second, nullptr, &id, true);
    first.setPosition(0);
    second.setPosition(0);
    // Two equal records verify without throwing, and nothing may be left unread, or the next
    // record in the stream would start at the wrong place.
    EXPECT_NO_THROW(UnitClassIdentifier::WriteVerifyBytes(first, &second, nullptr, false));
    EXPECT_EQ(first.UnreadLen(), 0);
}

TEST_F(UnitTables, RowsInheritAndAreCut) {
    const auto& evolutions = *defs.getUnitEvolutions("tank");
    // The limits in the common values cut the lists: maxEvos 3 drops the fourth row and maxRarity
    // 2 the third rarity.
    ASSERT_EQ(evolutions.size(), 3u); // of four
    EXPECT_EQ(Json::encode(evolutions[0].rankUpCost.items), R"({"x":1})");
    // A row starts from the one before it, and nested objects are merged, so y joins x. The null
    // row adds nothing and repeats the row before, including maxLevel 7.
    EXPECT_EQ(Json::encode(evolutions[1].rankUpCost.items), R"({"x":1,"y":2})");
    EXPECT_EQ(evolutions[2].maxLevel, 7);
    EXPECT_EQ(defs.getUnitRarities("tank")->size(), 2u); // of three
    EXPECT_EQ(defs.getUnitLevels("tank")->size(), 3u);
    EXPECT_EQ(defs.getBaseTypeFromDna("x"), "wallbase"); // the later one
    EXPECT_EQ(defs.getBaseTypeFromDna("y"), "tankbase");
    EXPECT_TRUE(defs.getBaseTypeFromDna("z").isNull());

    const auto& guns = *defs.getUnitComponents("gun");
    // The id comes from the table's key and the level from the position, whatever the row itself
    // says: "other" and 7 are overwritten.
    EXPECT_EQ(guns[0].id, "gun");
    EXPECT_EQ(guns[0].level, 0);
    EXPECT_EQ(guns[1].level, 1);
    // An entry that isn't a list is passed over without spoiling the rest of the section.
    EXPECT_FALSE(defs.getUnitComponents("skipped"));
    EXPECT_THAT(defs.getCardTypes(), ElementsAre("tank"));
    // The radius of 0.5 is doubled to a full width, and the goal range is the distance between
    // both thresholds, 3 - 1.
    EXPECT_EQ(defs.unitCommon->pathJitter, Fix64::One);
    EXPECT_EQ(defs.unitCommon->escortGoalThreshRange, Fix64(2));
}

TEST_F(UnitTables, NothingFoundIsNull) {
    EXPECT_TRUE(defs.getUnitEvolutionDef("tank", 2));
    // Three rows are left after the cut, so 2 is the last valid index; both sides beyond it give
    // null instead of throwing.
    for (const std::int32_t index : {-1, 3}) EXPECT_FALSE(defs.getUnitEvolutionDef("tank", index));
    for (const char* type : {"wall", "nobody", "odd"}) {
        EXPECT_FALSE(defs.getUnitLevelDef(type, 0));
        EXPECT_FALSE(defs.getUnitRarities(type));
        EXPECT_FALSE(defs.getUnitStaticDef(type));
    }
    EXPECT_FALSE(defs.getUnitModuleType("Walker"));
    // A base type is the part before the first underscore, and a name without one yields null
    // rather than itself.
    EXPECT_TRUE(UnitDefs::getUnitBaseType("tank").isNull());
    EXPECT_EQ(UnitDefs::getUnitBaseType("tank_1_2"), "tank");
}

TEST_F(UnitTables, ChangesAddUpBeforeTheyApply) {
    // Percentages are summed first: 100 * (1 + 0.1 + 0.2) is 130, not the 132 of one after the
    // other. Evolution 1 starts from 150 and gets 195, and a modification's 0.3 joins the level's
    // 0.2. Components apply by name and after the level, so the gun's radius of 7 replaces the
    // armor's 6 and the level's 5. Component levels out of range and unknown components are
    // skipped. Static stats replace the base ones, hence a mass of 9.
    const struct {
        UnitClassIdentifier id;
        const char* stat;
        float value;
    } cases[] = {
        {tank(0, 0, 0), "health", 100},
        {tank(0, 1, 1), "health", 130}, // 10 % and 20 % of the same 100
        {tank(1, 1, 1), "health", 195},
        {tank(0, 1, 0), "spd", 3},
        {tank(0, 1, 0), "radius", 5},
        {tank(0, 1, 0, components({{"gun", 1}, {"armor", 0}})), "radius", 7}, // armor first
        {tank(0, 1, 0, components({{"gun", 2}, {"armor", -1}, {"sail", 0}})), "radius", 5},
        {tank(0, 0, 0), "mass", 9},
        {UnitClassIdentifier("tank", 0, 1, 0, {}, band("b", R"({"percentage": {"health": 0.3}})"), 1), "health", 150},
    };
    for (const auto& [id, stat, value] : cases) {
        bool isCard = false;
        const ObjectRef built = defs.buildUnitDef(id, isCard);
        ASSERT_TRUE(built) << id.ToString();
        EXPECT_TRUE(isCard);
        // The sums are made of binary fractions such as 0.1, so an exact comparison could fail.
        EXPECT_NEAR(built->getFloat(stat, -1), value, 0.0001f) << id.ToString() << ' ' << stat;
    }
}

TEST_F(UnitTables, ChangesSelectFromLists) {
    bool isCard = false;
    const ObjectRef built = defs.buildUnitDef(tank(0, 1, 0), isCard);
    // The filter picks the entries whose members match, and the change applies to those alone: 10
    // * 1.5 is 15.0, while the side gun isn't touched and stays a whole number.
    EXPECT_EQ(Json::encode(built->get("guns")), R"([{"t":"main","dmg":15.0},{"t":"side","dmg":10}])");
    EXPECT_TRUE(built->get("tails").isNull()) << "it has none";
    // Fractions of the same row add up, other rows have their own.
    const ObjectRef best = defs.buildUnitDef(tank(0, 1, 1, components({{"barrel", 0}})), isCard);
    // The main gun gets 0.5 from the level and 0.1 from the rarity, 10 * 1.6 = 16. The side gun
    // gets 1 from the barrel, 10 * 2 = 20. The same selection works inside the nested trailer.
    EXPECT_EQ(Json::encode(best->get("guns")), R"([{"t":"main","dmg":16.0},{"t":"side","dmg":20.0}])");
    EXPECT_EQ(Json::encode(best->get("trailer")), R"({"guns":[{"t":"main","dmg":16.0}]})");
}

TEST_F(UnitTables, WhatCantBeBuiltSaysWhyOnce) {
    // Evolutions out of range fail without a log line, unlike levels and rarities. Rarity 2 is
    // missing because the table was cut to two rows. Rarity or level 0 needs no table, so the wall
    // fails only when asked for more.
    const std::pair<UnitClassIdentifier, LogLines::Lines> cases[] = {
        {UnitClassIdentifier("nobody"), {"couldn't find control object for unit nobody"}},
        {UnitClassIdentifier(), {"couldn't find control object for unit "}},
        {UnitClassIdentifier("bare"), {"no base stats defined for unit bare"}},
        {UnitClassIdentifier("lost"), {"no base stats `nothing` found for unit lost"}},
        {tank(3, 0, 0), {}},
        {tank(-1, 0, 0), {}},
        {tank(0, 0, 2), {"rarity `2` not found for unit tank"}},
        {tank(0, 3, 0), {"level `3` not found for unit tank"}},
        {UnitClassIdentifier("wall", 0, 0, 1),
         {"asking for non-zero rarity but there are no rarities defined for unit wall"}},
        {UnitClassIdentifier("wall", 0, 1),
         {"asking for non-zero level but there are no levels defined for unit wall"}},
        {UnitClassIdentifier("odd"), {"could not find static stats `` for unit odd"}},
    };
    for (const auto& [id, lines] : cases) {
        EXPECT_FALSE(defs.getUnitDef(id, data)) << id.ToString();
        EXPECT_EQ(log.takeErrors(), lines);
        // The failure itself is remembered, so asking again, also for the card, gives null without
        // repeating the message. The first takeErrors has emptied the log, which makes the second
        // check meaningful.
        EXPECT_FALSE(defs.getUnitDef(id, data));
        EXPECT_FALSE(defs.getCardDef(id, data));
        EXPECT_THAT(log.takeErrors(), IsEmpty());
    }
}

TEST_F(UnitTables, VariantsAreBuiltOnce) {
    // Asking for the card also builds the unit. The wall isn't a card and gives null, yet its unit
    // has been put in the cache by that very call.
    const auto card = defs.getCardDef(tank(0, 0, 0), data);
    ASSERT_TRUE(card);
    const auto unit = defs.getUnitDef(tank(0, 0, 0), data);
    EXPECT_EQ(unit, defs.getUnitDef(tank(0, 0, 0), data));
    EXPECT_EQ(card, defs.getCardDef(tank(0, 0, 0), data));
    EXPECT_FALSE(defs.getCardDef(UnitClassIdentifier("wall"), data));
    EXPECT_TRUE(data.unitClassCache.find(UnitClassIdentifier("wall")));

    // A modified variant holds for one battle: it stays out of the set's caches.
    const UnitClassIdentifier banded("tank", 0, 0, 0, {}, band("b", R"({"relative": {"health": 1}})"), 1);
    // Caches passed by the caller take the modified variant, 100 + 1 health, so it disappears
    // together with them.
    UnitClassCache units;
    CardDefCache cards;
    EXPECT_EQ(defs.getUnitDef(banded, data, &units, &cards)->fpHealth, Fix64(101));
    EXPECT_TRUE(units.find(banded));
    EXPECT_FALSE(data.unitClassCache.find(banded));
    EXPECT_EQ(defs.getUnitClasses(data).size(), 2u); // tank and wall
}

TEST_F(UnitTables, LevelsFollowFromXP) {
    // The thresholds are 100, 300 and 600. The unit's level counts those reached but stops at the
    // last row's index, so 600 gives 2 and not 3; the vehicle's level is the index of the highest
    // row reached. The last amount is beyond 32 bits and would wrap around in a narrower type.
    const struct {
        std::int64_t xp;
        std::int32_t unitLevel, vehicleLevel;
    } cases[] = {{50, 0, 0}, {100, 1, 0}, {300, 2, 1}, {600, 2, 2}, {9'000'000'000, 2, 2}};
    for (const auto& [xp, unitLevel, vehicleLevel] : cases) {
        EXPECT_EQ(defs.calcUnitLevel("tank", xp, 1), unitLevel) << xp;
        EXPECT_EQ(defs.getVehicleLevelFromXP("tank", xp), vehicleLevel) << xp;
    }
    EXPECT_EQ(defs.calcUnitLevel("tank", 600, 0), 1); // its first evolution allows no more
    // An evolution past the end doesn't fail, and a unit without levels stays at 0.
    EXPECT_EQ(defs.calcUnitLevel("tank", 600, 9), 2);
    EXPECT_EQ(defs.calcUnitLevel("wall", 600, 0), 0);

    // The first step comes at 9, not at 10, and by 19 it is the second. Results are held within
    // the three evolutions, just as rarities below are held within the two that remain.
    const std::pair<std::int32_t, std::int32_t> evolutions[] = {{-20, 0}, {8, 0}, {9, 1}, {19, 2}, {99, 2}};
    for (const auto& [level, evolution] : evolutions) EXPECT_EQ(defs.getOpponentEvolution("tank", level), evolution);
    const std::pair<std::int32_t, std::int32_t> rarities[] = {{-3, 0}, {1, 1}, {9, 1}};
    for (const auto& [asked, rarity] : rarities) EXPECT_EQ(defs.getOpponentRarity("tank", asked), rarity);
    EXPECT_EQ(defs.getOpponentRarity("wall", 9), 0);
}

TEST(UnitDefs, RefusesBrokenData) {
    // A null row is refused only at the start of a list, where there is nothing to inherit; the
    // fixture's own data has one further down. Levels, rarities and control entries are equally
    // strict about their kind.
    const std::pair<const char*, const char*> cases[] = {
        {"control", R"({"a": null})"},
        {"control", R"({"a": 5})"},
        {"battleunits", R"({"a": [null]})"},
        {"battleunits", R"({"a": {}})"},
        {"levels", R"({"a": null})"},
        {"rarities", "null"},
        {"common", R"({"values": {"defCritFX": 5}})"},
    };
    for (const auto& [section, content] : cases) {
        // Parsed anew for each case, so that one broken section doesn't stay in the data of the
        // next.
        const ObjectRef broken = object(kUnits);
        broken->put(section, value(content));
        EXPECT_ANY_THROW(UnitDefs().setFromJSONObject(*broken)) << section << ' ' << content;
    }
}

TEST(DataDefs, AResetLeavesTheOldSetAlone) {
    // The reference keeps the old set alive across the reset. Its unitDefs is filled first so that
    // the two sets can be told apart: a holder of the old one must still see it, and the new set
    // must start without.
    const DataSetRef before = ZOL::DataDefs::data();
    before->unitDefs = std::make_shared<UnitDefs>();
    ZOL::DataDefs::reset();
    EXPECT_NE(ZOL::DataDefs::data(), before);
    EXPECT_FALSE(ZOL::DataDefs::data()->unitDefs);
    EXPECT_TRUE(before->unitDefs);
}
