// Card battles of the campaign: what they cost, count and pay.
#include "battle/sim/BattleRunParams.h"
#include "core/Convert.h"
#include "core/Date.h"
#include "core/Digest.h"
#include "core/Log.h"
#include "core/Pack.h"
#include "core/Strings.h"
#include "defs/RBandDef.h"
#include "localserver/City.h"
#include "localserver/Commands.h"
#include "localserver/EventRewards.h"
#include "localserver/Opponents.h"
#include "localserver/Player.h"
#include "localserver/Raids.h"
#include "localserver/UnderWay.h"
#include "rules/BattleResult.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

Events eventsNow(Call& call) { return {call.server.definitions().leaderboards, Date::currentTimeMillis()}; }

// The opponent of an event whom the client names; null: it is no battle of an event.
Opponents::Match eventMatch(Call& call, const std::string& opponent) {
    if (opponent.empty()) return nullptr;
    const Events events = eventsNow(call);
    if (!events.event) throw Refused{"the event is over"};
    const auto match = Opponents(call.server, call.account(), *events.event).against(opponent);
    if (!match || match->_completed) throw Refused{"this opponent isn't there any more"};
    return match;
}

std::int64_t timeFor(const Call& call, const ZOL::DailyAttempts& attempts, std::int64_t times) {
    return timeOfAttempts(call, *attempts.record, times, attempts.def->dailyMaxAttempts,
                          call.server.definitions().battle.dailyMissionUTCOffsetSeconds);
}

void checkAttempts(const Call& call, const ZOL::DailyAttempts& attempts, std::int64_t times) {
    const std::int32_t most = attempts.def->dailyMaxAttempts;
    const std::int64_t time = timeFor(call, attempts, times);
    if (most > 0 && attempts.record->getDailyAttemptAvailiable(time, most, call.server.definitions().battle) < times)
        throw Refused{attempts.def->id + " has been played often enough today"};
}

void mayPlay(const Call& call, const ZOLCore::BattleCampaignDef& mission, const Player& player) {
    const Definitions& definitions = call.server.definitions();
    if (!isOpen(mission, player.missions, definitions.battle)) throw Refused{mission.id + " isn't open yet"};
    const ZOL::DailyAttempts attempts = dailyAttemptsOf(mission, player.missions, definitions.battle);
    if (attempts.record) checkAttempts(call, attempts, 1);
}

// With which he may fight. Some missions lend him cards.
ExpectedBattle::Own ownOf(Call& call, const ZOLCore::BattleCampaignDef* mission) {
    const Player player = playerOf(call);
    ExpectedBattle::Own own{.cards = player.ownedCards(), .vehicleXP = player.vehicleXP()};
    if (!mission) return own;
    std::ranges::copy(ZOL::presetDeckOf(*mission), std::back_inserter(own.cards));
    ZOLCore::RBandStore standing;
    standing.setFromObject(call.server.accounts.section(call.account(), "rband").get());
    own.rubberBand = rubberBandOf(*mission, player.missions, standing);
    return own;
}

// What he has then counts until the battle's end, whatever happens to the server.
ObjectRef encode(const ExpectedBattle::Own& own) {
    const ArrayRef cards = ASArray::make();
    for (const auto& card : own.cards) cards->push(card.encodeObj());
    return ASObject::make({{"cards", cards}, {"vehicleXP", own.vehicleXP}, {"rband", own.rubberBand.RawValue()}});
}

std::optional<ExpectedBattle::Own> ownIn(const ASObject& battle, const ZOLCore::BattleCampaignDef* mission) {
    const Value& kept = battle.get("own");
    if (!kept.isObject()) return std::nullopt;
    ExpectedBattle::Own own{.vehicleXP = kept.object()->getLong("vehicleXP", 0),
                            .rubberBand = Fix64::FromRaw(kept.object()->getLong("rband", 0))};
    for (const Value& card : *kept.object()->get("cards").array()) own.cards.emplace_back(*card.object());
    if (mission) own.mission = mission->id, own.opponentLevels = mission->opLevels;
    return own;
}

// The end of the battle needs the token, once.
Value startBattle(Call& call) {
    const std::string mission = call.text("campaignID"); // none outside the campaign
    const Value sent = call.has("eventMatchInfo") ? call.json("eventMatchInfo") : Value();
    const std::string opponent = sent.isObject() ? sent.object()->get("opID").ToString() : "";
    if (!mission.empty() && !opponent.empty()) throw BadRequest{"a battle is either a mission or against a rival"};
    const auto match = eventMatch(call, opponent);
    const bool paysVPMult = match && call.text("payVPMult") == "True";
    const std::string token = Util::newGuid();
    const ObjectRef battle =
        ASObject::make({{"token", token}, {"mission", mission}, {"opponent", opponent}, {"paysVPMult", paysVPMult}});
    if (!mission.empty() || match) {
        const Definitions& definitions = call.server.definitions();
        Player player = playerOf(call);
        if (!match && !call.server.isForDevelopers) mayPlay(call, definitions.mission(mission), player);
        player.pay(match ? match->buildPVPCost(definitions.battle, paysVPMult) : definitions.mission(mission).cost);
        player.save();
        battle->put("own", encode(ownOf(call, match ? nullptr : &definitions.mission(mission))));
    }
    UnderWay(call).begin(UnderWay::Battle, battle);
    return ASObject::make({{"ret", "ok"}, {"token", ASObject::make({{"id", token}})}});
}

