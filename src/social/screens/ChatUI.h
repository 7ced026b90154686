// The messages of one channel, and the line in which the player writes.
#pragma once

#include "social/ChatManager.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/widgets/ScrollAreaMultiPool.h"

namespace ZOL {

class ChatScreen;

class ChatUI : public movie::DisplayOwner {
public:
    ChatUI(ChatScreen& parent, const MovieClipPtr& content);
    ~ChatUI() override;
    ChatUI(const ChatUI&) = delete;

    void init(const std::string& activeChannel, bool isClanChannel);
    void leave(); // another panel is shown
    void onClanChanged();
    void sendChatMessage();
    void onUpdate(float dt);

private:
    enum class ChatMessageType { Sent = 0, Received = 1, System = 2, Dialog = 3 };

    std::unique_ptr<ScrollAreaMultiPool> makeList(const char* name, float endPadding);
    ScrollAreaMultiPool& list() { return _isClanChannel ? *_scrollArea_Guild : *_scrollArea_Regular; }
    ChatMessageType typeOf(const ChatMessage& message) const;

    void _updateClanHeader();
    void showMessages();
    void removeRow(std::size_t index);
    void renderPlayer(const MovieClipPtr& row, const ChatMessage& message) const;
    static void renderAlert(const MovieClipPtr& row, const ChatMessage& message);
    void renderDialog(const MovieClipPtr& row, const ChatMessage& message);
    void answer(std::int64_t request, bool isApproved);
    void showClanInfo();

    ChatScreen& _parent;
    const MovieClipPtr _content;
    std::string _activeChannel;
    bool _isClanChannel = false, _canRecruit = false;
    std::unique_ptr<ScrollAreaMultiPool> _scrollArea_Regular, _scrollArea_Guild;
    MovieClipPtr _scrollDownNotif;
    std::unique_ptr<Button> _scrollDown, _clanInfo;
    std::shared_ptr<movie::TextField> _inputField;
    bool _displayedFirstMessages = false;          // later ones come in with an animation
    std::vector<ChatMessagePtr> _receivedMessages; // as they are listed
    ChatChannel::MessageUpdatedHandler::Key _messageUpdate;
};

} // namespace ZOL
