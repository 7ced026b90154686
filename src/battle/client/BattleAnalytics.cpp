/*
 * Reports a battle as analytics events: one for each card, then one for the battle as a whole, all
 * joined by the same match_id. Whether there is a match decides the kind: without one it is a
 * campaign battle and only the attacker's deck is sent, with one both decks are sent and the
 * battle's event gets the fields about the enemy, the event and the points. The cards go first
 * because the sum of their ratings is a field of the battle's event.
 */
#include "battle/client/BattleAnalytics.h"

#include "battle/sim/BattleState.h"
#include "core/Digest.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleTiming.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"
#include "net/SGuid.h"
#include "player/AnalyticsManager.h"
#include "player/CardStatManager.h"
#include "player/UserManager.h"

namespace ZOL::BattleAnalytics {

namespace {

using ZOLBattle::CardDeck;

// An event for each card. Gives the power of the deck.
float _sendDeckAnalytics(const CardDeck& deck, const std::string& matchGUID, bool isAsyncPVP, bool isAttacker) {
    // The plain sum of the ratings: cards of 120 and 80.5 give 200.5.
    float power = 0;
    for (const auto& card : deck._availCards) {
        const float rating = CardStatManager::getCardRating(*card, false);
        power += rating;
        const ObjectRef parameters = ASObject::make({{"match_id", matchGUID},
                                                     {"level", card->id.level},
                                                     {"rank", card->id.evolution},
                                                     {"rarity", card->id.rarity},
                                                     {"power", rating},
                                                     {"unit_id", card->id.baseType}});
        const auto* control = DataDefs::data()->unitDefs->getUnitControlDef(card->id.baseType.view());
        // A unit without a control def, or a card without components, sends no gear fields. The
        // number is the place in the unit's own list, not in the card's: if the unit has three
        // components and the card holds the first and the third, gear_1 and gear_3 are sent and
        // gear_2 is missing.
        for (std::int32_t i = 0; control && card->id.components && i < control->components->length(); ++i) {
            const std::string name = control->components->get(i).as<std::string>();
            if (const std::int32_t* level = card->id.components->find(name))
                parameters->put("gear_" + std::to_string(i + 1), *level);
        }
        if (isAsyncPVP) parameters->put("is_attacker", isAttacker);
        AnalyticsManager::sendEvent(isAsyncPVP ? "ca_battle_pvp_units" : "ca_battle_pve_units", parameters);
    }
    return power;
}

std::int64_t sumOf(const ASMap<std::string, std::int32_t>& counts) {
    // Summed in 64 bits, so that many 32-bit counts can't overflow.
    std::int64_t sum = 0;
    for (const auto& [name, count] : counts) sum += count;
    return sum;
}

const char* endReason(const ZOLBattle::BattleResult& result, bool timeOver) {
    // The order decides: a draw is reported as "draw" even when the time ran out, and only a loss
    // is told apart by the clock.
    return result.won ? "won" : result.draw ? "draw" : timeOver ? "loss-timeover" : "loss";
}

} // namespace

void send(const ZOLBattle::BattleState& state, const ZOLBattle::BattleResult& result, const BattleGains& gains,
          bool isUserAttacker, const ZOLBattle::EventMatchInfo* match, bool payVPMult) {
    // Made once for each call, so that the events of the cards can be matched with that of the
    // battle.
    const std::string guid = Util::newGuid();
    const User& user = *UserManager::user;
    // These follow the sides of the battle state, and the fields named after the attacker are
    // filled from the first. isUserAttacker doesn't swap them; it only sets the is_attacker flag
    // of the cards, true for one deck and false for the other.
    const auto &own = state._missionState._atkStats, &foe = state._missionState._opStats;
    const float power = _sendDeckAnalytics(*state._atkDeck, guid, match != nullptr, isUserAttacker);
    if (match) _sendDeckAnalytics(*state._opDeck, guid, true, !isUserAttacker);
    // The fields both kinds of battle share. The duration is the number of frames times the length
    // of a frame.
    const ObjectRef event = ASObject::make(
        {{"match_id", guid},
         {"attacker_id", user.userID()},
         {"attacker_deck_power", power},
         {"attacker_metascore", user.caMetaScore},
         {"enemy_command_destroyed", foe._commandVehiclesDead},
         {"enemy_support_destroyed", foe._supportVehiclesDead},
         {"enemy_units_killed", sumOf(state._questKills)},
         {"attacker_command_destroyed", own._commandVehiclesDead},
         {"attacker_support_destroyed", own._supportVehiclesDead},
         {"attacker_units_deployed", sumOf(state._atkDeck->_deployStats)},
         {"is_win", result.won ? 1 : 0},
         {"is_complete", state._battleComplete ? 1 : 0},
         {"battle_duration", (Fix64(state._curFrame) * ZOLCore::BattleTiming::kFrameTime).toDoublePrec(3)},
         {"match_end_reason", endReason(result, state._battleTimeOver)},
         {"xp_gained", gains.cardXP}});
    if (!match) {
        // Indexed by the difficulty of the campaign, so the order must be that of the enum: HARD
        // is 2. A battle without a campaign sends neither field.
        constexpr const char* kDifficulties[] = {"EASY", "MEDIUM", "HARD"};
        if (state._curCampaign) {
            event->put("campaign_id", state._curCampaign->id);
            event->put("pve_difficulty", kDifficulties[static_cast<std::size_t>(state._curCampaign->difficulty)]);
        }
        // Ends the campaign's case, so from here on match is never null.
        return AnalyticsManager::sendEvent("ca_battle_pve", event);
    }

    // Added up here without events; another call of _sendDeckAnalytics would report the enemy's
    // cards a second time.
    float enemyPower = 0;
    for (const auto& card : state._opDeck->_availCards) enemyPower += CardStatManager::getCardRating(*card, false);
    const auto& defs = *state._dataSet->battleDefs;
    // Without a milestone the season is "none". Without an event def its name is put together from
    // the match: id "x" and time 5 give "x_5". The points earned are a difference, so 100 at the
    // start and 130 at the end give 30, and a loss of points is negative.
    const std::pair<const char*, Value> ofMatch[] = {
        {"enemy_id", match->_opID},
        {"enemy_deck_power", enemyPower},
        {"enemy_metascore", match->_opUserInfo._caMetaScore},
        {"season", gains.milestone ? gains.milestone->buildFullID() : "none"},
        {"bracket", "na"},
        {"event",
         gains.event ? gains.event->buildFullID() : match->_eventID.str() + '_' + std::to_string(match->_eventTime)},
        {"energy_cost", match->buildPVPCost(defs, payVPMult).cur.caPEnergy().val},
        {"reward_multiplier", payVPMult ? defs.pvpVPMult : 1},
        {"attacker_vp_earned", gains.vpAtEnd - gains.vpAtStart},
        {"attacker_vp_balance_at_start", gains.vpAtStart},
        {"attacker_vp_balance_at_end", gains.vpAtEnd}};
    for (const auto& [key, value] : ofMatch) event->put(key, value);
    AnalyticsManager::sendEvent("ca_battle_pvp", event);
}

} // namespace ZOL::BattleAnalytics
