// The battle simulation without a screen, as a server reruns it.
#include "battle/sim/BattleUnitFactory.h"
#include "battle/units/BattleWaveDef.h"
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "bench/Shares.h"
#include "defs/BattleMode.h"
#include "tests/battle/GameBattle.h"

#include <algorithm>
#include <numeric>

using namespace ZOLBattle;

namespace {

// ---- crowds

// Thirty units on either side, who meet in the middle.
std::string wave() {
    std::string squads = R"({"sid":1,"f":1,"posX":9,"posY":3,"utypeCnts":[{"i":{"t":"hq"},"c":1}]},)"
                         R"({"sid":2,"f":2,"posX":9,"posY":26,"utypeCnts":[{"i":{"t":"hq"},"c":1}]})";
    const std::array types = {"hounds", "bulwark", "roamer", "guard", "scout", "archer"};
    // Two squads in a row share type and column and face each other: 4 and 5 are both roamers at x
    // = 8, one at y = 9, the other at y = 20. Twelve squads of five make the sixty units, in
    // columns 2 to 17 of the 20. Their numbers start at 3, after the two headquarters.
    for (int i = 0; i < 12; ++i) {
        const bool attacker = i % 2 == 0;
        squads += ",{\"sid\":" + std::to_string(i + 3) + ",\"f\":" + (attacker ? "1" : "2") +
                  ",\"posX\":" + std::to_string(2 + i / 2 * 3) + ",\"posY\":" + (attacker ? "9" : "20") +
                  ",\"utypeCnts\":[{\"i\":{\"t\":\"" + types[static_cast<std::size_t>(i / 2)] + "\"},\"c\":5}]}";
    }
    return R"({"rseed":1,"waves":[{"gX":20,"gY":30,"map":{"x":20,"y":30},"squads":[)" + squads + "]}]}";
}

class Crowd {
public:
    // The battle has to be started first, since only then are there units whose health can be
    // raised.
    Crowd(const DataSetRef& data, std::int32_t healthFactor) : sim_(data) {
        BattleDef def;
        def.decodeJSON(wave());
        gamebattle::start(sim_, def, nullptr, gamebattle::params(*data, "", 7, BotType::None));
        for (const auto& u : units()) {
            u->_curMaxHealth *= Fix64(healthFactor);
            u->_health = u->_curMaxHealth;
        }
    }
    const BattleUnitFactory::Units& units() { return sim_.getCurState()._unitFactory->getUnits(); }

    // Gives the number of units that were moved.
    double play(int frames) {
        // Units are counted before each step, as some may fall during it. A second call goes on
        // where the first stopped, which `crowds` uses.
        double steps = 0;
        for (int frame = 0; frame < frames && !sim_.getCurState()._battleComplete; ++frame) {
            steps += static_cast<double>(units().size());
            sim_.advanceSim(1);
        }
        return steps;
    }

private:
    BattleSim sim_;
};

// Nanoseconds for one unit in one frame, from the first step to the last blow or for a minute.
double costOfUnit(const DataSetRef& data, std::int32_t healthFactor) {
    double best = 1e9;
    for (int run = 0; run < 8; ++run) {
        // A battle can be played only once, so every run gets a new one, built before the clock
        // starts.
        Crowd crowd(data, healthFactor);
        const double start = bench::now();
        const double steps = crowd.play(3600);
        // Divided by the units really moved, so battles of different length and losses compare: 50
        // ms for 200,000 steps are 250 ns.
        best = std::min(best, (bench::now() - start) / steps);
    }
    return best * 1e9;
}

// ---- a whole battle

constexpr std::int64_t kThreeMinutes = 3 * 60 * 60;

// Two computer players for three minutes: nothing but the time ends it. Sixty units stand on the field at its height.
class Duel {
public:
    Duel() : data_(gamebattle::data()), mission_(*data_, "m5") {
        BattleDefs& defs = *data_->battleDefs;
        // A changed copy under a new name leaves the default mode as it was; the scenario below is
        // treated the same way.
        auto mode = std::make_shared<BattleMode>(*defs.battleModesMap["default"]);
        for (CardResParams* side : {&mode->atkCardResParams, &mode->opCardResParams}) side->resRampFrame.clear();
        mode->winAtkHall = mode->winOpHall = false;
        mode->winAtkCnt = mode->winOpCnt = -1;
        // `timeFrames` has exactly this many places, and its `at` throws on a later frame.
        mode->maxFrames = kThreeMinutes;
        mode->timeoutBonusFrames = 0;
        defs.battleModesMap.put("endless", mode);
        auto scenario = std::make_shared<BattleScenario>(*defs.battleScenarios["m5"]);
        scenario->btlMode = "endless";
        defs.battleScenarios.put("endless", scenario);
    }

