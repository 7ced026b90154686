// The battles against other players come in events, and beside these run the longer periods of the milestones. Both are
// leaderboards of the game data that open again and again.
#pragma once

#include "core/ASObject.h"
#include "defs/LeaderboardDefs.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// One time that a leaderboard runs. Server time in ms.
struct EventPeriod {
    using Board = std::shared_ptr<const ZOL::LeaderboardDefs::Leaderboard>;

    // The one that is open now, or was last, of the board.
    static std::optional<EventPeriod> at(const Board& board, std::int64_t now);

    std::string id() const { return board->id.str(); }
    std::string key() const { return id() + '_' + std::to_string(start); } // of this one time
    bool isOpen(std::int64_t now) const { return start <= now && now < end; }
    float progress(std::int64_t now) const; // 0 to 1
    QuenCore::ObjectRef toObject() const;   // for clients

    Board board;
    std::int64_t start = 0, end = 0;
};

// What is open now: the event and the milestones, if any, and the event that pays those who spend.
struct Events {
    Events(const ZOL::LeaderboardDefs& defs, std::int64_t now);
    QuenCore::ObjectRef toObject() const;  // {"curEvent", "curMilestone"}
    std::vector<EventPeriod> both() const; // of the battles

    std::optional<EventPeriod> event, milestone, spending;
};

} // namespace localserver
