// Missions that are won without being played, each a number of times: of both modes.
#pragma once

#include "localserver/Commands.h"
#include "localserver/Player.h"

#include <cstdint>
#include <functional>
#include <string>

namespace localserver {

// When so many attempts count that the server hears of now: those made before midnight are yesterday's, as long as that
// has room for them. Clients would miss them today.
std::int64_t timeOfAttempts(const Call& call, const ZOL::DayCount& count, std::int64_t times, std::int32_t allowed,
                            std::int64_t dayStart);

// Takes the price of so many raids of the mission and counts its attempts, or refuses. Returns each raid's reward.
using RaidPayment = std::function<std::string(Player&, const std::string& missionID, std::int64_t times)>;

enum class Training { None, CurrentDeck }; // who learns from the reward's experience

QuenCore::Value performRaids(Call& call, Training training, const RaidPayment& pay);

} // namespace localserver
