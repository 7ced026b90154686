/*
 * Drives whole battles through BattleSim and checks their rules, their ends and that they can be
 * computed again bit for bit. A test sets waves and run parameters, starts, and then moves the
 * battle with updateSim; cards and actions entered in between take effect in a later update.
 * States are compared through their serialized bytes, recorded actions by running the battle a
 * second time. The fixture holds definition, parameters and simulation, and changes to the first
 * two have to be made before the start. The data set is shared by the tests, so what needs
 * changing is copied first.
 */
#include "battle/sim/BattleDeterminismVerifyTask.h"
#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/DbgReplaySeq.h"
#include "battle/units/BattleWaveDef.h"
#include "core/ByteArray.h"
#include "core/Pack.h"
#include "defs/BattleMode.h"
#include "defs/CardDef.h"
#include "defs/UnitClass.h"
#include "rules/BattleResult.h"
#include "tests/battle/GameBattle.h"

#include <gtest/gtest.h>

#include <thread>

using namespace ZOLBattle;
using MissionType = MissionState::MissionType;

namespace {

// The flags name the side, 1 for the attacker and 2 for the opponent; the position is given in
// cells.
std::string squad(int id, int flags, int x, int y, const std::string& type) {
    return R"({"sid":)" + std::to_string(id) + R"(,"f":)" + std::to_string(flags) + R"(,"posX":)" + std::to_string(x) +
           R"(,"posY":)" + std::to_string(y) + R"(,"utypeCnts":[{"i":{"t":")" + type + R"("},"c":1}]})";
}

std::string wave(const std::string& squads) {
    return R"({"gX":18,"gY":30,"map":{"x":18,"y":30},"squads":[)" + squads + "]}";
}

// The attacker's hall comes first, and tests rely on that when they take the first unit of the
// state.
const std::string kHalls = squad(1, 1, 9, 3, "hq") + "," + squad(2, 2, 9, 26, "hq");

// A hall on either side of an empty field.
class BattleSimTest : public testing::Test {
protected:
    BattleSimTest() {
        setWaves(wave(kHalls));
        params = gamebattle::params(*data(), "", 7, BotType::None);
    }

    // Built on first use and then kept for the tests that follow, so nothing may be altered in it.
    static const DataSetRef& data() {
        static const DataSetRef set = gamebattle::data();
        return set;
    }
    void setWaves(const std::string& waves) { def.decodeJSON(R"({"rseed":1,"waves":[)" + waves + "]}"); }
    void start() { gamebattle::start(sim, def, nullptr, params); }
    BattleState& state() { return sim.getCurState(); }

    // Plays for the attacker at a fixed place. The result says whether the card was accepted; the
    // squad appears when the battle is next updated.
    bool playCard(std::int32_t slot, bool live = false) {
        return sim.userPlaceSquad(state(), slot, Fix64(4), Fix64(8), true, 0, live, Fix64::Zero);
    }
    // Kills directly, without damage or a killer. Whether that ends the battle is judged in the
    // next update, so two calls in a row count as the same frame.
    void kill(std::uint32_t side) {
        for (const auto& unit : state()._unitFactory->getUnits()) {
            if (unit->checkFlags(side)) unit->_setDead(state(), 0, BattleUnit::DeathCause::Default);
        }
    }
    void setEnergy(int energy) { state()._atkDeck->_energy = Fix64(energy); }
    Fix64 costOf(std::int32_t slot) { return state()._atkDeck->getSlotCard(slot)->getCost(); }

    BattleDef def;
    BattleRunParams params;
    BattleSim sim{data()};
};

} // namespace

// ---- the driver

TEST_F(BattleSimTest, WaitsBeforeABattleAndThenAdvancesInCappedSteps) {
    // Set up by hand instead of with start(), because the wait before the battle is what this is
    // about.
    sim.setBattleDef(def, nullptr);
    ASSERT_TRUE(sim.startBattle(params));
    EXPECT_FALSE(sim.startBattle(params));
    EXPECT_EQ(state()._curFrame, 0);
    ASSERT_GT(sim._preBattleTime, Fix64::Zero);
    sim.updateSim(1);
    EXPECT_EQ(sim._simState, BattleSim::SimState::PreWave);
    // However much time passes, the wait ends in a state that needs setPreWaveComplete; frame 0
    // isn't left before that.
    sim.updateSim(60 * 60);
    EXPECT_EQ(sim._simState, BattleSim::SimState::PreWaveReady);
    EXPECT_EQ(state()._curFrame, 0);
    sim.setPreWaveComplete();
    sim.updateSim(3);
    EXPECT_EQ(state()._curFrame, 3);
    EXPECT_EQ(sim._pendingFrame, 0);
    // A small step leaves _pendingFrame at 0. Asking for as many frames as the cap allows sets it
    // to the frame to reach, 3 plus the cap, and the same call gets there.
    sim.updateSim(data()->battleDefs->maxIntegrateFrames);
    EXPECT_EQ(sim._pendingFrame, 3 + data()->battleDefs->maxIntegrateFrames);
    EXPECT_EQ(state()._curFrame, sim._pendingFrame);
}

