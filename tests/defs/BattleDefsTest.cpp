/*
 * Reads small pieces of JSON into the battle definitions and checks what comes out: defaults,
 * converted units, limits, and which faults throw and which are only logged. battleData supplies
 * the sections that BattleDefs can't do without, and each test lays its own values over them. The
 * Battle fixture registers a few trigger classes so that scenarios can be read against its defs.
 * Logged faults are collected by LogLines; takeErrors hands over the lines since the last call, so
 * each check sees just the errors of the step before it.
 */
#include "defs/BattleDefs.h"
#include "core/ByteArray.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleEnv.h"
#include "defs/BattleMode.h"
#include "defs/BattleScenario.h"
#include "defs/BattleStrategy.h"
#include "defs/RBandDef.h"
#include "defs/UnitClass.h"
#include "tests/LogLines.h"
#include "tests/defs/Samples.h"

#include <gmock/gmock.h>

using namespace ZOLCore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The least that the reader asks for, with more tuning values and sections.
ObjectRef battleData(const char* values = "{}", const char* sections = "{}") {
    const ObjectRef data = object(R"({"battle": {"values": {"hubUnitPos": [], "hubUnitRot": [], "hubSpellPos": [],
        "hubSpellRot": [], "mapLandmarks": {}}}, "mapTracks": {}})");
    // The result is dropped because the object is changed in place; a value given here replaces
    // the one above, as the bad hubUnitPos in BrokenDataIsRefused does.
    with(data->get("battle").object()->get("values").as<ObjectRef>(), values);
    return with(data, sections);
}

// A source that stands for two triggers.
class DoubleSource : public TriggerSourceBase {
public:
    DoubleSource() { _type = 3; }
    std::vector<std::shared_ptr<Trigger>> genAutoTriggers(const BattleDefs&, const Trigger&,
                                                          std::int32_t& nextTriggerID) const override {
        // Takes its number from the reader's own counter, so the trigger read next is numbered
        // after this one.
        return {std::make_shared<Trigger>(nextTriggerID++)};
    }
};

// The count tells whether the scenario's escort names were passed in: 1 if "bus" is among them, 5
// if not.
class EscortTarget : public TriggerTargetBase {
public:
    EscortTarget() { _type = 2; }
    std::int32_t getEscortCount(const std::unordered_set<std::string>* existing) const override {
        return existing->contains("bus") ? 1 : 5;
    }
};

class Battle : public testing::Test {
protected:
    // The words registered here are the ones that "t" names in the triggers' JSON. Other words are
    // logged as invalid.
    Battle() {
        defs.registerSrcTriggerClass("plain", []() { return std::make_unique<TriggerSourceBase>(); });
        // Without the written return type the lambda would return a unique_ptr to DoubleSource, a
        // different signature from that of the plain source above.
        defs.registerSrcTriggerClass(
            "double", []() -> std::unique_ptr<TriggerSourceBase> { return std::make_unique<DoubleSource>(); });
        defs.registerTgtTriggerClass(
            "escort", []() -> std::unique_ptr<TriggerTargetBase> { return std::make_unique<EscortTarget>(); });
    }
    // Reads against the fixture's defs, where the trigger classes are registered. The id is "s"
    // throughout; log lines quote the "name" from the JSON instead.
    std::unique_ptr<BattleScenario> scenario(const char* json) {
        auto made = std::make_unique<BattleScenario>();
        made->setFromJSONObject(defs, "s", *object(json));
        return made;
    }

    // Declared before defs, so it is there when defs is built and is destroyed after it.
    LogLines log;
    BattleDefs defs;
};

} // namespace

// The frame time is 1/60 in single precision, which lies slightly above the true value, so a
// second holds a little less than 60 frames. The results are rounded down: 59.99 becomes 59, and
// -29.99 becomes -30, not -29.
TEST(BattleTiming, WholeSecondsLackAFrame) {
    const std::pair<double, std::int64_t> cases[] = {{0, 0},     {0.5, 29},    {1, 59},    {2.5, 149},
                                                     {60, 3599}, {180, 10799}, {-0.5, -30}};
    for (const auto& [seconds, frames] : cases) EXPECT_EQ(BattleDefs::timeToFrames(Fix64(seconds)), frames) << seconds;
    EXPECT_EQ(BattleDefs::kFrameTime, Fix64(1.0f / 60));
    EXPECT_EQ(BattleDefs::kRFrameTime, Fix64::One / BattleDefs::kFrameTime);
}

