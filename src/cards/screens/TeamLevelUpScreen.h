// Tells that the player's team has risen by a level, and what that brings. A tap anywhere goes on.
#pragma once

#include "defs/TeamLevel.h"
#include "ui/BaseScreen.h"
#include "ui/PopupScreen.h"

namespace ZOL {

class TeamLevelUpScreen : public BaseScreen, public IPopup {
    SCREEN(TeamLevelUpScreen);

public:
    struct CreationParams : ScreenCreationParams {
        TeamLevel teamLevel; // reached
    };
    static ScreenPtr factory(const TeamLevel& teamLevel);

    void onMovieLoaded() override;
    void onDestroy() override;
    void onBackPressed() override { destroyScreen(); }
    bool isModalScreen() const override { return true; }
};

} // namespace ZOL
