// Live battles between two players, and battles that are checked while they run.
#include "battle/sim/BattleDef.h"
#include "battle/units/BattleWaveDef.h"
#include "core/Date.h"
#include "core/Errors.h"
#include "defs/BattleDefs.h"
#include "defs/BattleMode.h"
#include "defs/BattleScenario.h"
#include "localserver/Commands.h"
#include "localserver/Definitions.h"
#include "localserver/Opponents.h"

namespace localserver {

using namespace QuenCore;

namespace {

Value refusal(const char* why) { return ASObject::make({{"ret", why}}); }

Value matchInfo(const LiveMatches::Match& match) {
    return ASObject::make({{"ret", "ok"}, {"matchInfo", match.info.encode(false)}});
}

// The client names the battle that it wants. Who fights with what is the server's word.
Value findMatch(Call& call) {
    const Value params = call.json("battleParams");
    if (!params.isObject()) throw BadRequest{"there is no battle"};
    if (params.object()->getLong("ver", 0) != ZOLCore::BattleDefs::kClientBattleVersion)
        return refusal("Your game is of another version.");
    const Definitions& definitions = call.server.definitions();
    const auto scenario = definitions.battle.getBattleScenario(params.object()->get("scenario").ToString());
    if (!scenario) throw Refused{"there is no such battle"};
    LiveMatches& matches = call.server.liveMatches;
    if (const auto match = matches.find(fighterOf(call.server, call.account()), *scenario, Date::currentTimeMillis()))
        return matchInfo(*match);
    if (call.mayWait) throw NotYet{};
    matches.giveUp(call.account());
    return refusal("Nobody else is looking for a battle now.");
}

LiveMatches::MatchPtr matchOf(Call& call) {
    const auto match = call.server.liveMatches.of(call.account(), call.name("battleID"));
    if (!match) throw Refused{"there is no such battle"};
    return match;
}

Value waitBattleReady(Call& call) {
    const auto match = matchOf(call);
    if (LiveMatches::getReady(*match, call.account(), Date::currentTimeMillis())) return ok();
    if (call.mayWait) throw NotYet{};
    call.server.liveMatches.end(match);
    return refusal("Your opponent has gone.");
}

// What he can have done, as the one frame in which it arrives.
ArrayRef playedCards(Call& call, LiveMatches::Match& match, const Value& frames) {
    const Definitions& definitions = call.server.definitions();
    const auto scenario = definitions.battle.getBattleScenario(match.info._scenario.view());
    const Text mode = scenario && !scenario->btlMode.isNull() ? scenario->btlMode : Text("default");
    const auto rules = definitions.battle.battleModesMap[mode.view()];
    const auto map = call.server.content.read("battlepresets/" + match.info._preset.str() + ".jsn");
    if (!rules || !map) throw Refused{"there is no such battle"};
    ZOLBattle::BattleDef battle;
    battle.decodeJSON(*map);
    const ArrayRef actions = localserver::playedCards(
        frames, match.fighter(call.account()), *rules, *battle._waves.front()->_mapDef,
        LiveMatches::framesAt(match, Date::currentTimeMillis()), match.spent[match.side(call.account())], definitions);
    return ASArray::make({ASObject::make({{"actions", actions}})});
}

Value updateBattle(Call& call) {
    const auto match = matchOf(call);
    if (!match->info._live) return refusal("the battle hasn't begun");
    const Value actions = call.json("battleActions");
    const Value own = actions.isObject() ? actions.object()->get("userActions") : Value();
    ArrayRef played;
    if (own.isArray() && own.array()->length() > 0) {
        try {
            played = playedCards(call, *match, own);
        } catch (const Error& fault) {
            throw BadRequest{fault.text()};
        }
    }
    LiveMatches::update(*match, call.account(), played.get(), Date::currentTimeMillis());
    return matchInfo(*match);
}

// Of a battle that still runs.
Value verifyDeterminism(Call& call) {
    const ObjectRef report = ASObject::make();
    for (const char* key : {"battleParams", "battleActions"}) report->put(key, call.json(key));
    for (const char* key : {"verifyFrame", "battleVer"}) report->put(key, call.number(key));
    report->put("verifyData", call.text("verifyData"));
    const Fault fault = call.faultIn(report, {.player = call.account()}, {});
    const ObjectRef verdict = ASObject::make({{"ret", fault.value_or("ok")}});
    return ASObject::make({{"ret", "ok"}, {"verifyRes", verdict}});
}

} // namespace

const std::vector<Command> liveCommands = {
    {"battle/hackfindmatch", true, findMatch},
    {"battle/hackwaitbattleready", true, waitBattleReady},
    {"battle/hackupdatebattle", true, updateBattle},
    {"battle/verifybattledeterminism", true, verifyDeterminism},
};

} // namespace localserver
