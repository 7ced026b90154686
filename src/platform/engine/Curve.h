// A value that changes over time, by keys with slopes. Before the first and after the last key it stays as it is there.
#pragma once

#include <vector>

namespace engine {

class Curve {
public:
    struct Key {
        float time = 0, value = 0;
        float slopeIn = 0, slopeOut = 0; // value per unit of time, before and after the key
    };

    Curve() = default;                     // no keys: not given
    explicit Curve(std::vector<Key> keys); // in any order

    int count() const { return int(keys_.size()); }
    const std::vector<Key>& keys() const { return keys_; }
    float lastTime() const { return keys_.empty() ? 0 : keys_.back().time; }
    float at(float time) const; // 0 without keys

private:
    std::vector<Key> keys_;
};

} // namespace engine
