#include "localserver/EventRewards.h"

#include "localserver/Definitions.h"

namespace localserver {

using namespace QuenCore;

namespace {

ObjectRef entryOf(const EventPeriod& period, const std::string& account, const Leaderboards::Place& place,
                  const std::string& name) {
    return ASObject::make({{"group", period.key()},
                           {"id", account},
                           {"range", place.range},
                           {"rank", place.rank},
                           {"score", place.score},
                           {"t", place.time},
                           {"n", name}});
}

// The reward of that rank; empty: none.
std::string rewardOfRank(const ZOL::LeaderboardDefs::Leaderboard& board, std::int64_t rank) {
    for (const auto& segment : board.rewards)
        if (rank <= segment.count) return segment.id.str();
    return "";
}

} // namespace

ArrayRef leaderboardEntries(Server& server, const std::string& account) {
    const std::int64_t now = Date::currentTimeMillis();
    const ArrayRef entries = ASArray::make();
    for (const EventPeriod& period : Events(server.definitions().leaderboards, now).both())
        if (const auto place = server.leaderboards.placeOf(period, account, now))
            entries->push(entryOf(period, account, *place, server.accounts.nameOf(account)));
    return entries;
}

void settlePoints(Call& call, Player& player, const Events& events, std::int64_t before) {
    for (const EventPeriod& period : events.both()) {
        const ZOL::EventStats stats = player.eventStats(period);
        call.server.leaderboards.setScore(period, call.account(), stats.VP, stats.VPTime);
    }
    const ObjectRef places = ASObject::make();
    const ArrayRef entries = leaderboardEntries(call.server, call.account());
    for (const Value& entry : *entries) places->put(entry.object()->get("group").text(), entry);
    call.news.extra->put("leaderData", places);

    if (!events.milestone) return;
    const std::int64_t after = player.eventStats(*events.milestone).VP;
    const ArrayRef reached = ASArray::make();
    ZOL::RewardSummary sum;
    for (const auto& milestone : events.milestone->board->milestone) {
        if (milestone.req <= before || milestone.req > after) continue;
        reached->push(milestone.id);
        if (const auto reward = player.expandReward(milestone.id.view())) sum = addReward(sum, *reward);
    }
    if (reached->length() == 0) return;
    player.receive(sum.allRewards());
    const ObjectRef entry = ASObject::make(
        {{"lb", events.milestone->id()}, {"ids", reached}, {"reward", sum.serialise()}, {"guids", ASObject::make()}});
    call.news.extra->put("milestone", ASObject::make({{"entries", ASArray::make({entry})}}));
}

void payEndedEvents(Call& call, const std::string& account) {
    const std::int64_t now = Date::currentTimeMillis();
    const Definitions& definitions = call.server.definitions();
    for (const EventPeriod& period : call.server.leaderboards.takeEnded(definitions.leaderboards, account, now)) {
        const auto place = call.server.leaderboards.placeOf(period, account, now);
        const std::string id = place ? rewardOfRank(*period.board, place->rank) : "";
        Player player(call.server, account);
        const auto reward = id.empty() ? std::nullopt : player.expandReward(id);
        if (!reward) continue;
        player.receive(reward->allRewards());
        player.save();
        call.news.tell("lbrewards",
                       ASObject::make({{"lb", period.id()}, {"rank", place->rank}, {"reward", reward->serialise()}}));
    }
}

} // namespace localserver
