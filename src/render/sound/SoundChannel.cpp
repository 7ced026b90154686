/*
 * Passes a borrower's commands on to the audio source, if there still is one, and remembers on its
 * own whether it is paused.
 */
#include "render/sound/SoundChannel.h"

namespace ZOL {

SoundChannel::SoundChannel(engine::AudioSource& source) : curSource(&source) {
    source.rolloff = engine::AudioSource::Rolloff::Logarithmic;
}

void SoundChannel::playScheduled(double time) {
    _paused = false;
    if (curSource) curSource->playAt(time);
}

void SoundChannel::stop() {
    _paused = false;
    if (curSource) curSource->stop();
}

void SoundChannel::pause(bool enable) {
    // The flag changes even without a source, and asking twice for the same state doesn't reach
    // the source again.
    if (std::exchange(_paused, enable) == enable || !curSource) return;
    if (enable)
        curSource->pause();
    else
        curSource->resume();
}

void SoundChannel::setMixerGroup(engine::AudioMixerGroup* group) {
    if (group == _mixerGroup.get()) return;
    _mixerGroup = group;
    if (curSource) curSource->mixerGroup = group;
}

} // namespace ZOL
