// How far the computer player has come in one of the mission's sequences of waves. A wave is placed in several sets of
// units, some time apart.
#pragma once

#include "core/FPVec2.h"
#include "core/Namespaces.h"
#include "defs/BattleScenario.h"

namespace ZOLBattle {

class WaveInfo {
public:
    using Def = BattleScenario::MissionWaveDef;

    void init(std::shared_ptr<const Def> wd);
    bool next();                          // whether there are units left to deploy; begins the next wave
    bool increaseCount(std::int32_t n);   // whether the wave needs more after these
    std::int32_t unitsDeployLeft() const; // of this wave
    std::int32_t getCurrentWave() const { return currentWave; }
    WaveInfo clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const WaveInfo* v, bool write);

    std::int32_t currentWave = 0;
    std::int32_t unitsDeployed = 0;    // of this wave
    std::int32_t nextWaveUnitsIdx = 0; // the next set, among the definition's waveUnits;
    bool nextWaveUnitsSetup = false;   // whether it has been chosen
    bool nextWaveUnitsWarningShown = false;
    bool subWaveDelayStarted = false; // the wait has been cut short
    std::int32_t lastWaveUnitsWarnAreaHintID = -1;
    std::int64_t lastWaveUnitsWarnFrame = -1;
    FPVec2 lastWaveUnitsWarnPos;
    std::int32_t setsDeployed = 0; // of this wave
    std::int32_t countDown = 0;    // labels still to be shown
    Fix64 timer;                   // seconds since the last set,
    Fix64 delay;                   // and tenths of a second to wait for the next
    bool isNewWave = true;         // its delay hasn't been drawn yet
    std::shared_ptr<const Def> myWaveDef;

private:
    std::int32_t size() const { return myWaveDef->numberOfUnits.at(static_cast<std::size_t>(currentWave)); }
};

} // namespace ZOLBattle
