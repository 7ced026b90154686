// The agent of the behaviour trees: each test ticks single leaves on a battlefield of its own.
#include "battle/ai/BattleB3Agent.h"
#include "battle/ai/BattleBotBTree.h"
#include "battle/ai/BotStrategy.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/units/DeployZone.h"
#include "tests/battle/GameBattle.h"

#include "ai/Sentence.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

// The data set is loaded on the first call and shared by every test in the process. Being a static
// inside a function, it is ready in time for the fixture's `sim{data()}`.
const DataSetRef& data() {
    static const DataSetRef set = gamebattle::data();
    return set;
}

// gtest builds a new fixture for each TEST_F, so no battle or agent state passes between tests.
// The battle isn't usable until start() has run; after that a test changes the state by hand, lets
// the agent look at it with step(), and questions leaves through asks() and does().
class BotTest : public testing::Test {
protected:
    // The type only decides which bot the battle itself is given. The fixture's agent is set up as
    // a BTree player in either case and is driven by hand. The closing step of zero seconds gives
    // it one look at the field without moving its clock.
    void start(const std::string& scenario, BotType type = BotType::None) {
        mission.emplace(*data(), scenario);
        gamebattle::start(sim, mission->battleDef, &mission->battleData,
                          gamebattle::params(*data(), scenario, 5, type));
        agent.init(BattlePlayer(1, "computer", false, BotType::BTree, {}, {}, 0));
        agent.onInitialize(state());
        step(Fix64::Zero);
    }
    // Only the agent's time passes here; the simulation stands still until a test calls updateSim.
    // After changing units by hand, a step of zero seconds is enough to refresh what the agent
    // derives from them.
    void step(Fix64 seconds) {
        bool moving = false;
        auto groups = BattleBotUtils::findTargetGroups(state(), false, false, moving);
        agent.update(state(), std::move(groups), moving, seconds);
    }
    // False covers every status other than BH_SUCCESS, so a leaf that is unknown, lacks a
    // parameter or simply says no looks the same to a test.
    bool asks(const char* name, LeafIntegers numbers = {}, LeafStrings texts = {}) {
        return agent.conditionUpdate(name, Sentence(), texts, numbers) == BH_SUCCESS;
    }
    bool does(const char* name, LeafIntegers numbers = {}, LeafStrings texts = {}) {
        return agent.actionUpdate(name, texts, numbers) == BH_SUCCESS;
    }
    BattleState& state() { return sim.getCurState(); }
    // Writes the deck's energy directly, so a test can sit exactly on a threshold without waiting
    // for ticks to fill it.
    void setEnergy(Fix64 energy) { state()._opDeck->_energy = energy; }
    BattleUnit& spawn(const char* type, std::uint32_t side, int x, int z, std::string_view name = {}) {
        const auto unitClass = data()->unitDefs->getUnitDef(UnitClassIdentifier(type), *data());
        return state()._unitFactory->spawnUnit(state(), unitClass, 1, 0, 0, -1, side, x, z, false, name, true,
                                               Fix64::Zero, false, nullptr);
    }

    // Declared before sim and therefore destroyed after it, because start() hands the battle a
    // pointer into this mission's battleData.
    std::optional<gamebattle::Mission> mission;
    BattleSim sim{data()};
    BattleB3Agent agent;
};

} // namespace

TEST_F(BotTest, BeginsOnceItHasEnergy) {
    start("m1");
    setEnergy(Fix64(5));
    // The energy must exceed VALUE: 5 against 5 isn't enough, while 5.01 below is.
    EXPECT_FALSE(asks("startCondition", {{"VALUE", 5}}));
    EXPECT_FALSE(asks("startCondition")); // the parameter is missing
    setEnergy(Fix64(5.01f));
    EXPECT_TRUE(asks("startCondition", {{"VALUE", 5}}));
    // Once startCondition has succeeded it stays true, even with no energy left. minResources
    // remembers nothing: 0 isn't more than 0, so it fails.
    setEnergy(Fix64::Zero);
    EXPECT_TRUE(asks("startCondition", {{"VALUE", 5}}));
    EXPECT_FALSE(asks("minResources", {{"VALUE", 0}}));
}