TEST_F(BattleSimTest, LiveBattlesStayBehindTheServer) {
    params._pvpClient = true;
    start();
    // Without word from the server the battle stands still, and later it stops at the frame
    // allowed: five are asked for, four are run.
    sim.updateSim(5);
    EXPECT_EQ(state()._curFrame, 0);
    sim.setServerMaxFrame(4);
    sim.updateSim(5);
    EXPECT_EQ(state()._curFrame, 4);
    sim.setServerMaxFrame(1000); // far behind: it catches up
    sim.updateSim(1);
    // The one frame asked for is run on top of the 4 done, and the lag adds the speed-up frames.
    EXPECT_EQ(state()._curFrame, 4 + 1 + data()->battleDefs->dbgFastSpeedupFrames);
}

TEST_F(BattleSimTest, ACardIsPlayedOnceAndOnlyWhenAllCardsCanBePaid) {
    start();
    setEnergy(100);
    // The second attempt comes before any update, so the card has to count as played from the
    // moment it is accepted.
    EXPECT_TRUE(playCard(0));
    EXPECT_FALSE(playCard(0));
    sim.updateSim(1);
    EXPECT_EQ(state()._missionState._atkStats._unitsDeployed, 1);

    // Exactly the price is enough. Nothing has been deducted yet when the next card is tried, so
    // cards still waiting have to be included in the sum.
    state()._atkDeck->_energy = costOf(1);
    EXPECT_TRUE(playCard(1));
    EXPECT_FALSE(playCard(2)); // what is left doesn't pay for it
    // A state that isn't the one being simulated gets no cards, whatever it holds.
    BattleState old(data());
    EXPECT_FALSE(sim.userPlaceSquad(old, 2, Fix64(4), Fix64(8), true, 0, false, Fix64::Zero));
}

TEST_F(BattleSimTest, LivePlacementsWaitButArePaidAtOnce) {
    params._pvpClient = true;
    start();
    sim.setServerMaxFrame(1000);
    setEnergy(100);
    EXPECT_TRUE(playCard(0, true));
    EXPECT_FALSE(playCard(0, true));
    // The placement waits for the server on a list of its own, while the payment goes into the
    // local actions and is carried out in the next frame. The player sees the energy go at once
    // but no units yet.
    ASSERT_EQ(sim._pendingPlayerActions.size(), 1u);
    EXPECT_TRUE(sim._userPlayerActions->empty());
    EXPECT_TRUE(
        sim._hasLocalAction(BattleAction::kAction_ClientConsumeEnergy, [](const BattleAction&) { return true; }));
    const std::size_t units = state()._unitFactory->getUnits().size();
    const Fix64 before = state()._atkDeck->_energy;
    sim.updateSim(1);
    EXPECT_LT(state()._atkDeck->_energy, before);
    EXPECT_EQ(state()._unitFactory->getUnits().size(), units);

    // The server confirms the placement for a later frame: the card isn't paid twice.
    auto confirmed = std::make_shared<BattleActionFrame::List>();
    // A clone in frame 40 plays the part of the server's answer, so the waiting action itself
    // stays as it was.
    BattleActionFrame::entryFor(*confirmed, 40)->addAction(sim._pendingPlayerActions[0]->actions[0]->clone());
    sim.setServerUserActions(confirmed);
    // The energy itself may refill in the meantime; the total used would show a second payment.
    const Fix64 used = state()._atkDeck->_totalEnergyUsed;
    while (state()._curFrame < 40) sim.updateSim(1);
    EXPECT_GT(state()._unitFactory->getUnits().size(), units);
    EXPECT_EQ(state()._atkDeck->_totalEnergyUsed, used);
}

