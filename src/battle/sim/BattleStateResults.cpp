// When a battle or wave is over, who has won it, and how well.
#include "battle/ai/AICommand.h"
#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "defs/BattleDefs.h"
#include "defs/BattleMode.h"
#include "defs/UnitClass.h"
#include "rules/BattleMissionData.h"
#include "rules/BattleResult.h"

namespace ZOLBattle {

using MissionType = MissionState::MissionType;

// What stands on the field.
struct BattleState::Standing {
    std::int32_t atkStructures = 0, opStructures = 0;
    bool atkHall = false, opHall = false;
    std::int32_t offensiveEscorts = 0; // not of the attacker; they keep an escort mission open
};

// Does nothing until _calcResults has decided. An attacker's win with waves left leads to the next
// wave instead of the end. With three waves and _curWave at 2, _nextWave raises it to 3 and
// returns before it resets _winner, so the check below falls through and the battle ends with the
// attacker still the winner.
void BattleState::updateBattleCompletion(BattleSim& sim, const BattleDef& bdef, bool pauseOnWaveChange) {
    if (_battleComplete || !_calcResults(false)) return;
    if (_winner == kWinResultAttacker && _curWave < bdef.numWaves()) {
        // Cleared before the new wave starts, or the escort and structure rules would read it
        // again and end that wave too.
        _debugNextWave = false;
        _nextWave(sim, bdef, -1, pauseOnWaveChange);
        if (_curWave != bdef.numWaves()) return;
    }
    _setBattleComplete();
}

// Counts afresh from the unit list on each call, so no running totals have to be kept in step with
// births and deaths.
BattleState::Standing BattleState::countStanding() const {
    Standing standing;
    for (const auto& unit : _unitFactory->getUnits()) {
        if (!unit) continue;
        const UnitClass& unitClass = *unit->_unitClass;
        const bool structure = unit->isScored();
        const bool hall = unitClass.catFlags & UnitClass::kCatFlag_Hall;
        if (unit->_flags & BattleUnit::Flag_Attacker) {
            standing.atkStructures += structure;
            // A hall that isn't scored doesn't count as standing.
            standing.atkHall |= structure && hall;
            // Keeps the attacker's units out of the escort sum below, which opponents and units of
            // neither side do reach.
            continue;
        }
        if (unit->_flags & BattleUnit::Flag_Opponent) {
            standing.opStructures += structure;
            standing.opHall |= structure && hall;
        }
        standing.offensiveEscorts += unitClass.escortOffensive;
    }
    return standing;
}

// True means decided, and _winner is written only in that case; on false it keeps its old value.
bool BattleState::_calcResults(bool timeOver) {
    const Standing standing = countStanding();
    // Must come before the switch, because calcStructuresResult sets a beaten side's count back to
    // 0.
    _atkStructCount = standing.atkStructures;
    _opStructCount = standing.opStructures;
    // Without a scenario the battle is judged as Destroy, which goes to the structure rules like
    // the other types not named here.
    switch (_curScenario ? _curScenario->missionType : MissionType::Destroy) {
    case MissionType::Waves: return calcWavesResult(standing, timeOver);
    case MissionType::FirstKill: return calcFirstKillResult();
    case MissionType::Escort: return calcEscortResult(standing, timeOver);
    default: return calcStructuresResult(standing, timeOver);
    }
}

// The attacker defends its hall.
bool BattleState::calcWavesResult(const Standing& standing, bool timeOver) {
    // Tested before the time, so an attacker without a hall loses even when time runs out in the
    // same check.
    if (!standing.atkHall) {
        _winner = kWinResultOp;
        return true;
    }
    // When time is over, a standing hall is enough and finish() isn't asked.
    if (!timeOver && !_missionState.finish()) return false;
    _winner = kWinResultAttacker;
    return true;
}

// Whoever loses a unit first. When time runs out before that, nobody wins.
bool BattleState::calcFirstKillResult() {
    // countDeath raises _unitsDead just for units without an ability type, so the loss of another
    // unit doesn't decide this mission.
    const bool atkLost = _missionState._atkStats._unitsDead > 0;
    const bool opLost = _missionState._opStats._unitsDead > 0;
    if (!atkLost && !opLost) return false;
    // Both sides can lose a unit between two checks; that is a draw, as the order of the deaths
    // isn't known here.
    _winner = atkLost && opLost ? kWinResultDraw : atkLost ? kWinResultOp : kWinResultAttacker;
    return true;
}

// The attacker brings escort units to their goal.
bool BattleState::calcEscortResult(const Standing& standing, bool timeOver) {
    // completed is a part of alive: an escort at its goal is counted in both.
    std::int32_t alive = 0, completed = 0;
    for (const std::string& name : _escortUnits) {
        BattleUnit* unit = _unitFactory->getUnitByName(name);
        if (!unit || unit->checkFlags(BattleUnit::Flag_Dead)) continue;
        alive++;
        const Value atGoal = unit->queryUnit(BattleUnit::Query::EscortComplete);
        completed += atGoal.is<bool>() && atGoal.as<bool>();
    }
    if (timeOver) { // whoever is still on the road isn't through
        // With 3 alive and 1 at the goal, 2 are added to the dead and alive drops to 1. The sum
        // stays in the stats, so calculateStarsEscort counts the late ones as lost too.
        _missionState._atkStats._escortsDead += alive - completed;
        alive = completed;
    }
    // An Escort mission type can only have come from a scenario, so the pointer is set here.
    const BattleScenario& scenario = *_curScenario;
    const std::int32_t rescued = _missionState._atkStats._escortsRescued;
    // Read after the time-over step, so it includes the escorts written off there.
    const std::int32_t dead = _missionState._atkStats._escortsDead;
    const auto decide = [&](bool attackerWins) {
        _winner = attackerWins ? kWinResultAttacker : kWinResultOp;
        return true;
    };

    // An early end by too few escorts or a lost hall goes to the opponent. Only at time over can
    // the attacker still win here: with 1 rescued, 1 at the goal and escortAliveEnd 2, the sum 2
    // is enough.
    if (rescued + alive < scenario.escortAliveReq || !standing.atkHall || timeOver || _debugNextWave)
        return decide(rescued + alive >= scenario.escortAliveEnd && timeOver);
    // If no escort has to survive, it's enough that none is still on the way; that also holds when
    // both counts are 0.
    if (scenario.escortAliveEnd <= 0 && completed == alive) return decide(true);
    // The count from onUnitCreated shows that the opponent did have a hall. Without it, a mission
    // with no such hall would be won at once.
    if (!standing.opHall && _missionState._opStats._commandVehicleCount >= 1) return decide(true);
    // While offensive escorts stand or the loop runs, the result waits until each escort is
    // accounted for: of 3, say 1 dead, 1 rescued and 1 at the goal.
    if (standing.offensiveEscorts > 0 || !_missionState._loopFinished) {
        if (dead + rescued + completed != scenario.escortsTotal) return false;
        return decide(rescued + alive >= scenario.escortAliveEnd);
    }
    // Nothing holds the mission open now, so escorts still on the road count as through: 3 in
    // total less 1 dead gives 2.
    return decide(scenario.escortsTotal - dead >= scenario.escortAliveEnd);
}

// By halls and other structures.
bool BattleState::calcStructuresResult(const Standing& standing, bool timeOver) {
    // Used when no battle mode is set: a side is beaten once its hall or its last scored structure
    // is gone.
    static const BattleMode kDefaultRules = [] {
        BattleMode rules;
        rules.timeoutVictory = false;
        rules.winAtkHall = rules.winOpHall = true;
        rules.winAtkCnt = rules.winOpCnt = 0;
        return rules;
    }();
    const BattleMode& rules = _curBattleMode ? *_curBattleMode : kDefaultRules;
    bool ended = timeOver || _debugNextWave;
    // Comes before the structure checks, so the attacker wins here whatever he has left.
    if (ended && rules.timeoutVictory) {
        _winner = kWinResultAttacker;
        return true;
    }
    // A negative winOpCnt switches the count rule off. The count is set to 0 so that a side beaten
    // by its hall loses the comparison below: without that, 4 structures left would still beat the
    // attacker's 2.
    if ((rules.winOpHall && !standing.opHall) || (rules.winOpCnt >= 0 && standing.opStructures <= rules.winOpCnt)) {
        _opStructCount = 0;
        ended = true;
    }
    // Not an else: if both sides fall in the same check, both counts are 0 and the tie rule below
    // applies.
    if ((rules.winAtkHall && !standing.atkHall) ||
        (rules.winAtkCnt >= 0 && standing.atkStructures <= rules.winAtkCnt)) {
        _atkStructCount = 0;
        ended = true;
    }
    if (!ended) return false;

    const MissionType mission = _curScenario ? _curScenario->missionType : MissionType::Destroy;
    const bool againstPlayer = _syncPVP || _asyncPVP;
    // Here just the opponent's hall decides, so running out of time with it standing is a loss. In
    // the other cases the counts decide, and a tie is a draw between players but the opponent's
    // win otherwise.
    if (mission == MissionType::Destroy && !againstPlayer)
        _winner = standing.opHall ? kWinResultOp : kWinResultAttacker;
    else if (_atkStructCount == _opStructCount)
        _winner = againstPlayer || mission == MissionType::PVP ? kWinResultDraw : kWinResultOp;
    else
        _winner = _atkStructCount > _opStructCount ? kWinResultAttacker : kWinResultOp;
    return true;
}

// ---- the end

void BattleState::_setBattleComplete() {
    if (_battleComplete) return;
    // Comes before the stats, which pass over units flagged dead, so that the losers' collapse is
    // settled by then.
    _setUnitsBattleComplete();
    _setBattleCompleteStats();
    _battleComplete = true;
}

// The winner's units cheer, the losing side's main structures collapse.
void BattleState::_setUnitsBattleComplete() {
    for (const auto& unit : _unitFactory->getUnits()) {
        if (!unit || unit->checkFlags(BattleUnit::Flag_Dead)) continue;
        const bool attacker = unit->checkFlags(BattleUnit::Flag_Attacker);
        if (!attacker && !unit->checkFlags(BattleUnit::Flag_Opponent)) continue;
        // After a draw this is false for both sides, so all their living units are flagged
        // defeated.
        const bool won = _winner == (attacker ? kWinResultAttacker : kWinResultOp);
        unit->setCommand(*this, won ? AICommand::Types::Victory : AICommand::Types::Idle);
        if (won) continue;
        unit->_flags |= BattleUnit::Flag_Defeated;
        // When time ran out the losers' main structures stay standing.
        if (unit->_unitClass->mainStructure && !_battleTimeOver)
            unit->_setDead(*this, 0, BattleUnit::DeathCause::Defeat);
    }
}

void BattleState::_setBattleCompleteStats() {
    if (!_stats._enabled) return;
    const ObjectRef& units = _stats.getCachedStat(BattleStats::StatType::UnitStats);
    for (const auto& unit : _unitFactory->getUnits()) {
        if (!unit || unit->checkFlags(BattleUnit::Flag_Dead)) continue;
        ASObject* record = units->get(std::to_string(unit->_idkey)).object();
        // Units that began neutral have no record, as onUnitCreated makes none for them.
        if (!record) continue;
        // Never below zero: a unit that began with 100 and now has 120 has received 0, not -20.
        const Fix64 received = Fix64::Max(Fix64::Zero, record->get("hpi").as<Fix64>() - unit->_health);
        // At least one frame, so a unit created on this very frame doesn't get a lifetime of zero.
        const std::int64_t lived = std::max<std::int64_t>(1, _curFrame - unit->_createFrame);
        record->put("dr", Value::box(received));
        record->put("lt", Value::box(Fix64(lived) * BattleDefs::kFrameTime));
    }
}

// ---- time and stars

std::int64_t BattleState::getMaxTimeFrames(bool& countDown) const {
    countDown = _curBattleMode && _curBattleMode->countDown;
    return _curBattleMode ? _curBattleMode->maxFrames + _battleTimeExtFrames : 0;
}

std::int64_t BattleState::getBattleDisplayTimeFrames(bool& countDown) const {
    const std::int64_t limit = getMaxTimeFrames(countDown);
    // With a limit of 1800 frames, frame 2000 shows 0 when counting down and 2000 when counting
    // up. getMaxTimeFrames has to run first, since it sets countDown.
    return countDown ? std::max<std::int64_t>(0, limit - _curFrame) : _curFrame;
}

Fix64 BattleState::getBattleDisplayTimeSecs(bool& countDown) const {
    return Fix64(getBattleDisplayTimeFrames(countDown)) * BattleDefs::kFrameTime;
}

// Both sides can earn stars in PVP, but in other missions just the attacker can. FirstKill gives
// none.
BattleState::Stars BattleState::getStarValueUser(bool isUserAttacker) const {
    if (!_curScenario) return Stars::None;
    if (_curScenario->missionType == MissionType::PVP) return calculateStarsPVPUser(isUserAttacker);
    if (!isUserAttacker) return Stars::None;
    bool countDown = false;
    const Fix64 time = getBattleDisplayTimeSecs(countDown);
    const bool won = _winner == kWinResultAttacker;
    switch (_curScenario->missionType) {
    case MissionType::Destroy: return calculateStarsDestroy(won, time);
    case MissionType::Waves: return calculateStarsWaves(won, time);
    case MissionType::Escort: return calculateStarsEscort(won, _missionState._atkStats, _curScenario->escortAliveEnd);
    default: return Stars::None;
    }
}

BattleState::Stars BattleState::calculateStarsDestroy(bool won, Fix64 timeRemaining) const {
    const BattleDefs& defs = *_dataSet->battleDefs;
    if (!won) return Stars::None;
    if (timeRemaining >= defs.starConditionDestroyTimeThree) return Stars::ThreeStar;
    if (timeRemaining >= defs.starConditionDestroyTimeTwo) return Stars::TwoStar;
    // Strictly more than the last limit, unlike the two above, so a win can end without a star.
    return timeRemaining > defs.starConditionDestroyTimeOne ? Stars::OneStar : Stars::None;
}

BattleState::Stars BattleState::calculateStarsWaves(bool won, Fix64 timeRemaining) const {
    if (!won) return Stars::None;
    if (timeRemaining >= _dataSet->battleDefs->starConditionWavesTimeThree) return Stars::ThreeStar;
    // A win with no time left still earns one star.
    return timeRemaining > Fix64::Zero ? Stars::TwoStar : Stars::OneStar;
}

BattleState::Stars BattleState::calculateStarsEscort(bool won, const MissionState::Stats& battleStats,
                                                     std::int32_t escortsAliveReq) const {
    if (!won) return Stars::None;
    if (battleStats._escortCount <= 0 || battleStats._escortsDead == 0) return Stars::ThreeStar;
    const std::int32_t alive = battleStats._escortCount - battleStats._escortsDead;
    // A win alone isn't enough: too few survivors leave no star.
    if (alive < escortsAliveReq) return Stars::None;
    const Fix64 share = _dataSet->battleDefs->starConditionEscortPercentTwo / Fix64(100);
    // With 4 escorts and 50 percent this is 2, so 2 alive give two stars and 1 alive gives one, if
    // the required number allows it.
    const auto twoStars = static_cast<std::int32_t>(Fix64(battleStats._escortCount) * share);
    return alive < std::max(0, twoStars) ? Stars::OneStar : Stars::TwoStar;
}

// By what the other side lost, whoever won.
BattleState::Stars BattleState::calculateStarsPVPUser(bool isUserAttacker) const {
    const MissionState::Stats& lost = isUserAttacker ? _missionState._opStats : _missionState._atkStats;
    // countDeath puts halls under command vehicles and other scored units under support vehicles,
    // so one dead hall outweighs any number of the rest.
    if (lost._commandVehiclesDead >= 1) return Stars::ThreeStar;
    if (lost._supportVehiclesDead > 1) return Stars::TwoStar;
    return lost._supportVehiclesDead == 1 ? Stars::OneStar : Stars::None;
}

std::int32_t BattleState::getNumStars(Stars stars) { return ZOL::countStars(static_cast<std::uint8_t>(stars)); }

BattleResult BattleState::buildUserResult(bool isUserAttacker) const {
    const Stars stars = getStarValueUser(isUserAttacker);
    BattleResult result;
    // False for both sides after a draw, which has its own field.
    result.won = _winner == (isUserAttacker ? kWinResultAttacker : kWinResultOp);
    result.numStars = getNumStars(stars);
    result.rawStarsVal = static_cast<std::int32_t>(stars);
    result.timeover = _battleTimeOver;
    result.draw = _winner == kWinResultDraw;
    return result;
}

static ObjectRef countsOf(const ASMap<std::string, std::int32_t>& counts) {
    const ObjectRef o = ASObject::make();
    for (const auto& [name, count] : counts) o->put(name, count);
    return o;
}

// Kills and deployed cards are the same whichever side asks; just the stars depend on the user's
// side.
ObjectRef BattleState::buildQuestStats(bool isUserAttacker) const {
    bool countDown = false;
    const Fix64 time = getBattleDisplayTimeSecs(countDown);
    return ASObject::make({{"kills", countsOf(_questKills)},
                           {"atkDeploy", countsOf(_atkDeck->_deployStats)},
                           {"remainingTimeSecs", static_cast<float>(time)},
                           {"stars", static_cast<std::int32_t>(getStarValueUser(isUserAttacker))}});
}

} // namespace ZOLBattle
