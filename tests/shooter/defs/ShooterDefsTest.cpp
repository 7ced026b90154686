// Targets, medals, missions and ids of the shooter.
#include "shooter/defs/Sections.h"
#include "shooter/defs/ShooterMissionDefs.h"
#include "shooter/defs/UserMissionData.h"
#include "tests/LogLines.h"
#include "tests/shooter/defs/ShooterData.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace ZOL;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The least that can be registered; its text turns up in the collision message further down.
struct Thing : ShooterObject {
    static constexpr const char* kTypeName = "Thing";
    std::string ToString() const override { return "thing"; }
};

ObjectRef parse(const std::string& json) { return Json::decode(json).object(); }

// Puts both tables into one object, since targets name their attacks by the keys of attackDefs.
ShooterDefs readTargets(const std::string& targets, const std::string& attacks = "{}") {
    ShooterDefs defs;
    defs.setFromJSONObject(*parse(R"({"attackDefs": )" + attacks + R"(, "targets": )" + targets + "}"));
    return defs;
}

} // namespace

TEST(ShooterData, IsReadWithoutAComplaint) {
    // Must exist before the call below, because the data are read, and complaints logged, at the
    // first call of shooter().
    LogLines log;
    const auto defs = shooterdata::shooter();
    EXPECT_THAT(log.takeErrors(), IsEmpty());
    EXPECT_EQ(defs->shadowType, ShooterValues::ShadowType::RealTimeSoft);
    EXPECT_EQ(defs->playerHealth, SFix(1000.0f));
    EXPECT_FLOAT_EQ(defs->funnelSkipSquared, 0.09f);
    EXPECT_EQ(defs->physics.solverIterationCount, 6);
    EXPECT_THAT(defs->rangeDefinitions["sniper"][1], ElementsAre("carbine"));
    EXPECT_EQ(defs->toastDisplays.at(0).id, "Toast");
    EXPECT_EQ(defs->objLocales.at(0).id, "kill");
    EXPECT_THAT(defs->objLocales.at(1).localeStep, ElementsAre("sh_obj_survive", "sh_obj_elimination"));
    EXPECT_THAT(defs->objProgressLocales["TimeRemaining"].locale, ElementsAre("sh_prog_time"));
    const TargetDef& runner = *defs->targets["runner"];
    EXPECT_EQ(runner.classType, TargetClass::TargetWalker); // from the roamer
    // Kept as a square, 12 * 12, to be compared with squared distances.
    EXPECT_EQ(runner.fastRunDistSq, 144);
    EXPECT_EQ(runner.param->getDouble("healthMult", 0), 80);
    EXPECT_TRUE(runner.param->get("enableMovement").as<bool>());
    EXPECT_EQ(runner.attackDefs.at(0)->damageMult, SFix(40.0f));
    EXPECT_THAT(runner.attackDefs.at(0)->anim, testing::Contains("attack")); // from the claw
    // Bits 2 and 5: 4 + 32.
    EXPECT_EQ(runner.categoryFlags, 36);
}

TEST(ShooterData, MayHaveWordsThatOnlyANewerGameKnows) {
    ShooterDefs defs;
    defs.setFromJSONObject(*parse(
        R"({"campaignstory": {"m": {"missionID": "m", "type": "boat_trip"}},
            "targets": {"t": {"classType": "Target", "modelPool": [["m"]], "factionType": "Sailors", "ability": "Swim",
                              "neverRunAwayMissions": ["Sail", "Kill"]}}})"));
    // An unknown word falls back to a value of its own kind instead of failing: the mission type
    // to STORY, the others to None.
    EXPECT_EQ(defs.campaignMissions["m"]->type, ShooterCampaignDef::MapMissionType::STORY);
    EXPECT_EQ(defs.targets["t"]->factionType, TargetFactionType::None);
    EXPECT_EQ(defs.targets["t"]->ability, TargetAbility::None);
    // In a list the unknown word keeps its place as None, so the entries after it don't move up.
    EXPECT_THAT(defs.targets["t"]->neverRunAwayMissions,
                testing::ElementsAre(ShooterMissionType::None, ShooterMissionType::Kill));
}

