// What the server renews at a set time, the store's goods or the day's quests, comes along with its next reply. Who has
// waited for it on the screen would see nothing until he does something.
//     void onUpdate(float dt) { _news.onUpdate(dt); }    with each frame
//     _news.expect();                                    when the time is up
#pragma once

#include "net/Gateway.h"
#include "player/UserManager.h"

namespace ZOL {

class ServerNews {
public:
    void expect() { _untilAsked = kMargin; }
    void onUpdate(float dt) {
        if (_untilAsked <= 0 || (_untilAsked -= dt) > 0) return;
        Gateway::instance()->callAsUser("user/resumeSession", {{"clientTime", ServerClock::getOffsetNowMS()}});
    }

private:
    static constexpr float kMargin = 1; // s: the two clocks differ a little

    float _untilAsked = 0;
};

} // namespace ZOL
