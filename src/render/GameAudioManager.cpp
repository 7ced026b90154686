#include "render/GameAudioManager.h"

#include "core/ASArray.h"
#include "core/EnumTable.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/Strings.h"
#include "net/UserSettings.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/resources/Resources.h"
#include "render/sound/SoundInstance.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

// ---- the sound project

void GameAudioManager::initDefs(const ObjectRef& project) {
    try {
        readProject(*project);
    } catch (const Error& error) {
        Log::Error(std::string("the sound project is damaged, the game stays silent: ") + error.what());
        _eventDefinitions.clear();
        _designerSoundDefinitions.clear();
        _categoryDefinitions.clear();
    }
}

void GameAudioManager::readProject(const ASObject& project) {
    const auto each = [&project](const char* key, const auto& read) {
        const ASArray* list = project.get(key).array();
        if (!list) throw FormatError(std::string("no list of ") + key);
        for (const Value& entry : *list) {
            if (!entry.isObject() || !entry.object()) throw FormatError(std::string("not one of the ") + key);
            read(*entry.object());
        }
    };
    const auto add = [](auto& known, const std::string& name, auto record) {
        if (name.empty() || !known.emplace(name, std::move(record)).second)
            throw FormatError("missing or twice: '" + name + "'");
    };
    add(_categoryDefinitions, kSoundGroup_Master, CategoryDef{.id = kSoundGroup_Master, .path = kSoundGroup_Master});
    each("categories", [&](const ASObject& entry) {
        CategoryDef category;
        Json::reflectJson(entry, category);
        add(_categoryDefinitions, category.path, category);
    });
    each("sounds", [&](const ASObject& entry) {
        DesignerSoundDef sound;
        Json::reflectJson(entry, sound);
        sound._state.shuffleIndex = int(sound.wavDefs.size());
        if (sound.playMode == PlayMode::shuffleglobal) sound._state.startShuffled(int(sound.wavDefs.size()));
        add(_designerSoundDefinitions, sound.id, sound);
    });
    each("events", [&](const ASObject& entry) {
        EventDef event;
        Json::reflectJson(entry, event);
        for (SoundRef& ref : event.soundRefs) {
            const auto sound = _designerSoundDefinitions.find(ref.id);
            if (sound == _designerSoundDefinitions.end()) throw FormatError("no sound '" + ref.id + "'");
            ref.sound = &sound->second;
        }
        const std::string name = event.id.substr(event.id.rfind('/') + 1);
        if (const auto [known, isNew] = _eventDefinitions.try_emplace(name, event); !isNew)
            Log::Warn("Duplicate sound event at full path " + event.id);
    });
}

std::vector<std::string> GameAudioManager::waveFiles() const {
    std::set<std::string> files;
    for (const auto& [id, sound] : _designerSoundDefinitions)
        for (const WaveDef& wave : sound.wavDefs)
            if (!wave.file.empty()) files.insert("sounds/" + Strings::toLower(wave.file));
    return {files.begin(), files.end()};
}

// ---- groups and channels

void GameAudioManager::init() {
    buildGroups();
    for (const auto& [name, event] : _eventDefinitions)
        if (event.maxPlaybacks >= 1) _eventInstances[event.id].reserve(event.maxPlaybacks);
    buildChannels();
    muteMusic(UserSettings::getMusicPaused());
    muteSound(UserSettings::getSoundPaused());
    _initialised = true;
}

void GameAudioManager::buildGroups() {
    _parentGroup = std::make_shared<SoundGroup>(kSoundGroup_Master, 1.0f, 1.0f);
    groups = {{kSoundGroup_Master, _parentGroup}};
    for (const auto& [path, category] : _categoryDefinitions) { // parents come first: their paths are shorter
        if (groups.contains(path)) continue;
        const auto group = std::make_shared<SoundGroup>(path, SoundUtils::dBToLinear(category.volume),
                                                        SoundUtils::octavesToLinear(category.pitch));
        const auto parent = groups.find(category.parent);
        (parent == groups.end() ? _parentGroup : parent->second)->addChild(group);
        groups.emplace(path, group);
    }
}

