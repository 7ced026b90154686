// The pause of a mission, for the makers: another weapon, the end of all enemies or of the mission itself. It opens
// above the mission's screen.
#pragma once

#include "shooter/play/ShooterScreen.h"
#include "ui/BaseScreen.h"

#include <string>

namespace ZOL {

class ShooterDebugScreen : public BaseScreen {
    SCREEN(ShooterDebugScreen);

public:
    void onAdded() override;
    void onBackPressed() override { goOn(); }
    bool isModalScreen() const override { return true; }

private:
    void goOn(); // with the mission
    void addButtons();

    void _updateDbgWeapon(int by); // the next one, round
    void _onDbgWeaponSelect();
    void _onDbgKill();
    void _onDbgWin();
    void _onQuitSlick();

    void _updateRetryButton();
    void _onRetryClick();

    ShooterScreen* _mission = nullptr; // the parent
    std::string _curSelectedWeapon;
    int _curWeaponIndex = 0;
    bool _deployIsReset = false; // the day's attempts are used up: the button buys new ones
    std::unique_ptr<Button> _deployButton;
};

} // namespace ZOL
