/*
 * Turns a sound file into 16-bit samples and later into a buffer of OpenAL. decode() lets
 * libsndfile read the bytes through Cursor, which stands in for a file, and doesn't touch OpenAL.
 * buffer() does, so it needs a current context; at its first call it hands the samples over and
 * drops them here.
 */
#include "platform/engine/sound/AudioClip.h"

#include "core/Errors.h"
#include "core/Round.h"
#include "platform/engine/Maths.h"
#include "platform/engine/sound/AudioSource.h"

#include <AL/al.h>
#include <sndfile.h>

#include <algorithm>
#include <cstring>
#include <memory>

namespace engine {

namespace {

constexpr size_t kMostSamples = size_t(128) << 20; // 24 minutes of stereo
constexpr int kHighestRate = 192000;

// The file's bytes as the decoder reads them.
struct Cursor {
    QuenCore::ByteView bytes;
    sf_count_t at = 0;

    static sf_count_t size(void* cursor) { return sf_count_t(static_cast<Cursor*>(cursor)->bytes.size()); }
    static sf_count_t tell(void* cursor) { return static_cast<Cursor*>(cursor)->at; }
    // The place is kept between 0 and the size, and read() relies on that when it works out what
    // is left. With 100 bytes, -10 from the end gives 90 and 5 from the end gives 100.
    static sf_count_t seek(sf_count_t offset, int from, void* user) {
        auto& cursor = *static_cast<Cursor*>(user);
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? cursor.at : size(user);
        return cursor.at = std::clamp<sf_count_t>(start + offset, 0, size(user));
    }
    static sf_count_t read(void* to, sf_count_t count, void* user) {
        auto& cursor = *static_cast<Cursor*>(user);
        count = std::clamp<sf_count_t>(count, 0, size(user) - cursor.at);
        if (count > 0) std::memcpy(to, cursor.bytes.data() + cursor.at, size_t(count));
        cursor.at += count;
        return count;
    }
    static sf_count_t write(const void*, sf_count_t, void*) { return 0; }
};

} // namespace

Ref<AudioClip> AudioClip::decode(QuenCore::ByteView file) {
    SF_VIRTUAL_IO input{.get_filelen = Cursor::size,
                        .seek = Cursor::seek,
                        .read = Cursor::read,
                        .write = Cursor::write,
                        .tell = Cursor::tell};
    // Declared before the sound, so it is still there when sf_close() runs.
    Cursor cursor{file};
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> sound(sf_open_virtual(&input, SFM_READ, &info, &cursor),
                                                            sf_close);
    if (!sound) throw QuenCore::FormatError(sf_strerror(nullptr));
    if (info.channels < 1 || info.channels > 2 || info.samplerate < 1 || info.samplerate > kHighestRate) {
        throw QuenCore::FormatError("sounds must have one or two channels");
    }

    std::vector<std::int16_t> samples;
    std::vector<float> piece(size_t(info.channels) * 32768);
    // What the file says of its length may be wrong.
    while (const sf_count_t got = sf_read_float(sound.get(), piece.data(), sf_count_t(piece.size()))) {
        // Checked before each piece is added, so the limit can be passed by one piece at most.
        if (got < 0 || samples.size() > kMostSamples) throw QuenCore::FormatError("the sound is broken or too long");
        for (sf_count_t i = 0; i < got; i++) {
            // Decoded sounds can go a little beyond 1: without the clamp, 1.1 * 32767 = 36043.7
            // wouldn't fit into 16 bits.
            samples.push_back(QuenCore::Round::halvesAway<std::int16_t>(clamp(piece[size_t(i)], -1.0f, 1.0f) * 32767));
        }
    }
    // Cuts off half a stereo pair at the end: 7 / 2 * 2 = 6.
    samples.resize(samples.size() / size_t(info.channels) * size_t(info.channels));
    if (samples.empty()) throw QuenCore::FormatError("the sound is empty");
    samples.shrink_to_fit();
    return create<AudioClip>(info.channels, info.samplerate, std::move(samples));
}

// 88200 stereo samples at a rate of 44100 last 88200 / 2 / 44100 = 1 second. Kept as a number,
// since buffer() empties samples_.
AudioClip::AudioClip(int channels, int rate, std::vector<std::int16_t> samples)
    : channels_(channels), rate_(rate), length_(float(samples.size() / size_t(channels)) / float(rate)),
      samples_(std::move(samples)) {}

AudioClip::~AudioClip() {
    if (buffer_) alDeleteBuffers(1, &buffer_);
}

void AudioClip::destroy() {
    const Ref<AudioClip> alive = this; // whoever plays it may be the last to hold it
    // Before the buffer is deleted: OpenAL refuses that while a source still has it.
    AudioSource::silence(*this);
    Asset::destroy();
    samples_ = {};
    if (buffer_) alDeleteBuffers(1, &buffer_);
    // Else the destructor would delete it again. With no samples left either, buffer() gives 0
    // from now on.
    buffer_ = 0;
}

unsigned AudioClip::buffer() {
    if (!buffer_ && !samples_.empty()) {
        alGenBuffers(1, &buffer_);
        alBufferData(buffer_, channels_ == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples_.data(),
                     ALsizei(samples_.size() * sizeof samples_[0]), rate_);
        // alBufferData() has made its own copy.
        samples_ = {};
    }
    return buffer_;
}

} // namespace engine
