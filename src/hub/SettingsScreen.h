// The game's settings: the player, volumes, linked accounts, language, notifications and links. Each takes effect at
// once.
#pragma once

#include "ui/TemplateModalScreen.h"
#include "ui/widgets/CustomButton.h"

namespace ZOL {

class SettingsScreen : public TemplateModalScreen {
    SCREEN(SettingsScreen);

public:
    static std::shared_ptr<SettingsScreen> factory();

    // A bar whose frames are how far it is set, from empty to full.
    class Slider : public movie::DisplayOwner {
    public:
        using DelegateSetValue = std::function<void(float value)>; // 0 to 1

        Slider(MovieClipPtr clip, float value, DelegateSetValue setValue);
        // Null when there is no such clip.
        static std::unique_ptr<Slider> factory(const MovieClipPtr& parentClip, std::string_view movieClipName,
                                               float value, DelegateSetValue setValue);

    private:
        void show(float value);
        void take();
        void onMouseDown();
        void onMouseMove() { take(); }
        void onMouseUp();

        const MovieClipPtr _movieClip;
        const DelegateSetValue _delegateSetValue;
        std::weak_ptr<movie::EventDispatcher> pressedOn; // the stage, while it is held
    };

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override;
    void updateUI(); // what may have changed elsewhere

private:
    void _updateLanguage();
    void changeName();
    void toggleSocialNetwork();
    void toggleGameService();
    void chooseLanguage();
    static void openSupportMail();

    MovieClipPtr _content;
    std::unique_ptr<Slider> _barMusic, _barSound;
    std::unique_ptr<CustomButton> _facebookButton, _gameCenterButton, _streamingButton;
    std::unique_ptr<ButtonToggle> _notificationButtonToggle;
    std::unique_ptr<Button> _changeUserName, _languageButton;
    std::vector<std::unique_ptr<Button>> links;
};

// In the city: the volumes alone.
class CitySettingsScreen : public TemplateModalScreen {
    SCREEN(CitySettingsScreen);

public:
    static std::shared_ptr<CitySettingsScreen> factory();
    void onMovieLoaded() override;

private:
    std::unique_ptr<SettingsScreen::Slider> _barMusic, _barSound;
};

} // namespace ZOL
