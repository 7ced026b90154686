// How often a mission has been played today, and how many refreshes were bought: each gives a whole day's attempts
// more. A day begins so many seconds after midnight UTC. The first look on a new day starts the counts anew.
// No day comes twice: a clock that is ahead begins tomorrow, and that goes on when it has come.
#pragma once

#include <cstdint>

namespace ZOL {

struct DayCount {
    void startDay(std::int64_t now, std::int64_t dayStart) {
        constexpr std::int64_t kSecondsInDay = 86'400;
        const std::int64_t ahead = (dailyTime - dayStart) / kSecondsInDay - (now - dayStart) / kSecondsInDay;
        if (ahead == 0 || ahead == 1) return;
        dailyTime = now;
        dailyCount = dailyRefresh = 0;
    }
    std::int32_t left(std::int32_t allowed) const { return allowed * (dailyRefresh + 1) - dailyCount; }

    std::int64_t dailyTime = 0; // s, on the day that the next two are about
    std::int32_t dailyCount = 0, dailyRefresh = 0;
};

} // namespace ZOL
