/*
 * Stores tracks of keys over shared timelines and finds the place between two keys for a given
 * time. Tracks refer to timelines by index, so a player can look up each timeline once and use the
 * result for all its tracks.
 */
#include "platform/engine/drawing/Clip.h"

#include "core/Log.h"

#include <algorithm>

namespace engine {

void Clip::addTrack(std::string path, Value value, const std::vector<float>& times, std::vector<Vector4> keys) {
    if (times.empty() || times.size() != keys.size() || !std::is_sorted(times.begin(), times.end())) {
        QuenCore::Log::Error("Clip " + name + " refuses the track of " + path + ": its times don't fit");
        return;
    }
    const auto known = std::find(timelines_.begin(), timelines_.end(), times);
    const int timeline = int(known - timelines_.begin());
    if (known == timelines_.end()) timelines_.push_back(times);
    tracks_.push_back({std::move(path), value, timeline, std::move(keys)});
    length_ = std::max(length_, times.back());
}

void Clip::addFieldOfView(std::string path, const Curve& curve) {
    if (curve.count() == 0) return;
    constexpr int perSecond = 30;
    std::vector<float> times;
    std::vector<Vector4> keys;
    // Samples the curve 30 times a second and ends exactly on its last time: one of 0.05 s gets
    // keys at 0, 0.033 and 0.05.
    for (int i = 0; i == 0 || times.back() < curve.lastTime(); i++) {
        times.push_back(std::min(float(i) / perSecond, curve.lastTime()));
        keys.push_back({curve.at(times.back()), 0, 0, 0});
    }
    addTrack(std::move(path), Value::FieldOfView, times, std::move(keys));
}

Clip::Moment Clip::momentAt(int timeline, float time) const {
    const std::vector<float>& times = timelines_[timeline];
    // The first time later than `time`, so the divisor below is above 0 even where times repeat.
    // For times 0, 1, 3 and time 2 the result is key 1, next 2, share 0.5. Outside the range the
    // end key stands alone.
    const int next = int(std::upper_bound(times.begin(), times.end(), time) - times.begin());
    if (next == 0) return {0, 0, 0};
    if (next == int(times.size())) return {next - 1, next - 1, 0};
    return {next - 1, next, (time - times[next - 1]) / (times[next] - times[next - 1])};
}

} // namespace engine
