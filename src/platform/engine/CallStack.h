// Which functions were running: for error reports.
#pragma once

#include <array>
#include <string>

namespace engine {

class CallStack {
public:
    static CallStack here();
    static CallStack ofLastThrow(); // on this thread

    // One function a line, innermost first. Finding the names takes milliseconds.
    std::string text() const;

    void take(); // the caller's stack, quick

private:
    std::array<void*, 48> frames_;
    int count_ = 0;
};

} // namespace engine
