// The front screen of the hunts, behind the hub's tab: the way to their map and to the player's weapons and armor.
#pragma once

#include "missions/ModeHubScreen.h"
#include "shooter/loadout/ShooterManagementScreen.h"

namespace ZOL {

class ShooterHubScreen : public ModeHubScreen {
    SCREEN(ShooterHubScreen);

public:
    using HeaderTab = ShooterManagementScreen::HeaderTab;

    struct Params : ScreenCreationParams {
        std::string opens; // at once: "map", "gear", or "debug" for developers
        ObjectRef data;    // for that screen

        REFLECTED(Params);
    };
    static ScreenPtr factory(std::string opens, ObjectRef data);

    // The first of the mode's tutorials that has something to tell.
    static void triggerShooterTutorial();

    // `initData`: {"HeaderTab": "Armor", "initData": {"gotoCard": a piece that the player owns}}
    void createManagementScreen(HeaderTab tab, const ASObject* initData);
    void createMapScreen();
    void showDebugMissionSelection();

    void onMovieLoaded() override;
    void onAdded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;

private:
    Button* _inventoryBtn = nullptr;
    bool _tutorialCheckDirty = false;
};

} // namespace ZOL
