/*
 * Reads groups and numbers from a mixer's file and works out how far a group dampens high tones. A
 * group keeps only the name of its number and looks it up in the mixer at each call, so what
 * `setFloat` changes counts from the next `highGain` on. The file alone decides which numbers
 * exist: `setFloat` ignores other names.
 */
#include "platform/engine/sound/AudioMixer.h"

#include "core/Convert.h"

#include <cmath>

namespace engine {

using QuenCore::Value;

float AudioMixerGroup::highGain() const {
    constexpr float kOpen = 22000, kReference = 5000;
    const float cutOff = mixer.getFloat(lowPass_).value_or(kOpen);
    if (!(cutOff < kOpen)) return 1;
    // A filter of two poles.
    const float ratio = kReference / std::max(cutOff, 1.0f);
    // At a cut-off of 5000 the ratio is 1 and the result 1 / sqrt(2), about 0.71; at 2500 it is 1
    // / sqrt(17), about 0.24.
    return 1 / std::sqrt(1 + ratio * ratio * ratio * ratio);
}

AudioMixer::AudioMixer(const QuenCore::ASObject& file) {
    if (const Value& floats = file.get("floats"); floats.isObject()) {
        for (const auto& [name, value] : *floats.object()) floats_.emplace(name, QuenCore::Convert::toFloat(value));
    }
    if (const Value& groups = file.get("groups"); groups.isObject()) {
        for (const auto& [name, settings] : *groups.object()) {
            const Value lowPass = settings.isObject() ? settings.object()->get("lowPass") : Value();
            groups_.emplace(name,
                            std::make_unique<AudioMixerGroup>(*this, std::string(name), std::string(lowPass.text())));
        }
    }
}

AudioMixerGroup* AudioMixer::group(std::string_view name) const {
    const auto found = groups_.find(name);
    return found == groups_.end() ? nullptr : found->second.get();
}

std::optional<float> AudioMixer::getFloat(std::string_view name) const {
    const auto found = floats_.find(name);
    return found == floats_.end() ? std::nullopt : std::optional(found->second);
}

void AudioMixer::setFloat(std::string_view name, float value) {
    if (const auto found = floats_.find(name); found != floats_.end()) found->second = value;
}

} // namespace engine
