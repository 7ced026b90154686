// Turns the low-pass filter of a mixer's group: all that plays through the group sounds muffled above its frequency.
#pragma once

#include "platform/engine/sound/AudioMixer.h"

namespace ZOL {

class MixerEffects {
public:
    static constexpr float kDefaultFrequency = 22000; // Hz: everything gets through

    explicit MixerEffects(engine::AudioMixerGroup& mixerGroup);

    engine::AudioMixerGroup* group() const { return _group.get(); } // null once its mixer is gone
    bool hasLPF() const { return _hasLPF; }
    float lowPass() const { return _lpfFreq; }

    void setLowPass(float targetFreq);
    void resetLowPass() { setLowPass(kDefaultFrequency); }
    void transitionLowPass(float targetFreq, float duration); // evenly, in so many seconds
    void update(float dt);

private:
    engine::Ref<engine::AudioMixerGroup> _group;
    bool _hasLPF;
    float _lpfFreq = kDefaultFrequency, _lpfStartFreq = kDefaultFrequency, _lpfTarget = kDefaultFrequency;
    float _lpfTimer = 0, _lpfDuration = 0;
};

} // namespace ZOL
