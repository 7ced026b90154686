// The line of chat above the hub's tabs: shows the newest message, and opens the chat when it is pressed. The chat's
// own layer fills in `links`; as long as it doesn't, the line stays empty.
#pragma once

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
    struct Links {
        std::function<std::optional<Message>()> newest; // of the channel that the player used last
        std::function<SocialTab()> usualTab = [] { return SocialTab::Local; }; // his clan's, if he has one
        std::function<void(SocialTab, BaseScreen& parent, HubScreen& hub)> open;
        // What is done to an open chat; false: none is open.
        std::function<bool(SocialTab)> switchTo = [](SocialTab) { return false; };
        std::function<bool()> close = [] { return false; };
    };
    static Links links;
    static QuenCore::Listeners<> onMessage; // that channel has got a new one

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
    void onNewMessage();

    const ButtonBase::Clip _hudBottom, _strip;
    Button _back, _message;
    float _hiddenHeight = 0; // by which the bar lies lower; 0: the line is shown
};

} // namespace ZOL