TEST_F(BattleSimTest, ActionsActInTheirFrameOnly) {
    start();
    auto late = std::make_shared<BattleActionFrame::List>();
    const std::int32_t hall = state()._unitFactory->getUnits()[0]->_idkey;
    for (const std::int64_t frame : {5, 12}) {
        auto kill = std::make_shared<BattleAction_DebugKillUnit>();
        // The action for frame 5 aims at the hall, the one for frame 12 at an id that no unit has.
        kill->init(-1, frame, frame == 5 ? hall : 9999);
        BattleActionFrame::entryFor(*late, frame)->addAction(kill);
    }
    sim.updateSim(8);
    sim.setServerUserActions(late); // frame 5 has passed
    sim.updateSim(15);
    // An action that arrives after its frame is left out rather than made up for, so the hall
    // still stands. The last action frame shows that the other one was handled, though it had
    // nothing to kill.
    EXPECT_NE(state()._unitFactory->getUnit(hall), nullptr);
    EXPECT_EQ(state()._lastActionFrame, 12);
    EXPECT_EQ(BattleActionFrame::entryFor(*late, 11), nullptr); // nothing goes behind a later frame
}

TEST_F(BattleSimTest, ActionsSurviveTheirObjectForm) {
    start();
    BattleActionFrame::List frames;
    // One action of each of four kinds, in one frame. The values differ from one another, so that
    // swapped fields would show.
    auto place = std::make_shared<BattleAction_PlaceSquad>();
    place->init(3, 9, *state()._atkDeck->getSlotCard(0), 1, true, {Fix64(1.5f), Fix64(2)}, Fix64(1));
    auto consume = std::make_shared<BattleAction_ClientConsumeEnergy>();
    consume->init(4, 9, *state()._atkDeck->getSlotCard(1), 0, false, {Fix64(3), Fix64(4)});
    auto kill = std::make_shared<BattleAction_DebugKillUnit>();
    kill->init(5, 9, 77);
    auto item = std::make_shared<BattleAction_DebugPlaceUnit>();
    item->init(6, 9, true, 2, "scrap", 1, {Fix64(1), Fix64(2), Fix64(3)});
    for (const std::shared_ptr<BattleAction>& action : BattleAction::List{place, consume, kill, item})
        BattleActionFrame::entryFor(frames, 9)->addAction(action);

    // Goes through real text, since numbers and types could change there and not in the object
    // form alone.
    const ArrayRef encoded = Json::decode(Json::encode(BattleActionFrame::encodeList(frames))).array();
    const BattleActionFrame::List decoded = BattleActionFrame::decodeList(*encoded, *data());
    EXPECT_EQ(Json::encode(BattleActionFrame::encodeList(decoded)), Json::encode(encoded));
    // The cast relies on the order within the frame: the placement was added first.
    const auto& placed = static_cast<const BattleAction_PlaceSquad&>(*decoded[0]->actions[0]);
    EXPECT_EQ(placed._scCard, place->_scCard);
    EXPECT_EQ(placed._placePos, place->_placePos);
    EXPECT_EQ(placed._startFrame, 9);

    ByteArray first, second;
    // The first two calls write, the third compares the two streams. The positions go back to the
    // start before that, and nothing unread at the end means that it got through the whole stream.
    BattleActionFrame::WriteVerifyBytes(first, nullptr, frames[0].get(), true);
    BattleActionFrame::WriteVerifyBytes(second, nullptr, decoded[0].get(), true);
    first.setPosition(0);
    second.setPosition(0);
    BattleActionFrame::WriteVerifyBytes(first, &second, nullptr, false);
    EXPECT_EQ(first.UnreadLen(), 0);

    encoded->get(0).object()->get("actions").array()->get(0).object()->put("type", 5);
    EXPECT_THROW(BattleActionFrame::decodeList(*encoded, *data()), Error);
}

// ---- the end of a battle

TEST_F(BattleSimTest, TheSideWithoutAHallLoses) {
    struct Case {
        std::uint32_t dies;
        MissionType mission;
        std::int32_t winner;
    };
    const std::uint32_t atk = BattleUnit::Flag_Attacker, op = BattleUnit::Flag_Opponent;
    // Winner 1 is the attacker, 2 the opponent and 0 a draw. When both halls fall at once the
    // mission decides: the attacker wins a Destroy, the opponent a battle without mission, and PVP
    // and FirstKill are drawn.
    for (const Case& c : {Case{op, MissionType::Destroy, 1}, Case{atk, MissionType::Destroy, 2},
                          Case{atk | op, MissionType::Destroy, 1}, Case{atk | op, MissionType::None, 2},
                          Case{atk | op, MissionType::PVP, 0}, Case{atk, MissionType::Waves, 2},
                          Case{atk | op, MissionType::FirstKill, 0}, Case{op, MissionType::FirstKill, 1}}) {
        // A running battle refuses to be started again, so the last one is cleared away first.
        sim.resetBattle();
        start();
        auto scenario = std::make_shared<BattleScenario>();
        scenario->missionType = c.mission;
        state()._curScenario = scenario;
        for (const std::uint32_t side : {atk, op}) {
            if (c.dies & side) kill(side);
        }
        sim.updateSim(1);
        EXPECT_TRUE(state()._battleComplete) << c.dies << " " << static_cast<int>(c.mission);
        EXPECT_EQ(state()._winner, c.winner) << c.dies << " " << static_cast<int>(c.mission);
        // The argument asks for the result as the opponent sees it, so winner 2 is a win.
        const BattleResult result = state().buildUserResult(false);
        EXPECT_EQ(result.won, c.winner == 2);
        EXPECT_EQ(result.draw, c.winner == 0);
        sim.updateSim(10);
        EXPECT_EQ(state()._curFrame, 1); // over is over
    }
}

