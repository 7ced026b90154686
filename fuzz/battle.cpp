// What a server or a peer sends for a battle: its definition, the other
// player and what both do. Whatever the text, it is refused
// when it is read, or the battle runs.
//   {"def": {…}, "actions": [{"frame": 1, "actions": […]}, …], "rival": {"deck": […], "vehXP": 5}}    each may be
//   missing
#include "core/Errors.h"
#include "core/Log.h"
#include "rules/MatchInfo.h"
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
    MatchUserInfo rival;
    try {
        const ObjectRef input = Json::decode({reinterpret_cast<const char*>(bytes), size}).object();
        if (!input) return 0;
        def.decodeJSON(input->get("def").isObject() ? Json::encode(input->get("def")) : kField);
        if (const ASArray* list = input->get("actions").array()) actions = BattleActionFrame::decodeList(*list, *data);
        if (const ASObject* other = input->get("rival").object()) rival.decode(*other);
    } catch (const Error&) {
        return 0;
    }
    BattleRunParams params = gamebattle::params(*data, "", 1, BotType::Random);
    if (!rival._cardDeck.empty())
        params._battlePlayers[1] =
            BattlePlayer(1, rival._userID, false, BotType::Random, {},
                         std::make_shared<const BattlePlayer::CardList>(rival._cardDeck), rival._vehicleXP);
    BattleSim sim(data);
    sim.setBattleDef(def, nullptr);
    sim.startBattle(params, &actions);
    sim.skipPreBattle();
    sim.setPreWaveComplete();
    for (int frame = 0; frame < kFrames && !sim._complete; ++frame) sim.advanceSim(1);
    return 0;
}