TEST_F(BotTest, WaitsForTimeAndEnergy) {
    start("m1");
    // DELAY counts tenths of a second: 15 means 1.5 seconds, which lies between the 1.4 and the
    // 1.6 seconds reached by the two steps below. ENERGY again has to be exceeded, so 3 doesn't
    // meet 3.
    const LeafIntegers wait{{"DELAY", 15}, {"ENERGY", 3}};
    const LeafStrings id{{"ID", "a"}};
    setEnergy(Fix64(3));
    // The two timers answer in opposite ways: delay is true while it still holds things back,
    // switchDelay is true at the moment the wait is over.
    EXPECT_TRUE(asks("delay", wait, id));
    EXPECT_FALSE(asks("switchDelay", wait, {{"ID", "s"}}));
    step(Fix64(1.4f));
    EXPECT_FALSE(asks("timeESLD", wait));
    step(Fix64(0.2f));
    // Succeeds with the energy still at 3, so timeESLD goes by the time alone and ignores ENERGY.
    EXPECT_TRUE(asks("timeESLD", wait));
    EXPECT_TRUE(asks("delay", wait, id)); // energy is missing
    setEnergy(Fix64(4));
    EXPECT_FALSE(asks("delay", wait, id));
    EXPECT_TRUE(asks("delay", wait, id)); // anew
    // Both timers report the end of the wait once and then start over, which is why an identical
    // second call gives the opposite answer.
    EXPECT_TRUE(asks("switchDelay", wait, {{"ID", "s"}}));
    EXPECT_FALSE(asks("switchDelay", wait, {{"ID", "s"}}));
    EXPECT_TRUE(does("resetSwitchDelay"));
    EXPECT_EQ(agent.delays.size(), 1);
}

TEST_F(BotTest, PicksAndPlaysCards) {
    start("m1");
    setEnergy(Fix64(10));
    EXPECT_FALSE(does("playCard"));
    EXPECT_FALSE(does("pickCard", {{"AREAHINT", 0}}, {{"TYPE", "nonsense"}}));
    // SIZE announces two entries but only those numbered 0 are given; the pick still succeeds with
    // what is there.
    ASSERT_TRUE(does("pickRandomCard", {{"SIZE", 2}, {"AREAHINT0", 0}}, {{"TYPE0", "any"}}));
    // Five seconds are past the DELAY of 40 tenths. Playing the card sets the clock back, so the
    // same question fails right afterwards.
    agent._timeSinceLastDeploy = Fix64(5);
    EXPECT_TRUE(asks("timeESLD", {{"DELAY", 40}}));
    EXPECT_TRUE(does("playCard"));
    EXPECT_FALSE(asks("timeESLD", {{"DELAY", 40}})) << "the pause begins anew";
    EXPECT_EQ(agent._deployedCards, 1);
    // The spent energy is checked only after a tick of the simulation has followed the agent's
    // play.
    sim.updateSim(1);
    EXPECT_GT(state()._opDeck->_totalEnergyUsed, Fix64::Zero);
}

TEST_F(BotTest, AnswersWhoComesTooClose) {
    start("m1");
    setEnergy(Fix64(10));
    EXPECT_FALSE(asks("underAttack", {{"TOLERANCE", 0}}));
    spawn("roamer", BattleUnit::Flag_Attacker, 8, state()._gridSizeY - 10);
    // Without another step the agent would still answer from its survey before the roamer
    // appeared.
    step(Fix64::Zero);
    // A higher TOLERANCE lets more pass before it counts as an attack: the same roamer is one at
    // 50 and none at 100.
    EXPECT_TRUE(asks("underAttack", {{"TOLERANCE", 50}}));
    EXPECT_FALSE(asks("underAttack", {{"TOLERANCE", 100}}));
    EXPECT_TRUE(does("defend", {}, {{"DEF_TYPE", "any"}, {"ATK_TYPE", "any"}}));
    EXPECT_EQ(agent.bestInfo.targetIdx, agent._bestDefTargetIdx);
    EXPECT_TRUE(does("playCard"));
}

