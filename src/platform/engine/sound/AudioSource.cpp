/*
 * Plays clips through OpenAL, with a library source that exists only from `start` to `release`.
 * `playAt` puts the object on a shared list and starts it at once when its time has come;
 * otherwise `updateAll` does so later. The same round passes changed fields on through `apply` and
 * stops what has ended, which takes it off the list and frees the library's source. `playing_` is
 * the clip being heard, while `clip` may already name the next one.
 */
#include "platform/engine/sound/AudioSource.h"

#include "platform/engine/Fields.h"
#include "platform/engine/sound/AudioDevice.h"

#include <AL/al.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <algorithm>

namespace engine {

namespace {

// All that hold a source of the library. It has 256 of them, far fewer than there are channels in the game.
std::vector<AudioSource*>& sounding() {
    // Never destroyed, so that objects which stop while the program exits still find it. Those
    // that wait for their time are in it too.
    static auto& instance = *new std::vector<AudioSource*>;
    return instance;
}

template<class Function>
Function find(const char* name) {
    return reinterpret_cast<Function>(alGetProcAddress(name));
}

void setHighGain(unsigned& filter, float gain) {
    static const auto makeFilters = find<LPALGENFILTERS>("alGenFilters");
    static const auto setInteger = find<LPALFILTERI>("alFilteri");
    static const auto setNumber = find<LPALFILTERF>("alFilterf");
    if (!filter) {
        makeFilters(1, &filter);
        setInteger(filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    }
    setNumber(filter, AL_LOWPASS_GAINHF, gain);
}

} // namespace

AudioSource::~AudioSource() { release(); }

float AudioSource::gainAt(float distance, Rolloff rolloff, float smallest, float largest) {
    distance = std::min(std::max(distance, smallest), largest);
    // With 10 and 110 as limits, Linear gives (110 - 60) / 100 = 0.5 at 60, and Logarithmic gives
    // 10 / 40 = 0.25 at 40. Limits that leave nothing to divide by give 1.
    const float part = rolloff == Rolloff::Linear ? largest - distance : smallest;
    const float whole = rolloff == Rolloff::Linear ? largest - smallest : distance;
    return whole > 0 ? part / whole : 1;
}

void AudioSource::playAt(double deviceTime) {
    stop();
    if (!clip || !isRunning()) return;
    AudioDevice::open();
    playing_ = clip;
    startsAt_ = deviceTime;
    isWaiting_ = true;
    sounding().push_back(this);
    if (deviceTime <= AudioDevice::clock()) start();
}

void AudioSource::start() {
    isWaiting_ = false;
    alGetError();
    alGenSources(1, &source_);
    if (alGetError() != AL_NO_ERROR) { // too many at once
        // Zero makes it count as not playing, so the next `update` stops it and takes it off the
        // list.
        source_ = 0;
        return;
    }
    alSourcei(source_, AL_BUFFER, ALint(playing_->buffer()));
    // OpenAL caps the gain at 1 unless told otherwise, which would swallow a volume above 1.
    alSourcef(source_, AL_MAX_GAIN, 1000);
    apply();
    alSourcePlay(source_);
}

void AudioSource::stop() {
    std::erase(sounding(), this);
    // The library's source goes before the clip is let go: OpenAL refuses to delete a buffer that
    // a source still uses.
    release();
    playing_ = nullptr;
    isWaiting_ = isPaused_ = false;
}

void AudioSource::release() {
    if (source_) alDeleteSources(1, &source_);
    if (filter_) find<LPALDELETEFILTERS>("alDeleteFilters")(1, &filter_);
    source_ = filter_ = 0;
}

void AudioSource::pause() {
    isPaused_ = true;
    if (source_) alSourcePause(source_);
}

void AudioSource::resume() {
    if (std::exchange(isPaused_, false) && source_) alSourcePlay(source_);
}

bool AudioSource::isPlaying() const {
    if (isPaused_) return false;
    if (isWaiting_) return true;
    ALint state = AL_STOPPED;
    if (source_) alGetSourcei(source_, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

void AudioSource::update() {
    if (isPaused_) return;
    if (isWaiting_) {
        // Starting a little early is nearer than a whole frame late: a start at 2.000 is taken at
        // 1.990 already.
        constexpr double halfFrame = 1.0 / 60;
        if (startsAt_ <= AudioDevice::clock() + halfFrame) start();
    } else if (isPlaying()) {
        apply();
    } else {
        stop();
    }
}

void AudioSource::apply() {
    const bool isPlaced = spatialBlend > 0.5f;
    float gain = std::max(volume, 0.0f);
    Vector3 place; // as the listener sees it
    if (isPlaced) {
        place = object()->position();
        float listener[3];
        alGetListenerfv(AL_POSITION, listener);
        place.z = -place.z; // the library's space is right-handed
        gain *= gainAt(distance(place, {listener[0], listener[1], listener[2]}), rolloff, smallestDistance,
                       largestDistance);
    }
    alSourcei(source_, AL_SOURCE_RELATIVE, !isPlaced);
    alSourcei(source_, AL_SOURCE_SPATIALIZE_SOFT, isPlaced);
    alSource3f(source_, AL_POSITION, place.x, place.y, place.z);
    alSourcef(source_, AL_GAIN, gain);
    alSourcef(source_, AL_PITCH, std::max(pitch, 0.001f));
    alSourcei(source_, AL_LOOPING, loop);

    const float highGain = mixerGroup ? mixerGroup->highGain() : 1;
    // The library copies a filter's settings when it is attached, so a changed gain is only heard
    // because the filter is set on the source again below.
    if (highGain < 1) setHighGain(filter_, highGain);
    alSourcei(source_, AL_DIRECT_FILTER, highGain < 1 ? ALint(filter_) : AL_FILTER_NULL);
}

void AudioSource::updateAll() {
    // Over a copy, as `update` can stop a source and so erase it from the list during the loop.
    for (AudioSource* source : std::vector(sounding())) source->update();
}

void AudioSource::silence(AudioClip& clip) {
    for (AudioSource* source : std::vector(sounding())) {
        if (source->playing_ == &clip) source->stop();
    }
}

void AudioSource::visitFields(Fields& fields) {
    fields("clip", clip);
    fields("loop", loop);
    fields("volume", volume);
    fields("pitch", pitch);
    fields("spatialBlend", spatialBlend);
    fields("smallestDistance", smallestDistance);
    fields("largestDistance", largestDistance);
    fields.copied(rolloff);
    fields.copied(mixerGroup);
}

} // namespace engine
