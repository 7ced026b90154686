// What the game's missions and duels ask for decides them, and can be reached.
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "defs/BattleMode.h"
#include "rules/BattleResult.h"
#include "tests/battle/GameBattle.h"

#include <gtest/gtest.h>

#include <set>

using namespace ZOLBattle;

// Between computer players, with halls so strong that time often decides.
TEST(Goals, DuelsEndAsTheirScoreSays) {
    // Five minutes at 60 frames a second, 18000 frames, by which each duel has to be over.
    constexpr std::int64_t kMaxFrames = 60 * 300, kStrongestHall = 10'000;
    const DataSetRef data = gamebattle::data();
    // Counted over all ten duels, to prove at the end that both cases came up. Otherwise the
    // checks on them could pass without having been tried.
    int byTime = 0, extended = 0;
    for (const char* scenario : {"duel", "blitz"}) {
        const gamebattle::Mission mission(*data, scenario);
        for (std::int64_t seed = 1; seed <= 5; ++seed) {
            SCOPED_TRACE(scenario + std::to_string(seed));
            BattleRunParams params = gamebattle::params(*data, scenario, seed);
            // A bot in the player's place also turns off the card script of gamebattle::play(),
            // which runs for BotType::None only.
            params._battlePlayers[0]._aiType = BotType::Generic;
            for (BattlePlayer& player : params._battlePlayers) player._vehicleXP = kStrongestHall;
            BattleSim sim(data);
            gamebattle::start(sim, mission.battleDef, &mission.battleData, params);
            // Above zero when the opponent has lost more buildings: 3 against the attacker's 1
            // gives 2, and the attacker should win.
            const auto lead = [](const BattleState& state) {
                return state._missionState._opStats.buildingsLost() - state._missionState._atkStats.buildingsLost();
            };
            bool isExtended = false;
            const BattleState& state = gamebattle::play(sim, kMaxFrames, [&](const BattleState& now) {
                if (std::exchange(isExtended, now._battleTimeExtFrames > 0) == isExtended) return;
                EXPECT_EQ(lead(now), 0) << "sudden death is for those who stand even";
                extended++;
            });
            // Stops the test at once, since the winner checked below is settled only when the
            // battle is complete.
            ASSERT_TRUE(state._battleComplete);
            byTime += state._battleTimeOver;
            // Holds for each duel, whether time ran out or not: the sign of the lead names the
            // winner, and zero is a draw.
            EXPECT_EQ(state._winner, lead(state) > 0   ? BattleState::kWinResultAttacker
                                     : lead(state) < 0 ? BattleState::kWinResultOp
                                                       : BattleState::kWinResultDraw);
        }
    }
    EXPECT_GT(byTime, 0);
    EXPECT_GT(extended, 0);
}

// As long as nobody stops them. One that arrives is enough.
TEST(Goals, AllTrucksArrive) {
    constexpr std::int64_t kLonely = 5; // the seed with which only the last one does
    const DataSetRef data = gamebattle::data();
    // Goes through the data rather than a list of names, so a new escort mission is tested as soon
    // as it is there.
    for (const auto& [id, scenario] : data->battleDefs->battleScenarios) {
        if (scenario->missionType != BattleScenario::MissionType::Escort) continue;
        const gamebattle::Mission mission(*data, id);
        for (std::int64_t seed = 1; seed <= kLonely; ++seed) {
            BattleSim sim(data);
            gamebattle::start(sim, mission.battleDef, &mission.battleData, gamebattle::params(*data, id, seed));
            std::set<std::string> lost;
            // With seeds 1 to 4 nobody is lost. With seed 5 it is all but the last: of trucks a, b
            // and c, a and b. The list must not be empty, as std::prev needs an element to step
            // back to.
            if (seed == kLonely) lost = {scenario->escortUnits.begin(), std::prev(scenario->escortUnits.end())};
            // Called after each frame, so units that appear later are dealt with too. Trucks in
            // lost and the opponent's units are killed; all others, the opponent's hall among
            // them, go back to full health. The hall is spared so that the trucks, not its fall,
            // bring the victory.
            const auto clearTheWay = [&](const BattleState& state) {
                for (const auto& unit : state._unitFactory->getUnits()) {
                    if (!unit) continue;
                    const bool isHall = unit->_unitClass->catFlags & UnitClass::kCatFlag_Hall;
                    if (lost.contains(unit->_name.str()) || (BattleUnit::isOpponent(unit->_flags) && !isHall))
                        sim.debugKillUnit(state, unit->_idkey);
                    else
                        unit->_setupSetHealth(unit->getMaxHealth());
                }
            };
            const BattleState& state = gamebattle::play(sim, 60 * 300, clearTheWay, true);
            EXPECT_TRUE(state._battleComplete && !state._battleTimeOver) << id << ' ' << seed;
            EXPECT_EQ(state._winner, BattleState::kWinResultAttacker) << id << ' ' << seed;
            // Shows that the killed trucks were counted, and that no other was lost on the way.
            EXPECT_EQ(state._missionState._atkStats._escortsDead, std::ssize(lost));
        }
    }
}

// Nor does it help to keep them on the road until time is up.
TEST(Goals, TrucksOnTheRoadAreNotThrough) {
    const DataSetRef data = gamebattle::data();
    const gamebattle::Mission mission(*data, "m11");
    BattleSim sim(data);
    gamebattle::start(sim, mission.battleDef, &mission.battleData, gamebattle::params(*data, "m11", 1));
    // The mode is copied and the copy put in place, so the shorter time holds for this battle
    // alone. It comes after start(), when the state has its mode.
    auto mode = std::make_shared<BattleMode>(*sim.getCurState()._curBattleMode);
    // 1500 frames, well below the 3600 that play() allows, so it is the battle's own clock that
    // ends it.
    mode->maxFrames = 60 * 25; // the first ones wait for the tower to fall
    sim.getCurState()._curBattleMode = mode;
    const BattleState& state = gamebattle::play(
        sim, 60 * 60, [](const BattleState&) {}, true);
    EXPECT_TRUE(state._battleTimeOver);
    EXPECT_EQ(state._winner, BattleState::kWinResultOp);
    EXPECT_EQ(state.buildUserResult(true).numStars, 0);
}