TEST_F(BotTest, ChoosesTargets) {
    start("m1");
    // No step follows the spawning, so pickTarget has to find the units in the battle itself and
    // not in the agent's last update.
    BattleUnit& weak = spawn("roamer", BattleUnit::Flag_Attacker, 8, 10);
    spawn("roamer", BattleUnit::Flag_Attacker, 12, 10);
    weak._health = Fix64::One;
    EXPECT_TRUE(asks("pickTarget", {}, {{"ID", "q"}, {"TYPE", "any"}}));
    EXPECT_EQ(agent.queueBestInfo["q"].targetIdx, weak._idkey);
    // Without MAXHEALTH the roamer with the least health wins; with it the choice falls on the
    // other one, whose health is untouched. Both answers go into the same queue entry and replace
    // each other.
    EXPECT_TRUE(asks("pickTarget", {{"MAXHEALTH", 1}}, {{"ID", "q"}, {"TYPE", "any"}}));
    EXPECT_NE(agent.queueBestInfo["q"].targetIdx, weak._idkey);
    // A chosen target alone doesn't fill a queue, since the entry holds no cards yet.
    EXPECT_TRUE(asks("isQueueEmpty", {}, {{"ID", "q"}}));
    EXPECT_FALSE(asks("pickTarget", {}, {{"ID", "q"}, {"UNITTYPEID", "roamer"}})); // the type is missing
    EXPECT_FALSE(asks("unitInArea", {{"AREAHINT", -1}}));
    // Category names are compared with their case: "Hall" is found, "hall" isn't.
    EXPECT_TRUE(asks("categoryExists", {}, {{"CAT", "Hall"}}));
    EXPECT_FALSE(asks("categoryExists", {}, {{"CAT", "hall"}}));
}

// Areas may reach beyond the field, whose hints then have a margin.
TEST_F(BotTest, FindsUnitsInTheLastCorner) {
    static constexpr std::int32_t kMargin = 8, kHint = 3;
    start("m1");
    BattleState& battle = state();
    const std::int32_t x = battle._gridSizeX - 1, z = battle._gridSizeY - 1;
    // The hint grid is larger than the field by the margin on each side, so field cell (x, z) is
    // stored at (x + 8, z + 8). A lookup that forgets the shift would read another cell and miss
    // the hint in the last corner.
    battle._areaHintExtX = battle._areaHintExtY = kMargin;
    battle._areaHints = Grid<std::uint8_t>(x + 1 + 2 * kMargin, z + 1 + 2 * kMargin);
    // Each hint number is one bit of the cell, so hint 3 is the value 8 and a cell can belong to
    // several areas.
    battle._areaHints(x + kMargin, z + kMargin) = 1 << kHint;
    auto zone = std::make_unique<DeployZone>();
    zone->init(battle, kHint, battle.getPathZone(x, z));
    // Has to be checked before the zone is moved into the battle, as the pointer is null
    // afterwards.
    ASSERT_TRUE(zone->_areaDefined);
    battle._areaHintZones.push_back(std::move(zone));
    const BattleUnit& unit = spawn("roamer", BattleUnit::Flag_Attacker, x, z);
    EXPECT_TRUE(asks("unitInArea", {{"AREAHINT", kHint}}, {{"ID", "q"}, {"ATTACKER", "a"}}));
    EXPECT_EQ(agent.queueBestInfo["q"].targetIdx, unit._idkey);
}

