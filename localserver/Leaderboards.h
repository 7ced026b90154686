// Who has how many points in an event. A server's accounts share the ranks with its made-up players.
#pragma once

#include "localserver/Database.h"
#include "localserver/Events.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

class Leaderboards {
public:
    explicit Leaderboards(Database& database);

    struct Place {
        std::int64_t score = 0, time = 0; // points, and since when he has them
        std::int64_t rank = 0;            // from 1
        float range = 0;                  // how much of the field is at least as good
    };
    std::optional<Place> placeOf(const EventPeriod& period, std::string_view player, std::int64_t now);

    struct Entry {
        std::string player, name;
        std::int64_t score = 0;
    };
    std::vector<Entry> top(const EventPeriod& period, std::int64_t entries, std::int64_t now);

    void setScore(const EventPeriod& period, std::string_view player, std::int64_t score, std::int64_t now);

    // The periods that have ended without the player's prize; he is paid for them once.
    std::vector<EventPeriod> takeEnded(const ZOL::LeaderboardDefs& defs, std::string_view player, std::int64_t now);

private:
    Database& database_;
};

} // namespace localserver
