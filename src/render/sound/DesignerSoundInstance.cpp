#include "client/Util.h"
#include "core/Chance.h"
#include "core/EnumTable.h"
#include "core/Log.h"
#include "platform/engine/sound/AudioDevice.h"
#include "render/GameAudioManager.h"
#include "render/sound/EventInstance.h"

#include <algorithm>

namespace ZOL {

using engine::AudioClip;
using engine::AudioSource;
using QuenCore::Chance;

DesignerSoundInstance::DesignerSoundInstance(DesignerSoundDef& sound, const SoundRef& soundRef, EventInstance& owner)
    : _sound(sound), _soundRef(soundRef), _owner(owner), _channels(std::max(sound.maxPolyphony, 0)) {
    if (sound.playMode == PlayMode::shuffle) _state.startShuffled(int(sound.wavDefs.size()));
}

// ---- which wave

void DesignerSoundInstance::Start() {
    if (_sound.wavDefs.empty() || _channelCount == int(_channels.size())) return;
    switch (_sound.playMode) {
    case PlayMode::sequential: return startNext(_state.lastPlayed);
    case PlayMode::sequentialnoeventrestart:
    case PlayMode::sequentialglobal: return startNext(_sound._state.lastPlayed);
    case PlayMode::random: return startByChance(_state.lastPlayed, false);
    case PlayMode::randomnorepeat: return startByChance(_sound._state.lastPlayed, true);
    case PlayMode::shuffle: return startShuffled(_state);
    case PlayMode::shuffleglobal: return startShuffled(_sound._state);
    case PlayMode::programmerselected: break;
    }
    QuenCore::Log::Warn("Unsupported play mode " + enumOf(_sound.playMode).nameOf(_sound.playMode) + " on " +
                        _sound.id);
}

void DesignerSoundInstance::startNext(int& lastPlayed) {
    const int next = (lastPlayed + 1) % int(_sound.wavDefs.size());
    if (_startWav(next)) lastPlayed = next;
}

void DesignerSoundInstance::startByChance(int& lastPlayed, bool avoidsLast) {
    const std::vector<WaveDef>& waves = _sound.wavDefs;
    const int avoided = avoidsLast && waves.size() > 1 ? lastPlayed : -1;
    float target = Chance::shared().real();
    if (avoided >= 0) target *= 1 - waves[avoided].weight;
    int chosen = -1;
    float sum = 0;
    for (int i = 0; i < int(waves.size()) && (chosen < 0 || sum < target); i++) {
        if (i == avoided) continue;
        chosen = i;
        sum += waves[i].weight;
    }
    if (_startWav(chosen)) lastPlayed = chosen;
}

void DesignerSoundInstance::startShuffled(SoundDefState& state) {
    int index = state.shuffleIndex + 1;
    if (index >= int(state.shuffleOrder.size())) {
        for (int i = 0; i < int(state.shuffleOrder.size()); i++) state.shuffleOrder[i] = i;
        Chance::shared().shuffle(state.shuffleOrder);
        index = 0;
    }
    if (_startWav(state.shuffleOrder[index])) state.shuffleIndex = index;
}

// ---- on which channel

bool DesignerSoundInstance::_startWav(int index) {
    const WaveDef& wave = _sound.wavDefs[index];
    if (wave.file.empty()) return true;
    const EventDef& event = *_owner.event();
    GameAudioManager& audio = *GameAudioManager::instance();
    constexpr int kLevels = 256;
    SoundChannel* channel = audio.getSoundChannel(event.category, kLevels - event.priority);
    if (!channel) return false;

    QuenCore::DeferredPtr deferred;
    const engine::Ref<AudioClip> clip = audio.getSoundClip(wave.file, event.is3D, _sound.id, deferred);
    if (!clip && !deferred) {
        audio.freeSoundChannel(*channel, false);
        return true;
    }
    channel->srcPath = _owner.isMusic() ? wave.file : "";
    channel->onStolen = [this](SoundChannel& stolen) { onStolen(stolen); };
    AudioSource& source = *channel->curSource;
    source.loop = _soundRef.behaviour != SoundPlayBehaviour::Oneshot;
    source.smallestDistance = event.minDistance;
    source.largestDistance = event.maxDistance;
    source.rolloff = _owner.rolloff();
    source.spatialBlend = event.is3D ? 1 : 0;

    Held& held = _channels[_channelCount++];
    held.channel = channel;
    held.pitch = SoundUtils::octavesToLinear(_sound.pitch + Chance::shared().real(-1, 1) * _sound.pitchRandomistation);
    held.volume =
        _soundRef.volume * SoundUtils::dBToLinear(_sound.volume + Chance::shared().real() * _sound.volumeRandomisation);
    setUp(held);
    const float delay = Chance::shared().real(float(_sound.triggerDelayMin), float(_sound.triggerDelayMax)) / 1000;
    channel->playTime = delay > 0 ? engine::AudioDevice::clock() + delay : 0;
    if (clip) {
        play(*channel, clip);
        return true;
    }
    // Whoever has stopped it meanwhile has given the channel back.
    channel->pendingStart = true;
    const auto owner = std::static_pointer_cast<EventInstance>(_owner.shared_from_this());
    deferred->done(
        [this, alive = std::weak_ptr(owner), channel, tag = channel->tag](const engine::Ref<AudioClip>& clip) {
            if (alive.expired() || channel->tag != tag) return;
            if (clip) play(*channel, clip);
            channel->pendingStart = false;
        });
    return true;
}

void DesignerSoundInstance::play(SoundChannel& channel, const engine::Ref<AudioClip>& clip) const {
    channel.curSource->clip = clip;
    channel.createTime = ClientCore::Util::getTimeMS();
    channel.playScheduled(channel.playTime);
    if (_owner.isPaused()) channel.pause(true); // since before its clip was there
}

void DesignerSoundInstance::setUp(const Held& held) const {
    AudioSource* source = held.channel->curSource.get();
    if (!source) return;
    source->pitch = held.pitch * _owner.finalPitch();
    source->volume = held.volume * _owner.finalVolume();
    source->object()->setPosition(_owner.getPosition());
    held.channel->setMixerGroup(_owner.group().mixerGroup.get());
}

// ---- while they play

bool DesignerSoundInstance::onUpdate() {
    for (int i = 0; i < _channelCount;) {
        SoundChannel& channel = *_channels[i].channel;
        if (channel.pendingStart || channel.isPlaying()) {
            setUp(_channels[i++]);
            continue;
        }
        drop(i);
        GameAudioManager::instance()->freeSoundChannel(channel, false);
    }
    return isPlaying();
}

void DesignerSoundInstance::Stop() {
    GameAudioManager* audio = GameAudioManager::instance();
    while (_channelCount > 0) {
        SoundChannel* channel = _channels[--_channelCount].channel;
        if (audio) audio->freeSoundChannel(*channel, false);
    }
}

void DesignerSoundInstance::StopLooping() {
    for (int i = 0; i < _channelCount; i++)
        if (AudioSource* source = _channels[i].channel->curSource.get()) source->loop = false;
}

void DesignerSoundInstance::Pause(bool enable) {
    for (int i = 0; i < _channelCount; i++) _channels[i].channel->pause(enable);
}

void DesignerSoundInstance::drop(int index) { _channels[index] = _channels[--_channelCount]; }

void DesignerSoundInstance::onStolen(SoundChannel& channel) {
    for (int i = 0; i < _channelCount; i++)
        if (_channels[i].channel == &channel) return drop(i);
}

} // namespace ZOL
