#include "localserver/Referee.h"

#include "battle/sim/BattleSim.h"
#include "battle/sim/CardDeck.h"
#include "battle/units/BattleWaveDef.h"
#include "core/ByteArray.h"
#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "core/Strings.h"
#include "defs/BattleMode.h"
#include "defs/BattleScenario.h"
#include "defs/CardDef.h"
#include "defs/UnitClass.h"
#include "localserver/ContentStore.h"
#include "localserver/Definitions.h"
#include "localserver/LiveMatches.h"
#include "localserver/Turns.h"
#include "rules/CardRules.h"

#include <algorithm>
#include <chrono>
#include <map>

namespace localserver {

using namespace ZOLBattle;

namespace {

// Ends the check with what is wrong.
void need(bool condition, const char* fault) {
    if (!condition) throw FormatError(fault);
}

const ASObject& objectIn(const ASObject& o, const char* key) {
    need(o.get(key).isObject(), "the report is incomplete");
    return *o.get(key).object();
}

Bytes endIn(const ASObject& report, std::size_t longest) {
    return Util::inflate(Util::Base64decodeToBytes(report.get("verifyData").text()), false, longest);
}

using Play = BattleAction_Card;

// Each card is looked up among all that there are, and others wait meanwhile.
void checkNumber(const ASArray& frames) {
    constexpr std::int64_t kMost = 2000; // a player has the energy for some hundred
    std::int64_t count = 0;
    for (const Value& frame : frames)
        if (const ASArray* actions = frame.isObject() ? frame.object()->getArray("actions") : nullptr)
            count += actions->length();
    need(count <= kMost, "nobody plays so many cards");
}

// Only cards can be played; the other kinds are for debugging. Each frame comes once, as its cards are paid together.
BattleActionFrame::List actionsIn(const Value& list, std::int32_t allowed, DataSet& data) {
    need(list.isArray(), "the report is incomplete");
    checkNumber(*list.array());
    const BattleActionFrame::List frames = BattleActionFrame::decodeList(*list.array(), data);
    std::int64_t last = 0;
    for (const auto& frame : frames) {
        need(frame->frame > std::exchange(last, frame->frame), "the frames are out of order");
        for (const auto& action : frame->actions) {
            need(action->getType() == allowed, "no player can do that");
            need(static_cast<const Play&>(*action)._scCard != nullptr, "there is no such card");
        }
    }
    return frames;
}

void checkParams(const BattleRunParams& params, const BattleScenario& scenario, const ExpectedBattle& expected) {
    need(!params._cu, "debug commands were used");
    need(params._verifyUserID == expected.player, "it is somebody else's battle");
    need(expected.scenario.empty() || params._scenarioID == expected.scenario, "it is another battle");
    need(params._battleDefID == scenario.map.view(), "it was on another map");
    need(!expected.seed || params._randSeed == *expected.seed, "it began otherwise");
    // Before anything is built for them; others wait meanwhile.
    constexpr std::size_t kMostCards = 200; // in practice the computer may have one of each
    need(params._battlePlayers.size() <= 2, "there are too many players");
    need(std::max(params.cardsOf(0).size(), params.cardsOf(1).size()) <= kMostCards, "a deck is too large");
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
    need(params._campaignID.view() == own.mission, "it is another mission");
    need(params._rband == own.rubberBand, "the opponent was made weaker");
    const auto levels = [](const ArrayRef& list) { return list ? Json::encode(list) : "[]"; };
    need(levels(params._opLevels) == levels(own.opponentLevels), "the opponent had other levels");
}

bool isFighter(const BattlePlayer& player, const MatchUserInfo& known) {
    return player._userID == known._userID && player._vehicleXP == known._vehicleXP &&
           player._aiOverride.view() == known._aiShift.view() && player._cardList &&
           *player._cardList == known._cardDeck;
}

// The attacker and the other one, each with what he has. Without a mind of its own the computer just waits.
void checkPlayers(const BattleRunParams& params, const BattleScenario& scenario, const BattleDef& battleDef,
                  const ExpectedBattle& expected) {
    const auto& players = params._battlePlayers;
    need(players.size() == 2 && players[0]._isAttacker && !players[1]._isAttacker, "two players fight each other");
    need(players[0]._aiType == BotType::None, "the player didn't play himself");
    need(params._pvpClient == expected.live.has_value(), "it was another kind of battle");
    if (expected.live) {
        need(players[1]._aiType == BotType::None, "the opponent didn't play himself");
        need(isFighter(players[0], expected.live->_atkUserInfo) && isFighter(players[1], expected.live->_opUserInfo),
             "others fought each other");
        return;
    }
    const BattlePlayer& opponent = players[1];
    need(players[0]._userID == expected.player && opponent._userID != expected.player, "he was on the other side");
    if (expected.opponent)
        need(isFighter(opponent, *expected.opponent), "it was another opponent");
    else
        need(opponent._aiOverride.isNull() && opponent._vehicleXP == 0, "the opponent was made weaker");
    const auto namesTree = [](const auto& wave) { return !wave->getBTree().isNull(); };
    if (!scenario.btree.isNull() || !opponent._aiOverride.isNull() || std::ranges::any_of(battleDef._waves, namesTree))
        need(opponent._aiType == BotType::BTree, "the opponent didn't play");
}

// In a live battle a player spends his cards in his own game, before they reach the field by way of the server.
void checkPaid(const BattleActionFrame::List& played, const BattleActionFrame::List& spent, std::int32_t side) {
    std::map<std::int32_t, std::pair<std::int64_t, const Play*>> open; // by the card's place in its deck
    for (const auto& frame : spent)
        for (const auto& action : frame->actions) {
            const auto& play = static_cast<const Play&>(*action);
            open.emplace(play._scInstanceID, std::pair(frame->frame, &play));
        }
    for (const auto& frame : played)
        for (const auto& action : frame->actions) {
            const auto& play = static_cast<const Play&>(*action);
            if (play._playerIdx != side) continue;
            const auto found = open.find(play._scInstanceID);
            need(found != open.end(), "a card wasn't paid");
            const auto& [at, payment] = found->second;
            need(at == play._clientAddFrame && payment->_scCard->id == play._scCard->id &&
                     payment->_placePos == play._placePos,
                 "another card was paid");
            open.erase(found);
        }
}

// Runs a battle and looks at each card that the player plays in the moment in which he chose it: he must have held it,
// been able to pay it, and been allowed to put it there.
class Rerun {
public:
    Rerun(BattleSim& sim, std::int32_t side, const Pause& pause) : sim_(sim), side_(side), pause_(pause) {}

