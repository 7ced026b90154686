// What the server hears of a battle: its start, for which it gives a token, and its end, which the token proves.
#include "battle/client/BattleAnalytics.h"
#include "battle/client/BattleScreen.h"
#include "battle/client/PostCombatModalScreenCA.h"
#include "battle/sim/BattleUtils.h"
#include "battle/sim/CardDeck.h"
#include "city/state/CityContext.h"
#include "client/Shell.h"
#include "core/Digest.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/CardDef.h"
#include "defs/RewardContext.h"
#include "net/ServerClock.h"
#include "player/BattlePVPEvent.h"
#include "player/BattleUserStore.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "rules/BattleResult.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"

namespace ZOL {

using ZOLBattle::BattleResult;

// Reports a battle to the server in two calls and books the answer to the second. sendStart makes
// new token and verify objects and shares them with a Start record, which the start's reply fills.
// sendEnd gathers result, deck and quest stats and leaves the closing call with that record: it
// goes out at once if the start is answered, otherwise the start's reply releases it. So sendStart
// must have run before sendEnd. A good end reply goes through applyEndReply before the results
// screen sees it.
static constexpr const char* kCouldNotPay =
    "Battle Start could not apply the cost set for the battle, even though the server was successful";
static constexpr const char* kCouldNotPayPvp =
    "Battle Start could not apply the cost set for the pvp battle, even though the server was successful";

// Gives "unknown" for a reply that is no object and an empty string for an object whose ret is no
// text. Neither equals "ok", so a caller that got "ok" may use r.object() without a further check.
std::string BattleScreen::answerOf(const Value& reply) {
    if (!reply.isObject()) return "unknown";
    const Value& ret = reply.object()->get("ret");
    return ret.isText() ? std::string(ret.text()) : std::string();
}

// ---- start

// The answer may come when the battle is over, and even when the player has left the screen.
struct BattleScreen::Start {
    std::shared_ptr<const ZOLCore::BattleCampaignDef> campaign;
    std::shared_ptr<const ZOLBattle::EventMatchInfo> match;
    bool payVPMult;
    // The very objects the screen holds, so what takeToken writes here is what sendEnd reads
    // through the screen's members.
    ObjectRef serverToken, verifyObject;
    // Set after a refusal as well: it tells that a reply came, not that it was a good one.
    bool isAnswered = false;
    std::function<void()> sendEnd; // as soon as it is answered: without the token it would prove nothing

