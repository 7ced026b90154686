#include "battle/matches/PvpHubScreen.h"

#include "battle/matches/PvpPlayersContent.h"
#include "battle/matches/PvpPrizeTabs.h"
#include "battle/matches/PvpRulesScreen.h"
#include "core/Culture.h"
#include "hub/NotificationManager.h"
#include "platform/movie/TextField.h"
#include "player/BattleCards.h"
#include "player/BattleUserStore.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"
#include "ui/Formats.h"
#include "ui/LocaleManager.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(PvpHubScreen);

using movie::MovieClip;

namespace {

constexpr int kTopEntries = 100;

} // namespace

ScreenPtr PvpHubScreen::combatFactory() {
    return UIUtil::createScreen<PvpHubScreen>("UI/Global_PVP.swf:Global_PVP", true);
}

void PvpHubScreen::onMovieLoaded() {
    constexpr const char* kMovies[] = {
        "UI/Global_PVP.swf",       "UI/Components_CA_CardImages_shared.swf", "UI/ComponentsCards_shared.swf",
        "UI/ComponentsGlobal.swf", "UI/ComponentsCombat_shared.swf",         "UI/Components_Global_Store.swf"};
    keepMovies(kMovies);
    UIUtil::setUIText(_movie, "unavailable_block/txt", LocaleManager::text("pvp_unavailable"));
    _infoButton = UIUtil::createButton(_movie, "event_ticker/info_btn", [this] { _onInfoButton(); });
    auto players = std::make_unique<PvpPlayersContent>(*this);
    _players = players.get();
    _stateContents[PLAYERS] = std::move(players);
    _stateContents[LEADERBOARDS] = std::make_unique<PvpLeaderboardContent>(*this);
    _stateContents[PRIZES] = std::make_unique<PvpEventContent>(*this);
    _stateContents[MILESTONES] = std::make_unique<PvpMilestoneContent>(*this);
    for (int i = 0; i < Count; i++) {
        const PvpHubContent& content = *_stateContents[std::size_t(i)];
        const MovieClipPtr tab = find("tabs/btn" + std::to_string(i));
        _tabButtons[std::size_t(i)] = UIUtil::createButton(tab, "", LocaleManager::text(content.look.titleLocId),
                                                           [this, i] { setCurrentState(State(i)); });
        if (const auto icon = tab->find<MovieClip>("content/icon")) icon->gotoAndStop(content.look.iconName);
    }
    followEvent();
    _stateContents[PLAYERS]->show();
    _tabButtons[PLAYERS]->setSelected(true);
    UserManager::instance()->setCookie("capvp");
    remindOfEvents();
}

// Once in a run of the game.
void PvpHubScreen::remindOfEvents() {
    static bool scheduledNotificationsForSession = false;
    if (std::exchange(scheduledNotificationsForSession, true)) return;
    using Reminder = NotificationManager;
    for (const int id : {Reminder::CA_PVP_EVENT_EXPIRING, Reminder::CA_PVP_EVENT_STARTED,
                         Reminder::CA_PVP_SEASON_EXPIRING, Reminder::CA_PVP_SEASON_RESET})
        Reminder::instance()->scheduleLocalNotification(id, true);
}

void PvpHubScreen::onNavFocusAdded() {
    MainHudTopWrapper::show(*this, HubLoop::CombatArmy, {.pvpEnergy = true});
    showPlayer(); // he may have changed his deck
    _players->showPrices();
}

void PvpHubScreen::onDestroy() { forgetEvent(); }

void PvpHubScreen::_onInfoButton() { addChild(PvpRulesScreen::factoryCombat()); }

// ---- tabs

void PvpHubScreen::setCurrentState(State newState) {
    if (newState == _currentState) return;
    _stateContents[_currentState]->hide();
    _currentState = newState;
    _stateContents[newState]->show();
    for (int i = 0; i < Count; i++) _tabButtons[std::size_t(i)]->setSelected(i == newState);
}

void PvpHubScreen::showHeader(bool visible) { UIUtil::setUIVisible(_movie, "section_header", visible); }
void PvpHubScreen::setUnavailableEnabled(bool enabled) { UIUtil::setUIVisible(_movie, "unavailable_block", enabled); }