// None when somebody has changed the result on its way, or it is another battle's.
std::optional<ZOLBattle::BattleResult> genuineResult(const Value& verify, const std::string& token) {
    const Value sent = verify.isObject() ? verify.object()->get("battleRes") : Value();
    if (token.empty() || !sent.isObject()) return std::nullopt;
    ZOLBattle::BattleResult result;
    result.decodeObj(sent.object());
    const std::string battle = Util::MD5Hash(verify.object()->get("verifyData").ToString());
    const Value& seal = sent.object()->get("v");
    // Who had no line tells start and end together, before he has heard of the token.
    const bool isGenuine =
        seal == result.encodeObj(battle, token)->get("v") || seal == result.encodeObj({}, {})->get("v");
    if (!isGenuine) return std::nullopt;
    constexpr std::int32_t kStars[] = {0, 2, 8, 32};
    return std::ranges::find(kStars, result.rawStarsVal) != std::end(kStars) ? std::optional(result) : std::nullopt;
}

std::vector<std::string> typesOf(const std::vector<ZOLCore::UnitClassIdentifier>& cards) {
    std::vector<std::string> types;
    for (const auto& card : cards) types.push_back(card.baseType.str());
    return types;
}

// The types of the cards that the player brought, by what the referee has looked at.
std::vector<std::string> deckOf(const ASObject& report) {
    ZOLBattle::BattleRunParams params;
    if (const Value& sent = report.get("battleParams"); sent.isObject()) params.deserialize(*sent.object());
    return typesOf(params.cardsOf(0));
}

// The live battle that has begun, and whose end the player hasn't told yet.
LiveMatches::MatchPtr liveToReport(Call& call) {
    const auto match = call.server.liveMatches.lastOf(call.account());
    const bool isOpen =
        match && match->info._live && !call.server.accounts.hasFought(call.account(), match->info._battleID.view());
    return isOpen ? match : nullptr;
}

ExpectedBattle expectedBattle(Call& call, const ASObject& battle, const std::string& mission,
                              const Opponents::Match& match) {
    ExpectedBattle expected{.id = battle.get("token").ToString(), .player = call.account()};
    if (match) {
        expected.id += match->_battleID.view();
        expected.scenario = match->_scenario.str();
        expected.seed = match->_randSeed;
        expected.opponent = match->_opUserInfo;
        expected.own = ownIn(battle, nullptr);
    } else if (!mission.empty()) {
        const ZOLCore::BattleCampaignDef& def = call.server.definitions().mission(mission);
        expected.scenario = def.scenario.str();
        expected.own = ownIn(battle, &def);
    } else if (const auto live = liveToReport(call)) {
        const ZOLBattle::MatchInfo& info = live->info;
        expected.id += info._battleID.view();
        expected.scenario = info._scenario.str();
        expected.seed = info._randSeed;
        expected.own = {.cards = info._atkUserInfo._cardDeck, .vehicleXP = info._atkUserInfo._vehicleXP};
        expected.live = info; // which goes on while this battle is judged
        const ArrayRef actions = info._activeInfo->_userActions;
        expected.live->_activeInfo->_userActions = Value(actions).copyDeep().as<ArrayRef>();
    }
    return expected;
}

