// The music of a screen that comes over others, for as long as this lives. Theirs goes on afterwards, unless something
// else has begun by then.
#pragma once

#include <string>

namespace ZOL {

class PassingMusic {
public:
    PassingMusic(std::string trackId, float volume);
    ~PassingMusic();
    PassingMusic(const PassingMusic&) = delete;

    void goOn() const; // after another one has come over it

private:
    const std::string _own, _before;
    const float _volume, _volumeBefore;
};

} // namespace ZOL