TEST(Targets, Inherit) {
    LogLines log;
    // Without braces, to be spliced into several targets.
    const std::string walker = R"("classType": "TargetWalker", "modelPool": [["m"]])";
    // Heirs stand before their parents on purpose: "c" takes from "b", which takes from "a", and
    // the order in the data must not matter. "x" and "y" inherit from each other.
    const ShooterDefs defs = readTargets(
        R"({"c": {"inherit": "b", "alertDuration": [null, 5]}, "b": {"inherit": "a", "mass": 2, "height": null}, "a": {)" +
        walker + R"(, "alertDuration": [1, 2], "mass": 3, "height": 4},
        "x": {"inherit": "y", )" +
        walker + R"(}, "y": {"inherit": "x", "mass": 7}, "self": {"inherit": "self", )" + walker +
        R"(}, "lost": {"inherit": "nobody", )" + walker + "}}");
    const TargetDef& c = *defs.targets["c"];
    EXPECT_EQ(c.mass, 2);
    // A null of its own hides what would be inherited: "b" sets the height to null, so the 4 of
    // "a" doesn't come through.
    EXPECT_EQ(c.height, 0);
    // Inside a list a null means the opposite: it keeps the inherited entry, so [null, 5] over [1,
    // 2] is 1 to 5.
    EXPECT_EQ(c.alertDuration, SRange(SFix(1.0f), SFix(5.0f)));
    // The circle is cut at "y": "x" gets nothing from it and keeps the default mass instead of 7,
    // while "y" still takes its class from "x".
    EXPECT_EQ(defs.targets["x"]->mass, 1);
    EXPECT_EQ(defs.targets["y"]->classType, TargetClass::TargetWalker);
    EXPECT_THAT(log.takeErrors(),
                testing::IsSupersetOf({"cyclic inheritance found (y)", "can not inherit self (self)"}));
}

TEST(Targets, FlagsComeFromNumberedKeys) {
    LogLines log;
    const ShooterDefs defs = readTargets(
        R"({"t": {"classType": "Target", "modelPool": [["m"]], "cat0": true, "cat5": 1, "link0": true, "link2": true,
                  "prefPriority": [0, 2, null, 1], "attackDefs": ["low", "none", "high"]}, "odd": {"classType": "Nobody", "mass": 5}})",
        R"({"low": [{"name": "l", "priority": 1, "range": [2, 10], "exclCat1": true, "exclCat8": true}], "high": [{"name": "h", "priority": 5}],
            "ignore_base": [{"damageMult": 3}]})");
    const TargetDef& target = *defs.targets["t"];
    // The number at the end of the key is the bit: cat0 and cat5 give 1 + 32. A 1 counts as true.
    EXPECT_EQ(target.categoryFlags, 33);
    EXPECT_THAT(target.idxCategories, ElementsAre(0, 5));
    // link0 and link2 give 1 + 4.
    EXPECT_EQ(target.actionFlags, 5);
    EXPECT_EQ(target.constraintActionFlags, ~(4 | 16 | 32));
    // The null becomes 0, and the list is filled up with zeros to nine entries.
    EXPECT_THAT(target.prefPriorities, ElementsAre(0, 2, 0, 1, 0, 0, 0, 0, 0));
    // One bit for each place whose priority isn't 0: places 1 and 3 give 2 + 8.
    EXPECT_EQ(target.prefCatFlags, 10);
    EXPECT_FALSE(target.canLimp());
    // "none" is no known attack and is dropped; the others are sorted by falling priority, so
    // "high" with 5 comes before "low" with 1, against their order in the target.
    ASSERT_EQ(target.attackDefs.size(), 2u);
    EXPECT_EQ(target.attackDefs[0]->name, "h");
    // exclCat1 and exclCat8 give 2 + 256.
    EXPECT_EQ(target.attackDefs[1]->exclCatFlags, 258);
    // The range 2 to 10 is tested against a squared distance, and its end belongs to it: 100 is
    // inside, 100.1 isn't.
    EXPECT_TRUE(target.attackDefs[1]->inRangeSq(SFix(100.0f)));
    EXPECT_FALSE(target.attackDefs[1]->inRangeSq(SFix(100.1f)));
    // This entry of the table isn't kept as an attack.
    EXPECT_FALSE(defs.attackDefs.find("ignore_base"));
    // An unknown class leaves the class empty, but the target stays in the list under its id, so
    // whoever uses it has to check.
    EXPECT_FALSE(defs.targets["odd"]->classType);
    EXPECT_EQ(defs.targets["odd"]->id, "odd");
}

