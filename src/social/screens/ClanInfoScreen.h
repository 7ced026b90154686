// A clan: what it stands for, and its members. In the player's own a tap on one shows what he may do with him.
#pragma once

#include "social/ClanInfo.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

namespace ZOL {

class ClanInfoScreen : public TemplateModalScreen {
    SCREEN(ClanInfoScreen);

public:
    using Callback = std::function<void()>;
    struct CreationParams : ScreenCreationParams {
        ZolCore::Clan::ClanInfoPtr clan;
    };
    using Params = CreationParams;
    static std::shared_ptr<ClanInfoScreen> factory(const ZolCore::Clan::ClanInfoPtr& clan);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onDestroy() override;

private:
    using ClanMemberPtr = ZolCore::Clan::ClanMemberPtr;

    bool isOwn() const;
    void init(); // as the clan is now
    void onClanChanged();
    void makeButtons(bool canManage);
    void _renderMemberItem(const MovieClipPtr& row, const ClanMemberPtr& member);
    void _showMemberTooltip(const ClanMemberPtr& member);
    void _removeTooltip();
    void change(const PromisePtr& change); // covers the game until the server has answered
    void _onPromoteClicked(const ClanMemberPtr& member);
    void _onKickClicked(const ClanMemberPtr& member);
    void _onLeaveBtnClick();
    void _showAreYouSureDialog(const std::string& body, Callback onYes);

    std::unique_ptr<ScrollAreaPooled<ClanMemberPtr>> _scrollArea;
    std::unique_ptr<Button> _manage, _leave;
    MovieClipPtr _newTooltip, _activeTooltip;           // the next release takes the active one away
    std::shared_ptr<movie::EventDispatcher> _pressedOn; // the stage
    bool activeA = false;                               // the ground of the next row
    bool _wasOwn = false;                               // when it opened
};

} // namespace ZOL
