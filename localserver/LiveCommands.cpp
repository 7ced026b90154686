// Live battles between two players, and battles that are checked while they run.
#include "core/Date.h"
#include "defs/BattleDefs.h"
#include "localserver/Commands.h"

namespace localserver {

using namespace QuenCore;

namespace {

std::int64_t now() { return Date::currentTimeMillis(); }

Value refusal(const char* why) { return ASObject::make({{"ret", why}}); }

Value matchInfo(const LiveMatches::Match& match) {
    return ASObject::make({{"ret", "ok"}, {"matchInfo", match.info.encode(false)}});
}

Value findMatch(Call& call) {
    const Value params = call.json("battleParams");
    const Value sent = params.isObject() ? params.object()->get("matchUser") : Value();
    if (!sent.isObject()) throw BadRequest{"there is no player"};
    if (params.object()->getLong("ver", 0) != ZOLCore::BattleDefs::kClientBattleVersion)
        return refusal("Your game is of another version.");
    ZOLBattle::MatchUserInfo player;
    player.decode(*sent.object());
    if (player._userID != call.account() || player.encode(true)->get("v") != sent.object()->get("v"))
        throw BadRequest{"the player isn't who is logged in"};
    const auto text = [&](const char* key) {
        return params.object()->get(key).isText() ? Text(params.object()->get(key).text()) : Text();
    };
    LiveMatches& matches = call.server.liveMatches;
    if (const auto match = matches.find(player, text("preset"), text("scenario"), now())) return matchInfo(*match);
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
    if (LiveMatches::getReady(*match, call.account(), now())) return ok();
    if (call.mayWait) throw NotYet{};
    call.server.liveMatches.end(match);
    return refusal("Your opponent has gone.");
}

Value updateBattle(Call& call) {
    const auto match = matchOf(call);
    if (!match->info._live) return refusal("the battle hasn't begun");
    const Value actions = call.json("battleActions");
    const Value own = actions.isObject() ? actions.object()->get("userActions") : Value();
    LiveMatches::update(*match, call.account(), own.isArray() ? own.array() : nullptr, now());
    return matchInfo(*match);
}

// Of a battle that still runs.
Value verifyDeterminism(Call& call) {
    const ObjectRef report = ASObject::make();
    for (const char* key : {"battleParams", "battleActions"}) report->put(key, call.json(key));
    for (const char* key : {"verifyFrame", "battleVer"}) report->put(key, call.number(key));
    report->put("verifyData", call.text("verifyData"));
    const std::string fault =
        call.server.referee ? call.server.referee(*report, {.player = call.account()}, nullptr) : "";
    const ObjectRef verdict = ASObject::make({{"ret", fault.empty() ? "ok" : fault}});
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