TEST_F(BattleSimTest, TimeRunsOutAfterSuddenDeath) {
    for (const bool tied : {true, false}) {
        sim.resetBattle();
        // A second hall for the attacker breaks the tie, and the bonus frames aren't needed.
        setWaves(wave(kHalls + (tied ? "" : "," + squad(3, 1, 4, 4, "hq"))));
        start();
        // The mode is copied, because the original may be shared with the data set and thus with
        // other tests.
        auto mode = std::make_shared<BattleMode>(*state()._curBattleMode);
        mode->maxFrames = 20;
        mode->timeoutBonusFrames = 10;
        mode->timeoutVictory = true;
        state()._curBattleMode = mode;
        for (int i = 0; i < 50; ++i) sim.updateSim(1);
        EXPECT_TRUE(state()._battleTimeOver);
        // Tied, the battle runs 20 frames and 10 more; otherwise it ends at 20. The 50 updates go
        // past both, so the frame count also shows that it stopped.
        EXPECT_EQ(state()._curFrame, tied ? 30 : 20);
        EXPECT_EQ(state()._winner, BattleState::kWinResultAttacker);
        EXPECT_TRUE(sim._complete);
    }
}

TEST_F(BattleSimTest, StarsFollowTimeAndLosses) {
    start();
    const BattleState& s = state();
    const BattleDefs& defs = *data()->battleDefs;
    // The smallest step a Fix64 can take, to stand right beside a limit.
    const Fix64 instant = Fix64::FromRaw(1);
    using Stars = BattleState::Stars;
    // The limit for three stars belongs to three stars, and one step below it there are two. The
    // limit for one star is different: exactly on it there is none.
    EXPECT_EQ(s.calculateStarsDestroy(true, defs.starConditionDestroyTimeThree), Stars::ThreeStar);
    EXPECT_EQ(s.calculateStarsDestroy(true, defs.starConditionDestroyTimeThree - instant), Stars::TwoStar);
    EXPECT_EQ(s.calculateStarsDestroy(true, defs.starConditionDestroyTimeTwo - instant), Stars::OneStar);
    EXPECT_EQ(s.calculateStarsDestroy(true, defs.starConditionDestroyTimeOne), Stars::None);
    EXPECT_EQ(s.calculateStarsDestroy(true, Fix64::Zero), Stars::OneStar) << "won in the last frame";
    EXPECT_EQ(s.calculateStarsDestroy(false, defs.starConditionDestroyTimeThree), Stars::None);
    MissionState::Stats escorts;
    escorts._escortCount = 10;
    EXPECT_EQ(s.calculateStarsEscort(true, escorts, 1), Stars::ThreeStar);
    // Seven of ten are left, 0.7 of them, so three stars drop to one. With 8 as the last argument,
    // more than are left, there is no star.
    escorts._escortsDead = 3; // below four fifths
    EXPECT_EQ(s.calculateStarsEscort(true, escorts, 1), Stars::OneStar);
    EXPECT_EQ(s.calculateStarsEscort(true, escorts, 8), Stars::None);
}

// ---- waves

