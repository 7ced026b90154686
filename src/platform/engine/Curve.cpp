#include "platform/engine/Curve.h"

#include "core/Sort.h"

#include <algorithm>

namespace engine {

Curve::Curve(std::vector<Key> keys) : keys_(std::move(keys)) {
    QuenCore::stableSort(keys_, [](const Key& a, const Key& b) { return QuenCore::compareValues(a.time, b.time); });
}

float Curve::at(float time) const {
    if (keys_.empty()) return 0;
    const auto next =
        std::upper_bound(keys_.begin(), keys_.end(), time, [](float t, const Key& key) { return t < key.time; });
    if (next == keys_.begin()) return keys_.front().value;
    if (next == keys_.end()) return keys_.back().value;
    const Key &a = next[-1], &b = *next;
    const float length = b.time - a.time;
    const float t = (time - a.time) / length, t2 = t * t, t3 = t2 * t;
    return a.value * (2 * t3 - 3 * t2 + 1) + b.value * (3 * t2 - 2 * t3) +
           length * (a.slopeOut * (t3 - 2 * t2 + t) + b.slopeIn * (t3 - t2));
}

} // namespace engine
