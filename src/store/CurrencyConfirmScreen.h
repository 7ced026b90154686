// Asks whether the player wants to spend so much of one currency. It charges nothing itself:
//     parent.addChild(CurrencyConfirmScreen::factory({.heading = ..., .body = ..., .buttons = OkHC | Close,
//                                                     .currencyAmount = 5, .onYes = [] { ... }}));
#pragma once

#include "ui/TemplateModalScreen.h"

#include <array>

namespace ZOL {

class CurrencyConfirmScreen : public TemplateModalScreen {
    SCREEN(CurrencyConfirmScreen);

public:
    // Which buttons are there. HC: with the sign of hard currency; SC: of the soft one.
    enum Buttons : unsigned { None = 0, YesHC = 1, YesSC = 2, No = 4, OkHC = 8, OkSC = 16, Close = 32 };
    using OnButton = std::function<void()>; // called before the window goes

    struct CurrencyConfirmCreationParams {
        std::string heading, body; // in the player's language already
        unsigned buttons = None;
        std::string currencyTitle;                                 // on the buttons that confirm; empty: the movie's
        Button::Currency currencyType = Button::Currency::INVALID; // the mode whose soft currency it is
        std::int64_t currencyAmount = 0;
        OnButton onYes, onNo;
    };
    static std::shared_ptr<CurrencyConfirmScreen> factory(CurrencyConfirmCreationParams params);

    void onMovieLoaded() override;

private:
    struct Params : ScreenCreationParams {
        CurrencyConfirmCreationParams question;
    };
    void answer(const OnButton& callback);

    std::array<std::unique_ptr<Button>, 6> _buttons;
};

} // namespace ZOL
