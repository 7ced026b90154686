// The server's clock, by which all of the game goes. It outlives the game in progress.
#pragma once

#include "core/Date.h"

#include <cstdint>

namespace ZOL {

class ServerClock {
public:
    static void setServerTime(std::int64_t serverTime, std::int64_t latency); // ms
    static std::int64_t getOffsetTimeMS(std::int64_t ms) { return ms + _timeOffset; }
    static std::int64_t getOffsetTimeSec(std::int64_t secs) { return secs + _timeOffset / 1000; }
    static std::int64_t getOffsetNowMS() { return QuenCore::Date::currentTimeMillis() + _timeOffset; }
    static std::int64_t getOffsetNowSecs() { return getOffsetNowMS() / 1000; }
    static QuenCore::Date getOffsetNowDate();
    static std::int64_t getOffsetNowFrame() { return _curFrame; } // seconds; the same all frame long
    static std::int64_t getOffsetAppStartTimeMS() { return _appStartTimeMS + _timeOffset; }
    static void updateCurrentFrame() { _curFrame = getOffsetNowSecs(); } // first thing in a frame

private:
    inline static std::int64_t _timeOffset = 0, _curFrame = 0;
    inline static const std::int64_t _appStartTimeMS = QuenCore::Date::currentTimeMillis();
};

} // namespace ZOL
