// How a player does in an event against other players. Client and server count by the same rules, in ms of the server's
// clock.
#pragma once

#include "core/ASObject.h"
#include "core/Reflected.h"

#include <span>

namespace ZOL {

using namespace QuenCore;

struct EventStats {
    ObjectRef toObject() const;

    // An event that runs again begins from nothing.
    void startEvent(std::int64_t start, std::int64_t end);
    void addVP(std::int64_t points, std::int64_t now);
    void countBattle(bool won, std::int64_t now);

    // ---- the list of opponents: a new one comes with each period, more can be bought, and the next period begins with
    // the first price again
    static std::int64_t periodOf(std::int64_t time, std::int64_t offset, std::int64_t length);
    bool startPeriod(std::int64_t now, std::int64_t offset, std::int64_t length); // whether a new one has begun
    std::int64_t refreshPrice(std::span<const std::int64_t> prices) const;        // in hard currency

    void resetVP() { VP = VPTime = lastVPReward = 0; }
    void resetWLStats() {
        pvpWLTime = pvpTotalWins = pvpTotalLoss = pvpWinStreak = 0;
        pvpWLRatio = 0;
    }
    void resetRefresh() {
        pvpRefreshTime = pvpRefreshCount = 0;
        _pendingDailyRefresh = false;
    }

    std::int64_t eventStartTime = 0, eventEndTime = 0; // of the event that this is about
    std::int64_t VP = 0, VPTime = 0, lastVPReward = 0; // victory points
    std::int64_t pvpWLTime = 0;
    float pvpWLRatio = 0; // −1: only lost, 1: only won
    std::int32_t pvpTotalWins = 0, pvpTotalLoss = 0, pvpWinStreak = 0;
    std::int32_t pvpRefreshCount = 0; // bought in this period
    std::int64_t pvpRefreshTime = 0;
    bool _pendingDailyRefresh = false; // a new period has begun, and the list is still the old one

    REFLECTED(EventStats);
};

} // namespace ZOL