void GameAudioManager::buildChannels() {
    constexpr int kMost = 32;
    std::map<std::string, int> needed;
    for (const auto& [name, event] : _eventDefinitions) needed[event.category] += std::max(event.maxPlaybacks, 0);
    engine::SceneObject* holder = engine::SceneObject::create("audio", object());
    _channels.clear();
    for (const auto& [path, category] : _categoryDefinitions) {
        const int size = std::min(category.maxPlaybacks >= 1 ? category.maxPlaybacks : needed[path], kMost);
        for (int i = 0; i < size; i++) {
            auto* source = engine::SceneObject::create(category.id + "_" + std::to_string(i), holder);
            _channels[path].push_back(std::make_unique<SoundChannel>(*source->add<engine::AudioSource>()));
        }
    }
}

void GameAudioManager::onDestroyed() {
    if (_parentGroup) _parentGroup->destroy();
    _currentMusic = nullptr;
    VexoSingleton::onDestroyed();
}

void GameAudioManager::onUpdate(float dt) {
    if (_parentGroup) _parentGroup->onUpdate(dt);
    for (const auto& effects : mixerEffects) effects->update(dt);
}

// ---- events

EventDef* GameAudioManager::findEvent(const std::string& name) {
    const auto found = _eventDefinitions.find(name);
    return found == _eventDefinitions.end() ? nullptr : &found->second;
}

SoundPlaybackNodePtr GameAudioManager::playSoundEvent(const std::string& defName, engine::SceneObject* transform,
                                                      float speed, bool silent) {
    if (!transform) return playSoundEvent(defName, engine::Vector3(), speed, silent);
    EventDef* event = _initialised ? findEvent(defName) : nullptr;
    const auto instance = event ? createEventInstance(*event, false) : nullptr;
    if (instance) instance->Start(transform);
    return instance;
}

SoundPlaybackNodePtr GameAudioManager::playSoundEvent(const std::string& defName, const engine::Vector3& position,
                                                      float /*speed*/, bool /*silent*/) {
    if (!_initialised || defName.empty()) return nullptr;
    EventDef* event = findEvent(defName);
    if (!event) {
        if (!_eventDefinitions.empty() && _unknownEvents.insert(defName).second)
            Log::Warn("no sound event '" + defName + "'");
        return nullptr;
    }
    const auto instance = createEventInstance(*event, false);
    if (instance) instance->Start(position);
    return instance;
}

void GameAudioManager::playAllSoundEvents(const std::vector<std::string>& defNames, engine::SceneObject* transform,
                                          float speed) {
    for (const std::string& name : defNames) playSoundEvent(name, transform, speed);
}

void GameAudioManager::playAllSoundEvents(const std::vector<std::string>& defNames, const engine::Vector3& position,
                                          float speed) {
    for (const std::string& name : defNames) playSoundEvent(name, position, speed);
}

std::shared_ptr<EventInstance> GameAudioManager::createEventInstance(EventDef& eventDef, bool music) {
    if (!getGroup(eventDef.category)) return nullptr;
    const auto playing = _eventInstances.find(eventDef.id);
    const bool isLimited = playing != _eventInstances.end();
    if (isLimited && !makeRoom(eventDef, playing->second)) return nullptr;
    const auto instance = std::make_shared<EventInstance>(eventDef, music);
    if (isLimited) playing->second.push_back(instance);
    return instance;
}

