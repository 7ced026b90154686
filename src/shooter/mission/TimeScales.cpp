#include "shooter/mission/TimeScales.h"

#include "platform/engine/Clock.h"

#include <algorithm>

namespace ZOL {

TimeScales::CustomTimeRef TimeScales::getTimeScaleObject() {
    // One that its last user still holds isn't given to another.
    const auto idle = std::ranges::find_if(_timeScalePool, [](const auto& scale) { return scale.use_count() == 1; });
    if (idle == _timeScalePool.end()) return std::make_shared<CustomTime>();
    CustomTimeRef scale = std::move(*idle);
    _timeScalePool.erase(idle);
    scale->reset();
    return scale;
}

TimeScales::CustomTimeRef TimeScales::advance(SFix dt) {
    CustomTimeRef best;
    for (std::size_t i = 0; i < _activeTimeScales.size();) {
        const CustomTimeRef scale = _activeTimeScales[i]; // callbacks may queue more
        if (scale->delayTimer > SFix::Zero) {
            scale->delayTimer -= dt;
            i++;
            continue;
        }
        scale->activeTimer -= dt;
        if (isInForce(*scale)) {
            if (!best || scale->priority < best->priority) {
                best = scale;
                if (!scale->hasStarted && scale->onBegin) {
                    scale->onBegin(*scale);
                    scale->hasStarted = true;
                }
            }
            i++;
            continue;
        }
        if (scale->onComplete) scale->onComplete(*scale);
        // The callback may have forced a speed and so emptied the list.
        if (i >= _activeTimeScales.size() || _activeTimeScales[i] != scale) continue;
        _activeTimeScales.erase(_activeTimeScales.begin() + std::ptrdiff_t(i));
        _timeScalePool.push_back(scale);
    }
    return best;
}

void TimeScales::_updateTimeScale(SFix dt) {
    const CustomTimeRef best = advance(dt);
    const SFix old = curTimeScale;
    const SFix speed = best ? timeSwitchSpeed_ * best->switchSpeed : timeSwitchSpeed_;
    curTimeScale = _updateSFixTimer(curTimeScale, best ? best->worldScale : defaultTimeScale, speed, dt);
    curWeaponTimeScale =
        _updateSFixTimer(curWeaponTimeScale, best ? best->playerScale : defaultWeaponTimeScale, speed, dt);
    if (curTimeScale != old) engine::Clock::setTimeScale(static_cast<float>(curTimeScale));
}

SFix TimeScales::_updateSFixTimer(SFix initVal, SFix targetVal, SFix speed, SFix dt) {
    if (initVal == targetVal || speed <= SFix::Zero) return targetVal;
    const SFix step = speed * dt;
    return initVal > targetVal ? std::max(initVal - step, targetVal) : std::min(initVal + step, targetVal);
}

void TimeScales::setDefaultTimeScale(SFix worldScale, SFix playerScale) {
    defaultTimeScale = worldScale;
    defaultWeaponTimeScale = playerScale;
}

void TimeScales::setDefaultTimeScaleImmediate(SFix worldScale, SFix playerScale) {
    setDefaultTimeScale(worldScale, playerScale);
    if (std::ranges::any_of(_activeTimeScales, [](const auto& scale) { return isInForce(*scale); })) return;
    curTimeScale = worldScale;
    curWeaponTimeScale = playerScale;
    engine::Clock::setTimeScale(static_cast<float>(curTimeScale));
}

void TimeScales::dropAll() {
    std::ranges::move(_activeTimeScales, std::back_inserter(_timeScalePool));
    _activeTimeScales.clear();
}

void TimeScales::forceTimeScale(SFix scale) {
    dropAll();
    curTimeScale = defaultTimeScale = scale;
}

void TimeScales::forceWeaponTimeScale(SFix scale) {
    dropAll();
    curWeaponTimeScale = defaultWeaponTimeScale = scale;
}

} // namespace ZOL