TEST_F(BotTest, SaysWhatTheFieldIsLike) {
    start("m1");
    BattleUnit& tank = spawn("bulwark", BattleUnit::Flag_Attacker, 8, 10, "boss");
    // Exactly half the health puts the tank on the 50 percent edge. unitExists wants more than
    // HPP, so 49 finds it and 50 doesn't; unitUnderAttack wants the health below the limit, so 60
    // holds and 40 doesn't.
    tank._health = tank._unitClass->fpHealth * Fix64::Half;
    step(Fix64::Zero);
    // The rows also fix how TAG is read: it must match a unit's whole name, so "bos" doesn't find
    // "boss", and dynUnitsAlive leaves out the buildings that make unitsAlive true for "mine".
    const struct {
        const char* name;
        LeafIntegers numbers;
        LeafStrings texts;
        bool answer;
    } cases[] = {
        {"dynUnitsAlive", {}, {{"TAG", "other"}}, true},
        {"dynUnitsAlive", {}, {{"TAG", "mine"}}, false},
        {"dynUnitsAlive", {}, {{"TAG", "any"}}, false},
        {"unitsAlive", {}, {{"TAG", "mine"}}, true}, // its buildings
        {"unitsAlive", {}, {{"TAG", "nobody"}}, false},
        {"unitExists", {{"HPP", 49}}, {{"TAG", "boss"}}, true},
        {"unitExists", {{"HPP", 50}}, {{"TAG", "boss"}}, false},
        {"unitExists", {}, {{"TAG", "bos"}}, false},
        {"classExists", {}, {{"CLASS", "tank"}}, true},
        {"classExists", {}, {{"CLASS", "flying"}}, false},
        {"unitUnderAttack", {{"HPP", 40}, {"RADIUS", 100}}, {{"TAG", "boss"}}, false},
        {"unitUnderAttack", {{"HPP", 60}, {"RADIUS", 100}}, {{"TAG", "boss"}}, true},
        {"hasStrategy", {}, {}, false},
        {"nonsense", {}, {}, false},
    };
    for (const auto& [name, numbers, texts, answer] : cases)
        EXPECT_EQ(asks(name, numbers, texts), answer) << name << ' ' << texts["TAG"] << texts["CLASS"];
}

// Whoever draws once more or less plays another battle than its peer.
TEST_F(BotTest, DrawsAsOftenAsItShould) {
    start("m1");
    setEnergy(Fix64(10));
    // Equal bounds leave nothing to choose, yet the first randomTimeESLD must still draw once.
    const LeafIntegers waits{{"MIN_DELAY", 20}, {"MAX_DELAY", 20}, {"ENERGY", 0}, {"VALUE", 1}};
    const LeafStrings names{{"ID", "d"}, {"TYPE", "any"}, {"TAG", "x"}};
    // The order of the rows matters, because one agent runs through them all: the second call of a
    // pair draws nothing as the first has already settled the value.
    const struct {
        const char* name;
        bool isCondition;
        std::int64_t draws;
    } cases[] = {
        {"randomTimeESLD", true, 1},  {"randomTimeESLD", true, 0},        {"randBlockDelay", true, 1},
        {"randBlockDelay", true, 0},  {"startWithRandomLine", true, 1},   {"startWithRandomLine", true, 0},
        {"pickRandomLine", false, 1}, {"pickRandomAttackLine", false, 1}, {"newAssistStrategy", false, 0},
        {"siegeStrategy", false, 0},
    };
    for (const auto& [name, isCondition, draws] : cases) {
        // The count is taken anew for each row, and the leaf's answer is dropped, since only the
        // number of draws matters here.
        const std::int64_t before = state()._random._callCount;
        isCondition ? asks(name, waits, names) : does(name, waits, names);
        EXPECT_EQ(state()._random._callCount - before, draws) << name;
    }
    // Also for a slot that was emptied since the card was chosen.
    agent.bestInfo.init(0, 0, -1, {}, Fix64::Zero, 0, PlaceZone::BackBuildUp);
    state()._opDeck->_curCards[0] = SlotCard();
    // The play fails but still uses two draws. An early return for an empty slot would shift every
    // random number drawn after it.
    const std::int64_t before = state()._random._callCount;
    EXPECT_FALSE(does("playCard"));
    EXPECT_EQ(state()._random._callCount - before, 2);
}

TEST_F(BotTest, AttacksWithSeveralCards) {
    start("practice");
    setEnergy(Fix64(10));
    ASSERT_TRUE(asks("setAtkStrategy"));
    ASSERT_TRUE(asks("hasStrategy"));
    int played = 0;
    // The limit of 60 only keeps a strategy that never ends from hanging the test; the last check
    // of hasStrategy would then fail.
    for (int i = 0; i < 60 && asks("hasStrategy"); ++i) {
        setEnergy(Fix64(10));
        step(Fix64::One);
        does("continueStrategy");
        // A negative slot means that the strategy has chosen no card in this second, so there is
        // neither a target to check nor a card to play.
        if (agent.bestInfo.slotIdx < 0) continue;
        const BattleUnit* target = state()._unitFactory->getUnit(agent._curStratTgtUnitId);
        ASSERT_TRUE(target);
        EXPECT_TRUE(target->_unitClass->catFlags & UnitClass::kCatFlag_Structure);
        played += does("playCard");
        sim.updateSim(1);
    }
    EXPECT_GE(played, 2);
    EXPECT_FALSE(asks("hasStrategy")); // all cards are played
}