TEST_F(Battle, TuningValuesHaveDefaults) {
    defs.setFromJSONObject(*battleData());
    EXPECT_EQ(defs.maxIntegrateFrames, 15);
    EXPECT_EQ(defs.dbgSpeedupAccumFrames, 60);
    EXPECT_TRUE(defs.pvpEnabled);
    EXPECT_FALSE(defs.pvpScenario);
    EXPECT_THAT(defs.pvpRefreshHC, ElementsAre(0));
    EXPECT_EQ(defs.shadowType, BattleDefs::ShadowType::RealTime);
    EXPECT_EQ(defs.shadowRes, 0);
    EXPECT_EQ(defs.deployColAtk, ColorRGBA::white);

    BattleDefs set;
    set.setFromJSONObject(
        *battleData(R"({"maxIntegrateFrames": null, "dbgSpeedupFrames": 0.3, "pvpRefreshHC": [],
        "pvpFreeRefreshTimeHours": 2, "pvpNewEventPollTimeSecs": 30, "deployWaveSameNotifyMinDist": 3,
        "deployWaveSameNotifyMinTime": 1, "shadowType": "None", "energyItemList": ["a", null, 5], "pvpScenario": "b"})",
                    R"({"scenarios2": {"a": {"disabled": true}, "b": {}}, "campaigns": {"x": {}, "y": {}},
        "strategy": [{"name": "s", "type": "attack"}, {"name": "s", "type": "deploy"}],
        "btree": {"t": {"file": "t.json"}}, "pvpmilestone": {"caPVPMilestoneRewards": [{"VP": 5, "rewardID": "r"}]}})"));
    // Null isn't the same as a missing key: it gives 0, not the default 15.
    EXPECT_EQ(set.maxIntegrateFrames, 0);
    EXPECT_EQ(set.dbgSpeedupAccumFrames, 3);
    // An empty list that is given replaces the default list of one 0.
    EXPECT_THAT(set.pvpRefreshHC, IsEmpty());
    // Hours to milliseconds: 2 * 3,600,000.
    EXPECT_EQ(set.pvpFreeRefreshTimeMS, 7'200'000);
    EXPECT_EQ(set.pvpNewEventPollTimeMS, 30'000);
    // Kept squared: 3 becomes 9.
    EXPECT_EQ(set.deployWaveSameNotifyMinDistSq, Fix64(9));
    // One second, less the frame that timeToFrames loses.
    EXPECT_EQ(set.deployWaveSameNotifyMinFrames, 59);
    EXPECT_EQ(set.shadowType, BattleDefs::ShadowType::None);
    // The null is left out, and the number is taken as text.
    EXPECT_THAT(set.energyItemList, ElementsAre("a", "5"));
    // The data gives only a name, which the reader resolves to the scenario from scenarios2.
    EXPECT_EQ(set.pvpScenario, set.getBattleScenario("b"));
    EXPECT_TRUE(set.getBattleScenario("a"));
    // A disabled scenario can still be looked up by name but is missing from this list.
    EXPECT_THAT(set.enabledBattleScenarios, ElementsAre(set.pvpScenario));
    // The position in the data, counted from 0.
    EXPECT_EQ(set.battleCampaignsMap["y"]->sortHint, 1);
    // Two strategies share the name, and the later one wins.
    EXPECT_EQ(set.battleStrategyMap["s"]->_type, BattleStrategy::StrategyType::Deploy);
    EXPECT_EQ(set.getBTreeDef("t")->file, "t.json");
    EXPECT_FALSE(set.getBTreeDef("u"));
    EXPECT_EQ(set.pvpMilestones.at(0).VP, 5);
}

