// A behaviour tree's queues: plans of several cards, each with the target or place that is worked out in its turn.
#include "battle/ai/AttackUtil.h"
#include "battle/ai/BattleB3Agent.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "battle/units/DeployZone.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"

#include <algorithm>

namespace ZOLBattle {

// Carries plans of several cards from choice to play. setStrategy fills a queue and picks at once;
// pickFromQueue works out slot, target and place for the current card; playFromQueue puts it down
// and moves on to the next. The queues are kept by ID and shared with the nodes that set targets,
// which store a unit's key in targetIdx for the attack to follow. A plan that can't go on is
// reset, while one that waits for time or energy stays.
static FPVec3 onGround(const FPVec2& p) { return {p.x, Fix64::Zero, p.y}; }

// Makes the queue when the ID is new. pickFromQueue and playFromQueue use find() instead, so for
// them an unknown ID is an error.
QueueStrategyInfo& BattleB3Agent::queue(const std::string& id) {
    QueueStrategyInfo* found = queueBestInfo.find(id);
    return found ? *found : queueBestInfo.put(id, {});
}

// ---- filling a queue

Status BattleB3Agent::setStrategy(Parameters& p) {
    // Asks for a random line or area. Other negative values are not drawn but passed on as they
    // are.
    static constexpr std::int32_t kAny = -2;
    const std::string type = p.text("TYPE");
    const BattleScenario::MissionStrategySet* set = bstate->_missionState._strategyMap->find(type);
    if (!set) {
        Log::Error("setStrategy: Missing Strategy Def: " + type);
        return BH_FAILURE;
    }
    std::optional<BattleBotUtils::Cards> cards;
    for (const std::string& id : set->_strategy_id) {
        try {
            const auto strategy = battleDefs().battleStrategyMap[id];
            if (!strategy) throw KeyNotFoundError("no such strategy");
            cards = BattleBotUtils::buildStratCardList2(*bstate, _cardGroups, _tgtGroups, strategy->strategyNodes,
                                                        strategy->_type);
        } catch (const Error& error) {
            // A strategy that fails is logged and passed over. A list built from an earlier ID
            // stays in cards and can still be used.
            Log::Error("setStrategy: failed to find strategy: " + id + "\n" + error.text());
            continue;
        }
        const auto missing = [&](const CardGroupStat& card) {
            return BattleBotUtils::_getValidCardSlotIdx(-1, card.cardID, deck()) < 0;
        };
        // One card that the deck doesn't hold fails the whole node, before the queue is touched.
        if (cards && std::ranges::any_of(*cards, missing)) return BH_FAILURE;
    }
    if (!cards) return BH_FAILURE;

    QueueStrategyInfo& q = queue(p.text("ID"));
    q.initStrategy(*cards);
    const std::int32_t line =
        set->_pathZone == kAny ? bstate->_random.nextInt(bstate->_maxPathZoneID + 1) : set->_pathZone;
    if (line > bstate->_maxPathZoneID) {
        Log::Error("invalid number of pathZones in strategy set");
        return BH_FAILURE;
    }
    // One is drawn in any case.
    const auto zones = static_cast<std::int32_t>(bstate->_areaHintZones.size());
    // The draw does not depend on whether the mission fixes the area, so both cases use up the
    // same number of random draws. Without zones there is no draw.
    const std::int32_t drawn = zones > 0 ? bstate->_random.nextInt(zones) : kAny;
    const std::int32_t areaHint = set->_areaHint == kAny ? drawn : set->_areaHint;
    // Negative values pass this test; getDeployInfo() then finds no zone for them.
    if (areaHint >= zones) {
        Log::Error("invalid number of hintZones in strategy set");
        return BH_FAILURE;
    }
    q.initDeployInfo(line, areaHint, set->_pathZone == kAny);
    // The plan is already stored, so a failure here may just mean that its first card has to wait.
    return pickFromQueue(p);
}

Status BattleB3Agent::setRandomStrategy(Parameters& p) {
    const auto type = drawText(p, "TYPE", "setRandomStrategy");
    if (!type) return BH_FAILURE;
    // setStrategy reads TYPE from the parameters, so the drawn name has to be there before the
    // call.
    p.texts.put("TYPE", *type);
    return setStrategy(p);
}

// ---- the current card

// Keeps the queue while only time or energy is missing.
Status BattleB3Agent::pickFromQueue(Parameters& p) {
    using Type = BattleStrategy::StrategyType;
    const std::string id = p.text("ID");
    QueueStrategyInfo* q = queueBestInfo.find(id);
    if (!q) throw KeyNotFoundError("no queue " + id);
    // The plan hangs on its current card: when that has no slot, the cards after it are dropped as
    // well.
    if (!q->hasNext() || slotOf(*q->getCurrentCard()) < 0) {
        q->reset();
        return BH_FAILURE;
    }
    // A copy, because the calls below may reset the queue, and the type of the card is still
    // needed after that.
    const CardGroupStat card = *q->getCurrentCard();
    if (q->elapsedTime < card.deployWait || energy() < q->energy) return BH_FAILURE;
    const bool ok = card.strategyType == Type::Deploy    ? getDeployInfo(card, *q)
                    : card.strategyType == Type::Attack  ? getAttackInfo(card, *q)
                    : card.strategyType == Type::Defense ? getDefenseInfo(card, *q)
                                                         : false;
    // getDeployInfo() can return true without having set a slot, so the slot is tested as well.
    if (ok && q->hasNext() && q->slotIndx >= 0) return BH_SUCCESS;
    // A defence that found nothing better keeps its plan for the next try. The other types drop
    // theirs, and so does any card that came back without a slot.
    if (ok || card.strategyType != Type::Defense) q->reset();
    return BH_FAILURE;
}

bool BattleB3Agent::getAttackInfo(const CardGroupStat& cg, QueueStrategyInfo& q) {
    const BattleUnitFactory& units = *bstate->_unitFactory;
    // With one zone left the check is skipped, and that zone goes on serving even when its
    // building is gone. strategyAttackPos() throws on an empty list.
    if (_attackZones.size() > 1)
        std::erase_if(_attackZones, [&](const auto& zone) { return !units.getUnit(zone._idkey); });
    const auto utilityOf = [&](Fix64 health, std::int32_t categories) {
        return BattleBotUtils::calculateAttackUtility(*bstate, cg.totalDPS, cg.totalAttack, health, cg.classifyFlags,
                                                      categories);
    };
    const auto placeFor = [&](const FPVec3& target) {
        return onGround(BattleBotUtils::strategyAttackPos(*bstate, _isAttacker, target, _attackZones, cg.placeZone));
    };
    const std::int32_t slot = slotOf(cg);

    // Above 0 a unit has been chosen, by setTarget() or by an earlier pick, and the attack stays
    // with it. 0 and -1 mean that there is none.
    if (q.targetIdx > 0) {
        const BattleUnit* unit = units.getUnit(q.targetIdx);
        const bool alive = unit && !unit->checkFlags(BattleUnit::Flag_Dead) && unit->_health > Fix64::Zero;
        const Fix64 utility =
            alive ? utilityOf(unit->_health, static_cast<std::int32_t>(unit->_unitClass->catFlags)) : Fix64::Zero;
        // The unit is dead, gone or not worth this card. The plan ends here instead of turning to
        // another target.
        if (utility == Fix64::Zero) {
            q.reset();
            q.targetIdx = -1;
            return false;
        }
        if (slot >= 0) {
            q.slotIndx = slot;
            // Taken anew at each pick, as the unit may have moved since the last one.
            q.targetPos = unit->_pos;
            q.score = utility;
            q.nextDeployPos = placeFor(q.targetPos);
            return true;
        }
    }
    bool found = false;
    for (const TargetGroup& group : _tgtGroups) {
        if (q.persistentPathZone >= 0 && q.persistentPathZone != group.pathZone) continue;
        const Fix64 utility = utilityOf(group.totalHealth, group.catFlags);
        // A group has to beat q.score as it stands, so among equals the first one stays.
        if (utility == Fix64::Zero || utility <= q.score || slot < 0) continue;
        q.slotIndx = slot;
        // The group's first unit becomes the target, and the next pick follows that unit through
        // the branch above. This must come before placeFor(), which reads the target position set
        // here.
        q.initTaget(group.units.front(), group.center, utility);
        q.nextDeployPos = placeFor(q.targetPos);
        found = true;
    }
    return found;
}

bool BattleB3Agent::getDefenseInfo(const CardGroupStat& cg, QueueStrategyInfo& q) {
    const TargetGroup* group = threat();
    if (!group || group->isTrap) {
        q.reset();
        // playFromQueue does not play a queue with a negative target.
        q.targetIdx = -1;
        return false;
    }
    Fix64 utility = BattleBotUtils::calculateDefenseUtility(*bstate, cg.totalDPS, cg.totalAttack, group->totalHealth,
                                                            cg.classifyFlags, group->classifyFlags);
    // Against several units the card gains the weight of each of its types that has one: two types
    // with 0.2 and 0.3 add 0.5.
    if (group->units.size() > 1) {
        const UtilityMatrix::Row& weights = battleDefs().utilityMatrix->kGroupUtility;
        for (const UnitClass::Word& word : UnitClass::classifyTypeFlagMap) {
            const auto weight = weights.find(word.value);
            if ((cg.classifyFlags & word.value) && weight != weights.end()) utility += weight->second;
        }
    }
    const std::int32_t slot = slotOf(cg);
    // Measured against bestInfo, not against the queue's own score, so a planned defence has to be
    // better than the single card already chosen.
    if (utility == Fix64::Zero || slot < 0 || utility <= bestInfo.score) return false;
    q.slotIndx = slot;
    q.initTaget(_bestDefTargetIdx, group->center, utility); // here a group, elsewhere a unit
    q.nextDeployPos = onGround(BattleBotUtils::strategyDefensePos(*bstate, _isAttacker, q.targetPos, cg.classifyFlags));
    return true;
}

bool BattleB3Agent::getDeployInfo(const CardGroupStat& cg, QueueStrategyInfo& q) {
    const DeployZone* zone = q.areaHint < 0 ? nullptr : findZone(*bstate, q.areaHint, q.pathZone);
    // Without an area there is no place, and pickFromQueue then drops the plan.
    if (!zone) return false;
    // Taken before the card is looked for, so it happens even when no card fits.
    const FPVec3 place = drawPlace(*zone);
    const auto card = std::ranges::find_if(_cardGroups, [&](const CardGroupStat& held) {
        // Any held card that shares a type flag with the planned one will do, not just that card.
        return (held.classifyFlags & cg.classifyFlags) && slotOf(held) >= 0;
    });
    if (card == _cardGroups.end()) return true;
    q.slotIndx = static_cast<std::int32_t>(card - _cardGroups.begin());
    // 0 passes the target test in playFromQueue, and getAttackInfo() does not take it for a unit.
    q.targetIdx = 0;
    q.nextDeployPos = place;
    q.score = Fix64::Zero;
    return true;
}

Status BattleB3Agent::playFromQueue(Parameters& p) {
    std::string id = p.text("ID");
    if (id == "any") { // the first that defends, else the last one
        id.clear();
        // Sorted, so that the choice does not depend on the order inside the map.
        for (const std::string& key : sortedKeys(queueBestInfo)) {
            const QueueStrategyInfo& q = queueBestInfo[key];
            if (!q.hasNext()) continue;
            id = key;
            if (q.getCurrentCard()->strategyType == BattleStrategy::StrategyType::Defense) break;
        }
        if (id.empty()) return BH_FAILURE;
    }
    QueueStrategyInfo* q = queueBestInfo.find(id);
    if (!q) {
        Log::Error("playFromQueue: Missing QueueStrategyInfo: " + id);
        return BH_FAILURE;
    }
    if (q->hasNext() && q->targetIdx >= 0) {
        // Too little energy keeps the plan. A missing target or a failed placement goes on to the
        // reset below.
        if (energy() < q->energy) return BH_FAILURE;
        const CardGroupStat& card = *q->getCurrentCard();
        FPVec2 pos{q->nextDeployPos.x, q->nextDeployPos.z};
        // A strike's place is worked out again from the target position, whatever kind of card the
        // plan made of it.
        if (card.classifyFlags & UnitClass::kClassifyFlag_IsStrike)
            pos = BattleBotUtils::strategyDefensePos(*bstate, _isAttacker, q->targetPos, card.classifyFlags);
        if (place(slotOf(card), pos.x, pos.y)) {
            q->nextCard();
            _deployedUnit = true;
            return BH_SUCCESS;
        }
    }
    // Also reached when the card could not be placed: the rest of the plan goes with it.
    q->reset();
    return BH_FAILURE;
}

Status BattleB3Agent::isQueueEmpty(Parameters& p) {
    // An ID not seen before gets an empty queue here, and the answer is success.
    QueueStrategyInfo& q = queue(p.text("ID"));
    if (q.cards.empty()) return BH_SUCCESS;
    if (q.hasNext() && slotOf(*q.getCurrentCard()) >= 0) return BH_FAILURE;
    // The question changes the queue: a plan whose current card has no slot is dropped, so that a
    // new one can be set.
    q.reset();
    return BH_SUCCESS;
}

// ---- targets

void BattleB3Agent::setTarget(const std::string& queueID, const BattleUnit& unit) {
    QueueStrategyInfo& q = queue(queueID);
    q.reset();
    // Set after the reset, which therefore cannot undo it. getAttackInfo() takes the index as the
    // unit to attack.
    q.targetIdx = unit._idkey;
}

// The enemy with the most health, or with the least.
Status BattleB3Agent::pickTarget(Parameters& leaf) {
    const Parameters p = withReplaced(leaf, "pickTarget");
    const std::string id = p.text("ID", ""), tag = p.text("TAG", ""), typeID = p.text("UNITTYPEID", "");
    const BattleUnit* chosen = nullptr;
    if (!tag.empty()) {
        // A tag decides by itself; side, type and health are not looked at.
        chosen = bstate->_unitFactory->getUnitByName(tag);
    } else {
        const bool strongest = p.number("MAXHEALTH", 0) != 0;
        if (!p.has("TYPE")) throw KeyNotFoundError("missing parameter TYPE"); // even when the id decides
        const std::int32_t type = parseUnitType(p.text("TYPE", ""));
        // All bits set lets through units with at least one class flag. A type ID is the narrower
        // test, so it switches the flag test off.
        const std::int32_t mask = type < 0 || !typeID.empty() ? -1 : type;
        const std::uint32_t enemies =
            BattleUnit::getEnemyFlags(_isAttacker ? BattleUnit::Flag_Attacker : BattleUnit::Flag_Opponent);
        Fix64 best = strongest ? Fix64::Zero : Fix64::MaxValue;
        for (const auto& unit : bstate->_unitFactory->getUnits()) {
            const UnitClass& unitClass = *unit->_unitClass;
            if (!unit->checkAnyFlag(enemies) || !(unitClass.classifyFlags & mask)) continue;
            if (!typeID.empty() && unitClass.id.baseType != typeID) continue;
            // Strict, so the first of equals stays: with healths of 300, 500 and 500 the strongest
            // is the second unit.
            if (strongest ? unit->_health <= best : unit->_health >= best) continue;
            best = unit->_health;
            chosen = unit.get();
        }
    }
    if (!chosen) return BH_FAILURE;
    // Checked after the search, so a missing ID shows only when there is a unit to store.
    if (id.empty()) throw KeyNotFoundError("missing parameter ID");
    setTarget(id, *chosen);
    return BH_SUCCESS;
}

// The unit nearest to the middle of an area, of those that are in it.
Status BattleB3Agent::unitInArea(Parameters& leaf) {
    const Parameters p = withReplaced(leaf, "unitInArea");
    const std::int32_t areaHint = p.number("AREAHINT", -1), pathZone = p.number("PATHZONE", -1);
    if (areaHint < 0) return BH_FAILURE;
    const std::string id = p.text("ID", ""), tag = p.text("TAG", ""), typeID = p.text("UNITTYPEID", "");
    const std::string type = p.text("TYPE", ""), attacker = p.text("ATTACKER", "");
    // Without ATTACKER the mask covers both sides.
    const std::uint32_t sides = attacker.empty() ? BattleUnit::Flag_AttackSideMask : parseAtkType(attacker);
    const std::int32_t kind = type.empty() ? -1 : parseUnitType(type);
    const std::int32_t mask = kind < 0 || !typeID.empty() ? -1 : kind;
    BattleUnit* named = tag.empty() ? nullptr : bstate->_unitFactory->getUnitByName(tag);
    if (!tag.empty() && !named) return BH_FAILURE;

    const BattleUnit* chosen = nullptr;
    Fix64 best = Fix64::MaxValue;
    const auto consider = [&](const DeployZone& zone, const BattleUnit& unit) {
        const UnitClass& unitClass = *unit._unitClass;
        if (!(unit.getAttackerFlags() & sides) || !(unitClass.classifyFlags & mask)) return;
        if (!typeID.empty() && unitClass.id.baseType != typeID) return;
        const FPVec3 center = onGround(zone._boundsCenter);
        const Fix64 distance = FPVec3::DistanceSq2D(unit._pos, center);
        // Two circles touch when the distance is at most the sum of the radii; both sides are
        // squared to avoid a root. Radii of 1 and 4 allow a squared distance of 25. A unit that is
        // considered twice changes nothing, as its distance is then no longer below the best.
        if (distance > Fix64::Sq(unitClass.radius + zone._boundsRadius) || distance >= best) return;
        // A unit on or past the border still reads a cell of the grid.
        const std::int32_t x = std::clamp(static_cast<std::int32_t>(unit._pos.x), 0, bstate->_gridSizeX - 1);
        const std::int32_t z = std::clamp(static_cast<std::int32_t>(unit._pos.z), 0, bstate->_gridSizeY - 1);
        const std::uint32_t hints = bstate->getAreaHint(x, z);
        // Either test is enough: the unit's cell carries the bit of this area, or its circle
        // touches the zone's box. The mask keeps the shift below 32, so areas 1 and 33 share a
        // bit.
        if (!(hints >> (areaHint & 31) & 1) &&
            !AttackUtil::collideCircleAABB2D(unit._pos, unitClass.radius, center, zone._boundsHalfX, zone._boundsHalfY))
            return;
        chosen = &unit;
        best = distance;
    };
    for (const auto& zone : bstate->_areaHintZones) {
        // A negative path zone takes the area's zones on all lines.
        if (zone->_areaHint != areaHint || (pathZone >= 0 && zone->_pathZone != pathZone)) continue;
        if (named) {
            consider(*zone, *named);
        } else {
            const FPVec3 center = onGround(zone->_boundsCenter);
            for (const BattleUnit* unit : bstate->_unitFactory->_unitHash->findUnitsUnique(center, zone->_boundsRadius))
                consider(*zone, *unit);
        }
        for (const BattleUnit* unit : bstate->_unitFactory->getStructures()) consider(*zone, *unit);
    }
    if (!chosen) return BH_FAILURE;
    // Without an ID the node only answers the question and leaves the queues alone.
    if (!id.empty()) setTarget(id, *chosen);
    return BH_SUCCESS;
}

} // namespace ZOLBattle
