// Names that a reader takes for each other: letters of several alphabets look alike, and titles are written in
// capitals, where more of them do.
#pragma once

#include "localserver/Database.h"

#include <string>
#include <string_view>

namespace localserver {

class Lookalikes {
public:
    // For a table whose rows have an id and a name. Those that are there already keep theirs, even if two look alike;
    // those that have gone free theirs.
    Lookalikes(Database& database, std::string table);

    bool isTaken(std::string_view name, std::string_view id); // another one has a name that looks so
    void keep(std::string_view id, std::string_view name);    // instead of the one's former name

private:
    std::vector<Database::Row> run(std::string sql, const std::vector<std::string_view>& parameters = {});

    Database& database_;
    const std::string table_;
};

} // namespace localserver
