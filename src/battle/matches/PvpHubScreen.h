// The events against other players: whom to attack, who leads, what there is to win. An event may end while the player
// looks at it; then the next one is shown.
#pragma once

#include "battle/matches/PvpHubContent.h"
#include "player/LeaderboardManager.h"
#include "ui/BaseScreen.h"
#include "ui/RewardToolTip.h"

#include <array>

namespace ZOL {

class PvpPlayersContent;

class PvpHubScreen : public BaseScreen {
    SCREEN(PvpHubScreen);

public:
    enum State { PLAYERS = 0, LEADERBOARDS = 1, PRIZES = 2, MILESTONES = 3, Count = 4 };
    using TickerState = PvpHubContent::TickerState;

    static ScreenPtr combatFactory();

    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { destroyScreen(); }
    void onDestroy() override;

    void setCurrentState(State newState);

    // ---- for the tabs
    void showHeader(bool visible);
    void setUnavailableEnabled(bool enabled);
    void setTickerState(TickerState period);
    RewardCard::ToolTip rewardToolTip() { return _rewardToolTip.onTap(); }

private:
    void followEvent();
    void forgetEvent();
    void _onLeaderboardUpdated(const LeaderboardManager::LeaderboardData&);
    void showPlayer();
    void setRankText();
    std::string rankText() const;
    void _onInfoButton();
    void _updateEventTicker();
    static void remindOfEvents();

    std::array<std::unique_ptr<PvpHubContent>, Count> _stateContents;
    PvpPlayersContent* _players = nullptr; // the first of them
    std::array<std::unique_ptr<Button>, Count> _tabButtons;
    std::unique_ptr<Button> _infoButton;
    RewardToolTip _rewardToolTip{*this};
    State _currentState = PLAYERS;
    TickerState _tickerState = TickerState::EVENT;
    std::string _eventID, _eventRun; // what is followed: the event, and its one time; empty for none
};

} // namespace ZOL
