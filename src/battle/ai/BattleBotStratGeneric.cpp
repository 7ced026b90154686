/*
 * Plays cards as a small state machine: it waits until the other side has a moving unit or a few
 * seconds are over, then decides every half second. A decision collects the other side's groups,
 * lets defend look for an answer first, and turns to attack only when defend has chosen no card.
 * Both leave their choice in decision.best, and play places that card and moves the running attack
 * on. The attack is kept in the _curStrat fields between decisions, and a defence clears it.
 */
#include "battle/ai/BattleBotStratGeneric.h"

#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/sim/VerifyRecord.h"
#include "defs/BattleTiming.h"
#include "defs/CardDef.h"

#include <algorithm>
#include <array>

namespace ZOLBattle {

static constexpr Fix64 kUpdateFreq = Fix64::Half; // seconds between two decisions
// Used as a mask: one of the two flags is enough to match.
static constexpr std::int32_t kUnitOrTank = UnitClass::kClassifyFlag_IsUnit | UnitClass::kClassifyFlag_IsTank;

void BattleBotStratGeneric::init(const BattlePlayer& playerInfo) {
    _isAttacker = playerInfo._isAttacker;
    _updateFreq = kUpdateFreq;
    _curPlan = PlanType::Init;
}

void BattleBotStratGeneric::update(BattleSim& sim, BattleState& bstate) {
    switch (_curPlan) {
    case PlanType::Init: _setPlanType(bstate, PlanType::WaitOp); break;
    case PlanType::Default: _updatePlanType_Default(sim, bstate); break;
    case PlanType::WaitOp: _updatePlanType_WaitOp(bstate); break;
    }
}

void BattleBotStratGeneric::_setPlanType(BattleState& bstate, PlanType t) {
    _updateFreq = kUpdateFreq;
    _curPlan = t;
    // A random fraction of 0.5 makes the wait 3.5 seconds.
    if (t == PlanType::WaitOp) _planTime = Fix64::One * bstate._random.nextFPFloat() + Fix64::Three;
}

// Until the other side shows a unit that moves, or some seconds have passed.
void BattleBotStratGeneric::_updatePlanType_WaitOp(const BattleState& bstate) {
    _updateFreq -= BattleTiming::kFrameTime;
    _planTime -= BattleTiming::kFrameTime;
    // Once the time is up, this block is skipped and the plan changes whether or not a unit has
    // been seen.
    if (_planTime > Fix64::Zero) {
        if (_updateFreq > Fix64::Zero) return;
        _updateFreq = kUpdateFreq;
        bool hasDynamicUnits = false;
        // The groups themselves are dropped; only the flag that the search sets is of use here.
        BattleBotUtils::findTargetGroups(bstate, _isAttacker, false, hasDynamicUnits);
        if (!hasDynamicUnits) return;
    }
    // A full interval is set again, so the first decision comes half a second after the wait ends.
    _updateFreq = kUpdateFreq;
    _curPlan = PlanType::Default;
}

void BattleBotStratGeneric::_clearCurAtkStrat() {
    _curStratCardList.clear();
    _curStratTime = Fix64::Zero;
    _curStratIdx = 0;
    _curStratTgtUnitId = 0;
}

// ---- decisions

void BattleBotStratGeneric::_updatePlanType_Default(BattleSim& sim, BattleState& bstate) {
    // Counted before the early return, so that it grows every frame. continueStrat compares it
    // with a card's deployWait in seconds, and counting only at decisions would make it run far
    // too slowly.
    _curStratTime += BattleTiming::kFrameTime;
    _updateFreq -= BattleTiming::kFrameTime;
    if (_updateFreq > Fix64::Zero) return;
    _updateFreq = kUpdateFreq;

    bool moving = false;
    Decision decision{bstate, _isAttacker ? *bstate._atkDeck : *bstate._opDeck, {}, {}, {}, {}};
    decision.targets = BattleBotUtils::findTargetGroups(bstate, _isAttacker, false, moving);
    if (decision.targets.empty()) {
        sim._dbgLog.addEntry(bstate._curFrame, "no targets");
        return;
    }
    defend(decision);
    const bool defends = decision.best.slotIdx >= 0;
    // The running attack is given up as soon as a defence card is chosen, even if play then fails
    // to place it.
    if (defends) _clearCurAtkStrat();
    // findTargetGroups leaves out the side it is given, so the negated flag yields this side's own
    // units. They are gathered even when defending, because play needs them to find a place.
    decision.own = BattleBotUtils::findTargetGroups(bstate, !_isAttacker, true, moving);
    if (!defends) attack(decision);
    if (!decision.message.empty()) sim._dbgLog.addEntry(bstate._curFrame, decision.message);
    if (decision.best.slotIdx >= 0) play(sim, decision);
}

void BattleBotStratGeneric::play(BattleSim& sim, Decision& decision) {
    static constexpr Fix64 kAtkStratEnergyThresh{0.75f};
    BattleState& bstate = decision.bstate;
    const BestTargetInfo& best = decision.best;
    // Fetched ahead of placeSquad, so that the log line below doesn't depend on what the placement
    // does to the slot.
    const auto card = decision.deck.getSlotCard(best.slotIdx)->card;
    const FPVec2 pos = BattleBotUtils::calcPlacePos(bstate, bstate._random, _isAttacker, best.targetPos, best.pathZone,
                                                    best.placeZone, best.slotClassifyFlags, card.get(), decision.own,
                                                    decision.targets, BattleBotUtils::MissionType::None);
    // A refused placement changes neither the attack's position nor its clock, so the same step is
    // still due at the next decision.
    if (!bstate.placeSquad(best.slotIdx, pos.x, pos.y, _isAttacker, _isAttacker ? 0 : 1, true, Fix64::Zero)) return;
    sim._dbgLog.addEntry(bstate._curFrame, "use card: " + card->id.ToString());
    if (isStratRunning()) {
        _curStratTime = Fix64::Zero;
        // After a defence the list is already empty, so only cards of the attack itself count
        // here. The last one clears the list, which keeps _curStratIdx within it while an attack
        // runs.
        if (++_curStratIdx >= static_cast<std::int32_t>(_curStratCardList.size())) _clearCurAtkStrat();
    }
    // From the first card played, whatever its purpose, an attack may start with 75% of its cost
    // instead of the initial 90%.
    _atkStratEnergyThresh = kAtkStratEnergyThresh;
}

// ---- defence

void BattleBotStratGeneric::defend(Decision& decision) const {
    static constexpr Fix64 kTooClose = Fix64::FromRaw(0x66666681);
    static constexpr std::int32_t kStrike = UnitClass::kClassifyFlag_IsStrike, kArea = UnitClass::kClassifyFlag_IsAOE;
    std::int32_t index = -1;
    const Fix64 danger = BattleBotUtils::calcDefScore(decision.bstate, _isAttacker, decision.targets, index);
    if (index < 0 || danger < kTooClose) return;
    const TargetGroup& group = decision.targets[static_cast<std::size_t>(index)];
    // No cards of the queue are asked for, since a defence has to be played from the hand at once.
    const Cards cards = BattleBotUtils::calcCardGroupStats(decision.bstate, decision.deck, 0);

    const auto tryCards = [&](const char* message, PlaceZone zone, const auto& suits, bool watchCost = false) {
        // The calls below stand in order of preference: the first kind that yields a card ends the
        // search, even if a later kind would score higher. Within one kind the most damage per
        // point of the group's health wins, and on a tie the earlier card stays.
        if (decision.best.slotIdx >= 0) return;
        for (const CardGroupStat& card : cards) {
            if (!suits(card)) continue;
            // Against a group that cost 3, a card for 5 is still fine, as 5 − 3 isn't above 2,
            // while one for 6 scores zero. A group whose cost is zero sets no limit.
            const bool tooDear =
                watchCost && group.totalCost > Fix64::Zero && card.energyCost - group.totalCost > Fix64::Two;
            const Fix64 score = tooDear ? Fix64::Zero : card.totalDPS / group.totalHealth;
            if (score <= decision.best.score) continue;
            decision.best.init(card.slotIdx, card.classifyFlags, index, group.center, score, group.pathZone, zone);
            decision.message = message;
        }
    };
    const auto reaches = [&](const CardGroupStat& card) { return !(card.noAirAttack && group.isFlyingOnly); };
    // Units that can no longer be found are not counted, so the result may be smaller than
    // group.units.
    const auto onGround = std::ranges::count_if(group.units, [&](std::int32_t id) {
        const BattleUnit* unit = decision.bstate._unitFactory->getUnit(id);
        return unit && !(unit->_unitClass->catFlags & UnitClass::kCatFlag_Air);
    });

    if (onGround >= 3)
        tryCards(
            "def: proj attack", PlaceZone::SurroundUnit,
            [](const CardGroupStat& card) { return (card.classifyFlags & kStrike) != 0; }, true);
    if (group.units.size() >= 3)
        tryCards("def: aoe attack", PlaceZone::SideDef, [&](const CardGroupStat& card) {
            // The mask demands the area flag and the absence of the strike flag in one comparison.
            return (card.classifyFlags & (kStrike | kArea)) == kArea && reaches(card);
        });
    const auto withoutStrike = [&](const CardGroupStat& card) {
        return !(card.classifyFlags & kStrike) && reaches(card);
    };
    if (group.classifyFlags & kUnitOrTank)
        tryCards("def: squad attack", PlaceZone::SurroundUnit,
                 [&](const CardGroupStat& card) { return withoutStrike(card) && card.unitCount >= 3; });
    // Reached with effect only if no squad was found above: a group that has both kinds of flags
    // is answered by a squad of three or more first, and by one or two units only after that.
    if (group.classifyFlags & kArea)
        tryCards("def: single attack", PlaceZone::SideDef,
                 [&](const CardGroupStat& card) { return withoutStrike(card) && card.unitCount <= 2; });
}

// ---- attack

void BattleBotStratGeneric::attack(Decision& decision) {
    // Two cards of the queue are included, so a plan may name cards that aren't in the hand yet.
    // Their slot is looked up again when their turn comes.
    const Cards cards = BattleBotUtils::calcCardGroupStats(decision.bstate, decision.deck, 2);
    Fix64 required;
    BattleBotUtils::Assisted assisted;
    // A new attack begins only while this side has no moving units. Until the energy suffices,
    // each decision discards the plan and builds it anew from the current cards.
    if (decision.own.empty()) {
        _clearCurAtkStrat();
        required = startStrat(decision, cards);
    } else if (!isStratRunning()) {
        assisted = BattleBotUtils::findAssisted(decision.own, decision.targets, kUnitOrTank);
        // With own troops but no attack under way, 3 energy is enough if there is a group to
        // follow, otherwise 5. Even then a card is played only when that group has a structure as
        // its target.
        required = Fix64(assisted.group ? 3 : 5);
    }
    const Fix64 energy = decision.deck._energy;
    if (energy < required) return;
    if (isStratRunning())
        continueStrat(decision, energy);
    else if (assisted.structure)
        assist(decision, cards, *assisted.structure);
}

Fix64 BattleBotStratGeneric::startStrat(Decision& decision, const Cards& cards) {
    static constexpr Fix64 kWithoutStrat{6};
    // The names share their index with kAtkStrats below, so both must be changed together.
    static const std::array<const char*, 3> kAtkStratNames = {"siege strat", "tank strat", "blitz strat"};
    static const std::int32_t kTroops = kUnitOrTank | UnitClass::kClassifyFlag_IsStrike;
    static const std::array<std::vector<StrategyNode>, 3> kAtkStrats = {{
        {{UnitClass::kClassifyFlag_IsUnit, false, Fix64(0), PlaceZone::Attack},
         {kTroops, true, Fix64(5), PlaceZone::Attack}},
        {{UnitClass::kClassifyFlag_IsTank, false, Fix64(0), PlaceZone::Attack},
         {kTroops, true, Fix64(3), PlaceZone::BackBuildUp}},
        {{kTroops, true, Fix64(0), PlaceZone::AutoBuildUp},
         {kTroops, true, Fix64(5), PlaceZone::AutoBuildUp},
         {kTroops, true, Fix64(5), PlaceZone::AutoBuildUp}},
    }};
    // The order is the preference: the first strategy for which the cards at hand and in the queue
    // fill every step is taken.
    for (std::size_t i = 0; i < kAtkStrats.size(); ++i) {
        Fix64 cost;
        auto list = BattleBotUtils::buildStratCardList(cards, kAtkStrats[i], BattleStrategy::StrategyType::None, cost);
        if (!list) continue;
        _curStratCardList = std::move(*list);
        _curStratTime = Fix64::Zero;
        // Capped because energy can't be waited for beyond the maximum. A plan costing 12 at a
        // share of 0.9 would ask for 10.8; with a maximum of 10 it starts at 10.
        const Fix64 required = Fix64::Min(cost * _atkStratEnergyThresh, decision.deck.getCurMaxEnergy());
        decision.message =
            std::string("starting attack strat: ") + kAtkStratNames[i] + ", minEnergy: " + required.ToString();
        return required;
    }
    return kWithoutStrat;
}

void BattleBotStratGeneric::continueStrat(Decision& decision, Fix64 energy) {
    const auto next = static_cast<std::size_t>(_curStratIdx);
    if (next < _curStratCardList.size()) {
        // A copy on purpose: aimStrat may clear _curStratCardList, and a reference into it would
        // then dangle while the card is still in use.
        const CardGroupStat card = _curStratCardList[next];
        if (energy >= card.energyCost && _curStratTime >= card.deployWait) aimStrat(decision, card);
    }
    if (isStratRunning() && next >= _curStratCardList.size()) {
        _clearCurAtkStrat();
        decision.message = "attack strat complete";
    }
}

// The first card chooses the structure that all go for.
void BattleBotStratGeneric::aimStrat(Decision& decision, const CardGroupStat& card) {
    const BattleUnitFactory& units = *decision.bstate._unitFactory;
    const std::int32_t slot = BattleBotUtils::_getValidCardSlotIdx(card.slotIdx, card.cardID, decision.deck);
    // No target yet, as ids below 1 mean none. The card is the same throughout, so the structure
    // with the least health gets the best score; other groups score zero. The target is kept even
    // if the placement fails, and the retry then goes for the same structure.
    if (_curStratTgtUnitId < 1) {
        for (std::size_t i = 0; i < decision.targets.size(); ++i) {
            const TargetGroup& group = decision.targets[i];
            const Fix64 score = group.isStructure ? card.totalDPS / group.totalHealth : Fix64::Zero;
            // A card that isn't in the hand yet leaves both the choice and the target open for a
            // later decision.
            if (score <= decision.best.score || slot < 0) continue;
            decision.best.init(slot, card.classifyFlags, static_cast<std::int32_t>(i), group.center, score,
                               group.pathZone, card.placeZone);
            _curStratTgtUnitId = group.units.front();
            if (const BattleUnit* unit = units.getUnit(_curStratTgtUnitId))
                decision.message = "attack strat target: " + unit->_unitClass->id.ToString() +
                                   ", id: " + std::to_string(_curStratTgtUnitId);
        }
        return;
    }
    const BattleUnit* target = units.getUnit(_curStratTgtUnitId);
    // The target may have fallen since the last card. The rest of the plan is then dropped rather
    // than aimed at another structure.
    if (!target || target->checkFlags(BattleUnit::Flag_Dead) || target->_health <= Fix64::Zero) {
        _clearCurAtkStrat();
        decision.message = "attack strat canceled (tgt dead)";
        return;
    }
    const FPVec3& pos = target->_pos;
    // The row on the field is the z of a position in space, hence x and z.
    const std::int32_t zone =
        decision.bstate.getPathZone(static_cast<std::int32_t>(pos.x), static_cast<std::int32_t>(pos.z));
    // The index is −1 because the target comes from its unit id, not from a group of this
    // decision.
    if (slot >= 0)
        decision.best.init(slot, card.classifyFlags, -1, pos, card.totalDPS / target->_health, zone, card.placeZone);
}

// ---- help for own troops

void BattleBotStratGeneric::assist(Decision& decision, const Cards& cards, const TargetGroup& structure) {
    for (const CardGroupStat& card : cards) {
        // Unit, tank and strike cards are passed over; what remains is ranked by damage against
        // the structure that the followed group attacks.
        if (card.classifyFlags & (kUnitOrTank | UnitClass::kClassifyFlag_IsStrike)) continue;
        const Fix64 score = card.totalDPS / structure.totalHealth;
        const std::int32_t slot = BattleBotUtils::_getValidCardSlotIdx(card.slotIdx, card.cardID, decision.deck);
        if (score <= decision.best.score || slot < 0) continue;
        decision.best.init(slot, card.classifyFlags, -1, structure.center, score, structure.pathZone,
                           PlaceZone::AutoBuildUp);
        decision.message = "assist zone: " + std::to_string(structure.pathZone);
    }
}

void BattleBotStratGeneric::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotStratGeneric* v, bool write) {
    using G = BattleBotStratGeneric;
    const VerifyRecord verify(b1, b2, v, write);
    // The order of the fields is the layout of the record, with the card list in the middle.
    // Moving one changes what is written and compared.
    verify.fields<&G::_isAttacker, &G::_updateFreq, &G::_curPlan, &G::_planTime>();
    verify.records<&G::_curStratCardList>();
    verify.fields<&G::_curStratTime, &G::_curStratIdx, &G::_curStratTgtUnitId, &G::_atkStratEnergyThresh>();
}

} // namespace ZOLBattle
