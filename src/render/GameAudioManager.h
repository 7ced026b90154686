// All that is heard. It plays the events of the sound project, at a place, along with an object, or as the music, of
// which there is one at a time:
//     GameAudioManager::instance()->playSoundEvent("carEngine", car);
//     GameAudioManager::instance()->playMusic("kMUCAFrontEnd", 0.75f);
// The project's categories are groups that can be turned down, muted, paused and sent through a filter.
#pragma once

#include "client/Jobs.h"
#include "client/VexoSingleton.h"
#include "core/ASObject.h"
#include "core/Promise.h"
#include "render/sound/EventInstance.h"
#include "render/sound/MixerEffects.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace ZOL {

class GameAudioManager : public ClientCore::VexoSingleton<GameAudioManager> {
public:
    static constexpr const char *kSoundGroup_Master = "master", *kSoundGroup_Music = "music",
                                *kSoundGroup_Sound = "SFX", *kSoundGroup_UI = "SFX/ui", *kSoundGroup_VO = "SFX/vo",
                                *kSoundGroup_Targets = "SFX/targets", *kSoundGroup_Ambient = "SFX/ambient";
    static constexpr const char *kMusicVolumeKey = "kMusicVolumeKey", *kSoundVolumeKey = "kSoundVolumeKey";
    static constexpr float kMusicVolumeDefault = 0.75f, kSoundVolumeDefault = 1;

    // Reads the project, on the decoding thread. A damaged one leaves the game silent.
    void initDefs(const QuenCore::ObjectRef& project);
    // Makes groups and channels, on the main thread. Nothing plays before.
    void init();
    void initVolumes(); // those that the player has chosen

    // ---- sounds. Null for an event that there isn't, or that has to wait its turn.
    SoundPlaybackNodePtr playSoundEvent(const std::string& defName, engine::SceneObject* transform = nullptr,
                                        float speed = 1, bool silent = false);
    SoundPlaybackNodePtr playSoundEvent(const std::string& defName, const engine::Vector3& position, float speed = 1,
                                        bool silent = false);
    void playAllSoundEvents(const std::vector<std::string>& defNames, engine::SceneObject* transform, float speed = 1);
    void playAllSoundEvents(const std::vector<std::string>& defNames, const engine::Vector3& position, float speed = 1);
    bool hasEvent(const std::string& name) const { return _eventDefinitions.contains(name); }
    const std::map<std::string, EventDef>& EventDefinitions() const { return _eventDefinitions; } // by name
    std::vector<std::string> waveFiles() const; // "sounds/click.ogg": all that the project needs

    // ---- music
    // In place of what plays, also when that is the same track. A name that is no event is that of a packaged clip.
    SoundPlaybackNodePtr playMusic(const std::string& trackId, float volume);
    void continueMusic(const std::string& trackId, float volume); // goes on when it plays already
    void stopMusic();                                             // at once
    void fadeMusic();                                             // while the next track is being read
    const std::string& CurrentMusicTrackID() const { return _currentMusicTrackID; } // empty: none
    float currentMusicVolume() const { return _currentMusicVolume; }                // with which it was started

    // ---- groups. A name without a group does nothing.
    static float getMusicVolume(); // 0 to 1, kept on this device
    static float getSoundVolume();
    void setMusicVolume(float volume);
    void setSoundVolume(float volume);
    void setGroupVolume(const std::string& name, float value);
    void pauseSoundGroup(const std::string& name, bool paused);
    void muteGroup(const std::string& name, bool mute);
    void muteMusic(bool mute) { muteGroup(kSoundGroup_Music, mute); }
    void muteSound(bool mute) { muteGroup(kSoundGroup_Sound, mute); }
    void muteAll(bool mute) { muteGroup(kSoundGroup_Master, mute); }
    bool isGroupMuted(const std::string& name) const;          // or turned down all the way, or not there
    void debugExclusiveGroup(const std::string& name);         // nothing else is heard
    SoundGroup* getGroup(const std::string& id) const;         // null, with an error in the log
    std::map<std::string, std::shared_ptr<SoundGroup>> groups; // by path

    // ---- filters
    bool setGroupMixer(const std::string& categoryID, engine::AudioMixerGroup* mixerGroup);
    engine::Ref<engine::AudioMixer> getOrLoadMixer(const std::string& mixerName);
    MixerEffects* getOrCreateEffects(const engine::Ref<engine::AudioMixer>& mixer, const std::string& groupName);
    MixerEffects* getOrCreateEffects(engine::AudioMixerGroup* mixerGroup);

    // ---- clips
    void releaseAudioClips(); // those that nobody plays
    void onMemoryWarning() { releaseAudioClips(); }

    void onUpdate(float dt); // once a frame
    void onDestroyed() override;

    // ---- for what plays
    std::shared_ptr<EventInstance> createEventInstance(EventDef& eventDef, bool music);
    void removeEventInstance(EventInstance& instance);
    SoundChannel* getSoundChannel(const std::string& categoryID, int steal);
    static SoundChannel* getSoundChannel(const SoundChannels& channels, int steal);
    static void freeSoundChannel(SoundChannel& channel, bool stealing);
    // Null, and `deferred` when the clip is still being read: it is resolved with the clip, or with none.
    engine::Ref<engine::AudioClip> getSoundClip(const std::string& path, bool is3D, const std::string& id,
                                                QuenCore::DeferredPtr& deferred);
    engine::Ref<engine::AudioClip> getMusicClip(const std::string& path);
    bool removeSoundClip(const std::string& path);

private:
    using ClipPtr = engine::Ref<engine::AudioClip>;
    using Instances = std::vector<std::shared_ptr<EventInstance>>;

    void readProject(const QuenCore::ASObject& project);
    void buildGroups();
    void buildChannels();
    EventDef* findEvent(const std::string& name);
    bool makeRoom(const EventDef& eventDef, Instances& playing);
    SoundPlaybackNodePtr playPackagedMusic(const std::string& trackId, float volume);
    template<class Change>
    void change(const std::string& group, Change change);

    static bool isResourcePath(const std::string& path) { return path.find('.') == path.npos; }
    static bool unloadSoundClip(const std::string& path, const ClipPtr& clip);
    void readLater(const std::string& path, const std::string& file, const std::string& id);
    void onClipRead(const std::string& path, const ClipPtr& clip);
    std::set<const engine::AudioClip*> getUsedSoundClips() const;
    bool isPlayed(const std::string& path) const;

    bool _initialised = false;
    std::map<std::string, CategoryDef> _categoryDefinitions;           // by path
    std::map<std::string, DesignerSoundDef> _designerSoundDefinitions; // by id
    std::map<std::string, EventDef> _eventDefinitions;                 // by name
    std::map<std::string, Instances> _eventInstances;                  // by full id, of events with a limit
    std::set<std::string> _unknownEvents;                              // told already

    std::shared_ptr<SoundGroup> _parentGroup;       // "master"
    std::map<std::string, SoundChannels> _channels; // by category
    std::string _currentMusicTrackID;
    float _currentMusicVolume = 0;
    SoundPlaybackNodePtr _currentMusic;
    std::map<std::string, engine::Ref<engine::AudioMixer>> mixers;
    std::vector<std::unique_ptr<MixerEffects>> mixerEffects;

    std::map<std::string, ClipPtr> _sources; // downloaded ones, by file
    std::map<std::string, QuenCore::DeferredPtr> _loading;
    ClientCore::Jobs _reading{"sounds"};
};

} // namespace ZOL