    void advanceTo(std::int64_t frame) {
        constexpr std::chrono::seconds kPatience{30}; // of work
        while (!sim_._complete && sim_._simCurFrame < frame) {
            const auto before = WorkClock::now();
            const std::int64_t step = std::min(framesAtOnce_, frame - sim_._simCurFrame);
            sim_.advanceSim(step, step + 1);
            const auto time = WorkClock::now() - before;
            spent_ += time;
            need(spent_ < kPatience, "it takes too long to be checked");
            if (time > Turns::kLength) framesAtOnce_ = 1; // a crowd
            if (spent_ - paused_ < Turns::kLength) continue;
            paused_ = spent_;
            pause_();
        }
    }

    void check(const BattleActionFrame& plays) {
        if (sim_._complete) return; // they came too late
        const BattleState& state = sim_.getCurState();
        const CardDeck& deck = side_ == 0 ? *state._atkDeck : *state._opDeck;
        Fix64 cost;
        for (auto action = plays.actions.begin(); action != plays.actions.end(); ++action) {
            const auto& play = static_cast<const Play&>(**action);
            need(play._playerIdx == side_ && play._attacker == (side_ == 0), "nobody plays for another");
            const auto slot = std::ranges::find(deck._curCards, play._scInstanceID, &SlotCard::instanceID);
            need(slot != deck._curCards.end() && slot->card && slot->card->id == play._scCard->id &&
                     slot->parentCardInstanceID == play._parentSCInstanceID,
                 "the player didn't hold that card");
            need(std::none_of(plays.actions.begin(), action,
                              [&](const auto& other) {
                                  return static_cast<const Play&>(*other)._scInstanceID == play._scInstanceID;
                              }),
                 "a card was played twice");
            cost += slot->getCost();
            need(deck.canUseCard(slot->instanceID) &&
                     (deck._infEnergy || deck._energy + deck._cardDefs->cardDropDebtCost >= cost),
                 "a card can't be paid");
            const auto unit = state._dataSet->unitDefs->getUnitDef(slot->card->getSpawnUnitId(), *state._dataSet);
            need((unit && unit->noDeployZone) ||
                     state.canDeploy(static_cast<std::int32_t>(play._placePos.x),
                                     static_cast<std::int32_t>(play._placePos.y), side_ == 0),
                 "a card can't be played there");
            if (const auto* squad = dynamic_cast<const BattleAction_PlaceSquad*>(&play))
                need(squad->_addDeployDelay == slot->getAddDeployDelay(deck), "a squad came too early");
        }
    }

private:
    BattleSim& sim_;
    const std::int32_t side_;
    const Pause& pause_;
    std::int64_t framesAtOnce_ = 60;
    std::chrono::nanoseconds spent_{}, paused_{}; // in all, and until the last pause
};

// The fallen pay, too: so it is twice what comes by itself.
Fix64 mostEnergy(const CardResParams& rules, std::int64_t frames) {
    Fix64 rate = rules.resRatePerFrame;
    for (std::size_t i = 0; i < rules.resRampFrame.size(); i++)
        if (rules.resRampFrame[i] <= frames) rate = Fix64::Max(rate, rules.resRampRatePerFrame[i]);
    return Fix64(2) * (rules.resMax + rate * Fix64(frames));
}

// When it ended, and how often chance was asked until then: no report can tell that otherwise. What was played says
// less, as a bomb that hits nothing may fall anywhere and at any time. Of the seed only these bits count.
std::string courseOf(const BattleRunParams& params, const BattleState& end) {
    const std::int64_t seed = params._randSeed & 0x7FFFFFFF;
    std::string course = params._scenarioID.str();
    for (const std::int64_t number : {seed, end._curFrame, end._random._callCount})
        course += ' ' + std::to_string(number);
    return Util::MD5Hash(course);
}

// As the battle begins: what units hold beside that, only the battle itself knows.
bool isOthersGround(const BattleMapDef& map, const Play& play) {
    const auto x = static_cast<std::int32_t>(play._placePos.x), y = static_cast<std::int32_t>(play._placePos.y);
    const BattleMapDef::Layer& others = play._attacker ? map._deployAreasOp : map._deployAreasAtk;
    const bool isInside = x >= 0 && y >= 0 && x < map._mapW && y < map._mapH;
    return !isInside || others[static_cast<std::size_t>(y * map._mapW + x)] != 0;
}

} // namespace

ArrayRef playedCards(const Value& frames, const MatchUserInfo& player, const BattleMode& mode, const BattleMapDef& map,
                     std::int64_t frame, LiveSpending& spent, const Definitions& definitions) {
    DataSet& data = *definitions.data;
    const auto isHis = [&](const UnitClassIdentifier& played) {
        return std::ranges::any_of(player._cardDeck, [&](const UnitClassIdentifier& own) {
            if (own == played) return true;
            const auto card = data.unitDefs->getCardDef(own, data); // its unit may have an ability
            return card && card->isReactivateParent &&
                   UnitClassIdentifier::buildFromLegacyId(card->reactivateCardID) == played;
        });
    };
    const BattleActionFrame::List sent = actionsIn(frames, BattleAction::kAction_PlaceSquad, data);
    for (const auto& each : sent)
        for (const auto& action : each->actions) {
            const auto& play = static_cast<const Play&>(*action);
            need(play._playerIdx == player._playerIdx && play._attacker == player._isAttacker,
                 "nobody plays for another");
            need(isHis(play._scCard->id), "the player hasn't got such a card");
            const auto unit = data.unitDefs->getUnitDef(play._scCard->getSpawnUnitId(), data);
            need((unit && unit->noDeployZone) || !isOthersGround(map, play), "a card can't be played there");
        }

    const CardResParams& rules = player._isAttacker ? mode.atkCardResParams : mode.opCardResParams;
    const Fix64 most = mostEnergy(rules, frame);
    BattleAction::List played;
    for (const auto& each : sent)
        for (const auto& action : each->actions) {
            const auto& play = static_cast<const Play&>(*action);
            const Fix64 energy = spent.energy + play._scCard->cost;
            if ((!rules.resInfinite && energy > most) || !spent.cards.insert(play._scInstanceID).second) continue;
            spent.energy = energy;
            played.push_back(action);
        }
    return BattleAction::encodeList(played);
}

Fault Referee::faultIn(const ASObject& report, const ExpectedBattle& expected, const BattleResult* result,
                       const Pause& pause, std::string* course) const {
    try {
        rerun(report, expected, result, pause, course);
        return std::nullopt;
    } catch (const std::exception& error) {
        return error.what();
    }
}

std::string Referee::textOf(const std::string& path) const {
    const std::optional<std::string> text = content_.read(Strings::toLower(path));
    if (!text) throw KeyNotFoundError("the content has no " + path);
    return *text;
}

void Referee::rerun(const ASObject& report, const ExpectedBattle& expected, const BattleResult* result,
                    const Pause& pause, std::string* course) const {
    need(report.getLong("battleVer", 0) == BattleDefs::kClientBattleVersion, "the game is of another version");
    // Its own: what is built for the cards that it names goes with it.
    const auto ownData = std::make_shared<DataSet>(*definitions_.data);
    DataSet& data = *ownData;
    BattleRunParams params;
    params.deserialize(objectIn(report, "battleParams"));
    const auto scenario = data.battleDefs->getBattleScenario(params._scenarioID.view());
    need(scenario || !result, "there is no such battle"); // maps are tried out without one, for nothing
    if (scenario) checkParams(params, *scenario, expected);
    if (expected.own) checkOwn(params, *expected.own, data);
    params._verify = true;
    params._pauseOnWaveChange = params._dbgReplayRecord = false;

    const ASObject& actions = objectIn(report, "battleActions");
    const Value userActions =
        expected.live ? Value(expected.live->_activeInfo->_userActions) : actions.get("userActions");
    const auto played = actionsIn(userActions, BattleAction::kAction_PlaceSquad, data);
    const auto spent = actionsIn(actions.get("localActions"), BattleAction::kAction_ClientConsumeEnergy, data);
    const std::int64_t end = report.getLong("verifyFrame", -1);
    constexpr std::int64_t kLongest = 60 * 60 * 10; // frames: ten minutes
    need(end >= 0 && end <= kLongest, "no battle takes so long");

    BattleData preset;
    preset._battleDefID = (scenario ? scenario->map : params._battleDefID).str();
    preset._battleDefStr = textOf("battlepresets/" + preset._battleDefID + ".jsn");
    for (const auto& [id, tree] : data.battleDefs->battleBTreeDefsMap)
        preset._btreeDataMap.put(id, textOf("battle/btree/" + tree->file.str()));
    BattleDef battleDef;
    battleDef.decodeJSON(preset._battleDefStr);
    if (scenario && expected.own) checkPlayers(params, *scenario, battleDef, expected);

    const std::int32_t side = params.checkIsUserAttacker(params._verifyUserID) ? 0 : 1;
    if (params._pvpClient)
        checkPaid(played, spent, side);
    else
        need(spent.empty(), "cards are spent where they are played");
    BattleSim sim(ownData);
    sim.setBattleDef(battleDef, &preset);
    need(sim.startBattle(params, &played, &spent), "it can't begin so");
    Rerun rerun(sim, side, pause);
    for (const auto& frame : params._pvpClient ? spent : played) {
        if (frame->frame > end) break;
        rerun.advanceTo(frame->frame - 1);
        rerun.check(*frame);
    }
    rerun.advanceTo(end);

    BattleState& state = sim.getCurState();
    // Looked at above. What the other player of a live battle has spent arrives late, as it did in the report's game.
    state._useCardVerifyFailFrame = -1;
    ByteArray now = state.serializeBytes(), reported;
    // One of another length is wrong. Up to so much is still compared, to say where.
    const Bytes told = endIn(report, 2 * static_cast<std::size_t>(now.Length()));
    reported.setFrom(told);
    reported.setPosition(0);
    BattleState::VerifyBytes(reported, now); // says where they differ
    // Any number but 0 reads as true: one battle could be told as many.
    need(now.toArray() == told, "the state is written in another way");
    const bool isAlikeForAll = scenario && scenario->randomSeed >= 0; // the data say how it begins
    if (course && !isAlikeForAll) *course = courseOf(params, state);
    if (!result) return;
    need(state._battleComplete, "it isn't over"); // who leaves it gets nothing
    need(state.buildUserResult(side == 0) == *result, "it ended otherwise");
}

} // namespace localserver
