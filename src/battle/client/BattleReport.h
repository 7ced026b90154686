// What the server hears of a battle: its start, for which it gives a token, and its end, which the token proves. The
// start is answered while the battle goes on, when it is over, or even when the player has left its screen.
//     _report = std::make_shared<BattleReport>(BattleReport::Battle{.campaign = mission, .missionID = "m1"});
//     _report->begin(now, [] { ... });
//     _report->end(sim, result, [](const ASObject* reply) { ... });
#pragma once

#include "battle/client/BattleAnalytics.h"
#include "battle/sim/BattleSim.h"

#include <functional>
#include <memory>
#include <string>

namespace ZOLCore {
class BattleCampaignDef;
}

namespace ZOL {

class BattleReport : public std::enable_shared_from_this<BattleReport> {
public:
    struct Battle {
        std::shared_ptr<const ZOLCore::BattleCampaignDef> campaign; // null outside the campaign
        Text missionID;
        std::shared_ptr<const ZOLBattle::EventMatchInfo> match; // null outside the events against other players
        bool payVPMult = false;                                 // he pays for more victory points
        bool isAttacker = true;                                 // the player is
    };
    explicit BattleReport(Battle battle);

    // `onRefused`: the battle would bring nothing.
    void begin(std::int64_t now, std::function<void()> onRefused);
    // `onAnswer` hears what it has brought, null when it didn't count; not once this report is gone. `sim` must live as
    // long.
    using OnAnswer = std::function<void(const ASObject* reply)>;
    void end(ZOLBattle::BattleSim& sim, const ZOLBattle::BattleResult& result, const OnAnswer& onAnswer);

    static std::string answerOf(const Value& reply); // "ok", or what went wrong

private:
    using Deck = ZOLBattle::CardDeck::Cards;
    struct Start;

    void _onEndBattleServer(const Value& r, ZOLBattle::BattleSim& sim, const ZOLBattle::BattleResult& result,
                            const Deck& deck, const OnAnswer& onAnswer) const;
    BattleGains takeGains(const ASObject& reply, const ZOLBattle::BattleResult& result, const Deck& deck) const;

    const std::shared_ptr<Start> _start;
};

} // namespace ZOL
