#include "localserver/Events.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;
using ZOL::LeaderboardDefs;
using ZOL::StoreDefs;

std::optional<EventPeriod> EventPeriod::at(const Board& board, std::int64_t now) {
    const std::int64_t seconds = now / 1000;
    if (StoreDefs::getTimeRemainingSec(board->time, seconds) <= 0) return std::nullopt; // it has ended: prizes are paid
    return EventPeriod{board, StoreDefs::getDayOpenTime(board->time, seconds) * 1000,
                       StoreDefs::getCloseTime(board->time, seconds) * 1000};
}

float EventPeriod::progress(std::int64_t now) const {
    return std::clamp(static_cast<float>(now - start) / static_cast<float>(std::max<std::int64_t>(1, end - start)),
                      0.0f, 1.0f);
}

ObjectRef EventPeriod::toObject() const {
    return ASObject::make({{"id", id()}, {"startTime", start}, {"endTime", end}});
}

Events::Events(const LeaderboardDefs& defs, std::int64_t now) {
    for (const auto& [id, board] : defs.leaderboards) {
        std::optional<EventPeriod>* place = board->group == LeaderboardDefs::kGroup_CAPVPVP         ? &event
                                            : board->group == LeaderboardDefs::kGroup_CAPVMilestone ? &milestone
                                            : board->group == LeaderboardDefs::kGroup_TieredSpender ? &spending
                                                                                                    : nullptr;
        if (place && !*place) *place = EventPeriod::at(board, now);
    }
}

ObjectRef Events::toObject() const {
    return ASObject::make({{"curEvent", event ? Value(event->toObject()) : Value()},
                           {"curMilestone", milestone ? Value(milestone->toObject()) : Value()}});
}

std::vector<EventPeriod> Events::both() const {
    std::vector<EventPeriod> open;
    for (const auto& period : {event, milestone})
        if (period) open.push_back(*period);
    return open;
}

} // namespace localserver
