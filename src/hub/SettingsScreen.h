// The game's settings: the player, volumes, linked accounts, language, notifications and links. Each takes effect at
// once.
#pragma once

#include "render/VolumeBars.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/CustomButton.h"

namespace ZOL {

class SettingsScreen : public TemplateModalScreen {
    SCREEN(SettingsScreen);

public:
    static std::shared_ptr<SettingsScreen> factory();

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
    void tellUnavailable(); // on this device
    static void openSupportMail();
    void _oldDebugScreen();

    MovieClipPtr _content;
    std::unique_ptr<VolumeBars> volumes;
    std::unique_ptr<CustomButton> _facebookButton, _gameCenterButton, _streamingButton;
    std::unique_ptr<ButtonToggle> _notificationButtonToggle;
    std::unique_ptr<Button> _changeUserName, _languageButton, _debugButton;
    std::vector<std::unique_ptr<Button>> links;
};

// In the city: the volumes alone.
class CitySettingsScreen : public TemplateModalScreen {
    SCREEN(CitySettingsScreen);

public:
    static std::shared_ptr<CitySettingsScreen> factory();
    void onMovieLoaded() override;

private:
    std::unique_ptr<VolumeBars> volumes;
};

} // namespace ZOL
