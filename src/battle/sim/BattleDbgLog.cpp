#include "battle/sim/BattleDbgLog.h"

namespace ZOLBattle {

void BattleDbgLog::addEntry(std::int64_t battleFrame, std::string_view s) {
    if (_maxEntries == 0) return;
    if (!_logEntries.empty() && _logEntries.back()._s == s) return;
    if (_maxEntries > 0 && _logEntries.size() >= static_cast<std::size_t>(_maxEntries)) _logEntries.pop_front();
    _logEntries.push_back({_nextID++, battleFrame, std::string(s)});
}

void BattleDbgLog::reset() {
    _logEntries.clear();
    _nextID = 1;
}

} // namespace ZOLBattle
