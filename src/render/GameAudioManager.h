// Plays the sound events that the game's sound project describes, and keeps the volumes that the player has chosen.
// Clips are fetched when they are first heard.
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASObject.h"
#include "platform/engine/sound/AudioSource.h"

#include <list>
#include <map>
#include <string>
#include <vector>

namespace ZOL {

// A sound that was started. It ends by itself unless it loops.
class SoundPlaybackNode {
public:
    void stop();

private:
    friend class GameAudioManager;

    engine::Ref<engine::AudioSource> source; // none until its clip is there
    float volume = 1;                        // linear, without the player's
    bool isMusic = false, isStopped = false;
};
using SoundPlaybackNodePtr = std::shared_ptr<SoundPlaybackNode>;

class GameAudioManager : public ClientCore::VexoSingleton<GameAudioManager> {
public:
    static constexpr const char *kMusicVolumeKey = "kMusicVolumeKey", *kSoundVolumeKey = "kSoundVolumeKey";
    static constexpr float kMusicVolumeDefault = 0.75f, kSoundVolumeDefault = 1;

    // On the decoding thread.
    void initDefs(const QuenCore::ObjectRef& project);
    std::vector<std::string> waves() const; // the files of all sounds
    bool hasEvent(const std::string& name) const { return events.contains(name); }

    // Null, with a warning, for an event that the project lacks.
    SoundPlaybackNodePtr playSoundEvent(const std::string& name);
    // In place of the music that plays. The same track goes on.
    void playMusic(const std::string& trackId);
    void stopMusic();

    // 0 to 1, kept on this device.
    static float getMusicVolume();
    static float getSoundVolume();
    void setMusicVolume(float volume);
    void setSoundVolume(float volume);

    void releaseAudioClips(); // those that don't play now
    void onFrame() override;  // clears away what has ended

private:
    SoundPlaybackNodePtr start(const std::string& name, bool isMusic);
    void play(const SoundPlaybackNodePtr& node, const engine::Ref<engine::AudioClip>& clip, bool loops, float pitch);
    void applyVolumes();

    std::map<std::string, QuenCore::ObjectRef> events, sounds; // by name
    std::map<std::string, float> groupVolumes;                 // dB, by the path of a category
    std::map<std::string, engine::Ref<engine::AudioClip>> clips;
    std::list<SoundPlaybackNodePtr> playing;
    std::string musicTrack;
    SoundPlaybackNodePtr music;
};

} // namespace ZOL
