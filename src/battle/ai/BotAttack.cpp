// How a behaviour tree's agent attacks: plans of several cards, help for own troops, single cards.
#include "battle/ai/BattleB3Agent.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/units/DeployZone.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"
#include "defs/CardDef.h"

#include <algorithm>

namespace ZOLBattle {

// ---- plans of several cards

Status BattleB3Agent::hasStrategy(Parameters&) {
    // newAssistStrategy puts no cards in the list, so assisting doesn't count as a strategy under
    // way and is weighed again on the next call.
    if (_curStratIdx < static_cast<std::int32_t>(_curStratCardList.size())) return BH_SUCCESS;
    _clearCurAtkStrat();
    _minEnergy = Fix64::Zero;
    return BH_FAILURE;
}

Status BattleB3Agent::setAtkStrategy(Parameters& p) {
    static constexpr Fix64 kWithoutStrategy{6};
    if (hasStrategy(p) == BH_FAILURE) {
        // The plans are tried in a fixed order and the first that succeeds ends the search:
        // assisting, siege, tank, build-up.
        if (newAssistStrategy(p) == BH_SUCCESS) {
            Log::Info("newAssistStrategy");
        } else if (siegeStrategy(p) != BH_SUCCESS && tankStrategy(p) != BH_SUCCESS &&
                   build_upStrategy(p) != BH_SUCCESS) {
            _minEnergy = kWithoutStrategy;
            return BH_FAILURE;
        }
    }
    // Success doesn't mean that a card is ready. continueStrategy may leave bestInfo without a
    // slot while energy or time is still lacking.
    continueStrategy(p);
    return BH_SUCCESS;
}

Status BattleB3Agent::genericStrategy(const std::string& s_name) {
    const auto strategy = battleDefs().battleStrategyMap[s_name];
    if (!strategy) throw KeyNotFoundError("no strategy " + s_name);
    auto list = BattleBotUtils::buildStratCardList(_cardGroups, strategy->strategyNodes,
                                                   BattleStrategy::StrategyType::None, _reqEnergy);
    if (!list) return BH_FAILURE;
    // Saving up starts with a share of the plan's cost, capped by what the deck can hold. At a
    // threshold of 0.75, a plan for 12 waits for 9; one for 16 would wait for 12, but with a
    // maximum of 10 it starts at 10. Without the cap it would never begin.
    _minEnergy = Fix64::Min(_reqEnergy * _atkStratEnergyThresh, deck().getCurMaxEnergy());
    _curStratCardList = std::move(*list);
    _curStratTime = Fix64::Zero;
    Log::Info("Strategy " + s_name + " succeded");
    return BH_SUCCESS;
}

Status BattleB3Agent::newAssistStrategy(Parameters&) {
    // Cleared before any early return, so that assist can't go on with groups from an earlier
    // call.
    _assistGroup = _assistGroupTarget = std::nullopt;
    if (!_ourHasDynUnits) return BH_FAILURE;
    const auto [group, structure] = BattleBotUtils::findAssisted(_ourDynGroups, _tgtGroups, kTank);
    _minEnergy = Fix64(group ? 3 : 5);
    // Copied, since findAssisted returns pointers into the group lists.
    if (group) _assistGroup = *group;
    if (!structure) return BH_FAILURE;
    _assistGroupTarget = *structure;
    Log::Info("Assisting troops");
    return BH_SUCCESS;
}

Status BattleB3Agent::continueStrategy(Parameters&) {
    // Every path returns success, so an untouched bestInfo is the sign that nothing should be
    // played now.
    bestInfo = BestTargetInfo();
    if (energy() < _minEnergy) return BH_SUCCESS;
    if (_curStratCardList.empty()) {
        if (_assistGroup && _assistGroupTarget) assist();
    } else if (const auto next = static_cast<std::size_t>(_curStratIdx); next >= _curStratCardList.size()) {
        _clearCurAtkStrat();
    } else {
        const CardGroupStat card = _curStratCardList[next];
        // playCard sets _curStratTime to zero, so the wait counts from the previous card of the
        // plan.
        if (energy() >= card.energyCost && _curStratTime >= card.deployWait) aimStrategy(card);
    }
    return BH_SUCCESS;
}

// The first card chooses the structure that all go for.
void BattleB3Agent::aimStrategy(const CardGroupStat& card) {
    const std::int32_t slot = slotOf(card);
    // No target yet. If the card has no slot, the loop doesn't run and the choice is left to a
    // later call.
    if (_curStratTgtUnitId < 1) {
        const bool isWave = bstate->_missionState._isWave;
        for (std::size_t i = 0; i < _tgtGroups.size() && slot >= 0; ++i) {
            const TargetGroup& group = _tgtGroups[i];
            if (!(isWave ? group.isHall : group.isStructure)) continue;
            const Fix64 score = card.totalDPS / group.totalHealth;
            const bool onLine = bestInfo.pathZone != _deployPathZone && group.pathZone == _deployPathZone;
            if (!isWave && score <= bestInfo.score && !onLine) continue;
            bestInfo.init(slot, card.classifyFlags, static_cast<std::int32_t>(i), group.center, score, group.pathZone,
                          card.placeZone);
            // The group's first unit stands for it from now on: its id can be looked up again
            // later, whereas an index into _tgtGroups needn't stay valid.
            _curStratTgtUnitId = group.units.front();
        }
        return;
    }
    const BattleUnit* unit = bstate->_unitFactory->getUnit(_curStratTgtUnitId);
    // The plan was made for this one target, so its death drops the remaining cards too.
    if (!unit || unit->checkFlags(BattleUnit::Flag_Dead) || unit->_health <= Fix64::Zero)
        _clearCurAtkStrat();
    else if (slot >= 0)
        bestInfo.init(slot, card.classifyFlags, -1, unit->_pos, card.totalDPS / unit->_health, lineUnder(*unit),
                      card.placeZone);
}

void BattleB3Agent::assist() {
    // Both optional groups must be set, which continueStrategy checks. The card with the most
    // damage per second for its target's health wins, strikes and tanks aside.
    for (const CardGroupStat& card : _cardGroups) {
        if (card.classifyFlags & (kStrike | kTank)) continue;
        const Fix64 score = card.totalDPS / _assistGroupTarget->totalHealth;
        const std::int32_t slot = slotOf(card);
        if (score > bestInfo.score && slot >= 0)
            bestInfo.init(slot, card.classifyFlags, -1, _assistGroupTarget->center, score, _assistGroupTarget->pathZone,
                          PlaceZone::AutoBuildUp);
    }
}

// ---- single cards

// A strike goes for the enemies on whom it does best.
void BattleB3Agent::aimCard(const CardGroupStat& card, std::int32_t slot, std::optional<std::int32_t> line) {
    for (std::size_t i = 0; i < _tgtGroups.size(); ++i) {
        const TargetGroup& group = _tgtGroups[i];
        const Fix64 utility = BattleBotUtils::calculateAttackUtility(
            *bstate, card.totalDPS, card.totalAttack, group.totalHealth, card.classifyFlags, group.catFlags);
        // bestInfo carries over from card to card, so calling this for several cards finds the
        // best pair of card and group. The caller has to reset it first.
        if (utility > bestInfo.score)
            bestInfo.init(slot, card.classifyFlags, static_cast<std::int32_t>(i), group.center, utility,
                          line.value_or(group.pathZone), PlaceZone::SurroundUnit);
    }
}

Status BattleB3Agent::pickCard(Parameters& p) {
    bestInfo = BestTargetInfo();
    FPVec3 place;
    std::int32_t line = 0;
    // Without a zone, the place keeps its default and the line is 0. The zone is tied to the
    // deployment line only when _forceZone is set.
    const DeployZone* zone = bstate->_areaHintZones.empty()
                                 ? nullptr
                                 : findZone(*bstate, p.number("AREAHINT"), _forceZone ? _deployPathZone : -1);
    if (zone) {
        place = drawPlace(*zone);
        line = zone->_pathZone;
    }
    const std::int32_t type = parseUnitType(p.text("TYPE"));
    if (type == -2) return BH_FAILURE;
    for (const CardGroupStat& card : _cardGroups) {
        // A type of -1 admits every card; otherwise the card must have all bits of the type, not
        // just one.
        if (type != -1 && (card.classifyFlags & type) != type) continue;
        const std::int32_t slot = slotOf(card);
        if (slot < 0) continue;
        // Other cards take the drawn place with a score of zero, so a strike that comes after them
        // needs only a utility above zero to take over.
        if (card.classifyFlags & kStrike)
            aimCard(card, slot, line);
        else
            bestInfo.init(slot, card.classifyFlags, -1, place, Fix64::Zero, line, PlaceZone::SurroundUnit);
    }
    return bestInfo.slotIdx >= 0 ? BH_SUCCESS : BH_FAILURE;
}

Status BattleB3Agent::pickRandomCard(Parameters& p) {
    std::vector<std::pair<std::string, std::int32_t>> choices;
    const std::int32_t size = p.number("SIZE");
    for (std::int32_t i = 0; i < size; ++i) {
        const std::string type = "TYPE" + std::to_string(i), hint = "AREAHINT" + std::to_string(i);
        // A SIZE of 3 reads TYPE0 to TYPE2 with their hints. An incomplete pair is logged and left
        // out of the draw.
        if (p.texts.find(type) && p.numbers.find(hint))
            choices.emplace_back(p.texts[type], p.numbers[hint]);
        else
            Log::Error("Missing properties: " + type + " or " + hint + " in pickRandomCard");
    }
    if (choices.empty()) return BH_FAILURE;
    const std::int32_t drawn = bstate->_random.nextInt(static_cast<std::int32_t>(choices.size()));
    const auto& [type, hint] = choices[static_cast<std::size_t>(drawn)];
    // pickCard reads these two keys, so the drawn pair is written back into the parameters before
    // the call.
    p.texts.put("TYPE", type);
    p.numbers.put("AREAHINT", hint);
    return pickCard(p);
}

Status BattleB3Agent::playCard(Parameters&) {
    static constexpr Fix64 kAtkStratEnergyThresh{0.75f};
    const SlotCard* held = deck().getSlotCard(bestInfo.slotIdx);
    if (!held) return BH_FAILURE;
    const auto card = held->card; // null in a slot that has been emptied: the place is drawn all the same
    const MissionState& mission = bstate->_missionState;
    const FPVec2 pos = BattleBotUtils::calcPlacePos(
        *bstate, bstate->_random, _isAttacker, bestInfo.targetPos,
        mission._isWave || mission._isEscort ? _deployPathZone : bestInfo.pathZone, bestInfo.placeZone,
        bestInfo.slotClassifyFlags, card.get(), _ourDynGroups, _tgtGroups, mission._mission);
    // A refused placement changes no timers or plan, so the same card is still next.
    if (!place(bestInfo.slotIdx, pos.x, pos.y)) return BH_FAILURE;
    _timeSinceLastDeploy = _randomDelay = Fix64::Zero;
    _deployedCards++;
    _deployedUnit = true;
    if (!_curStratCardList.empty()) {
        _curStratTime = Fix64::Zero;
        const auto next = static_cast<std::size_t>(++_curStratIdx);
        // After the first card the plan no longer saves up for the whole, only for the cost of the
        // next card.
        if (next < _curStratCardList.size())
            _minEnergy = _curStratCardList[next].energyCost;
        else
            _clearCurAtkStrat();
    }
    _atkStratEnergyThresh = kAtkStratEnergyThresh;
    return BH_SUCCESS;
}

Status BattleB3Agent::useAbility(Parameters&) {
    bestInfo = BestTargetInfo();
    for (const CardGroupStat& card : _cardGroups) {
        if (card.abilityType == 0 || !card.hideCard) continue;
        if (std::ranges::any_of(card.unitClasses, [](const auto& unitClass) { return unitClass->friendly; })) continue;
        const std::int32_t slot = slotOf(card);
        // Without a line of its own, the ability takes that of the group it is aimed at.
        if (slot >= 0) aimCard(card, slot, std::nullopt);
    }
    if (bestInfo.slotIdx < 0) return BH_FAILURE;
    // Goes straight to the centre of the target, without calcPlacePos, and leaves the deployment
    // counters and the plan alone.
    return place(bestInfo.slotIdx, bestInfo.targetPos.x, bestInfo.targetPos.z) ? BH_SUCCESS : BH_FAILURE;
}

Fix64 BattleB3Agent::pickCardUtility() {
    // A random utility from 0 to one less than the number of slots; setStrategyUtility draws
    // likewise by the number of strategies.
    return Fix64(bstate->_random.nextInt(static_cast<std::int32_t>(deck()._curCards.size())));
}

Fix64 BattleB3Agent::setStrategyUtility() {
    return Fix64(bstate->_random.nextInt(bstate->_missionState._strategyMap->size()));
}

// ---- lines

Status BattleB3Agent::pickRandomLine(Parameters&) {
    _deployPathZone = drawLine();
    return BH_SUCCESS;
}

Status BattleB3Agent::pickRandomAttackLine(Parameters&) {
    std::vector<std::int32_t> open;
    for (std::int32_t line = 0; line <= bstate->_maxPathZoneID; ++line) {
        if (std::ranges::none_of(_tgtGroups,
                                 [&](const TargetGroup& group) { return group.isStructure && group.pathZone == line; }))
            _blockedLines.insert(line);
        if (!_blockedLines.contains(line)) open.push_back(line);
    }
    const auto count = static_cast<std::int32_t>(open.size());
    _deployPathZone = open.empty() ? 0 : open[static_cast<std::size_t>(bstate->_random.nextInt(count))];
    return BH_SUCCESS;
}

// While the unit is healthy, nothing on its line but halls is attacked.
Status BattleB3Agent::ignorePathZone(Parameters& p) {
    const std::string name = p.texts.find("name") ? p.text("name") : p.text("NAME");
    const std::int32_t hpp = p.number("HPP");
    const BattleUnit* unit = bstate->_unitFactory->getUnitByName(name);
    // Compares percentages without dividing. With 2000 full health and an HPP of 50, the line is
    // ignored at 1001 health, but no longer at 1000. An unknown unit changes nothing.
    if (!unit || Fix64(100) * unit->_health <= Fix64(hpp) * unit->_unitClass->fpHealth) return BH_SUCCESS;
    const std::int32_t line = lineUnder(*unit);
    std::erase_if(_tgtGroups, [&](const TargetGroup& group) { return group.pathZone == line && !group.isHall; });
    _blockedLines.insert(line);
    return BH_SUCCESS;
}

} // namespace ZOLBattle