    void takeToken(const Value& token) const;
    void pay() const;
};

// Copies the fields into the existing object instead of replacing it, since the screen shares that
// object. If no end has been told yet, the verify object is still empty and the update leaves it
// so.
void BattleScreen::Start::takeToken(const Value& token) const {
    if (token.isObject())
        for (const auto& [key, value] : *token.object()) serverToken->put(key, value);
    _updateVerifyObjServerToken(verifyObject, serverToken);
}

// Runs only after the server's "ok". A campaign cost that fails is fatal, a match cost that fails
// is just logged. The handlers capture nothing, so they don't depend on the screen.
void BattleScreen::Start::pay() const {
    User& user = *UserManager::user;
    if (campaign) user.doCostSetTransaction(campaign->cost)->fail([] { Shell::onFatalError({kCouldNotPay}); });
    if (match)
        user.doCostSetTransaction(match->buildPVPCost(*DataDefs::data()->battleDefs, payVPMult))->fail([] {
            Log::Error(kCouldNotPayPvp);
        });
}

void BattleScreen::sendStart(std::int64_t now) {
    _serverToken = ASObject::make();
    _endBattleVerifyObject = ASObject::make();
    const auto& match = _args.eventMatchInfo;
    // A new record for each battle: a late reply to an earlier start writes into that battle's own
    // objects and can't mix its token into this one.
    const auto start = _start = std::make_shared<Start>(
        Start{campaignDef(), match, _args.payVPMult, _serverToken, _endBattleVerifyObject, false, {}});
    // The reply handler holds the record but not the screen, so token and cost are dealt with even
    // when the screen is gone. Only this part needs the screen, hence the guard.
    auto refused = whileAlive(this, [this] { endRefused(); });
    Gateway::instance()->callAsUser("battle/startBattle",
                                    {{"campaignID", _args.campaignMissionID},
                                     {"eventMatchInfo", match ? match->encode(true) : ASObject::make()},
                                     {"payVPMult", _args.payVPMult},
                                     {"clientTime", now}},
                                    [start, refused](GatewayCall&, const Value& r) mutable {
                                        if (!_onStartBattle(*start, r)) refused();
                                        // Set before the waiting end is looked for, so that an end
                                        // told from now on sends itself. The exchange empties the
                                        // slot first, which keeps a stored end from going out
                                        // twice and releases what it captured.
                                        start->isAnswered = true;
                                        if (const auto sendEnd = std::exchange(start->sendEnd, {})) sendEnd();
                                    });
}

// Returns false if the battle was refused; then no token is taken and nothing is paid.
bool BattleScreen::_onStartBattle(const Start& start, const Value& r) {
    if (const std::string answer = answerOf(r); answer != "ok") {
        const Value reason = r.isObject() ? r.object()->get("fail") : Value();
        Log::Error("the server refuses the battle: " + (reason.isNull() ? answer : reason.ToString()));
        if (start.match) UserManager::user->battlePvpEvent->clearMatchUsers(); // the list is an old one
        return false;
    }
    start.takeToken(r.object()->get("token"));
    start.pay();
    return true;
}

// It would bring nothing.
void BattleScreen::endRefused() {
    // If the battle is already over there is nothing to stop, and the player isn't troubled with a
    // message.
    if (!_battle || !_battle->isRunning()) return;
    _battle->resetBattle();
    PopupScreen::showMessage(LocaleManager::text("battle_refused_hdr"), LocaleManager::text("battle_refused_body"),
                             whileAlive(this, [this](unsigned) { _backFromBattleButton(); }),
                             PopupScreen::kShowOKButton);
}

// An end that was told before the token came gets what the token proves.
void BattleScreen::_updateVerifyObjServerToken(const ObjectRef& verifyObj, const ObjectRef& serverToken) {
    // The id is mixed into both proofs below, so the token's fields must be in place before this
    // is called.
    const std::string tokenID = serverToken->get("id").as<std::string>();
    // Present only if the end was told first. The result is decoded and encoded again, this time
    // with the token's id and the hash of the recorded verifyData.
    if (const Value sent = verifyObj->get("battleRes"); sent.isObject()) {
        BattleResult result;
        result.decodeObj(sent.object());
        const std::string battle = Util::MD5Hash(verifyObj->get("verifyData").as<std::string>());
        verifyObj->put("battleRes", result.encodeObj(battle, tokenID));
        verifyObj->put("token", serverToken);
    }
    // An existing hash was made in sendEnd with the token at hand and is kept. Otherwise it is
    // made here by the same rule, text followed by id: stats {"a":1} and id t7 give the MD5 of
    // {"a":1}t7.
    if (const Value stats = verifyObj->get("questStats"); stats.isText() && !verifyObj->hasOwnProperty("questHash"))
        verifyObj->put("questHash", Util::MD5Hash(std::string(stats.text()) + tokenID));
}

// ---- end

void BattleScreen::sendEnd(ZOLBattle::BattleSim& sim, const BattleResult& result) {
    const bool isUserAttacker = _isAttacker();
    const ZOLBattle::BattleState& state = sim.getCurState();
    // A reference into the simulation's state; the reply handler below captures the cards by copy,
    // so it still has this deck when the answer comes.
    const auto& deck = (isUserAttacker ? state._atkDeck : state._opDeck)->_availCards;
    const ArrayRef cards = ASArray::make();
    for (const auto& card : deck) cards->push(card->id.encodeObj());

    // Without an id the token hasn't come, and the quest hash is left for
    // _updateVerifyObjServerToken.
    const bool hasToken = !_serverToken->get("id").isNull();
    const auto& store = UserManager::user->battleUserStore;
    const bool recordsBattles = store && store->chmon;
    ZOLBattle::BattleUtils::createVerifyObj(sim, &state, isUserAttacker, _serverToken, false, recordsBattles,
                                            _endBattleVerifyObject);
    if (const ObjectRef stats = state.buildQuestStats(isUserAttacker)) {
        // Encoded once, so that the text that is hashed is also the text that is sent.
        const std::string text = Json::encode(stats);
        if (hasToken)
            _endBattleVerifyObject->put("questHash", Util::MD5Hash(text + _serverToken->get("id").as<std::string>()));
        _endBattleVerifyObject->put("questStats", text);
        if (const auto mission = campaignDef(); mission && mission->cityEvent && UserManager::user->cityContext)
            UserManager::user->cityContext->setDefendEventOutcome(result.numStars);
    } else {
        Log::Error("Unable to build quest stats");
    }

    _pendingServerResult = true;
    const auto& match = _args.eventMatchInfo;
    // A win is tested first, so "loss-timeover" is told only for a battle that wasn't won. The
    // verify object is the one Start holds and takeToken completes.
    CallArgs report{{"missionID", _args.campaignMissionID},
                    {"won", result.won        ? "won"
                            : result.timeover ? "loss-timeover"
                                              : "loss"},
                    {"deck", cards},
                    {"eventMatchInfo", match ? match->encode(true) : ASObject::make()},
                    {"verify", _endBattleVerifyObject}};
    const auto ended =
        whileAlive(this, [this, result, deck](GatewayCall&, const Value& r) { _onEndBattleServer(r, result, deck); });
    // A failed call is closed like a refused one: the pending state ends and the results screen is
    // told that there is no reply.
    const auto failed = whileAlive(this, [this](GatewayCall&, const Value&) {
        forgetEnd();
        showAnswer(nullptr);
    });
    // Stored first even when it can go at once, so that both ways of sending take it out of the
    // same slot.
    _start->sendEnd = [=] { Gateway::instance()->callAsUser("battle/endCABattle", report, ended, failed); };
    if (_start->isAnswered) std::exchange(_start->sendEnd, {})();
}

// Puts a new object in place instead of emptying the old one, which the report and the Start
// record still refer to.
void BattleScreen::forgetEnd() {
    _endBattleVerifyObject = ASObject::make();
    _pendingServerResult = false;
}

// Null stands for a failed or refused end. If no results screen is open, the answer is dropped
// here.
void BattleScreen::showAnswer(const ASObject* reply) {
    if (auto* results = getFirstChild<PostCombatModalScreenCA>()) results->onEndBattleResult(reply);
}

void BattleScreen::_onEndBattleServer(const Value& r, const BattleResult& battleResult, const Deck& deck) {
    forgetEnd();
    const std::string answer = answerOf(r);
    // Done before the answer is checked, so even a refusal brings the events up to date.
    if (r.isObject()) UserManager::user->battlePvpEvent->updateCurEvents(*r.object());
    if (answer != "ok") {
        Log::Error("_onEndBattleServer: " + answer);
        return showAnswer(nullptr);
    }
    const ZOLBattle::BattleState& state = _battle->getBattleSim().getCurState();
    const BattleGains gains = applyEndReply(*r.object(), battleResult, deck);
    if (_args.eventMatchInfo || state._curCampaign)
        BattleAnalytics::send(state, battleResult, gains, _isAttacker(), _args.eventMatchInfo.get(), _args.payVPMult);
    showAnswer(r.object());
}

namespace {

void takeRecords(const ASObject& reply, User& user) {
    // A key that is missing or holds no object leaves the user's data as it is.
    const auto ifSent = [&](const char* key, const auto& take) {
        if (const Value& value = reply.get(key); value.isObject()) take(*value.object());
    };
    ifSent("rband", [&](const ASObject& o) { user.rbandStore.setFromObject(&o); });
    ifSent("mission", [&](const ASObject& missions) {
        // Each record replaces the stored one whole. As this runs after countBattle, the server's
        // count wins over the local one.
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
BattleGains BattleScreen::applyEndReply(const ASObject& reply, const BattleResult& result, const Deck& deck) {
    User& user = *UserManager::user;
    const auto& defs = *DataDefs::data()->battleDefs;
    const auto campaign = campaignDef();
    if (!_args.campaignMissionID.isNull())
        countBattle(_args.campaignMissionID.str(), result.won, static_cast<std::uint8_t>(result.rawStarsVal),
                    ServerClock::getOffsetNowSecs(), user.battleMissionData, defs);
    user.lastBattleData =
        ASObject::make({{"id", _args.campaignMissionID}, {"won", result.won ? 1 : 0}, {"stars", result.rawStarsVal}});

    // Gives null if the period isn't in the reply. The key that tells of it and the key that holds
    // it can differ, as they do for the milestone.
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
    // Looks the points up anew at each call, so the same lambda serves before and after the
    // rewards. Without an event or a stat it gives 0.
    const auto victoryPoints = [&]() -> std::int64_t {
        const auto* stat = gains.event && user.battleUserStore
                               ? user.battleUserStore->getEventStat(gains.event->id, false, gains.event.get())
                               : nullptr;
        return stat ? stat->VP : 0;
    };
    gains.vpAtStart = victoryPoints();
    // Both rewards add to one sum: 30 and 20 card XP give 50. The details of each are under its
    // key with "Res" added, such as "rewardRes".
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
    // Read before takeRecords brings in the server's event record. The maximum keeps the gain from
    // being negative: 120 then 150 gives 150, but 120 then 0 stays at 120.
    gains.vpAtEnd = gains.event ? std::max(gains.vpAtStart, victoryPoints()) : gains.vpAtStart;
    takeRecords(reply, user);
    return gains;
}

} // namespace ZOL
