// The audio manager's channels and clips: who may use which, and where they come from.
#include "client/FileCache.h"
#include "content/LoadProxy.h"
#include "content/ResourceManager.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "platform/engine/Files.h"
#include "platform/engine/MainThread.h"
#include "render/GameAudioManager.h"

#include <algorithm>

namespace ZOL {

using engine::AudioClip;

// ---- channels

SoundChannel* GameAudioManager::getSoundChannel(const std::string& categoryID, int steal) {
    const auto channels = _channels.find(categoryID);
    if (channels != _channels.end()) return getSoundChannel(channels->second, steal);
    Log::Error("Invalid sound channel " + categoryID);
    return nullptr;
}

SoundChannel* GameAudioManager::getSoundChannel(const SoundChannels& channels, int steal) {
    SoundChannel* chosen = nullptr;
    for (const auto& channel : channels) {
        if (channel->isFree()) {
            chosen = channel.get();
            break;
        }
        if (channel->steal <= steal && (!chosen || channel->createTime < chosen->createTime)) chosen = channel.get();
    }
    if (!chosen) return nullptr;
    freeSoundChannel(*chosen, true);
    chosen->steal = steal;
    chosen->tag++;
    return chosen;
}

void GameAudioManager::freeSoundChannel(SoundChannel& channel, bool stealing) {
    if (channel.isFree()) return;
    const SoundChannel::StealCallback onStolen = std::exchange(channel.onStolen, nullptr);
    channel.stop();
    if (channel.curSource) channel.curSource->clip = nullptr;
    channel.setMixerGroup(nullptr);
    const std::string clip = std::exchange(channel.srcPath, {});
    channel.pendingStart = false;
    channel.steal = 0;
    channel.tag++;
    if (GameAudioManager* audio = clip.empty() ? nullptr : instance(); audio && !audio->isPlayed(clip))
        audio->removeSoundClip(clip);
    if (stealing && onStolen) onStolen(channel);
}

// ---- clips

engine::Ref<AudioClip> GameAudioManager::getSoundClip(const std::string& path, bool /*is3D*/, const std::string& id,
                                                      DeferredPtr& deferred) {
    deferred = nullptr;
    if (path.empty()) return nullptr;
    if (const auto known = _sources.find(path); known != _sources.end()) return known->second;
    if (isResourcePath(path)) return getMusicClip(path);
    if (const auto waiting = _loading.find(path); waiting != _loading.end()) {
        deferred = waiting->second;
        return nullptr;
    }
    const std::string url = LoadProxy::instance()->makeUrl("kUrlCDN", "sounds/" + path);
    if (!ClientCore::FileCache::hasCachedFile(url)) return nullptr;
    deferred = _loading[path] = Deferred::create();
    readLater(path, ClientCore::FileCache::getCacheFilePathName(url)->path, id);
    return nullptr;
}

// Long music takes a good part of a second. Whoever passes through many places quickly waits only for the last one's.
void GameAudioManager::readLater(const std::string& path, const std::string& file, const std::string& id) {
    const std::weak_ptr<Deferred> asked = _loading.at(path);
    _reading.add([=] {
        if (asked.expired()) return; // nobody wants it any more
        engine::Ref<AudioClip> clip;
        std::string failure;
        try {
            clip = AudioClip::decode(engine::Files::read(file));
            clip->name = id;
        } catch (const Error& error) {
            failure = error.what();
        }
        engine::callOnMainThread([path, clip = std::move(clip), failure] {
            if (!failure.empty()) Log::Error("sound " + path + ": " + failure);
            if (GameAudioManager* audio = instance()) audio->onClipRead(path, clip);
        });
    });
}

void GameAudioManager::onClipRead(const std::string& path, const ClipPtr& clip) {
    const auto waiting = _loading.find(path);
    if (waiting == _loading.end()) return;
    const DeferredPtr deferred = waiting->second;
    _loading.erase(waiting);
    if (clip) _sources.emplace(path, clip);
    deferred->resolve(clip);
}

engine::Ref<AudioClip> GameAudioManager::getMusicClip(const std::string& path) {
    if (const auto known = _sources.find(path); known != _sources.end()) return known->second;
    const ResourcePtr resource = ResourceManager::instance()->loadResource(
        "sounds/" + path, ResourceLoadFlags::UseAssetBundle | ResourceLoadFlags::AllowMissing);
    return resource ? dynamic_cast<AudioClip*>(resource->peek().get()) : nullptr;
}

bool GameAudioManager::removeSoundClip(const std::string& path) {
    if (const auto waiting = _loading.extract(path)) waiting.mapped()->resolve(ClipPtr());
    const auto known = _sources.find(path);
    const ClipPtr clip = known == _sources.end() ? nullptr : known->second;
    if (clip) _sources.erase(known);
    return unloadSoundClip(path, clip);
}

bool GameAudioManager::unloadSoundClip(const std::string& path, const ClipPtr& clip) {
    if (isResourcePath(path)) return ResourceManager::instance()->unloadResource("sounds/" + path, true);
    if (!clip) return false;
    clip->destroy(); // from now on its Refs test as gone
    return true;
}

std::set<const AudioClip*> GameAudioManager::getUsedSoundClips() const {
    std::set<const AudioClip*> used;
    for (const auto& [path, channels] : _channels)
        for (const auto& channel : channels)
            if (!channel->isFree() && channel->curSource) used.insert(channel->curSource->clip.get());
    return used;
}

// By music that began again while its former round was fading.
bool GameAudioManager::isPlayed(const std::string& path) const {
    for (const auto& [category, channels] : _channels)
        if (std::ranges::any_of(channels, [&](const auto& channel) { return channel->srcPath == path; })) return true;
    return false;
}

void GameAudioManager::releaseAudioClips() {
    const std::set<const AudioClip*> used = getUsedSoundClips();
    std::erase_if(_sources, [&used](const auto& known) {
        return !used.contains(known.second.get()) && unloadSoundClip(known.first, known.second);
    });
}

} // namespace ZOL
