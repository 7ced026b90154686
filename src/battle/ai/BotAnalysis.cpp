/*
 * Turns the state of a battle into figures a bot can decide by. Units are gathered into target
 * groups and cards into card stats, and the utility matrices of the battle definitions score one
 * against the other. On top of that, the two list builders match cards to the nodes of a strategy,
 * one by order in hand and queue, the other by the best score against a common target. The
 * functions keep no state between calls; results come back as values, indexes or pointers into the
 * caller's lists.
 */
#include "battle/ai/BattleBotUtils.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "defs/BattleDefs.h"
#include "defs/CardDef.h"

#include <algorithm>
#include <array>

namespace ZOLBattle {

// ---- groups

BattleBotUtils::Groups BattleBotUtils::findTargetGroups(const BattleState& bstate, bool isAttacker, bool noStructures,
                                                        bool& hasDynamicUnits) {
    static constexpr std::uint32_t kFixed =
        UnitClass::kCatFlag_Hall | UnitClass::kCatFlag_Structure | UnitClass::kCatFlag_Trap | UnitClass::kCatFlag_Wall;
    // isAttacker names the side that asks; the groups are made of living units on the side opposed
    // to it.
    const std::uint32_t sides =
        BattleUnit::getEnemyFlags(isAttacker ? BattleUnit::Flag_Attacker : BattleUnit::Flag_Opponent);
    hasDynamicUnits = false;
    Groups groups;
    for (const auto& unit : bstate._unitFactory->getUnits()) {
        if (!unit->checkAnyFlag(sides) || unit->_health <= Fix64::Zero) continue;
        if (noStructures && (unit->_unitClass->catFlags & kFixed)) continue;
        groups.emplace_back().init(bstate, *unit);
        // Noted before merging, which is enough: merging only joins groups and never removes the
        // last one that isn't a structure.
        hasDynamicUnits |= !groups.back().isStructure;
    }

    // True means that group j has taken in group i, so the caller has to erase i. Structures
    // neither take in others nor get offered themselves.
    const auto joinsAnother = [&](std::size_t i) {
        for (std::size_t j = 0; j < groups.size(); ++j) {
            if (j != i && !groups[j].isStructure && groups[j].tryMerge(bstate, groups[i])) return true;
        }
        return false;
    };
    bool merged = true;
    // A group that has grown in the first pass may accept one it turned down before, hence a
    // second pass. It is skipped when the first merged nothing, and there is no third.
    for (int pass = 0; pass < 2 && merged; ++pass) {
        merged = false;
        for (std::size_t i = 0; i < groups.size();) {
            if (groups[i].isStructure || !joinsAnother(i)) {
                ++i;
                continue;
            }
            groups.erase(groups.begin() + static_cast<std::ptrdiff_t>(i));
            merged = true;
        }
    }
    return groups;
}

Fix64 BattleBotUtils::calcDefScore(const BattleState& bstate, bool isAttacker, const Groups& tgtGroups,
                                   std::int32_t& bestDefTargetIdx) {
    Fix64 best;
    bestDefTargetIdx = -1;
    for (std::size_t i = 0; i < tgtGroups.size(); ++i) {
        if (tgtGroups[i].isStructure) continue;
        const Fix64 row = tgtGroups[i].center.z;
        // How far the group has come towards the asking side, measured from the opposite edge. On
        // a grid 32 deep, a group at z = 8 has advanced 24 against an attacker and 8 against the
        // other side, giving scores of 0.75 and 0.25.
        const Fix64 advance = isAttacker ? bstate._fpGridSizeY - row : row;
        if (advance <= best) continue;
        best = advance;
        bestDefTargetIdx = static_cast<std::int32_t>(i);
    }
    return bestDefTargetIdx < 0 ? Fix64::Zero : best / bstate._fpGridSizeY;
}

Fix64 BattleBotUtils::calcUnitDefScore(const BattleState& bstate, const BattleUnit& battleUnit, const Groups& tgtGroups,
                                       std::int32_t& bestDefTargetIdx,
                                       const std::function<bool(const TargetGroup&)>& counts) {
    const UnitClass& unitClass = *battleUnit._unitClass;
    Fix64 best;
    bestDefTargetIdx = -1;
    for (std::size_t i = 0; i < tgtGroups.size(); ++i) {
        const TargetGroup& group = tgtGroups[i];
        // Without a counts function every group that isn't a structure takes part.
        if (group.isStructure || (counts && !counts(group))) continue;
        const Fix64 utility = calculateDefenseUtility(bstate, unitClass.dps, unitClass.mainAttack().fpAttack,
                                                      group.totalHealth, unitClass.classifyFlags, group.classifyFlags);
        // Starting from zero, this passes over groups with no positive utility; if none has any,
        // the index stays -1 and the score zero. On a tie the earlier group stays.
        if (utility <= best) continue;
        best = utility;
        bestDefTargetIdx = static_cast<std::int32_t>(i);
    }
    return best;
}

// ---- what is good against what

// The sum of the matrix over all flags of one side and of the other.
template<class Words>
static Fix64 sumOfMatrix(const std::map<std::int32_t, UtilityMatrix::Row>& matrix, std::int32_t mine,
                         std::int32_t other, const Words& otherWords) {
    Fix64 sum;
    for (const UnitClass::Word& my : UnitClass::classifyTypeFlagMap) {
        // A word counts only when all its bits are set in the mask: the value 6 matches a mask of
        // 7 but not one of 2. Pairs without an entry in the matrix add nothing.
        if ((my.value & mine) != my.value) continue;
        const auto row = matrix.find(my.value);
        if (row == matrix.end()) continue;
        for (const UnitClass::Word& their : otherWords) {
            if ((their.value & other) != their.value) continue;
            const auto entry = row->second.find(their.value);
            if (entry != row->second.end()) sum += entry->second;
        }
    }
    return sum;
}

Fix64 BattleBotUtils::calculateAttackUtility(const BattleState& bstate, Fix64 my_dps, Fix64 my_atk, Fix64 other_hp,
                                             std::int32_t my_class, std::int32_t other_category) {
    // Guards the division below; a target without health is worth nothing.
    if (other_hp == Fix64::Zero) return other_hp;
    const Fix64 sum = sumOfMatrix(bstate._dataSet->battleDefs->utilityMatrix->kAtkUtility, my_class, other_category,
                                  UnitClass::categoryFlagMap);
    // With damage per second, the matrix sum is scaled by the share of the target's health removed
    // in a second: a sum of 2, 50 damage and 200 health give 2 * 50 / 200 = 0.5.
    return sum * (my_dps > Fix64::Zero ? my_dps / other_hp : other_hp - my_atk);
}

Fix64 BattleBotUtils::calculateDefenseUtility(const BattleState& bstate, Fix64 my_dps, Fix64 my_atk, Fix64 other_hp,
                                              std::int32_t my_class, std::int32_t other_class) {
    if (other_hp == Fix64::Zero) return other_hp;
    const Fix64 sum = sumOfMatrix(bstate._dataSet->battleDefs->utilityMatrix->kDefUtility, my_class, other_class,
                                  UnitClass::classifyTypeFlagMap);
    // Without damage per second, the single hit is compared with the health: 300 attack against
    // 200 health gives 100 times the sum. A hit too weak to kill turns a positive sum negative,
    // and calcUnitDefScore then passes over the group.
    return sum * (my_dps > Fix64::Zero ? my_dps / other_hp : my_atk - other_hp);
}

// ---- cards

BattleBotUtils::Cards BattleBotUtils::calcCardGroupStats(BattleState& bstate, const CardDeck& cardDeck,
                                                         std::int32_t maxPendingCards) {
    Cards cards;
    // Cards in hand come first and the queue follows in its own order. buildStratCardList relies
    // on this when it works out what must be played before a queued card.
    for (std::size_t slot = 0; slot < cardDeck._curCards.size(); ++slot) {
        const SlotCard& held = cardDeck._curCards[slot];
        if (!held.empty() && held.card)
            cards.emplace_back().init(bstate, static_cast<std::int32_t>(slot), *held.card, false);
    }
    const CardDeck::Cards& queue = cardDeck.peekNextCards();
    // A negative limit is raised to zero before the cast, which would otherwise make it a huge
    // count.
    const std::size_t pending = std::min(static_cast<std::size_t>(std::max(0, maxPendingCards)), queue.size());
    // Slot -1 marks a card that isn't in the hand yet; _getValidCardSlotIdx looks for it again
    // when it is needed.
    for (std::size_t i = 0; i < pending; ++i) cards.emplace_back().init(bstate, -1, *queue[i], true);
    return cards;
}

static bool wants(const StrategyNode& node, const CardGroupStat& card) {
    // Normally one shared flag is enough. With negClassifyCheck set it is the reverse, and the
    // card must share none of the node's flags.
    return ((card.classifyFlags & node.matchClassifyFlags) == 0) == node.negClassifyCheck;
}

std::optional<BattleBotUtils::Cards> BattleBotUtils::buildStratCardList(const Cards& cardGroups,
                                                                        std::span<const StrategyNode> stratNodes,
                                                                        BattleStrategy::StrategyType stratType,
                                                                        Fix64& reqEnergy) {
    reqEnergy = Fix64::Zero;
    // The pool is a copy that shrinks as cards are taken, so no card can serve twice, while its
    // order stays that of hand and queue.
    Cards pool = cardGroups, list;
    std::vector<bool> served(stratNodes.size());
    const auto take = [&](std::size_t index, const StrategyNode& node, PlaceZone zone, std::size_t place) {
        CardGroupStat card = pool[index];
        pool.erase(pool.begin() + static_cast<std::ptrdiff_t>(index));
        reqEnergy += card.energyCost;
        card.deployWait = node.startTiming;
        card.placeZone = zone;
        card.strategyType = stratType;
        list.insert(list.begin() + static_cast<std::ptrdiff_t>(place), card);
        return card;
    };

    for (std::size_t i = 0; i < stratNodes.size(); ++i) {
        if (served[i]) continue;
        const StrategyNode& node = stratNodes[i];
        const auto found = std::ranges::find_if(pool, [&](const CardGroupStat& card) { return wants(node, card); });
        // One node without a fitting card fails the whole strategy; reqEnergy then holds only the
        // sum so far.
        if (found == pool.end() || found->energyCost <= Fix64::Zero) return std::nullopt;
        served[i] = true;
        auto before = static_cast<std::size_t>(found - pool.begin());
        // Cards needed first are all inserted at this same place, which puts them in playing
        // order. If the node wants Q2 from the pool A, Q1, Q2 with both Q cards pending, Q2 goes
        // in, then Q1 before it, then A before that. A is in the hand, so the walk back ends
        // there.
        const std::size_t place = list.size();
        bool pending = take(before, node, node.placeZone, place).pendingCard;
        // A card of the queue comes only after those in front of it have been played.
        while (pending && before > 0) {
            before--;
            const bool strike = pool[before].classifyFlags & UnitClass::kClassifyFlag_IsStrike;
            const CardGroupStat card = take(before, node, strike ? PlaceZone::SurroundUnit : node.placeZone, place);
            // A card that had to be played anyway may fill a later node, but only the first that
            // wants it. That node is then skipped by the outer loop, though the card keeps the
            // timing of the node it was taken for.
            for (std::size_t later = i + 1; later < stratNodes.size(); ++later) {
                if (served[later] || !wants(stratNodes[later], card)) continue;
                served[later] = true;
                break;
            }
            pending = card.pendingCard;
        }
    }
    return list;
}

std::optional<BattleBotUtils::Cards>
BattleBotUtils::buildStratCardList2(const BattleState& bstate, const Cards& cardGroups, const Groups& tgtGroups,
                                    std::span<const StrategyNode> stratNodes, BattleStrategy::StrategyType stratType) {
    // Indexes into cardGroups, in the order in which the nodes chose them.
    std::vector<std::size_t> used;
    const TargetGroup* target = nullptr; // of the whole strategy
    const auto utility = [&](const CardGroupStat& card, const TargetGroup& group) {
        return calculateAttackUtility(bstate, card.totalDPS, card.totalAttack, group.totalHealth, card.classifyFlags,
                                      group.catFlags);
    };
    // Null as soon as no group is worth it.
    const auto bestCard = [&](std::size_t k) -> std::optional<std::size_t> {
        const StrategyNode& node = stratNodes[k];
        Fix64 bestScore;
        std::optional<std::size_t> best;
        for (std::size_t a = 0; a < cardGroups.size(); ++a) {
            const CardGroupStat& card = cardGroups[a];
            if (std::ranges::find(used, a) != used.end() || !(card.classifyFlags & node.matchClassifyFlags)) continue;
            Fix64 weight;
            std::vector<Fix64> weights;
            for (const auto& [flag, value] : *node.flagWeight) {
                if (!(flag & card.classifyFlags)) continue;
                weight += value;
                weights.push_back(value);
            }
            // A single matching flag with a weight of zero or less rules the card out, whatever
            // its other weights are.
            if (std::ranges::any_of(weights, [](Fix64 w) { return w <= Fix64::Zero; })) continue;
            // The first node has fixed the target by now, or the loop below would have stopped.
            // From here on the weights only filter; the score is the plain utility against that
            // target.
            if (k > 0) {
                const Fix64 score = utility(card, *target);
                if (score <= bestScore) continue;
                bestScore = score;
                best = a;
                continue;
            }
            for (const TargetGroup& group : tgtGroups) {
                Fix64 score = utility(card, group);
                // The weights are multiplied in and their sum divided out: weights of 2 and 3
                // scale the utility by 6 / 5 = 1.2.
                for (const Fix64 w : weights) score *= w;
                score /= weight;
                if (score <= bestScore) continue;
                bestScore = score;
                target = &group;
                best = a;
            }
            if (!target) return std::nullopt;
        }
        return best;
    };
    for (std::size_t k = 0; k < stratNodes.size(); ++k) {
        const std::optional<std::size_t> best = bestCard(k);
        if (!target) break;
        if (best) used.push_back(*best);
    }
    if (used.empty()) return std::nullopt;

    Cards list;
    for (std::size_t n = 0; n < used.size(); ++n) {
        CardGroupStat& card = list.emplace_back(cardGroups[used[n]]);
        card.strategyType = stratType;
        card.deployWait = stratNodes[n].startTiming;
        card.placeZone = stratNodes[n].placeZone;
    }
    return list;
}

// A card that was in the queue may be in the hand by now.
std::int32_t BattleBotUtils::_getValidCardSlotIdx(std::int32_t sIdx, const UnitClassIdentifier& cardID,
                                                  const CardDeck& cardDeck) {
    // A known slot is returned as it is. Only a card from the queue is looked up by its id, and -1
    // means that it isn't in the hand yet.
    if (sIdx >= 0) return sIdx;
    const auto& hand = cardDeck._curCards;
    const auto held = std::ranges::find_if(
        hand, [&](const SlotCard& slot) { return !slot.empty() && slot.card && slot.card->id == cardID; });
    return held == hand.end() ? -1 : static_cast<std::int32_t>(held - hand.begin());
}

// ---- who needs help

// Own troops near structures other than halls come first; without any such structure, those that go for the hall.
BattleBotUtils::Assisted BattleBotUtils::findAssisted(const Groups& own, const Groups& targets, std::int32_t leaders) {
    const auto zoneOf = [](const TargetGroup& group) {
        // Zones are bit positions in a 32-bit mask and indexes into arrays of 32, so anything
        // outside 0 to 31 counts as the nearest end.
        return static_cast<std::size_t>(std::clamp(group.pathZone, 0, 31));
    };
    std::uint32_t structureZones = 0;
    for (const TargetGroup& group : targets) {
        if (group.isStructure && !group.isHall) structureZones |= 1u << zoneOf(group);
    }
    const auto isNear = [&](const TargetGroup& group) {
        // With structures in zones 1 and 3 the mask is 1010 in binary: a group in zone 3 is near,
        // one in zone 2 is not. An empty mask lets every group through.
        return structureZones == 0 || (structureZones >> zoneOf(group) & 1) != 0;
    };
    const auto troops = std::ranges::find_if(
        own, [&](const TargetGroup& group) { return (group.classifyFlags & leaders) && isNear(group); });
    const TargetGroup* assisted = troops == own.end() ? nullptr : &*troops;
    // No leader is near, so the zone holding the most own units decides, and its first group
    // stands for it.
    if (!assisted) {
        std::array<std::size_t, 32> unitsInZone{};
        std::array<const TargetGroup*, 32> firstInZone{};
        for (const TargetGroup& group : own) {
            if (!isNear(group)) continue;
            unitsInZone[zoneOf(group)] += group.units.size();
            if (!firstInZone[zoneOf(group)]) firstInZone[zoneOf(group)] = &group;
        }
        std::size_t most = 0;
        for (std::size_t zone = 0; zone < unitsInZone.size(); ++zone) {
            // On a tie the higher zone wins: 3 units each in zones 1 and 4 give 4. With no group
            // near, this ends at zone 31, whose first group is null, and the result is empty.
            if (unitsInZone[zone] >= unitsInZone[most]) most = zone;
        }
        assisted = firstInZone[most];
    }
    if (!assisted) return {};
    const auto structure = std::ranges::find_if(targets, [&](const TargetGroup& group) {
        // A hall is accepted only when there is no other structure at all; otherwise the structure
        // must share the zone of the assisted group.
        return group.isStructure && (group.isHall ? structureZones == 0 : group.pathZone == assisted->pathZone);
    });
    // Both pointers lead into the caller's lists and hold only as long as those stay unchanged.
    return {assisted, structure == targets.end() ? nullptr : &*structure};
}

} // namespace ZOLBattle
