#include "net/ServerClock.h"

#include "core/Log.h"

namespace ZOL {

using namespace QuenCore;

Date ServerClock::getOffsetNowDate() {
    Date date;
    date.setTime(getOffsetNowMS());
    return date;
}

void ServerClock::setServerTime(std::int64_t serverTime, std::int64_t latency) {
    const std::int64_t now = Date::currentTimeMillis();
    if (serverTime <= 0)
        Log::Error("adjServerTime is not valid, no time adjustment will occur");
    else
        _timeOffset = serverTime - now;
    Log::Info("Current time is: " + std::to_string(now) + ", Server time is: " + std::to_string(serverTime) +
              " (Latency: " + std::to_string(latency) + "), Offset used is: " + std::to_string(_timeOffset));
}

} // namespace ZOL
