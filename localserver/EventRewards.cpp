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

// Whoever has spent nothing yet takes part too.
ObjectRef spendingEntry(Server& server, const std::string& account, const EventPeriod& period, std::int64_t now) {
    return entryOf(period, account, server.leaderboards.placeOf(period, account, now).value_or(Leaderboards::Place{}),
                   server.accounts.nameOf(account));
}

// Those above `before`, up to `after`. The team level's bonus is for what is earned: gems bring what the track shows.
void payMilestones(Call& call, Player& player, const EventPeriod& period, std::int64_t before, std::int64_t after,
                   bool isEarned) {
    const ArrayRef reached = ASArray::make();
    ZOL::RewardSummary sum;
    for (const auto& milestone : period.board->milestone) {
        if (milestone.req <= before || milestone.req > after) continue;
        reached->push(milestone.id);
        const auto* promised = call.server.definitions().common.rewardDefs.find(milestone.id.view());
        if (!promised) continue;
        ZOL::RewardSet reward = **promised;
        reward.expandTeam = reward.expandTeam && isEarned;
        if (const auto given = player.expand(reward)) sum = addReward(sum, *given);
    }
    if (reached->length() == 0) return;
    player.receive(sum.allRewards());
    const ObjectRef entry = ASObject::make(
        {{"lb", period.id()}, {"ids", reached}, {"reward", sum.serialise()}, {"guids", ASObject::make()}});
    call.news.add("milestone", ASObject::make({{"entries", ASArray::make({entry})}}));
}

} // namespace

ArrayRef leaderboardEntries(Server& server, const std::string& account) {
    const std::int64_t now = Date::currentTimeMillis();
    const ArrayRef entries = ASArray::make();
    const Events events(server.definitions().leaderboards, now);
    for (const EventPeriod& period : events.both())
        if (const auto place = server.leaderboards.placeOf(period, account, now))
            entries->push(entryOf(period, account, *place, server.accounts.nameOf(account)));
    if (events.spending) entries->push(spendingEntry(server, account, *events.spending, now));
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
    call.news.add("leaderData", places);
    if (events.milestone)
        payMilestones(call, player, *events.milestone, before, player.eventStats(*events.milestone).VP, true);
}

void settleSpending(Call& call, Player& player, std::int64_t gems) {
    const std::int64_t now = Date::currentTimeMillis();
    const Events events(call.server.definitions().leaderboards, now);
    if (!events.spending) return;
    const EventPeriod& period = *events.spending;
    const auto place = call.server.leaderboards.placeOf(period, call.account(), now);
    const std::int64_t before = place ? place->score : 0;
    call.server.leaderboards.setScore(period, call.account(), before + gems, now);
    const ObjectRef entry = spendingEntry(call.server, call.account(), period, now);
    call.news.add("leaderData", ASObject::make({{entry->get("group").text(), entry}}));
    payMilestones(call, player, period, before, before + gems, false);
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
