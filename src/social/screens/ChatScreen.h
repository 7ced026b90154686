// The chat: everybody of the player's language, his clan or, for whoever has none, the clans that he can join.
#pragma once

#include "hub/HubChat.h"
#include "social/screens/ChatUI.h"
#include "social/screens/ClanJoinUI.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"

namespace ZOL {

class ChatScreen : public BaseScreen {
    SCREEN(ChatScreen);

public:
    using SocialTab = HubChat::SocialTab;

    static std::shared_ptr<ChatScreen> factory(SocialTab startTab, BaseScreen* parent);
    // What is done to the open one; false: there is none.
    static bool TryCloseChatScreen();
    static bool TrySetToSocialTab(SocialTab tab);

    SocialTab activeTab() const { return _activeTab; }
    void setActiveTab(SocialTab tab);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onNavFocusAdded() override;
    void onBackPressed() override { destroyScreen(); }
    void onDestroy() override;
    bool isFullScreen() const override { return true; }

private:
    void _showChannel(const std::string& channel, bool isClanChannel);
    void _showClanJoinUI();
    void onClanChanged();

    bool _chatVisible = false; // rather than the clans
    SocialTab _activeTab = SocialTab::Guild;
    std::unique_ptr<ChatUI> _chatUI;
    std::unique_ptr<ClanJoinUI> _clanJoinUI;
    std::unique_ptr<Button> localTab, guildTab, inboxTab, _close;
};

} // namespace ZOL