void PvpHubScreen::setTickerState(TickerState period) {
    _tickerState = period;
    UIUtil::setUIText(_movie, "event_ticker/event_title",
                      LocaleManager::text(period == TickerState::EVENT ? "pvp_event_title" : "pvp_season_title"));
    _updateEventTicker();
}

void PvpHubScreen::_updateEventTicker() {
    const auto period = PvpEvents::current(_tickerState);
    const std::int64_t left = UserManager::user->battleUserStore->getSecsTillPVPEventRefresh(period.get());
    UIUtil::setUIText(_movie, "event_ticker/event_text", LocaleManager::text(period ? "pvp_event_end" : "pvp_rank_na"));
    UIUtil::setUIText(_movie, "event_ticker/event_timer_text",
                      period ? UIUtil::formatDHMS(double(left)) : LocaleManager::text("pvp_na"));
}

// ---- the event

void PvpHubScreen::onUpdate(float dt) {
    const auto event = PvpEvents::current(TickerState::EVENT);
    if ((event ? event->buildFullID() : "") != _eventRun) {
        forgetEvent();
        followEvent();
        for (const auto& content : _stateContents) content->refresh();
    }
    _players->_tryLoadServerData();
    _updateEventTicker();
    _stateContents[_currentState]->onUpdate(dt);
}

void PvpHubScreen::followEvent() {
    const auto event = PvpEvents::current(TickerState::EVENT);
    _eventID = event ? event->id.str() : "";
    _eventRun = event ? event->buildFullID() : "";
    LeaderboardManager& boards = *LeaderboardManager::instance();
    if (auto* board = boards.getLeaderboardData(_eventID)) {
        if (board->selfUpdated < event->startTime) board->userEntry = nullptr; // of the last time that it ran
        board->onLeaderboardUpdated.add(this, &PvpHubScreen::_onLeaderboardUpdated);
        boards.getLeaderboardTopEntries(_eventID, kTopEntries);
    }
    showPlayer();
}

void PvpHubScreen::forgetEvent() {
    LeaderboardManager* boards = LeaderboardManager::instance();
    if (auto* board = boards ? boards->getLeaderboardData(_eventID) : nullptr)
        board->onLeaderboardUpdated.remove(this, &PvpHubScreen::_onLeaderboardUpdated);
}

void PvpHubScreen::_onLeaderboardUpdated(const LeaderboardManager::LeaderboardData&) {
    showPlayer();
    _stateContents[LEADERBOARDS]->refresh();
}

// ---- the player

void PvpHubScreen::showPlayer() {
    const MovieClipPtr header = find("section_header");
    if (!header) return;
    const auto* board = LeaderboardManager::instance()->getLeaderboardData(_eventID);
    const std::int64_t points = board && board->userEntry ? board->userEntry->getLong("score", 0) : 0;
    const auto deck = UserManager::user->battleCards->getDeckCards(UserManager::user->battleCards->getCurrentDeckID());
    UIUtil::setUIText(header, "username_text", UserManager::user->name);
    UIUtil::setUIText(header, "power_text", Culture::number(std::int64_t(CardStatManager::getDeckRating(deck))));
    UIUtil::setUIText(header, "victorypoints_text",
                      _eventID.empty() ? LocaleManager::text("pvp_na") : Culture::number(points));
    setRankText();
}

void PvpHubScreen::setRankText() { UIUtil::setUIText(_movie, "section_header/rank_text", rankText()); }

std::string PvpHubScreen::rankText() const {
    if (_eventID.empty()) return LocaleManager::text("pvp_rank_na");
    const auto withValue = [](const char* key, const Value& value) {
        return LocaleManager::text(key, {{"val", value}});
    };
    const LeaderboardManager& boards = *LeaderboardManager::instance();
    const int place = boards.getLeaderboardPlace(UserManager::user->userID(), _eventID);
    if (place > 0) return withValue("pvp_rank", place);
    if (const auto* board = boards.getLeaderboardData(_eventID); board && !board->topResults)
        return LocaleManager::text("pvp_polling_rank");
    const float range = boards.getLeaderboardRange(_eventID);
    if (range < 0) return LocaleManager::text("pvp_unranked");
    return withValue("pvp_range", Culture::number(double(std::clamp(range * 100, 0.01f, 100.0f)), 2));
}

} // namespace ZOL
