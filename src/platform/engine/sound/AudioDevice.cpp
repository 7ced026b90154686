/*
 * Opens the sound library on the speakers or, when silence is asked for or there are none, on a
 * loopback device that renders into memory. The functions share `state`, where renderSamples is
 * set for the loopback device only and so tells the two apart. Speakers play on by themselves,
 * while the loopback device advances when samples are rendered from it, by update() for each frame
 * or by render() on demand. open() does nothing while a device is open, so the first call decides
 * the kind.
 */
#include "platform/engine/sound/AudioDevice.h"

#include "core/Log.h"
#include "platform/engine/Clock.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/sound/AudioSource.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <cstdlib>

namespace engine::AudioDevice {

namespace {

struct {
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    LPALCRENDERSAMPLESSOFT renderSamples = nullptr; // of the silent one
    LPALCGETINTEGER64VSOFT getClock = nullptr;
    // False when silence was asked for: then update() renders nothing and only render() moves the
    // sound on.
    bool movesByItself = true;
    bool paused = false;
    float ahead = 0;           // of the camera
    std::vector<float> played; // in the latest frame
    bool records = false;
    std::vector<float> recorded;
} state;

template<class Function>
void find(Function& function, const char* name) {
    function = reinterpret_cast<Function>(alcGetProcAddress(state.device, name));
}

// The library complains of what is open at the end of the process.
void close() {
    // The context must not be current when it is destroyed, and it must go before its device.
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(state.context);
    alcCloseDevice(state.device);
    state.device = nullptr;
}

bool openSpeakers() {
    state.device = alcOpenDevice(nullptr);
    if (!state.device) return false;
    state.context = alcCreateContext(state.device, nullptr);
    if (state.context && alcMakeContextCurrent(state.context)) return true;
    close();
    return false;
}

void openSilent() {
    LPALCLOOPBACKOPENDEVICESOFT openLoopback = nullptr;
    find(openLoopback, "alcLoopbackOpenDeviceSOFT");
    state.device = openLoopback(nullptr);
    constexpr ALCint format[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, kSilentRate, 0};
    state.context = alcCreateContext(state.device, format);
    alcMakeContextCurrent(state.context);
    find(state.renderSamples, "alcRenderSamplesSOFT");
}

void placeListener() {
    const Camera* camera = Camera::main();
    if (!camera) return;
    const SceneObject& object = *camera->object();
    // The library's space is right-handed.
    const Vector3 ahead = object.forward(), up = object.up(), place = object.position() + ahead * state.ahead;
    // Ahead first, then up, with z turned round: (0, 0, 1) ahead becomes (0, 0, -1).
    const float orientation[] = {ahead.x, ahead.y, -ahead.z, up.x, up.y, -up.z};
    alListener3f(AL_POSITION, place.x, place.y, -place.z);
    alListenerfv(AL_ORIENTATION, orientation);
}

void renderInto(std::vector<float>& samples, double seconds) {
    // Left and right take one float each, while the library counts in pairs: one second makes
    // kSilentRate pairs, or twice as many floats. A fraction of a pair is dropped.
    samples.resize(std::size_t(seconds * kSilentRate) * 2);
    if (!samples.empty()) state.renderSamples(state.device, samples.data(), ALCsizei(samples.size() / 2));
}

// Not by the clock: a script's frames last longer or shorter than they say, and music would end before a scene that a
// slow machine draws.
void keepTime() {
    if (!state.renderSamples || !state.movesByItself) return;
    // After a halt of 5 seconds only 1 second is rendered.
    renderInto(state.played, std::min(double(Clock::unscaledFrameTime()), 1.0));
    if (state.records) state.recorded.insert(state.recorded.end(), state.played.begin(), state.played.end());
}

} // namespace

void open(bool silent) {
    if (state.device) return;
    if (silent) setenv("ALSOFT_DRIVERS", "null", 1); // else the library looks for speakers all the same
    if (silent || !openSpeakers()) {
        if (!silent) QuenCore::Log::Info("there is no sound device: nothing is heard");
        openSilent();
        state.movesByItself = !silent;
    }
    find(state.getClock, "alcGetInteger64vSOFT");
    std::atexit(close);
    alDistanceModel(AL_NONE); // sources know better: see AudioSource
}

double clock() {
    open();
    ALCint64SOFT nanoseconds = 0;
    state.getClock(state.device, ALC_DEVICE_CLOCK_SOFT, 1, &nanoseconds);
    return double(nanoseconds) * 1e-9;
}

void listenAhead(float distance) { state.ahead = distance; }

void pause(bool paused) {
    // The exchange comes last, so the flag stays as it was without a device or on the silent one,
    // and the library is told only of a change.
    if (!state.device || state.renderSamples || std::exchange(state.paused, paused) == paused) return;
    LPALCDEVICEPAUSESOFT change = nullptr;
    find(change, paused ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT");
    change(state.device);
}

void update() {
    if (!state.device) return;
    // Renders the time that has passed before listener and sources are changed for what follows.
    keepTime();
    placeListener();
    AudioSource::updateAll();
}

std::vector<float> record(bool on) {
    open();
    state.records = on;
    // Hands over what was recorded since the last call, also when recording goes on.
    return std::exchange(state.recorded, {});
}

bool isRecorded() { return state.records; }

std::vector<float> render(double seconds) {
    std::vector<float> samples;
    // Needs the silent device: with speakers there is no renderSamples to call.
    renderInto(samples, seconds);
    return samples;
}

} // namespace engine::AudioDevice
