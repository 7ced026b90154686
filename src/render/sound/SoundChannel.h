// One of the sources that the playing sounds of a category share. Whoever plays borrows it, and a more important sound
// may take it away.
#pragma once

#include "platform/engine/sound/AudioSource.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class SoundChannel {
public:
    using StealCallback = std::function<void(SoundChannel&)>;

    explicit SoundChannel(engine::AudioSource& source);

    // Grows when the channel is lent and when it comes back: a borrower who finds another number has lost it.
    unsigned tag = 0;
    bool isFree() const { return tag % 2 == 0; }

    std::int64_t createTime = 0; // ms: when its clip was set; the oldest is taken first
    double playTime = 0;         // of the audio device; 0: at once
    bool pendingStart = false;   // waits for its clip
    int steal = 0;               // the borrower's level: only those of the same or a higher one can take it
    engine::Ref<engine::AudioSource> curSource;
    std::string srcPath;    // of a clip that goes when the channel comes back
    StealCallback onStolen; // the channel is free by then

    bool isPlaying() const { return _paused || (curSource && curSource->isPlaying()); } // also while it is paused
    bool isPaused() const { return _paused; }
    void play() { playScheduled(0); }
    void playScheduled(double time);
    void stop();
    void pause(bool enable);
    engine::AudioMixerGroup* mixerGroup() const { return _mixerGroup.get(); }
    void setMixerGroup(engine::AudioMixerGroup* group);

private:
    bool _paused = false;
    engine::Ref<engine::AudioMixerGroup> _mixerGroup;
};
using SoundChannels = std::vector<std::unique_ptr<SoundChannel>>;

} // namespace ZOL
