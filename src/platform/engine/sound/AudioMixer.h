// Ways that sounds can take to the speakers. A mixer has groups, which sources play through, and numbers that the game
// turns while they do. Its file:
//     {"groups": {"LowPass": {"lowPass": "cutOffFreq"}}, "floats": {"cutOffFreq": 22000}}
// A group with "lowPass" dampens what lies above the frequency (Hz) that this number gives; 22000 lets everything
// through.
#pragma once

#include "core/ASObject.h"
#include "platform/engine/Asset.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

class AudioMixer;

// Belongs to its mixer, and goes with it.
class AudioMixerGroup : public Referable {
public:
    AudioMixerGroup(AudioMixer& mixer, std::string name, std::string lowPass)
        : mixer(mixer), name(std::move(name)), lowPass_(std::move(lowPass)) {}

    AudioMixer& mixer;
    const std::string name;

    // How much of a sound of 5000 Hz gets through: all that the sound library wants to know of a filter.
    float highGain() const;

private:
    std::string lowPass_; // empty: no filter
};

class AudioMixer : public Asset {
public:
    explicit AudioMixer(const QuenCore::ASObject& file);

    const char* kindName() const override { return "AudioMixer"; }

    AudioMixerGroup* group(std::string_view name) const;        // none when there is no such group
    std::optional<float> getFloat(std::string_view name) const; // none when there is no such number
    void setFloat(std::string_view name, float value);          // one that is there

private:
    std::map<std::string, std::unique_ptr<AudioMixerGroup>, std::less<>> groups_;
    std::map<std::string, float, std::less<>> floats_;
};

} // namespace engine
