// A banner that opens, stays for a while and closes:
//     _notice = std::make_unique<CityNotification>(parent, level);
//     if (!_notice->update(dt)) _notice = nullptr;
#pragma once

#include "platform/movie/MovieClip.h"

namespace ZOL {

class BaseNotification {
public:
    virtual ~BaseNotification() { _movieClip->detach(); }
    BaseNotification(const BaseNotification&) = delete;

    bool update(float dt); // false: it has closed

    const std::shared_ptr<movie::MovieClip>& movieClip() const { return _movieClip; }

protected:
    // Without a lifetime it stays as long as the data say.
    BaseNotification(const std::shared_ptr<movie::MovieClip>& parent, const char* symbol, float lifetime);

    const std::shared_ptr<movie::MovieClip> _movieClip;

private:
    float _lifetime; // s that are left
    bool _isClosing = false;
};

// The player has reached a level.
class CityNotification : public BaseNotification {
public:
    CityNotification(const std::shared_ptr<movie::MovieClip>& parent, int level, float lifetime = 0);
};

} // namespace ZOL