// A victory takes the opponent out of the list, and brings points for the event that runs now: when the battle's own
// has ended, for the next one.
void endEventMatch(Call& call, ZOLBattle::EventMatchInfo& match, bool paysVPMult, const ASObject& report,
                   const ZOLBattle::BattleResult& result, Player& player, ASObject& reply) {
    const Definitions& definitions = call.server.definitions();
    const Events events = eventsNow(call);
    const std::int64_t now = Date::currentTimeMillis();
    match._tries++;
    match._battleTime = now;
    match._completed = result.won;
    match._winResult = result.won ? 1 : 0;
    match._winStars = result.numStars;
    if (events.event) {
        ZOL::EventStats stats = player.eventStats(*events.event);
        stats.countBattle(result.won, now);
        player.setEventStats(*events.event, stats);
    }

    const std::int64_t before = events.milestone ? player.eventStats(*events.milestone).VP : 0;
    auto pays = result.won ? ZOLBattle::EventMatchInfoExt::buildRewardSet(match, definitions.battle, definitions.common,
                                                                          result.numStars)
                           : std::nullopt;
    if (pays && paysVPMult) pays->caVP *= definitions.battle.pvpVPMult;
    if (const auto reward = pays ? player.expand(*pays) : std::nullopt) {
        player.receive(reward->allRewards(), deckOf(report));
        reply.put("reward", reward->serialise());
        reply.put("rewardRes", ASObject::make({{"caVPRes", player.eventStore()}}));
        settlePoints(call, player, events, before);
    }
    reply.put("eventMatchInfo", match.encode(true));
    reply.put("pvpWLRes", player.eventStore());
    const ObjectRef periods = events.toObject();
    for (const auto& [key, period] : *periods) reply.put(key, period);
    if (events.milestone) reply.put("curActiveMilestone", events.milestone->toObject());
}

// As the first of an event's opponents does, but for points: there is no event.
void endLiveBattle(Call& call, const LiveMatches::Match& match, const ZOLBattle::BattleResult& result, Player& player,
                   ASObject& reply) {
    const Definitions& definitions = call.server.definitions();
    auto pays = result.won ? ZOLBattle::EventMatchInfoExt::buildRewardSet({}, definitions.battle, definitions.common,
                                                                          result.numStars)
                           : std::nullopt;
    if (pays) pays->caVP = 0;
    if (const auto reward = pays ? player.expand(*pays) : std::nullopt) {
        player.receive(reward->allRewards(), typesOf(match.fighter(call.account())._cardDeck));
        reply.put("reward", reward->serialise());
    }
}

// Whether it counts: the city's defence costs nothing, so it does only while somebody attacks.
bool endMission(Call& call, const std::string& missionID, const ASObject& report, const ZOLBattle::BattleResult& result,
                Player& player, ASObject& reply) {
    const Definitions& definitions = call.server.definitions();
    const ZOLCore::BattleCampaignDef& mission = definitions.mission(missionID);
    const bool pays = !mission.cityEvent || City::claimDefence(call.server.accounts, call.account(), result.numStars);
    const auto reward =
        pays ? player.expandReward(campaignRewardID(mission, player.missions, result.won)) : std::nullopt;
    const ZOL::DailyAttempts attempts = dailyAttemptsOf(mission, player.missions, definitions.battle);
    countBattle(missionID, result.won, static_cast<std::uint8_t>(result.rawStarsVal),
                attempts.record ? timeFor(call, attempts, 1) : Date::currentTimeSecs(), player.missions,
                definitions.battle);
    if (reward) {
        // Preset cards aren't the player's.
        player.receive(reward->allRewards(), mission.presetDeck.empty() ? deckOf(report) : std::vector<std::string>());
        reply.put("reward", reward->serialise());
    }
    ObjectRef changed = ASObject::make();
    const auto counted = dailyAttemptsOf(mission, player.missions, definitions.battle).record;
    for (const auto& record : {player.missions[missionID], counted})
        changed->put(record->missionId, record->toObject());
    reply.put("mission", changed);
    return pays;
}

// As the client has sent it.
Value reportOf(Call& call) {
    constexpr std::size_t kLongest = 2 << 20; // of a player's; makers add what they have seen
    if (call.text("verify").size() > kLongest && !call.server.isForDevelopers)
        throw BadRequest{"the report is too long"};
    return call.aside<Value>([text = call.text("verify"), account = call.account(), &newKeys = call.server.newKeys](
                                 const Pause&) { return newKeys.read(account, text).value_or(Value()); });
}

// What the player has seen, for the makers' screens. The login has asked him to record it.
void keepReplay(Call& call, const ASObject& report) {
    const Value& recorded = report.get("dbgReplay");
    if (!call.server.isForDevelopers || !recorded.isText()) return;
    std::string& last = call.server.replays[call.account()];
    const auto pathOf = [](const std::string& id) { return "battleanalysismeta/" + id; };
    if (!last.empty()) call.server.content.lend(pathOf(last), std::nullopt);
    last = Strings::toLower(Util::newGuid());
    call.server.content.lend(pathOf(last), std::string(textOf(Util::Base64decodeToBytes(recorded.text()))));
}