TEST_F(BattleSimTest, StructuresOfTheAttackerMoveIntoTheNextWave) {
    // The attacker's squads of a later wave say where structures that survived go. The hall has
    // one to match and moves to (5, 5); the tower has none and doesn't appear.
    const std::string second =
        squad(1, 1, 5, 5, "hq") + "," + squad(2, 2, 9, 26, "hq") + "," + squad(3, 1, 2, 2, "tower");
    setWaves(wave(kHalls) + "," + wave(second));
    params._pauseOnWaveChange = true;
    start();
    // An odd health serves as a mark: a hall built anew would have its full health.
    state()._unitFactory->getUnits()[0]->_setupSetHealth(Fix64(5));
    kill(BattleUnit::Flag_Opponent);
    // Three frames are asked for but one is run, because the change of wave pauses the battle in
    // its place.
    sim.updateSim(3);
    EXPECT_EQ(state()._curWave, 1);
    EXPECT_EQ(state()._curFrame, 1);
    EXPECT_EQ(sim._simState, BattleSim::SimState::WaveInit);
    const auto& units = state()._unitFactory->getUnits();
    ASSERT_EQ(units.size(), 2u); // there was no tower to move
    const auto hall =
        std::ranges::find_if(units, [](const auto& unit) { return unit->checkFlags(BattleUnit::Flag_Attacker); });
    EXPECT_EQ((*hall)->_health, Fix64(5));
    EXPECT_EQ(static_cast<std::int32_t>((*hall)->_pos.x), 5);

    sim.updateSim(3);
    EXPECT_EQ(state()._curFrame, 1);
    // The battle goes on after these three calls. Frames are counted on across waves, so 1 + 3
    // makes 4.
    sim.setWaveInited();
    sim.skipPreBattle();
    sim.setPreWaveComplete();
    sim.updateSim(3);
    EXPECT_EQ(state()._curFrame, 4);
    kill(BattleUnit::Flag_Opponent);
    sim.updateSim(1);
    EXPECT_TRUE(sim._complete);
    EXPECT_EQ(state()._winner, BattleState::kWinResultAttacker);
}

// What stood at the edge of one field leaves it when the next one has its size already.
TEST_F(BattleSimTest, FieldsGrowAndShrinkBetweenWaves) {
    // Towers stand in the last column of the field, where a grid kept at the wrong size would
    // show. The map keeps its size, and the halls at rows 3 and 26 fit even into the smallest
    // field of 13 x 29.
    const auto field = [&](int sizeX, int sizeY) {
        const std::string corners =
            squad(3, 2, sizeX - 1, sizeY - 1, "tower") + "," + squad(4, 1, sizeX - 1, 0, "tower");
        return R"({"gX":)" + std::to_string(sizeX) + R"(,"gY":)" + std::to_string(sizeY) +
               R"(,"map":{"x":18,"y":30},"squads":[)" + kHalls + "," + corners + "]}";
    };
    setWaves(field(18, 30) + "," + field(31, 45) + "," + field(13, 29));
    params._battlePlayers[0]._aiType = params._battlePlayers[1]._aiType = BotType::Random;
    start();
    for (const std::int32_t wave : {0, 1, 2}) {
        ASSERT_EQ(state()._curWave, wave);
        for (int i = 0; i < 400; ++i) sim.updateSim(1);
        // A copy has to hold the same bytes, which covers what is sized after the field of this
        // wave.
        EXPECT_EQ(state().clone()->serializeBytes().toArray(), state().serializeBytes().toArray());
        EXPECT_EQ(sim.localVerifyDeterminism(false), "ok");
        for (const BattleUnit* unit : state()._unitFactory->getStructures()) {
            // Without structures the opponent loses the wave, and the next field is set up within
            // the two updates that follow.
            if (unit->checkFlags(BattleUnit::Flag_Opponent)) sim.debugKillUnit(state(), unit->_idkey);
        }
        sim.updateSim(2);
    }
    EXPECT_TRUE(sim._complete);
}

TEST_F(BattleSimTest, RampsBlockTheirSides) {
    const auto first = def.getWave(0);
    // The ramps go into the definition before the start, since the grid of the state is built from
    // it.
    for (const std::int32_t x : {4, 5}) first->setGridFlag(x, 10, GridNode::kGridFlag_RampPosX, -1, -1);
    first->setGridFlag(8, 10, GridNode::kGridFlag_RampPosY, -1, -1);
    start();
    const auto blocked = [&](std::int32_t x, std::int32_t y) {
        return (state()._squadGrid(x, y).flags & GridNode::kGridFlag_RampBlocker) != 0;
    };
    // Along x the ramps are open at 3 and 6 and closed at the rows beside them, 9 and 11. The ramp
    // along y is closed at columns 7 and 9 instead. Two ramps in a row don't block each other.
    EXPECT_TRUE(blocked(4, 9) && blocked(4, 11) && blocked(5, 9) && blocked(7, 10) && blocked(9, 10));
    EXPECT_FALSE(blocked(3, 10) || blocked(4, 10) || blocked(5, 10) || blocked(6, 10) || blocked(8, 9));
}

