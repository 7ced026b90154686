// The battle maps that the editor keeps here, by name. Those of the content count among them until they are replaced or
// deleted. Publishing makes them content: everybody can play them.
#pragma once

#include "localserver/ContentStore.h"
#include "localserver/Database.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

class BattleMaps {
public:
    // What was published before is content again.
    BattleMaps(Database& database, ContentStore& content);

    std::vector<std::string> names();
    std::optional<std::string> read(std::string_view name);
    bool isContent(std::string_view name) { return read(name) == content_.read(pathOf(name)); } // as it is now
    void save(std::string_view name, std::string_view map);
    void remove(std::string_view name);
    void publish();

private:
    static std::string pathOf(std::string_view name);
    void putIntoContent(const Database::Row& row);

    Database& database_;
    ContentStore& content_;
};

} // namespace localserver
