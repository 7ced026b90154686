// Hides the hub's tabs as long as it lives: for screens that have something of their own down there.
#pragma once

#include "hub/HubScreen.h"
#include "ui/ScreenManager.h"

namespace ZOL {

class HiddenHud {
public:
    HiddenHud() { HubScreen::setHudVisible(false); }
    ~HiddenHud() {
        if (ScreenManager::instance()) HubScreen::setHudVisible(_wasVisible); // none at the end of the game
    }
    HiddenHud(const HiddenHud&) = delete;

private:
    const bool _wasVisible = HubScreen::getHudVisible();
};

} // namespace ZOL
