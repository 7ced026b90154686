/*
 * Moves the cutoff of a mixer's low-pass filter, at once or evenly over time; the setters only
 * store numbers, and update passes them to the mixer.
 */
#include "render/sound/MixerEffects.h"

namespace ZOL {

namespace {
constexpr const char* kCutOff = "cutOffFreq";
}

MixerEffects::MixerEffects(engine::AudioMixerGroup& mixerGroup)
    : _group(&mixerGroup), _hasLPF(mixerGroup.mixer.getFloat(kCutOff).has_value()) {}

void MixerEffects::setLowPass(float targetFreq) {
    _lpfFreq = targetFreq;
    _lpfTimer = _lpfDuration = 0;
}

void MixerEffects::transitionLowPass(float targetFreq, float duration) {
    _lpfStartFreq = _lpfFreq;
    _lpfTarget = targetFreq;
    _lpfTimer = _lpfDuration = duration;
}

void MixerEffects::update(float dt) {
    if (!_group || !_hasLPF) return;
    if (_lpfDuration > 0 && _lpfTimer > 0) {
        _lpfTimer -= dt;
        // From 22000 to 1000 in 2 s: with 1.5 s left it is 1000 + 21000 * 0.75 = 16750.
        _lpfFreq = _lpfTimer < 0 ? _lpfTarget : _lpfTarget + (_lpfStartFreq - _lpfTarget) * (_lpfTimer / _lpfDuration);
    }
    _group->mixer.setFloat(kCutOff, _lpfFreq);
}

} // namespace ZOL
