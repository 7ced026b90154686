// What the time of some work goes into, by samples of the call stack. The program needs no preparation, but only
// functions that weren't inlined and aren't local to a file have names.
#pragma once

#include <functional>
#include <span>
#include <string_view>

namespace bench {

struct Part {
    std::string_view name;
    std::string_view function; // or a part of its full name
    double share = 0;
};

// Fills in the shares, from 0 to 1. A moment belongs to the innermost function that has a part; some to none.
void shares(const std::function<void()>& work, std::span<Part> parts);

} // namespace bench
