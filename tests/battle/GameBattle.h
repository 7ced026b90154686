// Battles of the game's own data: a mission's map, decks and behaviour trees, and a player who plays cards by a script.
#pragma once

#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUtils.h"
#include "battle/sim/CardDeck.h"
#include "core/Digest.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleScenario.h"
#include "tests/defs/GameData.h"

namespace gamebattle {

using namespace ZOLBattle;

inline DataSetRef data() {
    return gamedata::load([](DataSet& set) {
        BattleUtils::registerUnitModules(*set.unitDefs);
        BattleUtils::registerBattleTriggers(*set.battleDefs);
    });
}

inline std::shared_ptr<const BattlePlayer::CardList> deck(const DataSet& data, std::string_view name) {
    const CardDeckDef* def = data.cardDefs->getCardDeckDef(name);
    if (!def) throw KeyNotFoundError("no deck " + std::string(name));
    return std::make_shared<BattlePlayer::CardList>(def->cardsList);
}

// The deck of a mission's computer player.
inline std::string deckOfComputer(const DataSet& data, std::string_view scenario) {
    const auto def = data.battleDefs->getBattleScenario(scenario);
    return def && !def->aiDeck.isNull() ? def->aiDeck.str() : "raiders";
}

// A player against the computer, with the deck that every player has.
inline BattleRunParams params(const DataSet& data, const std::string& scenario, std::int64_t seed,
                              BotType opponent = BotType::BTree) {
    BattleRunParams params;
    params._scenarioID = scenario;
    params._randSeed = seed;
    params._pauseOnWaveChange = false;
    params._battlePlayers = {
        BattlePlayer(0, "player", true, BotType::None, {}, deck(data, "starter"), 0),
        BattlePlayer(1, "computer", false, opponent, {}, deck(data, deckOfComputer(data, scenario)), 0)};
    return params;
}

// The map as the build makes it (target data), and the trees that the mission may ask for.
struct Mission {
    Mission(const DataSet& data, const std::string& scenario) {
        const auto def = data.battleDefs->getBattleScenario(scenario);
        if (!def) throw KeyNotFoundError("no scenario " + scenario);
        battleData._battleDefID = def->map.str();
        battleData._battleDefStr =
            gamedata::text("../../build/assets/content/battlepresets/" + def->map.str() + ".jsn");
        battleDef.decodeJSON(battleData._battleDefStr);
        for (const auto& [id, tree] : data.battleDefs->battleBTreeDefsMap)
            battleData._btreeDataMap.put(id, gamedata::text("battle/btree/" + tree->file.str()));
    }

    BattleDef battleDef;
    BattleData battleData;
};

inline void start(BattleSim& sim, const BattleDef& battleDef, const BattleData* battleData,
                  const BattleRunParams& params) {
    sim.setBattleDef(battleDef, battleData);
    sim.startBattle(params);
    sim.skipPreBattle();
    sim.setPreWaveComplete();
}

// Plays the next card that can be paid, on the left and on the right in turn.
inline bool playCard(BattleSim& sim) {
    BattleState& state = sim.getCurState();
    const bool left = state._curFrame / 60 % 2 == 0;
    std::int32_t x = state._gridSizeX * (left ? 1 : 3) / 4;
    std::int32_t y = state._gridSizeY / 3;
    bool clipped = false;
    if (!state.canDeploy(x, y, true, true, x, y, clipped)) return false;
    for (std::int32_t slot = 0; slot < static_cast<std::int32_t>(state._atkDeck->_curCards.size()); ++slot) {
        if (sim.userPlaceSquad(state, slot, Fix64(x) + Fix64::Half, Fix64(y) + Fix64::Half, true, 0, false,
                               Fix64::Zero))
            return true;
    }
    return false;
}

// To its end, or for so many frames; calls onFrame(state) after each. A card is tried once a second, unless the player
// is idle or the computer plays for him too.
template<class OnFrame>
BattleState& play(BattleSim& sim, std::int64_t maxFrames, const OnFrame& onFrame, bool isIdle = false) {
    const bool byScript = !isIdle && sim._runParams._battlePlayers[0]._aiType == BotType::None;
    while (!sim._complete && sim._simCurFrame < maxFrames) {
        if (byScript && sim._simCurFrame % 60 == 0) playCard(sim);
        sim.updateSim(1);
        onFrame(sim.getCurState());
    }
    return sim.getCurState();
}

inline BattleState& play(BattleSim& sim, std::int64_t maxFrames) {
    return play(sim, maxFrames, [](const BattleState&) {});
}

// Of everything that decides the rest of the battle.
inline std::string digest(const BattleState& state) {
    const ByteArray bytes = state.serializeBytes();
    return Util::MD5Hash(bytes.getRawBuffer().first(static_cast<std::size_t>(bytes.Length())));
}

} // namespace gamebattle
