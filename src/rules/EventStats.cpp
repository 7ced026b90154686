#include "rules/EventStats.h"

#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(EventStats, FIELD(eventStartTime, Key("stime")), FIELD(eventEndTime, Key("etime")), FIELD(VP), FIELD(VPTime),
         FIELD(lastVPReward), FIELD(pvpWLTime), FIELD(pvpWLRatio, Key("pvpWL")), FIELD(pvpTotalWins, Key("pvpW")),
         FIELD(pvpTotalLoss, Key("pvpL")), FIELD(pvpWinStreak, Key("pvpWS")),
         FIELD(pvpRefreshCount, Key("pvpRefreshCnt")), FIELD(pvpRefreshTime));

ObjectRef EventStats::toObject() const {
    return ASObject::make({{"stime", eventStartTime},
                           {"etime", eventEndTime},
                           {"VP", VP},
                           {"VPTime", VPTime},
                           {"lastVPReward", lastVPReward},
                           {"pvpWLTime", pvpWLTime},
                           {"pvpWL", pvpWLRatio},
                           {"pvpW", pvpTotalWins},
                           {"pvpL", pvpTotalLoss},
                           {"pvpWS", pvpWinStreak},
                           {"pvpRefreshCnt", pvpRefreshCount},
                           {"pvpRefreshTime", pvpRefreshTime}});
}

void EventStats::startEvent(std::int64_t start, std::int64_t end) {
    if (start != eventStartTime) *this = {.eventStartTime = start, .eventEndTime = end};
}

void EventStats::addVP(std::int64_t points, std::int64_t now) {
    VP += points;
    VPTime = now;
}

void EventStats::countBattle(bool won, std::int64_t now) {
    (won ? pvpTotalWins : pvpTotalLoss)++;
    pvpWinStreak = won ? pvpWinStreak + 1 : 0;
    pvpWLRatio = static_cast<float>(pvpTotalWins - pvpTotalLoss) / static_cast<float>(pvpTotalWins + pvpTotalLoss);
    pvpWLTime = now;
}

std::int64_t EventStats::periodOf(std::int64_t time, std::int64_t offset, std::int64_t length) {
    return (time + offset) / std::max<std::int64_t>(1, length);
}

bool EventStats::startPeriod(std::int64_t now, std::int64_t offset, std::int64_t length) {
    if (periodOf(now, offset, length) == periodOf(pvpRefreshTime, offset, length)) return false;
    pvpRefreshCount = 0;
    pvpRefreshTime = now;
    return _pendingDailyRefresh = true;
}

std::int64_t EventStats::refreshPrice(std::span<const std::int64_t> prices) const {
    if (prices.empty()) return 0;
    return prices[std::min(static_cast<std::size_t>(std::max(0, pvpRefreshCount)), prices.size() - 1)];
}

} // namespace ZOL
