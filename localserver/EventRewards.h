// What a battle of an event, and its end, bring to a player.
#pragma once

#include "localserver/Commands.h"
#include "localserver/Player.h"

namespace localserver {

// Where the player stands in whatever runs now, for the leaderboards of his client.
QuenCore::ArrayRef leaderboardEntries(Server& server, const std::string& account);

// After victory points have been added: tells the leaderboards, and pays the milestones that have been reached.
// `before`: the player's points of the milestone period.
void settlePoints(Call& call, Player& player, const Events& events, std::int64_t before);

// After gems have been paid: counts them for the event that runs, and pays what has been reached there.
void settleSpending(Call& call, Player& player, std::int64_t gems);

// Pays for the final ranks of events that have ended since the player was here.
void payEndedEvents(Call& call, const std::string& account);

} // namespace localserver