// Ends one of those that play when there are too many; false when the new one has to stay silent.
bool GameAudioManager::makeRoom(const EventDef& eventDef, Instances& playing) {
    if (int(playing.size()) < eventDef.maxPlaybacks) return true;
    const auto end = [](const std::shared_ptr<EventInstance>& instance) {
        const std::shared_ptr<EventInstance> kept = instance; // it leaves the list
        kept->destroy();
        return true;
    };
    const auto started = [](const auto& instance) { return instance->startTime(); };
    switch (eventDef.maxPlaybacksBehavior) {
    case MaxPlaybacksBehavior::Steal_oldest: return end(*std::ranges::min_element(playing, {}, started));
    case MaxPlaybacksBehavior::Steal_newest:
        return end(*std::ranges::min_element(playing, std::ranges::greater(), started));
    case MaxPlaybacksBehavior::Steal_quietest:
        return end(*std::ranges::min_element(playing, {}, [](const auto& one) { return one->getAudibility(); }));
    case MaxPlaybacksBehavior::Just_fail: return false;
    case MaxPlaybacksBehavior::Just_fail_if_quietest: break;
    }
    Log::Warn("Unsupported MaxPlaybacksBehavior " +
              enumOf(eventDef.maxPlaybacksBehavior).nameOf(eventDef.maxPlaybacksBehavior) + " on " + eventDef.id);
    return false;
}

void GameAudioManager::removeEventInstance(EventInstance& instance) {
    const auto playing = instance.event() ? _eventInstances.find(instance.event()->id) : _eventInstances.end();
    if (playing == _eventInstances.end()) return;
    Instances& list = playing->second;
    const auto found = std::ranges::find(list, &instance, &std::shared_ptr<EventInstance>::get);
    if (found == list.end()) return;
    std::swap(*found, list.back());
    list.pop_back();
}

// ---- music

SoundPlaybackNodePtr GameAudioManager::playMusic(const std::string& trackId, float volume) {
    if (trackId.empty() || !_initialised) return nullptr;
    fadeMusic();
    if (EventDef* event = findEvent(trackId)) {
        const auto instance = createEventInstance(*event, true);
        if (instance) instance->Start(volume);
        _currentMusic = instance;
    } else {
        _currentMusic = playPackagedMusic(trackId, volume);
    }
    if (_currentMusic) _currentMusicTrackID = trackId;
    _currentMusicVolume = volume;
    return _currentMusic;
}

SoundPlaybackNodePtr GameAudioManager::playPackagedMusic(const std::string& trackId, float volume) {
    constexpr int kTakesAny = 256;
    const auto channels = _channels.find(kSoundGroup_Music);
    const ClipPtr clip = channels == _channels.end() ? nullptr : getMusicClip(trackId);
    SoundChannel* channel = clip ? getSoundChannel(channels->second, kTakesAny) : nullptr;
    if (!channel) return nullptr;
    channel->curSource->clip = clip;
    const auto instance = std::make_shared<SoundInstance>(
        *channel, SoundDef{.id = trackId, .category = kSoundGroup_Music, .vol = volume, .loop = true}, 1.0f);
    getGroup(kSoundGroup_Music)->addChild(instance);
    return instance;
}

void GameAudioManager::fadeMusic() {
    constexpr float kFade = 1; // s
    const EventDef* const event = findEvent(_currentMusicTrackID);
    if (!event) return stopMusic();
    // One that is still being read would begin in the middle of its end.
    for (const SoundRef& ref : event->soundRefs)
        for (const WaveDef& wave : ref.sound->wavDefs)
            if (_loading.contains(wave.file)) _currentMusic->setVolume(0);
    _currentMusic->fadeOut(kFade);
    _currentMusic = nullptr;
    _currentMusicTrackID.clear();
}

// One that still fades comes back: to begin anew it would be cut off and read again.
void GameAudioManager::continueMusic(const std::string& trackId, float volume) {
    constexpr float kReturn = 0.5f; // s
    if (_currentMusicTrackID == trackId) return;
    const EventDef* const event = findEvent(trackId);
    const auto playing = event ? _eventInstances.find(event->id) : _eventInstances.end();
    if (playing == _eventInstances.end() || playing->second.empty()) {
        playMusic(trackId, volume);
        return;
    }
    fadeMusic();
    _currentMusic = playing->second.back();
    _currentMusic->rampVolume(volume, kReturn);
    _currentMusicTrackID = trackId;
    _currentMusicVolume = volume;
}

void GameAudioManager::stopMusic() {
    const SoundPlaybackNodePtr music = std::exchange(_currentMusic, nullptr);
    const std::string track = std::exchange(_currentMusicTrackID, {});
    if (!music) return;
    music->destroy();
    if (!hasEvent(track)) removeSoundClip(track);
}

