// What a hunt has brought: stars, statistics, what the player's weapons and armor have learnt, and the rewards. It
// leads back to the map, or into the same street again.
#pragma once

#include "missions/PostCombatModalScreenBase.h"
#include "shooter/play/ShooterScreen.h"

#include <vector>

namespace ZOL {

class PostCombatModalScreenSH : public PostCombatModalScreenBase {
    SCREEN(PostCombatModalScreenSH);

public:
    using CampaignRef = ShooterScreen::CampaignRef;
    using WeaponRef = ShooterScreen::WeaponRef;

    // All that it needs of the mission, which is gone before the player leaves.
    struct CreationParams : ScreenCreationParams {
        CampaignRef campaignDef;
        std::shared_ptr<const ShooterMissionDef> missionDef;
        WeaponRef trialWeaponData; // lent; null: the player's own
        bool won = false, backToDebug = false, recordLevel = false;
        std::vector<WeaponRef> weapons; // that he took along
        std::shared_ptr<const RewardSummary> rewards;
        std::int64_t kills = 0, skillshots = 0;
        float accuracy = -1; // −1: he hasn't fired
        std::function<void()> onScreenDestroyed;
    };
    using Params = CreationParams;
    static std::shared_ptr<PostCombatModalScreenSH> factory(ShooterScreen& finished);

    void onMovieLoaded() override;
    void onChildDestroyed(BaseScreen& screen) override;
    void onBackPressed() override { _startExit(); }
    void onDestroy() override;

protected:
    void onRerunClicked() override;
    void onContinueClicked() override;
    void onRewardSummaryScreen() override;

private:
    FooterState footerState() const;
    void showObjectives();
    void addLearntGear();
    void collectNewGear();
    void _spawnNextFullScreenCard();
    void _startExit();

    const CreationParams& mission() const { return params<CreationParams>(); }
    bool _isTrialMission = false;
    std::vector<std::function<ScreenPtr()>> _shCardsStack; // new gear still to be shown, the last one first
    bool _disableStartExit = false;                        // a tutorial has taken over
};

} // namespace ZOL
