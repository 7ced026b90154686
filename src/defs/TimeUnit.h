// A duration, written in the data as any of {"s", "m", "h", "d", "w"}.
#pragma once

#include "core/ASObject.h"
#include "core/Reflected.h"

namespace ZOL {

class TimeUnit {
public:
    void reflectJson(const QuenCore::ASObject& source) {
        seconds += source.getLong("s", 0) + 60 * source.getLong("m", 0) + 3600 * source.getLong("h", 0) +
                   86'400 * source.getLong("d", 0) + 604'800 * source.getLong("w", 0);
    }
    std::int64_t getM() const { return seconds / 60; }
    std::int64_t getH() const { return seconds / 3600; }
    std::int64_t getD() const { return seconds / 86'400; }
    std::int64_t getW() const { return seconds / 604'800; }

    std::int64_t seconds = 0;

    REFLECTED(TimeUnit);
};

} // namespace ZOL
