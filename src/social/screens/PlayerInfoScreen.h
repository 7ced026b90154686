// Who somebody is: his name, his clan, his team's level and what it brings.
#pragma once

#include "core/Reflected.h"
#include "player/User.h"
#include "social/ClanInfo.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ProgressBar.h"

namespace ZOL {

class PlayerInfoScreen : public TemplateModalScreen {
    SCREEN(PlayerInfoScreen);

public:
    using Callback = std::function<void()>;
    struct PlayerInfoScreenParams : ScreenCreationParams {
        std::string initialUserId;
        Callback closeCallback; // he goes to look for a clan

        REFLECTED(PlayerInfoScreenParams);
    };
    using Params = PlayerInfoScreenParams;
    // There is only one at a time: an open one stays as it is.
    static std::shared_ptr<PlayerInfoScreen> factory(const std::string& userId, Callback onUserNameChange,
                                                     Callback closeCallback);

    void onMovieLoaded() override;
    void onChildDestroyed(BaseScreen& child) override;

private:
    void setUser(const std::string& userId);
    void loadUser(const std::string& userId);
    void setUser(const User& user);
    bool isOwn() const; // rather than another player's
    void refreshName();
    void setCurrentClan(); // the player's own
    void setCurrentClan(const ZolCore::Clan::ClanInfoPtr& currentClan);
    void setMetaScores(const User& user);
    void setPlayerLevelDisplay(const User& user);
    void SetBonusBar(const char* name, const char* label, const std::string& increaseAmount);
    void showClanInfo(const ZolCore::Clan::ClanInfoPtr& clan);
    void goToFindClanScreen();
    void onChangeUserNameClick();

    MovieClipPtr panelMovieClip, levelInfoSection;
    Callback onUserNameChange;
    std::unique_ptr<Button> _rename, _clan;
    std::unique_ptr<ProgressBar> _progress;
};

} // namespace ZOL
