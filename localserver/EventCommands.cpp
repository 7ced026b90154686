// Events against other players: whom they offer, and who leads them.
#include "core/Date.h"
#include "localserver/Definitions.h"
#include "localserver/EventRewards.h"
#include "localserver/Opponents.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr std::int64_t kMostEntries = 1000;
constexpr std::int32_t kMostPlaces = 3; // as at a login: each is counted among all players, and everybody waits

// A new list comes with each period, and whenever the player asks for one: what it costs then is the client's business
// and counted alike here.
Value getMatches(Call& call) {
    payEndedEvents(call, call.account()); // he may have played past the end
    const Definitions& definitions = call.server.definitions();
    const Events events(definitions.leaderboards, Date::currentTimeMillis());
    ObjectRef reply = events.toObject();
    reply->put("ret", "ok");
    reply->put("matches", ASArray::make());
    if (!events.event) return reply;

    Player player = playerOf(call);
    ZOL::EventStats stats = player.eventStats(*events.event), before = player.storedStats(events.event->id());
    const bool isNewPeriod =
        stats.startPeriod(Date::currentTimeMillis(), player.refreshOffset(), definitions.battle.pvpFreeRefreshTimeMS);
    const bool isWanted = call.text("newList") == "True";
    if (isWanted) {
        // A period begins with a list that nobody asked for: when the wish comes first, it was the last one's.
        ZOL::EventStats& counted = isNewPeriod ? before : stats;
        ZOLCore::CurrencySet price;
        price.setCurrency(ZOLCore::CurrencySet::CurrencyType::hardC,
                          counted.refreshPrice(definitions.battle.pvpRefreshHC));
        player.pay(ZOL::CostSet::createFromCurrency(price));
        counted.pvpRefreshCount++;
    }
    player.setEventStats(*events.event, stats);
    player.save();

    Opponents opponents(call.server, call.account(), *events.event);
    if (isNewPeriod || isWanted || opponents.matches().empty()) opponents.renew();
    opponents.save();
    reply->put("matches", opponents.encoded());
    reply->put("battleUserStore", player.eventStore());
    return reply;
}

// ---- leaderboards

EventPeriod periodOf(Call& call) {
    const auto* board = call.server.definitions().leaderboards.leaderboards.find(call.name("leaderboard"));
    const auto period = board ? EventPeriod::at(*board, Date::currentTimeMillis()) : std::nullopt;
    if (!period) throw Refused{"this leaderboard isn't open"};
    return *period;
}

Value getEntries(Call& call) { return leaderboardEntries(call.server, call.account()); }

Value getEntry(Call& call) {
    const std::string key = periodOf(call).key();
    const ArrayRef entries = leaderboardEntries(call.server, call.account());
    for (const Value& entry : *entries)
        if (entry.object()->get("group") == Value(key)) return entry;
    return ASObject::make();
}

// So many of the best, or those with so many points.
Value getTopEntries(Call& call) {
    const EventPeriod period = periodOf(call);
    const bool byScore = call.has("minVal");
    const std::int64_t count =
        byScore ? kMostEntries : std::clamp<std::int64_t>(call.number("entries"), 0, kMostEntries);
    const ArrayRef entries = ASArray::make();
    for (const Leaderboards::Entry& entry : call.server.leaderboards.top(period, count, Date::currentTimeMillis())) {
        if (byScore && (entry.score < call.number("minVal") || entry.score > call.number("maxVal"))) continue;
        entries->push(ASObject::make({{"id", entry.player}, {"n", entry.name}, {"score", entry.score}}));
    }
    return entries;
}

Value getRanges(Call& call) {
    const EventPeriod period = periodOf(call);
    const Value users = call.json("users");
    if (!users.isArray() || users.array()->length() > kMostPlaces) throw BadRequest{"these are no players"};
    const ObjectRef ranges = ASObject::make();
    for (const Value& user : *users.array())
        if (const auto place = call.server.leaderboards.placeOf(period, user.ToString(), Date::currentTimeMillis()))
            ranges->put(user.ToString(), place->range);
    return ranges;
}

} // namespace

const std::vector<Command> eventCommands = {
    {"battlepvp/getpvpemapbattles", true, getMatches},
    {"leaderboard/getleaderboardentries", true, getEntries},
    {"leaderboard/getleaderboardentry", true, getEntry},
    {"leaderboard/getleaderboardtopentries", true, getTopEntries},
    {"leaderboard/getleaderboardranges", true, getRanges},
};

} // namespace localserver
