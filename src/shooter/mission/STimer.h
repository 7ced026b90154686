// A countdown of the shooter. Whoever owns it calls `update` in each step.
#pragma once

#include "core/SFix.h"

#include <functional>

namespace ZOL {

class STimer {
public:
    using OnComplete = std::function<void()>;
    using OnUpdate = std::function<void()>;

    explicit STimer(SFix duration = {}, OnComplete onComplete = {}, OnUpdate onUpdate = {})
        : duration(duration), onComplete(std::move(onComplete)), onUpdate(std::move(onUpdate)) {}

    bool update(SFix dt); // `destroyOnComplete` once it is complete
    void complete();      // now
    void reset();         // from 0, running
    void reset(SFix newDuration) {
        reset();
        duration = newDuration;
    }
    void stop() {
        reset();
        paused = true;
    }

    SFix elapsed() const { return _timer; }
    void setElapsed(SFix elapsed);
    SFix left() const { return duration - _timer; }
    bool isComplete() const { return _isComplete; }
    bool hasStarted() const { return _timer > SFix::Zero || _isComplete; }
    bool isRunning() const { return !_isComplete && !paused; }

    SFix duration; // s
    OnComplete onComplete;
    OnUpdate onUpdate; // in each running update, before the time is counted
    bool paused = false;
    bool loop = false; // begins anew instead of being complete
    bool destroyOnComplete = false;
    bool pauseBeforeComplete = false; // stands still at its end

private:
    SFix _timer;
    bool _isComplete = false;
};

} // namespace ZOL
