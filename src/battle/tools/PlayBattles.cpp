// Plays missions of the game's own data without a screen, and runs each again to see that it computes alike.
#include "battle/sim/BattleUnitFactory.h"
#include "core/Log.h"
#include "rules/BattleResult.h"
#include "tests/battle/GameBattle.h"

#include <chrono>
#include <cstdio>
#include <iostream>

using namespace ZOLBattle;

static constexpr std::int64_t kMaxFrames = 60 * 60 * 10;

static const char* winnerName(std::int32_t winner) {
    switch (winner) {
    case BattleState::kWinResultAttacker: return "attacker";
    case BattleState::kWinResultOp: return "opponent";
    case BattleState::kWinResultDraw: return "draw";
    default: return "nobody";
    }
}

// Whether the rerun was equal.
static bool playMission(const DataSetRef& data, const std::string& scenario, std::int64_t seed, BotType player,
                        BotType opponent) {
    const gamebattle::Mission mission(*data, scenario);
    BattleRunParams params = gamebattle::params(*data, scenario, seed, opponent);
    params._battlePlayers[0]._aiType = player;
    BattleSim sim(data);
    const auto begin = std::chrono::steady_clock::now();
    gamebattle::start(sim, mission.battleDef, &mission.battleData, params);
    const BattleState& state = gamebattle::play(sim, kMaxFrames);
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - begin;

    const BattleResult result = state.buildUserResult(true);
    const std::string rerun = sim.localVerifyDeterminism(false);
    std::printf(
        "%-8s %-8s %d stars  %6lld frames  %3zu units  %3d:%-3d cards  %3d:%-3d died  %s  %8.0f frames/s  rerun %s\n",
        scenario.c_str(), winnerName(state._winner), result.numStars, static_cast<long long>(state._curFrame),
        state._unitFactory->getUnits().size(), state._missionState._atkStats._unitsDeployed,
        state._missionState._opStats._unitsDeployed, state._missionState._atkStats._unitsDead,
        state._missionState._opStats._unitsDead, gamebattle::digest(state).c_str(),
        static_cast<double>(state._curFrame) / took.count(), rerun.c_str());
    return rerun == "ok";
}

int main(int argc, char** argv) {
    std::int64_t seed = 1;
    BotType player = BotType::None, opponent = BotType::BTree;
    std::vector<std::string> scenarios;
    for (int i = 1; i < argc; ++i) {
        const std::string argument = argv[i];
        if (argument == "--seed" && i + 1 < argc)
            seed = std::atoll(argv[++i]);
        else if (argument == "--auto")
            player = BotType::Generic;
        else if (argument == "--random")
            opponent = BotType::Random;
        else if (argument == "--generic")
            opponent = BotType::Generic;
        else
            scenarios.push_back(argument);
    }
    Log::setLogger({}, {}, [](std::string_view message) { std::cerr << message << '\n'; });
    try {
        const DataSetRef data = gamebattle::data();
        if (scenarios.empty()) {
            std::printf("battle [--seed N] [--auto] [--random | --generic] SCENARIO...\n"
                        "(--auto: the computer plays for the player, who else plays any card at fixed places)\n"
                        "(--random: an opponent who plays any card; --generic: one who answers the attacker's moves)\n"
                        "Scenarios:");
            for (const auto& [id, scenario] : data->battleDefs->battleScenarios) std::printf(" %s", id.c_str());
            std::printf("\n");
            return 2;
        }
        bool equal = true;
        for (const std::string& scenario : scenarios) equal &= playMission(data, scenario, seed, player, opponent);
        return equal ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