TEST_F(BattleSimTest, TheEditorPlacesAndPaints) {
    // The editor needs the definition but no running battle.
    sim.setBattleDef(def, nullptr);
    const UnitDefs& units = *data()->unitDefs;
    const auto fits = [&](int x, int y) { return sim._editorCanPlaceUnit(units, "tower", x, y, 0, true, 0); };
    EXPECT_TRUE(fits(3, 10));
    EXPECT_FALSE(fits(9, 3)); // on the hall
    EXPECT_FALSE(fits(-3, 10));
    EXPECT_FALSE(sim._editorCanPlaceUnit(units, "nobody", 3, 10, 0, true, 0));
    BattleSquadDef tower;
    tower.addSquadUnits("tower", 1);
    // Both go in as the wish, here on the hall, and come back as the place found.
    std::int32_t x = 9, y = 3;
    ASSERT_TRUE(sim._editorCanPlaceSquad(units, tower, true, 0, true, x, y, 0));
    EXPECT_TRUE(fits(x, y)); // the nearest place

    using G = GridNode;
    // The editor paints on the state a wave is set up from, not on the one being played.
    BattleState& setup = sim.getSetupState(0);
    const auto flags = [&] {
        return setup._squadGrid(3, 10).flags & (G::kGridFlagMask_Ramp | G::kGridFlagMask_Blocked);
    };
    EXPECT_TRUE(setup.editorTrySetGridFlag(3, 10, G::kGridFlag_Unwalkable, -1, -1, false));
    EXPECT_TRUE(setup.editorTrySetGridFlag(3, 10, G::kGridFlag_RampPosY, -1, -1, false));
    EXPECT_EQ(flags(), G::kGridFlag_RampPosY); // a ramp is no blocker
    // Clearing the unwalkable flag takes the ramp away too, so the two are treated as one property
    // of the cell.
    EXPECT_TRUE(setup.editorTryClearGridFlag(3, 10, G::kGridFlag_Unwalkable, -1, -1, false));
    EXPECT_EQ(flags(), 0);
    EXPECT_FALSE(setup.editorTrySetGridFlag(9, 3, G::kGridFlag_Unwalkable, -1, -1, false));
    EXPECT_FALSE(setup.editorTrySetGridFlag(99, 3, G::kGridFlag_Unwalkable, -1, -1, true));
    // Flag 0 with a zone paints the zone alone; clearing it sets its cells back to 0.
    EXPECT_TRUE(setup.editorTrySetGridFlag(3, 10, 0, 4, -1, false));
    EXPECT_EQ(setup.getPathZone(3, 10), 4);
    setup.clearPathZone(4);
    EXPECT_EQ(setup.getPathZone(3, 10), 0);
    EXPECT_TRUE(setup.editorUpdateDeployArea(3, 10, -1, 2, true));
    // Areas are kept as bits: area 2 is 1 shifted by 2, which is 4. A negative area has no bit and
    // is refused.
    EXPECT_EQ(setup._deployOpAreas(3, 10), 4);
    EXPECT_FALSE(setup.editorUpdateDeployArea(3, 10, -1, -1, true));
}

TEST_F(BattleSimTest, DefinitionsSurviveTheirText) {
    BattleDef read;
    read.decodeJSON(def.encodeJSON());
    EXPECT_EQ(read.encodeJSON(), def.encodeJSON());
    EXPECT_THROW(read.decodeJSON("{}"), Error);
    EXPECT_EQ(def.getWave(1), nullptr);

    // The wave is turned in place, so this reference shows the new position, and two half turns
    // lead back to the first.
    const BattleSquadDef& hall = *def.getWave(0)->_squads[0];
    const std::int32_t x = hall._posX, y = hall._posY;
    def.debugRotateWave180(*data());
    EXPECT_NE(hall._posY, y);
    def.debugRotateWave180(*data());
    EXPECT_EQ(hall._posX, x);
    EXPECT_EQ(hall._posY, y);
}

// ---- computing alike

TEST_F(BattleSimTest, TwoRunsAndACopyAreEqualInEveryFrame) {
    params._battlePlayers[0]._aiType = params._battlePlayers[1]._aiType = BotType::Random;
    BattleSim other(data());
    // A second simulation with the same definition and parameters but no state in common, so equal
    // bytes can't come from sharing.
    gamebattle::start(other, def, nullptr, params);
    start();
    for (int i = 0; i < 600 && !sim._complete; ++i) {
        sim.updateSim(1);
        other.updateSim(1);
        ByteArray a = state().serializeBytes(), b = other.getCurState().serializeBytes();
        ASSERT_EQ(a.toArray(), b.toArray()) << "frame " << state()._curFrame;
        // Bytes are compared in every frame, which names the first one that differs; the costlier
        // checks run once in a hundred.
        if (i % 100 != 0) continue;
        ASSERT_NO_THROW(BattleState::VerifyBytes(a, b));
        EXPECT_EQ(a.UnreadLen(), 0);
        EXPECT_EQ(state().clone()->serializeBytes().toArray(), a.toArray());
    }
    // Bots that did nothing would make equality cheap, so something must have been deployed.
    EXPECT_GT(state()._unitFactory->getUnits().size(), 2u);
    EXPECT_EQ(sim.localVerifyDeterminism(false), "ok");

    ByteArray before = state().serializeBytes();
    // Drawing one random number outside the simulation is enough of a difference for both checks
    // to notice. It spoils the battle, so it comes last.
    state()._random.nextInt(5);
    ByteArray after = state().serializeBytes();
    EXPECT_THROW(BattleState::VerifyBytes(before, after), CompareBufferException);
    EXPECT_NE(sim.localVerifyDeterminism(false), "ok");
}

