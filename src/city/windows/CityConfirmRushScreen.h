// A building can be made to deliver at once, at a risk for its people: how large it is, and what there is to win.
#pragma once

#include "core/Reflected.h"
#include "ui/TemplateModalScreen.h"

namespace ZOL {

class CityConfirmRushScreen : public TemplateModalScreen {
    SCREEN(CityConfirmRushScreen);

public:
    struct RewardItem {
        std::int32_t _amount = 0;
        std::string _icon; // a symbol of "UI/KestroComponents_shared.swf"

        REFLECTED(RewardItem);
    };
    struct CreationParams : ScreenCreationParams {
        std::int32_t _riskPercentage = 0;
        std::vector<RewardItem> _rewardsList; // up to three
        std::function<void()> _onRushConfirm; // the window is gone by then

        REFLECTED(CreationParams);
    };
    using Params = CreationParams;

    static std::shared_ptr<CityConfirmRushScreen> factory(std::int32_t riskPercentage, std::vector<RewardItem> rewards,
                                                          std::function<void()> onConfirm);

    void onMovieLoaded() override;

private:
    void onAcceptRushClick();

    std::unique_ptr<Button> _accept;
};

} // namespace ZOL
