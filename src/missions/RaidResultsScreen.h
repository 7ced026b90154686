// What raids have brought: one after the other, then all of them.
#pragma once

#include "missions/RaidScreen.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

class RaidResultsScreen : public TemplateModalScreen {
    SCREEN(RaidResultsScreen);

public:
    struct RaidResultsScreenCreationParams : ScreenCreationParams {
        User::RaidRewards _rewardDictionary;
        RaidScreen::Loop loop = RaidScreen::Loop::COMBAT;
        std::vector<const TeamLevel*> _teamLevelUps; // told when the window has closed
    };
    static ScreenPtr factory(RaidScreen::Loop loop, const User::RaidRewards& rewardDictionary,
                             const std::vector<const TeamLevel*>& teamLevelUps);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override; // first to all of them, then out
    void onDestroy() override;

private:
    static constexpr float _resultDelay = 1; // s from one to the next

    MovieClipPtr createRaidResultClip(const RewardSet& reward, int number) const;
    void showNext();
    void _showSummary();
    void fitTo(float contentHeight);

    const RaidResultsScreenCreationParams& raids() const { return params<RaidResultsScreenCreationParams>(); }
    std::vector<RewardSet> _rewardList;
    std::vector<MovieClipPtr> rewardSetClips; // those shown so far
    std::unique_ptr<ScrollArea> _scrollArea;
    std::unique_ptr<Button> _collect;
    float _resultDelayTimer = 0;
    float _originalScreenHeight = 0;
    bool _showingSummary = false;
};

} // namespace ZOL
