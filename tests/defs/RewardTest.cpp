/*
 * Checks reward sets and the tables they can draw from. A set is parsed, scaled, added, or walked
 * item by item with a callback; a table is read in two JSON forms and expanded into what it could
 * give. The helpers turn walked content into lines of text, so that order, kind and count are
 * compared together. Tables refer to each other by id through a RewardTables object, which also
 * makes loops possible, and several tests depend on those ending.
 */
#include "defs/RewardTable.h"
#include "tests/LogLines.h"
#include "tests/defs/Samples.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

RewardSet rewards(const char* json) { return RewardSet(object(json).get()); }

std::string text(const RewardSet::ContentItem& item) {
    // Indexed by the enum's value, so the names must stay in the order of RewardType.
    static constexpr const char* kTypes[] = {"item", "armor", "weapon", "card", "currency", "villager", "resource"};
    std::string line = kTypes[static_cast<int>(item.type)];
    if (item.type == RewardSet::RewardType::CURRENCY) {
        return line + ' ' + std::string(CurrencySet::getCurrencyTypeName(item.currency.type)) + ' ' +
               item.currency.ToString();
    }
    return line + ' ' + item.id.str() + ' ' + std::to_string(item.count);
}

// Walks everything; the callback says stop at the id given.
std::vector<std::string> walked(const RewardSet& set, const RewardTables& tables = {}, std::string_view stopAt = "-",
                                bool skipGacha = false) {
    std::vector<std::string> lines;
    set.walkContent(
        tables,
        [&](const RewardSet::ContentItem& item) {
            // The line is added before the answer is given, so the item that stops the walk is
            // still listed.
            lines.push_back(text(item));
            return item.id != stopAt;
        },
        skipGacha);
    return lines;
}

} // namespace

TEST(RewardSet, MultipliesWhatIsCertain) {
    const RewardSet source = rewards(R"({"cardXP": 10, "cur": {"softC": 2}, "items": {"a": 2}, "villagers": {"v": 1},
        "weapons": {"w": {"count": 1, "rarity": 2}, "x": {"rarity": 1}, "y": 4}, "tables": {"t": 1}})");
    EXPECT_FALSE(source.isFinalRewards());
    const ObjectRef tripled = RewardSet::multiply(source, 3).serialise();
    // Count is scaled and other fields stay: "w" gets 3 with rarity 2. A record without a count
    // stays without one, and the bare 4 of "y" becomes an empty record.
    EXPECT_EQ(Json::encode(tripled->get("weapons")), R"({"w":{"count":3,"rarity":2},"x":{"rarity":1},"y":{}})");
    EXPECT_EQ(Json::encode(tripled->get("items")), R"({"a":6})");
    EXPECT_EQ(tripled->getLong("cardXP", 0), 30);
    EXPECT_EQ(RewardSet::multiply(source, 3).cur.softC().val, 6);
    // Tables are uncertain content and aren't carried into the product.
    EXPECT_EQ(RewardSet::multiply(source, 3).tables->size(), 0);
    // The source's nested record must be untouched, which a shallow copy of weapons wouldn't
    // ensure.
    EXPECT_EQ(Json::encode(source.weapons->get("w")), R"({"count":1,"rarity":2})");
    // The written form leaves out the reward's id, its tables and a null section.
    EXPECT_EQ(Json::encode(rewards(R"({"rewardID": "r", "items": null, "tables": {"t": 1}})").serialise()), "{}");
}

