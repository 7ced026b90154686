// What the server keeps of a player's card battles besides cards and missions: the battle vehicle, and how he does in
// the events against other players.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "player/BattlePVPEvent.h"
#include "rules/EventStats.h"

#include <optional>
#include <string>

namespace ZOL {

using namespace QuenCore;

class BattleUserStore {
public:
    static constexpr const char* kGlobalStatID = "global";
    static constexpr const char* kEventIDPrefix = "ei_";

    void setFromJsonObj(const ASObject& o);   // all of it
    void updateFromServer(const ASObject& o); // what it holds

    // Null for an event that neither the store nor `eventInfo` knows. `checkReset`: of stored ones too.
    EventStats* getEventStat(const Text& eventID, bool checkReset, const PVPEventInfo* eventInfo);
    // From 0, only lost, to 1, only won.
    float getNormalizedWLRatio(const Text& eventID);

    // ---- the list of opponents. The player gets a new one with each period, and may buy more: the price rises with
    // each, and starts anew with the next period. None of these does anything without an event.
    bool needsDailyRefresh(const PVPEventInfo* info); // a new period has begun, and the list is still the old one
    void clearPendingDailyRefresh(const Text& eventID);
    std::int64_t getSecsTillPVPRefresh(const PVPEventInfo* info);
    std::int64_t getSecsTillPVPEventRefresh(const PVPEventInfo* info) const; // until the event's next time
    CostSet getPVPRefreshCost(const PVPEventInfo* info, bool forceFree);
    void consumePVPRefresh(const PVPEventInfo* info);

    // Victory points for an event, for all time, and for the milestones. The server's own figures win.
    void incrVP(std::int64_t vpIncr, const PVPEventInfo* eventInfo, const PVPEventInfo* milestoneInfo,
                const ASObject* serverRes);

    std::int64_t battleVehicleXP = 0;
    bool chmon = false; // the server wants the battles recorded
    std::int32_t chmonCnt = 0;
    std::int64_t pvpRefreshOffsetMS = 0;
    ASMap<std::string, EventStats> eventStats; // with their prefix

private:
    EventStats& _updatePVPRefresh(const PVPEventInfo& info);
};

} // namespace ZOL
