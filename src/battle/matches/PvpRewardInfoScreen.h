// Windows that tell what a reward holds: one that can be won, and one that an event or the season has paid.
#pragma once

#include "player/LeaderboardManager.h"
#include "ui/PopupScreen.h"
#include "ui/RewardToolTip.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

class PvpRewardInfoScreen : public TemplateModalScreen, public IPopup {
    SCREEN(PvpRewardInfoScreen);

public:
    struct CreateParams : ScreenCreationParams {
        RewardSet reward;
        std::string headingLocalised;
    };
    static ScreenPtr factory(const RewardSet& reward, const std::string& headingLocalised);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;

protected:
    virtual void setHeader() {}

private:
    void populateRewardClips();

    std::unique_ptr<ScrollArea> _scrollArea;
    std::unique_ptr<Button> _ok;
    RewardToolTip rewardToolTip{*this};
};

class PvpRewardRecievedScreen : public PvpRewardInfoScreen {
    SCREEN(PvpRewardRecievedScreen);

public:
    struct ReceivedCreateParams : CreateParams {
        LeaderboardPrize prize;
    };
    static ScreenPtr factory(const LeaderboardPrize& prize);

protected:
    void setHeader() override;
};

} // namespace ZOL
