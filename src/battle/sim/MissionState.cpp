/*
 * Steps through the phases of a mission and keeps the counts of both sides. init copies the phase
 * sizes from the scenario, next moves from one phase to the following one, and currentPhaseSize
 * reads the size at the current index. The larger maps are shared with the scenario instead of
 * copied.
 */
#include "battle/sim/MissionState.h"

#include "battle/sim/VerifyRecord.h"
#include "battle/units/TriggerSource.h"

namespace ZOLBattle {

// An empty scenario stands in until init, so that the map pointers can be followed from the start.
MissionState::MissionState() { shareMaps(std::make_shared<const BattleScenario>()); }

void MissionState::init(const std::shared_ptr<const BattleScenario>& bs) {
    _phases = bs->phaseCardsDeploy;
    // A scenario without a phase list still counts as one phase, whose size is 0.
    _numberOfPhases = std::max(1, static_cast<std::int32_t>(_phases.size()));
    _phaseIndex = 0;
    _mission = bs->missionType;
    _isWave = _mission == MissionType::Waves;
    _isEscort = _mission == MissionType::Escort;
    _loopFinished = false;
    if (_isWave) _waveDelay = Fix64(bs->phaseTime);
    shareMaps(bs);
}

void MissionState::shareMaps(const std::shared_ptr<const BattleScenario>& bs) {
    // Each pointer aims at a member but shares ownership of the whole scenario, which therefore
    // lives as long as one of them does. The first two take the scenario's Dev maps, not the plain
    // list that init copies into _phases.
    _phaseTime = {bs, &bs->phaseTimeDev};
    _phaseCardsDeploy = {bs, &bs->phaseCardsDeployDev};
    _strategyMap = {bs, &bs->strategyMap};
    _waveMap = {bs, &bs->waveMap};
}

std::int32_t MissionState::next(BattleState& bstate) {
    // Sent before the index moves, so the event carries the phase that has just ended.
    TrigSrcWaveDone::sendEvent(bstate, _phaseIndex);
    // The index stops one past the last phase. With sizes 2, 4 and 3, successive calls give 4, 3
    // and then 0 for good.
    if (_phaseIndex < _numberOfPhases) _phaseIndex++;
    return currentPhaseSize();
}

std::int32_t MissionState::currentPhaseSize() const {
    const auto phase = static_cast<std::size_t>(_phaseIndex);
    return _phaseIndex >= 0 && phase < _phases.size() ? _phases[phase] : 0;
}

void MissionState::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const MissionState* v, bool write) {
    using M = MissionState;
    const VerifyRecord verify(b1, b2, v, write);
    verify.values<&M::_phases>();
    verify.fields<&M::_phaseIndex, &M::_numberOfPhases, &M::_mission, &M::_atkDeployedCount, &M::_optDeployedCount,
                  &M::_isWave, &M::_isEscort, &M::_waveDelay, &M::_ourDynUnits, &M::_loopFinished>();
    verify.record<&M::_atkStats>();
    verify.record<&M::_opStats>();
}

void MissionState::Stats::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Stats* v, bool write) {
    VerifyRecord(b1, b2, v, write)
        .fields<&Stats::_commandVehiclesDead, &Stats::_commandVehicleCount, &Stats::_supportVehiclesDead,
                &Stats::_supportVehicleCount, &Stats::_unitsDead, &Stats::_unitsDeployed, &Stats::_waypointsReached,
                &Stats::_waypointCount, &Stats::_escortsDead, &Stats::_escortsRescued, &Stats::_escortCount>();
}

} // namespace ZOLBattle