TEST_F(Battle, BrokenDataIsRefused) {
    EXPECT_ANY_THROW(defs.setFromJSONObject(*object("{}")));
    // Words are matched by case, since "None" is accepted above. Null is refused for a list,
    // though a number such as maxIntegrateFrames takes it as 0. Each case gets its own BattleDefs,
    // so nothing is left over from the one before.
    for (const char* values : {R"({"shadowType": "none"})", R"({"hubUnitPos": 5})", R"({"pvpRefreshHC": null})",
                               R"({"raidPerformCount": [1.5]})", R"({"tutorialList": "a"})"}) {
        EXPECT_ANY_THROW(BattleDefs().setFromJSONObject(*battleData(values))) << values;
    }
    for (const char* sections : {R"({"strategy": [{}]})", R"({"modes": {"a": 5}})"}) {
        EXPECT_ANY_THROW(BattleDefs().setFromJSONObject(*battleData("{}", sections))) << sections;
    }
}

TEST_F(Battle, OddLandmarksArePassedOver) {
    // The bad entry comes first, which shows that reading goes on after it.
    defs.setFromJSONObject(*battleData(R"({"mapLandmarks": {"a": 5, "b": ["tower"]}})"));
    EXPECT_THAT(defs.mapLandmarks["b"], ElementsAre("tower"));
    EXPECT_THAT(log.takeErrors(), ElementsAre("ASArray expected in 'a', but got '5' while parsing map landmarks"));
    BattleDefs().setFromJSONObject(*battleData(R"({"mapLandmarks": null})", R"({"mapTracks": null})"));
    EXPECT_THAT(log.takeErrors(), ElementsAre("No map landmarks found!", "No battle tracks found!"));
}

TEST_F(Battle, RubberBandsStayInTheirLimits) {
    defs.setFromJSONObject(*battleData("{}", R"({"rband": {
        "b": {"enemy": true, "escort": 1, "statsmin": {"percentage": {"hp": -0.25, "spd": -1}},
              "statsmax": {"percentage": {"hp": 0.25}}},
        "a": {"statsmin": {}}}})"));
    // The data lists "b" first, so the order here isn't that of the data.
    EXPECT_EQ(defs.baseRBandDefs[0]->id, "a");
    // Zero changes nothing, and there is no list at all; callers must check before using the
    // result.
    EXPECT_FALSE(defs.buildRBandModList(Fix64::Zero));
    // hp is held between -0.25 and 0.25, so 0.5 gives 0.25 and -1 gives -0.25. spd has a lower
    // limit of -1 and no upper one, which counts as 0: 0.5 gives 0 and -1 stays. These fractions
    // are exact in binary, so they can be compared for equality.
    const std::pair<float, float> cases[] = {{0.125f, 0.125f}, {0.5f, 0.25f}, {-1, -0.25f}};
    for (const auto& [value, hp] : cases) {
        const auto modifier = defs.buildRBandModList(Fix64(value))->at(17);
        // Both ends are the same, which leaves no range to choose from.
        EXPECT_EQ(modifier->statsMin, modifier->statsMax);
        const ASObject& changes = *modifier->statsMin->get("percentage").object();
        EXPECT_EQ(changes.get("hp"), Value(hp)) << value;
        EXPECT_EQ(changes.get("spd"), Value(std::min(value, 0.0f))) << value;
    }
    // A definition that has read no limits can't build changes.
    EXPECT_ANY_THROW(RBandDef().buildStatsModObj(Fix64::One));

    RBandStore store;
    store.setFromObject(object(R"({"rbg": -1500, "rst": 9})").get());
    // Stored in thousandths: -1500 stands for -1.5.
    EXPECT_EQ(store._rbandGlobal, Fix64(-1.5));
    // Null leaves the store as it was, while an object replaces all of it: below, the missing
    // "rst" sets the reset time back to 0.
    store.setFromObject(nullptr);
    EXPECT_EQ(store._rbandResetTime, 9);
    store.setFromObject(object(R"({"stw": 3})").get());
    EXPECT_EQ(store._winStreak, 3);
    EXPECT_EQ(store._rbandResetTime, 0);
}

