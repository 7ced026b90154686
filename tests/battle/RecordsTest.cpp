// The small records around a battle: random source, parameters, statistics, log.
#include "battle/sim/BattleDbgLog.h"
#include "battle/sim/BattleEvents.h"
#include "battle/sim/BattleRandom.h"
#include "battle/sim/BattleRunParams.h"
#include "battle/sim/BattleStats.h"
#include "core/ByteArray.h"
#include "rules/BattleResult.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

TEST(BattleRandom, RepeatsFromItsSeedAndCounts) {
    BattleRandom a, b;
    EXPECT_THROW(a.nextFloat(), Error);
    a.init(5);
    b.init(5 + (std::int64_t{1} << 32)); // only the low half counts
    // Sets the count back, so that the 1003 below is made up of 1000 whole numbers and the three
    // parts of a vector.
    a._callCount = 0;
    for (int i = 0; i < 1000; ++i) {
        const std::int32_t drawn = a.nextInt(7);
        ASSERT_EQ(drawn, b.nextInt(7));
        ASSERT_TRUE(drawn >= 0 && drawn < 7);
    }
    // The copy draws on its own, without moving a's count. It shows that the vector takes x, y and
    // z from the stream in this order.
    BattleRandom copy = a.deepClone();
    const FPVec3 v = a.nextFPVec3();
    EXPECT_EQ(copy.nextFPFloat(), v.x);
    EXPECT_EQ(copy.nextFPFloat(), v.y);
    EXPECT_EQ(copy.nextFPFloat(), v.z);
    // Of the 32 fraction bits the lowest 8 stay empty.
    EXPECT_EQ(v.x.RawValue() % 256, 0);
    EXPECT_EQ(a._callCount, 1003);

    // b hasn't made the three draws for the vector and has to catch up before the two can agree
    // again.
    b.consumeRandom(3);
    EXPECT_EQ(a.nextInt(1000), b.nextInt(1000));
    EXPECT_THROW(a.nextInt(0), DivideByZeroError); // has drawn nevertheless
    b.consumeRandom(1);
    EXPECT_EQ(a.nextInt(1000), b.nextInt(1000));

    ByteArray bytes;
    BattleRandom::WriteVerifyBytes(bytes, nullptr, &a, true);
    EXPECT_EQ(bytes.Length(), 2520);
}

TEST(BattleRunParams, SurviveTheirObjectForm) {
    BattleRunParams params;
    params._battleDefID = "first";
    // Too large for 32 bits, so a seed narrowed on the way would show.
    params._randSeed = 1234567890123;
    params._verify = params._cu = true;
    params._pauseOnWaveChange = false;
    params._rband = Fix64(1.5f);
    const auto deck = std::make_shared<BattlePlayer::CardList>();
    deck->emplace_back("soldier", 1, 2, 3);
    params._battlePlayers = {BattlePlayer(0, "me", true, BotType::None, {}, deck, 77),
                             BattlePlayer(1, "bot", false, BotType::BTree, "tree", deck, 0),
                             BattlePlayer(2, "me", false, BotType::Generic, "tree", nullptr, 0)};
    const ObjectRef o = params.serialize();
    // Fields that aren't set are not treated alike: env is left out, scenarioID is written as
    // null.
    EXPECT_FALSE(o->hasOwnProperty("env"));
    EXPECT_TRUE(o->hasOwnProperty("scenarioID") && o->get("scenarioID").isNull());
    // The raw Fix64 value, 1.5 * 2^32.
    EXPECT_EQ(o->get("rband"), Value(std::int64_t{6442450944}));
    EXPECT_EQ(o->get("verify"), Value(1));

    o->put("recordStats", true); // a truth reads like a 1
    BattleRunParams read;
    read.deserialize(*o);
    EXPECT_TRUE(read._verify && read._cu && read._recordStats);
    EXPECT_FALSE(read._pauseOnWaveChange || read._pvpClient);
    EXPECT_EQ(read._randSeed, params._randSeed);
    EXPECT_EQ(read._rband, params._rband);
    ASSERT_EQ(read._battlePlayers.size(), 3u);
    EXPECT_EQ(read._battlePlayers[1]._aiType, BotType::BTree);
    EXPECT_EQ(read._battlePlayers[0]._cardList->at(0), deck->at(0));
    // Two players name "tree", but the list holds it once.
    EXPECT_EQ(BattlePlayer::buildAdditionalBTreesList(read._battlePlayers), std::vector<std::string>{"tree"});

    // Without a name, or with one that no player has, the user counts as the attacker. "me" is
    // both player 0, who attacks, and player 2, who doesn't.
    EXPECT_TRUE(read.checkIsUserAttacker({}));
    EXPECT_TRUE(read.checkIsUserAttacker("nobody"));
    EXPECT_TRUE(read.checkIsUserAttacker("me")); // the first one decides
    EXPECT_FALSE(read.checkIsUserAttacker("bot"));

    o->delete_("players");
    EXPECT_THROW(read.deserialize(*o), Error);
}

