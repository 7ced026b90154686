// The battle simulation without a screen, as a server reruns it.
#include "battle/sim/BattleUnitFactory.h"
#include "battle/units/BattleWaveDef.h"
#include "bench/Bench.h"
#include "tests/battle/GameBattle.h"

using namespace ZOLBattle;

namespace {

// Thirty units on either side, who meet in the middle.
std::string wave() {
    std::string squads = R"({"sid":1,"f":1,"posX":9,"posY":3,"utypeCnts":[{"i":{"t":"hq"},"c":1}]},)"
                         R"({"sid":2,"f":2,"posX":9,"posY":26,"utypeCnts":[{"i":{"t":"hq"},"c":1}]})";
    const std::array types = {"hounds", "bulwark", "roamer", "guard", "scout", "archer"};
    for (int i = 0; i < 12; ++i) {
        const bool attacker = i % 2 == 0;
        squads += ",{\"sid\":" + std::to_string(i + 3) + ",\"f\":" + (attacker ? "1" : "2") +
                  ",\"posX\":" + std::to_string(2 + i / 2 * 3) + ",\"posY\":" + (attacker ? "9" : "20") +
                  ",\"utypeCnts\":[{\"i\":{\"t\":\"" + types[static_cast<std::size_t>(i / 2)] + "\"},\"c\":5}]}";
    }
    return R"({"rseed":1,"waves":[{"gX":20,"gY":30,"map":{"x":20,"y":30},"squads":[)" + squads + "]}]}";
}

// Nanoseconds for one unit in one frame, from the first step to the last blow or for a minute.
double costOfUnit(const DataSetRef& data, std::int32_t healthFactor) {
    constexpr int kFrames = 3600, kRuns = 5;
    BattleDef def;
    def.decodeJSON(wave());
    const auto params = gamebattle::params(*data, "", 7, BotType::None);
    double best = 1e9;
    for (int run = 0; run < kRuns; ++run) {
        BattleSim sim(data);
        gamebattle::start(sim, def, nullptr, params);
        const auto& units = sim.getCurState()._unitFactory->getUnits();
        for (const auto& u : units) {
            u->_curMaxHealth *= Fix64(healthFactor);
            u->_health = u->_curMaxHealth;
        }
        double steps = 0;
        const double start = bench::now();
        for (int frame = 0; frame < kFrames && !sim.getCurState()._battleComplete; ++frame) {
            steps += static_cast<double>(units.size());
            sim.advanceSim(1);
        }
        best = std::min(best, (bench::now() - start) / steps);
    }
    return best * 1e9;
}

} // namespace

BENCH(frames) {
    const DataSetRef data = gamebattle::data();
    bench::figure("one unit's share of a battle frame", costOfUnit(data, 1), "ns", bench::atMost(280));
    bench::figure("the same where all stay alive and crowd together", costOfUnit(data, 1000), "ns");
}
