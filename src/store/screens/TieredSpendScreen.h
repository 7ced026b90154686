// The event that pays those who spend gems: a light for each step, and what comes with it.
#pragma once

#include "store/model/TieredSpendData.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/RewardToolTip.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

namespace ZOL {

class TieredSpendScreen : public BaseScreen {
    SCREEN(TieredSpendScreen);

public:
    struct Params : ScreenCreationParams {
        HubLoop fromLoop = HubLoop::CombatArmy;

        REFLECTED(Params);
    };
    // Over the screen that has the back key; null when no event runs.
    static std::shared_ptr<TieredSpendScreen> factory(HubLoop fromLoop);
    static void ViewAllRewards(const LeaderboardDefs::MileStone& milestone, BaseScreen& parent);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onBackPressed() override { destroyScreen(); }
    void onDestroy() override;
    bool isFullScreen() const override { return true; }

private:
    using MileStone = LeaderboardDefs::MileStone;
    void _RenderTieredSpendItem(const MovieClipPtr& row, const MileStone& milestone);
    void showProgress();
    void _UpdateFillBar();
    void _onPressStoreButton();

    std::optional<TieredSpendData> _leaderboardData;
    std::unique_ptr<ScrollAreaPooled<MileStone>> _scrollArea;
    std::unique_ptr<Button> _store;
    RewardToolTip _rewardTooltip{*this};
    float _fillbarAnimCounter = 0; // s
    std::int64_t _shownSeconds = -1, _shownSpend = -1;
};

// How many gems the next step takes: the amount, and the words right behind it.
void showSpendToNextTier(const MovieClipPtr& clip, const char* amount, const char* words, const TieredSpendData& event);

// The first rewards of a step in its places "item_0" on; with more of them a button shows all.
void fillMilestone(const MovieClipPtr& clip, const LeaderboardDefs::MileStone& milestone, const char* viewAllButton,
                   RewardToolTip& toolTip, BaseScreen& parent);

} // namespace ZOL