TEST_F(Battle, TriggersTakeIdsInReadingOrder) {
    // The first trigger has no "tgt3", and the reader stops at that gap, so its "tgt4" isn't read.
    const auto read = scenario(R"({"name": "raid", "escortUnits": ["bus", "car"], "jtriggers": [
        {"src": {"t": "double"}, "tgt": {"t": "escort"}, "tgt2": {"t": "escort"}, "tgt4": {"t": "escort"}},
        {"src": {"t": "plain"}, "tgt": {"t": "unknown"}, "tgt2": {"t": "escort"}},
        {"src": {}}]})");
    std::vector<std::int32_t> ids;
    for (const auto& trigger : read->triggers) ids.push_back(trigger->_id);
    // Three entries make four triggers: the double source adds its own, with id 2, right after the
    // trigger it belongs to.
    EXPECT_THAT(ids, ElementsAre(1, 2, 3, 4));
    EXPECT_EQ(read->triggers[0]->tgts.size(), 2u);
    // The unknown target is logged and dropped, and the next one moves up to its place.
    EXPECT_EQ(read->triggers[2]->tgts.size(), 1u);
    EXPECT_EQ(read->triggers[2]->tgts[0]->_type, 2);
    EXPECT_EQ(read->triggers[3]->tgts.at(0)->_type, 0); // stands in for none
    // Fits the two listed units plus 1 for each of the three escort targets that were read.
    EXPECT_EQ(read->escortsTotal, 5);
    // The second line ends after the colon because the empty source has no "t" to quote.
    EXPECT_THAT(log.takeErrors(), ElementsAre("invalid trigger class: unknown", "invalid trigger class: "));
    const auto byKind = read->buildTriggerSrcMap();
    EXPECT_EQ(byKind.at(3).size(), 1u);
    EXPECT_EQ(byKind.size(), 2u); // the one without a source is left out
}

TEST_F(Battle, ScenariosHaveDefaults) {
    const auto plain = scenario("{}");
    EXPECT_TRUE(plain->enabled);
    EXPECT_EQ(plain->randomSeed, -1);
    // The two phase settings are JSON written inside a string, hence the escaped quotes; a plain
    // object is refused further down.
    const auto read = scenario(R"({"disabled": true, "missionType": "waves", "randomSeed": 12345, "phaseTimeDev":
        "{\"a\": 5}", "phaseCardsDeployDev": "{\"a\": [1, 2]}", "btMod_root": {"x": 1}, "btMod_y": 5,
        "wave_def": {"one": {}}, "strategy_def": {"a": {"strategy": ["s"]}}})");
    EXPECT_FALSE(read->enabled);
    EXPECT_EQ(read->randomSeed, 12345);
    EXPECT_EQ(read->phaseTimeDev.at("a"), 5);
    EXPECT_THAT(read->phaseCardsDeployDev.at("a"), ElementsAre(1, 2));
    EXPECT_TRUE(read->btNodeMods["root"]);
    // The prefix "btMod_" is cut from the key. An entry that isn't an object keeps its key with an
    // empty value. find comes first, so that the check doesn't depend on what [] does with a
    // missing key.
    EXPECT_TRUE(read->btNodeMods.find("y"));
    EXPECT_FALSE(read->btNodeMods["y"]);
    // There is just one wave here; with two, as below, the display is wanted.
    EXPECT_FALSE(read->shouldShowWaveUI());
    EXPECT_EQ(read->strategyMap["a"]._pathZone, 0);
    EXPECT_TRUE(scenario(R"({"missionType": "waves", "wave_def": {"one": {}, "two": {}}})")->shouldShowWaveUI());
    // An unknown word, here one that differs only in case, falls back to None without a log line.
    EXPECT_EQ(scenario(R"({"missionType": "Waves"})")->missionType, BattleScenario::MissionType::None);
    EXPECT_THAT(log.takeErrors(), IsEmpty());

    // Null sections are logged and passed over, and an empty string for phaseCardsDeployDev counts
    // as null.
    scenario(R"({"name": "raid", "escortUnits": null, "jtriggers": null, "phaseTimeDev": null,
        "phaseCardsDeployDev": "", "strategy_def": null, "wave_def": null})");
    EXPECT_THAT(log.takeErrors(), ElementsAre("raid has null escortUnits ", "raid has null jtriggers ",
                                              "raid has null phaseTimeDev ", "raid has null phaseCardsDeployDev ",
                                              "raid has null strategy_def ", "raid has null wave_def "));
    // These throw instead: a null seed, a list where the string should hold an object, a plain
    // object in place of the string, a strategy entry without its list, and a null visualMap.
    for (const char* broken : {R"({"randomSeed": null})", R"({"phaseTimeDev": "[1]"})", R"({"phaseTimeDev": {}})",
                               R"({"strategy_def": {"a": {}}})", R"({"visualMap": null})"}) {
        EXPECT_ANY_THROW(scenario(broken)) << broken;
    }
}

