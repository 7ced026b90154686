/*
 * Keeps one set of statistics for each event, plus one for all time, and works out from them when
 * the list of opponents is renewed and what an early renewal costs. getEventStat finds or creates
 * an entry, and _updatePVPRefresh builds on it to bring an entry into the present period. The
 * questions about the list go through the latter first, so even asking for a price can change the
 * store. Server data overwrites what was counted here.
 */
#include "player/BattleUserStore.h"

#include "core/Reflect.h"
#include "defs/BattleDefs.h"
#include "defs/DataDefs.h"
#include "defs/LeaderboardDefs.h"
#include "net/ServerClock.h"

#include <algorithm>

namespace ZOL {

// ---- events

namespace {

void startEvent(EventStats& stats, const PVPEventInfo* info) {
    stats.startEvent(info ? info->startTime : 0, info ? info->endTime : 0);
}

std::int64_t periodLength() { return DataDefs::data()->battleDefs->pvpFreeRefreshTimeMS; }

} // namespace

// The pointer leads into eventStats, so changes made through it are kept. A new entry is always
// given the event's times, whatever checkReset says; the global one gets 0 for both, as it belongs
// to no event.
EventStats* BattleUserStore::getEventStat(const Text& eventID, bool checkReset, const PVPEventInfo* eventInfo) {
    if (eventID.isNull()) return nullptr;
    const std::string key = kEventIDPrefix + eventID.str();
    if (EventStats* stats = eventStats.find(key)) {
        if (checkReset) startEvent(*stats, eventInfo);
        return stats;
    }
    if (!eventInfo && eventID != kGlobalStatID) return nullptr;
    EventStats stats;
    startEvent(stats, eventInfo);
    return &eventStats.put(key, stats);
}

void BattleUserStore::incrVP(std::int64_t vpIncr, const PVPEventInfo* eventInfo, const PVPEventInfo* milestoneInfo,
                             const ASObject* serverRes) {
    // The server's figures already include the gain, so adding it here as well would count it
    // twice.
    if (serverRes && serverRes->get("caVPRes").isObject()) {
        updateFromServer(*serverRes->get("caVPRes").object());
        return;
    }
    if (!eventInfo || eventInfo->id.isNull()) return;
    const std::int64_t now = ServerClock::getOffsetNowMS();
    const auto add = [&](const Text& id, const PVPEventInfo* info) {
        // The global entry comes without a period and is therefore not checked for a reset, which
        // would hand it the times 0 and 0.
        EventStats* stats = getEventStat(id, info != nullptr, info);
        if (stats) stats->addVP(vpIncr, now);
    };
    add(eventInfo->id, eventInfo);
    add(kGlobalStatID, nullptr);
    if (milestoneInfo) add(milestoneInfo->id, milestoneInfo);
}

float BattleUserStore::getNormalizedWLRatio(const Text& eventID) {
    const EventStats* stats = getEventStat(eventID, false, nullptr);
    // Maps −1 to 0, 0 to 0.5 and 1 to 1. An unknown event gives 0, the same as only losses.
    return stats ? std::clamp((stats->pvpWLRatio + 1) * 0.5f, 0.0f, 1.0f) : 0;
}

// ---- the list of opponents

EventStats& BattleUserStore::_updatePVPRefresh(const PVPEventInfo& info) {
    // A null ID is replaced because getEventStat answers it with null, and the result is
    // dereferenced at once. As info is passed along, a missing entry is created.
    EventStats& stats = *getEventStat(info.id.isNull() ? Text("") : info.id, true, &info);
    stats.startPeriod(ServerClock::getOffsetNowMS(), pvpRefreshOffsetMS, periodLength());
    return stats;
}

bool BattleUserStore::needsDailyRefresh(const PVPEventInfo* info) {
    return info && _updatePVPRefresh(*info)._pendingDailyRefresh;
}

void BattleUserStore::clearPendingDailyRefresh(const Text& eventID) {
    if (EventStats* stats = getEventStat(eventID, false, nullptr)) stats->_pendingDailyRefresh = false;
}

std::int64_t BattleUserStore::getSecsTillPVPRefresh(const PVPEventInfo* info) {
    if (!info) return 0;
    const std::int64_t started = _updatePVPRefresh(*info).pvpRefreshTime, length = periodLength();
    // Periods are counted on server time shifted by the offset. With a length of 60000, an offset
    // of 5000, period 4 and a time of 250000, the next one starts at 300000 and 45000 ms are left,
    // which gives 45. Parts of a second are dropped.
    const std::int64_t next = EventStats::periodOf(started, pvpRefreshOffsetMS, length) + 1;
    const std::int64_t left = next * length - (ServerClock::getOffsetNowMS() + pvpRefreshOffsetMS);
    return std::max<std::int64_t>(0, left) / 1000;
}

std::int64_t BattleUserStore::getSecsTillPVPEventRefresh(const PVPEventInfo* info) const {
    const auto defs = LeaderboardDefs::instance();
    // The closing time comes from the leaderboard that bears the event's ID; without one the
    // answer is 0.
    const auto* board = info ? defs->leaderboards.find(info->id.view()) : nullptr;
    if (!board) return 0;
    const std::int64_t now = ServerClock::getOffsetNowSecs();
    return std::max<std::int64_t>(0, StoreDefs::getCloseTime((*board)->time, now) - now);
}

CostSet BattleUserStore::getPVPRefreshCost(const PVPEventInfo* info, bool forceFree) {
    if (!info) return {};
    // The period is brought up to date even when the refresh is free, and before the price is
    // read, so that purchases of a past period don't raise it.
    const std::int64_t price = _updatePVPRefresh(*info).refreshPrice(DataDefs::data()->battleDefs->pvpRefreshHC);
    CurrencySet cost;
    cost.setCurrency(CurrencySet::CurrencyType::hardC, forceFree ? 0 : price);
    return CostSet::createFromCurrency(cost);
}

void BattleUserStore::consumePVPRefresh(const PVPEventInfo* info) {
    if (info) _updatePVPRefresh(*info).pvpRefreshCount++;
}

// ---- the stored form

void BattleUserStore::setFromJsonObj(const ASObject& o) {
    *this = {};
    // Comes after the reset, so whatever the object lacks is left at its default and events stored
    // before are gone.
    updateFromServer(o);
}

void BattleUserStore::updateFromServer(const ASObject& o) {
    battleVehicleXP = o.getLong("vehXP", battleVehicleXP);
    chmon = o.getInteger("chmon", chmon) != 0;
    chmonCnt = o.getInteger("chmonCnt", chmonCnt);
    pvpRefreshOffsetMS = o.getLong("pvpRefreshOffset", pvpRefreshOffsetMS);
    for (const auto& [key, value] : o) {
        if (!key.starts_with(kEventIDPrefix) || !value.isObject()) continue;
        // Starts from an empty entry and replaces the stored one whole, so nothing of the old
        // figures is carried over. The plain fields above keep their value when the key is
        // missing.
        EventStats stats;
        Json::reflectJson(*value.object(), stats);
        eventStats.put(std::string(key), stats);
    }
}

} // namespace ZOL
