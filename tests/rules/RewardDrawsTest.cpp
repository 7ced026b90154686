#include "rules/RewardDraws.h"

#include "core/Json.h"
#include "rules/Requirements.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace ZOL;

namespace {

RewardTables tables(const std::string& text) {
    RewardTables all;
    const ObjectRef json = Json::decode(text).as<ObjectRef>();
    for (const auto& [id, table] : *json) all.put(std::string(id), std::make_shared<RewardTable>(table.object()));
    return all;
}

RewardSet reward(const std::string& text) {
    const ObjectRef json = Json::decode(text).as<ObjectRef>();
    return RewardSet(json.get());
}

const auto meetsNone = [](const auto& tests) { return tests.empty(); };

} // namespace

TEST(RewardDraws, LieWithinFourDeviationsOfTheirWeights) {
    const RewardTables crate = tables(R"({"crate": {"tableChance": 1, "content": {"items": {
        "often": {"min": 1, "max": 1, "weight": 4}, "seldom": {"min": 1, "max": 1, "weight": 1},
        "even": {"min": 1, "max": 1, "weight": 2.5}, "never": {"min": 1, "max": 1, "weight": 0}}}},
        "half": {"tableChance": 0.5, "content": {"items": {"any": {"min": 1, "max": 3, "weight": 1}}}}})");
    constexpr int kRounds = 1000, kDraws = 1000 * kRounds;
    Chance chance(7);
    RewardSet sum;
    for (int i = 0; i < kRounds; i++)
        sum = joinRewards(sum,
                          drawTables(reward(R"({"tables": {"crate": 1000, "half": 1000}})"), crate, chance, meetsNone));
    for (const auto& [item, share] : {std::pair("often", 4 / 7.5), {"seldom", 1 / 7.5}, {"even", 2.5 / 7.5}})
        EXPECT_NEAR(sum.items->getDouble(item, 0), share * kDraws, 4 * std::sqrt(kDraws * share * (1 - share))) << item;
    EXPECT_FALSE(sum.items->hasOwnProperty("never"));
    EXPECT_NEAR(sum.items->getDouble("any", 0), kDraws, 4 * std::sqrt(kDraws * (14.0 / 6 - 1))); // 0, 0, 0, 1, 2, 3
}

TEST(RewardDraws, KeepWhatIsCertainAndTheLeastThatWasPromised) {
    const RewardTables all = tables(R"({
        "outer": {"tableChance": 1, "content": {"tables": {"inner": {"min": 2, "max": 2, "weight": 1}},
                  "cur": {"caSoftC": {"min": 50, "max": 80, "weight": 1}}, "cards": {"scout": {"min": 1, "max": 1, "weight": 1}}}},
        "inner": {"tableChance": 1, "content": {"items": {"tag": {"min": 2, "max": 4, "weight": 1}}}},
        "circle": {"tableChance": 1, "content": {"tables": {"circle": {"min": 1, "max": 1, "weight": 1}},
                   "weapons": {"rifle": {"min": 1, "max": 1, "weight": 1}}}}})");
    Chance chance(1);
    for (int i = 0; i < 50; i++) {
        const RewardSet drawn =
            drawTables(reward(R"({"items": {"tag": 1}, "cards": {"scout": 3}, "tables": {"outer": 3, "missing": 1}})"),
                       all, chance, meetsNone);
        EXPECT_TRUE(drawn.isFinalRewards());
        const std::int64_t tags = drawn.items->getLong("tag", 0), coins = drawn.cur.caSoftC().val;
        EXPECT_TRUE(tags >= 1 + 3 * 2 * 2 && tags <= 1 + 3 * 2 * 4) << tags;
        EXPECT_TRUE(coins >= 150 && coins <= 240) << coins;
        EXPECT_EQ(drawn.cards->getInteger("scout", 0), 3); // the better one stays
    }
    const RewardSet endless = drawTables(reward(R"({"tables": {"circle": 1}})"), all, chance, meetsNone);
    EXPECT_EQ(Json::encode(endless.weapons), R"({"rifle":{"count":10}})");
}

TEST(Requirements, AskTheCallerForEachScope) {
    const auto tests = [](const char* text) { return ConditionChecksTest::readTests(*Json::decode(text).array()); };
    const auto scopeOf = [](const ConditionChecksTest& test) {
        return test.scope == "level"   ? Value(3)
               : test.scope == "cards" ? Json::decode(R"({"scout": {"evo": 2}})")
                                       : Value();
    };
    const struct {
        const char* tests;
        bool all, any;
    } cases[] = {
        {"[]", true, true},
        {R"([{"type": "valueCompare", "scope": "level", "cond": "ge", "val": 3}])", true, true},
        {R"([{"type": "valueCompare", "scope": "level", "cond": "gt", "val": 3},
             {"type": "def", "scope": "cards", "cond": "ge", "val": {"scout.evo": 2}}])",
         false, true},
        {R"([{"type": "def", "scope": "cards", "cond": "ge", "val": {"medic.evo": 0}}])", false, false},
        {R"([{"type": "valueCompare", "scope": "unknown", "cond": "eq", "val": 1}])", false, false},
        {R"([{"type": "unknown", "scope": "level"}])", true, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Requirements::meetsAll(tests(c.tests), scopeOf), c.all) << c.tests;
        EXPECT_EQ(Requirements::meetsAny(tests(c.tests), scopeOf), c.any) << c.tests;
    }
}
