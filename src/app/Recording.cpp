#include "app/Recording.h"

#include "core/Bytes.h"
#include "platform/engine/Files.h"
#include "platform/engine/sound/AudioDevice.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

Recording::Recording(std::string file) : file_(std::move(file)) { engine::AudioDevice::record(true); }

Recording::~Recording() {
    const std::vector<float> samples = engine::AudioDevice::record(false);
    constexpr unsigned kRate = engine::AudioDevice::kSilentRate, kSides = 2, kBytes = 2;
    QuenCore::Bytes wav;
    const auto text = [&wav](std::string_view letters) { wav.insert(wav.end(), letters.begin(), letters.end()); };
    const auto number = [&wav](unsigned value, int bytes) {
        for (int i = 0; i < bytes; i++) wav.push_back(std::uint8_t(value >> 8 * i));
    };
    const unsigned size = unsigned(samples.size()) * kBytes;
    text("RIFF"), number(36 + size, 4), text("WAVEfmt "), number(16, 4);
    number(1, 2), number(kSides, 2), number(kRate, 4), number(kRate * kSides * kBytes, 4); // whole numbers
    number(kSides * kBytes, 2), number(8 * kBytes, 2), text("data"), number(size, 4);
    for (const float sample : samples) number(unsigned(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767)), kBytes);
    engine::Files::write(file_, wav);
}

} // namespace ZOL
