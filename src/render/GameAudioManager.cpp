#include "render/GameAudioManager.h"

#include "content/LoadProxy.h"
#include "core/ASArray.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/WhileAlive.h"
#include "platform/engine/sound/AudioClip.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace ZOL {

using engine::AudioClip;
using engine::AudioSource;

namespace {

float linear(float decibels) { return decibels <= -60 ? 0 : std::pow(10.0f, decibels / 20); }

float random(float from, float to) {
    static std::minstd_rand generator{std::random_device()()};
    return std::uniform_real_distribution(from, to)(generator);
}

} // namespace

void SoundPlaybackNode::stop() {
    isStopped = true;
    if (source) source->stop();
}

void GameAudioManager::initDefs(const ObjectRef& project) {
    const auto each = [&project](const char* key, const auto& use) {
        if (const ASArray* list = project->get(key).array())
            for (const Value& entry : *list) use(entry.object(), entry.object()->get("id").ToString());
    };
    each("categories", [this](const ASObject* category, const std::string&) {
        groupVolumes[category->get("path").ToString()] = category->getFloat("volume", 0);
    });
    each("sounds", [this](ASObject* sound, const std::string& id) { sounds[id] = ObjectRef(sound); });
    each("events", [this](ASObject* event, const std::string& id) {
        if (!events.emplace(id.substr(id.rfind('/') + 1), ObjectRef(event)).second)
            Log::Warn("Duplicate sound event at full path " + id);
    });
}

SoundPlaybackNodePtr GameAudioManager::playSoundEvent(const std::string& name) { return start(name, false); }

SoundPlaybackNodePtr GameAudioManager::start(const std::string& name, bool isMusic) {
    const auto event = events.find(name);
    const ASArray* parts = event == events.end() ? nullptr : event->second->get("sounds").array();
    const auto sound =
        parts && parts->length() > 0 ? sounds.find(parts->get(0).object()->get("id").ToString()) : sounds.end();
    const ASArray* waves = sound == sounds.end() ? nullptr : sound->second->get("wavs").array();
    if (!waves || waves->length() == 0) {
        if (!events.empty()) Log::Warn("no sound event '" + name + "'");
        return nullptr;
    }
    const int choice = std::min(int(random(0, float(waves->length()))), waves->length() - 1);
    const std::string file = waves->get(choice).object()->get("file").ToString();
    const std::string category = event->second->get("category").ToString();

    const auto node = std::make_shared<SoundPlaybackNode>();
    node->isMusic = isMusic;
    node->volume = linear(event->second->getFloat("volume", 0)) * linear(sound->second->getFloat("volume", 0));
    for (std::size_t end = 0; end != category.npos;) {
        end = category.find('/', end + 1);
        if (const auto group = groupVolumes.find(category.substr(0, end)); group != groupVolumes.end())
            node->volume *= linear(group->second);
    }
    playing.push_back(node);

    const bool loops = event->second->get("loop").ToString() == "Loop";
    const float spread = std::abs(sound->second->getFloat("pitchRandomistation", 0)); // octaves
    const float pitch = std::exp2(random(-spread, spread));
    if (const auto known = clips.find(file); known != clips.end()) {
        play(node, known->second, loops, pitch);
        return node;
    }
    FileEntry entry = LoadProxy::instance()->entry("sounds/" + file);
    entry.props.type = "sound";
    LoadProxy::instance()
        ->load(entry)
        ->done(engine::whileAlive(this,
                                  [=, this](const BulkLoaderPtr&, const ClientCore::LoadingItemPtr& item) {
                                      if (!item->bytes()) return;
                                      engine::Ref<AudioClip>& clip = clips[file];
                                      try {
                                          if (!clip) clip = AudioClip::decode(*item->bytes());
                                      } catch (const Error& error) {
                                          Log::Error("sound " + file + ": " + error.what());
                                          return;
                                      }
                                      play(node, clip, loops, pitch);
                                  }))
        ->fail([file] { Log::Warn("no sound " + file); });
    return node;
}

void GameAudioManager::play(const SoundPlaybackNodePtr& node, const engine::Ref<AudioClip>& clip, bool loops,
                            float pitch) {
    if (node->isStopped || !clip) return;
    const auto free = [this](const AudioSource* source) {
        return std::ranges::none_of(playing, [source](const auto& other) { return other->source == source; });
    };
    AudioSource* source = nullptr;
    for (engine::Component* component : object()->components())
        if (auto* own = dynamic_cast<AudioSource*>(component); own && !source && free(own)) source = own;
    if (!source) source = object()->add<AudioSource>();
    node->source = source;
    source->clip = clip;
    source->loop = loops;
    source->pitch = pitch;
    applyVolumes();
    source->play();
}

void GameAudioManager::releaseAudioClips() {
    std::erase_if(clips, [this](const auto& known) {
        return std::ranges::none_of(playing, [&known](const SoundPlaybackNodePtr& node) {
            return node->source && node->source->clip == known.second;
        });
    });
}

void GameAudioManager::onFrame() {
    std::erase_if(playing, [](const SoundPlaybackNodePtr& node) {
        return node->isStopped || (node->source && !node->source->isPlaying());
    });
}

// ---- music

void GameAudioManager::playMusic(const std::string& trackId) {
    if (music && musicTrack == trackId) return;
    stopMusic();
    music = start(trackId, true);
    if (music) musicTrack = trackId;
}

void GameAudioManager::stopMusic() {
    if (music) music->stop();
    music = nullptr;
    musicTrack.clear();
}

// ---- the player's volumes

float GameAudioManager::getMusicVolume() {
    return std::clamp(engine::Preferences::getFloat(kMusicVolumeKey, kMusicVolumeDefault), 0.0f, 1.0f);
}
float GameAudioManager::getSoundVolume() {
    return std::clamp(engine::Preferences::getFloat(kSoundVolumeKey, kSoundVolumeDefault), 0.0f, 1.0f);
}

void GameAudioManager::setMusicVolume(float volume) {
    engine::Preferences::set(kMusicVolumeKey, std::clamp(volume, 0.0f, 1.0f));
    applyVolumes();
}
void GameAudioManager::setSoundVolume(float volume) {
    engine::Preferences::set(kSoundVolumeKey, std::clamp(volume, 0.0f, 1.0f));
    applyVolumes();
}

void GameAudioManager::applyVolumes() {
    for (const SoundPlaybackNodePtr& node : playing)
        if (node->source) node->source->volume = node->volume * (node->isMusic ? getMusicVolume() : getSoundVolume());
}

} // namespace ZOL