TEST(Medals, CountTheKillsOfOneShot) {
    const auto medal = [](const char* json) { return readRecord<KillFeedMedalDef>("m", *parse(json)); };
    const auto two =
        medal(R"({"type": "multikill", "reqKillCount": 2, "regionRewards": [10, null, 30], "debugRegionReward": 4})");
    // Attackers are told apart by address, so two plain numbers will do.
    const int player = 0, other = 0;
    const KillingHit shot{.attacker = &player, .attackFlags = 7}, next{.attacker = &player, .attackFlags = 8};
    // Kills belong to one shot if attacker and attackFlags agree. The index passed below is the
    // hit just made: at 2 the shot has its second kill, while at 1 the other shot has its first.
    const KillingHit hits[] = {shot, next, shot, shot};
    EXPECT_FALSE(two->isMultikillMedalEarned(hits, 0));
    EXPECT_FALSE(two->isMultikillMedalEarned(hits, 1));
    EXPECT_TRUE(two->isMultikillMedalEarned(hits, 2));
    // The count has to be exactly reqKillCount; the third kill of the shot would otherwise pay the
    // medal again.
    EXPECT_FALSE(two->isMultikillMedalEarned(hits, 3)); // it has been earned
    // The region is the index into regionRewards. A null there gives no reward set at all, and
    // region -1 takes debugRegionReward.
    EXPECT_EQ(two->getRewardSet(0)->cur.sSoftC().val, 10);
    EXPECT_EQ(two->getRewardSet(1), nullptr);
    EXPECT_EQ(two->getRewardSet(-1)->cur.sSoftC().val, 4);
    const auto pierce = medal(R"({"type": "PierceKill", "reqKillCount": 2})");
    EXPECT_TRUE(pierce->isPiercekillMedalEarned(hits, 2, &player));
    // The same hits count for nothing if somebody else asks.
    EXPECT_FALSE(pierce->isPiercekillMedalEarned(hits, 2, &other));

    const auto head = medal(R"({"hitCond": [{"subCondition": "ColliderShotType", "value": 3, "compare": "=="}]})");
    ShooterColliderDef collider;
    collider.shotType = ShooterColliderDef::kHeadShot;
    // A hit without a collider fails the condition instead of being read through a null pointer.
    EXPECT_FALSE(head->isIndividualMedalEarned(shot));
    EXPECT_TRUE(head->isIndividualMedalEarned({.collider = &collider}));
}

TEST(Campaign, OpensByVictoriesAndPaysInTurn) {
    const ShooterCampaignDef mission(
        "m", *parse(R"({"type": "elite", "prerequisitesAll": ["a", "b"], "prerequisitesAny": ["c", "d"],
                        "arrayRewardID": ["r1", "r2", "r3"], "arrayFailRewardID": ["f1", "f2"]})"),
        0);
    EXPECT_EQ(mission.type, ShooterCampaignDef::MapMissionType::ELITE);
    ShooterMissions missions;
    const auto play = [&](const char* id, int wins) {
        const auto record = std::make_shared<UserMissionData>(id);
        record->winCount = wins;
        // More attempts than wins, so that a mission tried but not won can't pass for a victory.
        record->attemptCount = 5;
        missions.put(id, record);
    };
    // The records add up from one step to the next: "b" tried without a win opens nothing, "d"
    // serves for "any" but "b" is still lacking, and the win of "b" completes "all".
    for (const auto& [id, wins, opens] :
         {std::tuple("a", 1, false), {"b", 0, false}, {"d", 1, false}, {"b", 1, true}}) {
        play(id, wins);
        EXPECT_EQ(mission.isUnlocked(missions), opens) << id << wins;
    }
    play("m", 2);
    // Two wins pick index 2, the third reward. A lost run draws from the list for failures
    // instead.
    EXPECT_EQ(mission.rewardID(missions["m"].get(), true), "r3");
    EXPECT_EQ(mission.rewardID(missions["m"].get(), false), "f2");
}

