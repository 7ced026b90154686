#include "localserver/Referee.h"

#include "battle/sim/BattleSim.h"
#include "battle/units/BattleWaveDef.h"
#include "core/ByteArray.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "core/Strings.h"
#include "defs/BattleScenario.h"
#include "localserver/ContentStore.h"
#include "localserver/Definitions.h"
#include "rules/CardRules.h"

#include <algorithm>

namespace localserver {

using namespace ZOLBattle;

namespace {

constexpr std::int64_t kLongest = 60 * 60 * 10; // frames: ten minutes
constexpr std::size_t kLargestState = std::size_t{1} << 24;

// Ends the check with what is wrong.
void need(bool condition, const char* fault) {
    if (!condition) throw FormatError(fault);
}

const ASObject& objectIn(const ASObject& o, const char* key) {
    need(o.get(key).isObject(), "the report is incomplete");
    return *o.get(key).object();
}

// Only cards can be played; the other kinds are for debugging.
BattleActionFrame::List actionsIn(const Value& list, std::int32_t allowed, DataSet& data) {
    need(list.isArray(), "the report is incomplete");
    const BattleActionFrame::List frames = BattleActionFrame::decodeList(*list.array(), data);
    for (const auto& frame : frames)
        need(std::ranges::all_of(frame->actions, [&](const auto& action) { return action->getType() == allowed; }),
             "no player can do that");
    return frames;
}

void checkParams(const BattleRunParams& params, const BattleScenario& scenario, const ExpectedBattle& expected) {
    need(!params._cu, "debug commands were used");
    need(params._verifyUserID == expected.player, "it is somebody else's battle");
    need(expected.scenario.empty() || params._scenarioID == expected.scenario, "it is another battle");
    need(params._battleDefID == scenario.map.view(), "it was on another map");
    need(!expected.seed || params._randSeed == *expected.seed, "it began otherwise");
    need(!expected.opponentCards || params.cardsOf(1) == *expected.opponentCards, "the opponent had other cards");
}

// He may play with less than he has, but not with more.
void checkOwn(const BattleRunParams& params, const ExpectedBattle::Own& own, const DataSet& data) {
    const auto& cards = params.cardsOf(0);
    need(std::ssize(cards) <= data.cardDefs->maxDeckSize, "the deck is too large");
    for (auto card = cards.begin(); card != cards.end(); ++card) {
        need(std::ranges::any_of(own.cards, [&](const auto& owned) { return ZOL::isAtLeast(owned, *card); }),
             "the player hasn't got such a card");
        need(std::none_of(cards.begin(), card, [&](const auto& other) { return other.baseType == card->baseType; }),
             "a card was played twice");
    }
    need(params.vehicleXPOf(0) <= own.vehicleXP, "the player hasn't got such a headquarters");
    need(params._rband == own.rubberBand, "the opponent was made weaker");
    const auto levels = [](const ArrayRef& list) { return list ? Json::encode(list) : "[]"; };
    need(levels(params._opLevels) == levels(own.opponentLevels), "the opponent had other levels");
}

// Without a mind of its own the other side just waits.
void checkOpponent(const BattleRunParams& params, const BattleScenario& scenario, const BattleDef& battleDef) {
    if (params._battlePlayers.size() < 2 || params._pvpClient) return;
    const auto namesTree = [](const auto& wave) { return !wave->getBTree().isNull(); };
    const BattlePlayer& opponent = params._battlePlayers[1];
    if (!scenario.btree.isNull() || !opponent._aiOverride.isNull() || std::ranges::any_of(battleDef._waves, namesTree))
        need(opponent._aiType == BotType::BTree, "the opponent didn't play");
}

} // namespace

std::string Referee::faultIn(const ASObject& report, const ExpectedBattle& expected, const BattleResult* result) const {
    try {
        rerun(report, expected, result);
        return "";
    } catch (const std::exception& error) {
        return error.what();
    }
}

std::string Referee::textOf(const std::string& path) const {
    const std::optional<std::string> text = content_.read(Strings::toLower(path));
    if (!text) throw KeyNotFoundError("the content has no " + path);
    return *text;
}

void Referee::rerun(const ASObject& report, const ExpectedBattle& expected, const BattleResult* result) const {
    need(report.getLong("battleVer", 0) == BattleDefs::kClientBattleVersion, "the game is of another version");
    DataSet& data = *definitions_.data;
    BattleRunParams params;
    params.deserialize(objectIn(report, "battleParams"));
    const auto scenario = data.battleDefs->getBattleScenario(params._scenarioID.view());
    need(scenario || !result, "there is no such battle"); // maps are tried out without one, for nothing
    if (scenario) checkParams(params, *scenario, expected);
    if (expected.own) checkOwn(params, *expected.own, data);
    params._verify = true;
    params._pauseOnWaveChange = params._dbgReplayRecord = false;

    const ASObject& actions = objectIn(report, "battleActions");
    const Value userActions = expected.actions ? Value(expected.actions) : actions.get("userActions");
    const auto played = actionsIn(userActions, BattleAction::kAction_PlaceSquad, data);
    const auto local = actionsIn(actions.get("localActions"), BattleAction::kAction_ClientConsumeEnergy, data);
    const std::int64_t end = report.getLong("verifyFrame", -1);
    need(end >= 0 && end <= kLongest, "no battle takes so long");

    BattleData preset;
    preset._battleDefID = (scenario ? scenario->map : params._battleDefID).str();
    preset._battleDefStr = textOf("battlepresets/" + preset._battleDefID + ".jsn");
    for (const auto& [id, tree] : data.battleDefs->battleBTreeDefsMap)
        preset._btreeDataMap.put(id, textOf("battle/btree/" + tree->file.str()));
    BattleDef battleDef;
    battleDef.decodeJSON(preset._battleDefStr);
    if (scenario) checkOpponent(params, *scenario, battleDef);

    BattleSim sim(definitions_.data);
    sim.setBattleDef(battleDef, &preset);
    need(sim.startBattle(params, &played, &local), "it can't begin so");
    sim.advanceSim(end, end);
    const BattleState& state = sim.getCurState();
    ByteArray now = state.serializeBytes(), reported;
    reported.setFrom(Util::inflate(Util::Base64decodeToBytes(report.get("verifyData").text()), false, kLargestState));
    reported.setPosition(0);
    BattleState::VerifyBytes(reported, now);
    if (!result) return;
    const BattleResult own = state.buildUserResult(params.checkIsUserAttacker(params._verifyUserID));
    need(own.won == result->won && own.rawStarsVal == result->rawStarsVal, "it ended otherwise");
}

} // namespace localserver
