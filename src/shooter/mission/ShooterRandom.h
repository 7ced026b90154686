// The chance of a mission: spawns, aims, choices. Each call draws exactly one number, so the order of calls decides
// what they give, and the same seed gives the same mission.
#pragma once

#include "core/FixedVector2.h"
#include "core/MersenneTwister.h"
#include "core/Vec2.h"
#include "shooter/defs/SRange.h"

#include <algorithm>

namespace ZOL {

class ShooterRandom {
public:
    explicit ShooterRandom(std::int64_t seed) { setSeed(seed); }
    void setSeed(std::int64_t seed) {
        rand_.setSeed(seed);
        seed_ = seed;
        draws_ = 0;
    }
    std::int64_t seed() const { return seed_; }
    std::int64_t draws() const { return draws_; }

    float valueF() { // from 0 on, below 1
        draws_++;
        return rand_.nextFloat();
    }
    SFix fixValue() { return SFix(valueF()); }

    SFix fixRange(SFix min, SFix max) { return min + (max - min) * fixValue(); }
    SFix fixRange(float min, float max) { return fixRange(SFix(min), SFix(max)); }
    SFix fixRange(const FixedVector2& range) { return fixRange(range.x, range.y); }
    SFix fixRange(const QuenCore::Vec2& range) { return fixRange(range.x, range.y); }
    SFix fixRange(const SRange& range) { return fixRange(range.min, range.max); }

    float fRange(float min, float max) { return (max - min) * valueF() + min; }
    float fRange(SFix min, SFix max) { return fRange(static_cast<float>(min), static_cast<float>(max)); }
    float fRange(const FixedVector2& range) { return fRange(range.x, range.y); }
    float fRange(const QuenCore::Vec2& range) { return fRange(range.x, range.y); }
    float fRange(const SRange& range) { return fRange(range.min, range.max); }

    // Both ends included.
    std::int32_t iRange(std::int32_t min, std::int32_t max) {
        const std::int32_t span = max - min;
        return min + std::min(span, static_cast<std::int32_t>(static_cast<float>(span + 1) * valueF()));
    }
    // One of the list; none of an empty one, without drawing.
    template<class T>
    const T* pick(const std::vector<T>& list) {
        return list.empty() ? nullptr : &list[static_cast<std::size_t>(iRange(0, std::int32_t(list.size()) - 1))];
    }

private:
    QuenCore::MersenneTwister rand_{std::int64_t(0)};
    std::int64_t seed_ = 0, draws_ = 0;
};

} // namespace ZOL
