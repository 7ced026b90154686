// Hides the hub's tabs as long as it lives: for screens that have something of their own down there.
#pragma once

#include "hub/HubScreen.h"

namespace ZOL {

class HiddenHud {
public:
    HiddenHud() { HubScreen::setHudVisible(false); }
    ~HiddenHud() { HubScreen::setHudVisible(_wasVisible); }
    HiddenHud(const HiddenHud&) = delete;

private:
    const bool _wasVisible = HubScreen::getHudVisible();
};

} // namespace ZOL
