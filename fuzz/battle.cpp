// What a server or a peer sends for a battle: its definition and the players' actions. Whatever the text, it is refused
// when it is read, or the battle runs.
//   {"def": {…}, "actions": [{"frame": 1, "actions": […]}, …]}    each may be missing
#include "core/Errors.h"
#include "core/Log.h"
#include "tests/battle/GameBattle.h"

using namespace ZOLBattle;

static const char* const kField = R"({"rseed": 1, "waves": [{"gX": 12, "gY": 16, "map": {"x": 12, "y": 16}, "squads": [
    {"sid": 1, "f": 1, "posX": 6, "posY": 2, "utypeCnts": [{"i": {"t": "hq"}, "c": 1}]},
    {"sid": 2, "f": 2, "posX": 6, "posY": 13, "utypeCnts": [{"i": {"t": "hq"}, "c": 1}]}]}]})";

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    constexpr int kFrames = 90;
    static const DataSetRef data = [] {
        Log::setLogger({}, {}, {});
        return gamebattle::data();
    }();
    BattleDef def;
    BattleActionFrame::List actions;
    try {
        const ObjectRef input = Json::decode({reinterpret_cast<const char*>(bytes), size}).object();
        if (!input) return 0;
        def.decodeJSON(input->get("def").isObject() ? Json::encode(input->get("def")) : kField);
        if (const ASArray* list = input->get("actions").array()) actions = BattleActionFrame::decodeList(*list, *data);
    } catch (const Error&) {
        return 0;
    }
    BattleRunParams params = gamebattle::params(*data, "", 1, BotType::Random);
    BattleSim sim(data);
    sim.setBattleDef(def, nullptr);
    sim.startBattle(params, &actions);
    sim.skipPreBattle();
    sim.setPreWaveComplete();
    for (int frame = 0; frame < kFrames && !sim._complete; ++frame) sim.advanceSim(1);
    return 0;
}
