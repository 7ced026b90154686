// Offers one of the game's modes: a character, what he says, yes and no. Yes makes it the mode that the next start
// opens.
#pragma once

#include "core/Reflected.h"
#include "hub/HiddenHud.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class InterstitialScreen : public BaseScreen {
    SCREEN(InterstitialScreen);

public:
    struct InterstitialScreenParams : ScreenCreationParams {
        std::string initState; // the mode: "sh", "ca" or "cs"

        REFLECTED(InterstitialScreenParams);
    };
    using Params = InterstitialScreenParams;

    void onMovieLoaded() override;
    bool isModalScreen() const override { return true; }
    void onBackPressed() override { answer(false); }

private:
    void answer(bool yes);

    const HiddenHud _hiddenHud;
    std::unique_ptr<Button> _yes, _no;
};

} // namespace ZOL
