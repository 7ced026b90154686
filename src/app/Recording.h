// What the game sounds like, as a WAV file: for scripts, on a machine without speakers.
#pragma once

#include <string>

namespace ZOL {

// All that is heard from now on, until the next recording begins or this one ends.
class Recording {
public:
    explicit Recording(std::string file);
    ~Recording(); // writes it

    Recording(const Recording&) = delete;

private:
    std::string file_;
};

} // namespace ZOL
