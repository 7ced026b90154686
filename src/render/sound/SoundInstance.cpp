/*
 * Plays one clip on a borrowed channel: the constructor draws pitch and volume and starts it, and
 * each transform from the tree sets the source anew. Whether it is stopped, fades out, runs out or
 * loses its channel, the end goes through destroy, which works only once.
 */
#include "render/sound/SoundInstance.h"

#include "core/Chance.h"
#include "platform/engine/sound/AudioDevice.h"
#include "render/GameAudioManager.h"

namespace ZOL {

using QuenCore::Chance;

SoundInstance::SoundInstance(SoundChannel& channel, SoundDef def, float speed)
    : _channel(&channel), _def(std::move(def)) {
    // A pitch of 1 with a range of 0.2 becomes 0.95 for a draw of 0.25; a draw of 0.5 leaves it
    // unchanged.
    const float pitchOffset = Chance::shared().real() * _def.pitchRange - _def.pitchRange / 2;
    _transform.pitch = (_def.pitch + pitchOffset) * speed;
    _transform._volume = _def.vol - Chance::shared().real() * _def.volRange;
    channel.onStolen = [this](SoundChannel& stolen) { onStolen(stolen); };
    engine::AudioSource& source = *channel.curSource;
    source.spatialBlend = _def.is3D ? 1 : 0;
    source.smallestDistance = _def.minDist;
    source.largestDistance = _def.maxDist;
    source.rolloff = engine::AudioSource::Rolloff::Logarithmic;
    source.loop = _def.loop;
    // A higher speed also shortens the wait: 3 s at 1.5 become 2 s.
    channel.playScheduled(_def.playDelay > 0 ? engine::AudioDevice::clock() + _def.playDelay / speed : 0);
}

void SoundInstance::onTransformUpdated(const SoundTransform* parent) {
    if (!parent || !_channel || !_channel->curSource) return;
    engine::AudioSource& source = *_channel->curSource;
    source.spatialBlend = 0;
    source.pitch = parent->pitch * _transform.pitch;
    source.volume = parent->volume() * _transform.volume();
    _channel->pause(parent->paused || _transform.paused);
}

bool SoundInstance::onUpdate(float dt) {
    SoundPlaybackNode::onUpdate(dt);
    if (_isDestroyed) return false;
    return _def.loop || (_channel && _channel->isPlaying());
}

void SoundInstance::pause(bool enable) {
    if (_channel) _channel->pause(enable);
}

void SoundInstance::destroy() {
    if (std::exchange(_isDestroyed, true)) return;
    // The parent may hold the last reference, so this one keeps the object alive to the end of the
    // method. It needs a shared_ptr as owner.
    const auto kept = shared_from_this();
    if (parent()) parent()->onChildDestroyed(*this);
    GameAudioManager* audio = GameAudioManager::instance();
    if (SoundChannel* channel = std::exchange(_channel, nullptr); channel && audio)
        audio->freeSoundChannel(*channel, false);
}

void SoundInstance::onStolen(SoundChannel& channel) {
    if (&channel != _channel) return;
    // Cleared first, so that destroy doesn't give back a channel that is already free.
    _channel = nullptr;
    destroy();
}

} // namespace ZOL