TEST(MissionWaveDef, KeepsItsBoundsInOrder) {
    using Wave = BattleScenario::MissionWaveDef;
    const auto wave = [](const char* json) {
        Wave made;
        made.setFromJSONObject(*object(json));
        return made;
    };
    const Wave full = wave(R"({"delay_min": 9, "delay_max": 3, "deploy_min": 2, "deploy_max": 5, "select_random": 0,
        "safe_subdelay": 3.5, "number_of_units": [4, 5], "wave_units": ["rat"]})");
    // The delays came in the wrong order and were swapped.
    EXPECT_EQ(full.delayMin, 3);
    EXPECT_EQ(full.delayMax, 9);
    EXPECT_EQ(full.deployMin, 2);
    EXPECT_EQ(full.deployMax, 2);
    EXPECT_FALSE(full.selectRandom);
    // Halves go to the even neighbour: 3.5 becomes 4, and 2.5 becomes 2.
    EXPECT_EQ(full.safeSubDelay, Fix64(4));
    EXPECT_EQ(wave(R"({"safe_subdelay": 2.5})").safeSubDelay, Fix64(2));
    EXPECT_EQ(wave(R"({"deploy_max": 5})").deployMax, 0);
    EXPECT_TRUE(wave("{}").selectRandom);

    const auto written = [](const Wave& from) {
        ByteArray bytes;
        Wave::WriteVerifyBytes(bytes, nullptr, &from, true);
        // Back to the start, because the check reads from the current position.
        bytes.setPosition(0);
        return bytes;
    };
    ByteArray first = written(full), copy = written(full.clone());
    // With false as the last argument nothing is written: the two byte arrays are read side by
    // side and must agree.
    EXPECT_NO_THROW(Wave::WriteVerifyBytes(first, &copy, nullptr, false));
    // The check has to use up exactly what was written, or whatever follows in the stream would be
    // read from the wrong place.
    EXPECT_EQ(first.UnreadLen(), 0);
    // Written anew, since the check above has read the first array to its end.
    ByteArray again = written(full), other = written(wave(R"({"number_of_units": [4, 6]})"));
    EXPECT_ANY_THROW(Wave::WriteVerifyBytes(again, &other, nullptr, false));
}

TEST(BattleCampaignDef, HasDefaults) {
    LogLines log;
    BattleCampaignDef plain;
    // The caller supplies the sort hint; it isn't in the JSON.
    plain.setFromJSONObject("m", *object(R"({"presetDeck": []})"), 4);
    EXPECT_EQ(plain.sortHint, 4);
    EXPECT_EQ(plain.powerCost, -1);
    EXPECT_TRUE(plain.hasMapIcon);
    EXPECT_EQ(plain.mapMissionType, BattleCampaignDef::MissionType::STORY);
    // A missing enum word is logged and leaves the default, and reading goes on.
    EXPECT_THAT(log.takeErrors(), ElementsAre("Exception was swallowed while trying to parse enum for mapMissionType",
                                              "Exception was swallowed while trying to parse enum for difficulty"));
    BattleCampaignDef full;
    // Lower case is accepted for the campaign type, unlike the mission type of a scenario. A null
    // powerCost gives 0, while a missing one gives -1.
    full.setFromJSONObject("m", *object(R"({"campaignType": "combat_boss", "difficulty": "HARD", "powerCost": null,
        "hasMapIcon": false, "cost": {"cur": {"caEEnergy": 5}}, "raidCost": null, "winTutorials": 5,
        "reqCards": ["tank"]})"),
                           0);
    EXPECT_EQ(full.mapMissionType, BattleCampaignDef::MissionType::COMBAT_BOSS);
    EXPECT_EQ(full.difficulty, BattleCampaignDef::Difficulty::HARD);
    EXPECT_EQ(full.powerCost, 0);
    EXPECT_FALSE(full.hasMapIcon);
    EXPECT_EQ(full.cost.cur.caEEnergy().val, 5);
    EXPECT_TRUE(ZOL::CostSet::isEmpty(full.raidCost));
    EXPECT_THAT(log.takeErrors(), IsEmpty());
}

