// The event for those who spend, as the modes' front screens announce it; and the window that tells of a step reached.
#pragma once

#include "store/model/TieredSpendData.h"
#include "ui/Button.h"
#include "ui/PopupScreen.h"
#include "ui/RewardToolTip.h"

#include <queue>

namespace ZOL {

// A front screen gives it its clip "btn_specialoffer" and its own loader, and asks it once a frame.
class TieredSpendButton {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;
    enum class TierState { NewEvent = 0, InProgress = 1, Complete = 2, EventOver = 3 };
    static TierState CurrentState(const TieredSpendData& data);

    // Null, and the clip hidden, when there is no event.
    static std::shared_ptr<TieredSpendButton> factory(const Clip& clip, HubLoop fromLoop);
    TieredSpendButton(const Clip& clip, const TieredSpendData& data, HubLoop fromLoop);
    ~TieredSpendButton();
    void update(); // every frame

private:
    void SetForState(TierState state);
    void SetMainRewardClip();
    void showProgress();

    const Clip _movie;
    const TieredSpendData _leaderboardData;
    std::unique_ptr<Button> _button;
    TierState _curDisplayState = TierState::EventOver;
    std::int64_t _shownSeconds = -1, _shownSpend = -1;
    float _nameLeft = 0; // of the banner's title, when it begins there
};

class ModalTieredSpendComplete : public TemplateModalScreen, public IPopup {
    SCREEN(ModalTieredSpendComplete);

public:
    using MileStone = LeaderboardDefs::MileStone;
    struct CreateParams : ScreenCreationParams {
        std::string leaderboardID;
        std::vector<MileStone> completedMilestones;
    };
    using Params = CreateParams;
    // Shown one after the other. Null when there are none.
    static std::shared_ptr<ModalTieredSpendComplete> factory(const std::string& leaderboardID,
                                                             const std::vector<std::string>& milestoneIDs);

    void onMovieLoaded() override;
    void onDestroy() override;

private:
    void ShowMilestones();
    void closeGap();
    void ShowMilstoneBlock(const char* path, const MileStone& milestone);

    std::queue<MileStone> _mileStonesToShow;
    std::optional<TieredSpendData> _leaderboardData;
    std::unique_ptr<Button> _ok;
    RewardToolTip rewardTooltip{*this};
};

} // namespace ZOL