TEST(Missions, AreReadOnceAndMayBeChangedByTheData) {
    LogLines log;
    int reads = 0;
    // A static hook that captures a local counter by reference, so it must be taken out again
    // before the test ends.
    ShooterMissionDefs::readDownloaded = [&](const std::string& path) -> std::optional<std::string> {
        reads++;
        if (path == "shooter/missions/arena_b.jsn")
            return R"({"pos": [0, 10, 0], "obj": {"type": 1, "kills": 20, "missionTime": 90.75}, "enemyHealthMult": 0.5})";
        return path.ends_with("broken.jsn") ? std::optional<std::string>("{") : std::nullopt;
    };
    ShooterMissionDefs store;
    // The entry names the file and may overrule parts of it: "obj" is merged key by key, so kills
    // become 5 while the type 1 of the file stays.
    store.init(parse(R"({"A": {"region": 2, "path": "arena_b", "obj": {"kills": 5}}, "Broken": {"region": 2}})"));
    const auto mission = store.getMissionDef("A");
    EXPECT_EQ(store.getMissionDef("A"), mission);
    // One read after init and two requests: files are read when a mission is first asked for, and
    // then kept.
    EXPECT_EQ(reads, 1);
    EXPECT_EQ(mission->objDef->type, 1);
    EXPECT_EQ(mission->objDef->kills, 5);
    EXPECT_TRUE(mission->objDef->isInstantlyAlerted());
    // The feet are 1.5 below the position in the file.
    EXPECT_FLOAT_EQ(mission->feetPos.y, 8.5f);
    EXPECT_EQ(mission->enemyHealthMult, SFix::One);
    // The seconds are cut, not rounded: 90.75 shows as 90. The function passed in returns the key
    // itself in place of a translation.
    EXPECT_EQ(mission->objDef->getObjectiveContext([](const std::string& key) { return key; })->get("time"),
              Value("90"));
    // A mission that can't be read keeps its place in the region as null, so callers must expect
    // gaps.
    EXPECT_THAT(store.getRegionMissions(2), ElementsAre(mission, nullptr));
    EXPECT_THAT(store.getRegionMissions(3), IsEmpty());
    EXPECT_FALSE(store.getMissionDef("C"));
    const auto again = ShooterMissionDef::DeSerialize(Json::encode(Value(mission->SerializeDebug())));
    ASSERT_TRUE(again);
    // Compared as text, so that every field that is written must also survive the reading.
    EXPECT_EQ(Json::encode(Value(again->SerializeDebug())), Json::encode(Value(mission->SerializeDebug())));
    ShooterMissionDefs::readDownloaded = nullptr;
}

TEST(Missions, ShowWhatIsInTheirWindow) {
    ShooterObjectiveDef objective;
    // The middle of the window is 10 degrees to the left. With half of 60 to each side it reaches
    // from 40 degrees left to 20 degrees right, so 31 to the left is inside.
    objective.angleX = 350;
    objective.sizeX = 60;
    objective.sizeY = 40;
    EXPECT_TRUE(objective.isWithinView({}, {0, 0, 10}));
    EXPECT_FALSE(objective.isWithinView({}, {6, 0, 10})); // 31 degrees to the right, 41 from the centre
    EXPECT_TRUE(objective.isWithinView({}, {-6, 0, 10}));
    // About 27 degrees up, but the window goes 20 up and 20 down.
    EXPECT_FALSE(objective.isWithinView({}, {0, 5, 10}));
}

TEST(ShooterID, ReferencesKeepTheirNumbers) {
    using Factory = ShooterID::Factory;
    LogLines log;
    // The registry is static and outlives a test, so it is emptied before and after; the numbers
    // below depend on starting at 0.
    Factory::Clear();
    const auto a = std::make_shared<Thing>(), b = std::make_shared<Thing>(), c = std::make_shared<Thing>();
    EXPECT_EQ(Factory::Register(a, Value()).idVal, 0);
    // A number may be mentioned before its object exists. It is reserved from then on, and new
    // numbers go on behind it: the next is 13, not 1.
    EXPECT_EQ(Factory::Deserialize(12).idVal, 12); // who comes later gets it
    EXPECT_EQ(Factory::Register(b, Value()).idVal, 13);
    // A text is read as a number, and the reserved 12 goes to the one who asks for it.
    EXPECT_EQ(Factory::Register(c, "12").idVal, 12);
    EXPECT_EQ(Factory::GetObjectByID<Thing>(ShooterID::ExplicitID(12), true), c);
    EXPECT_EQ(Factory::Register(a, 12).idVal, 14); // taken
    EXPECT_THAT(log.takeErrors(), ElementsAre("ID Collision! ID of 12 requested, but already taken by thing",
                                              "Assigning ID of 14 instead"));
    // A ready ShooterID, unlike a plain value, is taken as it is: no collision is checked, and two
    // objects share the 12.
    Factory::Register(a, ShooterID(12));
    EXPECT_THAT(Factory::GetObjectsByID(ShooterID(12), true), ElementsAre(c, a));
    EXPECT_FALSE(Factory::GetObjectByID<Thing>(ShooterID(12), true)); // whom of them?
    // Null gives an empty id, not the number 0, which is a valid one.
    EXPECT_FALSE(Factory::Deserialize(nullptr));
    Factory::Clear();
}
