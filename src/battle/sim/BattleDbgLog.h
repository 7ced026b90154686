// A bounded log of frame-stamped lines of one battle, switched off in play.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

namespace ZOLBattle {

class BattleDbgLog {
public:
    struct LogEntry {
        std::int32_t _id = 0;
        std::int64_t _frame = 0;
        std::string _s;
    };

    // 0 switches it off, below 0 it has no bound.
    explicit BattleDbgLog(std::int32_t maxEntries) : _maxEntries(maxEntries) {}

    // A line that repeats the newest one is left out.
    void addEntry(std::int64_t battleFrame, std::string_view s);
    void reset();

    std::deque<LogEntry> _logEntries; // oldest first
    std::int32_t _maxEntries;
    std::int32_t _nextID = 1;
};

} // namespace ZOLBattle
