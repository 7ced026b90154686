// How far each side has come in the scenario's mission.
#pragma once

#include "core/Namespaces.h"
#include "defs/BattleScenario.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ZOLBattle {

class BattleState;

class MissionState {
public:
    using MissionType = BattleScenario::MissionType;

    // Counts of one side's units.
    class Stats {
    public:
        Stats clone() const { return *this; }
        static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Stats* v, bool write);

        // Buildings, as the score of a duel counts them: with the hall they all fall.
        std::int32_t buildingsLost() const {
            return _commandVehiclesDead > 0 ? _commandVehicleCount + _supportVehicleCount : _supportVehiclesDead;
        }

        std::int32_t _commandVehiclesDead = 0; // halls
        std::int32_t _commandVehicleCount = 0;
        std::int32_t _supportVehiclesDead = 0; // other structures
        std::int32_t _supportVehicleCount = 0;
        std::int32_t _unitsDead = 0;
        std::int32_t _unitsDeployed = 0; // cards used
        std::int32_t _waypointsReached = 0, _waypointCount = 0;
        std::int32_t _escortsDead = 0, _escortsRescued = 0, _escortCount = 0;
    };

    MissionState();

    void init(const std::shared_ptr<const BattleScenario>& bs);
    std::int32_t phasesLeft() const { return _numberOfPhases - _phaseIndex; }
    // Tells the triggers that the phase is over and gives the size of the next one.
    std::int32_t next(BattleState& bstate);
    std::int32_t currentPhaseSize() const;
    bool isFirst() const { return _phaseIndex == 0; }
    void unitsDeployedCount(std::int32_t count, bool isAttacker) {
        (isAttacker ? _atkDeployedCount : _optDeployedCount) = count;
    }
    bool finish() const { return _loopFinished && !_ourDynUnits; }
    MissionState clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const MissionState* v, bool write);

    std::vector<std::int32_t> _phases; // cards that the opponent's bot deploys in each
    std::int32_t _phaseIndex = 0;
    std::int32_t _numberOfPhases = 1;
    MissionType _mission = MissionType::None;
    bool _isWave = false, _isEscort = false;
    Fix64 _waveDelay;
    bool _ourDynUnits = false;  // the opponent's bot has units of its own in play
    bool _loopFinished = false; // it has deployed everything
    std::int32_t _atkDeployedCount = 0, _optDeployedCount = 0;
    Stats _atkStats, _opStats;
    // The scenario's own; never null.
    std::shared_ptr<const std::map<std::string, std::int32_t>> _phaseTime;
    std::shared_ptr<const std::map<std::string, std::vector<std::int32_t>>> _phaseCardsDeploy;
    std::shared_ptr<const ASMap<std::string, BattleScenario::MissionStrategySet>> _strategyMap;
    std::shared_ptr<const ASMap<std::string, BattleScenario::MissionWaveDef>> _waveMap;

private:
    void shareMaps(const std::shared_ptr<const BattleScenario>& bs);
};

} // namespace ZOLBattle
