// Tells the player before a fight that he is too weak for it, and what he can do. Who asks says what it shows:
//
//     if (const auto warning = PowerWarningScreen::factoryBattle(needed, deckPower)) return addChild(warning);
#pragma once

#include "ui/TemplateModalScreen.h"

namespace ZOL {

struct PowerWarningDocument {
    enum class State { LOW = 0, UPGRADE = 1, EVOLVE = 2 };                    // the layout
    enum class PowerWarningState { NONE = 0, HIGH = 1, MEDIUM = 2, LOW = 3 }; // HIGH: far too weak
    struct Power {
        PowerWarningState powerWarningState = PowerWarningState::NONE;
        std::string text, value;
    };
    // The window closes first. Without a text it isn't there.
    struct Choice {
        std::string text;
        std::function<void()> onPressed;
    };

    State state = State::LOW;
    std::string title, header, text;
    Power current, required;
    Choice a, b;
    std::function<void()> onNavFocus;

    static PowerWarningState calculatePowerWarningState(float recommended, float current); // of card decks
    // For the shooter, whose weapon is too weak, or only weak. What the choices do is up to its screens.
    static PowerWarningDocument ofWeapon(bool isTooWeak, const std::string& weaponName, std::int64_t currentPower,
                                         std::int64_t askedPower);
};

class PowerWarningScreen : public TemplateModalScreen {
    SCREEN(PowerWarningScreen);

public:
    struct PowerWarningScreenCreationParams : ScreenCreationParams {
        PowerWarningDocument document;
    };

    static ScreenPtr factory(PowerWarningDocument document);
    static ScreenPtr factoryBattle(float recommended, float current); // null when the deck will do

    void onMovieLoaded() override;
    void onNavFocusAdded() override;

private:
    const PowerWarningDocument& document() const { return params<PowerWarningScreenCreationParams>().document; }
    void showPower(const char* panel, const PowerWarningDocument::Power& power);
    void offer(const char* button, const PowerWarningDocument::Choice& choice);

    std::vector<std::unique_ptr<Button>> _buttons;
};

} // namespace ZOL
