// Whom an event offers to a player: others of this server and made-up ones, from somewhat weaker to somewhat stronger.
// The offer stays until he asks for a new one, or a new period begins.
#pragma once

#include "localserver/Events.h"
#include "rules/MatchInfo.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

struct Server;

class Opponents {
public:
    using Match = std::shared_ptr<ZOLBattle::EventMatchInfo>;

    Opponents(Server& server, std::string account, const EventPeriod& event);

    const std::vector<Match>& matches() const { return matches_; } // of this event; may be empty
    Match against(std::string_view opponent) const;                // null: he isn't offered
    QuenCore::ArrayRef encoded() const;
    void renew();
    void save() const;

private:
    Match makeMatch(ZOLBattle::MatchUserInfo opponent, std::int32_t slot) const;
    ZOLBattle::MatchUserInfo rival(std::int32_t slot, const std::vector<ZOLCore::UnitClassIdentifier>& own, float level,
                                   std::int64_t now) const;

    Server& server_;
    const std::string account_;
    const EventPeriod event_;
    std::vector<Match> matches_;
};

// A player of this server as others meet him: with the deck that he uses.
ZOLBattle::MatchUserInfo fighterOf(Server& server, const std::string& account);

} // namespace localserver