Value endBattle(Call& call) {
    UnderWay underWay(call);
    const ObjectRef battle = underWay.take(UnderWay::Battle);
    const std::string token = battle->get("token").ToString(), missionID = battle->get("mission").ToString(),
                      opponent = battle->get("opponent").ToString();
    const auto dontCount = [](const std::string& why) {
        Log::Warn("a battle doesn't count: " + why);
        return ASObject::make({{"ret", "the battle doesn't count"}});
    };
    const Value verify = reportOf(call);
    const auto result = genuineResult(verify, token);
    if (!result || call.text("missionID") != missionID) return dontCount("no genuine result");
    // Its event may be over by now.
    const Events then(call.server.definitions().leaderboards, UnderWay::beginningOf(*battle));
    std::optional<Opponents> opponents;
    if (!opponent.empty() && then.event) opponents.emplace(call.server, call.account(), *then.event);
    const Opponents::Match match = opponents ? opponents->against(opponent) : nullptr;
    constexpr std::int64_t kFramesPerSecond = 60;
    if (!underWay.hasTimeFor(*battle, verify.object()->getLong("verifyFrame", 0) / kFramesPerSecond))
        return dontCount("so much can't have been played since it began");
    std::string course;
    const Fault fault =
        call.faultIn(verify.as<ObjectRef>(), expectedBattle(call, *battle, missionID, match), result, &course);
    if (fault) return dontCount(*fault);
    if (!result->won || call.server.isHurried) course.clear(); // scripts draw the same numbers each time
    if (!course.empty() && call.server.accounts.hasAnybodyFought(course)) return dontCount("it has counted before");

    keepReplay(call, *verify.object());
    ObjectRef reply = ASObject::make({{"ret", "ok"}});
    Player player = playerOf(call);
    const bool counts = missionID.empty() || endMission(call, missionID, *verify.object(), *result, player, *reply);
    if (match) {
        call.countDeed("ca_duel");
        endEventMatch(call, *match, Convert::toBool(battle->get("paysVPMult")), *verify.object(), *result, player,
                      *reply);
        opponents->save();
    }
    std::string foe = match ? opponent : missionID, id = course.empty() ? token : course;
    if (const auto live = foe.empty() ? liveToReport(call) : nullptr) {
        endLiveBattle(call, *live, *result, player, *reply);
        foe = (live->side(call.account()) == 0 ? live->info._opID : live->info._atkID).str();
        id = live->info._battleID.str();
    }
    player.save();
    if (result->won && !foe.empty() && counts) call.countDeed("ca_win"); // not against nobody
    call.server.accounts.logBattle(call.account(), foe, id);
    return reply;
}

// For developers.
Value setProgress(Call& call) {
    const Definitions& definitions = call.server.definitions();
    Player player = playerOf(call);
    skipMission(definitions.mission(call.name("campaignID")).id, Date::currentTimeSecs(), player.missions,
                definitions.battle);
    player.save();
    return ASObject::make({{"res", "ok"}});
}

Value getBattleLogs(Call& call) {
    return ASObject::make({{"ret", "ok"}, {"items", call.server.accounts.battles(call.account())}});
}

Value performBattleRaid(Call& call) {
    const Definitions& definitions = call.server.definitions();
    return performRaids(call, Training::CurrentDeck, [&](Player& player, const std::string& id, std::int64_t times) {
        const ZOLCore::BattleCampaignDef& mission = definitions.mission(id);
        if (!canRaid(mission, player.missions, definitions.battle)) throw Refused{id + " can't be raided yet"};
        const ZOL::DailyAttempts attempts = dailyAttemptsOf(mission, player.missions, definitions.battle);
        checkAttempts(call, attempts, times);
        player.pay(ZOL::CostSet::multiply(attempts.def->raidCost, times));
        attempts.record->incrementDailyAttemptCountBy(timeFor(call, attempts, times), static_cast<std::int32_t>(times),
                                                      definitions.battle);
        return mission.raidRewardID.str();
    });
}

Value purchaseBattleRefresh(Call& call) {
    const Definitions& definitions = call.server.definitions();
    Player player = playerOf(call);
    const auto record = player.missions[call.name("campaignID")];
    if (!record) throw Refused{"this mission hasn't been played"};
    const std::int64_t time = call.timeOf("clientTimeSeconds");
    record->updateDailyAttempt(time, definitions.battle);
    const std::optional<std::int64_t> price = dailyRefreshPrice(*record, definitions.battle);
    if (!price) throw Refused{"no more attempts can be bought today"};

    ZOLCore::CurrencySet cost;
    cost.setCurrency(ZOLCore::CurrencySet::CurrencyType::hardC, *price);
    player.pay(ZOL::CostSet::createFromCurrency(cost));
    record->incrementDailyRefresh(time, definitions.battle);
    player.save();
    return ok();
}

} // namespace

const std::vector<Command> battleCommands = {
    {"battle/startbattle", true, startBattle},
    {"battle/endcabattle", true, endBattle},
    {"battle/getbattlelogs", true, getBattleLogs},
    {"debug/debugcombatsetprogress", true, setProgress},
    {"battle/performraid", true, performBattleRaid},
    {"battle/purchasedailymissionrefresh", true, purchaseBattleRefresh},
};

} // namespace localserver
