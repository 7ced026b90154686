// Tells the player before a fight that he is too weak for it, and what he can do:
//
//     if (const auto warning = PowerWarningScreen::factoryBattle(needed, deckPower)) return addChild(warning);
#pragma once

#include "missions/PowerWarningDocument.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class PowerWarningScreen : public TemplateModalScreen {
    SCREEN(PowerWarningScreen);

public:
    using PowerWarningState = PowerWarningDocument::PowerWarningState;
    struct PowerWarningScreenCreationParams : ScreenCreationParams {
        PowerWarningDocument document;
    };

    static ScreenPtr factory(PowerWarningDocument document);
    // Null when the deck will do.
    static ScreenPtr factoryBattle(float recommended, float current,
                                   PowerWarningState requiredState = PowerWarningState::NONE);

    // A power, in the colour of its rating; other screens have some too. Nothing happens without such a clip.
    class PowerWarningPanel {
    public:
        static PowerWarningPanel factory(const MovieClipPtr& movieClipParent, std::string_view clipName);
        void update(const PowerWarningDocument::PowerWarningData& data) const;

    private:
        MovieClipPtr _movieClip;
    };

    void onMovieLoaded() override;
    void onNavFocusAdded() override;

private:
    const PowerWarningDocument& document() const { return params<PowerWarningScreenCreationParams>().document; }
    std::unique_ptr<Button> makeButton(const char* clipName,
                                       const std::optional<PowerWarningDocument::ButtonData>& data,
                                       const std::function<void()>& onPressed);

    std::unique_ptr<Button> _buttonA, _buttonB;
};

} // namespace ZOL
