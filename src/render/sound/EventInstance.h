// One playing copy of a sound event. A cursor runs along the event's timeline; whenever it enters the window of a
// sound, that sound's next wave starts on a channel of the event's category.
#pragma once

#include "platform/engine/SceneObject.h"
#include "render/sound/SoundChannel.h"
#include "render/sound/SoundDefs.h"
#include "render/sound/SoundTree.h"

#include <memory>
#include <vector>

namespace ZOL {

class EventInstance;

// One sound of the event, with the channels on which its waves play.
class DesignerSoundInstance {
public:
    DesignerSoundInstance(DesignerSoundDef& sound, const SoundRef& soundRef, EventInstance& owner);

    void Start(); // the next wave
    void Stop();
    void StopLooping(); // each wave goes on to its natural end
    void Pause(bool enable);
    bool onUpdate(); // whether any plays
    bool isPlaying() const { return _channelCount > 0; }

private:
    struct Held {
        SoundChannel* channel = nullptr;
        float pitch = 1, volume = 1; // drawn for this wave
    };

    void startNext(int& lastPlayed);
    void startByChance(int& lastPlayed, bool avoidsLast);
    void startShuffled(SoundDefState& state);
    bool _startWav(int index); // false: there was no channel
    void setUp(const Held& held) const;
    void play(SoundChannel& channel, const engine::Ref<engine::AudioClip>& clip) const;
    void drop(int index); // the last one takes its place
    void onStolen(SoundChannel& channel);

    DesignerSoundDef& _sound;
    const SoundRef& _soundRef;
    EventInstance& _owner;
    std::vector<Held> _channels; // the first `_channelCount`
    int _channelCount = 0;
    SoundDefState _state; // for the play modes that don't share one
};

class EventInstance : public SoundPlaybackNode {
public:
    EventInstance(EventDef& eventDef, bool music);

    void Start(engine::SceneObject* transform); // goes along with the object
    void Start(const engine::Vector3& position);
    void Start(float volume); // music

    EventDef* event() const { return _event; } // null once destroyed
    std::int64_t startTime() const { return _startTime; }
    bool isPlaying() const { return _isPlaying; }
    bool isMusic() const { return _isMusic; }
    engine::Vector3 getPosition() const;
    float getAudibility() const; // for who listens at the game's camera

    // For its sounds.
    float finalPitch() const { return _finalPitch; }
    float finalVolume() const { return _finalVolume; }
    engine::AudioSource::Rolloff rolloff() const { return _audioRolloffMode; }
    const SoundGroup& group() const { return *_group; }
    bool isPaused() const { return _isPaused; }

    void destroy() override;
    bool onUpdate(float dt) override;
    void onTransformUpdated(const SoundTransform* parent) override;
    void stop() override;
    void pause(bool enable) override;

private:
    void start();
    float moveCursor(float dt, bool& endsWhenSilent);
    void follow(float cursor);

    EventDef* _event;
    SoundGroup* _group;
    std::vector<std::unique_ptr<DesignerSoundInstance>> _sounds; // one for each window
    std::vector<char> _cursorOver;                               // the cursor is inside that one
    std::int64_t _startTime = 0;                                 // ms
    float _time = 0;                                             // the cursor, s
    bool _isMusic, _isPlaying = false, _isPaused = false, _isDestroyed = false;
    engine::Ref<engine::SceneObject> _worldObj;
    engine::AudioSource::Rolloff _audioRolloffMode = engine::AudioSource::Rolloff::Logarithmic;
    float _localPitch = 1, _localVolume = 1, _finalPitch = 1, _finalVolume = 1;
};

} // namespace ZOL