TEST_F(BotTest, AnswersEachKindOfAttackItsOwnWay) {
    start("m1");
    const auto answers = [&](const char* attackers, int count, const char* card, const char* answer) {
        // Clears the attackers of the row before, and the buildings as well.
        state()._unitFactory->destroyAllUnits(state());
        for (int i = 0; i < count; ++i) spawn(attackers, BattleUnit::Flag_Attacker, 8, state()._gridSizeY - 10);
        CardDeck& deck = *state()._opDeck;
        // With the same card in every slot, the answer depends on whether that card suits the
        // attack and not on what the deck happened to deal.
        for (SlotCard& slot : deck._curCards)
            slot.card = data()->unitDefs->getCardDef(UnitClassIdentifier(card), *data());
        step(Fix64::Zero);
        // Drops the choice of the row before, so it can't pass for an answer to this one.
        agent.bestInfo = {};
        return asks("underAttack", {{"TOLERANCE", 0}}) && does(answer);
    };
    // Each answer has one matching row, and the others change one thing: two roamers are too few
    // for squad_vs_Proj, drones are the wrong attackers, and guard is the wrong card for either
    // answer.
    const struct {
        const char* attackers;
        int count;
        const char *card, *answer;
        bool suits;
    } cases[] = {
        {"roamer", 3, "firebomb", "squad_vs_Proj", true},     {"roamer", 2, "firebomb", "squad_vs_Proj", false},
        {"roamer", 3, "guard", "squad_vs_Proj", false},       {"drone", 3, "firebomb", "squad_vs_Proj", false},
        {"bulwark", 1, "hounds", "siegeTank_vs_Squad", true}, {"bulwark", 1, "guard", "siegeTank_vs_Squad", false},
        {"roamer", 1, "hounds", "siegeTank_vs_Squad", false},
    };
    for (const auto& [attackers, count, card, answer, suits] : cases)
        EXPECT_EQ(answers(attackers, count, card, answer), suits) << attackers << ' ' << card << ' ' << answer;
}

TEST_F(BotTest, LoopsOverTheMissionsPhases) {
    start("m7");
    const LeafStrings loop{{"ID", "l"}, {"TAG", "a"}, {"QUEUE", "q"}};
    // Two phases of 2 and 1 cards. The first continue stays in its phase ("on"), the second
    // finishes it and the third finishes the other ("next" twice), so the fourth scenarioLoop ends
    // the loop.
    state()._missionState._phaseCardsDeploy = std::make_shared<const std::map<std::string, std::vector<std::int32_t>>>(
        std::map<std::string, std::vector<std::int32_t>>{{"a", {2, 1}}});
    agent.queueBestInfo.put("q", {});
    std::string told;
    for (int i = 0; i < 5 && asks("scenarioLoop", {}, loop); ++i) told += does("continue", {}, loop) ? "next " : "on ";
    EXPECT_EQ(told, "on next next ");
    EXPECT_FALSE(asks("scenarioLoop", {}, {{"ID", "l"}})); // over: it needs no tag any more
    EXPECT_TRUE(state()._missionState._loopFinished);
}

