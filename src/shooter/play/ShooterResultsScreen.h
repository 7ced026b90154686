// A mission's end on one page: won or lost, its objective, kills, accuracy, rewards; then back to the hub, or again.
// The game shows PostCombatModalScreenSH instead.
//     screen->addChild(ShooterResultsScreen::factory(*screen, {.backToDebug = true}));
#pragma once

#include "ui/BaseScreen.h"
#include "ui/Button.h"

#include <span>

namespace ZOL {

class ShooterScreen;

class ShooterResultsScreen : public BaseScreen {
    SCREEN(ShooterResultsScreen);

public:
    struct ShooterResultsCreationParams : ScreenCreationParams {
        bool doWeaponNotification = false; // tells it soon after
        std::string weaponNotificationTitle, weaponNotificationMessage;
        bool backToDebug = false;
        std::vector<std::string> tutorialIds; // before the player leaves
    };
    using Params = ShooterResultsCreationParams;

    // For a child of the finished mission's screen.
    static std::shared_ptr<ShooterResultsScreen> factory(ShooterScreen& finished, Params params);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { startExit(); }
    void startExit();

private:
    struct RewardItem {
        std::string name; // its text
        MovieClipPtr icon;
    };

    void init();
    void showObjective(bool won);
    std::vector<RewardItem> rewardItems(bool won) const;
    static void _updateReward(const MovieClipPtr& reward, const RewardItem* item);
    void _finishExit() const;
    void _onClickBtnRetry();

    ShooterScreen* parentShooterScreen = nullptr;
    float _notificationDelay = 0; // s; 0: none waits
    bool _isLeaving = false;
    std::vector<std::unique_ptr<Button>> _buttons;
};

} // namespace ZOL
