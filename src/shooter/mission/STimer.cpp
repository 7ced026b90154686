/*
 * Counts a timer up to its duration, with a callback in each running update and another at the
 * end.
 */
#include "shooter/mission/STimer.h"

#include <algorithm>

namespace ZOL {

bool STimer::update(SFix dt) {
    if (paused) return false;
    if (!_isComplete) {
        if (onUpdate) onUpdate();
        // Stands at exactly the duration, without onComplete: at 2.9 of 3 s a step of 0.2 gives 3,
        // paused.
        if (pauseBeforeComplete && _timer + dt >= duration) {
            _timer = duration;
            paused = true;
            return false;
        }
        _timer += dt;
        if (_timer < duration) return false;
        complete();
    }
    return destroyOnComplete;
}

void STimer::complete() {
    if (loop)
        _timer = SFix::Zero;
    else
        _isComplete = true;
    // Last, so that the callback may reset the timer.
    if (onComplete) onComplete();
}

void STimer::reset() {
    _timer = SFix::Zero;
    _isComplete = false;
    paused = false;
}

void STimer::setElapsed(SFix elapsed) { _timer = std::clamp(elapsed, SFix::Zero, std::max(duration, SFix::Zero)); }

} // namespace ZOL