TEST_F(BotTest, PlacesUnitsDirectly) {
    start("m1");
    const auto count = [&] { return std::ssize(state()._unitFactory->getUnits()); };
    const auto before = count();
    EXPECT_TRUE(does("placeUnit", {{"AREAHINT", 0}, {"COUNT", 2}}, {{"UNITTYPEID", "roamer"}, {"ATTACKER", "o"}}));
    EXPECT_TRUE(does("placeUnit", {{"AREAHINT", 0}}, {{"UNITTYPEID", "roamer,guard"}, {"COUNT", "2,3"}}));
    // Two from the first call, then 2 roamers and 3 guards from the second, whose lists are
    // matched entry by entry. Lists of unequal length, as in the next call, are refused.
    EXPECT_EQ(count() - before, 7);
    EXPECT_FALSE(does("placeUnit", {{"AREAHINT", 0}}, {{"UNITTYPEID", "roamer,guard"}, {"COUNT", "2"}}));
    EXPECT_FALSE(does("placeUnit", {{"AREAHINT", 9}, {"COUNT", 1}}, {{"UNITTYPEID", "roamer"}}));
    const LeafIntegers two{{"SIZE", 2},   {"DELAY0", 10},   {"DELAY1", 0},    {"COUNT0", 1},
                           {"COUNT1", 1}, {"AREAHINT0", 0}, {"AREAHINT1", 0}, {"DELAYSELECTOR", 20}};
    const LeafStrings names{
        {"ID", "s"}, {"NAME0", "a"}, {"NAME1", "b"}, {"UNITTYPEID0", "guard"}, {"UNITTYPEID1", "guard"}};
    std::string placed;
    for (int i = 0; i < 5; ++i) {
        step(Fix64(0.6f));
        placed += does("placeUnitSelector", two, names) ? '+' : '-';
    }
    // Still only two more: the refused calls placed nothing, and of the selector's three successes
    // not every one stands for a new unit.
    EXPECT_EQ(count() - before, 7 + 2);
    EXPECT_EQ(placed, "-++-+"); // one at a time, and then it begins anew
}

TEST_F(BotTest, PlaysAPlanOfCards) {
    start("practice");
    setEnergy(Fix64(10));
    const LeafStrings plan{{"TYPE", "open"}, {"ID", "q"}};
    EXPECT_FALSE(does("setStrategy", {}, {{"TYPE", "none"}, {"ID", "q"}}));
    ASSERT_TRUE(does("setStrategy", {}, plan));
    EXPECT_FALSE(asks("isQueueEmpty", {}, plan));
    const auto cards = agent.queueBestInfo["q"].cards.size();
    EXPECT_GT(cards, 0u);
    // Takes the zones away and keeps them for later, leaving the agent an empty list. The failed
    // pick must not use up a card of the plan.
    const auto buildings = std::exchange(agent._attackZones, {});
    EXPECT_FALSE(does("pickFromQueue", {}, plan)); // nowhere to attack from, but the plan stays
    EXPECT_TRUE(agent.queueBestInfo["q"].hasNext());
    agent._attackZones = buildings;
    // The ID "any" isn't the name of a queue here, yet it reaches the plan stored under "q" and
    // takes one card from it.
    EXPECT_TRUE(does("playFromQueue", {}, {{"ID", "any"}}));
    EXPECT_EQ(agent.queueBestInfo["q"].hasNext(), cards > 1);
}

TEST_F(BotTest, SendsTheMissionsWaves) {
    start("m7");
    EXPECT_EQ(state()._missionState._numberOfPhases, 3);
    const LeafStrings wave{{"TYPE", "a"}, {"TERMINAL", "yes"}};
    const auto before = state()._unitFactory->getUnits().size();
    EXPECT_TRUE(does("deployWave", {}, wave));
    step(Fix64::Half);
    EXPECT_TRUE(does("deployWave", {}, wave));
    EXPECT_EQ(state()._unitFactory->getUnits().size(), before + 4 + 1); // two kinds
    // Only the agent's clock runs, up to 500 seconds. As the battle isn't ticked, no unit falls in
    // between, and the final count is the plain sum of the three phases.
    for (int i = 0; i < 1000 && !state()._missionState._loopFinished; ++i) {
        step(Fix64::Half);
        does("deployWave", {}, wave);
    }
    EXPECT_TRUE(state()._missionState._loopFinished);
    EXPECT_EQ(state()._unitFactory->getUnits().size(), before + 10 + 15 + 20);
}