TEST(RewardSet, AddsRecordsByTheirCounts) {
    const RewardSet a = rewards(R"({"armor": {"x": {"count": 1}, "z": 5}, "items": {"a": 1}, "tables": {"t": 1},
        "villagerData": {"v": {"name": "Ann"}}, "rand": {"items": {"g": {"count": 1, "chance": 0.5},
        "h": {"count": 2, "chance": 0.5}}}})");
    const RewardSet b = rewards(R"({"armor": {"x": {"count": 2}, "y": {"count": 1}, "z": {"count": 1}},
        "items": {"b": 2, "a": 3}, "villagerData": {"v": {"name": "Bob"}},
        "rand": {"items": {"g": {"count": 3, "chance": 0.1}, "h": {"count": -2, "chance": 0.1}}}})");
    const RewardSet sum = RewardSet::add(a, b);
    // Records add up by count, 1 + 2 = 3 for "x". Where one side isn't a record, as with the 5 of
    // "z", the first set's value stays. Villager data can't be summed, so the first set's "Ann"
    // wins too.
    EXPECT_EQ(Json::encode(sum.armor), R"({"x":{"count":3},"z":5,"y":{"count":1}})");
    EXPECT_EQ(Json::encode(sum.items), R"({"a":4,"b":2})");
    EXPECT_EQ(Json::encode(sum.villagerData), R"({"v":{"name":"Ann"}})");
    // The first set has a table, but the sum drops it and so counts as final.
    EXPECT_TRUE(sum.isFinalRewards());
    EXPECT_EQ(sum.rand.items["g"].count, 4);
    // The chance is averaged by count: (1 * 0.5 + 3 * 0.1) / 4 = 0.2. For "h" the counts 2 and -2
    // would cancel out and leave nothing to divide by; the first set's 2 stays.
    EXPECT_NEAR(sum.rand.items["g"].chance, 0.2, 1e-6);
    EXPECT_EQ(sum.rand.items["h"].count, 2);
    EXPECT_EQ(Json::encode(a.armor->get("x")), R"({"count":1})");
    EXPECT_TRUE(RewardSet::couldContainItem(&sum, "g"));
    // "x" is in the set, but as armor, which this lookup doesn't count as an item.
    EXPECT_FALSE(RewardSet::couldContainItem(&sum, "x"));

    RewardSummary summary(object(R"({"baseRewardSet": {"cardXP": 1}, "bonusRewardSet": {"cardXP": 2}})").get());
    summary = RewardSummary::add(summary, summary);
    EXPECT_EQ(summary.bonusRewardSet.cardXP, 4);
    // Both parts are added separately, 1 + 1 and 2 + 2, and then taken together.
    EXPECT_EQ(summary.allRewards().getXP(), 6);
}

TEST(RewardSet, WalksItsContentInOrder) {
    const RewardSet set = rewards(R"({"cur": {"teamXP": 1, "hardC": 2, "softC": 0}, "resources": {"r": 1},
        "villagerData": {"v": {"id": "i", "preset": "p"}, "w": {"id": "i"}}, "cards": {"c": 2},
        "armor": {"a": {"count": 3}}, "items": {"i": 1}, "rand": {"items": {"g": {"count": 1}}}})");
    // The order is fixed by kind, not by the JSON. A villager goes by its preset if it has one,
    // otherwise by its id, with -1 for the count. Currencies with amount 0 are skipped, and hardC
    // comes before teamXP although written after it.
    const std::vector<std::string> certain = {"item i 1",      "armor a 3",    "card c 2",         "villager p -1",
                                              "villager i -1", "resource r 1", "currency hardC 2", "currency teamXP 1"};
    EXPECT_EQ(walked(set, {}, "-", true), certain);
    // Without skipGacha the random item "g" is walked as well, which makes one line more.
    EXPECT_EQ(walked(set).size(), certain.size() + 1);
    EXPECT_THAT(walked(set, {}, "a"), ElementsAre("item i 1", "armor a 3"));
    set.walkContent(
        {},
        [](const RewardSet::ContentItem& item) {
            if (item.type != RewardSet::RewardType::CARD) return true;
            EXPECT_EQ(item.name, "c");
            // A card's number in the set is its evolution, not how many there are.
            EXPECT_EQ(item.evolution, 2);
            EXPECT_EQ(item.rarity, 0);
            return false;
        },
        true);
}

TEST(RewardTable, IsWalkedToADepth) {
    LogLines log;
    RewardTables tables;
    const auto add = [&](const std::string& id, const char* json) {
        tables.add(id, std::make_shared<RewardTable>(object(json).get()));
    };
    add("a", R"({"content": {"items": {"i": {"min": 1, "max": 4}, "j": {}}, "tables": {"b": {}}}})");
    add("b", R"({"cont": {"cur": [{"id": "softC", "min": 5, "max": 50}, {"id": "hardC"}, {"id": "gold", "max": 1}]}})");
    add("loop", R"({"content": {"items": {"k": {"min": 2}}, "tables": {"loop": {}}}})");
    // Items show their minimum, or 0 without one, and currencies their maximum. So hardC, which
    // has none, is left out, as is the unknown "gold". A table id that isn't registered is skipped
    // without an error.
    EXPECT_THAT(walked(rewards(R"({"tables": {"a": 1, "none": 1}})"), tables),
                ElementsAre("item i 1", "item j 0", "currency softC 50"));
    // A stop ends its own table only.
    EXPECT_THAT(walked(rewards(R"({"tables": {"a": 1, "b": 1}})"), tables, "i"),
                ElementsAre("item i 1", "currency softC 50"));
    EXPECT_THAT(log.takeErrors(), IsEmpty());
    // The table contains itself and gives one item per level, so ten lines mean ten levels before
    // the walk gives up and logs once.
    EXPECT_EQ(walked(rewards(R"({"tables": {"loop": 1}})"), tables).size(), 10u);
    EXPECT_THAT(log.takeErrors(), ElementsAre("Reached Maximum Reward Table Depth"));
}

