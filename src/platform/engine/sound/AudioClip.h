// A sound in memory, decoded as a whole.
#pragma once

#include "core/Bytes.h"
#include "platform/engine/Asset.h"

#include <cstdint>
#include <vector>

namespace engine {

class AudioClip : public Asset {
public:
    // Of a WAV, Ogg or MP3 file, told apart by its bytes; any thread may do it. An Error when it is broken.
    static Ref<AudioClip> decode(QuenCore::ByteView file);

    AudioClip(int channels, int rate, std::vector<std::int16_t> samples);
    ~AudioClip() override;

    const char* kindName() const override { return "AudioClip"; }

    float length() const { return length_; } // seconds

    // Silences every source that plays it.
    void destroy() override;

    // For AudioSource: the sound library's copy, made at the first call.
    unsigned buffer();

private:
    int channels_, rate_;
    float length_;
    std::vector<std::int16_t> samples_; // until the library has them
    unsigned buffer_ = 0;
};

} // namespace engine
