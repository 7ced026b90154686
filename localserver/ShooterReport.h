// What the server wants to know of a mission's recording, which a client sends when the mission has ended.
#pragma once

#include "shooter/defs/WeaponStatistics.h"

#include <optional>
#include <string>
#include <vector>

namespace localserver {

struct ShooterReport {
    std::string user, campaign;
    std::vector<std::string> weapons, armor; // ids of the pieces that took part
    bool hasTrialWeapon = false;
    bool hasEnded = false, won = false;            // a recording may end without a result
    std::uint8_t stars = 0;                        // a bit each
    std::vector<ZOL::WeaponStatistics> statistics; // of each weapon
    std::vector<std::string> medals;
    std::size_t kills = 0;
    double length = 0; // s
};

// Of the text in which it travels, and its announced length in bytes. None for anything else.
std::optional<ShooterReport> readShooterReport(const std::string& data, std::int64_t length);

} // namespace localserver