TEST(RewardTable, ReadsBothForms) {
    const RewardTable empty(object("{}").get());
    // With no chance given, -1 marks it as unset, which differs from a chance of 0.
    EXPECT_EQ(empty.tableChance, -1);
    EXPECT_FALSE(empty._jsonContent);
    const RewardTable table(object(R"({"tableChance": 0.5, "cont": {"cards": [{"id": "c", "max": 1, "weight": 1}],
        "items": [{"id": "old"}]}, "content": {"items": {"i": {"max": 1, "weight": 2}, "j": {"max": 0, "weight": 1},
        "k": {"max": 1}}}, "tests": [{"tests": [{"type": "def", "scope": 5, "val": 7}], "action": {"relative": {}}}]})")
                                .get());
    EXPECT_EQ(table.tableChance, 0.5);
    // Items of "content" replace those of "cont", so "old" is gone. The cards, given just in
    // "cont", remain.
    EXPECT_EQ(table.cont.items.size(), 3u);
    EXPECT_TRUE(table._jsonContent->hasOwnProperty("items"));
    EXPECT_EQ(table.tests.at(0).tests.at(0).type, "def");
    // A scope must be a string, so 5 is read as null, while val may be of any type.
    EXPECT_TRUE(table.tests[0].tests[0].scope.isNull());
    EXPECT_EQ(table.tests[0].tests[0].val, Value(7));
    EXPECT_TRUE(table.tests[0].action["relative"]);
    const RewardSet possible = table.cont.expandPossibleRewardSet();
    // Possible means a positive maximum and a weight: "j" has maximum 0 and "k" has no weight. The
    // -1 says that the count isn't known.
    EXPECT_EQ(Json::encode(possible.items), R"({"i":-1})");
    EXPECT_EQ(Json::encode(possible.cards), R"({"c":-1})");
}

TEST(RewardTable, ShowsWhatCouldComeOut) {
    RewardTables tables;
    const auto add = [&](const std::string& id, const char* json) {
        tables.add(id, std::make_shared<RewardTable>(object(json).get()));
    };
    // "saw" and "axe" have no weight and can't come out at first. Each rule selects an item by id
    // and gives it weight 1, but takes effect just when its tests are met.
    const char* const unlock = R"({"tableChance": 1,
        "cont": {"items": [{"id": "can", "max": 1, "weight": 1}, {"id": "saw", "max": 1}, {"id": "axe", "max": 1}],
                 "tables": [{"id": "inner", "max": 1, "weight": 1}, {"id": "never", "max": 1, "weight": 1}]},
        "tests": [{"tests": [{"scope": "met"}], "action": {"absolute":
                      {"items": {"*filter*": {"id": "saw"}, "*filtered*": {"weight": 1}}}}},
                  {"tests": [{"scope": "failed"}], "action": {"absolute":
                      {"items": {"*filter*": {"id": "axe"}, "*filtered*": {"weight": 1}}}}}]})";
    add("outer", unlock);
    // This leads back to "outer", so the expansion has to end on a loop.
    add("inner", R"({"tableChance": 1, "content": {"cards": {"guard": {"max": 1, "weight": 1}},
                                                   "tables": {"outer": {"max": 1, "weight": 1}}}})");
    add("never", R"({"tableChance": 0, "content": {"items": {"gold": {"max": 1, "weight": 1}}}})");
    // Replaces the real condition check. It reads the first test, so each rule above needs at
    // least one.
    const auto meets = [](const std::vector<ConditionChecksTest>& tests) { return tests[0].scope == "met"; };

    const RewardSet reward = rewards(R"({"cardXP": 5, "items": {"can": 3}, "tables": {"outer": 1, "unknown": 1}})");
    for (int i = 0; i < 2; i++) { // the tables stay as they are
        const RewardSet all = expandPossibleRewards(reward, tables, meets);
        // "can" is both certain and possible, and the certain 3 is kept over -1. "axe" stays out
        // as its rule failed, and "gold" because its table has chance 0.
        EXPECT_EQ(Json::encode(all.items), R"({"can":3,"saw":-1})");
        EXPECT_EQ(Json::encode(all.cards), R"({"guard":-1})");
        EXPECT_EQ(all.cardXP, 5);
        // The tables have been expanded into the result, while the reward passed in keeps both of
        // its own.
        EXPECT_EQ(all.tables->size(), 0);
    }
    EXPECT_EQ(reward.tables->size(), 2);
}