TEST_F(BotTest, KnowsThePlacesAroundItsBuildings) {
    start("m1");
    ASSERT_FALSE(agent._attackZones.empty());
    BattleUnit& building = *state()._unitFactory->getUnits().front();
    // Round numbers make the squares easy to check: the centre is at x 10, z 20 and the footprint
    // reaches 1 to each side. A square lists its low x and z, then its high x and z.
    building._pos = {Fix64(10), Fix64::Zero, Fix64(20)};
    building._rotFootprintHalfW = building._rotFootprintHalfH = Fix64::One;
    using Square = BuildingDeployLocation::Square;
    const auto square = [](float a, float b, float c, float d) {
        return Square{Fix64(a), Fix64(b), Fix64(c), Fix64(d)};
    };
    BuildingDeployLocation place;
    building._facing = {Fix64::Zero, Fix64::Zero, Fix64::One};
    place.init(building, Fix64(15));
    EXPECT_EQ(place.offenceSquare, square(6, 22, 14, 24));
    EXPECT_EQ(place.defenceSquare, square(6, 20, 8, 25));
    EXPECT_EQ(place.buildUpSquare, square(6, 18.5f, 14, 18.5f));
    // The second argument picks the side of the defence square: with 15 it lies at x 6 to 8, with
    // 10, the building's own x, at 12 to 14.
    place.init(building, Fix64(10));
    EXPECT_EQ(place.defenceSquare, square(12, 20, 14, 25));
    building._facing = {Fix64::One, Fix64::Zero, Fix64::Zero};
    place.init(building, Fix64(15));
    // Not a turned copy of the square for the other facing: that one measures 2 by 5, this one 6
    // by 3.
    EXPECT_EQ(place.defenceSquare, square(9, 21, 15, 24));
}

TEST_F(BotTest, SurveysTheField) {
    start("m1");
    state()._unitFactory->destroyAllUnits(state());
    const std::int32_t w = state()._gridSizeX, h = state()._gridSizeY;
    spawn("roamer", BattleUnit::Flag_Attacker, w / 2, h / 2);
    spawn("roamer", BattleUnit::Flag_Opponent, w - 1, h - 1);
    BotStrategy survey;
    survey.init(state());
    survey.update(state());
    // Counts that were added up instead of reset would show 2 in both occupied nodes.
    survey.update(state()); // counts anew
    ASSERT_EQ(survey.nodes.size(), 50u);
    for (const CoarseGridNode& node : survey.nodes) {
        // The 50 nodes are 5 across and 10 along, so the middle of the field falls into node (2,
        // 5) and its last cell into (4, 9). Opponents are counted first, attackers second.
        const bool middle = node.index_i == 2 && node.index_j == 5, corner = node.index_i == 4 && node.index_j == 9;
        EXPECT_EQ(node.units_count, (std::array{corner ? 1 : 0, middle ? 1 : 0, 0}));
    }
}

// A copy of a battle has a tree and an agent of its own, which go on alike.
TEST_F(BotTest, TreesPlayWholeBattles) {
    start("m3", BotType::BTree);
    for (int i = 0; i < 1500; ++i) sim.updateSim(1);
    // Makes sure that the battle's own bot has really played, or the comparisons below would prove
    // little.
    EXPECT_GT(state()._missionState._opStats._unitsDeployed, 0);
    const auto copy = state().clone();
    ByteArray bytes = state().serializeBytes(), same = copy->serializeBytes();
    EXPECT_EQ(same.toArray(), bytes.toArray());
    EXPECT_NO_THROW(BattleState::VerifyBytes(bytes, same));
    EXPECT_EQ(sim.localVerifyDeterminism(false), "ok");
}

// A wave whose tree is empty doesn't go on with the one of the wave before.
TEST_F(BotTest, TakesTheTreeThatItIsGiven) {
    start("m3");
    // One bot serves all three cases, since a node left over from an earlier tree can only show
    // when the bot is reused.
    BattleBotBTree bot;
    const auto hasTree = [&](const char* text) {
        mission->battleData._btreeDataMap.put("own", text);
        // The battle is given its data again after the text has changed, and before the bot is
        // reset against it.
        sim.setBattleDef(mission->battleDef, &mission->battleData);
        bot.init(BattlePlayer(1, "computer", false, BotType::BTree, "own", {}, 0));
        bot.reset(sim, mission->battleDef, *data(), 0);
        return bot.node != nullptr;
    };
    EXPECT_TRUE(hasTree(R"({"note": "later", "tree": {"behavior_type": "Sequence", "name": "rest"}})"));
    // Text that can't be parsed still leaves the bot with a node. Valid JSON without a "tree" must
    // clear it, and that case comes last so that there is a node to clear.
    EXPECT_TRUE(hasTree("{ no JSON"));
    EXPECT_FALSE(hasTree(R"({"note": "nothing"})"));
}