TEST(BattleResult, SurvivesItsObjectForm) {
    BattleResult result;
    result.won = result.timeover = true;
    result.numStars = 3;
    result.rawStarsVal = 32;
    const ObjectRef o = result.encodeObj("a", "b");
    // v depends on the two texts passed in, and "none" counts the same as an empty one.
    EXPECT_NE(o->get("v"), result.encodeObj("a", {})->get("v"));
    EXPECT_EQ(result.encodeObj("none", "none")->get("v"), result.encodeObj({}, {})->get("v"));
    BattleResult read;
    read.decodeObj(o.get());
    EXPECT_TRUE(read.won && read.timeover && !read.draw);
    EXPECT_EQ(read.numStars, 3);
    EXPECT_EQ(read.rawStarsVal, 32);
}

// The same calls are made in both rounds, so callers need not ask first whether statistics are on.
// When disabled, the calls must not even create the entry.
TEST(BattleStats, CountOnlyWhenEnabled) {
    for (const bool enabled : {false, true}) {
        const BattleStats stats(enabled);
        ASObject& root = *stats._root;
        stats.incrStat(root, "n", std::int64_t{2});
        stats.incrStat(root, "n", std::int64_t{3});
        stats.incrStat(root, "damage", Fix64(4));
        for (const int v : {2, 4, 3}) stats.addAvgStat(root, "avg", Fix64(v));
        EXPECT_EQ(root.hasOwnProperty("n"), enabled);
        if (!enabled) continue;
        EXPECT_EQ(root.get("n"), Value(std::int64_t{5}));
        EXPECT_EQ(root.get("damage").as<Fix64>(), Fix64(4));
        const ArrayRef avg = root.get("avg").as<ArrayRef>();
        // 2, 4 and 3 give the count 3, the mean 9 / 3 = 3, the smallest value 2 and the largest 4.
        EXPECT_EQ(avg->get(0), Value(3));
        EXPECT_EQ(avg->get(1), Value(3.0f));
        EXPECT_EQ(avg->get(2), Value(2.0f));
        EXPECT_EQ(avg->get(3), Value(4.0f));

        // The clone is deep: a node added below its UnitStats must not appear in the original.
        const BattleStats copy = stats.clone();
        BattleStats::autoCreateStatNode(*copy.getCachedStat(BattleStats::StatType::UnitStats), "1");
        EXPECT_EQ(copy._root->get("UnitStats").object()->size(), 1);
        EXPECT_EQ(root.get("UnitStats").object()->size(), 0);
    }
}

// An added event waits for advanceNextUnitEvents, which shows it and drops what was visible
// before. Adding the same event twice gives its flag once, not a sum.
TEST(BattleEvents, AreSeenOneFrameLater) {
    BattleEvents events;
    events.addUnitEvent(BattleEvents::kUnitEvent_WallDestroyed);
    events.addUnitEvent(BattleEvents::kUnitEvent_WallDestroyed);
    EXPECT_EQ(events.unitEventFlags, 0);
    events.advanceNextUnitEvents();
    EXPECT_EQ(events.unitEventFlags, BattleEvents::kUnitEvent_WallDestroyed);
    events.advanceNextUnitEvents();
    EXPECT_EQ(events.unitEventFlags, 0);
}

// A line repeated at once makes no new entry, so A, A, B, C get the ids 1, 2 and 3. Limit 2 drops
// the oldest, 0 keeps nothing and -1 keeps all.
TEST(BattleDbgLog, KeepsTheLatestLines) {
    struct Case {
        std::int32_t limit;
        std::vector<std::int32_t> ids;
    };
    for (const Case& c : {Case{2, {2, 3}}, Case{0, {}}, Case{-1, {1, 2, 3}}}) {
        BattleDbgLog log(c.limit);
        for (const char* line : {"A", "A", "B", "C"}) log.addEntry(7, line);
        std::vector<std::int32_t> ids;
        for (const auto& entry : log._logEntries) ids.push_back(entry._id);
        EXPECT_EQ(ids, c.ids);
        // After a reset the ids start at 1 again.
        log.reset();
        log.addEntry(8, "D");
        // With limit 0 the log stays empty, and back() must not be called on it.
        if (c.limit != 0) {
            EXPECT_EQ(log._logEntries.back()._id, 1);
        }
    }
}
