// What the server wants to know of a mission's recording, which a client sends when the mission has ended.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

struct ShooterReport {
    std::string user, campaign;
    std::vector<std::string> weapons, armor; // ids of the pieces that took part
    bool hasEnded = false, won = false;      // a recording may end without a result
    std::uint8_t stars = 0;                  // a bit each
};

// Of the text in which it travels, and its announced length in bytes. None for anything else.
std::optional<ShooterReport> readShooterReport(const std::string& data, std::int64_t length);

} // namespace localserver
