// Which functions were running: for error reports.
#pragma once

#include <array>
#include <string>

namespace engine {

class CallStack {
public:
    // From the function on that has called the present one: pass __builtin_return_address(0).
    void take(void* caller); // quick

    // One function a line, innermost first. Finding the names takes milliseconds.
    std::string text() const;

    static CallStack& ofLastThrow(); // on this thread

private:
    std::array<void*, 48> frames_;
    int first_ = 0, end_ = 0;
};

} // namespace engine
