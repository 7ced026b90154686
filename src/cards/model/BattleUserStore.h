// What the server keeps of a player's card battles besides cards and missions: the battle vehicle, and how he does in
// the events against other players.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Reflected.h"

#include <optional>
#include <string>

namespace ZOL {

using namespace QuenCore;

// An event, or a period of milestones. Server time in ms.
class PVPEventInfo {
public:
    void setFromObject(const ASObject* o); // null changes nothing
    bool hasEnded() const;
    std::string buildFullID() const { return id.str() + '_' + std::to_string(startTime); } // of this one time

    Text id;
    std::int64_t startTime = 0, endTime = 0;
};

class BattleUserStore {
public:
    static constexpr const char* kGlobalStatID = "global";
    static constexpr const char* kEventIDPrefix = "ei_";

    struct EventStats {
        // A new event of the same id begins from nothing.
        void checkReset(const PVPEventInfo* info);

        std::int64_t eventStartTime = 0, eventEndTime = 0; // of the event that this is about
        std::int64_t VP = 0, VPTime = 0, lastVPReward = 0; // victory points
        std::int64_t pvpWLTime = 0;
        float pvpWLRatio = 0; // −1: only lost, 1: only won
        std::int32_t pvpTotalWins = 0, pvpTotalLoss = 0, pvpWinStreak = 0;
        std::int32_t pvpRefreshCount = 0; // of the list of opponents, in this period
        std::int64_t pvpRefreshTime = 0;
        bool _pendingDailyRefresh = false; // a new period has begun, and the list is still the old one

        REFLECTED(EventStats);
    };

    void setFromJsonObj(const ASObject& o);   // all of it
    void updateFromServer(const ASObject& o); // what it holds

    // Null for an event that neither the store nor `eventInfo` knows. `checkReset`: of stored ones too.
    EventStats* getEventStat(const Text& eventID, bool checkReset, const PVPEventInfo* eventInfo);
    // Victory points for an event, for all time, and for the milestones. The server's own figures win.
    void incrVP(std::int64_t vpIncr, const PVPEventInfo* eventInfo, const PVPEventInfo* milestoneInfo,
                const ASObject* serverRes);

    std::int64_t battleVehicleXP = 0;
    bool chmon = false; // the server wants the battles recorded
    std::int32_t chmonCnt = 0;
    std::int64_t pvpRefreshOffsetMS = 0;
    ASMap<std::string, EventStats> eventStats; // with their prefix
};

} // namespace ZOL
