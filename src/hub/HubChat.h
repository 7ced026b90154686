// The line of chat above the hub's tabs: shows the newest message, and opens the chat when it is pressed.
#pragma once

#include "core/Joint.h"
#include "core/Listeners.h"
#include "ui/Button.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace ZOL {

class BaseScreen;
class HubScreen;

class HubChat : public movie::DisplayOwner {
public:
    enum class SocialTab { Local = 0, Guild = 1, Inbox = 2 };
    struct Message {
        std::string userName, text; // without bad words
    };
    // Of the channel that the player used last.
    inline static QuenCore::Joint<std::optional<Message>()> newest{"HubChat.newest"};
    static inline QuenCore::Listeners<bool> onMessage; // that channel has changed; whether he hasn't read all of it
    // His clan's, if he has one.
    inline static QuenCore::Joint<SocialTab()> usualTab{"HubChat.usualTab"};
    // False: the chat can't be opened.
    inline static QuenCore::Joint<bool(SocialTab, BaseScreen& parent, HubScreen& hub)> open{"HubChat.open"};
    // What is done to an open chat; false: none is open.
    inline static QuenCore::Joint<bool(SocialTab)> switchTo{"HubChat.switchTo"};
    inline static QuenCore::Joint<bool()> close{"HubChat.close"};

    // `hudBottom` holds "hud_chat" and, below it, "hud_tabs".
    HubChat(const ButtonBase::Clip& hudBottom, std::function<void()> click);
    ~HubChat() override;

    void calm(); // the message has been noticed
    // The tabs keep their place on the screen.
    void show();
    void hide();

private:
    void moveBar(float distance);
    void showNewest();
    void onNewMessage(bool isUnread);

    const ButtonBase::Clip _hudBottom, _strip;
    Button _back, _message;
    float _hiddenHeight = 0; // by which the bar lies lower; 0: the line is shown
};

} // namespace ZOL
