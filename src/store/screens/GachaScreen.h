// A crate that bursts open: what was won, one thing with each tap, then all of it together.
//     if (const auto chest = GachaScreen::showRewardSummary(reward)) addChild(chest);
#pragma once

#include "defs/RewardSet.h"
#include "hub/HiddenHud.h"
#include "ui/PopupScreen.h"

#include <deque>
#include <optional>

namespace ZOL {

class GachaScreen : public BaseScreen, public IPopup {
    SCREEN(GachaScreen);

public:
    enum class Chest { Standard = 0, Common = 1, Rare = 2, Epic = 3 };
    using OnRewardSummaryCallback = std::function<void()>;
    struct GachaScreenParams : ScreenCreationParams {
        std::vector<RewardSet::ContentItem> gachaItems;
        std::vector<std::string> newItems; // cards that are the player's first of the kind
        Chest chest = Chest::Common;
        OnRewardSummaryCallback onRewardSummaryCallback; // all of it can be seen
    };
    using Params = GachaScreenParams;

    // Null when there is nothing to show.
    static std::shared_ptr<GachaScreen> showRewardSummary(const RewardSummary& rewardSummary,
                                                          const std::vector<std::string>& newItems = {},
                                                          Chest chest = Chest::Common,
                                                          OnRewardSummaryCallback onRewardSummaryCallback = {});

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override { clickChest(); }
    void onDestroy() override;
    bool isModalScreen() const override { return true; }

private:
    void clickChest(); // one step on
    bool revealNewCard(const RewardSet::ContentItem& reward);
    void showSingleReward(const RewardSet::ContentItem& reward);
    void showRewardSummary();
    void putOnShelf(); // what came last
    void leave();
    const std::vector<RewardSet::ContentItem>& rewards() const { return params<Params>().gachaItems; }
    bool isNew(const RewardSet::ContentItem& reward) const;

    MovieClipPtr _rewardContainer, _rewardsAnchorClip;
    std::size_t _nextReward = 0;
    bool _shownNewCardScreen = false, _showReviewPopup = false;
    std::optional<HiddenHud> _hiddenHud;
    std::deque<MovieClipPtr> _waiting; // cards of the summary that haven't landed yet
    float _untilNextLands = 0;         // s
};

} // namespace ZOL
