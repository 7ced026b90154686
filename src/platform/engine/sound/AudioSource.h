// Plays one clip at a time, plainly or from where its object is.
//
// Volume, pitch and the other fields may change while it plays; they are heard from the next frame on.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/sound/AudioClip.h"
#include "platform/engine/sound/AudioMixer.h"

namespace engine {

class AudioSource : public Component {
public:
    enum class Rolloff { Logarithmic, Linear };

    Ref<AudioClip> clip;    // of the next play
    bool loop = false;      // cleared while it plays: the clip ends at its natural end
    float volume = 1;       // linear; above 1 is louder than the clip
    float pitch = 1;        // factor of the speed
    float spatialBlend = 0; // 0: plain stereo; 1: from the object's place
    float smallestDistance = 1,
          largestDistance = 500; // nearer than the first and farther than the second nothing changes
    Rolloff rolloff = Rolloff::Logarithmic;
    Ref<AudioMixerGroup> mixerGroup; // none: straight to the speakers

    ~AudioSource() override;

    void play() { playAt(0); }
    void playAt(double deviceTime); // see AudioDevice::clock; what has passed is now
    void stop();
    void pause();
    void resume(); // at the same place

    // From the play call on, also while it waits for its time; not while paused, and not after the clip's end.
    bool isPlaying() const;

    // How much of a sound is heard so far away.
    static float gainAt(float distance, Rolloff rolloff, float smallest, float largest);

    void visitFields(Fields& fields) override;
    void onDisabled() override { stop(); }

    // For AudioDevice and AudioClip.
    static void updateAll();
    static void silence(AudioClip& clip);

private:
    void start();
    void update();
    void apply();
    void release();

    unsigned source_ = 0; // the sound library's, while there is something to play
    unsigned filter_ = 0;
    Ref<AudioClip> playing_; // keeps it in memory
    double startsAt_ = 0;
    bool isWaiting_ = false; // for that time
    bool isPaused_ = false;
};

} // namespace engine
