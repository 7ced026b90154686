// What a client asks when the player opens the leaderboard of an event in which many take part.
#include "bench/Bench.h"
#include "localserver/Accounts.h"
#include "localserver/Leaderboards.h"

using namespace bench;
using namespace localserver;

BENCH(leaderboard) {
    constexpr int kPlayers = 10'000;
    Accounts accounts("");
    Leaderboards boards(accounts.database());
    const auto board = std::make_shared<ZOL::LeaderboardDefs::Leaderboard>();
    board->id = "event";
    const EventPeriod period{board, 0, 1000};
    // One transaction around all the scores, in place of one for each of 10,000.
    accounts.database().transaction([&] {
        // 7919 and 2000 share no factor, so the scores 0 to 1999 come in mixed order, five players
        // to each: player 1 has 1919, player 2 has 1838.
        for (int i = 0; i < kPlayers; i++) boards.setScore(period, "player" + std::to_string(i), i * 7919 % 2000, i);
    });
    // player5000 has 1000 points, so 4,995 players are ahead and four have the same score.
    const auto [page, place] = seconds([&] { return boards.top(period, 100, 500); },
                                       [&] { return boards.placeOf(period, "player5000", 500); });
    figure("the best 100 of 10,000 players", page * 1e3, "ms", atMost(5));
    figure("a player's rank among them", place * 1e3, "ms", atMost(5));
}