TEST_F(BattleSimTest, TheServerCanRunItAgain) {
    start();
    gamebattle::play(sim, 400);
    const ObjectRef token = ASObject::make({{"id", "t1"}});
    const ObjectRef request = BattleUtils::createVerifyObj(sim, &state(), true, true);
    BattleUtils::_updateVerifyObjServerToken(*request, token);
    // The request is turned into text and back, as on its way to a server, and from here on the
    // rerun takes its parameters, actions and bytes from what was received.
    const ObjectRef received = Json::decode(Json::encode(request)).object();

    const std::string stream = received->get("verifyData").as<std::string>();
    // The value has to follow from the stream's hash and the token's id, so it is worked out a
    // second time from the received stream.
    EXPECT_EQ(received->get("battleRes").object()->get("v"),
              state().buildUserResult(true).encodeObj(Util::MD5Hash(stream), "t1")->get("v"));
    BattleRunParams rerun;
    rerun.deserialize(*received->get("battleParams").object());
    const ASObject& actions = *received->get("battleActions").object();
    const auto userActions = BattleActionFrame::decodeList(*actions.get("userActions").array(), *data());
    const auto localActions = BattleActionFrame::decodeList(*actions.get("localActions").array(), *data());
    // Without actions the rerun would prove little.
    EXPECT_FALSE(userActions.empty());
    ByteArray bytes;
    bytes.setFrom(Util::Base64decodeToBytes(stream, true));
    const ObjectRef answer = BattleUtils::verifyBattleDeterminism(
        data(), def, nullptr, rerun, userActions, localActions, received->getLong("verifyFrame", -1), bytes);
    EXPECT_EQ(answer->get("ret"), Value("ok"));

    const ObjectRef check = BattleUtils::createVerifyObj(sim, nullptr, true, false);
    // With no state given the result is still there, but null.
    EXPECT_TRUE(check->hasOwnProperty("battleRes") && check->get("battleRes").isNull());
}

TEST_F(BattleSimTest, RunsAgainFromItsRecordedActions) {
    start();
    gamebattle::play(sim, 400);
    const std::string digest = gamebattle::digest(state());
    ASSERT_FALSE(sim._userPlayerActions->empty());
    // Goes back to frame 0 and keeps the actions recorded so far, which then play themselves.
    ASSERT_TRUE(sim.debugReplay());
    EXPECT_EQ(state()._curFrame, 0);
    while (state()._curFrame < 400) sim.updateSim(1);
    EXPECT_EQ(gamebattle::digest(state()), digest);

    sim.debugForceComplete(MissionType::Destroy);
    sim.updateSim(1);
    ASSERT_TRUE(sim._complete);
    // The list passed in is the one the simulation is about to replace. It has to be taken over
    // before the old one is emptied, or the new battle would start without actions.
    const auto& own = *sim._userPlayerActions; // the next battle may begin with the actions of this one
    const std::size_t frames = own.size();
    ASSERT_TRUE(sim.startBattle(params, &own, &sim._localActions));
    EXPECT_EQ(sim._userPlayerActions->size(), frames);
    EXPECT_THROW(BattleSim().startBattle(params), NullReferenceError);
}

