/*
 * Plays a message in, holds it until its duration has passed, then plays it out; update() returns
 * true once that last animation stops, and also before the first reset().
 */
#include "shooter/hud/ToastDisplay.h"

#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL::SHGameComps {

void ToastDisplay::reset(const std::string& p_message, float p_duration) {
    _duration = p_duration;
    _curTime = 0;
    _started = true;
    _startedTransitionOut = false;
    clip->setVisible(true);
    clip->gotoAndPlay("transitionIn");
    UIUtil::setUIText(clip, "displayTxt/txt", p_message);
}

// At 1 s of 3 the time jumps to 3; a later time stays.
void ToastDisplay::finish() { _curTime = std::max(_curTime, _duration); }

bool ToastDisplay::update(float dt) {
    if (!_started) return true;
    _curTime += dt;
    if (_curTime < _duration) return false;
    if (_startedTransitionOut) return !clip->isPlaying();
    clip->gotoAndPlay("transitionOut");
    _startedTransitionOut = true;
    return false;
}

} // namespace ZOL::SHGameComps
