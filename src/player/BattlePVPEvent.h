// Battles against other players take place in events: the one that runs, the period of its milestones, and the
// opponents that it offers.
#pragma once

#include "core/ASObject.h"
#include "core/Text.h"
#include "rules/MatchInfo.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

// An event, or a period of milestones. Server time in ms.
class PVPEventInfo {
public:
    void setFromObject(const ASObject* o); // null changes nothing
    bool hasEnded() const;
    bool isEnding() const;                                                                 // no new battle may begin
    std::string buildFullID() const { return id.str() + '_' + std::to_string(startTime); } // of this one time

    Text id;
    std::int64_t startTime = 0, endTime = 0;
};

class BattlePVPEvent {
public:
    using Info = std::shared_ptr<PVPEventInfo>; // null: there is none
    using Matches = std::vector<std::shared_ptr<EventMatchInfo>>;

    void initFromServer(const ASObject& eventObj);
    // Takes over those of "curEvent" and "curMilestone" that the reply has.
    void updateCurEvents(const ASObject& o);

    Info getCurActiveEvent() const { return active(_curEventInfo); }
    Info getCurActiveMilestone() const { return active(_curMilestoneInfo); }
    // Whether the server should be asked what runs now.
    bool shouldTryRefreshCurEvents() const;

    // The strongest first. Null while no event runs, and before the server has sent them.
    const Matches* getMatches() const { return getCurActiveEvent() ? _matches.get() : nullptr; }
    void updateMatchUsers(Matches list);
    void clearMatchUsers() { _matches = nullptr; }
    // After a battle: in place of the match with the same players.
    void updateMatchEventInfo(const ASObject& o);
    bool checkAllMatchesComplete() const; // true without any

private:
    static Info active(const Info& info) { return info && !info->hasEnded() ? info : nullptr; }
    void arrange();

    Info _curEventInfo, _curMilestoneInfo;
    std::unique_ptr<Matches> _matches;
    std::int64_t _lastEventsRefresh = 0; // device clock, ms
};

} // namespace ZOL