// ---- volumes

float GameAudioManager::getMusicVolume() {
    return engine::clamp01(engine::Preferences::getFloat(kMusicVolumeKey, kMusicVolumeDefault));
}
float GameAudioManager::getSoundVolume() {
    return engine::clamp01(engine::Preferences::getFloat(kSoundVolumeKey, kSoundVolumeDefault));
}

void GameAudioManager::initVolumes() {
    setGroupVolume(kSoundGroup_Music, getMusicVolume());
    setGroupVolume(kSoundGroup_Sound, getSoundVolume());
}

void GameAudioManager::setMusicVolume(float volume) {
    engine::Preferences::set(kMusicVolumeKey, engine::clamp01(volume));
    setGroupVolume(kSoundGroup_Music, engine::clamp01(volume));
}

void GameAudioManager::setSoundVolume(float volume) {
    engine::Preferences::set(kSoundVolumeKey, engine::clamp01(volume));
    setGroupVolume(kSoundGroup_Sound, engine::clamp01(volume));
}

template<class Change>
void GameAudioManager::change(const std::string& group, Change change) {
    const auto found = groups.find(group);
    if (found == groups.end()) return;
    SoundTransform transform = found->second->localTransform();
    change(transform);
    found->second->setLocalTransform(transform);
}

void GameAudioManager::setGroupVolume(const std::string& name, float value) {
    change(name, [value](SoundTransform& transform) { transform._volume = value; });
}
void GameAudioManager::pauseSoundGroup(const std::string& name, bool paused) {
    change(name, [paused](SoundTransform& transform) { transform.paused = paused; });
}
void GameAudioManager::muteGroup(const std::string& name, bool mute) {
    change(name, [mute](SoundTransform& transform) { transform.muted = mute; });
}

bool GameAudioManager::isGroupMuted(const std::string& name) const {
    const auto found = groups.find(name);
    return found == groups.end() || found->second->localTransform().volume() <= 0;
}

void GameAudioManager::debugExclusiveGroup(const std::string& name) {
    for (const auto& [path, group] : groups)
        if (path != name && !name.starts_with(path + "/") && path != kSoundGroup_Master) setGroupVolume(path, 0);
}

SoundGroup* GameAudioManager::getGroup(const std::string& id) const {
    const auto found = groups.find(id);
    if (found != groups.end()) return found->second.get();
    Log::Error("Could not find group with id " + id);
    return nullptr;
}

// ---- filters

bool GameAudioManager::setGroupMixer(const std::string& categoryID, engine::AudioMixerGroup* mixerGroup) {
    SoundGroup* group = getGroup(categoryID);
    if (group) group->mixerGroup = mixerGroup;
    return group != nullptr;
}

engine::Ref<engine::AudioMixer> GameAudioManager::getOrLoadMixer(const std::string& mixerName) {
    if (const auto known = mixers.find(mixerName); known != mixers.end()) return known->second;
    const engine::Ref<engine::Asset> asset = engine::Resources::load("Mixers/" + mixerName);
    const engine::Ref<engine::AudioMixer> mixer = dynamic_cast<engine::AudioMixer*>(asset.get());
    if (mixer)
        mixers.emplace(mixerName, mixer);
    else
        Log::Error("Could not load mixer " + mixerName);
    return mixer;
}

MixerEffects* GameAudioManager::getOrCreateEffects(const engine::Ref<engine::AudioMixer>& mixer,
                                                   const std::string& groupName) {
    return mixer ? getOrCreateEffects(mixer->group(groupName)) : nullptr;
}

MixerEffects* GameAudioManager::getOrCreateEffects(engine::AudioMixerGroup* mixerGroup) {
    if (!mixerGroup) return nullptr;
    for (const auto& effects : mixerEffects)
        if (effects->group() == mixerGroup) return effects.get();
    return mixerEffects.emplace_back(std::make_unique<MixerEffects>(*mixerGroup)).get();
}

} // namespace ZOL
