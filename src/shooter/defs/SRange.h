// A span of fixed-point numbers, written [least, most].
#pragma once

#include "core/SFix.h"

namespace ZOL {

struct SRange {
    SRange() = default;
    SRange(SFix least, SFix most) : min(least), max(most), thresh(most - least) {}
    // A missing number is 0; what is no array gives 0 to 0.
    static SRange Parse(const QuenCore::Value& data);

    bool isZero() const { return min == SFix::Zero && max == SFix::Zero; }
    bool contains(SFix value) const { return min <= value && value <= max; }
    friend bool operator==(const SRange&, const SRange&) = default;

    SFix min, max;
    SFix thresh; // max − min
};

} // namespace ZOL