TEST_F(BattleSimTest, IsCheckedHereAndByTheServer) {
    start();
    gamebattle::play(sim, 200);
    const struct {
        const char *reply, *report;
        bool ok;
    } cases[] = {
        {R"({"ret": "ok"})", "client check: ok\nserver check: ok", true},
        {R"({"verifyRes": {"ret": "ok"}})", "client check: ok\nserver check: ok", true},
        {R"({"ret": "frame 7 differs"})", "client check: ok\nserver check: frame 7 differs", false},
        {R"({"verifyRes": {}})", "client check: ok\nserver check: unknown error", false},
        {nullptr, "client check: ok\nserver check: Failed to call server", false},
    };
    for (const auto& [reply, report, ok] : cases) {
        std::string told;
        // Begins as the opposite of what is expected, so a report that didn't come would be
        // noticed.
        bool toldOk = !ok;
        BattleDeterminismVerifyTask task;
        const auto answer = [&, reply = reply](BattleSim&, bool) {
            reply ? task._onVerifyServerDeterminism(Json::decode(reply)) : task._onVerifyServerDeterminismFail();
        };
        task.init(
            sim, true, [&](const std::string& text, bool passed) { told = text, toldOk = passed; }, answer);
        // The thread is joined before the report is read, so the two don't touch the variables at
        // the same time.
        std::jthread([&](std::stop_token stop) { task.exec(std::move(stop)); }).join();
        EXPECT_EQ(told, report);
        EXPECT_EQ(toldOk, ok);
    }
    bool wasTold = false;
    BattleDeterminismVerifyTask stopped; // before the server has answered
    stopped.init(
        sim, true, [&](const std::string&, bool) { wasTold = true; }, [](BattleSim&, bool) {});
    // The temporary thread is destroyed at the end of this line, which waits for it to finish, so
    // the flag can be read afterwards. The server part does nothing here, and the stop is what
    // lets the task return.
    std::jthread([&](std::stop_token stop) { stopped.exec(std::move(stop)); }).request_stop();
    EXPECT_FALSE(wasTold);
}

// Its random numbers come from the battle, its decisions from the state alone.
TEST_F(BattleSimTest, GenericBotsPlayAgainstEachOther) {
    params._battlePlayers[0]._aiType = params._battlePlayers[1]._aiType = BotType::Generic;
    start();
    for (int i = 0; i < 1800 && !sim._complete; ++i) sim.updateSim(1);
    EXPECT_GT(state()._missionState._atkStats._unitsDeployed, 0);
    EXPECT_GT(state()._missionState._opStats._unitsDeployed, 0);
    const auto bytes = state().serializeBytes().toArray();
    // The bots' choices mustn't hang on anything a copy or a rerun lacks; these checks would show
    // it.
    EXPECT_EQ(state().clone()->serializeBytes().toArray(), bytes);
    EXPECT_EQ(sim.localVerifyDeterminism(false), "ok");
}

TEST_F(BattleSimTest, RecordsAReplay) {
    params._dbgReplayRecord = true;
    start();
    while (state()._curFrame < 94) sim.updateSim(1);
    kill(BattleUnit::Flag_Opponent);
    sim.updateSim(1);
    ASSERT_TRUE(sim._complete);
    DbgReplaySeq read({}, {}, {});
    read.decode(sim._dbgReplaySeq->getBytes(), true);
    ASSERT_FALSE(read.hasError());
    std::vector<std::int64_t> times;
    for (std::int32_t i = 0; i < read.getFramesCount(); ++i) times.push_back(read.getFrame(i)->time);
    // A picture is taken at every thirtieth frame, and one more at the end of the battle in frame
    // 95.
    EXPECT_EQ(times, (std::vector<std::int64_t>{0, 30, 60, 90, 95}));
    EXPECT_EQ(read.getFrame(1)->getNodeSet(ReplayNodeSet::Type_Unit)->nodeFrames.size(), 2u);

    start(); // the next battle gets a replay of its own
    EXPECT_EQ(sim._dbgReplaySeq->getFramesCount(), 1);
}

TEST_F(BattleSimTest, StatisticsAndAnalysis) {
    params._recordStats = true;
    start();
    kill(BattleUnit::Flag_Opponent);
    sim.updateSim(1);
    const ObjectRef analysis = sim.serializeAnalytics();
    // Winner 1 is the attacker, who appears as the player in the names below.
    EXPECT_EQ(analysis->get("winner"), Value(1));
    EXPECT_EQ(analysis->get("units").array()->length(), 2);
    EXPECT_EQ(analysis->get("opponent_tower1_final_hp"), Value(0));
    EXPECT_EQ(analysis->get("player_tower1_final_hp"), analysis->get("player_tower1_start_hp"));
    EXPECT_EQ(analysis->get("match_complete_reason"), Value("normal"));
    // Encoding shows that the deck is made of plain values which survive as text.
    const ObjectRef sent = Json::decode(Json::encode(analysis)).object();
    EXPECT_EQ(sent->get("player_deck").array()->get(0).object()->get("t"), Value("guard"));
    sim._runParams._battlePlayers[1]._aiType = static_cast<BotType>(9); // of a peer with newer ones
    // A number without a name must come out as a word and not break the analysis.
    EXPECT_EQ(sim.serializeAnalytics()->get("opponent_bot"), Value("Unknown"));
}
