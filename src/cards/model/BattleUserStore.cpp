/*
 * Keeps a player's figures for each event in one map, under a prefix and the event's id.
 * getEventStat() finds or creates an entry, incrVP() adds points to it, and updateFromServer()
 * replaces it with the server's record. A start time other than the stored one means a new run and
 * empties the entry.
 */
#include "cards/model/BattleUserStore.h"

#include "core/Reflect.h"
#include "net/Gateway.h"

namespace ZOL {

using EventStats = BattleUserStore::EventStats;

// _pendingDailyRefresh is not listed, so a record read from the server begins with it false.
DESCRIBE(BattleUserStore::EventStats, FIELD(eventStartTime, Key("stime")), FIELD(eventEndTime, Key("etime")), FIELD(VP),
         FIELD(VPTime), FIELD(lastVPReward), FIELD(pvpWLTime), FIELD(pvpWLRatio, Key("pvpWL")),
         FIELD(pvpTotalWins, Key("pvpW")), FIELD(pvpTotalLoss, Key("pvpL")), FIELD(pvpWinStreak, Key("pvpWS")),
         FIELD(pvpRefreshCount, Key("pvpRefreshCnt")), FIELD(pvpRefreshTime));

// ---- events

void PVPEventInfo::setFromObject(const ASObject* o) {
    if (!o) return;
    id = o->get("id").isText() ? Text(o->get("id").text()) : Text();
    startTime = o->getLong("startTime", 0);
    endTime = o->getLong("endTime", 0);
}

// The end itself no longer belongs to the event, and an info never filled in, with endTime 0, has
// ended.
bool PVPEventInfo::hasEnded() const { return endTime <= Gateway::getOffsetNowMS(); }

void EventStats::checkReset(const PVPEventInfo* info) {
    // No info counts as start 0, so it empties stats that belong to a dated event.
    const std::int64_t start = info ? info->startTime : 0;
    if (start == eventStartTime) return;
    *this = {.eventStartTime = start, .eventEndTime = info ? info->endTime : 0};
}

EventStats* BattleUserStore::getEventStat(const Text& eventID, bool checkReset, const PVPEventInfo* eventInfo) {
    if (eventID.isNull()) return nullptr;
    const std::string key = kEventIDPrefix + eventID.str();
    if (EventStats* stats = eventStats.find(key)) {
        if (checkReset) stats->checkReset(eventInfo);
        return stats;
    }
    // An unknown event is created just when its times are given; the all-time entry needs none.
    if (!eventInfo && eventID != kGlobalStatID) return nullptr;
    EventStats stats;
    stats.checkReset(eventInfo);
    return &eventStats.put(key, stats);
}

void BattleUserStore::incrVP(std::int64_t vpIncr, const PVPEventInfo* eventInfo, const PVPEventInfo* milestoneInfo,
                             const ASObject* serverRes) {
    // These figures replace the stored ones, and adding `vpIncr` as well would count it twice.
    if (serverRes && serverRes->get("caVPRes").isObject()) {
        updateFromServer(*serverRes->get("caVPRes").object());
        return;
    }
    if (!eventInfo || eventInfo->id.isNull()) return;
    const std::int64_t now = Gateway::getOffsetNowMS();
    const auto add = [&](const Text& id, const PVPEventInfo* info) {
        // The all-time entry comes without info and is therefore not checked for a reset. Each
        // entry gets the full amount: 10 points add 10 to all three.
        EventStats* stats = getEventStat(id, info != nullptr, info);
        if (!stats) return;
        stats->VP += vpIncr;
        stats->VPTime = now;
    };
    add(eventInfo->id, eventInfo);
    add(kGlobalStatID, nullptr);
    if (milestoneInfo) add(milestoneInfo->id, milestoneInfo);
}

// ---- the stored form

void BattleUserStore::setFromJsonObj(const ASObject& o) {
    *this = {};
    updateFromServer(o);
}

void BattleUserStore::updateFromServer(const ASObject& o) {
    // A missing key keeps the present value.
    battleVehicleXP = o.getLong("vehXP", battleVehicleXP);
    chmon = o.getInteger("chmon", chmon) != 0;
    chmonCnt = o.getInteger("chmonCnt", chmonCnt);
    pvpRefreshOffsetMS = o.getLong("pvpRefreshOffset", pvpRefreshOffsetMS);
    for (const auto& [key, value] : o) {
        if (!key.starts_with(kEventIDPrefix) || !value.isObject()) continue;
        // Starts from nothing, so here a missing key means 0, not the old figure.
        EventStats stats;
        Json::reflectJson(*value.object(), stats);
        eventStats.put(std::string(key), stats);
    }
}

} // namespace ZOL
