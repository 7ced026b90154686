// The front screen of the hunts, behind the hub's tab: the way to their map and to the player's weapons and armor.
#pragma once

#include "shooter/loadout/ShooterManagementScreen.h"
#include "ui/HubKavelBackground.h"

namespace ZOL {

class ShooterHubScreen : public BaseScreen {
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
    void setShowScreen(bool show);

    void onMovieLoaded() override;
    void onAdded() override;
    void onNavFocusAdded() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onUpdate(float dt) override;
    void onBackPressed() override;
    void onDestroy() override;

private:
    void addButtons();

    std::vector<std::unique_ptr<Button>> _buttons;
    Button* _inventoryBtn = nullptr;
    std::unique_ptr<HubKavelBackground> _backgroundAsset;
    std::function<void()> _updateSpendingEvent;
    bool _tutorialCheckDirty = false;
};

} // namespace ZOL
