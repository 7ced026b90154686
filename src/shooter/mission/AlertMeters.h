// What the enemies have noticed: the alert fills with time and noise. From then on noise calls the horde.
#pragma once

#include "core/SFix.h"

namespace ZOL {

class ShooterManager;

class AlertMeters {
public:
    explicit AlertMeters(const ShooterManager& manager) : _manager(manager) {}
    void begin(); // with the numbers of the mission

    SFix GetCurAlertVal(SFix extraTime = {}) const; // from 1 on they are alerted
    SFix GetCurHordeVal() const;                    // from 1 on it comes
    SFix GetHordeMeterRemaining() const;
    bool isAlerted(SFix extraTime = {}) const { return _isAlerted || GetCurAlertVal(extraTime) >= SFix::One; }
    bool isHordeActive() const { return GetCurHordeVal() >= SFix::One; }
    void hear(SFix alertFill, SFix hordeFill); // a shot

    // True once, when it begins.
    bool raiseAlert(SFix dt);
    bool raiseHorde();

    // ---- who comes then
    bool canHordeSpawn() const { return _hordeSpawnsLeft > 0; }
    void consumeHordeSpawn() { _hordeSpawnsLeft--; }
    std::int32_t mostAlive() const { return _mostAlive; } // enemies at the same time

private:
    const ShooterManager& _manager;
    bool _isAlerted = false, _isHordeActive = false;
    SFix _alertNoise, _hordeNoise;
    std::int32_t _mostAlive = 0, _hordeSpawnsLeft = -1;
};

} // namespace ZOL