TEST(BattleMode, CountsFrames) {
    BattleMode mode;
    mode.setFromJSONObject("m", *object(R"({"battleTime": 180, "timeoutBonus": 10, "winOpHall": true, "resStart": 2.5,
        "resRate": 1, "resRampTime": [10], "resRampRate": [1, 2], "resMaxOp": 7, "resRampTimeOp": [10],
        "dbgAIMinCardPlaceTime": 2})"));
    // Counted at a full 60 frames a second: 180 s give 10800, where timeToFrames gives 10799. The
    // ramp times below do go by timeToFrames, so 10 s give 599.
    EXPECT_EQ(mode.maxFrames, 10800);
    EXPECT_EQ(mode.timeoutBonusFrames, 600);
    EXPECT_EQ(mode.winAtkCnt, -1);
    EXPECT_EQ(mode.winOpCnt, 0);
    EXPECT_EQ(mode.dbgAIRangeCardPlaceTime, Fix64(-2));
    EXPECT_EQ(mode.atkCardResParams.resStart, Fix64(2));
    // One a second, spread over the frames.
    EXPECT_EQ(mode.atkCardResParams.resRatePerFrame, BattleDefs::kFrameTime);
    EXPECT_THAT(mode.atkCardResParams.resRampFrame, ElementsAre(599));
    // There is one ramp time for two rates, and the spare rate is dropped. The reverse, more times
    // than rates, throws, as the last check shows.
    EXPECT_THAT(mode.atkCardResParams.resRampRatePerFrame, ElementsAre(BattleDefs::kFrameTime));
    // Keys that end in "Op" fill this set. What they leave out isn't taken from the other set:
    // resStart is 0 here, not 2.
    EXPECT_EQ(mode.opCardResParams.resStart, Fix64(0));
    EXPECT_EQ(mode.opCardResParams.resMax, Fix64(7));
    // A ramp time without any list of rates makes no ramp and doesn't throw.
    EXPECT_THAT(mode.opCardResParams.resRampFrame, IsEmpty());
    EXPECT_ANY_THROW(CardResParams().setFromJSONObject(*object(R"({"resRampTime": [1, 2], "resRampRate": [1]})"), ""));
}

TEST(BattleEnv, HasDefaults) {
    BattleEnv plain, full;
    plain.setFromJSONObject("e", *object("{}"));
    EXPECT_EQ(plain.ambient, ColorRGBA::white);
    EXPECT_FALSE(plain.dbgMapTint);
    EXPECT_FALSE(plain.fixedCam);
    EXPECT_EQ(plain.giInfo.ambientBias, 1);
    // Compared as encoded text, so that the contents count and not the identity of the array.
    EXPECT_EQ(Json::encode(plain.giInfo.dirLight2Pos), Json::encode(ASArray::make({0.0f, 0.0f, 1.0f})));
    EXPECT_EQ(plain.giInfo.shallowCopy().dirLight2Color, plain.giInfo.dirLight2Color);
    full.setFromJSONObject("e", *object(R"({"camFixedPos": [1, 2], "camFixedRot": [], "giInfo": {"skybox": "s"}})"));
    EXPECT_TRUE(full.fixedCam);
    EXPECT_EQ(full.camFixedPosY, 2);
    // The list is one number short, and the rest is 0.
    EXPECT_EQ(full.camFixedPosZ, 0);
    // It is enough that the key is there; the list is empty.
    EXPECT_TRUE(full.fixedRot);
    EXPECT_EQ(full.giInfo.skybox, "s");
}

