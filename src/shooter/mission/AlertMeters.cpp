/*
 * Turns time and noise into fractions that trigger at 1: noise goes to the alert until that is
 * reached, then to the horde. begin() needs a current mission; the raise methods latch each
 * crossing, so they report it once.
 */
#include "shooter/mission/AlertMeters.h"

#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"

namespace ZOL {

void AlertMeters::begin() {
    const ShooterMissionDef& mission = *_manager.curMission;
    _mostAlive = mission.maxHordeAliveEnemies == -1 ? _manager.defs->maxEnemyCount : mission.maxHordeAliveEnemies;
    _hordeSpawnsLeft = mission.hordeSize;
}

SFix AlertMeters::GetCurAlertVal(SFix extraTime) const {
    const ShooterObjective& objective = *_manager.curObjective;
    const SFix whole = objective.def->alertTime;
    if (!objective.def->enableAlert) return SFix::Zero;
    if (whole == SFix::Zero) return SFix::One;
    if (whole < SFix::Zero) return _alertNoise; // nothing else counts
    // With alertTime 20, curTime 5 and noise 0.25 this gives 0.5, half way to the alert.
    return (objective.curTime + extraTime) / whole + _alertNoise;
}

SFix AlertMeters::GetCurHordeVal() const {
    const ShooterMissionDef& mission = *_manager.curMission;
    if (!mission.hordeEnabled || !isAlerted()) return SFix::Zero;
    return mission.hordeMeter > SFix::Zero ? _hordeNoise / mission.hordeMeter : SFix::One;
}

SFix AlertMeters::GetHordeMeterRemaining() const { return _manager.curMission->hordeMeter - _hordeNoise; }

void AlertMeters::hear(SFix alertFill, SFix hordeFill) {
    if (isAlerted())
        _hordeNoise += hordeFill;
    else
        _alertNoise += alertFill;
}

bool AlertMeters::raiseAlert(SFix dt) {
    // Looks dt ahead. Once latched, isAlerted() stays true even if a later objective's value is
    // lower.
    if (_isAlerted || !isAlerted(dt)) return false;
    return _isAlerted = true;
}

bool AlertMeters::raiseHorde() {
    if (_isHordeActive || !isHordeActive()) return false;
    return _isHordeActive = true;
}

} // namespace ZOL
