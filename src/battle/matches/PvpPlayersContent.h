// The rivals that the event offers, the strongest first. A new list comes every few hours; the player can buy one.
#pragma once

#include "battle/matches/PvpHubContent.h"

namespace ZOL {

class PvpPlayersContent : public PvpHubContent {
public:
    explicit PvpPlayersContent(PvpHubScreen& hub);
    ~PvpPlayersContent() override { *_isWaiting = false; }

    void onUpdate(float dt) override;
    void showPrices();         // after what the player has spent or bought, or another deck
    void _tryLoadServerData(); // every frame, whichever tab is open: also asks for the next event

private:
    using Match = std::shared_ptr<ZOLBattle::EventMatchInfo>;

    bool fill() override;
    static Match nextRival();
    void _renderPlayerItem(const Clip& row, const Match& match, int index);
    void _updateHeader();
    void _onBattlesRetrieved(const Value& reply);
    void _onBattlesRetrieveFailed();
    void _askAgainLater();
    void _onRefreshButton();
    void _onStartMatch(const Match& match);

    std::unique_ptr<Button> _refreshBtn;
    std::int64_t _energy = -1; // that the prices were shown for
    bool _serverDataLoaded = false, _pendingServerCall = false;
    bool _newMatchList = false;                                       // the next request asks for one
    std::int64_t _nextRefreshTime = 0;                                // ms: no request before
    std::shared_ptr<bool> _isWaiting = std::make_shared<bool>(false); // a sign of it covers the screen
};

} // namespace ZOL
