// Slow motion. The world and the player with his weapon each run at a speed of their own. Whoever wants to change them
// queues a request; of those in force the most urgent one wins, and the speeds glide there and back.
//     auto scale = shooterManager.getTimeScaleObject();
//     scale->worldScale = ...; scale->activeTimer = ...;
//     shooterManager.queueTimeScale(scale);
#pragma once

#include "core/SFix.h"

#include <functional>
#include <memory>
#include <vector>

namespace ZOL {

class TimeScales {
public:
    static constexpr std::int32_t kDefaultPriority = 100;

    struct CustomTime {
        using Callback = std::function<void(CustomTime&)>;

        void reset() { *this = {}; }

        SFix delayTimer, activeTimer; // s, whatever the speed
        bool endless = false;         // until this is cleared
        SFix worldScale = SFix::One, playerScale = SFix::One;
        SFix switchSpeed = SFix::One;             // times the usual one; up to 0 switches at once
        std::int32_t priority = kDefaultPriority; // the lowest wins
        bool hasStarted = false;
        Callback onBegin, onComplete;
    };
    using CustomTimeRef = std::shared_ptr<CustomTime>;

    explicit TimeScales(SFix timeSwitchSpeed) : timeSwitchSpeed_(timeSwitchSpeed) {}

    CustomTimeRef getTimeScaleObject(); // a fresh one
    void queueTimeScale(CustomTimeRef scale) { _activeTimeScales.push_back(std::move(scale)); }

    void setDefaultTimeScale(SFix worldScale, SFix playerScale); // when nothing is in force
    void setDefaultTimeScaleImmediate(SFix worldScale, SFix playerScale);
    // Ends all requests without telling them.
    void forceTimeScale(SFix scale);
    void forceWeaponTimeScale(SFix scale);

    SFix getCurTimeScale() const { return curTimeScale; }
    SFix getDefaultTimeScale() const { return defaultTimeScale; }
    SFix getCurWeaponTimeScale() const { return curWeaponTimeScale; }
    SFix getDefaultWeaponTimeScale() const { return defaultWeaponTimeScale; }

    SFix curTimeScale = SFix::One, curWeaponTimeScale = SFix::One;
    SFix defaultTimeScale = SFix::One, defaultWeaponTimeScale = SFix::One;

    void _updateTimeScale(SFix dt); // unscaled
    static SFix _updateSFixTimer(SFix initVal, SFix targetVal, SFix speed, SFix dt);

private:
    static bool isInForce(const CustomTime& scale) {
        return scale.delayTimer <= SFix::Zero && (scale.endless || scale.activeTimer > SFix::Zero);
    }
    CustomTimeRef advance(SFix dt); // gives the one that rules
    void dropAll();

    SFix timeSwitchSpeed_;
    std::vector<CustomTimeRef> _activeTimeScales, _timeScalePool;
};

} // namespace ZOL
