#include "battle/matches/PvpPlayersContent.h"

#include "battle/matches/PrePvpCombatScreen.h"
#include "battle/matches/PvpHubScreen.h"
#include "core/Culture.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"
#include "player/BattleCards.h"
#include "player/BattleUserStore.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/PriceColor.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <utility>

namespace ZOL {

using movie::MovieClip;
using PvpEvents::events;

namespace {

constexpr std::int64_t kRetryTime = 3000; // ms

std::shared_ptr<PVPEventInfo> event() { return PvpEvents::current(PvpHubContent::TickerState::EVENT); }
BattleUserStore& store() { return *UserManager::user->battleUserStore; }

} // namespace

PvpPlayersContent::PvpPlayersContent(PvpHubScreen& hub)
    : PvpHubContent(hub, {"UI/Global_PVP.swf:TabPlayers", "pvp_players_tab", "players"}) {
    makeList<Match>("UI/Global_PVP.swf:TabPlayersItem",
                    [this](const Clip& row, const Match& match, int index) { _renderPlayerItem(row, match, index); });
    _refreshBtn = UIUtil::createButton(movie, "header/refresh_btn", LocaleManager::text("pvp_refreshbtn"),
                                       [this] { _onRefreshButton(); });
    _serverDataLoaded = !events().checkAllMatchesComplete() && !events().shouldTryRefreshCurEvents();
}

// ---- the list

bool PvpPlayersContent::fill() {
    _list->clear();
    const auto* matches = events().getMatches();
    if (matches)
        for (const Match& match : *matches) addRow(match);
    _updateHeader();
    return !_serverDataLoaded || (matches && !matches->empty());
}

void PvpPlayersContent::_updateHeader() {
    const auto current = event();
    const auto* matches = events().getMatches();
    UIUtil::setUIVisible(movie, "header", current != nullptr);
    if (!current) return;
    const auto total = matches ? std::int64_t(matches->size()) : 0;
    const auto standing =
        matches ? std::ranges::count_if(*matches, [](const Match& match) { return !match->_completed; }) : 0;
    UIUtil::setUIText(movie, "header/challengers_title_text", LocaleManager::text("pvp_player_text"));
    // Nothing while the list is still to come.
    UIUtil::setUIText(
        movie, "header/challengers_amount_text",
        total == 0 ? "" : LocaleManager::text("pvp_player_count", {{"val", std::int64_t(standing)}, {"total", total}}));
    UIUtil::setUIText(movie, "header/time_left/time_title_text", LocaleManager::text("pvp_refresh"));
    const CostSet cost = store().getPVPRefreshCost(current.get(), false);
    const std::int64_t price = cost.cur.hardC().val;
    UIUtil::setUIVisible(movie, "header/time_left", price > 0); // a free list needs no clock
    _refreshBtn->setTextAmount(price > 0 ? Culture::number(price) : LocaleManager::text("pvp_refresh_free"));
    colorPrice(*_refreshBtn, UserManager::user->canAffordCostSet(cost, false));
}

// The best ranked whom the player's deck can match, else the last who still stands; null: none.
PvpPlayersContent::Match PvpPlayersContent::nextRival() {
    const auto* matches = events().getMatches();
    if (!matches) return nullptr;
    const auto& cards = UserManager::cards();
    const float own = CardStatManager::getDeckRating(cards.getDeckCards(cards.getCurrentDeckID()));
    Match next;
    for (const Match& match : *matches) { // the best ranked come first
        if (match->_completed) continue;
        next = match;
        if (CardStatManager::getDeckRating(match->_opUserInfo._cardDeck) <= own) break;
    }
    return next;
}

void PvpPlayersContent::_renderPlayerItem(const Clip& row, const Match& match, int index) {
    const auto& rival = match->_opUserInfo;
    UIUtil::setUIText(row, "username_text", LocaleManager::fromPlayer(rival._name.view()));
    PvpEvents::showFace(row, rival._userID.view(), rival._name.view());
    UIUtil::setUIText(row, "rank_text",
                      rival._pvpRank > 0 ? LocaleManager::text("pvp_rank", {{"val", Culture::number(rival._pvpRank)}})
                                         : LocaleManager::text("pvp_unranked"));
    if (match->_completed) {
        row->gotoAndStop("complete");
        UIUtil::setUIText(row, "elimiated_text", LocaleManager::text("pvp_eliminated"));
        return;
    }
    showStripes(row, index);
    const auto& defs = DataDefs::battles();
    const auto reward = ZOLBattle::EventMatchInfoExt::buildRewardSet(*match, defs, *CommonDefs::instance(), 1);
    UIUtil::setUIText(row, "power_text",
                      Culture::number(std::int64_t(CardStatManager::getDeckRating(rival._cardDeck))));
    UIUtil::setUIText(row, "victorypoints_title_text", LocaleManager::text("pvp_opponent_reward"));
    UIUtil::setUIText(row, "victorypoints_text",
                      LocaleManager::text("pvp_vp_increase", {{"VP", reward ? reward->caVP : 0}}));
    auto attack = UIUtil::createButton(row, "attack_btn", LocaleManager::text("pvp_start_battle"),
                                       [this, match] { _onStartMatch(match); });
    const CostSet cost = match->buildPVPCost(defs, false);
    attack->setPrice(cost.cur.caPEnergy().val);
    colorPrice(*attack, UserManager::user->canAffordCostSet(cost, false));
    attack->setSelected(match == nextRival());
    UIUtil::keepButton(std::move(attack));
}

void PvpPlayersContent::showPrices() {
    _list->refreshAllItems();
    _updateHeader();
}

void PvpPlayersContent::onUpdate(float dt) {
    PvpHubContent::onUpdate(dt);
    const auto current = event();
    if (!current) return;
    const std::int64_t left = store().getSecsTillPVPRefresh(current.get());
    UIUtil::setUIText(movie, "header/time_left/time_left_text", UIUtil::formatHMS(left));
    const auto& rules = CommonDefs::instance()->currencyDef;
    const std::int64_t energy =
        UserManager::user->currency.getCurrencySet(rules, ServerClock::getOffsetNowFrame()).caPEnergy().val;
    if (std::exchange(_energy, energy) != energy) showPrices(); // it comes back while he looks
}

// ---- the server

void PvpPlayersContent::_tryLoadServerData() {
    if (_hub.getFirstChild<PrePvpCombatScreen>()) return; // a new list would lack the rival that he looks at
    const auto current = event();
    const bool isStale = current ? store().needsDailyRefresh(current.get()) : events().shouldTryRefreshCurEvents();
    if (_pendingServerCall || (_serverDataLoaded && !isStale) || Date::currentTimeMillis() < _nextRefreshTime) return;
    if (current) store().clearPendingDailyRefresh(current->id);
    _pendingServerCall = true;
    // Nobody attacks out of a list that is about to go.
    if ((current || !_serverDataLoaded) && !std::exchange(*_isWaiting, true))
        UIUtil::showBusyCircle([isWaiting = _isWaiting] { return !*isWaiting; }, {});
    const auto onReply = [this](GatewayCall&, const Value& reply) { _onBattlesRetrieved(reply); };
    const auto onFail = [this](GatewayCall&, const Value&) { _onBattlesRetrieveFailed(); };
    Gateway::instance()->callAsUser("battlepvp/getPVPEMapBattles",
                                    {{"autoMatchMake", true}, {"newList", std::exchange(_newMatchList, false)}},
                                    whileAlive(&_hub, onReply), whileAlive(&_hub, onFail));
}

void PvpPlayersContent::_askAgainLater() {
    _pendingServerCall = _serverDataLoaded = false;
    _nextRefreshTime = Date::currentTimeMillis() + kRetryTime;
}

void PvpPlayersContent::_onBattlesRetrieveFailed() {
    Log::Error("Failed to call 'battlepvp/getPVPEMapBattles'");
    *_isWaiting = false;
    _askAgainLater();
}

void PvpPlayersContent::_onBattlesRetrieved(const Value& reply) {
    const ASObject* answer = reply.isObject() ? reply.object() : nullptr;
    const std::string result = answer ? answer->get("ret").ToString() : "unknown";
    if (answer) events().updateCurEvents(*answer);
    if (answer && answer->get("battleUserStore").isObject())
        store().updateFromServer(*answer->get("battleUserStore").object());
    if (result == "matchmaking") return _askAgainLater();
    if (result == "ok" && answer->get("matches").isArray())
        events().updateMatchUsers(ZOLBattle::EventMatchInfo::decodeList(answer->get("matches").array()));
    _pendingServerCall = *_isWaiting = false;
    _serverDataLoaded = true;
    refresh();
}

void PvpPlayersContent::_onRefreshButton() {
    const auto current = event();
    if (_pendingServerCall || !current) return;
    const auto askForNewList = [this, current] {
        events().clearMatchUsers();
        store().consumePVPRefresh(current.get());
        _serverDataLoaded = false;
        _newMatchList = true;
        _nextRefreshTime = 0;
    };
    UserManager::user->doCostSetTransaction(store().getPVPRefreshCost(current.get(), false))
        ->done(whileAlive(&_hub, askForNewList));
}

// ---- the attack

void PvpPlayersContent::_onStartMatch(const Match& match) {
    const auto current = event();
    if (!current) return;
    if (current->isEnding()) {
        UIUtil::InfoPanelFormated(&_hub, "cant_start_battle", "event_ending_soon");
        return;
    }
    const CostSet cost = match->buildPVPCost(DataDefs::battles(), false);
    if (!UserManager::user->canAffordCostSet(cost, false))
        return MainHudTopWrapper::openEnergyPopup(_hub, MainHudTopWrapper::ResourceDisplayType::CAPENERGY,
                                                  cost.cur.caPEnergy().val);
    _hub.addChild(PrePvpCombatScreen::factory(match));
}

} // namespace ZOL
