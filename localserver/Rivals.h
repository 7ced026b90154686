// Players that nobody plays: they fill the leaderboards of a server with few accounts, and can be fought. All about
// them follows from the event and their place in it, so none of it is stored.
#pragma once

#include "localserver/Events.h"

#include <string>

namespace localserver {

class Rivals {
public:
    static constexpr std::int64_t kCount = 10'000;

    // As they stand at that time: they gather points as long as the event runs.
    Rivals(const EventPeriod& period, std::int64_t now) : start_(period.start), progress_(period.progress(now)) {}

    // By their place among themselves; 0 is the best.
    std::int64_t score(std::int64_t place) const;
    std::int64_t countAbove(std::int64_t score) const; // who have more
    std::string id(std::int64_t place) const { return "rival" + std::to_string(place); }
    std::string name(std::int64_t place) const;

private:
    const std::int64_t start_;
    const float progress_;
};

} // namespace localserver
