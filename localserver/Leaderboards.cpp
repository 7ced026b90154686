#include "localserver/Leaderboards.h"

#include "core/NumberText.h"
#include "localserver/Rivals.h"

#include <algorithm>

namespace localserver {

using QuenCore::NumberText::parse;

namespace {

std::int64_t number(const std::optional<std::string>& value) { return value ? parse<std::int64_t>(*value) : 0; }

} // namespace

Leaderboards::Leaderboards(Database& database) : database_(database) {
    database.run(
        "CREATE TABLE IF NOT EXISTS score(board TEXT NOT NULL, start INTEGER NOT NULL, finish INTEGER NOT NULL, "
        "player TEXT NOT NULL, score INTEGER NOT NULL, time INTEGER NOT NULL, paid INTEGER NOT NULL, "
        "PRIMARY KEY (board, start, player)) WITHOUT ROWID");
    database.run("CREATE INDEX IF NOT EXISTS score_rank ON score(board, start, score DESC, time, player)");
    database.run("CREATE INDEX IF NOT EXISTS score_unpaid ON score(player, finish) WHERE paid = 0");
}

void Leaderboards::setScore(const EventPeriod& period, std::string_view player, std::int64_t score, std::int64_t now) {
    database_.run("INSERT OR REPLACE INTO score VALUES (?, ?, ?, ?, ?, ?, 0)",
                  {period.id(), std::to_string(period.start), std::to_string(period.end), player, std::to_string(score),
                   std::to_string(now)});
}

std::optional<Leaderboards::Place> Leaderboards::placeOf(const EventPeriod& period, std::string_view player,
                                                         std::int64_t now) {
    const std::string board = period.id(), start = std::to_string(period.start);
    const auto own = database_.run("SELECT score, time FROM score WHERE board = ? AND start = ? AND player = ?",
                                   {board, start, player});
    if (own.empty()) return std::nullopt;
    Place place{.score = number(own[0][0]), .time = number(own[0][1])};
    // Who came to as many points first is ahead.
    const auto counts =
        database_.run("SELECT (SELECT COUNT(*) FROM score WHERE board = ?1 AND start = ?2 AND score > ?3 + 0) + "
                      "(SELECT COUNT(*) FROM score WHERE board = ?1 AND start = ?2 AND score = ?3 + 0 AND (time, "
                      "player) < (?4 + 0, ?5)), "
                      "(SELECT COUNT(*) FROM score WHERE board = ?1 AND start = ?2)",
                      {board, start, *own[0][0], *own[0][1], player});
    place.rank = number(counts[0][0]) + Rivals(period, now).countAbove(place.score) + 1;
    place.range = static_cast<float>(place.rank) / static_cast<float>(number(counts[0][1]) + Rivals::kCount);
    return place;
}

std::vector<Leaderboards::Entry> Leaderboards::top(const EventPeriod& period, std::int64_t entries, std::int64_t now) {
    const auto rows = database_.run("SELECT player, name, score FROM score LEFT JOIN account ON account.id = player "
                                    "WHERE board = ? AND start = ? ORDER BY score DESC, time, player LIMIT ?",
                                    {period.id(), std::to_string(period.start), std::to_string(entries)});
    const Rivals rivals(period, now);
    std::vector<Entry> top;
    auto row = rows.begin();
    for (std::int64_t rival = 0; std::ssize(top) < entries && (row != rows.end() || rival < Rivals::kCount);) {
        const std::int64_t score = row == rows.end() ? -1 : number((*row)[2]);
        if (rival < Rivals::kCount && rivals.score(rival) > score) {
            top.push_back({rivals.id(rival), rivals.name(rival), rivals.score(rival)});
            rival++;
        } else {
            top.push_back({(*row)[0].value_or(""), (*row)[1].value_or(""), score});
            ++row;
        }
    }
    return top;
}

std::vector<EventPeriod> Leaderboards::takeEnded(const ZOL::LeaderboardDefs& defs, std::string_view player,
                                                 std::int64_t now) {
    const std::string time = std::to_string(now);
    std::vector<EventPeriod> ended;
    for (const Database::Row& row :
         database_.run("SELECT board, start, finish FROM score WHERE player = ? AND finish <= ? + 0 AND paid = 0",
                       {player, time}))
        if (const auto* board = defs.leaderboards.find(*row[0])) {
            ended.push_back({*board, number(row[1]), number(row[2])});
            database_.run("UPDATE score SET paid = 1 WHERE board = ? AND start = ? AND player = ?",
                          {*row[0], *row[1], player});
        }
    return ended;
}

} // namespace localserver
