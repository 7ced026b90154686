// How long something takes, as a clock shows it.
#pragma once

#include <cstdint>
#include <string>

namespace QuenCore {

// "01:05:30", or "05:30" without hours; whole days are left out. "--" for -1: it stands still.
inline std::string clockText(std::int64_t seconds, bool hasHours = true) {
    if (seconds == -1) return "--";
    const auto twoDigits = [](std::int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); };
    const std::string minutes = twoDigits(seconds / 60 % 60) + ':' + twoDigits(seconds % 60);
    return hasHours ? twoDigits(seconds / 3600 % 24) + ':' + minutes : minutes;
}

} // namespace QuenCore
