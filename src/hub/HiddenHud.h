// Hides the hub's tabs as long as it lives: for screens that have something of their own down there. Several may do so
// at once, and end in any order.
#pragma once

#include "hub/HubScreen.h"
#include "ui/ScreenManager.h"

namespace ZOL {

class HiddenHud {
public:
    HiddenHud() {
        _count++;
        HubScreen::setHudVisible(false);
    }
    ~HiddenHud() {
        const bool isLast = --_count == 0;
        if (isLast && ScreenManager::instance()) HubScreen::setHudVisible(true); // none at the end of the game
    }
    HiddenHud(const HiddenHud&) = delete;

private:
    inline static int _count = 0;
};

} // namespace ZOL
