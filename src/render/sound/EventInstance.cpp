#include "render/sound/EventInstance.h"

#include "client/Util.h"
#include "core/Chance.h"
#include "core/EnumTable.h"
#include "core/Log.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"

namespace ZOL {

using QuenCore::Chance;
using Rolloff = engine::AudioSource::Rolloff;

EventInstance::EventInstance(EventDef& eventDef, bool music)
    : _event(&eventDef), _group(GameAudioManager::instance()->getGroup(eventDef.category)),
      _cursorOver(eventDef.soundRefs.size()), _isMusic(music) {
    for (const SoundRef& ref : eventDef.soundRefs)
        _sounds.push_back(std::make_unique<DesignerSoundInstance>(*ref.sound, ref, *this));
}

// ---- starting

void EventInstance::Start(engine::SceneObject* transform) {
    _worldObj = transform;
    start();
}

void EventInstance::Start(const engine::Vector3& position) {
    _transform.position = position;
    start();
}

void EventInstance::Start(float volume) {
    _transform._volume = volume;
    start();
}

void EventInstance::start() {
    _startTime = ClientCore::Util::getTimeMS();
    if (_event->rolloffMode != RolloffMode::Linear && _event->rolloffMode != RolloffMode::Logarithmic) {
        QuenCore::Log::Warn("Unsupported rolloff mode " + enumOf(_event->rolloffMode).nameOf(_event->rolloffMode) +
                            " on " + _event->id);
        return;
    }
    _audioRolloffMode = _event->rolloffMode == RolloffMode::Linear ? Rolloff::Linear : Rolloff::Logarithmic;
    const float pitchOffset = Chance::shared().real(-1, 1) * _event->pitchRandomistation;
    _localPitch = SoundUtils::octavesToLinear(_event->pitch + pitchOffset);
    _localVolume = SoundUtils::dBToLinear(_event->volume + Chance::shared().real() * _event->volumeRandomisation);
    resetVolumeRamp();
    _group->addChild(shared_from_this());
    bool endsWhenSilent = false;
    _time = moveCursor(0, endsWhenSilent);
    _isPlaying = true;
}

// ---- the timeline

bool EventInstance::onUpdate(float dt) {
    SoundPlaybackNode::onUpdate(dt);
    if (!_event) return false;
    bool endsWhenSilent = _event->isOneshot;
    const float cursor = moveCursor(dt, endsWhenSilent);
    if (_isPlaying) {
        follow(cursor);
        bool sounds = false;
        for (const auto& sound : _sounds) sounds |= sound->onUpdate();
        if (!sounds && endsWhenSilent) stop();
    }
    _time = cursor;
    return _isPlaying;
}

float EventInstance::moveCursor(float dt, bool& endsWhenSilent) {
    const float cursor = _time + dt;
    if (cursor < _event->length) return cursor;
    if (_event->loop == EventLoopMode::Loop) return cursor - _event->length;
    if (_event->loop == EventLoopMode::OneshotAndEnd) stop();
    endsWhenSilent = true;
    return _event->length;
}

void EventInstance::follow(float cursor) {
    for (std::size_t i = 0; i < _sounds.size(); i++) {
        const SoundRef& window = _event->soundRefs[i];
        const bool isInside = window.start <= cursor && cursor <= window.start + window.duration;
        if (bool(std::exchange(_cursorOver[i], isInside)) == isInside) continue;
        if (isInside)
            _sounds[i]->Start();
        else if (window.behaviour == SoundPlayBehaviour::LoopAndPlayToEnd)
            _sounds[i]->StopLooping();
        else if (window.behaviour == SoundPlayBehaviour::LoopAndCutoff)
            _sounds[i]->Stop();
    }
}

// ---- volume, place, end

void EventInstance::onTransformUpdated(const SoundTransform* parent) {
    if (!parent) return;
    _finalPitch = _localPitch * _transform.pitch * parent->pitch;
    _finalVolume = _localVolume * _transform.volume() * parent->volume();
    pause(_transform.paused || parent->paused);
}

engine::Vector3 EventInstance::getPosition() const { return _worldObj ? _worldObj->position() : _transform.position; }

float EventInstance::getAudibility() const {
    const GameCamera* camera = _event && _event->is3D ? GameCamera::instance() : nullptr;
    if (!camera) return _finalVolume;
    return _finalVolume * engine::AudioSource::gainAt(engine::distance(getPosition(), camera->getPosition()),
                                                      _audioRolloffMode, _event->minDistance, _event->maxDistance);
}

void EventInstance::stop() {
    for (const auto& sound : _sounds) sound->Stop();
    _isPlaying = false;
    _worldObj = nullptr;
}

void EventInstance::pause(bool enable) {
    _isPaused = enable;
    for (const auto& sound : _sounds) sound->Pause(enable);
}

void EventInstance::destroy() {
    if (std::exchange(_isDestroyed, true)) return;
    const auto kept = shared_from_this();
    if (parent()) parent()->onChildDestroyed(*this);
    stop();
    if (GameAudioManager* audio = GameAudioManager::instance()) audio->removeEventInstance(*this);
    _event = nullptr;
}

} // namespace ZOL
