// What the game's own statistics hear of a battle that is over.
#pragma once

#include "battle/sim/CardDeck.h"
#include "player/BattlePVPEvent.h"
#include "rules/BattleResult.h"
#include "rules/MatchInfo.h"

#include <memory>

namespace ZOL {

// What the battle has brought.
struct BattleGains {
    std::int64_t cardXP = 0;
    std::shared_ptr<PVPEventInfo> event, milestone; // of the server's answer; null without
    std::int64_t vpAtStart = 0, vpAtEnd = 0;        // victory points in the event
};

namespace BattleAnalytics {

// `match` is null outside the events against other players.
void send(const ZOLBattle::BattleState& state, const ZOLBattle::BattleResult& result, const BattleGains& gains,
          bool isUserAttacker, const ZOLBattle::EventMatchInfo* match, bool payVPMult);

} // namespace BattleAnalytics

} // namespace ZOL