    // Calls visit(state) after each frame.
    template<class Visit>
    void play(const Visit& visit) const {
        BattleRunParams params = gamebattle::params(*data_, "endless", 3, BotType::Generic);
        // Makes player 0 a computer player as well.
        params._battlePlayers[0]._aiType = BotType::Generic;
        // Each call plays a new battle from the start, so one `Duel` serves many runs.
        BattleSim sim(data_);
        gamebattle::start(sim, mission_.battleDef, &mission_.battleData, params);
        while (!sim._complete) {
            sim.advanceSim(1);
            visit(sim.getCurState());
        }
    }

private:
    // Must stay before `mission_`, which is built from it.
    DataSetRef data_;
    gamebattle::Mission mission_;
};

// The best time of each frame: every run does the same.
std::vector<double> timeFrames(const Duel& duel) {
    constexpr int kRuns = 8;
    std::vector<double> frames(kThreeMinutes, 1e9);
    for (int run = 0; run < kRuns; ++run) {
        double start = bench::now();
        duel.play([&](const BattleState& state) {
            // Frames count from 1, so frame 1 goes to place 0.
            double& best = frames.at(static_cast<std::size_t>(state._curFrame - 1));
            best = std::min(best, bench::now() - start);
            // Taken last, so the bookkeeping here isn't counted. The first frame also includes
            // setting up the battle, since `start` is set before `play`.
            start = bench::now();
        });
    }
    return frames;
}

} // namespace

BENCH(crowds) {
    constexpr std::int32_t kImmortal = 1000;
    const DataSetRef data = gamebattle::data();
    bench::figure("one unit's share of a battle frame", costOfUnit(data, 1), "ns", bench::atMost(280));
    bench::figure("the same where all stay alive and crowd together", costOfUnit(data, kImmortal), "ns");

    // With a thousandfold health the units stay, so the second stretch has the same crowd as the
    // first and needs no new room for it.
    Crowd crowd(data, kImmortal);
    crowd.play(3600); // lists and pools get their size
    const std::int64_t before = bench::allocations();
    crowd.play(1800);
    bench::figure("memory taken there in half a minute", static_cast<double>(bench::allocations() - before), "times",
                  bench::atMost(0));
}

BENCH(duel) {
    const Duel duel;
    std::size_t most = 0;
    const std::int64_t before = bench::allocations();
    // A run of its own, without a clock. The count includes setting up the battle, spread over all
    // 10,800 frames.
    duel.play([&](const BattleState& state) { most = std::max(most, state._unitFactory->getUnits().size()); });
    const auto taken = static_cast<double>(bench::allocations() - before);
    const std::vector<double> frames = timeFrames(duel);
    const double seconds = std::accumulate(frames.begin(), frames.end(), 0.0);
    // The 10,800 frames are 180 seconds of battle; if their best times add up to 0.15 s, that is
    // 1200 times real.
    bench::figure("three minutes of two computer players", kThreeMinutes / 60.0 / seconds, "times real",
                  bench::atLeast(1000));
    bench::figure("  units at its height", static_cast<double>(most), "");
    bench::figure("  its slowest frame", *std::ranges::max_element(frames) * 1e3, "ms", bench::atMost(1));
    bench::figure("  memory taken in a frame, most by its players", taken / kThreeMinutes, "times");

    // The order matters only where one name fits several parts. The last one takes samples from
    // within `seekFrame` that no function further in has claimed.
    std::array<bench::Part, 8> parts{{{"keeping apart", "_getSoftAvoidImpulse"},
                                      {"finding ways", "PathFinder::findPath"},
                                      {"other movement", "BattleUnit::onMovementUpdate"},
                                      {"finding targets", "findClosestAttackTarget"},
                                      {"other AI of units", "BattleUnit::onAIUpdate"},
                                      {"computer players", "BattleBot"},
                                      {"shots", "::Projectile"},
                                      {"the rest", "BattleState::seekFrame"}}};
    bench::shares(
        [&] {
            // One battle is too short for a good picture: at 0.15 s it gives some 150 samples,
            // twenty give 3000.
            for (int run = 0; run < 20; ++run) duel.play([](const BattleState&) {});
        },
        parts);
    for (const bench::Part& part : parts) bench::figure("  " + std::string(part.name), part.share * 100, "%");
}
