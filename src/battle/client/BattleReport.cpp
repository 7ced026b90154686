#include "battle/client/BattleReport.h"

#include "battle/sim/BattleUtils.h"
#include "battle/sim/CardDeck.h"
#include "city/state/CityContext.h"
#include "client/Shell.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/CardDef.h"
#include "defs/RewardContext.h"
#include "player/BattlePVPEvent.h"
#include "player/BattleUserStore.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"

#include <utility>

namespace ZOL {

using ZOLBattle::BattleResult;

static constexpr const char* kCouldNotPay =
    "Battle Start could not apply the cost set for the battle, even though the server was successful";
static constexpr const char* kCouldNotPayPvp =
    "Battle Start could not apply the cost set for the pvp battle, even though the server was successful";

// Lives until its answer comes.
struct BattleReport::Start {
    Battle battle;
    ObjectRef token = ASObject::make();
    ObjectRef proof; // of the end: when that waits for this answer, it takes the token along

    bool _onStartBattle(const Value& r); // false: it was refused
    void pay() const;
    void prove() const { ZOLBattle::BattleUtils::_updateVerifyObjServerToken(*proof, token); }
};

BattleReport::BattleReport(Battle battle) : _start(std::make_shared<Start>(Start{std::move(battle)})) {}

std::string BattleReport::answerOf(const Value& reply) {
    if (!reply.isObject()) return "unknown";
    const Value& ret = reply.object()->get("ret");
    return ret.isText() ? std::string(ret.text()) : std::string();
}

// ---- start

void BattleReport::begin(std::int64_t now, std::function<void()> onRefused) {
    const Battle& battle = _start->battle;
    Gateway::instance()->callAsUser("battle/startBattle",
                                    {{"campaignID", battle.missionID},
                                     {"eventMatchInfo", battle.match ? battle.match->encode(true) : ASObject::make()},
                                     {"payVPMult", battle.payVPMult},
                                     {"clientTime", now}},
                                    [start = _start, onRefused = std::move(onRefused)](GatewayCall&, const Value& r) {
                                        if (!start->_onStartBattle(r)) onRefused();
                                        if (start->proof) start->prove();
                                    });
}

bool BattleReport::Start::_onStartBattle(const Value& r) {
    if (const std::string answer = answerOf(r); answer != "ok") {
        const Value reason = r.isObject() ? r.object()->get("fail") : Value();
        Log::Error("the server refuses the battle: " + (reason.isNull() ? answer : reason.ToString()));
        if (battle.match) UserManager::user->battlePvpEvent->clearMatchUsers(); // the list is an old one
        return false;
    }
    if (const Value& given = r.object()->get("token"); given.isObject()) token = given.as<ObjectRef>();
    pay();
    return true;
}

void BattleReport::Start::pay() const {
    User& user = *UserManager::user;
    if (battle.campaign)
        user.doCostSetTransaction(battle.campaign->cost)->fail([] { Shell::onFatalError({kCouldNotPay}); });
    if (battle.match)
        user.doCostSetTransaction(battle.match->buildPVPCost(DataDefs::battles(), battle.payVPMult))->fail([] {
            Log::Error(kCouldNotPayPvp);
        });
}

// ---- end

void BattleReport::end(ZOLBattle::BattleSim& sim, const BattleResult& result, const OnAnswer& onAnswer) {
    const Battle& battle = _start->battle;
    const ZOLBattle::BattleState& state = sim.getCurState();
    const Deck deck = (battle.isAttacker ? state._atkDeck : state._opDeck)->_availCards;
    const ArrayRef cards = ASArray::make();
    for (const auto& card : deck) cards->push(card->id.encodeObj());

    const auto& store = UserManager::user->battleUserStore;
    const bool recordsBattles = store && store->chmon;
    const ObjectRef proof = ZOLBattle::BattleUtils::createVerifyObj(sim, &state, battle.isAttacker, recordsBattles);
    if (const ObjectRef stats = state.buildQuestStats(battle.isAttacker))
        proof->put("questStats", Json::encode(stats));
    else
        Log::Error("Unable to build quest stats");
    if (battle.campaign && battle.campaign->cityEvent && UserManager::user->cityContext)
        UserManager::user->cityContext->setDefendEventOutcome(result.numStars);

    const CallArgs report{{"missionID", battle.missionID},
                          {"won", result.won        ? "won"
                                  : result.timeover ? "loss-timeover"
                                                    : "loss"},
                          {"deck", cards},
                          {"eventMatchInfo", battle.match ? battle.match->encode(true) : ASObject::make()},
                          {"verify", proof}};
    const auto ended = whileAlive(this, [this, &sim, result, deck, onAnswer](GatewayCall&, const Value& r) {
        _onEndBattleServer(r, sim, result, deck, onAnswer);
    });
    const auto failed = whileAlive(this, [onAnswer](GatewayCall&, const Value&) { onAnswer(nullptr); });
    _start->proof = proof;
    _start->prove();
    Gateway::instance()->callAsUser("battle/endCABattle", report, ended, failed);
}

void BattleReport::_onEndBattleServer(const Value& r, ZOLBattle::BattleSim& sim, const BattleResult& result,
                                      const Deck& deck, const OnAnswer& onAnswer) const {
    const Battle& battle = _start->battle;
    const std::string answer = answerOf(r);
    if (r.isObject()) UserManager::user->battlePvpEvent->updateCurEvents(*r.object());
    if (answer != "ok") {
        Log::Error("_onEndBattleServer: " + answer);
        return onAnswer(nullptr);
    }
    const ZOLBattle::BattleState& state = sim.getCurState();
    const BattleGains gains = takeGains(*r.object(), result, deck);
    if (battle.match || state._curCampaign)
        BattleAnalytics::send(state, result, gains, battle.isAttacker, battle.match.get(), battle.payVPMult);
    onAnswer(r.object());
}

namespace {

void takeRecords(const ASObject& reply, User& user) {
    const auto ifSent = [&](const char* key, const auto& take) {
        if (const Value& value = reply.get(key); value.isObject()) take(*value.object());
    };
    ifSent("rband", [&](const ASObject& o) { user.rbandStore.setFromObject(&o); });
    ifSent("mission", [&](const ASObject& missions) {
        for (const auto& [id, record] : missions)
            if (record.isObject())
                user.battleMissionData.put(std::string(id),
                                           std::make_shared<BattleMissionData>(std::string(id), *record.object()));
    });
    ifSent("eventMatchInfo", [&](const ASObject& o) { user.battlePvpEvent->updateMatchEventInfo(o); });
    ifSent("pvpWLRes", [&](const ASObject& o) {
        if (user.battleUserStore) user.battleUserStore->updateFromServer(o);
    });
}

} // namespace

// Counts the battle as the server does, and takes over what that sends along.
BattleGains BattleReport::takeGains(const ASObject& reply, const BattleResult& result, const Deck& deck) const {
    User& user = *UserManager::user;
    const auto& defs = DataDefs::battles();
    const auto& [campaign, missionID, match, payVPMult, isAttacker] = _start->battle;
    if (!missionID.isNull())
        countBattle(missionID.str(), result.won, static_cast<std::uint8_t>(result.rawStarsVal),
                    ServerClock::getOffsetNowSecs(), user.battleMissionData, defs);
    user.lastBattleData =
        ASObject::make({{"id", missionID}, {"won", result.won ? 1 : 0}, {"stars", result.rawStarsVal}});

    const auto period = [&](const char* isThere, const char* key) {
        std::shared_ptr<PVPEventInfo> info;
        if (!reply.hasOwnProperty(isThere)) return info;
        info = std::make_shared<PVPEventInfo>();
        info->setFromObject(reply.get(key).object());
        return info;
    };
    BattleGains gains;
    gains.event = period("curEvent", "curEvent");
    gains.milestone = period("curMilestone", "curActiveMilestone");
    const auto victoryPoints = [&]() -> std::int64_t {
        const auto* stat = gains.event && user.battleUserStore
                               ? user.battleUserStore->getEventStat(gains.event->id, false, gains.event.get())
                               : nullptr;
        return stat ? stat->VP : 0;
    };
    gains.vpAtStart = victoryPoints();
    for (const char* key : {"reward", "msreward"}) {
        const ASObject* sent = reply.get(key).isObject() ? reply.get(key).object() : nullptr;
        if (!sent) continue;
        const RewardSummary reward(sent);
        gains.cardXP += reward.allRewards().cardXP;
        RewardContext context;
        if (!campaign || campaign->presetDeck.empty()) context.cards = deck; // preset cards aren't the player's
        context.caPVPEvent = gains.event;
        context.caPVPMilestone = gains.milestone;
        if (const Value& own = reply.get(std::string(key) + "Res"); own.isObject())
            context.serverRes = own.as<ObjectRef>();
        UserManager::instance()->applyRewardSummary(reward, &context);
    }
    gains.vpAtEnd = gains.event ? std::max(gains.vpAtStart, victoryPoints()) : gains.vpAtStart;
    takeRecords(reply, user);
    return gains;
}

} // namespace ZOL
