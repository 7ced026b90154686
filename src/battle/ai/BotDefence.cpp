// How a behaviour tree's agent finds who threatens it, and a card against them.
#include "battle/ai/BattleB3Agent.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "core/Log.h"

#include <algorithm>

namespace ZOLBattle {

// ---- who threatens

Status BattleB3Agent::underAttack(Parameters& p) {
    const Fix64 score = BattleBotUtils::calcDefScore(*bstate, _isAttacker, _tgtGroups, _bestDefTargetIdx);
    const std::int32_t tolerance = p.number("TOLERANCE");
    // TOLERANCE is in percent and must be exceeded: a score of 0.6 against 50 compares 60 with 50
    // and succeeds. The index left in _bestDefTargetIdx is what threat() reads, so this node or
    // unitUnderAttack has to come before the nodes that pick a card.
    return _bestDefTargetIdx >= 0 && score * Fix64(100) > Fix64(tolerance) ? BH_SUCCESS : BH_FAILURE;
}

// Whether the unit is hurt, and who is near it.
Status BattleB3Agent::unitUnderAttack(Parameters& p) {
    const BattleUnit* unit = bstate->_unitFactory->getUnitByName(p.text("TAG"));
    if (!unit) return BH_FAILURE;
    // A unit at exactly HPP percent counts as hurt: with HPP 60 and a full health of 500, a health
    // of 300 gives 30000 on both sides and goes on.
    if (Fix64(100) * unit->_health > Fix64(p.number("HPP", 0)) * unit->_unitClass->fpHealth) return BH_FAILURE;
    // A share of the squared size, not of the length. A RADIUS of 25 reaches half as far as the
    // root of _fieldSizeSq, since 0.5 squared is 0.25.
    const Fix64 reach = Fix64(p.number("RADIUS")) * _fieldSizeSq; // percent
    const Fix64 best =
        BattleBotUtils::calcUnitDefScore(*bstate, *unit, _tgtGroups, _bestDefTargetIdx, [&](const TargetGroup& group) {
            return reach >= FPVec3::DistanceSq2D(group.center, unit->_pos) * Fix64(100);
        });
    return best > Fix64::Zero ? BH_SUCCESS : BH_FAILURE;
}

// A negative index becomes a huge unsigned number, so the one comparison rejects both "none" and
// an index past the end. The pointer leads into _tgtGroups and holds only as long as that list is
// unchanged.
const TargetGroup* BattleB3Agent::threat() const {
    const auto index = static_cast<std::size_t>(_bestDefTargetIdx);
    return index < _tgtGroups.size() && !_tgtGroups[index].isStructure ? &_tgtGroups[index] : nullptr;
}

// ---- what answers it

template<class Suits>
void BattleB3Agent::answer(const TargetGroup& group, PlaceZone zone, const Suits& suits) {
    for (const CardGroupStat& card : _cardGroups) {
        if (!suits(card)) continue;
        // Damage per second against the health it has to wear down: 50 against 200 gives 0.25.
        const Fix64 score = card.totalDPS / group.totalHealth;
        // bestInfo is shared by the nodes, so a card must beat what an earlier one left there.
        // Among equals the first stays.
        if (score > bestInfo.score)
            bestInfo.init(card.slotIdx, card.classifyFlags, _bestDefTargetIdx, group.center, score, group.pathZone,
                          zone);
    }
}

// The defence comes before any attack.
Status BattleB3Agent::answered(const char* message) {
    // Judges bestInfo as it stands, so a choice made before this node counts too.
    if (bestInfo.slotIdx < 0) return BH_FAILURE;
    _clearCurAtkStrat();
    if (message) Log::Info(message);
    return BH_SUCCESS;
}

// Rules out one pairing only: a card that cannot hit air against a group that is all flying. A
// mixed group still counts as reachable.
static bool reaches(const CardGroupStat& card, const TargetGroup& group) {
    return !(card.noAirAttack && group.isFlyingOnly);
}

Status BattleB3Agent::squad_vs_Proj(Parameters&) {
    const TargetGroup* group = threat();
    if (!group) return BH_FAILURE;
    // The first half of these nodes' names is the threat, the second the card that answers it. IDs
    // that no longer lead to a unit are not counted.
    const auto onGround = std::ranges::count_if(group->units, [&](std::int32_t id) {
        const BattleUnit* unit = bstate->_unitFactory->getUnit(id);
        return unit && !(unit->_unitClass->catFlags & UnitClass::kCatFlag_Air);
    });
    if (onGround > 2)
        answer(*group, PlaceZone::SurroundUnit, [&](const CardGroupStat& card) {
            // The card may cost up to 2 more than the group: against a group of 3, a card of 5
            // passes and one of 6 does not. A group without a cost sets no limit.
            const bool tooDear = group->totalCost > Fix64::Zero && card.energyCost - group->totalCost > Fix64::Two;
            return (card.classifyFlags & kStrike) && !tooDear;
        });
    return answered("trying defence squad_vs_Proj");
}

Status BattleB3Agent::squad_vs_AOE(Parameters&) {
    const TargetGroup* group = threat();
    if (!group || group->isTrap) return BH_FAILURE;
    if (group->units.size() > 2)
        answer(*group, PlaceZone::SideDef, [&](const CardGroupStat& card) {
            // The mask tests two things at once: the area flag must be set and the strike flag
            // must not.
            return (card.classifyFlags & (kStrike | kArea)) == kArea && reaches(card, *group);
        });
    return answered("trying defence squad_vs_AOE");
}

Status BattleB3Agent::siegeTank_vs_Squad(Parameters&) {
    const TargetGroup* group = threat();
    if (!group || group->isTrap) return BH_FAILURE;
    if (group->classifyFlags & kTank)
        answer(*group, PlaceZone::SurroundUnit, [&](const CardGroupStat& card) {
            // A crowd of at least three units, so that the tank has many targets to deal with.
            return !(card.classifyFlags & kStrike) && card.unitCount > 2 && reaches(card, *group);
        });
    return answered("trying defence siegeTank_vs_Squad");
}

Status BattleB3Agent::AOE_vs_Single(Parameters&) {
    const TargetGroup* group = threat();
    if (!group || group->isTrap) return BH_FAILURE;
    if (group->classifyFlags & kArea)
        answer(*group, PlaceZone::SideDef, [&](const CardGroupStat& card) {
            // The reverse of the case above: an area attacker is met with one or two units, which
            // gives its area damage little to hit.
            return !(card.classifyFlags & kStrike) && card.unitCount <= 2 && reaches(card, *group);
        });
    return answered("trying defence AOE_vs_Single");
}

Status BattleB3Agent::defend(Parameters& p) {
    const std::int32_t own = parseUnitType(p.text("DEF_TYPE")), others = parseUnitType(p.text("ATK_TYPE"));
    const TargetGroup* group = threat();
    // -2 is refused for either type, while -1 below means any type.
    if (own == -2 || others == -2 || !group || group->isTrap) return BH_FAILURE;
    // One shared flag is enough here, unlike classExists, which asks for all of them.
    if (others == -1 || (group->classifyFlags & others))
        answer(*group, PlaceZone::SurroundUnit, [&](const CardGroupStat& card) {
            return (own == -1 || (card.classifyFlags & own)) && reaches(card, *group);
        });
    return answered(nullptr);
}

Status BattleB3Agent::setDefStrategy(Parameters& p) {
    // Must come first, as it sets the target index that the four nodes below rely on.
    if (underAttack(p) != BH_SUCCESS) return BH_FAILURE;
    Log::Info("search for Defence Strategy");
    // The order is the priority. The first node that finds a card ends the search, so a better
    // score from a later one is not looked for.
    if (squad_vs_Proj(p) == BH_SUCCESS) return BH_SUCCESS;
    if (squad_vs_AOE(p) == BH_SUCCESS)
        Log::Info("trying squad_vs_AOE");
    else if (siegeTank_vs_Squad(p) == BH_SUCCESS)
        Log::Info("trying siegeTank_vs_Squad");
    else if (AOE_vs_Single(p) == BH_SUCCESS)
        Log::Info("trying AOE_vs_Single");
    else
        return BH_FAILURE;
    return BH_SUCCESS;
}

} // namespace ZOLBattle
