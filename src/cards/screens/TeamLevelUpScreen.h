// The player's team has reached a new level. Once all has come in, a touch goes on.
#pragma once

#include "defs/TeamLevel.h"
#include "ui/BaseScreen.h"
#include "ui/PopupScreen.h"

namespace ZOL {

class TeamLevelUpScreen : public BaseScreen, public IPopup {
    SCREEN(TeamLevelUpScreen);

public:
    struct CreationParams : ScreenCreationParams {
        std::int32_t level = 0; // counted from 0

        REFLECTED(CreationParams);
    };
    using Params = CreationParams;

    static std::shared_ptr<TeamLevelUpScreen> factory(const TeamLevel& teamLevel);

    void onMovieLoaded() override;
    void onBackPressed() override;
    void onDestroy() override { onClose(); }
    bool isModalScreen() const override { return true; }

private:
    std::string giftsText() const;
    void showBonuses(const MovieClipPtr& rows);
};

} // namespace ZOL