TEST(BattleStrategy, MakesANodeWhereSomethingIsWanted) {
    LogLines log;
    const auto read = [](const char* json) {
        BattleStrategy strategy;
        strategy.setFromJSONObject(*object(json));
        return strategy;
    };
    // The lists are read side by side: the first entries of all of them make the first node, and
    // so on. A number above 0 means that the node wants that kind of unit.
    const BattleStrategy full = read(R"({"name": "s", "type": "attack", "placeZone": ["Attack", "waves", "Waves"],
        "startTiming": [0, 15, 30], "tank": [1, 1, 0], "ranged": [0, 0, 2], "melee": [3, 0, 5]})");
    EXPECT_EQ(full._type, BattleStrategy::StrategyType::Attack);
    ASSERT_EQ(full.strategyNodes.size(), 3u);
    // Tank is 0x100 and melee 0x40; ranged has a 0 in this place and adds no flag.
    EXPECT_EQ(full.strategyNodes[0].matchClassifyFlags, 0x140);
    // "waves" in lower case isn't known and quietly becomes Default.
    EXPECT_EQ(full.strategyNodes[1].placeZone, PlaceZone::Default);
    EXPECT_EQ(full.strategyNodes[2].placeZone, PlaceZone::Waves);
    EXPECT_EQ(full.strategyNodes[2].startTiming, Fix64(30));
    EXPECT_EQ(full.strategyNodes[2].pathZone, -1);
    // All nodes point to one table of weights. It holds 5 for melee, from the list 3, 0, 5, even
    // when seen from the first node, whose own entry is 3.
    EXPECT_EQ(full.strategyNodes[0].flagWeight, full.strategyNodes[2].flagWeight);
    EXPECT_EQ((*full.strategyNodes[0].flagWeight)[0x40], Fix64(5));
    EXPECT_THAT(log.takeErrors(), IsEmpty());

    // The lines are compared in full, spelling included. In the third case the lists are in order
    // but nobody is wanted, so no node is made; in the last, null counts as missing and an empty
    // list as one of the wrong length.
    const std::pair<const char*, LogLines::Lines> cases[] = {
        {R"({"name": "s"})", {"missing placeZone data in Srategy data", "missing startTiming data in Srategy data"}},
        {R"({"name": "s", "placeZone": ["Attack", "Attack"], "startTiming": [1], "tank": [1]})",
         {"missmatch placeZone and startTiming Count in Srategy data"}},
        {R"({"name": "s", "placeZone": ["Attack"], "startTiming": [1], "tank": [0]})",
         {"failed to create strategy nodes s"}},
        {R"({"name": "s", "placeZone": ["Attack"], "startTiming": [1], "tank": [1], "dps": null, "aoe": []})",
         {"missing values in strategy s", "missmatch placeZone and startTiming Count in Srategy data s"}},
    };
    for (const auto& [json, lines] : cases) {
        read(json);
        EXPECT_EQ(log.takeErrors(), lines) << json;
    }
}

TEST(UtilityMatrix, SomeWordsAreColumnsOfBothKinds) {
    LogLines log;
    UtilityMatrix matrix;
    const ObjectRef data = object(R"({"tank": {"ranged": 3, "air": 2, "group_target": 5}, "wizard": {}, "unit": {}})");
    // The second round shows that reading again replaces the tables and doesn't add to them.
    for (int time = 0; time < 2; ++time) {
        matrix.setFromJSONObject(*data);
        // "ranged" is a column in both tables, under 32 here and 256 in the attack table; "air" is
        // found only there.
        EXPECT_EQ(matrix.kDefUtility.at(256), (UtilityMatrix::Row{{32, Fix64(3)}}));
        EXPECT_EQ(matrix.kAtkUtility.at(256), (UtilityMatrix::Row{{256, Fix64(3)}, {2, Fix64(2)}}));
        // "unit" gives no group_target and still gets a row, with 0.
        EXPECT_EQ(matrix.kGroupUtility, (UtilityMatrix::Row{{256, Fix64(5)}, {1, Fix64(0)}}));
        EXPECT_THAT(log.takeErrors(), ElementsAre("Invalid battle utility matrix key: wizard"));
    }
}
