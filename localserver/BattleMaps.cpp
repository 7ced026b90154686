#include "localserver/BattleMaps.h"

#include "core/Strings.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

static constexpr std::string_view kMapFolder = "battlepresets/", kEnding = ".jsn";

std::string BattleMaps::pathOf(std::string_view name) { return std::string(kMapFolder).append(name).append(kEnding); }

// A map without text is deleted.
BattleMaps::BattleMaps(Database& database, ContentStore& content) : database_(database), content_(content) {
    database.run("CREATE TABLE IF NOT EXISTS battlemap(name TEXT PRIMARY KEY, map TEXT, published TEXT)");
    for (const Database::Row& row : database.run("SELECT name, published FROM battlemap WHERE published IS NOT NULL"))
        putIntoContent(row);
}

void BattleMaps::putIntoContent(const Database::Row& row) { content_.publish(pathOf(*row[0]), *row[1]); }

// The content has its names in lower case.
std::vector<std::string> BattleMaps::names() {
    std::vector<std::string> names;
    for (const std::string& path : content_.pathsIn(kMapFolder))
        names.push_back(path.substr(kMapFolder.size(), path.size() - kMapFolder.size() - kEnding.size()));
    for (const Database::Row& row : database_.run("SELECT name, map FROM battlemap ORDER BY rowid")) {
        const auto found = std::ranges::find(names, Strings::toLower(*row[0]));
        const bool isContent = found != names.end();
        if (row[1])
            (isContent ? *found : names.emplace_back()) = *row[0];
        else if (isContent)
            names.erase(found);
    }
    return names;
}

std::optional<std::string> BattleMaps::read(std::string_view name) {
    const auto rows = database_.run("SELECT map FROM battlemap WHERE name = ?", {name});
    return rows.empty() ? content_.read(pathOf(name)) : rows[0][0];
}

void BattleMaps::save(std::string_view name, std::string_view map) {
    database_.run("INSERT INTO battlemap(name, map) VALUES (?, ?) ON CONFLICT(name) DO UPDATE SET map = excluded.map",
                  {name, map});
}

void BattleMaps::remove(std::string_view name) {
    database_.run("INSERT INTO battlemap(name) VALUES (?) ON CONFLICT(name) DO UPDATE SET map = NULL", {name});
}

// Deleted ones stay where they were published, as battles may name them; but those of the game are as they were again.
void BattleMaps::publish() {
    for (const Database::Row& row : database_.run("SELECT name, published FROM battlemap WHERE map IS NULL")) {
        const std::string path = pathOf(*row[0]);
        if (row[1] ? content_.unpublish(path) : content_.has(path))
            database_.run("DELETE FROM battlemap WHERE name = ?", {*row[0]});
    }
    database_.run("UPDATE battlemap SET published = map WHERE map IS NOT NULL");
    for (const Database::Row& row : database_.run("SELECT name, published FROM battlemap WHERE published IS NOT NULL"))
        putIntoContent(row);
}

} // namespace localserver
